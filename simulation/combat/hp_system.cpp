/*
 * Turns the damage and healing queued during a step into new health, deaths and log records.
 * Objects without CharacterTag are settled first, then heroes, and both keep one order: history,
 * health, records, clearing of the queues. Records are written from the queues, so clearing has to
 * stay last. A hero's net change decides whether he regenerates, is kept at 1 health or dies, and
 * deaths go to the shared _eliminations, whose step ends after both passes.
 */
#include "simulation/basics/ownership.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/eliminations.h"
#include "simulation/combat/health.h"
#include "simulation/combat/match_log.h"
#include "simulation/combat/ragdoll_utils.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/combat/soaring.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/match_entities.h"
#include "simulation/shared/player_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Settles the damage and healing of the step. Heroes regenerate, and die.
class HpSystem : public QuarvelSystemBase {
    // Sums from before health is clamped, so either can exceed what health really moved by; 64
    // bits keep the arithmetic with Hp from overflowing.
    struct HealthChange {
        std::int64_t Healing = 0;
        std::int64_t Damage = 0;
    };

    void InitializeInternal() override {
        auto* settings = Entities().FindSingleton<EliminationSettings>();
        if (!settings) Log::Error("Elimination Settings not found, set to default: 3sec, 20%");
        _eliminationSettings = settings ? *settings : EliminationSettings();
        _eliminations.Start(Entities(), _eliminationSettings);
    }

    void OnUpdate() override {
        SettleObjects();
        SettleHeroes();
        _eliminations.EndStep(Entities(), EnvironmentUtils::GetEnvironmentEntity(Entities()));
    }

    void SettleObjects() {
        for (auto [entity, hp] : Entities().Each<HpData, Without<CharacterTag>>()) {
            UpdateDamageHistory(hp);
            HealthChange change = ApplyBufferedHealthChanges(entity, hp);
            // A hit on something a hero controls is recorded as a hit on that hero, but its
            // final-hit flag comes from the object's own health. Other objects get no damage
            // record here.
            if (change.Damage >= 1 && Entities().Has<HeroControllableEntityTag>(entity)) {
                Entity hero =
                    DynamicOwnershipUtils::TryGetEntityWithComponentOnAnyMasterEntity<HeroImmutableData>(
                        Entities(), entity);
                if (hero) LogCharacterDamage(hero, hp);
            }
            HpDataUtils::ClearBuffers(Entities(), hp);
        }
    }

    void SettleHeroes() {
        for (auto [hero, owner, hp, regeneration] :
             Entities()
                 .Each<const OwnerPlayerEntityData, HpData, HealthRegenerationData,
                       With<CharacterTag, ActiveHeroTag>, IncludeDisabled>()) {
            UpdateDamageHistory(hp);
            if (HpDataUtils::IsAlive(hp)) SettleHero(hero, owner.Entity, hp, regeneration);
            // Cleared for dead heroes too, so that what was queued on them can't wait for their
            // next life.
            HpDataUtils::ClearBuffers(Entities(), hp);
        }
    }

    void SettleHero(Entity hero, Entity player, HpData& hp, HealthRegenerationData& regeneration) {
        // Taken before the change, since a dead hero's Hp is already 0 when his last hit is looked
        // up.
        int lastKnownHealthValue = hp.Hp;
        HealthChange change = ApplyBufferedHealthChanges(hero, hp);
        if (change.Healing > 0) LogCharacterHeal(hero, hp);

        // A player who isn't in play can't lose his hero, nor get it healed by itself.
        auto& playerData = Entities().Get<PlayerData>(player);
        if (playerData.Active) {
            if (HpDataUtils::IsAlive(hp)) {
                // The net change counts: 20 damage met by 20 healing gives 0, so regeneration
                // isn't put off.
                ProcessCharacterHealthChange(hero, hp, regeneration, change.Healing - change.Damage);
            } else if (Entities().Has<NoDeathTag>(player)) {
                // He is alive again before the damage is logged, so the hit isn't marked as final.
                hp.Hp = 1;
            } else {
                ProcessCharacterDeath(hero, player, hp, lastKnownHealthValue);
                playerData.Active = false;
            }
        }
        // Has to follow the outcome above, because the records take their final-hit flag from
        // whether the hero is alive now.
        LogCharacterDamage(hero, hp);
    }

    void UpdateDamageHistory(const HpData& hp) {
        HpDataUtils::UpdateDamageHistory(Entities(), hp, _eliminationSettings.DamageHistoryTime,
                                         World().Time.ElapsedTime);
    }

    /// Healing saves from the damage of the same step.
    HealthChange ApplyBufferedHealthChanges(Entity entity, HpData& hp) {
        // The dead take nothing, so queued healing can't revive them.
        if (!HpDataUtils::IsAlive(hp)) return {};
        HealthChange change{.Damage = HpDataUtils::GetTotalDamage(Entities(), hp, entity)};
        // At full health and without damage, Healing stays 0, and a hero gets no heal record.
        if (change.Damage > 0 || hp.Hp < hp.MaxHp)
            change.Healing = HpDataUtils::GetTotalHealing(Entities(), hp);
        // With 30 of 100 Hp, 50 damage and 40 healing leave 20, where the damage alone would have
        // killed. At 90 of 100, 40 healing ends at 100, while the returned change still says 40.
        std::int64_t health = hp.Hp + change.Healing - change.Damage;
        hp.Hp = static_cast<int>(std::clamp<std::int64_t>(health, 0, hp.MaxHp));
        return change;
    }

