// Velocities that bodies hand to each other, and their limits.
#include "engine/physics/body.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/body_state.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/physics/forces.h"
#include "simulation/physics/impact_reaction.h"
#include "simulation/physics/velocity_change.h"
#include "simulation/shared/level_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Remembers how fast bodies are before the next physics, for whoever asks then what hit him.
class InitialVelocityTransferSystem : public QuarvelSystemBase {
    // The first pass stores the linear velocity of each body that has a PhysicsVelocity. The
    // second queues a source's own motion as a change, so that its followers can inherit it if it
    // goes down before the changes are handed on.
    void OnUpdate() override {
        for (auto [body, velocity] : Entities().Each<const PhysicsVelocity>())
            Entities().GetOrAdd<InitialVelocity>(body).Value = velocity.Linear;
        for (auto [source, velocity, changes] : Entities()
                                                    .Each<const PhysicsVelocity, Buffer<VelocityChangeData>,
                                                          With<HpData, Buffer<VelocityDependentEntity>>>()) {
            // This is the opposite of the test in VelocityChangeTransferSystem. A source that can
            // act here and still can there has its queued motion cleared unused. One that lost the
            // ability in between passes on the speed it had before.
            if (BodyStateUtils::CanAct(Entities(), source))
                changes.push_back({.Linear = velocity.Linear, .Angular = velocity.Angular});
        }
    }
};
REGISTER_SYSTEM(InitialVelocityTransferSystem);

/// Hands on what was done to a hero in this step once it is dead or down: then its ragdoll moves for it.
class VelocityChangeTransferSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [source, followers, changes] :
             Entities()
                 .Each<const Buffer<VelocityDependentEntity>, Buffer<VelocityChangeData>, With<HpData>,
                       IncludeDisabled>()) {
            // Changes reach the followers only when the source can't act; until then they concern
            // the source alone and are dropped below.
            if (!changes.empty() && !BodyStateUtils::CanAct(Entities(), source)) Transfer(followers, changes);
            // Cleared whether handed on or not, so a change is applied at most once and a hero
            // that goes down later doesn't pass on old hits.
            changes.clear();
        }
    }

    // Followers start from zero linear velocity, then take the changes in buffer order. The order
    // matters: a SetLinear overwrites what earlier changes added, while later ones add to it.
    // Angular velocity isn't reset here.
    void Transfer(const Buffer<VelocityDependentEntity>& followers,
                  const Buffer<VelocityChangeData>& changes) {
        for (const VelocityDependentEntity& follower : followers) {
            if (auto* velocity = Entities().Find<PhysicsVelocity>(follower.Entity)) velocity->Linear = {};
        }
        for (const VelocityChangeData& change : changes) {
            // Only this type picks a single follower; the other types go to each of them in full,
            // not divided among them.
            if (change.ChangeType == VelocityChangeType::ClosestPoint) {
                ChangeVelocity(FindNearest(followers, change.Point), change);
                continue;
            }
            for (const VelocityDependentEntity& follower : followers)
                ChangeVelocity(follower.Entity, change);
        }
    }

    // Compares squared distances, which gives the same order without a root: followers 3 and 2
    // away compare as 9 and 4, and the second wins. On a tie the earlier follower stays. Without a
    // follower that has a velocity, the result is a default Entity.
    Entity FindNearest(const Buffer<VelocityDependentEntity>& followers, const glm::vec3& point) const {
        Entity nearest;
        float nearestDistance = FLT_MAX;
        for (const VelocityDependentEntity& follower : followers) {
            if (!Entities().Has<PhysicsVelocity>(follower.Entity)) continue;
            glm::vec3 way = PositionOf(follower.Entity) - point;
            float distance = glm::dot(way, way);
            if (distance >= nearestDistance) continue;
            nearest = follower.Entity;
            nearestDistance = distance;
        }
        return nearest;
    }

    // The change is taken by value because it is scaled for this target. With a multiplier of 0.5
    // and a shared change, the second follower would get a quarter instead of a half.
    void ChangeVelocity(Entity target, VelocityChangeData change) {
        auto* velocity = Entities().Find<PhysicsVelocity>(target);
        if (!velocity) return;
        auto* found = Entities().Find<PhysicsMass>(target);
        // An inverse mass of zero stands for a body that can't be pushed: linear impulses and
        // linear forces then add nothing, while changes given as velocity or acceleration still
        // work.
        PhysicsMass mass = found ? *found : PhysicsMass{.InverseMass = 0, .InverseInertia = {0, 0, 0}};
        auto reaction =
            PhysicsMaterialUtils::GetImpactReactionMaterialData(Entities(), target, change.ImpactSource);
        change.Linear *= reaction.VelocityTransferForceMultiplier;
        change.Force *= reaction.VelocityTransferForceMultiplier;
        // Only velocity additions and impulses use the share; forces, accelerations and set
        // velocities take change.Linear. With Linear 10, a transfer multiplier of 0.5 and a linear
        // one of 0.8, change.Linear becomes 5 and the share 4.
        glm::vec3 share = change.Linear * reaction.LinearForceMultiplier;
        auto addImpulse = [&](const glm::vec3& impulse) {
            PhysicsForceUtils::AddImpulse(*velocity, mass,
                                          QuarTransformAspect(Entities(), target).WorldTransform(), impulse,
                                          change.Point);
        };
        switch (change.ChangeType) {
        case VelocityChangeType::AddVelocity:
            // Angular velocity isn't scaled by the material. The linear part follows through the
            // next case.
            velocity->Angular += change.Angular;
            [[fallthrough]];
        case VelocityChangeType::AddLinearVelocity:
            velocity->Linear += share;
            break;
        // Transfer has already chosen the one target, so what remains is a plain linear impulse. A
        // share of 20 on an inverse mass of 0.1 adds 2 to the velocity.
        case VelocityChangeType::ClosestPoint:
        case VelocityChangeType::AddLinearImpulse:
            velocity->Linear += share * mass.InverseMass;
            break;
        case VelocityChangeType::AddExplosionForce:
            PhysicsForceUtils::AddExplosionForce(Entities(), target, change.ImpactSource,
                                                 {.Force = change.Force, .Position = change.Point});
            break;
        case VelocityChangeType::AddImpulse:
            addImpulse(share);
            break;
        case VelocityChangeType::AddForce:
            // A force acting for one step is an impulse: 300 over 0.02 seconds gives 6.
            addImpulse(change.Linear * DeltaTime());
            break;
        case VelocityChangeType::AddLinearForce:
            velocity->Linear += change.Linear * DeltaTime() * mass.InverseMass;
            break;
        case VelocityChangeType::SetVelocity:
            velocity->Angular = change.Angular;
            [[fallthrough]];
        case VelocityChangeType::SetLinear:
            velocity->Linear = change.Linear;
            break;
        case VelocityChangeType::SetAngular:
            velocity->Angular = change.Angular;
            break;
        case VelocityChangeType::AddLinearAcceleration:
            // Mass plays no part here, so heavy and light bodies speed up alike.
            velocity->Linear += change.Linear * DeltaTime();
            break;
        default:
            throw std::out_of_range("there is no such change of a velocity");
        }
    }
};
REGISTER_SYSTEM(VelocityChangeTransferSystem);

