/*
 * Turns initialization data on physics bodies into the components and entities that the simulation
 * uses: centre of mass, joints, affection data and parent links. Three of the four systems remove
 * their input once it is applied, so an entity is handled once; the affection system instead picks
 * bodies that have no AffectionData yet.
 */
#include "simulation/setup/body_initialization.h"

#include "engine/ecs/transform.h"
#include "simulation/combat/affection.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/physics/joint_creation.h"

namespace Quarvel::Gameplay::Core::Logic {

class CenterOfMassInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [body, center] : Entities().Each<const CenterOfMassInitializationData, IncludeDisabled>()) {
            // A body without PhysicsMass has nothing to set, but its data is removed all the same.
            if (auto* mass = Entities().Find<PhysicsMass>(body)) mass->CenterOfMass = center.Value;
            Entities().Remove<CenterOfMassInitializationData>(body);
        }
    }
};
REGISTER_SYSTEM(CenterOfMassInitializationSystem);

class JointInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        using Connections = Buffer<QuarvelJointInitializationData>;
        for (auto [body, connections] : Entities().Each<const Connections, IncludeDisabled>()) {
            for (const QuarvelJointInitializationData& connection : connections) {
                // A connection can hold several joints for one pair of bodies, so they are handed
                // over as a list. Connections that KeepJointsBetween erased beforehand get no
                // joint.
                JointCreationUtils::CreateJointEntities(
                    Entities(), CreateCommandBuffer(), body, connection.BodyPair,
                    {connection.JointsData.begin(), connection.JointsData.end()});
            }
            Entities().Remove<Connections>(body);
        }
    }
};
REGISTER_SYSTEM(JointInitializationSystem);

/// Whoever moves a body can be credited with what it does.
class PhysicsAffectionInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [body, velocity] :
             Entities().Each<const PhysicsVelocity, Without<AffectionData>, IncludeDisabled>())
            Entities().Add<AffectionData>(body);
    }
};
REGISTER_SYSTEM(PhysicsAffectionInitializationSystem);

class ForcedChildInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        CommandBuffer& commands = CreateCommandBuffer();
        for (auto [child, data] :
             Entities()
                 .Each<const ForcedChildEntityData, With<LocalTransform, LocalToWorld>, IncludeDisabled>()) {
            // A child with no parent keeps its transform and loses just the marker. Otherwise the
            // transform is reset to the default, so whatever offset it had is dropped.
            if (data.Parent) {
                commands.Add(child, Parent{data.Parent});
                commands.Add(child, LocalTransform{});
            }
            commands.Remove<ForcedChildEntityData>(child);
        }
    }
};
REGISTER_SYSTEM(ForcedChildInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
