/*
 * Decides whether an ability may be used right now, and puts the request for its use on it. The
 * two are separate: AddUseRequest checks nothing, so it is for the caller to ask CanAbilityBeUsed
 * first. A new request starts in phase None, which systems such as ActionsBlockSystem pass over
 * until a system that runs the ability sets another one.
 */
#include "simulation/abilities/ability_utils.h"

#include "simulation/basics/entity_names.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/actions_block.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"

namespace Quarvel::Gameplay::Core::Logic {

bool AbilityUtils::CanAbilityBeUsed(const EntityManager& entities, Entity ability, bool isDebug) {
    // The ability's name is always {0}, so the details of a reason start at {1}.
    auto refuse = [&]<class... Details>(fmt::format_string<std::string, Details...> reason,
                                        Details... details) {
        if (isDebug) Log::Plain(reason, EntityUtils::GetDebugName(entities, ability), std::move(details)...);
        return false;
    };
    if (!entities.Has<ActiveAbilityData>(ability))
        return refuse("Can't activate {0} ability: no {1}", ComponentTypeOf<ActiveAbilityData>().Name);
    if (AbilityUsageRestrictionUtils::IsRestricted(entities.Get<AbilityUsageRestrictionData>(ability)))
        return refuse("Can't activate {0} ability: activation is restricted");
    if (entities.Get<AbilityCooldownData>(ability).IsActive)
        return refuse("Can't activate {0} ability : cooldown is active");
    // Only abilities with this component are limited by stacks: a count of 0 refuses, 1 is enough.
    auto* stacks = entities.Find<StackDynamicData>(ability);
    if (stacks && stacks->CurrentStackCount < 1)
        return refuse("Can't activate {0} ability: available stacks is {1}", stacks->CurrentStackCount);

    // Everything below concerns the hero, so an ability without an owner has passed by now.
    auto* owner = entities.Find<OwnerCharacterImmutableData>(ability);
    if (!owner) return true;
    if (!HpDataUtils::IsAlive(entities, owner->Entity))
        return refuse("Can't activate {0} ability: owner character is dead");
    EBodyState state = entities.Get<BodyStateData>(owner->Entity).CurrentState;
    if (state != EBodyState::Default)
        return refuse("Can't activate {0} ability: owner character state is {1}", EnumText(state));
    auto& block = entities.Get<ActionsBlockData>(owner->Entity);
    if (ActionUtils::IsAbilityUsageBlocked(block, ability)) {
        return refuse("Can't activate {0} ability: blocked by other ability {1}",
                      EntityUtils::GetDebugName(entities, block.BlockerAbility));
    }
    return true;
}

void AbilityUtils::AddUseRequest(EntityManager& entities, Entity ability, bool isManual) {
    entities.Add(ability, AbilityUseRequest{isManual, EAbilityUsagePhase::None});
}

void AbilityUtils::AddUseRequest(CommandBuffer& commands, Entity ability, bool isManual) {
    commands.Add(ability, AbilityUseRequest{isManual, EAbilityUsagePhase::None});
}

// With Start as the ability's execution phase, Start gives true and any other phase false. None
// would match an ability whose own phase is None, so the log system rules None out before it asks.
bool AbilityUtils::CheckExecutionPhase(const AbilityImmutableData& ability, EAbilityUsagePhase phase) {
    const AbilityExecutionParams& params = ability.AbilityExecutionParams;
    return !params.ExecuteOnExplosion && phase == params.AbilityExecutionPhase;
}

} // namespace Quarvel::Gameplay::Core::Logic
