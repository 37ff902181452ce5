/*
 * Drives ray weapons step by step. FollowTarget updates the target and the timers, CanFire
 * decides, and Fire shoots once or a whole round and starts the cooldown. FollowTarget has to come
 * first, since CanFire relies on the fresh Target and ResidualFireTimer. Shoot bends the aim
 * point, casts the ray, deals damage and pushes the body; a lethal hit sets ResidualFireTimer for
 * the steps after it. What lasts between steps is kept in WeaponDynamicData and
 * AbilityCooldownData, not in the system.
 */
#include "foundation/extensions/math_extensions.h"
#include "simulation/abilities/ability_system_base.h"
#include "simulation/abilities/telekinesis_data.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"
#include "simulation/combat/weapon_modifiers.h"
#include "simulation/hazards/explosive_data.h"
#include "simulation/physics/forces.h"
#include "simulation/physics/velocity_change.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Bullets and lasers. A weapon takes aim at its first target, then fires one ray a shot, in rounds with
/// pauses between them. After a kill it goes on firing at the place for a moment.
class WeaponAbilitySystem : public AbilitySystemBase {
    // References to one weapon's components, valid for its pass of the loop. Through them the
    // methods share and change State and Cooldown.
    struct Weapon {
        Engine::Entity Entity;
        const WeaponImmutableData& Settings;
        const AimConeData& Cone;
        const WeaponModifiersData& Modifiers;
        const AimLogicData& Aim;
        WeaponDynamicData& State;
        AbilityCooldownData& Cooldown;
    };

    void OnUpdate() override {
        for (auto [entity, owner, settings, cone, modifiers, aim, state, cooldown] :
             Entities()
                 .Each<const OwnerCharacterImmutableData, const WeaponImmutableData, const AimConeData,
                       const WeaponModifiersData, const AimLogicData, WeaponDynamicData, AbilityCooldownData,
                       With<ActiveAbilityData>, IncludeDisabled>()) {
            // Disabled weapons are visited as long as their owner is enabled. FollowTarget keeps
            // resetting their AimTimer once the stay time is over, so they must aim again when
            // switched on.
            if (!IsEntityEnabled(owner.Entity)) continue;
            Weapon weapon{entity, settings, cone, modifiers, aim, state, cooldown};
            FollowTarget(weapon);
            // AimTimer must fall below 0, not just reach it. Even with an AimTime of 0, a new
            // target is fired at one step after it appears.
            if (state.AimTimer < 0 && !cooldown.IsActive && CanFire(weapon)) Fire(weapon);
        }
    }

    void FollowTarget(Weapon& weapon) {
        // The bindings are const, but state and cooldown are references to mutable components and
        // can still be written through them.
        const auto& [entity, settings, cone, modifiers, aim, state, cooldown] = weapon;
        // The old target is kept for the rest of the method, to tell one that was lost in this
        // very step from one long gone.
        Entity previous = std::exchange(state.Target, aim.Targets.empty() ? Entity() : aim.Targets[0]);
        if (state.Target) {
            // With a target in aim, residual fire is over, even if the last shot has just started
            // it.
            state.ResidualFireTimer = 0;
            state.LastTargetPos = PositionOf(state.Target);
        } else {
            // A remainder of damage isn't carried over to the next target.
            state.DamageRemainder = 0;
            state.ResidualFireTimer -= DeltaTime();
            // The stay time is set in the step that loses the target and counts down only after
            // residual fire has ended. With 0.5 seconds of residual fire and an AimStayTime of 2,
            // a target that appears within about 2.5 seconds meets a weapon that is still aimed.
            if (previous)
                state.AimStayTimer = settings.AimStayTime;
            else if (state.ResidualFireTimer <= 0)
                state.AimStayTimer -= DeltaTime();
        }
        // The timer goes on falling below 0 while the weapon is aimed. Without a previous target
        // and without stay time it is set back in each step, so the count begins with the step
        // after a target appears.
        state.AimTimer -= DeltaTime();
        // A target that comes back soon enough needn't be aimed at anew.
        if ((!previous || !IsEntityEnabled(entity)) && state.AimStayTimer <= 0)
            state.AimTimer = settings.AimTime;
    }