// Caps the speed of bodies that carry limits, then slows whatever still rises above a height taken
// from the level.
class VelocityLimitSystem : public QuarvelSystemBase {
    // Applied once per update, not per second: a rise of 10 becomes 8.5, then 7.225. A different
    // step rate changes how quickly bodies slow down.
    static constexpr float DAMPENING = 0.85f;

    void InitializeInternal() override {
        auto levels = Entities().Each<const WorldBoundsData, IncludeDisabled>();
        if (levels.IsEmpty()) {
            _velocityDampHeight = 50;
            Log::Warning("World bounds not found! Using hardcoded max height: {0}", _velocityDampHeight);
        }
        // If several entities hold bounds, the last one visited counts. With none the loop doesn't
        // run and the fallback stays. The height is read only at initialization.
        for (auto [level, bounds] : levels)
            _velocityDampHeight = bounds.VelocityDampHeight;
    }

    void OnUpdate() override {
        for (auto [body, limit, velocity] : Entities().Each<const VelocityLimitData, PhysicsVelocity>()) {
            velocity.Linear = MathUtils::ClampMagnitude(velocity.Linear, limit.Linear);
            velocity.Angular = MathUtils::ClampMagnitude(velocity.Angular, limit.Angular);
        }
        for (auto [body, velocity] : Entities().Each<PhysicsVelocity, With<LocalTransform, LocalToWorld>>()) {
            // Falling bodies are left alone, so they come back down at full speed. No
            // VelocityLimitData is needed for this.
            if (velocity.Linear.y > 0 && PositionOf(body).y > _velocityDampHeight)
                velocity.Linear.y *= DAMPENING;
        }
    }

    float _velocityDampHeight = 0;
};
REGISTER_SYSTEM(VelocityLimitSystem);

} // namespace Quarvel::Gameplay::Core::Logic
