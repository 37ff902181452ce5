// The balls that heroes turn into.
#include "simulation/abilities/consumables.h"
#include "simulation/basics/collider_utils.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/movement/turn_to_ball.h"
#include "simulation/physics/forces.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A ball begins small and grows.
class RollingBallDeploySystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [ball, settings, collider, state] :
             Entities()
                 .Each<const BallConsumableImmutableData, PhysicsCollider, BallConsumableDynamicData>()) {
            // The radius follows the age of the ball: with radii of 0.2 and 1 and a deploy time of
            // 0.5 s, it is 0.6 after 0.25 s. A deploy time of 0 gives the final radius at once
            // instead of a division by zero.
            if (state.LifeTime <= settings.TotalDeployTime) {
                float progress = settings.TotalDeployTime <= 0
                                     ? 1
                                     : Math::Clamp01(state.LifeTime / settings.TotalDeployTime);
                ColliderUtils::SetSphereRadius(
                    collider, glm::mix(settings.StartRadius, settings.FinalRadius, progress));
            }
            state.LifeTime += DeltaTime();
        }
    }
};
REGISTER_SYSTEM(RollingBallDeploySystem);

/// Balls roll to where the players of their heroes want to go.
class RollingBallMovementSystem : public QuarvelSystemBase {
    static constexpr float GroundDistance = 0.2f; ///< below a ball of full size
    static constexpr float FastSpeed = 3;         ///< from here on it can be seen and heard to roll

    void OnUpdate() override {
        for (auto [ball, ballSettings, master, mass, velocity] :
             Entities()
                 .Each<const BallConsumableImmutableData, const MasterEntityData, const PhysicsMass,
                       PhysicsVelocity>()) {
            // Settings and state live on the ball's master, not on the ball itself; IsGrounded is
            // written back there below.
            auto& settings = Entities().Get<TurnToBallAbilityImmutableData>(master.Entity);
            auto& state = Entities().Get<TurnToBallAbilityDynamicData>(master.Entity);
            glm::vec3 force =
                settings.SpeedGain * MathUtils::Normalize(InputCommandUtils::GetInputDirection(state.Input)) -
                settings.DownForce * Math::Up;
            float share =
                PhysicsForceUtils::CollectForceMultipliers(Entities(), ball, ImpactSource::PhysicsCollision);
            glm::vec3& speed = velocity.Linear;
            // A force of 100 with an inverse mass of 0.1, a share of 1 and a step of 0.02 s adds
            // 0.2 m/s.
            speed += force * DeltaTime() * share * mass.InverseMass;
            // Drag and limit act on the horizontal part only, so falling isn't slowed. The z part
            // travels in the y slot and is put back below. At 10 m/s, a DragXZ of 0.9 leaves 9 in
            // this step, which a MaxSpeed of 8 cuts to 8.
            glm::vec2 ground = MathUtils::ClampMagnitude(settings.DragXZ * glm::vec3(speed.x, speed.z, 0),
                                                         settings.MaxSpeed);
            speed = {ground.x, speed.y, ground.y};

            state.IsGrounded =
                CheckGrounded(ball, ballSettings.FinalRadius + GroundDistance, state.HeroCollisionFilter);
            // The vertical speed counts here as well, but only while the ball is near the ground.
            bool rolls = state.IsGrounded && glm::length(speed) > FastSpeed;
            ConsumableUtils::TrySetConsumableTrigger(
                Entities(), ball, rolls ? EConsumableTrigger::Trigger : EConsumableTrigger::None);
        }
    }

    bool CheckGrounded(Entity ball, float distance, const CollisionFilter& filter) const {
        // The ray starts in the centre of the ball and may hit the ball's own collider, so all
        // hits are gathered and its own is left out.
        glm::vec3 position = PositionOf(ball);
        auto hits =
            Physics().CastAll({.From = position, .To = position - distance * Math::Up, .Filter = filter});
        return std::any_of(hits.begin(), hits.end(), [&](const CastHit& hit) { return hit.Entity != ball; });
    }
};
REGISTER_SYSTEM(RollingBallMovementSystem);

} // namespace Quarvel::Gameplay::Core::Logic
