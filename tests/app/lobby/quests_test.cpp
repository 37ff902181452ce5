// The quest room, worked as a player does.
#include "client/gui/gui_service.h"
#include "presentation/lobby/quests/quest_screen_model.h"
#include "presentation/models/lobby_models.h"
#include "tests/app/lobby/in_lobby.h"

#include <gmock/gmock.h>

using namespace Engine;
using namespace Quarvel;
using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsSupersetOf, testing::SizeIs,
    testing::StartsWith;

namespace {

// Plays quests by cheat and claims them on the screen. Ids come from the quests' model, so the
// tests hold whatever quests are drawn.
class QuestsTest : public InLobby {
protected:
    QuestsModel& Quests() const { return Get<QuestsModel>(); }
    void Open() {
        EnterRoom(RoomType::Quest);
        Wait(1);
    }
    void ShowTab(const std::string& tab) {
        Click("QuestScreen/" + tab);
        Wait(0.5);
    }
    // A weekly quest needs its week and a career quest its hero. For a daily quest both stay 0.
    void Finish(int questId, int week = 0, int heroId = 0) {
        Cheat().CompleteQuest(questId, week, heroId, false);
        Frames(2);
    }
    /// His chapter's quest. Gives the ids of both.
    std::pair<int, int> Begin(std::string_view hero) {
        // The hero must still have a chapter to play, as the quest is used without a check.
        int id = Tests::Id(hero), questId = Quests().GetCurrentOrNextCareerQuest(id)->Data->Id;
        Account().Commands().SetCareerQuestActive(id, questId);
        return {id, questId};
    }
};

TEST_F(QuestsTest, ADailyQuestIsClaimedAndOneThatIsDrawnAgainBeginsAnew) {
    PassTime(7 * Day); // a new player's first quests are no news
    Open();
    EXPECT_TRUE(Sees("QuestScreen/Daily/Cards")) << "it opens where the news are";
    EXPECT_FALSE(Sees("QuestScreen/DailyTab/Badge"));
    EXPECT_TRUE(Sees("QuestScreen/WeeklyTab/Badge"));
    EXPECT_THAT(Text("QuestScreen/Daily/Time"), StartsWith("New quests in 11h"));

    std::vector<int> claimed = Quests().GetDailyTasks();
    int tokens = Amount("Counter.SeasonTokens");
    // The cards lie in the order of the model's list, so the index goes along with the ids.
    for (int card = 0; int id : claimed) {
        Finish(id);
        // With the second quest finished, the picture has all three kinds of card: one claimed,
        // one to be claimed and one still open.
        if (card == 1) Pictures("quests_daily");
        Click(fmt::format("QuestScreen/Daily/Card[{0}]/Claim", card++));
        Wait(0.5);
    }
    EXPECT_EQ(Amount("Counter.SeasonTokens"), tokens + 20 + 30 + 40);
    EXPECT_THAT(Texts("QuestScreen/Daily"), Contains("Claimed").Times(3));

    // Of four easy quests, one comes again within five days.
    for (int day = 0; day < 5; day++) {
        PassTime(Day);
        std::vector<int> today = Quests().GetDailyTasks();
        // Three cards at zero, so a quest that has been drawn again doesn't keep its old count.
        ASSERT_THAT(Texts("QuestScreen/Daily"), Contains(StartsWith("0 / ")).Times(3));
        EXPECT_FALSE(Sees("QuestScreen/DailyTab/Badge")) << "he looks at them";
        // The list of claimed quests grows with each day, so a quest counts as drawn again
        // whichever earlier day it comes from.
        auto again = std::ranges::find_first_of(today, claimed);
        bool isAgain = again != today.end();
        for (int card = 0; int id : today) {
            Finish(id);
            Click(fmt::format("QuestScreen/Daily/Card[{0}]/Claim", card++));
            claimed.push_back(id);
        }
        // Each day pays 20 + 30 + 40 = 90. On day 0 of this loop the first day's 90 are in
        // already, which makes 180.
        EXPECT_EQ(Amount("Counter.SeasonTokens"), tokens + 90 * (day + 2));
        // Left only after the claims, so the quest that came again has been paid a second time
        // too.
        if (isAgain) return;
    }
    FAIL() << "no quest was drawn again";
}

TEST_F(QuestsTest, WeeksOpenOneByOneAndCountWhatIsDone) {
    Open();
    ShowTab("WeeklyTab");
    // A count stands only beside the week that has begun.
    EXPECT_THAT(Texts("QuestScreen/WeekTabs"), ElementsAre("Week 1", "0/4", "Week 2", "Week 3", "Week 4"));
    EXPECT_THAT(Texts("QuestScreen/Weeks"), Contains(HasSubstr("premium pass")).Times(1));
    Click("QuestScreen/WeekTabs/Second");
    WaitForText("hasn't begun");
    WaitUntilGone("AdviceDialog");
    // The click on a week to come gives advice and leaves the first week open.
    EXPECT_TRUE(Sees("QuestScreen/Weeks/First"));

    Finish(Quests().GetWeeklyTasks(1).front(), 1);
    Click("QuestScreen/Weeks/Claim");
    EXPECT_EQ(Text("QuestScreen/WeekTabs/First/Count"), "1/4");

    Click("QuestScreen/Help");
    WaitFor("ScreenInfoDialog/Close");
    Wait(0.5);
    Back(1);
    PassTime(7 * Day);
    // He leaves from the daily tab, so the weeks that he sees on his return aren't simply the tab
    // he was on last.
    ShowTab("DailyTab");
    Back(2);
    Open();
    EXPECT_TRUE(Sees("QuestScreen/Weeks/Second"));
    EXPECT_FALSE(Sees("QuestScreen/Weeks/First"));
    Pictures("quests_weekly");
}

TEST_F(QuestsTest, EachHeroHasAChapterOrSaysWhyNot) {
    auto screen = Get<GuiService>().Get<QuestScreenModel>();
    auto [kestrel, kestrelsQuest] = Begin("Hero.Kestrel");
    auto [lynx, lynxsQuest] = Begin("Hero.Lynx");
    // Lynx was begun after Kestrel but is finished, which has to bring him to the front.
    Finish(lynxsQuest, 0, lynx);
    std::vector<CareerSlot> slots = screen.Model().GetCareerSlots();
    ASSERT_THAT(slots, SizeIs(9));
    // The slots go by what can be done with them: a prize to claim, a quest under way, a talk to
    // be heard, and then a hero who isn't his yet.
    EXPECT_EQ(slots[0].HeroId, lynx);
    EXPECT_EQ(slots[1].HeroId, kestrel);
    EXPECT_EQ(slots[2].State, CareerSlot::HeroState::WaitForDialog);
    EXPECT_EQ(slots[3].State, CareerSlot::HeroState::HeroLocked);

    Open();
    // Card 1 is the second slot, Kestrel's quest, which has been begun but not played.
    EXPECT_THAT(Texts("QuestScreen/Career/List/Card[1]"),
                IsSupersetOf({"Play 3 matches with this hero", "0 / 3"}));
    Pictures("quests_career");
    int cards = Amount("Currency.LynxCards"), coins = Amount("Currency.Coins");
    Click("QuestScreen/Career/List/Claim");
    Wait(1);
    EXPECT_EQ(Amount("Currency.LynxCards"), cards + 20);
    EXPECT_EQ(Text("QuestScreen/Career/Road/Level"), "2");
    Pictures("quests_career_claimed");
    // The claimed chapter has also moved the road on, so a second prize waits there and its mark
    // goes out once that is taken.
    EXPECT_TRUE(Sees("CareerTab/RoadNews/Disc"));
    Click("QuestScreen/Career/Road/Claim");
    EXPECT_EQ(Amount("Currency.Coins"), coins + 100);
    EXPECT_FALSE(Sees("CareerTab/RoadNews/Disc"));
    EXPECT_TRUE(Sees("QuestScreen/Career/Road/Reward/Next"));
}

TEST_F(QuestsTest, ADoubleClickClaimsOneChapterAndOnePrize) {
    // Three finished chapters, so that after a claim another one that can be claimed lies under
    // the pointer.
    for (const char* hero : {"Hero.Kestrel", "Hero.Lynx", "Hero.Bulwark"}) {
        const auto [heroId, questId] = Begin(hero);
        Cheat().UpgradeHeroToLevel(heroId, 5); // so that his next chapter takes the place of this one
        Finish(questId, 0, heroId);
    }
    const int stars = Amount("Counter.CareerStars"), coins = Amount("Currency.Coins");
    Open();
    ShowTab("CareerTab");
    auto clickTwice = [&](const char* key) {
        Click(key);
        Wait(0.2);
        Hit(KeyCode::MouseLeft); // the next one is there by now
        Wait(1);
    };
    clickTwice("QuestScreen/Career/List/Claim");
    // One star more, not two: the second press fell on the next chapter's key and was ignored.
    EXPECT_EQ(Amount("Counter.CareerStars"), stars + 1);
    // A claim that is meant still works and brings the second star, which counts for the prize
    // after the one that is ready.
    Click("QuestScreen/Career/List/Claim");
    Wait(1);
    EXPECT_FALSE(Sees("QuestScreen/Career/Road/Bar")) << "it counts for the next prize";
    Picture("quests_prize_ready");
    clickTwice("QuestScreen/Career/Road/Claim");
    EXPECT_EQ(Amount("Currency.Coins"), coins + 100);
    // The second press left this prize alone: it can still be claimed, and the coins have grown by
    // one prize only.
    EXPECT_TRUE(Sees("QuestScreen/Career/Road/Claim"));
}

TEST_F(QuestsTest, ASecondChapterWaitsForItsCompanionAndPaysABox) {
    auto screen = Get<GuiService>().Get<QuestScreenModel>();
    const HeroModel& wisp = *Get<HeroesModel>().Get(Tests::Id("Hero.Wisp"));
    // Works through the model instead of the keys, as only the states between the chapters matter
    // here. The quest is looked up on each call, so the second call plays the second chapter.
    auto playChapter = [&] {
        Wait(1);
        int questId = Quests().GetCurrentOrNextCareerQuest(wisp.Id)->Data->Id;
        Account().Commands().SetCareerQuestActive(wisp.Id, questId);
        Finish(questId, 0, wisp.Id);
        screen.Model().ClaimReward(questId, QuestType::Career, wisp.Id);
        Wait(1);
    };
    Open();
    Cheat().UnlockHero(wisp.Id);
    playChapter();
    Cheat().UpgradeHeroToLevel(wisp.Id, 3);
    // The packaged companions are all aboard from the start, so two lines go to a hero who isn't.
    Design::DialogStatic dialogs = Account().Static().DialogStatic;
    for (const char* line : {"Slide.Wisp2_1", "Slide.Wisp2_3"})
        dialogs.Slides.at(Tests::Id(line)).Speaker = dialogs.Slides.at(Tests::Id("Slide.Magpie2_2")).Speaker;
    Get<DialogsModel>() = DialogsModel(dialogs);
    Wait(1);
    CareerSlot slot = screen.Model().GetCareerSlotOrQuest(wisp);
    // The level would allow the second chapter, but one of its speakers is missing, and the slot
    // says who.
    ASSERT_EQ(slot.State, CareerSlot::HeroState::CompanionLocked);
    ShowTab("CareerTab");
    Scroll("QuestScreen/Career/List", -40);
    Wait(1);
    EXPECT_TRUE(Sees("QuestScreen/Career/Companion"));
    Pictures("quests_companion");

    Cheat().UnlockHero(slot.LockedCompanionId.value());
    // With the companion unlocked, the same chapter waits for nothing but its talk.
    EXPECT_EQ(screen.Model().GetCareerSlotOrQuest(wisp).State, CareerSlot::HeroState::WaitForDialog);
    playChapter();
    EXPECT_TRUE(Sees("RewardSequenceScreen"));
    // There is no third chapter, so the slot has nothing more to offer.
    EXPECT_EQ(screen.Model().GetCareerSlotOrQuest(wisp).State, CareerSlot::HeroState::AllCompleted);
}

} // namespace
