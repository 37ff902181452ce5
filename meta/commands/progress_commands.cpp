// What a player earns by playing: the results of matches, quests and roads.
#include <fmt/format.h>

#include "meta/commands/command_table.h"
#include "meta/mechanics/match_analytics.h"
#include "meta/mechanics/mechanics.h"

namespace Quarvel::Meta {

// StartSession makes the same call with true for a result that is still waiting when the player
// arrives.
MatchResult MatchModule::ApplyNetworkMatchResult(Mechanics& meta, bool receivedInLobby) {
    return meta.MatchResults.ApplyNetworkMatchResult(receivedInLobby);
}

// The backend hasn't seen the match, so both sides apply the little that the arguments tell. Only the
// client's analytics get the whole result.
MatchResult MatchModule::ApplyLocalMatchResult(Mechanics& meta, bool isWon, int levelPresetId,
                                               MatchModifierType modifierType, const std::string& mvpId,
                                               const std::vector<int>& pickHeroes) {
    // Taken before the state is overwritten. The shared pointer keeps the whole result alive for
    // the analytics below, and is null if there was none.
    std::shared_ptr<const ResultData> whole = meta.State.LastMatchResult().Get();
    // The winner is fixed as Team1, and the player's own team tells how the match went: a win puts
    // him in Team1, a loss in Team2.
    meta.State.LastMatchResult().Set(
        std::make_shared<ResultData>(ResultData{.WinnerTeam = Team::Team1,
                                                .LevelPresetId = levelPresetId,
                                                .ModifierType = modifierType,
                                                .MVPId = mvpId,
                                                .PlayerResults = {{.PlayerId = meta.PlayerId(),
                                                                   .Team = isWon ? Team::Team1 : Team::Team2,
                                                                   .UsedHeroes = pickHeroes}}}));
    // The call gets only the impact as its argument, so the short result has to be in the state by
    // now.
    MatchResult outcome =
        meta.MatchResults.ApplyMatchResult(meta.Static.MatchStatic.Match->FinishLocalImpact);
    // The description of the match comes from the whole result, but the rewards are those just
    // given for the short one.
    if (whole) SendMatchFinishAnalyticEvent(meta, *whole, false, outcome.Rewards);
    return outcome;
}

// The counter holds the hero's id as its value, not a number of matches, so it is set and not
// added to.
void MatchModule::SetLastPlayedHero(Mechanics& meta, int heroId) {
    meta.Counters.Set(meta.Counters.GetCounterId(CounterLabelType::LastPlayedHero), heroId,
                      AnalyticSource::Default);
}

RewardCommandResult QuestModule::CompleteTasks(Mechanics& meta, int id, int additionalId) {
    const Design::QuestStatic& design = meta.Static.QuestStatic;
    const Design::Quest& quest = meta.Quests.GetQuest(id);
    const QuestData* record = meta.Quests.TryGetStateData(id, additionalId);
    if (!record) throw std::runtime_error(fmt::format("No task id = {0} in active tasks", id));
    // It is 0 for a quest without a hero counter, and is sent to the analytics in that form too.
    int heroId = static_cast<int>(record->CounterOrZero(meta.Counters.GetCounterId(CounterLabelType::Hero)));

    // Stays 0 for a quest that isn't a career one; the event below relies on that to choose its
    // name.
    int careerNodeId = 0;
    const Design::RewardDescription* reward = nullptr;
    // The reward is picked before the quest is completed. A career quest takes it from the node
    // its hero has reached, the others from the settings by type and difficulty.
    if (quest.Type == QuestType::Career) {
        const HeroState& hero = meta.State.HeroesState->HeroCollection.At(heroId);
        // The counter's value is the id of a node, which leads to a reward id and from there to
        // the description. A link that is missing throws while the quest is still uncompleted.
        careerNodeId =
            static_cast<int>(hero.CounterOrZero(meta.Counters.GetCounterId(CounterLabelType::CareerNode)));
        int rewardId = design.CareerCollection.at(careerNodeId).RewardId;
        reward = &*meta.Static.RewardGeneratorsStatic.RewardDescriptionCollection.at(rewardId).Value;
    } else {
        reward = &design.Settings->Rewards.at(quest.Type).DifficultyRewards.at(quest.Difficulty);
    }

    meta.Quests.Complete(id, additionalId);
    RewardCommandResult result =
        meta.Rewards.GenerateAndApplyRewards(*reward, {AnalyticSource::Quest, {quest.Type}});
    // A career quest is reported under its node: node 7 gives the name 7, while a quest with node
    // 0 gives the id of its task.
    meta.Analytic.Send(
        AnalyticEvent(AnalyticEventType::QuestCompleted)
            .AddParam(AnalyticDynamicParamEntity::Name, careerNodeId != 0 ? careerNodeId : quest.TaskId.Id)
            .AddParam(AnalyticDynamicParamObject::Type, quest.Type)
            .AddParam(AnalyticDynamicParamObject::Difficulty, quest.Difficulty)
            .AddParam(AnalyticDynamicParamEntity::HeroId, heroId)
            .AddParam(AnalyticDynamicParamInt::Target, meta.Quests.GetMaxProgress(id, additionalId))
            .AddParam(AnalyticDynamicParamBool::IsPremium, record->IsPremium.Get()));
    return result;
}

// The state holds one current career quest for each hero. The hero's id finds it, and questId
// serves to confirm that the caller means the same quest.
void QuestModule::SetCareerQuestActive(Mechanics& meta, int heroId, int questId) {
    QuestData* quest = meta.State.QuestsState->CurrentCareerQuests.Find(heroId);
    if (!quest) throw std::runtime_error(fmt::format("There is no active career quest for hero {0}", heroId));
    if (quest->Id != questId)
        throw std::invalid_argument(
            fmt::format("Can't activate quest {0} because current quest is {1}", questId, quest->Id));
    // A completed quest keeps its state, and the call then ends without an error.
    if (quest->State.Get() != QuestState::Complete) quest->State.Set(QuestState::Active);
}

void QuestModule::GenerateCareerQuest(Mechanics& meta, int heroId) {
    // The result is dropped on purpose: at() throws for an unknown hero before the impact runs.
    meta.Static.HeroesStatic.HeroCollection.at(heroId);
    meta.Impact.Execute(meta.Static.QuestStatic.Settings->GenerateCareerQuestImpact,
                        ControllersContext::Of(EntityType::Hero, heroId));
}

std::optional<RewardCommandResult> RoadsModule::ClaimNextReward(Mechanics& meta, int roadId, bool isPremium) {
    return meta.RoadRewards.ClaimNextReward(roadId, isPremium, false);
}

// It buys the whole distance between two levels, so the points that the player had beyond the lower one stay
// his.
void RoadsModule::UnlockCurrentLevel(Mechanics& meta, int roadId) {
    const Design::Road& road = meta.Roads.GetRoad(roadId);
    // Checked before the counter changes, so a road without a price gives no points.
    if (!road.UnlockLevelPrice || road.UnlockLevelPrice->Type == PriceType::NoPrice)
        throw std::runtime_error(fmt::format("No price for level unlock in {0}", roadId));
    std::int64_t points = meta.Counters.GetValue(road.CounterId);
    // Looks for the first level that the points don't reach. It starts at 1 because the distance
    // is measured from the level before, so the first level can't be bought.
    for (std::size_t next = 1; next < road.Levels.size(); next++) {
        std::int64_t required = road.Levels[next].RequiredPoints;
        // Points equal to the requirement count as reached.
        if (points >= required) continue;
        // With levels at 0, 100 and 250 and a player at 130, the level at 250 is next and 250 -
        // 100 = 150 points are added. He ends at 280, still 30 beyond the level.
        meta.Counters.Add(road.CounterId, required - road.Levels[next - 1].RequiredPoints,
                          AnalyticSource::Purchase);
        // Returning here limits a purchase to one level, even if the new points were to reach
        // further.
        return meta.Currencies.WithdrawCurrency(*road.UnlockLevelPrice,
                                                {AnalyticSource::Road, {road.ViewType}});
    }
    // Reached when the points cover the last level, or when the road has fewer than two.
    throw std::runtime_error(fmt::format("No road level to buy for {0}", roadId));
}

void DeltaPurposesModule::SetPurposeShown(Mechanics& meta, int purposeId) {
    const Design::DeltaPurposesStatic& design = meta.Static.DeltaPurposesStatic;
    // As in GenerateCareerQuest, the lookup is made for its exception on an unknown id.
    design.PurposesCollection.at(purposeId);
    meta.Impact.Execute(design.Settings->SetDeltaPurposeShownImpact,
                        ControllersContext::Of(EntityType::DeltaPurpose, purposeId));
}

} // namespace Quarvel::Meta
