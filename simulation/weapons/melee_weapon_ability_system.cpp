/*
 * Runs melee swings from start to landing. In each step an active weapon may first start a swing,
 * which sets HitTimer, and then TickAttack counts that timer down. When it runs out, the targets
 * of that moment take damage and a push, and the cooldown begins. The system has no state of its
 * own: HitTimer and the cooldown live in components, and the buffers for the players are only
 * appended to here.
 */
#include "simulation/abilities/ability_animation.h"
#include "simulation/abilities/ability_system_base.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"
#include "simulation/combat/weapon_modifiers.h"
#include "simulation/physics/forces.h"
#include "simulation/physics/velocity_change.h"
#include "simulation/weapons/melee_weapon_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A melee weapon swings as soon as somebody is in reach. When the swing lands, it hits all who are there
/// then.
class MeleeWeaponAbilitySystem : public AbilitySystemBase {
    static constexpr float MIN_ATTACK_DELAY = 0.01f; ///< seconds

    // References to the components of one weapon, so the methods change State and Cooldown in
    // place. It mustn't be kept beyond its pass of the loop.
    struct Weapon {
        Engine::Entity Entity;
        const WeaponImmutableData& Settings;
        const WeaponModifiersData& Modifiers;
        const AimLogicData& Aim;
        MeleeWeaponDynamicData& State;
        AbilityCooldownData& Cooldown;
    };

    void OnUpdate() override {
        for (auto [entity, settings, modifiers, aim, state, cooldown] :
             Entities()
                 .Each<const WeaponImmutableData, const WeaponModifiersData, const AimLogicData,
                       MeleeWeaponDynamicData, AbilityCooldownData, With<ActiveAbilityData>>()) {
            Weapon weapon{entity, settings, modifiers, aim, state, cooldown};
            TryStartAttack(weapon);
            TickAttack(weapon);
        }
    }

    void TryStartAttack(Weapon& weapon) {
        // A HitTimer above 0 means that a swing is under way, and starting another would push its
        // landing back.
        if (weapon.Aim.Targets.empty() || weapon.Cooldown.IsActive || weapon.State.HitTimer > 0) return;
        if (!BodyStateUtils::CanAct(Entities(), weapon.Aim.AttackerCharacter)) return;
        // TickAttack takes 0 for no swing, so a ShotDelay of 0 would never land. Raised to 0.01,
        // it lands in this same update if the step is 0.02 seconds long.
        weapon.State.HitTimer = Math::Max(weapon.Settings.ShotDelay, MIN_ATTACK_DELAY);
        ShowSwing(weapon);
        TryStartAttackAnimation(weapon);
    }

    void TryStartAttackAnimation(const Weapon& weapon) {
        auto* animation = Entities().Find<AbilityOwnerAnimationData>(weapon.Entity);
        auto* owner = Entities().Find<OwnerCharacterImmutableData>(weapon.Entity);
        if (animation && owner)
            AnimationDataUtils::Apply(Entities(), animation->UsageStartAnimationData, owner->Entity);
    }

    void TickAttack(Weapon& weapon) {
        if (weapon.State.HitTimer <= 0) return;
        weapon.State.HitTimer -= DeltaTime();
        // An attacker who can no longer act loses the swing at once: the timer is cleared and the
        // end is shown, but there are no hits and no cooldown, so he may swing again as soon as he
        // can act.
        bool isCancelled = !BodyStateUtils::CanAct(Entities(), weapon.Aim.AttackerCharacter);
        if (!isCancelled && weapon.State.HitTimer > 0) return;
        weapon.State.HitTimer = 0;
        ShowSwing(weapon);
        if (isCancelled) return;

        // Targets may have changed since the swing began. If none are left, it hits nothing but
        // still costs the cooldown.
        for (Entity target : weapon.Aim.Targets) {
            if (HpDataUtils::IsAlive(Entities(), target)) Hit(weapon, target);
        }
        // The cooldown starts at the landing, so it adds to the delay: 0.3 seconds of swing and
        // 0.5 of cooldown put hits at least 0.8 apart.
        StartCooldownForFireRate(
            weapon.Cooldown, WeaponModifierUtils::GetFireRate(weapon.Settings.FireRate, weapon.Modifiers));
    }

    /// The players see one when a swing starts and another one when it ends.
    void ShowSwing(const Weapon& weapon) {
        Entities().Get<Buffer<MeleeStateData>>(weapon.Entity).push_back({EMeleeState::Swing});
    }

    void Hit(const Weapon& weapon, Entity target) {
        Entity attacker = weapon.Aim.AttackerCharacter;
        float remainder = 0; // each hit is rounded by itself
        AddDamage(attacker, target, weapon.Entity, remainder, ImpactSource::Melee);
        glm::vec3 position = PositionOf(target);
        Entities().Get<Buffer<MeleeHitBufferOutput>>(weapon.Entity).push_back({position});

        glm::vec3 way = position - PositionOf(attacker);
        glm::vec3 push = weapon.Settings.PushForce * MathUtils::Normalize(MathUtils::Flat(way));
        if (push == glm::vec3(0)) return;
        if (auto* ragdoll = Entities().Find<RagdollPartData>(target)) {
            // Each part gets the whole push, not a share of it, and no transfer is added for a
            // ragdoll.
            for (const BodyPartData& part : Entities().Get<RagdollChildEntityData>(ragdoll->Root))
                PushTarget(part.Entity, push);
            return;
        }
        PushTarget(target, push);
        // The transfer carries the push before the multipliers that PushTarget applies.
        VelocityChangeUtils::AddTransfer(Entities(), target,
                                         {.Linear = push,
                                          .ChangeType = VelocityChangeType::AddVelocity,
                                          .ImpactSource = ImpactSource::Melee});
    }

    /// Forces don't move a body without a mass, like a wall.
    void PushTarget(Entity target, const glm::vec3& push) {
        auto* velocity = Entities().Find<PhysicsVelocity>(target);
        auto* mass = Entities().Find<PhysicsMass>(target);
        if (!velocity || !mass || mass->InverseMass == 0) return;
        // The push is added straight to the velocity, so mass doesn't matter: a push of 6 with a
        // multiplier of 0.5 adds 3 to a light and a heavy body alike.
        velocity->Linear +=
            push * PhysicsForceUtils::CollectForceMultipliers(Entities(), target, ImpactSource::Melee);
    }
};
REGISTER_SYSTEM(MeleeWeaponAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
