#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/characters/character_view.h"

namespace Quarvel {

using namespace Engine;

/// On a gem. The match draws it straight into the hero who takes it; here it flies into his raised hand.
class GemViewComponent final : public BaseRendererComponent {
    void OnEnable() override {
        Rest();
        BaseRendererComponent::OnEnable();
    }

    void Rest() {
        _taker = {};
        _before = _place.Last<"Position">();
        Object().LocalScale = glm::vec3(1);
    }

    void LayerUpdate() override {
        const glm::vec3 place = _place.Last<"Position">(), moved = place - std::exchange(_before, place);
        if (!_taker && !FindTaker(place, moved)) return;
        if (!_taker->Object().IsActive() || (_flight += FrameTime()) > Longest) {
            Rest();
            return Object().SetPosition(place);
        }

        const SceneObject& hero = _taker->Object();
        const float share =
            Math::Clamp01((_distance - glm::distance(place, hero.Position())) / (_distance - Arrived));
        const glm::vec3 hand = hero.WorldMatrix() * glm::vec4(Exertion::Raised - Height * Math::Up, 1);
        Object().SetPosition(glm::mix(place, hand, share * (2 - share)));
        Object().LocalScale = glm::vec3(1 - 0.5f * share * share);
    }

    /// The match doesn't say who takes it. But no gem rises towards a hero for any other reason.
    bool FindTaker(const glm::vec3& place, const glm::vec3& moved) {
        const float step = glm::length(moved);
        if (moved.y <= 0 || step < Slight || step > Farthest) return false;
        BaseEntityView* hero = Facade().CurrentTarget.NearestHero(place, Farthest);
        if (!hero) return false;
        const glm::vec3 way = hero->Object().Position() - place;
        _distance = glm::length(way);
        if (_distance < 2 * Arrived || glm::dot(way, moved) < 0.9f * _distance * step) return false;
        _taker = hero;
        _flight = 0;
        if (auto* body = hero->Object().Find<IAnimatedBody>()) body->React(Reaction::Catch);
        return true;
    }

    static constexpr float Longest = 0.5f; // seconds; who hasn't got it by then didn't take it
    // Metres
    static constexpr float Slight = 0.01f, Farthest = 2.6f;
    static constexpr float Arrived = 0.25f; // where the match ends its flight
    static constexpr float Height = 1;      // of the hero's middle over the floor

    Watch<ITransformOutputComponent> _place{*this};
    Ref<BaseEntityView> _taker; ///< while it flies to him
    float _distance = 0;        ///< from him when it began to
    float _flight = 0;          ///< seconds
    glm::vec3 _before{0};
};
REGISTER_CONTENT(GemViewComponent);

} // namespace Quarvel
