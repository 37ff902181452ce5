/*
 * Runs the cheats on a test account and reads the results back from its state: emulated days of
 * matches, weekly quests and unlocked perks, besides the refreshes of a cleared account. The
 * fixture starts a session before each test. References into the state are read again after later
 * cheats, so they rely on it being changed in place, while key lists and documents are copied for
 * comparison.
 */
#include <gmock/gmock.h>

#include "devtools/cheats/id_lists.h"
#include "devtools/cheats/meta_cheat_logic.h"
#include "foundation/settings/settings_container.h"
#include "tests/support/meta_account.h"

using namespace Quarvel;
using testing::Contains, testing::ElementsAre, testing::MatchesRegex, testing::Pair;
using Tests::Id;

namespace {

// Members are built in the order they are declared, so Account, Settings and Tasks have to stand
// above Cheats, which is built from them.
class MetaCheatsTest : public testing::Test, public IReloader {
protected:
    MetaCheatsTest() { Account.Do().StartSession(); }
    void Reload() override {}

    Tests::MetaAccount Account;
    CheatSettings Settings = *SettingsContainer::Load().Cheats;
    Engine::TaskScope Tasks;
    MetaCheatLogic Cheats{*Account.Client, Settings, false, *this, Tasks};
};

TEST_F(MetaCheatsTest, EachEmulatedDayIsLostAndThenWonUntilTheTokensAreUsedUp) {
    const auto& history = Account->State().MatchState->WinningHistoryBitmap;
    Cheats.EmulateRoutine(0, 3);
    Cheats.EmulateMatch();
    EXPECT_EQ(history.Get(), 1u);
    Cheats.EmulateRoutine(2, 3);
    // Two days with three losses each follow the single win. A history of 10001100011, for
    // example, matches with 1000 as the prefix, then 11, 000 and 11.
    EXPECT_THAT(fmt::format("{0:b}", history.Get()), MatchesRegex("(.*0)?1+0001+"));
    EXPECT_EQ(Account->State().CountersState->LimitCollection.At(Id("Limit.TokenStock")).UsedValue.Get(),
              300);
    EXPECT_THAT(IdLists(*Account.Client).All(EntityType::Limit)(),
                Contains(Pair("TokenStock", Id("Limit.TokenStock"))));
}

TEST_F(MetaCheatsTest, InAWeekAllItsQuestsAreCompletedThatNeedNoPass) {
    Cheats.EmulateRoutine(10, 1);
    std::map<bool, std::set<QuestState>> states;
    const auto& quests = Account->State().QuestsState->Weeks.At(1).QuestCollection;
    for (int id : quests.OrderedKeys())
        states[quests.At(id).IsPremium.Get()].insert(quests.At(id).State.Get());
    // The sets fold equal states together, so a single entry means that no quest of that kind is
    // in another state.
    EXPECT_THAT(states, ElementsAre(Pair(false, ElementsAre(QuestState::Complete)),
                                    Pair(true, ElementsAre(QuestState::Active))));
}

TEST_F(MetaCheatsTest, WinsThatUseNothingUpEndTheRoutine) {
    Account.Static.Init([] {
        Design::StaticData design = Tests::PackagedStatic();
        // With no limit to draw on, wins would never use a day up, so the routine has to throw
        // instead of playing on.
        for (auto& [id, type] : design.MatchResultStatic.RewardTypes)
            type.LimitId = 0;
        return design;
    }());
    EXPECT_THROW(Cheats.EmulateRoutine(1, 0), std::runtime_error);
    Settings.WonMatchResult.reset();
    EXPECT_THROW(Cheats.EmulateMatch(), std::runtime_error);
}

// One that failed would stay due, and the lobby would ask for it in every frame.
TEST_F(MetaCheatsTest, AClearedAccountGetsThroughItsRefreshesAndHasHeroesAtTheNextStart) {
    Account->CommandsTech().ClearAccount();
    for (int id : Account->Static().TimeStatic.TimeSettings->RefreshData)
        Account.Do().ExecuteTimeRefresh(id);
    Account.Do().StartSession();
    EXPECT_THAT(Account.Log.Exceptions, testing::IsEmpty());
    EXPECT_THAT(Account.Log.Errors, testing::IsEmpty());
    EXPECT_THAT(Account->State().HeroesState->HeroCollection.OrderedKeys(), testing::SizeIs(testing::Gt(0)));
    EXPECT_EQ(Account.Disagreement(), "");
}

TEST_F(MetaCheatsTest, PerksGoOnlyToHeroesAndSlotsThatThePlayerHas) {
    const auto& heroes = Account->State().HeroesState->HeroCollection;
    const std::vector<int> owned = heroes.OrderedKeys();
    const std::string before = Account.Document();
    Cheats.UpgradeAllPerks(3);
    EXPECT_EQ(Account.Document(), before) << "a new hero's slots are closed";
    Cheats.UnlockAllPerks();
    // Unlocking must not add a hero just to hold a perk.
    EXPECT_EQ(heroes.OrderedKeys(), owned);
    EXPECT_ANY_THROW(Cheats.UnlockPerk(1));

    Cheats.GiveEverything();
    for (const auto& [id, perk] : Account->Static().PerksStatic.PerkCollection)
        EXPECT_TRUE(heroes.At(perk.HeroId).PerkSlots.At(perk.SlotId).AvailablePerkIds.Contains(id));
    EXPECT_EQ(Account.Disagreement(), "");
}

} // namespace