    bool CanFire(Weapon& weapon) {
        WeaponDynamicData& state = weapon.State;
        // Clearing Target and AimStayTimer makes the next FollowTarget see neither a previous
        // target nor stay time, so the full aim time starts over.
        if (!BodyStateUtils::CanAct(Entities(), weapon.Aim.AttackerCharacter)) {
            state.DamageRemainder = 0;
            state.Target = {};
            state.ResidualFireTimer = 0;
            state.AimStayTimer = 0;
            return false;
        }
        // Without residual fire a shot needs a target. Past this line there is none, because
        // FollowTarget sets the timer to 0 whenever it finds one.
        if (state.ResidualFireTimer <= 0) return static_cast<bool>(state.Target);
        // Turning away ends residual fire for good; turning back doesn't resume it.
        if (!IsFacingLastTarget(weapon)) state.ResidualFireTimer = 0;
        return state.ResidualFireTimer > 0;
    }

    // Both limits must hold: the angle between the facing and the way to the place, and the
    // weapon's own aim cone, placed at the attacker as he stands now.
    bool IsFacingLastTarget(const Weapon& weapon) {
        LocalTransform place = PlaceOf(weapon.Aim.AttackerCharacter);
        glm::vec3 target = weapon.State.LastTargetPos;
        glm::vec3 facing = place.Rotation * Math::Forward;
        glm::vec3 way = target - place.Position;
        float angle = MathUtils::Angle(MathUtils::OnGround(facing), MathUtils::OnGround(way));
        return angle <= weapon.Settings.ResidualFireMaxAngle &&
               EllipticConeUtils::IsInside(weapon.Cone.AimParameters, place.Position, place.Rotation, target);
    }

    void Fire(Weapon& weapon) {
        const auto& [entity, settings, cone, modifiers, aim, state, cooldown] = weapon;
        // A FireRate of 0 empties the whole round at once. The count is taken before the loop
        // because Shoot lowers RemainBulletsInFireRound: compared directly, a round of 6 would
        // stop after 3 shots.
        int shots = settings.FireRate != 0 ? 1 : state.RemainBulletsInFireRound;
        for (int i = 0; i < shots; i++)
            Shoot(weapon);

        // The pause between rounds replaces the cooldown of the last shot and isn't added to it.
        // With a FireRoundCount of 6 and a fire rate, five shots are followed by the short
        // cooldown and the sixth by FireRoundInterval. An interval of 0 means no pauses.
        if (state.RemainBulletsInFireRound < 1 && settings.FireRoundInterval != 0) {
            state.RemainBulletsInFireRound = settings.FireRoundCount;
            StartCooldown(cooldown, settings.FireRoundInterval);
        } else {
            StartCooldownForFireRate(cooldown,
                                     WeaponModifierUtils::GetFireRate(settings.FireRate, modifiers));
        }
    }

    void Shoot(Weapon& weapon) {
        const WeaponImmutableData& settings = weapon.Settings;
        WeaponDynamicData& state = weapon.State;
        Entity attacker = weapon.Aim.AttackerCharacter;
        // What is in sight from there can be hit, and whoever stands at arm's length isn't behind the muzzle.
        glm::vec3 from = PositionOf(attacker);
        // Without a target this is residual fire, and the shot goes to the place where the target
        // last was.
        glm::vec3 aim = GetInitialShootTarget(state);
        if (!Entities().Has<WeaponNeverMissTag>(weapon.Entity)) {
            // The order matters: the random scatter spreads around the direction that the pattern
            // has given, so a weapon with both gets a loose pattern.
            aim = ApplyShootingPattern(weapon, from, aim);
            aim = AddRandomScatter(weapon, from, aim);
        }
        // Until something is hit, the shot ends at the aim point. A hit replaces that with its
        // position and a flag that tells whether a hero or a part of a ragdoll was struck.
        ShotParams shot{aim, false};

        if (auto hit = FindFirstHit(weapon, from, shot.To)) {
            shot = {hit->Position, Entities().Has<HeroImmutableData>(hit->Entity) ||
                                       Entities().Has<RagdollPartData>(hit->Entity)};
            // The remainder stays in the weapon's state from shot to shot, whereas a melee hit
            // always starts with 0.
            int damage = AddDamage(attacker, hit->Entity, weapon.Entity, state.DamageRemainder,
                                   ImpactSource::Projectile);
            auto* hp = Entities().Find<HpData>(hit->Entity);
            // Takes effect only if the target is gone from the aim in the next step; otherwise
            // FollowTarget clears it.
            if (hp && hp->Hp < damage) state.ResidualFireTimer = settings.ResidualFiringTime;
            TryApplyForce(weapon, *hit, from);
        }
        // Misses are reported too, with the aim point as their end.
        if (Entities().Has<SyncBulletShotsTag>(weapon.Entity))
            Entities().Get<Buffer<BulletsBufferOutput>>(weapon.Entity).push_back({shot});
        // With CalculateDamageAsDPS shots don't use up the round, so firing doesn't bring on the
        // pause between rounds.
        if (!settings.CalculateDamageAsDPS) state.RemainBulletsInFireRound--;
    }

