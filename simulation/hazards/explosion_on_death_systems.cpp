// The match modifier under which heroes explode after their death.
#include "simulation/combat/health.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/explosions.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Notices who has died, as soon as his ragdoll lies there.
class ExplosionOnDeathStartTimerSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        if (!Entities().SingletonEntity<ExplosionOnDeathStaticData>()) return;
        for (auto [hero, hp, ragdoll, explosion] :
             Entities()
                 .Each<const HpData, const RagdollEntityData, const ExplosionEntityData,
                       Without<ExplosionOnDeathTimer>>()) {
            // A hero whose ragdoll is not enabled yet is looked at again in the next update.
            if (HpDataUtils::IsAlive(hp) || !IsEntityEnabled(ragdoll.Entity)) continue;
            CommandBuffer& commands = CreateCommandBuffer();
            // The timer also marks the hero as noticed: the query leaves out whoever has one, so a
            // death is started once.
            commands.Add(hero, ExplosionOnDeathTimer{});
            // Still without an owner; ExplosionOnDeathSystem fills it in just before the blast.
            commands.Add(explosion.Entity, ForceExplosionOwner{});
        }
    }
};
REGISTER_SYSTEM(ExplosionOnDeathStartTimerSystem);

/// Lets the dead explode where they lie, and takes their ragdolls away a moment later.
class ExplosionOnDeathSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        auto* rules = Entities().FindSingleton<ExplosionOnDeathStaticData>();
        if (!rules) return;
        for (auto [hero, killer, explosion, ragdoll, timer] :
             Entities()
                 .Each<const KillerData, const ExplosionEntityData, const RagdollEntityData,
                       ExplosionOnDeathTimer>()) {
            timer.Time += DeltaTime();
            // One timer measures two waits in turn. With an ExplosionDelay of 2 and a
            // DestroyAdditionalDelay of 1, the blast comes after 2 seconds, the timer starts again
            // from 0, and the ragdoll goes 1 second later.
            if (timer.Time < (timer.WasExplosion ? rules->DestroyAdditionalDelay : rules->ExplosionDelay))
                continue;
            timer.Time = 0;
            if (timer.WasExplosion) {
                // Without the timer the dead hero would fit the query of
                // ExplosionOnDeathStartTimerSystem again; the ragdoll that is put away along with
                // it holds him back.
                CreateCommandBuffer().Remove<ExplosionOnDeathTimer>(hero);
                SetEnabled(ragdoll.Entity, Entities().Get<RagdollChildEntityData>(ragdoll.Entity), false);
                continue;
            }
            // Decides who is credited with the damage, the dead hero or his killer.
            bool isVictims = rules->ExplosionOwner == ExplosionOnDeathStaticData::Owner::Victim;
            Explode(*rules, explosion.Entity, isVictims ? hero : killer.Killer, ragdoll.Entity);
            timer.WasExplosion = true;
        }
    }

    void Explode(const ExplosionOnDeathStaticData& rules, Entity explosion, Entity owner, Entity ragdoll) {
        // Has to be set before the activation is carried out. ExplosionSystem takes a forced owner
        // before any other, so the killer can stand in for the hero to whom the explosion belongs.
        Entities().Add(explosion, ForceExplosionOwner{owner});
        ExplosionUtils::SetupExplosion(Entities(), explosion,
                                       {.Damage = Damage(rules.Damage, true),
                                        .Force = rules.Force,
                                        .Radius = rules.Radius,
                                        .CharacterUngroundTime = rules.CharacterUngroundTime,
                                        .CharacterControlsLossTime = rules.CharacterControlsLossTime});
        // The ragdoll may have come to rest away from the hero, so its position is the centre.
        ExplosionUtils::TryActivate(Entities(), explosion, PositionOf(ragdoll));
    }
};
REGISTER_SYSTEM(ExplosionOnDeathSystem);

} // namespace Quarvel::Gameplay::Core::Logic
