#include "engine/math/rotation.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/characters/limb.h"
#include "presentation/world/open_water.h"

namespace Quarvel {

using namespace Engine;

/// On what may get into the water of a level: waves run from it and foam lies around it. Loose things float.
class WadingView final : public MatchView {
public:
    WadingView() : MatchView(Target::Character) {}

private:
    void Init() override {
        _foot.reset();
        _model = Object().FindInTree<BaseCharacterInfo>(Inactive::Include);
        // Legs are where they are shown only late in the frame.
        const UpdateGroup group = _model ? UpdateGroup::LateRenderers : UpdateGroup::TransformDependency;
        if (Facade().Water) Join(group, [this] { Update(*Facade().Water); });
    }

    void Update(OpenWater& water) {
        if (!Object().IsActive()) return _foot.reset();
        const glm::vec3 place = _floats ? _place.Last<"Position">() : Object().Position(),
                        foot = place - _toFoot * Math::Up, moved = foot - _foot.value_or(foot);
        _foot = foot;
        if (!water.Holds(foot) || _invisible.Last<"InvisibleEnabled">()) return;
        const float yaw = glm::radians(Math::ToEuler(Object().Rotation()).y);
        if (_model)
            SurroundLegs(water);
        else
            water.Surround({{foot.x, foot.z}, _halfSize, yaw, _radius});
        const float way = glm::length(glm::vec2(moved.x, moved.z));
        _sinceRing += way < FarthestStep ? way / Stride + FrameTime() / Pause : 0;
        if (_sinceRing > 1) {
            _sinceRing = 0;
            water.Ripple(foot, _radius + std::max(_halfSize.x, _halfSize.y) + 0.25f, way > 0 ? 1.5f : 0.9f);
        }
        if (!_floats) return;
        const float at = 6 * float(MainLoop().Clock.Time) + place.x + 2 * place.z; // each in its own time
        const float lift = std::max(water.Object().Position().y - _draft - foot.y, 0.f);
        Object().SetPosition(place + (lift + 0.035f * std::sin(0.3f * at) - 0.02f) * Math::Up);
        Object().SetRotation(Math::FromEuler({2.5f * std::sin(0.23f * at), 0, 2.5f * std::sin(0.19f * at)}) *
                             _place.Last<"Rotation">());
    }

    /// Where each of them goes through the surface.
    void SurroundLegs(OpenWater& water) const {
        constexpr float shin = 0.22f;
        const float surface = water.Object().Position().y;
        for (const Limb& leg : Legs(*_model->RuntimeInfo())) {
            const glm::vec3 knee = leg.Lower.Position(), ankle = leg.End.Position();
            if (std::min(knee.y, ankle.y) > surface) continue;
            const float share = (knee.y - surface) / std::max(knee.y - ankle.y, 0.01f);
            const glm::vec3 place = glm::mix(knee, ankle, glm::clamp(share, 0.f, 1.f));
            water.Surround({{place.x, place.z}, glm::vec2(0), 0, shin});
        }
    }

    static constexpr float FarthestStep = 1;            ///< in a frame; who moves further has been put there
    static constexpr float Stride = 1.5f, Pause = 2.2f; ///< metres, and seconds, from one ring to the next

    float _toFoot = 0; ///< from its middle
    glm::vec2 _halfSize{0};
    float _radius = 0.25f; ///< of its corners
    bool _floats = false;
    float _draft = 1; ///< how deep it lies in the water, at most
    FIELDS(WadingView, _toFoot, _halfSize, _radius, _floats, _draft);

    Watch<ITransformOutputComponent> _place{*this};
    Watch<IEnableInvisibleOutputComponent> _invisible{*this};
    Ref<BaseCharacterInfo> _model;  // of a hero
    std::optional<glm::vec3> _foot; // in the last frame
    float _sinceRing = 0;           // 1: the next is due
};
REGISTER_CONTENT(WadingView);

} // namespace Quarvel
