// The nodes that read the result of the last match while it is being applied. At any other time the condition
// fails and the formulas are 0.
#include "meta/rules/container.h"
#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

namespace {

bool Holds(const std::vector<int>& ids, int id) {
    return std::ranges::count(ids, id) > 0;
}

bool CheckResult(Container& rules, const ConditionNode& node, const ControllersContext& context) {
    const ResultData* result = rules.LastMatchResult();
    if (!result) return false;
    // This is null if the result has no data for the player, so the cases that read it test it
    // first.
    const auto* me = result->GetData(rules.PlayerId());
    switch (node.LastResultType) {
    case LastResultType::MatchResult:
        // Comparing with the node's flag lets a node ask for a lost match as well as for a won
        // one.
        return result->Won(rules.PlayerId()) == node.Win;
    case LastResultType::HasHero:
        return me && Holds(me->UsedHeroes, context.EntityId());
    case LastResultType::IsMVP:
        return result->MVPId == rules.PlayerId();
    case LastResultType::IsSquad:
        return me && !me->SquadId.empty();
    }
    ThrowOutOfRange("LastResultType");
}

double TotalOfResult(Container& rules, const FormulaNode& node, const ControllersContext&) {
    const ResultData* result = rules.LastMatchResult();
    if (!result) return 0;
    const auto* me = result->GetData(rules.PlayerId());
    switch (node.LastResultValue) {
    case LastResultValueType::GameModeId:
        // The mode comes from the level preset, so it is known even if the result has no data for
        // the player.
        return rules.Static.MatchStatic.LevelConfigCollection.at(result->LevelPresetId).GameMode;
    case LastResultValueType::Eliminations:
        return me ? me->Eliminations : 0;
    case LastResultValueType::Assists:
        return me ? me->Assists : 0;
    case LastResultValueType::Deaths:
        return me ? me->Deaths : 0;
    case LastResultValueType::ChangedHeroes:
        return me ? me->HeroResultData.size() : 0;
    }
    // A value type without a case gives 0, while CheckResult throws for an unknown type.
    return 0;
}

/// None if the result doesn't know both players.
TargetType TargetOf(const MatchResultLog& log, const ResultData& result) {
    // Equal ids are settled first, so this holds even if the result doesn't list the player. The
    // ids are network ids, not player ids.
    if (log.OwnerId == log.TargetId) return TargetType::My;
    const auto& players = result.PlayerResults;
    auto owner = std::ranges::find(players, log.OwnerId, &ResultData::PlayerResultData::NetworkId);
    auto target = std::ranges::find(players, log.TargetId, &ResultData::PlayerResultData::NetworkId);
    if (owner == players.end() || target == players.end()) return TargetType::None;
    return owner->Team == target->Team ? TargetType::Ally : TargetType::Enemy;
}

bool IsAnotherHerosAbility(const Design::HeroesStatic& heroes, int abilityId, int heroId) {
    // The first hero found with the ability decides. An ability that no hero has gives false, so
    // the caller doesn't drop the line for it.
    for (const auto& [id, hero] : heroes.HeroCollection)
        if (Holds(hero.Abilities, abilityId)) return id != heroId;
    return false;
}

/// The ability that a use of an ultimate must name, 0 for any; none if the line is no such use.
std::optional<int> UltimateToMatch(const Design::HeroesStatic& heroes, const MatchResultLog& log, int heroId,
                                   int abilityId) {
    auto isUltimate = [&](int id) {
        return heroes.AbilityCollection.at(id).SlotId == heroes.HeroUpgradeSettings->UltimateSlot;
    };
    // The first ability id alone tells whether the line is an ultimate.
    if (log.AbilityIds.empty() || !isUltimate(log.AbilityIds[0])) return std::nullopt;
    // With no hero asked for, or with an ability already named, the node's own id stands; 0 then
    // accepts any ultimate.
    if (heroId == 0 || abilityId != 0) return abilityId;
    const Design::Hero* hero = heroes.HeroCollection.Find(heroId);
    if (!hero) return std::nullopt;
    // A hero's first ability in the ultimate slot is the one to match. If the hero has none, 0
    // sets no demand on the ability.
    auto ultimate = std::ranges::find_if(hero->Abilities, isUltimate);
    return ultimate == hero->Abilities.end() ? 0 : *ultimate;
}

/// The value of the context's line of the battle log, if it is the player's and what the node asks for.
double ValueOfLog(Container& rules, const FormulaNode& node, const ControllersContext& context) {
    const ResultData* result = rules.LastMatchResult();
    const MatchResultLog& log = context.CurrentLog;
    const Design::HeroesStatic& heroes = rules.Static.HeroesStatic;
    // CurrentNetworkId is set by ReplayLog, which also runs its impact with each line in the
    // context, so this formula depends on that impact having run first. These checks come before
    // the node's formulas are calculated.
    if (!result || log.LogType != node.LogType ||
        log.OwnerId != rules.State.TechnicalState.CurrentNetworkId.Get())
        return 0;
    // None in the node means no demand on the target. If the node has one, a line with a player
    // unknown to the result can't meet it.
    if (node.AvailableTarget != TargetType::None && node.AvailableTarget != TargetOf(log, *result)) return 0;

    // For both ids 0 means any.
    int heroId = Truncate(rules.Formula.Calculate(node.HeroId, context));
    std::optional<int> abilityId = Truncate(rules.Formula.Calculate(node.AbilityId, context));
    if (heroId != 0 && !log.AbilityIds.empty() && IsAnotherHerosAbility(heroes, log.AbilityIds[0], heroId))
        return 0;
    // For other types of line IsUltimate has no effect, and the ability id is matched as given.
    if (node.IsUltimate &&
        (log.LogType == MatchLogType::ExecuteAbility || log.LogType == MatchLogType::UseAbility))
        abilityId = UltimateToMatch(heroes, log, heroId, *abilityId);
    // An empty ability id means that the line isn't the wanted use of an ultimate. This must be
    // tested before the id is read below.
    if (!abilityId || (heroId != 0 && heroId != log.OwnerHeroId)) return 0;
    if (*abilityId != 0 && !Holds(log.AbilityIds, *abilityId)) return 0;

    // Calculating this formula has a side effect: an event goes out for a matching line with a
    // value of 1 or more, so calculating it twice for one line sends two.
    if (log.Value >= 1)
        rules.Analytic.Send(AnalyticEvent(AnalyticEventType::QuestProgressDiff)
                                .SetEntity(context.Entity)
                                .AddParam(AnalyticDynamicParamInt::Value, log.Value)
                                .AddParam(AnalyticDynamicParamEntity::HeroId, heroId)
                                .AddParam(AnalyticDynamicParamEntity::AbilityId, *abilityId));
    return log.Value;
}

void ReplayLog(Container& rules, const ImpactNode& node, const ControllersContext& context) {
    const ResultData* result = rules.LastMatchResult();
    // A result of type Error is treated like a missing one, and nothing is replayed.
    const auto* me =
        result && result->Type != BattleResultType::Error ? result->GetData(rules.PlayerId()) : nullptr;
    if (!me) return;
    // This has to be set before the loop, because ValueOfLog compares the owner of each line with
    // it. It isn't reset afterwards.
    rules.State.TechnicalState.CurrentNetworkId.Set(me->NetworkId);
    // Lines of other players are replayed too; it is left to ValueOfLog to give 0 for them.
    for (const MatchResultLog& log : result->BattleLogs)
        rules.Impact.Execute(node.MatchLogImpact, ControllersContext::Create(log, context));
}

} // namespace

void RegisterMatchResult(Container& rules) {
    // std::ref makes the providers share the container instead of copying it, so it must outlive
    // them.
    auto bound = [&](auto provider) { return std::bind_front(provider, std::ref(rules)); };
    rules.Condition.RegisterProvider(ConditionTemplate::ConditionLastResult, bound(CheckResult));
    rules.Formula.RegisterProvider(FormulaTemplate::FormulaLastResult, bound(TotalOfResult));
    rules.Formula.RegisterProvider(FormulaTemplate::FormulaBattleLogResult, bound(ValueOfLog));
    rules.Impact.RegisterProvider(ImpactTemplate::ImpactIncreaseMatchLog, bound(ReplayLog));
}

} // namespace Quarvel::Meta
