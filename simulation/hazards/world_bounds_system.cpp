/*
 * Checks each update whether moving bodies are still within a box around the origin, and puts
 * those outside back near its middle. The box comes from the level at initialization, when the
 * entity that is named as the dealer of the deadly damage is also created. Bodies with health are
 * killed on the way; others only lose their velocity.
 */
#include <glm/gtx/string_cast.hpp>

#include "engine/physics/body.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/health.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/level_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Brings back what has left the world. Whoever lives doesn't survive it.
class WorldBoundsSystem : public QuarvelSystemBase {
    void InitializeInternal() override {
        _killer = Entities().Create();
        Entities().SetName(_killer, "World Bounds");
        AddMatchBuffer(_killer);

        auto levels = Entities().Each<const WorldBoundsData, IncludeDisabled>();
        if (levels.IsEmpty()) {
            // Half sizes, not full ones: x and z may run from -500 to 500, y from -100 to 100.
            _bounds = {500, 100, 500};
            Log::Warning("World bounds not found! Using hardcoded ones: {0}", glm::to_string(_bounds));
        }
        for (auto [level, data] : levels)
            _bounds = data.WorldBounds;
    }

    void OnUpdate() override {
        for (auto [body, velocity] : Entities().Each<PhysicsVelocity, With<LocalTransform, LocalToWorld>>()) {
            QuarTransformAspect transform(Entities(), body);
            glm::vec3 position = transform.WorldPosition();
            if (IsInside(position)) continue;
            Log::Error("{0} entity position ({1}) is out of world bounds ({2})",
                       EntityUtils::GetDebugName(Entities(), body), glm::to_string(position),
                       glm::to_string(_bounds));
            // A body with health keeps its velocity here; only one without health is stopped. Both
            // are moved below.
            if (auto* hp = Entities().Find<HpData>(body))
                Kill(body, *hp);
            else
                velocity = {};
            transform.SetWorldPosition({0, 10, 0});
        }
    }

    /// False also for a body that is nowhere.
    bool IsInside(const glm::vec3& position) const {
        // The border itself is inside. With bounds of 500, 100, 500 a body at x = -500 stays, and
        // one at y = -101 is brought back.
        return glm::all(glm::lessThanEqual(glm::abs(position), _bounds));
    }

    void Kill(Entity body, const HpData& hp) {
        // A dead body can leave the world again; it is moved, but gets no second deadly blow.
        if (!HpDataUtils::IsAlive(hp)) return;
        HpDataUtils::AddDamage(Entities(), body, _killer, {}, Damage(std::numeric_limits<int>::max()),
                               ImpactSource::None, true);
    }

    glm::vec3 _bounds{0};
    Entity _killer; ///< dealt the last blow, for the log
};
REGISTER_SYSTEM(WorldBoundsSystem);

} // namespace Quarvel::Gameplay::Core::Logic
