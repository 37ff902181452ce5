// In a crowd the player looks for his enemies and for himself: his mates step back there.
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/closeness.h"
#include "engine/time/frame_loop.h"
#include "foundation/characters/character.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/effects/behind_local_hero.h"

namespace Quarvel {

using namespace Engine;

/// On both bodies of a hero. His line is darker and thinner.
class MateInCrowdView final : public BaseRendererComponent {
    void OnEnable() override {
        BaseRendererComponent::OnEnable();
        _stepsBack = -1;
    }

    void LayerUpdate() override {
        if (IsLocal() || !IsAllied()) return;
        constexpr float fading = 0.25f; // seconds
        const CharacterRuntimeInfo& body = *Ref(Object().Find<BaseEntityView>())->RuntimeInfo();
        const bool isWanted = !body.IsKnockedOut && IsInCrowd();
        _stepsBack =
            _stepsBack < 0 ? isWanted : Math::MoveTowards(_stepsBack, isWanted, FrameTime() / fading);
        body.EachRenderer([&](Renderer& renderer) { renderer.Overrides.SetFloat("_StepsBack", _stepsBack); });
    }

    /// With the local player's hero, or with an enemy whom that one can see.
    bool IsInCrowd() const {
        const std::optional<glm::vec3> hero = FollowedPlace();
        return hero && std::ranges::any_of(Facade().Helper.PlayerIds(), [&](int player) {
                   const BaseEntityView* other = Facade().BodyOf(player);
                   if (!other || !other->Object().IsActive() || other->RuntimeInfo()->IsKnockedOut ||
                       !Touches(other->Object().Position()))
                       return false;
                   auto* standing = other->Object().Find<BehindLocalHeroView>();
                   return player == Facade().PlayerNetworkId() ||
                          (standing ? standing->IsInSightOf(*hero) : !Facade().IsAllied(player));
               });
    }

    /// In the picture.
    bool Touches(const glm::vec3& other) const {
        constexpr float halfWidth = 0.65f, halfHeight = 1, farthest = 6; // metres
        const Camera* camera = Camera::Main();
        const glm::vec3 place = Object().Position();
        if (!camera || glm::distance(other, place) > farthest) return false;
        const glm::vec3 eye = camera->Object().Position(), way = place - eye;
        const float nearer = glm::dot(way, way) / glm::dot(other - eye, way); // the other one
        if (nearer <= 0) return false;
        const glm::vec3 beside = glm::inverse(camera->Object().Rotation()) * (nearer * (other - eye) - way);
        return std::abs(beside.x) < halfWidth * (1 + nearer) &&
               std::abs(beside.y) < halfHeight * (1 + nearer);
    }

    float _stepsBack = -1; // from 0 to 1, once it is known
};
REGISTER_CONTENT(MateInCrowdView);

} // namespace Quarvel
