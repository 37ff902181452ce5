/*
 * Gives ragdolls the same kind of ground data that heroes have, probed from the ragdoll's own
 * position but with the soaring settings and network id of its master.
 */
#include "simulation/basics/ownership.h"
#include "simulation/combat/soaring.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Finds the ground below each ragdoll.
class RagdollBlobSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        const PhysicsWorld& physics = *Entities().GetSingleton<PhysicsWorldSingleton>();
        for (auto [ragdoll, sync, master] : Entities().Each<GroundedSyncData, const MasterEntityData>()) {
            auto* settings = Entities().Find<SoaringImmutableData>(master.Entity);
            auto* network = Entities().Find<NetworkData>(master.Entity);
            // When the master lacks either component, the ragdoll's last data stays as it was.
            if (!settings || !network) continue;
            glm::vec3 position = PositionOf(ragdoll);
            auto ground = SoaringUtils::ProbeGround(physics, *settings, position);
            // Grounded depends on reach alone here; a hero's own flag also heeds ground tags and
            // forced release.
            sync = {network->Id, ground.Height, ground.Normal, ground.IsInReach(*settings)};
        }
    }
};
REGISTER_SYSTEM(RagdollBlobSystem);

} // namespace Quarvel::Gameplay::Core::Logic
