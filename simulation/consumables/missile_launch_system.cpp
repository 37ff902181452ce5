/*
 * Turns the MissileLaunchRequest of an ability into consumables in flight. What the whole volley
 * shares, such as the hero's place, the throw options and the aim, is gathered once, and then each
 * entry gets its own start and velocity from it. A consumable has its explosion, owner, place and
 * state set before it is switched on, so it never comes into play with what its last flight left.
 * The throw itself is only described in PhysicsThrowData, added through a command buffer. The
 * request is removed whether or not it was carried out.
 */
#include "engine/physics/body.h"
#include "simulation/abilities/missile_launch.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/soaring.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/explosions.h"
#include "simulation/physics/throw_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Launches what abilities have requested in the last step: puts each consumable before the hero, arms it and
/// has it thrown in the next step.
class MissileLaunchSystem : public QuarvelSystemBase {
    // Taken once for each request, so that all its missiles start from the same place of the hero
    // and share one aim.
    struct Volley {
        Entity Ability;
        Entity Owner;
        LocalTransform OwnerPlace;
        PhysicsThrowOptions ThrowOptions;
        // Set together with AimPoint, and null when there is none.
        Entity Target;
        std::optional<glm::vec3> AimPoint; ///< none without a target
    };

    void OnUpdate() override {
        // Disabled abilities are visited too, because their requests have to be removed or they
        // would wait until the ability is back.
        for (auto [ability, owner, request] :
             Entities()
                 .Each<const OwnerCharacterImmutableData, const MissileLaunchRequest, With<TeamData>,
                       IncludeDisabled>()) {
            // An ability that went out of play meanwhile must not fire when it comes back.
            if (!Entities().IsDisabled(ability)) {
                Volley volley = PrepareVolley(ability, owner.Entity);
                for (const MissileLaunchRequest::Entry& entry : request.LaunchData)
                    Launch(volley, entry, request.TryActivateDetectionTriggers);
            }
            CreateCommandBuffer().Remove<MissileLaunchRequest>(ability);
        }
    }

    Volley PrepareVolley(Entity ability, Entity owner) {
        Volley volley{.Ability = ability,
                      .Owner = owner,
                      .OwnerPlace = QuarTransformAspect(Entities(), owner).WorldTransform()};
        // An ability without options of its own throws with the default ones.
        if (auto* options = Entities().Find<PhysicsThrowOptions>(ability)) volley.ThrowOptions = *options;
        if (auto* aim = Entities().Find<MissileAimTargetData>(ability)) {
            // A target that has no transform, for instance because it is gone, counts as no target
            // at all.
            if (QuarTransformAspect::Find(Entities(), aim->Target)) {
                volley.Target = aim->Target;
                volley.AimPoint = AimTargetUtils::GetPoint(Entities(), aim->Target);
            }
        }
        return volley;
    }

    void Launch(const Volley& volley, const MissileLaunchRequest::Entry& entry, bool activateDetector) {
        const auto& [consumable, slot] = entry;
        // Slots that ignore the hero's rotation have their offset in world axes already, like
        // those of a mine field after LayOut.
        glm::vec3 offset = slot.IgnoreOwnerRotation ? slot.Offset : volley.OwnerPlace.Rotation * slot.Offset;
        glm::vec3 start = volley.OwnerPlace.Position + offset;
        // The computed throw takes precedence. The slot's own velocity serves abilities without
        // MissileSmartLaunchData and targets that no throw reaches.
        glm::vec3 velocity = GetSmartVelocity(volley, slot, start).value_or(GetVelocity(volley, slot, start));

        SetupExplosion(volley, consumable);
        DynamicOwnershipUtils::ChangeDynamicOwner(Entities(), consumable, volley.Owner);
        MoveToStart(consumable, start, velocity);
        CommandBuffer& commands = CreateCommandBuffer();
        commands.Add(consumable, PhysicsThrowData{.LinearVelocity = velocity,
                                                  .AngularVelocity = slot.AngularVelocity,
                                                  .Options = volley.ThrowOptions});
        // One that still flew may just have hit something. It shall not explode here for that.
        Entities().Remove<ExplodableTriggerRequest>(consumable);
        // The line above removes a request that is already there. This one is for a request that
        // still waits in a command buffer.
        commands.Remove<ExplodableTriggerRequest>(consumable);
        if (activateDetector) TryChangeDetectorActiveState(consumable, true, true);
        auto* state = Entities().Find<ConsumableDynamicData>(consumable);
        // Only a consumable without a state becomes active by being launched. Mines come with
        // WaitingForActivation and must keep it, as their own systems arm them later.
        if (state && state->CurrentState == EConsumableState::None)
            state->CurrentState = EConsumableState::Active;
        // Last, so that it comes into play at its new place and with its new settings.
        SetEntityEnabled(consumable, true);
    }

    /// The slot's own velocity, turned with the hero or towards the target.
    glm::vec3 GetVelocity(const Volley& volley, const MissileLaunchParams& slot, const glm::vec3& start) {
        glm::quat frame = volley.OwnerPlace.Rotation;
        // A target other than the hero himself sets the direction, seen from the start of this
        // missile. A slot velocity of (0, 0, 10) becomes (10, 0, 0) when the target lies straight
        // along the x axis. Aimed at himself, the hero's own rotation is used, since the way to
        // his own place would be no useful direction. Without a target, a slot that ignores the
        // hero's rotation is taken as it is, because its velocity is in world axes.
        if (volley.AimPoint && volley.Target != volley.Owner)
            frame = Math::LookRotation(*volley.AimPoint - start);
        else if (!volley.AimPoint && slot.IgnoreOwnerRotation)
            frame = Math::Identity;
        return frame * slot.LinearVelocity + GetOwnerInfluence(volley);
    }

