// The objects of a level take their places.
#include "engine/physics/body.h"
#include "simulation/basics/entity_creation.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/aim_target.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/breakable_object_data.h"
#include "simulation/hazards/explosive_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/level_data.h"

namespace Quarvel::Gameplay::Core::Logic {

// Sets each barrel's starting state, name and rotation. A barrel can't explode at first, and its
// reset time is counted from the moment of setup.
class ExplosiveBarrelsInitSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        // The barrels stand the same way in every match.
        Random::Xorshift random(0xB11DDC17);
        for (auto [barrel, settings, state] :
             Entities().Each<const ExplosionBarrelImmutableData, ExplosionBarrelDynamicData>()) {
            state.CanExplode = false;
            // A point in time, not a duration: if 2 seconds have passed and InitialResetTime is 5,
            // it is 7.
            state.ResetTime = World().Time.ElapsedTime + settings.InitialResetTime;
            // The version is printed without the bits of VersionMark, so the name shows the plain
            // number beside the index.
            Entities().Add(barrel, EntityNameData{fmt::format("Explosive_barrel_{0}:{1}", barrel.Index,
                                                              barrel.Version & ~Entity::VersionMark)});
            // Radians, as angleAxis expects: a draw of 0.25 gives a quarter turn. Each barrel
            // takes one draw from the shared generator, so another draw or another order of
            // barrels changes the angles of those that follow.
            float angle = random.NextFloat() * 2 * glm::pi<float>();
            QuarTransformAspect(Entities(), barrel).SetWorldRotation(glm::angleAxis(angle, Math::Up));
        }
    }
};
REGISTER_SYSTEM(ExplosiveBarrelsInitSystem);

// Moves each object to its appointed place once. Removing the data afterwards keeps a later run
// from putting it back there.
class MechanicObjectInitSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [object, place] : Entities().Each<const MechanicObjectInitData>()) {
            QuarTransformAspect(Entities(), object).SetWorldPosition(place.Position);
            Entities().Remove<MechanicObjectInitData>(object);
        }
    }
};
REGISTER_SYSTEM(MechanicObjectInitSystem);

/// Breakable objects begin whole, their pieces hidden.
class BreakableObjectInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        // Components are taken off through this buffer, after the loop has recorded them, while
        // velocities are cleared at once.
        CommandBuffer& commands = CreateCommandBuffer();
        for (Entity object : Entities().Each<With<BreakableObjectTag>, IncludeDisabled>().ToList()) {
            if (auto* pieces = Entities().Find<Buffer<BreakableObjectBrokenPart>>(object)) {
                for (const BreakableObjectBrokenPart& piece : *pieces) {
                    // A static piece loses what makes it a moving body, and can no longer be
                    // affected or aimed at. Any other piece keeps those components and only has
                    // its velocity cleared.
                    if (piece.IsStatic)
                        Fix(commands, piece.Entity);
                    else
                        Stop(piece.Entity);
                    SetEntityEnabled(piece.Entity, false);
                }
                Stop(object);
            }
            // Done for objects without pieces too: every breakable object is detached from its
            // parent.
            commands.Remove<Parent>(object);
        }
    }

    void Fix(CommandBuffer& commands, Entity piece) {
        commands.Remove<PhysicsVelocity>(piece);
        commands.Remove<PhysicsMass>(piece);
        commands.Remove<PhysicsDamping>(piece);
        commands.Remove<AffectionData>(piece);
        commands.Remove<AimTargetData>(piece);
    }

    void Stop(Entity body) {
        if (auto* velocity = Entities().Find<PhysicsVelocity>(body)) *velocity = {};
    }
};
REGISTER_SYSTEM(BreakableObjectInitializationSystem);

// Gives each detector its activation request in the switched-off state, so that it can later be
// switched on without adding a component. Those that already have one are left as they are.
class DetectionTriggerInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (Entity detector : Entities()
                                   .Each<With<Buffer<DetectionTriggerStimulus>>,
                                         Without<DetectionTriggerActivationRequest>, IncludeDisabled>()
                                   .ToList())
            EntityCreationUtils::AddSwitchedOff<DetectionTriggerActivationRequest>(Entities(), detector);
    }
};
REGISTER_SYSTEM(DetectionTriggerInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
