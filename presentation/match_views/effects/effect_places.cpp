// Parts of an effect that don't lie as it does. What explodes does so in the air or on a body, yet its marks
// and shadows belong on the floor; and signs are to be read.
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/scenes/scene_loop.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

/// Beside a particle system whose particles move with it: while it plays, it is so high above the floor that
/// is below its parent, upright, and turned as that is.
class AboveFloor final : public SceneComponent {
    void OnLateUpdate() override {
        // Whatever begins to play below wakes it up.
        if (!Object().Find<ParticleSystem>()->IsPlaying(WithChildren::Yes))
            return SceneLoop::Get().Rest(*this);
        const SceneObject* parent = Object().Parent();
        if (!parent) return;
        if (!_level) _level = Object().Scene()->Top.FindInTree<LevelDressing>();
        const glm::vec3 place = OnFloor(parent->Position());
        const glm::vec3 ahead = parent->Rotation() * Math::Forward * glm::vec3(1, 0, 1);
        Object().SetPosition(place + Height * Math::Up);
        Object().SetRotation(glm::length(ahead) > 0.1f ? Math::LookRotation(ahead) : Math::Identity);
    }

    /// The middle of who stands at an edge may be beyond it. It is a metre above his feet.
    glm::vec3 OnFloor(const glm::vec3& place) const {
        constexpr float step = 0.5f; // who stands on a slope is a little above or below it
        constexpr float foot = 0.5f, standing = 1.2f;
        auto below = [&](const glm::vec3& from, float reach) -> std::optional<glm::vec3> {
            const auto floor = _level ? _level->FloorBelow(from + step * Math::Up) : std::nullopt;
            if (!floor || from.y - *floor >= reach) return {};
            return glm::vec3(from.x, *floor, from.z);
        };
        for (const glm::vec3& aside : {glm::vec3(0), foot * Math::Right, -foot * Math::Right,
                                       foot * Math::Forward, -foot * Math::Forward})
            if (const auto found = below(place + aside, standing)) return *found;
        return below(place, Reach).value_or(place);
    }

    float Height = 0.03f;
    float Reach = 6; ///< what is higher keeps its height
    FIELDS(AboveFloor, Height, Reach);

    Ref<LevelDressing> _level;
};
REGISTER_CONTENT(AboveFloor);

/// Turned as the camera is: what hangs below it faces the player, and is to the left or right as he sees it.
class TurnedAsCamera final : public SceneComponent {
    void OnLateUpdate() override {
        if (const Camera* camera = Camera::Main())
            Object().SetRotation(Math::FromEuler({0, Math::ToEuler(camera->Object().Rotation()).y, 0}));
    }
};
REGISTER_CONTENT(TurnedAsCamera);

} // namespace Quarvel
