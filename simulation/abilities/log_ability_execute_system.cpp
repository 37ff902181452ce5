#include <ranges>

#include "simulation/abilities/ability_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/match_log.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Writes down which abilities did their work: when they were used, or on whom they acted.
class LogAbilityExecuteSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [ability, request, data, owner] :
             Entities()
                 .Each<const AbilityUseRequest, const AbilityImmutableData,
                       const OwnerCharacterImmutableData>()) {
            if (request.IsManual && request.Phase != EAbilityUsagePhase::None &&
                AbilityUtils::CheckExecutionPhase(data, request.Phase))
                LogExecuteAbility(owner.Entity, {}, ability);
        }
        for (auto [target, records] : Entities().Each<Buffer<AbilityExecutionData>>()) {
            if (Entities().Has<HeroImmutableData>(target)) LogAbilityExecution(target, records);
            for (AbilityExecutionData& record : records)
                record.Time -= DeltaTime();
            std::erase_if(records, [](const AbilityExecutionData& record) { return record.Time <= 0; });
            if (records.empty()) Entities().Remove<Buffer<AbilityExecutionData>>(target);
        }
    }

    /// An ability that acts on somebody step after step is logged once. The latest comes first.
    /// One whose uses are logged isn't logged again for everybody it acts on: a quest that asks for uses
    /// would count a single one as often as there were heroes in its way.
    void LogAbilityExecution(Entity hero, Buffer<AbilityExecutionData>& records) {
        for (AbilityExecutionData& record : std::views::reverse(records)) {
            // Two of its explosions may have met the hero in the same step.
            bool isLogged =
                std::any_of(records.begin(), records.end(), [&](const AbilityExecutionData& other) {
                    return other.Logged && other.AbilityEntity == record.AbilityEntity;
                });
            if (!isLogged && !IsLoggedAtUse(record.AbilityEntity)) {
                Entity owner = Entities().Get<OwnerCharacterImmutableData>(record.AbilityEntity).Entity;
                LogExecuteAbility(owner, hero, record.AbilityEntity);
            }
            record.Logged = true;
        }
    }

    bool IsLoggedAtUse(Entity ability) const {
        const AbilityExecutionParams& params =
            Entities().Get<AbilityImmutableData>(ability).AbilityExecutionParams;
        return !params.ExecuteOnExplosion && params.AbilityExecutionPhase != EAbilityUsagePhase::None;
    }

    void LogExecuteAbility(Entity owner, Entity target, Entity ability) {
        if (!owner) return;
        MatchLogInfoUtils::AddExecuteAbility(Entities(), EnvironmentUtils::GetEnvironmentEntity(Entities()),
                                             owner, target, ability);
    }
};
REGISTER_SYSTEM(LogAbilityExecuteSystem);

} // namespace Quarvel::Gameplay::Core::Logic