    glm::vec3 GetInitialShootTarget(const WeaponDynamicData& state) {
        return state.Target ? AimTargetUtils::GetPoint(Entities(), state.Target) : state.LastTargetPos;
    }

    // Both place the point as far away as the weapon's scatter says.

    glm::vec3 ApplyShootingPattern(const Weapon& weapon, const glm::vec3& from, const glm::vec3& aim) {
        auto* pattern = Entities().Find<ScatterPatternData>(weapon.Entity);
        if (!pattern) return aim;
        // Counts the shots already fired in this round: with 6 in a round and 4 left, this is shot
        // 2, counted from 0. The pattern's local direction is then turned to face the aim point.
        int shot = weapon.Settings.FireRoundCount - weapon.State.RemainBulletsInFireRound;
        return from + MathExtensions::LookAt(from, aim) *
                          ScatterPatternUtils::GetPatternDirectionLocal(*pattern, shot);
    }
    glm::vec3 AddRandomScatter(const Weapon& weapon, const glm::vec3& from, const glm::vec3& aim) {
        auto* cone = Entities().Find<ScatterConeData>(weapon.Entity);
        if (!cone) return aim;
        return EllipticConeUtils::GetRandomDirection(cone->Parameters, from,
                                                     MathExtensions::LookAt(from, aim));
    }

    /// Shots fly through the attacker's team and through what he carries.
    std::optional<CastHit> FindFirstHit(const Weapon& weapon, const glm::vec3& from, const glm::vec3& to) {
        // The ray starts at the attacker's own position, so he has to be passed over as well.
        // Whatever lies beyond the point in to isn't reached.
        Entity attacker = weapon.Aim.AttackerCharacter;
        Team team = TeamUtils::GetTeam(Entities(), attacker);
        for (const CastHit& hit :
             Physics().CastAll({.From = from, .To = to, .Filter = weapon.Aim.TargetCheckCollisionFilter})) {
            if (hit.Entity != attacker && TeamUtils::GetTeam(Entities(), hit.Entity) != team &&
                !TelekinesisUtils::IsHeldBy(Entities(), hit.Entity, attacker))
                return hit;
        }
        return {};
    }

    void TryApplyForce(const Weapon& weapon, const CastHit& hit, const glm::vec3& from) {
        float force = weapon.Settings.PushForce;
        auto* velocity = Entities().Find<PhysicsVelocity>(hit.Entity);
        auto* mass = Entities().Find<PhysicsMass>(hit.Entity);
        // Written this way, the test also turns away a force that is NaN. Bodies without velocity
        // or mass take damage but no push.
        if (!(force > 0) || !velocity || !mass) return;
        LocalTransform place = PlaceOf(hit.Entity);
        // The impulse points from the attacker to the body's own position, not along the ray. It
        // acts at the point of the hit, so a hit off the centre can also turn the body.
        glm::vec3 impulse = force * MathUtils::Normalize(place.Position - from);
        float share =
            PhysicsForceUtils::CollectForceMultipliers(Entities(), hit.Entity, ImpactSource::Projectile);
        PhysicsForceUtils::AddImpulse(*velocity, *mass, place, share * impulse, hit.Position);
        // As with melee, the transfer carries the impulse without the multipliers.
        VelocityChangeUtils::AddTransfer(Entities(), hit.Entity,
                                         {.Point = hit.Position,
                                          .Linear = impulse,
                                          .ChangeType = VelocityChangeType::AddLinearImpulse,
                                          .ImpactSource = ImpactSource::Projectile});
        ClaimBarrel(weapon, hit.Entity);
    }

    /// A barrel that a shot sets off explodes in the shooter's name, unless somebody else has moved it.
    void ClaimBarrel(const Weapon& weapon, Entity body) {
        auto* affection = Entities().Find<AffectionData>(body);
        double now = World().Time.ElapsedTime;
        // An affector that is still valid at this time keeps the barrel. Other bodies are left as
        // they are, even if they have AffectionData.
        if (affection && Entities().Has<ExplosionBarrelImmutableData>(body) &&
            !AffectionUtils::HasValidAffector(*affection, now))
            AffectionUtils::SetAffector(*affection, weapon.Aim.AttackerCharacter, weapon.Entity, now, 0,
                                        true);
    }

    // Despite the type's name these are world coordinates, which is what makes them comparable
    // with target positions and hit points.
    LocalTransform PlaceOf(Entity entity) { return QuarTransformAspect(Entities(), entity).WorldTransform(); }
};
REGISTER_SYSTEM(WeaponAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