    void ProcessCharacterHealthChange(Entity hero, HpData& hp, HealthRegenerationData& regeneration,
                                      std::int64_t healthChange) {
        if (healthChange < 0) {
            regeneration.Timer = regeneration.StartDelay;
            hp.RegenRemainder = 0;
            return;
        }
        // Counts down at full health as well, and on below 0; here only a net loss starts the
        // delay anew.
        regeneration.Timer -= DeltaTime();
        if (regeneration.Timer > 0 || hp.Hp >= hp.MaxHp) return;
        float perSecond = regeneration.BuffableHealthPercentRegen.Value() * static_cast<float>(hp.MaxHp);
        // Hp is whole, so the fraction is carried over. With MaxHp 100, a share of 0.25 and steps
        // of 0.1 s, each step brings 2.5: the first adds 2 and keeps 0.5, the second adds 3. The
        // limit is the missing health, so Hp can't pass MaxHp.
        float amount =
            std::min(hp.RegenRemainder + perSecond * DeltaTime(), static_cast<float>(hp.MaxHp - hp.Hp));
        int whole = Math::ToInt(std::floor(amount));
        hp.RegenRemainder = amount - static_cast<float>(whole);
        if (whole <= 0) return;
        hp.Hp += whole;
        Entity environment = EnvironmentUtils::GetEnvironmentEntity(Entities());
        MatchLogInfoUtils::AddRegenerationRecord(Entities(), environment, hero, hero, whole);
    }

    void ProcessCharacterDeath(Entity hero, Entity player, HpData& hp, int lastKnownHealthValue) {
        Entity environment = EnvironmentUtils::GetEnvironmentEntity(Entities());
        Entities().Add(player, RespawnData{.Time = RespawnTime(player, environment)});
        Entities().SetEnabled<RespawnData>(player, true);
        hp.RegenRemainder = 0;

        BodyStateUtils::TryFall(Entities(), hero, 0, true);
        if (auto* ragdoll = Entities().Find<RagdollEntityData>(hero)) {
            if (auto* parts = Entities().Find<RagdollChildEntityData>(ragdoll->Entity)) {
                // A part whose master is this hero takes over his 0 health, and its link goes
                // inactive, so MasterHpSystem leaves it alone from here on.
                RagdollUtils::ActualizeHealth(Entities(), *parts, true);
                RagdollUtils::SetIncapacitated(Entities(), CreateCommandBuffer(), *parts, true);
            }
        }
        if (auto* soaring = Entities().Find<SoaringDynamicData>(hero)) soaring->ForceUngroundedCounter = 0;

        DamageData lastHit =
            HpDataUtils::GetLastDamageData(Entities(), hp, static_cast<float>(lastKnownHealthValue));
        CreateCommandBuffer().Add(hero, KillerData{lastHit.DamageDealerEntity});
        if (environment) {
            _eliminations.LogCharacterDeath(Entities(), environment, hero, hp, lastHit,
                                            World().Time.ElapsedTime);
        }
    }

    // The player's own override wins over the environment's timers; with neither, the time is 0.
    float RespawnTime(Entity player, Entity environment) const {
        if (auto* own = Entities().Find<PlayerRespawnTimeOverride>(player)) return own->Time;
        auto* timers = Entities().Find<SpawnPointTimers>(environment);
        return timers ? timers->RespawnTime : 0;
    }

    // Written to the log of the victim's player, whereas healing goes to the environment's. The
    // hero must have an owner, and the owner PlayerImmutableData.
    void LogCharacterDamage(Entity hero, const HpData& hp) {
        auto& player = Entities().Get<OwnerPlayerEntityData>(hero);
        Entity log = Entities().Get<PlayerImmutableData>(player.Entity).LogEntity;
        for (auto& [hit] : HpDataUtils::GetDamageBuffer(Entities(), hp)) {
            MatchLogInfoUtils::AddDamageRecord(Entities(), log, hit.DamageDealerEntity, hero, hit.Ability,
                                               hit.Damage.Value(), !HpDataUtils::IsAlive(hp),
                                               hit.Damage.IsFromModifier);
            if (auto* conditional = Entities().Find<ConditionalDamageData>(hit.DamageDealerEntity))
                conditional->TotalDamage += hit.Damage.PreciseValue();
        }
    }

    void LogCharacterHeal(Entity hero, const HpData& hp) {
        Entity environment = EnvironmentUtils::GetEnvironmentEntity(Entities());
        // The record holds the queued value, even if MaxHp cut off part of it.
        for (auto& [healing] : HpDataUtils::GetHealingBuffer(Entities(), hp)) {
            MatchLogInfoUtils::AddHealRecord(Entities(), environment, healing.HealingDealerEntity, hero,
                                             healing.Ability, healing.Value, healing.HealSource);
        }
    }

    EliminationSettings _eliminationSettings;
    Eliminations _eliminations;
};
REGISTER_SYSTEM(HpSystem);

} // namespace Quarvel::Gameplay::Core::Logic
