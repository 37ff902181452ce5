#include "engine/math/rotation.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"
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
        if (Facade().Water) Join(UpdateGroup::TransformDependency, [this] { Update(*Facade().Water); });
    }

    void Update(OpenWater& water) {
        if (!Object().IsActive()) return _foot.reset();
        const glm::vec3 place = _floats ? _place.Last<"Position">() : Object().Position(),
                        foot = place - _toFoot * Math::Up, moved = foot - _foot.value_or(foot);
        _foot = foot;
        if (!water.Holds(foot) || _invisible.Last<"InvisibleEnabled">()) return;
        const float yaw = glm::radians(Math::ToEuler(Object().Rotation()).y);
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
    std::optional<glm::vec3> _foot; // in the last frame
    float _sinceRing = 0;           // 1: the next is due
};
REGISTER_CONTENT(WadingView);

} // namespace Quarvel
