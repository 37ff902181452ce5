// Which quests the end of a match tells of, and in what order.
#include "presentation/match_end/result/reward_block_models.h"
#include "tests/presentation/models/models_test.h"

using namespace Quarvel;
using namespace Tests;
using testing::ElementsAre;

namespace {

// Moves only queues a counter change, and Shown builds a fresh view model over all queued ones and
// returns their quest ids. A test can thus change the account between two calls of Shown and see
// the same changes filtered and sorted anew.
struct QuestProgressTest : ModelsTest {
    void Moves(const QuestPtr& quest, std::int64_t from, std::int64_t to) {
        Changes.push_back({{EntityType::Quest, quest->Data->Id},
                           quest->AdditionalId,
                           (*Account)->Mechanics().GetCounterId(CounterLabelType::QuestVisualProgress),
                           from,
                           to});
    }
    std::vector<int> Shown(bool isReversed = false) {
        std::vector<int> ids;
        for (const auto& change :
             QuestsProgressViewModel(Lobby->Helper, Lobby->Quests, Changes).GetSortedChanges(isReversed))
            ids.push_back(change.Quest->Data->Id);
        return ids;
    }

    std::vector<CounterValueChange> Changes;
};

TEST_F(QuestProgressTest, OneThatNeedsThePassIsToldOnlyToWhoHasIt) {
    MetaAccount& account = Enter();
    const int week = Lobby->Quests.CurrentWeek();
    for (int id : Lobby->Quests.GetWeeklyTasks(week))
        Moves(Lobby->Quests.Get(id, QuestType::Weekly, week), 0, 1);
    // The counts below rest on a week of four tasks, one of which needs the pass; other design
    // data stops the test here.
    ASSERT_EQ(Changes.size(), 4u);
    EXPECT_EQ(Shown().size(), 3u);
    account.Cheat().SetCounter(Id("Counter.PremiumPass"), 1);
    EXPECT_EQ(Shown().size(), 4u);
}

TEST_F(QuestProgressTest, TheSquadsComesLastUnlessItCanBeClaimed) {
    // The design is altered on entering, so the quests dealt later already carry the squad's task.
    MetaAccount& account = Enter([](Design::StaticData& design) {
        for (auto& [id, quest] : design.QuestStatic.QuestCollection)
            if (quest.Type == QuestType::Daily && quest.Difficulty == QuestDifficulty::Normal)
                quest.TaskId = Id("Task.PlayInSquad");
    });
    account.Cheat().SetCounter(Id("Counter.SquadMatches"), 1); // without, he is dealt no such quest
    Pass(24 * 60 * 60);
    // The largest share first, but for the squad's.
    std::vector<int> others;
    int squads = 0;
    for (int id : Lobby->Quests.GetDailyTasks()) {
        // The conditional yields a place to write to: squads itself, or a new slot at the end of
        // others.
        QuestPtr quest = Lobby->Quests.Get(id, QuestType::Daily, 0);
        (quest->IsSquad() ? squads : others.emplace_back()) = id;
        Moves(quest, 0, quest->IsSquad() ? 2 : 1);
    }
    ASSERT_EQ(others.size(), 2u);
    // Both others move by 1, so the smaller MaxProgress makes the larger share: 1 of 2 goes before
    // 1 of 5.
    std::ranges::sort(others, {},
                      [&](int id) { return Lobby->Quests.Get(id, QuestType::Daily, 0)->MaxProgress; });
    EXPECT_THAT(Shown(), ElementsAre(others[0], others[1], squads));
    EXPECT_THAT(Shown(true), ElementsAre(squads, others[1], others[0]));

    // Now that it is complete and not yet claimed, it jumps from last to first.
    account.Cheat().CompleteQuest(squads, 0, 0, false);
    EXPECT_THAT(Shown(), ElementsAre(squads, others[0], others[1]));

    // What was claimed since is told no more.
    EXPECT_TRUE(account.Do().CompleteTasks(squads, 0));
    EXPECT_THAT(Shown(), ElementsAre(others[0], others[1]));
}

} // namespace
