// The commands of the development tools. They are journalled and replayed like all others.
#include <random>

#include <fmt/format.h>

#include "meta/commands/command_table.h"
#include "meta/mechanics/mechanics.h"
#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

namespace {

// The reference points into the design data, so nothing is copied. Settings is dereferenced
// without a test and has to be set before a command reads it.
const Design::CheatSettings& Cheats(Mechanics& meta) {
    return *meta.Static.CheatStatic.Settings;
}

// The second half of the key under which a quest's entry is stored: the hero for a career quest,
// the week for a weekly one, otherwise 0. With weekId 3 and heroId 7, a weekly quest gives 3, a
// career quest 7 and a daily one 0.
int AdditionalIdOf(Mechanics& meta, int questId, int weekId, int heroId) {
    QuestType type = meta.Quests.GetQuest(questId).Type;
    return type == QuestType::Career ? heroId : type == QuestType::Weekly ? weekId : 0;
}

// Only the existence of the entry is checked, not its state, so a completed quest is returned too.
// Callers that care test the state themselves. The reference is to the stored entry, and writes
// through it change the account.
QuestData& ActiveTask(Mechanics& meta, int id, int additionalId) {
    QuestData* quest = meta.Quests.TryGetStateData(id, additionalId);
    if (!quest) throw std::runtime_error(fmt::format("No task id = {0} in active tasks", id));
    return *quest;
}

/// Each once, although both kinds of the shop list the same ones.
std::vector<EntityData*> AllEntries(Mechanics& meta) {
    std::vector<EntityData*> entries;
    auto add = [&](IndexEntity entity, int additionalId) {
        EntityData* entry = meta.Entities.TryGetStateData(entity, additionalId);
        // Entities without an entry give null and are left out. Duplicates are recognised by
        // address, so two entries with equal contents both stay.
        if (entry && !std::ranges::count(entries, entry)) entries.push_back(entry);
    };
    for (EntityType kind : meta.Entities.StateEntityTypes()) {
        // Quests are collected only through their stored keys below, since a weekly or career
        // quest is filed under a week or a hero, which a lookup with 0 wouldn't name.
        if (kind != EntityType::Quest)
            for (IndexEntity entity : meta.Entities.Get(kind))
                add(entity, 0);
        // The stored keys carry the additional id and so reach entries that the lookup with 0
        // misses. An entry that was already found that way is dropped by add.
        for (StateKey key : meta.Entities.GetStateValues(kind))
            add({kind, key.Id}, key.AdditionalStateId);
    }
    return entries;
}

// Changes only counters whose design has the type Time. A counter without a design, such as the
// test counters with negative ids, keeps its value. With 60 seconds, a stored 1000 becomes 940.
void MoveTimeCounters(Mechanics& meta, CounterHolder& holder, int seconds) {
    for (int id : holder.CounterCollection.OrderedKeys()) {
        const Design::Counter* design = meta.Static.CountersStatic.CounterCollection.Find(id);
        auto& value = holder.CounterCollection.At(id).Value;
        if (design && design->Type == CounterSubType::Time) value.Set(WrappingSubtract(value.Get(), seconds));
    }
}

// Replaces whatever is stored under the id with a new counter. The returned reference outlives the
// local pointer because the collection holds a share of the same object.
CounterState& StoreTestCounter(Mechanics& meta, int id) {
    auto counter = std::make_shared<CounterState>();
    meta.State.CountersState->CounterCollection.Set(id, counter);
    return *counter;
}

} // namespace

