/*
 * Probes the ground under each hero, decides whether it stands on it, and publishes the result.
 * The movement state takes it for the controller, the sync data carries it with the network id,
 * and the animation gets a flag and a landing trigger. A grounded hero is then carried by a damped
 * spring instead of resting on its collider, while one stuck on a slippery surface is pushed off.
 */
#include "foundation/contracts/hard_code_ids.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/soaring.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/character_animation.h"
#include "simulation/heroes/character_movement.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Holds the heroes above the ground and tells everybody where it is.
class CharacterSoaringSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        const PhysicsWorld& physics = *Entities().GetSingleton<PhysicsWorldSingleton>();
        for (auto [entity, velocity, settings, soaring, animation, network, sync] :
             Entities()
                 .Each<PhysicsVelocity, const SoaringImmutableData, const SoaringDynamicData,
                       const AnimationImmutableData, const NetworkData, GroundedSyncData,
                       With<CharacterMovementImmutableData, CharacterMovementDynamicData>>()) {
            CharacterMovementAspect movement(Entities(), entity);
            QuarTransformAspect transform(Entities(), entity);
            auto ground = SoaringUtils::ProbeGround(physics, settings, transform.WorldPosition());

            // Either a counter or a timed release in the movement state can keep the hero off the
            // ground, however near it is. It then gets neither the spring nor the push below.
            bool isHeldUp = soaring.ForceUngroundedCounter != 0 || movement.IsUngroundedByForce();
            bool isGrounded =
                !isHeldUp && !(ground.Tags & SoaringUtils::NoGroundTag) && ground.IsInReach(settings);
            // This compares with the previous step's IsGrounded, so it must come before the state
            // is overwritten. The trigger therefore fires only on the step of touching down, and
            // only if the fall was fast enough: with a threshold of -3, a speed of -5 lands and -1
            // doesn't.
            bool isLanding = isGrounded && !movement.State.IsGrounded &&
                             velocity.Linear.y < animation.GroundingTriggerVerticalVelocityTreshold;
            movement.State.IsGrounded = isGrounded;
            movement.State.UnderlyingGroundY = ground.Height;
            movement.State.UnderlyingSurfaceNormal = ground.Normal;
            sync = {network.Id, ground.Height, ground.Normal, isGrounded};

            if (isLanding)
                QuarvelAnimationParameterUtils::SetTrigger(Entities(), entity, EAnimationParameter::Land);
            QuarvelAnimationParameterUtils::SetBool(Entities(), entity, EAnimationParameter::IsGrounded,
                                                    isGrounded);
            if (isGrounded) {
                AddVerticalForce(velocity, settings, ground.Distance);
            } else if (!isHeldUp && ground.Tags & SoaringUtils::SlipperyTag &&
                       glm::length(velocity.Linear) < 1) {
                velocity.Linear += transform.Forward(); // off the surface
            }
        }
    }

    void AddVerticalForce(PhysicsVelocity& velocity, const SoaringImmutableData& settings,
                          float height) const {
        // A positive force pulls down, as it is subtracted below. With Height 1, strength 50 and
        // damper 5, a hero at 0.8 gets -10 and is lifted; if it already rises at 2, the damper
        // adds 10 and the two cancel out.
        float force =
            (height - settings.Height) * settings.SpringStrength + velocity.Linear.y * settings.SpringDamper;
        velocity.Linear.y -=
            force * DeltaTime() * settings.ForceUpdateSpeedMultiplier * HardCodeIds::ServerFixedTime / 10;
    }
};
REGISTER_SYSTEM(CharacterSoaringSystem);

} // namespace Quarvel::Gameplay::Core::Logic
