/*
 * Gives a hero extra health and firm footing for a set time, then takes the health back. CanUse
 * lets a use through, and Use raises Hp and MaxHp and puts timed data on the hero and the ability.
 * EndInvincibility later reads them back, restores the maximum and logs the deeds gathered in
 * ConditionalDamageData. InvincibilityTimerSystem separately counts down InvincibilityData on
 * whichever entity carries it. OriginalMaxHp links start and end, so it must stay untouched while
 * IsActive is set.
 */
#include "simulation/movement/invincibility_ability.h"

#include "simulation/abilities/bot_judgement.h"
#include "simulation/abilities/used_ability_system.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/health.h"
#include "simulation/combat/invincibility.h"
#include "simulation/combat/match_log.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/perks.h"
#include "simulation/shared/hero_utils.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

class InvincibilityAbilityAuthoring : public BakedAuthoring {
    InvincibilityAbilityData _data{.AddedHpPercent = 0.3f};

    void AddComponents(Baker& baker) override {
        baker.Add(_data);
        AddJudgement(baker, {.IsWorthUsing = IsInRange, .Rank = 10});
    }

    FIELDS(InvincibilityAbilityAuthoring, FIELD_AS(_data.InvincibilityTime, "_invincibilityTime"),
           FIELD_AS(_data.AddedHpPercent, "_addHpPercent"),
           FIELD_AS(_data.FullInvincibility, "_fulInvincibility"));
};
REGISTER_CONTENT(InvincibilityAbilityAuthoring);

// Use takes this one value for both the hero's InvincibilityData and the ability's DurationData,
// so scaling it lengthens both alike.
PERK_SCALES(FortifyDuration, InvincibilityAbilityData, InvincibilityTime);

/// For a while the hero has more health and can't be knocked over. What he does meanwhile is logged.
class InvincibilityAbilitySystem : public UsedAbilitySystem<InvincibilityAbilityData> {
    // Ending comes before new uses. The other way round, a use begun in this update could be
    // looked at before its DurationData has arrived from the command buffer, and would end at
    // once.
    void OnUpdate() override {
        EndInvincibility();
        UsedAbilitySystem::OnUpdate();
    }

    void EndInvincibility() {
        for (auto [ability, owner, data] : Entities()
                                               .Each<const OwnerCharacterImmutableData,
                                                     InvincibilityAbilityData, With<ActiveAbilityData>>()) {
            if (!data.IsActive) continue;
            auto& hp = Entities().Get<HpData>(owner.Entity);
            auto* duration = Entities().Find<DurationData>(ability);
            bool isAlive = HpDataUtils::IsAlive(hp);
            // A missing DurationData counts as time run out. Death ends the effect early, whatever
            // time is left.
            if (isAlive && duration && duration->RemainingDuration > 0) continue;

            data.IsActive = false;
            hp.MaxHp = data.OriginalMaxHp;
            // The loan is taken back but never kills. With an original maximum of 1000 and a share
            // of 0.3, 300 was added; a hero with 700 left keeps 400, one with 200 left keeps 1. A
            // dead hero's Hp isn't touched, as the lower bound of 1 would revive him.
            if (isAlive) hp.Hp = std::max(hp.Hp - GetAddedHp(data), 1);
            if (auto* conditional = Entities().Find<ConditionalDamageData>(owner.Entity)) {
                // The totals must be logged before their component is removed.
                LogDeeds(owner.Entity, *conditional);
                CreateCommandBuffer().Remove<ConditionalDamageData>(owner.Entity);
            }
            EndUse(ability);
        }
    }

    // The IsActive check protects OriginalMaxHp: a second use on top would store the raised
    // maximum, say 1300 instead of 1000, and the hero would keep it afterwards.
    bool CanUse(Entity ability, Entity hero, EAbilityUsagePhase phase) override {
        return phase == EAbilityUsagePhase::None &&
               !Entities().Get<InvincibilityAbilityData>(ability).IsActive &&
               HpDataUtils::IsAlive(Entities(), hero);
    }

    void Use(Entity ability, Entity hero) override {
        auto& data = Entities().Get<InvincibilityAbilityData>(ability);
        auto& hp = Entities().Get<HpData>(hero);
        data.IsActive = true;
        // Must be set before GetAddedHp is called, which works from it and not from the current
        // maximum.
        data.OriginalMaxHp = hp.MaxHp;
        hp.Hp += GetAddedHp(data);
        hp.MaxHp += GetAddedHp(data);
        CommandBuffer& commands = CreateCommandBuffer();
        commands.Add(hero, InvincibilityData{data.FullInvincibility, true, data.InvincibilityTime});
        commands.Add(ability, DurationData{data.InvincibilityTime, data.InvincibilityTime});
        commands.Add(hero, ConditionalDamageData{.conditionalAbility = ability});
        ApplyBuffs(ability, hero);
    }

    // Based on the stored maximum, so the end subtracts just what the start added, as long as
    // AddedHpPercent stays the same in between.
    static int GetAddedHp(const InvincibilityAbilityData& data) {
        return HeroUtils::GetRoundedValue(data.AddedHpPercent * static_cast<float>(data.OriginalMaxHp));
    }

    void LogDeeds(Entity hero, const ConditionalDamageData& data) {
        Entity log = EnvironmentUtils::GetEnvironmentEntity(Entities());
        if (!log) return;
        MatchLogInfoUtils::LogConditionalDamage(Entities(), log, hero, data.conditionalAbility,
                                                HeroUtils::GetRoundedValue(data.TotalDamage));
        MatchLogInfoUtils::LogConditionalEliminations(Entities(), log, hero, data.conditionalAbility,
                                                      data.Eliminations);
    }
};
REGISTER_SYSTEM(InvincibilityAbilitySystem);

/// Whoever made the entity invincible.
class InvincibilityTimerSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [entity, data] : Entities().Each<InvincibilityData>()) {
            data.Time -= DeltaTime();
            data.TimeOnFeet -= DeltaTime();
            if (data.Time > 0) continue;
            // Both times run side by side. With Time 2 and TimeOnFeet 5, the entity goes on after
            // 2 seconds with NoFall alone and a Time of 3. Fields not named here fall back to
            // their defaults, so full protection doesn't carry over.
            if (data.TimeOnFeet > 0)
                data = {.NoFall = true, .Time = data.TimeOnFeet};
            else
                CreateCommandBuffer().Remove<InvincibilityData>(entity);
        }
    }
};
REGISTER_SYSTEM(InvincibilityTimerSystem);

} // namespace Quarvel::Gameplay::Core::Logic