namespace CheatModule {

// ---- granting

void AddCurrency(Mechanics& meta, int currencyId, int amount) {
    meta.Currencies.AddCurrency(currencyId, amount, AnalyticSource::Cheat);
}

void WithdrawCurrency(Mechanics& meta, int currencyId, int amount) {
    meta.Currencies.WithdrawCurrency(currencyId, amount, AnalyticSource::Cheat);
}

void AddCounter(Mechanics& meta, int counterId, int amount) {
    meta.Counters.Add(counterId, amount, AnalyticSource::Cheat);
}

void SetCounter(Mechanics& meta, int counterId, int amount) {
    meta.Counters.Set(counterId, amount, AnalyticSource::Cheat);
}

void UseLimit(Mechanics& meta, int limitId, int value) {
    meta.Counters.UseLimit(limitId, value);
}

// Each round's rewards are applied at once, and only their containers are collected. Merging comes
// afterwards, so the flag shapes the result that is shown and not what the account receives. A
// count of 0 or less gives nothing.
RewardCommandResult RunRewardGenerator(Mechanics& meta, int rewardGeneratorId, int count, bool merge) {
    std::vector<RewardContainer> all;
    // The budget is passed once after each round, as in the other loops here whose length comes
    // from an argument.
    for (int i = 0; i < count; i++, meta.Budget.Pass())
        std::ranges::copy(
            meta.Rewards.GenerateAndApplyRewards(rewardGeneratorId, AnalyticSource::Cheat).Containers,
            std::back_inserter(all));
    return {meta.Rewards.SortRewards(merge ? meta.Rewards.MergeRewards(all) : all)};
}

// ---- heroes and their looks

void UnlockHero(Mechanics& meta, int heroId) {
    // The test makes the command repeatable: a hero who is already there isn't added a second
    // time. Playtest and UpgradeHeroToLevel call it without checking first.
    if (!meta.Heroes.IsHeroUnlocked(heroId)) meta.Heroes.AddHero(heroId, 1, AnalyticSource::Cheat);
}

// Unlocks the hero first, so that the level read afterwards is that of an owned hero. The levels
// are then taken one by one: from 3 to 5, UpgradeHero is called with 4 and then with 5. A target
// at or below the current level upgrades nothing.
void UpgradeHeroToLevel(Mechanics& meta, int heroId, int level) {
    UnlockHero(meta, heroId);
    for (int current = meta.Heroes.GetHeroLevel(heroId); current < level; meta.Budget.Pass())
        meta.Heroes.UpgradeHero(heroId, ++current);
}

void UnlockPerk(Mechanics& meta, int perkId) {
    meta.Heroes.AddPerk(perkId, AnalyticSource::Cheat);
}

// Climbs in single steps like UpgradeHeroToLevel, but unlocks nothing beforehand. From 1 to 3, the
// slot is upgraded to 2 and then to 3; a lower target leaves it as it is.
void UpgradePerkSlotToLevel(Mechanics& meta, int heroId, int perkSlotId, int level) {
    for (int current = meta.Heroes.GetPerkSlotLevel(heroId, perkSlotId); current < level; meta.Budget.Pass())
        meta.Heroes.UpgradePerkSlot(heroId, perkSlotId, ++current);
}

void DeselectAllPerks(Mechanics& meta) {
    meta.Heroes.DeselectAllPerks();
}

void EquipCosmeticsItemCheat(Mechanics& meta, int cosmeticsId) {
    meta.Cosmetics.EquipItem(cosmeticsId);
}

void UnlockCosmeticsItemCheat(Mechanics& meta, int cosmeticsId) {
    meta.Cosmetics.UnlockItem(cosmeticsId, AnalyticSource::Cheat);
}

void ClearAllCosmetics(Mechanics& meta) {
    meta.Impact.Execute(Cheats(meta).ClearAllCosmeticsImpact);
}

// ---- quests

void SetQuest(Mechanics& meta, int id) {
    meta.Quests.GenerateQuest(id, false);
}

void GenerateAllQuests(Mechanics& meta) {
    QuestsState& quests = *meta.State.QuestsState;
    // The old quests have to go before the loop below generates new ones, or the new ones would be
    // cleared with them. The weeks themselves stay, and only their quests are emptied.
    quests.DailyCollection.Clear();
    for (int week : quests.Weeks.OrderedKeys())
        quests.Weeks.At(week).QuestCollection.Clear();
    for (IndexEntity quest : meta.Entities.Get(EntityType::Quest))
        SetQuest(meta, quest.Id);
}

void ActivateCareerQuest(Mechanics& meta, int id, int heroId) {
    // The hero's id is the additional id of a career quest, so it is used directly, without
    // AdditionalIdOf.
    QuestData* quest = meta.Quests.TryGetStateData(id, heroId);
    if (!quest) throw std::runtime_error(fmt::format("No task id = {0} in tasks state", id));
    // Available is the only state from which this leads to Active. A quest that is already active
    // or complete is refused before anything changes.
    if (quest->State.Get() != QuestState::Available)
        throw std::runtime_error(fmt::format("Task id = {0} is is not available, but {1}", id,
                                             Engine::EnumText(quest->State.Get())));
    quest->State.Set(QuestState::Active);
}

// Fills both counters of the quest. The state changes only through Quests.Complete, which
// autocomplete asks for; without it, the quest is left with full progress, and this function
// doesn't claim it.
void CompleteQuest(Mechanics& meta, int id, int weekId, int heroId, bool autocomplete) {
    int additionalId = AdditionalIdOf(meta, id, weekId, heroId);
    QuestData& quest = ActiveTask(meta, id, additionalId);
    // Tested before the counters are written, so a refused call leaves the entry untouched and
    // Complete isn't run again for a finished quest.
    if (quest.State.Get() == QuestState::Complete)
        throw std::runtime_error(fmt::format("Task id = {0} already complete", id));
    quest.CounterCollection.Ensure(Cheats(meta).QuestProgressCounter).Value.Set(1);
    auto& visual = quest.CounterCollection.Ensure(Cheats(meta).QuestVisualCounter).Value;
    visual.Set(meta.Quests.GetMaxProgress(id, additionalId));
    if (autocomplete) meta.Quests.Complete(id, additionalId);
}

// What a day of play would bring: all of a daily quest, a seventh of a weekly one.
void EmulateDailyQuestProgress(Mechanics& meta, int id, int weekId, int heroId) {
    int additionalId = AdditionalIdOf(meta, id, weekId, heroId);
    QuestType type = meta.Quests.GetQuest(id).Type;
    const QuestData* quest = meta.Quests.TryGetStateData(id, additionalId);
    // A missing quest isn't skipped here: it passes this test and ends in the exception of
    // ActiveTask, either just below or inside CompleteQuest. Career quests and quests that aren't
    // active are left alone silently.
    if (type == QuestType::Career || (quest && quest->State.Get() != QuestState::Active)) return;
    if (type == QuestType::Weekly) {
        auto& visual = ActiveTask(meta, id, additionalId)
                           .CounterCollection.Ensure(Cheats(meta).QuestVisualCounter)
                           .Value;
        int target = meta.Quests.GetMaxProgress(id, additionalId);
        // With a target of 20, a seventh is 2.86 and rounds to 3. Six calls bring 18 and return
        // below; the seventh brings 21 and goes on to CompleteQuest, which sets the counter back
        // to exactly 20.
        visual.Set(WrappingAdd(visual.Get(), RoundHalfToEven(target / 7.0)));
        if (visual.Get() < target) return;
    }
    CompleteQuest(meta, id, weekId, heroId, true);
}

// Works from whatever state the quest is in, so a completed one becomes active again with both
// counters at 0. The entry has to exist already; this doesn't generate one.
void RefreshQuest(Mechanics& meta, int id, int weekId, int heroId) {
    QuestData& quest = ActiveTask(meta, id, AdditionalIdOf(meta, id, weekId, heroId));
    quest.CounterCollection.Ensure(Cheats(meta).QuestProgressCounter).Value.Set(0);
    quest.CounterCollection.Ensure(Cheats(meta).QuestVisualCounter).Value.Set(0);
    quest.State.Set(QuestState::Active);
}

bool CheckQuestSpeakers(Mechanics& meta, int careerNode) {
    // The value is ignored. The lookup is there because at throws for an unknown node, before the
    // condition is checked against it.
    meta.Static.QuestStatic.CareerCollection.at(careerNode);
    return meta.Condition.Check(meta.Static.QuestStatic.Settings->CheckDialogSpeakers,
                                ControllersContext::Of(EntityType::CareerNode, careerNode));
}

// ---- roads

std::optional<RewardCommandResult> ClaimNextRoadReward(Mechanics& meta, int roadId, bool isPremium) {
    return meta.RoadRewards.ClaimNextReward(roadId, isPremium, true);
}

void ClaimAllRoadReward(Mechanics& meta, int roadId) {
    // An unknown id ends the command quietly, before the road is claimed or its design is read.
    IndexEntity road = meta.Entities.Get(roadId, EntityType::Road);
    if (!road) return;
    auto paid = meta.RoadRewards.ClaimAll(roadId, {.Entity = road});
    // A playtest that goes on would take the gift of a win that the player has closed the program after.
    if (!meta.Data.IsServer && meta.Roads.GetRoad(roadId).ViewType == RoadViewType::DailyDrop)
        std::ranges::move(paid, std::back_inserter(meta.RoadRewards.Unclaimed));
}

void ResetRoad(Mechanics& meta, int roadId) {
    meta.Roads.ResetClaimedRewards(roadId);
}

void SkipPreSeason(Mechanics& meta) {
    int counterId = meta.Roads.GetRoad(Cheats(meta).PreSeasonId).CounterId;
    // A value of 1 or more means that there is nothing left to skip, so a second call neither adds
    // nor claims. It also keeps the addition below in range: from 0, the sum is exactly the
    // largest int.
    if (meta.Counters.GetValue(counterId) >= 1) return;
    // The counter is raised before the claim, because it is the road's own counter.
    AddCounter(meta, counterId, std::numeric_limits<int>::max());
    ClaimAllRoadReward(meta, Cheats(meta).PreSeasonId);
}

// ---- matches

void IgnoreLoseStreakDefense(Mechanics& meta) {
    meta.State.MatchState->IgnoreLoseStreakDefense.Set(true);
}

// Flips the flag, so two calls cancel each other. IgnoreLoseStreakDefense only ever sets it and
// can be repeated, which is why Playtest uses that one.
void ToggleLoseStreakDefense(Mechanics& meta) {
    auto& ignore = meta.State.MatchState->IgnoreLoseStreakDefense;
    ignore.Set(!ignore.Get());
}

// Both collections are cleared first, so that the chosen mode, level and modifier are the only
// entries left and no earlier priority competes with them.
void ConfigureNextMatch(Mechanics& meta, int gameModeId, int levelId, int matchModifierId) {
    constexpr int Priority = 1000;
    MatchState& state = *meta.State.MatchState;
    state.GameModePriorities.Clear();
    state.GameModePriorities.Ensure(gameModeId).LevelPriorities.Set(levelId, Priority);
    state.ModifierPriorities.Clear();
    state.ModifierPriorities.Set(matchModifierId, Priority);
}

// ---- the account as a whole

void RunStartCheat(Mechanics& meta) {
    meta.Impact.Execute(Cheats(meta).StartCheatImpact);
}

void RegenerateDailyDeals(Mechanics& meta) {
    meta.Impact.Execute(Cheats(meta).RefreshDailyDeals);
}

// Also claims what the block's tutorials would have claimed: the roads in the rooms that are open.
void SkipCheatTutorial(Mechanics& meta, int skipBlockIndex) {
    // An index outside the list throws here, before any impact has run.
    const Design::CheatSkipTutorialData& block = Cheats(meta).SkipTutorialData.at(skipBlockIndex);
    const Design::TutorialStatic& tutorials = meta.Static.TutorialStatic;
    meta.Impact.Execute(block.SkipImpact);
    for (int id : block.TutorialIds) {
        // Read anew in each round, since the impacts of the rounds before may have changed the
        // pool. Tutorials that are already in it, or that have no design, are skipped.
        auto done = meta.Counters.GetPoolValue(meta.Counters.GetCounterId(CounterLabelType::Tutorial));
        if (std::ranges::count(done, id) || !tutorials.Tutorials.contains(id)) continue;
        // The tutorial's own impact comes first, then the completion that is common to the
        // tutorials. Both run with the tutorial as their context.
        meta.Impact.Execute(tutorials.Tutorials.at(id).Impact,
                            ControllersContext::Of(EntityType::Tutorial, id));
        meta.Impact.Execute(tutorials.Settings->CompleteTutorial,
                            ControllersContext::Of(EntityType::Tutorial, id));
    }

    const Design::ShipStatic& ship = meta.Static.ShipStatic;
    const auto& rooms = meta.Static.RoadsStatic.Settings->Map;
    for (const auto& [roadId, road] : meta.Static.RoadsStatic.RoadCollection) {
        // A road leads to a room through its view type. It is claimed only if such a room is
        // mapped, exists in the ship's design and isn't locked. The test for end has to come
        // first, because the others dereference place. As this follows the impacts above, rooms
        // that they opened count as well.
        auto place = std::ranges::find(rooms, road.ViewType, &Design::RoadToRoomMap::Road);
        if (place != rooms.end() && ship.RoomCollection.contains(place->Room) &&
            !meta.Condition.Check(ship.Settings->RoomLocked,
                                  ControllersContext::Of(EntityType::ShipRoom, place->Room)))
            ClaimAllRoadReward(meta, roadId);
    }
}

// Builds on the other cheats, in a fixed order: heroes, tutorial blocks, the match flag, the
// deals. The impact from the settings comes last and so meets the state that the others leave.
void Playtest(Mechanics& meta) {
    for (const auto& entry : meta.Static.HeroesStatic.HeroCollection)
        UnlockHero(meta, entry.first);
    for (int block = 0; block < std::ssize(Cheats(meta).SkipTutorialData); block++)
        SkipCheatTutorial(meta, block);
    IgnoreLoseStreakDefense(meta);
    RegenerateDailyDeals(meta);
    meta.Impact.Execute(Cheats(meta).PlayTestImpact);
}

// As if that much time had passed: every stored time moves back.
void MoveLeftTime(Mechanics& meta, int time) {
    // With a time of 3600, a start at 10000 becomes 6400, as if the account were an hour older.
    auto& startTime = meta.State.PlayerState->StartTime;
    startTime.Set(WrappingSubtract(startTime.Get(), time));
    CountersState& counters = *meta.State.CountersState;
    MoveTimeCounters(meta, counters, time);
    // This relies on AllEntries listing an entry once. One listed twice would be moved by double
    // the time.
    for (EntityData* entry : AllEntries(meta))
        MoveTimeCounters(meta, *entry, time);
    // A limit without a refill timestamp has nothing to move and stays without one.
    for (int id : counters.LimitCollection.OrderedKeys())
        if (auto& refill = counters.LimitCollection.At(id).LastRefillTimestamp; refill.Get())
            refill.Set(WrappingSubtract(*refill.Get(), time));
}

void TestSendEvent(Mechanics& meta) {
    meta.Analytic.Send(AnalyticEvent(AnalyticEventType::Test)
                           .AddParam(AnalyticDynamicParamInt::Value, 100)
                           .AddParam(AnalyticDynamicParamInt::TestValue, 100));
}

} // namespace CheatModule

namespace TechModule {

void ExecuteCheatImpact(Mechanics& meta) {
    meta.Impact.Execute(Cheats(meta).CheatImpact);
}

void ClearAccount(Mechanics& meta) {
    meta.Currencies.Clear();
    meta.Heroes.Clear();
    meta.Roads.Clear();
    meta.Counters.Clear();
}

// The backend draws another number, and rejects the batch.
void ChangeError(Mechanics& meta) {
    // The shift drops one of 32 random bits, so the result fits a non-negative int: 4294967295
    // becomes 2147483647. The number comes from the device and not from the logic's own random
    // source, so a replay doesn't repeat it.
    StoreTestCounter(meta, -1).Value.Set(std::random_device()() >> 1);
}

// The counter is stored before the exception, so the command fails with a change already made.
// With onlyServer, the client finishes normally and keeps the counter, while the server throws;
// without it, both throw.
void LogicError(Mechanics& meta, bool onlyServer) {
    StoreTestCounter(meta, -2);
    if (!onlyServer || meta.Data.IsServer) throw std::runtime_error("test server error");
}

} // namespace TechModule

} // namespace Quarvel::Meta
