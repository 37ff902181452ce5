/*
 * Keeps two physics bodies in line with each wall: the collider that stands in the way and the
 * thin slab that pushes. When the wall is placed or teleported, Begin puts both at its foot and
 * flattens the collider. In later steps Grow sends the slab upwards and stretches the collider to
 * the height that the slab has reached, so that height comes from the slab's position, not from a
 * timer.
 */
#include "engine/physics/body.h"
#include "simulation/abilities/placement_data.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/consumables/wall_data.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Walls grow out of the ground: a slab rises and lifts whoever stands there, and the wall fills the space
/// below it.
class WallConsumableSetupLogicSystem : public QuarvelSystemBase {
    static constexpr float PusherHeight = 0.1f;

    // The slab gets its lasting height here; the collider starts flat and is stretched in Grow.
    void InitializeInternal() override {
        for (auto [wall, data] : Entities().Each<const WallConsumableImmutableData, IncludeDisabled>()) {
            ResizeCollider(data.ColliderEntity, data.WallData.Size, 0);
            ResizeCollider(data.PushColliderEntity, data.WallData.Size, PusherHeight);
        }
    }

    void OnUpdate() override {
        for (auto [wall, data] : Entities().Each<const WallConsumableImmutableData, IncludeDisabled>()) {
            auto* placement = Entities().Find<ConsumablePlacementDynamicData>(wall);
            // A wall without placement data counts as standing for as long as it is enabled.
            bool isStanding = IsEntityEnabled(wall) && (!placement || placement->RemainLifetime > 0);
            // Both bodies are switched together here, so it is enough to look at one.
            if (isStanding != IsEntityEnabled(data.ColliderEntity)) {
                SetEntityEnabled(data.ColliderEntity, isStanding);
                SetEntityEnabled(data.PushColliderEntity, isStanding);
            }
            if (!isStanding) continue;
            // It is placed a step before it has its timers. The bodies may not wait for these, or they would
            // stand where the wall was last.
            if (Entities().IsEnabled<TeleportationTag>(wall) || (placement && placement->JustPlaced))
                Begin(wall, data);
            else if (placement)
                Grow(wall, data, *placement);
        }
    }

    void Begin(Entity wall, const WallConsumableImmutableData& data) {
        QuarTransformAspect place(Entities(), wall);
        auto move = [&](Entity body, float depth) {
            QuarTransformAspect bodyPlace(Entities(), body);
            bodyPlace.SetWorldPosition(place.WorldPosition() - Math::Up * depth);
            bodyPlace.SetWorldRotation(place.WorldRotation());
            SetVelocity(body, {});
        };
        move(data.ColliderEntity, 0);
        // The slab starts with its top, not its bottom, level with the wall's foot: it reaches
        // from -0.1 to 0.
        move(data.PushColliderEntity, PusherHeight);
        // A wall that is put up again still has its old height, and Grow never makes the box
        // lower.
        ResizeCollider(data.ColliderEntity, data.WallData.Size, 0);
    }

    void Grow(Entity wall, const WallConsumableImmutableData& data,
              const ConsumablePlacementDynamicData& placement) {
        BoxShape* box = FindBox(data.ColliderEntity);
        if (!box) return;
        const glm::vec3& size = data.WallData.Size;
        float height = PositionOf(data.PushColliderEntity).y - PositionOf(wall).y;
        // Right after Begin the height is -0.1, so the box stays at 0 until the slab has risen
        // past the foot.
        if (box->Size.y < height) ResizeCollider(data.ColliderEntity, size, height);
        SetVelocity(data.ColliderEntity, {});
        bool isRising = placement.RemainDeployTime > 0;
        // The speed covers the full height in the deploy time: 3 m in 0.5 s gives 6 m/s. The
        // division is made only while deploy time remains.
        SetVelocity(data.PushColliderEntity,
                    isRising ? Math::Up * (size.y / placement.TotalDeployTime) : glm::vec3(0));
    }

    void SetVelocity(Entity body, const glm::vec3& velocity) {
        if (auto* data = Entities().Find<PhysicsVelocity>(body)) *data = {velocity, {}};
    }

    /// The bottom stays where it is.
    void ResizeCollider(Entity body, const glm::vec3& size, float height) {
        BoxShape* box = FindBox(body);
        if (!box) return;
        box->Size = {size.x, height, size.z};
        // With a height of 2 the centre is at 1, and the box reaches from 0 to 2.
        box->Center.y = height / 2;
    }

    BoxShape* FindBox(Entity body) {
        auto* collider = Entities().Find<PhysicsCollider>(body);
        auto* part = collider ? collider->Find<BoxShape>() : nullptr;
        return part ? part->As<BoxShape>() : nullptr;
    }
};
REGISTER_SYSTEM(WallConsumableSetupLogicSystem);

} // namespace Quarvel::Gameplay::Core::Logic