    /// What a running hero adds.
    glm::vec3 GetOwnerInfluence(const Volley& volley) {
        auto* modifier = Entities().Find<ConsumableOwnerLaunchForceModifierData>(volley.Ability);
        auto* body = Entities().Find<PhysicsVelocity>(volley.Owner);
        if (!modifier || !body) return glm::vec3(0);
        // The cosine of the angle between where the hero looks and where he moves: 1 straight
        // ahead, 0 sideways, -1 backwards.
        float ahead =
            glm::dot(volley.OwnerPlace.Rotation * Math::Forward, MathUtils::Normalize(body->Linear));
        // The influence points where the hero moves and fades the more he moves sideways. At a
        // speed of 6 and a forward multiplier of 0.5 he adds 3 when running straight ahead, 1.5 at
        // 60° and nothing at 90°.
        return body->Linear * std::abs(ahead) *
               (ahead > 0 ? modifier->OwnerForwardVelocityMultiplier
                          : modifier->OwnerBackwardVelocityMultiplier);
    }

    /// The throw that reaches the target, turned by the angles of the slot. None for other abilities, and
    /// when there is no such throw.
    std::optional<glm::vec3> GetSmartVelocity(const Volley& volley, const MissileLaunchParams& slot,
                                              const glm::vec3& start) {
        auto* settings = Entities().Find<MissileSmartLaunchData>(volley.Ability);
        auto* body = Entities().Find<PhysicsVelocity>(volley.Owner);
        if (!settings || !body) return {};

        glm::vec3 target = volley.AimPoint.value_or(GetDefaultTarget(volley, *settings, start));
        glm::vec3 way = target - start;
        float speed = settings->DesiredVelocity;
        if (settings->InheritOwnerVelocity)
            speed += Math::Max(glm::dot(MathUtils::CutByEpsilon(body->Linear), MathUtils::Normalize(way)), 0);
        auto velocity = MissileLaunchUtils::FindThrow(*settings, start, target, speed);
        if (!velocity) return {};

        // Without an aim point the hero's heading is used instead of the way, which the offset of
        // a slot would turn aside. Missiles from several slots thus fly side by side.
        glm::vec3 ahead = volley.AimPoint ? way : volley.OwnerPlace.Rotation * Math::Forward;
        // Only the heading is taken from here. How steep the throw is comes from FindThrow.
        glm::quat direction = Math::LookRotation(MathUtils::Normalize(MathUtils::Flat(ahead)));
        // For these abilities the slot's LinearVelocity holds angles, not a speed. They are
        // applied after the heading, so they turn the throw about the world's axes, and zeros
        // leave it unchanged.
        return Math::FromEuler(slot.LinearVelocity) * direction * *velocity;
    }

    /// On the ground before the hero.
    glm::vec3 GetDefaultTarget(const Volley& volley, const MissileSmartLaunchData& settings,
                               const glm::vec3& start) {
        const auto& [position, scale, rotation] = volley.OwnerPlace;
        glm::vec3 forward = rotation * Math::Forward;
        // The distance is measured either from the missile's start or from the hero, as the
        // ability is set.
        glm::vec3 target = settings.DefaultThrowFromStartPoint ? start : position;
        target += MathUtils::Flat(forward) * settings.DefaultTargetDistance;
        // A soaring hero's own height would put the target in the air, so the height of his bottom
        // position replaces it.
        if (auto* soaring = Entities().Find<SoaringImmutableData>(volley.Owner))
            target.y = SoaringUtils::GetBottomPosition(*soaring, position).y;
        return target;
    }

    void SetupExplosion(const Volley& volley, Entity consumable) {
        auto* explosion = Entities().Find<ExplosionEntityData>(consumable);
        // Without an explosion entity no timer is started either.
        if (!explosion) return;
        auto* timer = Entities().Find<AutomaticExplodableActivationImmutableData>(consumable);
        // A time of zero means that the consumable has no fuse started by the launch.
        if (timer && timer->Time > 0) ExplosionTimerUtils::StartTimer(Entities(), consumable, *timer);
        // The strength is read from the ability and written for the separate explosion entity,
        // with the hero as its origin.
        if (auto* strength = Entities().Find<ExplosionFromCharacterData>(volley.Ability))
            ExplosionUtils::SetupExplosion(Entities(), volley.Owner, explosion->Entity, *strength);
    }

    void MoveToStart(Entity consumable, const glm::vec3& start, const glm::vec3& velocity) {
        QuarTransformAspect place(Entities(), consumable);
        place.SetWorldPosition(start);
        // A zero velocity has no direction to look in, so the old rotation stays.
        if (glm::length(velocity) > 0) place.SetWorldRotation(Math::LookRotation(velocity));
        // It still has the velocity of its last flight, and is simulated once before it is thrown.
        if (auto* body = Entities().Find<PhysicsVelocity>(consumable)) *body = {};
        MarkTeleporting(consumable);
    }
};
REGISTER_SYSTEM(MissileLaunchSystem);

} // namespace Quarvel::Gameplay::Core::Logic
