// Sessions, time, migrations, the tutorial and friends.
#include "tests/meta/meta_test.h"

using namespace Quarvel;
using namespace Quarvel::Meta;
using namespace Tests;
using namespace testing;

namespace {

// Extends MetaTest with a way to start a session on an account whose saved content a test has
// altered first.
struct Session : MetaTest {
    /// Gives both sides the account as an older program would have left it, and starts a session.
    bool StartFrom(const std::function<void(StateData&)>& age) {
        // age edits a parsed copy, so the account keeps its old content until Replace is given the
        // JSON. The returned value is StartSession's own, which lets a test expect a refusal as
        // well as a success.
        auto state = StateData::Parse(Account->Document());
        age(*state);
        Account->Replace(state->ToJson());
        return Account->Do().StartSession();
    }
};

} // namespace

TEST_F(Session, TheFirstSetsTheAccountUpAndARestartKeepsTheDay) {
    MetaAccount& account = Begin();
    const StateData* state = &account->State();
    // The start time is a whole multiple of 86400 (19675 times), so the account begins exactly on
    // a day boundary. That is why 60 seconds later still counts as the same day below.
    EXPECT_EQ(state->PlayerState->StartTime.Get(), 1'699'920'000);
    EXPECT_EQ(state->TechnicalState.CountSession.Get(), 1);
    EXPECT_EQ(state->TechnicalState.LastMigrationVersionApplied.Get(), "1.10");
    EXPECT_TRUE(account->Mechanics().IsHeroUnlocked(Id("Hero.Lynx")));
    int heroes = static_cast<int>(account->Static().HeroesStatic.HeroCollection.size());
    // The state holds an entry for each hero in the design, whether it is unlocked or not.
    EXPECT_EQ(state->HeroesState->HeroCollection.Count(), heroes);
    EXPECT_EQ(state->QuestsState->DailyCollection.Count(), 3);
    EXPECT_GT(state->ShopState->Categories.At(Id("ProductCategory.DailyPicks")).Products.Count(), 3);

    // A text snapshot of what the day has dealt. Comparing it later shows whether anything in the
    // shop or the quests was dealt again.
    std::string offers = Compact(state->ShopState) + Compact(state->QuestsState);
    // Moves the clock, restarts and opens a session, then reads the first bool parameter of the
    // StartSession event. The state pointer is taken again because the old one belongs to the time
    // before the restart. Without such an event, at(0) throws.
    auto isFirstOfDay = [&](int later) {
        account.Now += later;
        account.Restart();
        account.Do().StartSession();
        state = &account->State();
        return Events(AnalyticEventType::StartSession).at(0).Lists->ParamsBool.at(0).second;
    };
    EXPECT_FALSE(isFirstOfDay(60));
    // Asking for the day's refresh by hand on a day that has already had it must leave the offers
    // as they were.
    account.Do().ExecuteTimeRefresh(Id("TimeRefreshData.Day"));
    EXPECT_EQ(Compact(state->ShopState) + Compact(state->QuestsState), offers);
    EXPECT_TRUE(isFirstOfDay(86400));
    EXPECT_NE(Compact(state->ShopState) + Compact(state->QuestsState), offers);
}

TEST_F(Session, TheNextDayExpiresTheQuestsThatAreStillActive) {
    MetaAccount& account = Begin();
    const auto& daily = account->State().QuestsState->DailyCollection;
    // Holds on to the entry itself, because the refresh deals new quests into the collection and
    // this one could no longer be looked up there.
    auto done = daily.Share(daily.OrderedKeys()[0]);
    EXPECT_TRUE(account.Cheat().CompleteQuest(done->Id, 0, 0, true));
    account.Now += 86400;
    account.Do().ExecuteTimeRefresh(Id("TimeRefreshData.Day"));
    // Three quests were dealt and one was completed, so 3 - 1 = 2 events. The completed one also
    // ends up shown as Expired, but without an event of its own.
    EXPECT_EQ(Events(AnalyticEventType::QuestExpired).size(), 2u);
    EXPECT_EQ(done->State.Shown().Get(), QuestState::Expired);
    EXPECT_EQ(daily.Count(), 3);
}

TEST_F(Session, MigrationsRunFromTheAccountsVersionOn) {
    MetaAccount& account = Begin([](Design::StaticData& design) {
        // Wins serves as a marker: it tells from the outside whether the 1.6 migration has run.
        design.StartSessionStatic.StartSessionSettings->Migration_1_6 = Does("Wins += 1");
        design.RoadsStatic.RoadCollection.at(Id("Road.Career")).Levels[0].Reward =
            Design::RewardDescription{.Type = RewardDescriptionType::CosmeticsRewardDescription,
                                      .CosmeticsItem = {Id("CosmeticsItem.LynxSkinFestive")}};
    });
    account.Cheat().AddCurrency(49047619, 6751);
    account.Cheat().UpgradeHeroToLevel(Id("Hero.Lynx"), 5);
    // Returns the edit that puts an account back at the given version, with a name, a claimed road
    // point and an old match result for the migrations to work on. The inner lambda copies
    // version, since it runs after this call has returned.
    auto at = [](std::optional<std::string> version) {
        return [=](StateData& state) {
            state.TechnicalState.LastMigrationVersionApplied.Set(version);
            state.PlayerState->Name.Set("Ann");
            state.RoadsState->RoadCollection.Ensure(Id("Road.Career")).LastClaimedRewardPoints.Set(1);
            state.LastMatchResult().Set(std::make_shared<ResultData>());
        };
    };
    // Versions are compared by their numbers, not as text, where "1.10" would sort before "1.9".
    // An account at 1.9 still gets its lower-case search name and loses the stored match result,
    // while its currency stays at 6751.
    EXPECT_TRUE(StartFrom(at("1.9")));
    EXPECT_EQ(account.Amount(49047619), 6751);
    EXPECT_EQ(account->State().TechnicalState.SearchName.Get(), "ann");
    EXPECT_EQ(account->State().LastMatchResult().Get(), nullptr);

    // From 1.7 the currency does change, from 6751 to 3. Wins stays 0, because such an account is
    // already past 1.6.
    EXPECT_TRUE(StartFrom(at("1.7")));
    EXPECT_EQ(account.Amount(49047619), 3);
    EXPECT_EQ(Counter("Counter.Wins"), 0);

    // A version that is not made of numbers makes the session fail, while a missing one counts as
    // older than all migrations and runs them from the first.
    EXPECT_FALSE(StartFrom(at("1.x")));
    EXPECT_TRUE(StartFrom(at(std::nullopt)));
    EXPECT_EQ(Counter("Counter.Wins"), 7);
    EXPECT_EQ(Events(AnalyticEventType::CosmeticsUnlocked).size(), 1u);
    EXPECT_EQ(account->State().TechnicalState.LastMigrationVersionApplied.Get(), "1.10");
}

TEST_F(Session, ANameIsSearchedInLowerCaseInAnyAlphabet) {
    MetaAccount& account = Begin();
    // The pairs hold letters that a fixed shift would get wrong. Ё and Ж lie at different
    // distances from their small forms, Ÿ turns into a letter of another block, and × stands among
    // the capitals but has no small form. The signs [ and @ are the neighbours of Z and A in
    // ASCII, so a range that is one too wide would change them.
    for (auto [name, searched] : {std::pair{"ЁЖ Run 7", "ёж run 7"},
                                  {"ÅSA×ŁŸ Žš", "åsa×łÿ žš"},
                                  {"ΖΩΉ VIỆT", "ζωή việt"},
                                  {"忍者😀[@]", "忍者😀[@]"}}) {
        account.Do().ChangeName(name);
        EXPECT_EQ(account->State().PlayerState->Name.Get(), name);
        EXPECT_EQ(account->State().TechnicalState.SearchName.Get(), searched);
    }
}

TEST_F(Session, EntriesOfWhatHasLeftTheDesignAreRemoved) {
    MetaAccount& account = Begin();
    std::string shop = Compact(account->State().ShopState);
    StartFrom([](StateData& state) {
        state.HeroesState->HeroCollection.Ensure(77).Level.Set(1);
        state.CurrenciesState->CurrencyCollection.Ensure(77);
        state.QuestsState->Weeks.At(2).QuestCollection.Ensure(77);
        // Here the key is a hero that exists and the unknown number is in the Id field. The check
        // below therefore looks for 77 both as a key and as an id.
        state.QuestsState->CurrentCareerQuests.Ensure(Id("Hero.Lynx")).Id = 77;
        state.ShopState->Categories.At(Id("ProductCategory.DailyPicks")).Products.Ensure(77);
    });
    EXPECT_THAT(account.Document(), Not(AnyOf(HasSubstr("\"77\""), HasSubstr("\"id\":77"))));
    // Cleaning up must not deal the shop anew: apart from the foreign entry it stays the same to
    // the letter.
    EXPECT_EQ(Compact(account->State().ShopState), shop);
}

TEST_F(Session, WhatHappensInATutorialIsKeptThoughItIsLeft) {
    MetaAccount& account = Begin();
    int basics = Id("Tutorial.Basics");
    account.Do().StartTutorial(basics);
    account.Do().ChangeName("Kept");
    // The tutorial is left without being completed, yet the name that was changed inside it has to
    // survive the restart.
    account.Restart();
    EXPECT_EQ(account->State().PlayerState->Name.Get(), "Kept");
    EXPECT_EQ(account.Disagreement(), "");

    account.Do().StartTutorial(basics);
    account.Do().CompleteTutorial(basics);
    std::string done = account.Document();
    // Completing a second time has no started tutorial to end. It logs one error and leaves the
    // document as it was after the first time.
    account.Do().CompleteTutorial(basics);
    EXPECT_THAT(account.Log.Errors, ElementsAre(HasSubstr("No complete tutorial")));
    account.Restart();
    EXPECT_EQ(account.Document(), done);
    EXPECT_FALSE(account.Do().ExecuteImpactTutorial(Id("TutorialSlide.BasicsMove")));

    // An end that changes nothing still lets the sender have what was held back.
    account->CommandStorage().LockedSave = true;
    account.Do().ChangeName("Sent");
    account.Do().CompleteTutorial(basics);
    // Restart can bring back the name only if Send had the held command to give, so the last check
    // covers both steps.
    account.Send();
    account.Restart();
    EXPECT_EQ(account->State().PlayerState->Name.Get(), "Sent");
}

TEST_F(Session, MovingTimeLetsEachTimerRunOutSoonerOnce) {
    MetaAccount& account = Begin([](Design::StaticData& design) {
        design.CheatStatic.Settings->CheatImpact =
            Does("with ProductCategory.DailyPicks { this.NextDay = 1000; this.Wins = 5 }");
    });
    account->CommandsTech().ExecuteCheatImpact();
    account.Cheat().UseLimit(Id("Limit.TokenStock"), 1);
    std::int64_t nextDay = Counter("Counter.NextDay");
    // A due time and the time of the last refill both go down by 100, since an earlier value of
    // either brings the end nearer. The category's timer goes from 1000 to 900 and not to 800, so
    // it is moved once, and its Wins stays 5 because it is no timer.
    account.Cheat().MoveLeftTime(100);
    const StateData& state = account->State();
    const auto& category = state.ShopState->Categories.At(Id("ProductCategory.DailyPicks"));
    EXPECT_EQ(Counter("Counter.NextDay"), nextDay - 100);
    EXPECT_EQ(category.CounterOrZero(Id("Counter.NextDay")), 900);
    EXPECT_EQ(category.CounterOrZero(Id("Counter.Wins")), 5);
    EXPECT_EQ(state.CountersState->LimitCollection.At(Id("Limit.TokenStock")).LastRefillTimestamp.Get(),
              account.Now - 100);
}

TEST_F(Session, ThePlaytestCheatOpensEverything) {
    MetaAccount& account = Begin();
    EXPECT_TRUE(account.Cheat().Playtest()) << Failure();
    EXPECT_EQ(
        *account->Mechanics().GetTracker().TrackValues().at(AnalyticStaticParam::HeroesCount)().As<int>(),
        static_cast<int>(account->Static().HeroesStatic.HeroCollection.size()));
    EXPECT_TRUE(account->Mechanics().Check(account->Static().TutorialStatic.Settings->IsFtueCompleted));
    // Tracked values are functions that are called on demand. On an account with everything open,
    // each must give a value that has a type.
    for (const auto& [param, value] : account->Mechanics().GetTracker().TrackValues())
        EXPECT_TRUE(value().Type) << Engine::EnumText(param);
}

TEST_F(Session, TwoPlayersWhoInviteEachOtherBecomeFriends) {
    MetaAccount& ann = Begin();
    MetaAccount bo(nullptr, "bo");
    bo.Do().StartSession();
    // Plays the server's part by passing the remote commands of one side's answer to the other. An
    // empty answer makes value() throw, and the id check catches a command that is meant for
    // someone else.
    auto deliver = [](std::optional<EmulateServerFacade::Answer> answer, MetaAccount& to) {
        for (const auto& [playerId, command] : answer.value().RemoteCommands) {
            EXPECT_EQ(playerId, to->State().TechnicalState.Id);
            EXPECT_TRUE(
                to->Processor().Execute(command.RemoteCommandId, command.CommandName, command.CommandArgs));
        }
    };
    EXPECT_TRUE(ann.Do().SendInviteRequest("bo"));
    EXPECT_FALSE(ann.Do().SendInviteRequest("bo"));
    EXPECT_TRUE(bo.Do().SendInviteRequest("abc"));
    // Taken before Ann's invite is delivered, so that the two invites cross on the way. Bo must
    // then send a further answer, which is the third delivery.
    auto fromBo = bo.Send();
    deliver(ann.Send(), bo);
    deliver(fromBo, ann);
    deliver(bo.Send(), ann);
    EXPECT_EQ(Compact(ann->State().FriendsState),
              R"({"friend_collection":["bo"],"sent_invite_collection":[],"received_invite_collection":[]})");
    EXPECT_TRUE(bo->Mechanics().IsInviteSent("abc"));
    EXPECT_FALSE(bo->Mechanics().HasRequestInvite("abc"));

    EXPECT_FALSE(bo->Processor().Execute(9, "ReceiveInviteResponse", MakeArguments(std::string("x"), 1)));
    EXPECT_TRUE(bo->Processor().Execute(9, "AddCurrency", MakeArguments(1)))
        << "no remote command: nothing happens";
    ann.Do().SendRemoveFriend("bo");
    deliver(ann.Send(), bo);
    ann.Do().SendRemoveFriend("bo");
    // The first removal has already ended the friendship, so the second produces nothing to send
    // and the answer is empty.
    EXPECT_FALSE(ann.Send()) << "he is no friend any more";
    // Id 0 is lower than the 9 used above, so the command counts as an old one. The empty
    // collections below show that the invite was not taken in.
    bo->Processor().Execute(0, "ReceiveInviteRequest", MakeArguments(std::string("outdated")));
    EXPECT_EQ(Compact(bo->State().FriendsState),
              R"({"friend_collection":[],"sent_invite_collection":[],"received_invite_collection":[]})");
    EXPECT_EQ(bo.Disagreement(), "");
}
