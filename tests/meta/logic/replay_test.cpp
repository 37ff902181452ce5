// The life of a command: on the client, in the queue, and on the server.
#include "meta/commands/dispatcher.h"
#include "meta/logic/server_context.h"
#include "tests/log_lines.h"
#include "tests/meta/meta_test.h"
#include "tests/support/mutations.h"
#include "tests/support/simulated_player.h"

using namespace Quarvel;
using namespace Quarvel::Meta;
using namespace Tests;
using namespace testing;

namespace {

// Lets a test play the carrier between client and server: it queues changes through Account, takes
// the commands out with TakeBatch, alters them if it likes and gives them to a server. MetaTest
// compares the two sides in TearDown if Account is set, so they have to agree again by then.
struct Replay : MetaTest {
    /// Takes it out of the queue for good.
    std::vector<CommandData> TakeBatch() {
        CommandDataStorage& queue = (*Account)->CommandStorage();
        auto commands = queue.TryTakeCommandsForProcessing().value().Commands;
        // Confirms the batch although no server has seen it. A test must therefore pass the
        // commands to Execute itself before TearDown compares the sides.
        queue.ProcessedCommandsAreValid();
        return Engine::Json::Read<std::vector<CommandData>>(Compact(commands));
    }
    std::string Stored() { return Account->Backend.LoadText("state_Release"); }
};

} // namespace

// A repeated name succeeds but changes nothing, so three calls give two commands. Ids go on from
// the document's 7: Ann gets 8, Bo gets 9, and the second Ann uses up none.
TEST_F(Replay, OnlyACommandThatChangesSomethingGetsAnIdAndAHash) {
    MetaAccount& account = Account.emplace();
    account.Replace(R"({"player_state":{},"last_command_id":7})");
    for (std::string name : {"Ann", "Ann", "Bo"})
        EXPECT_TRUE(account.Do().ChangeName(name));
    auto batch = TakeBatch();
    ASSERT_EQ(batch.size(), 2u);
    // The whole text is fixed, with key order, hash and time. A change to how a state is hashed or
    // a command is written shows here.
    EXPECT_EQ(Compact(batch[0]),
              R"({"CommandId":8,"NameCommand":"ChangeName","StateHash":)"
              R"("s5r424F1Sg0FfmYPNIdKRRVAYKa5nkuyksUwwxwPxR4=","Args":["Ann"],"Time":1700000123})");
    EXPECT_EQ(batch[1].CommandId, 9);
    EXPECT_TRUE(account.Server.Execute(batch).Result.Valid);
}

TEST_F(Replay, AFirstSessionOnAnEmptyDocumentAndTheSameBatchAgain) {
    MetaAccount& account = Account.emplace();
    account.Replace("{}");
    account.Do().StartSession();
    EXPECT_TRUE(account.Do().BuyProduct(Id("ProductCategory.DailyPicks"), Id("Product.DailyGift")));
    EXPECT_TRUE(account->ApplyLocalMatchResult(account.NextResult(true)));
    EXPECT_TRUE(account.Do().MoveElement(Id("ShipRoom.Shop"), Id("ShipItem.Lantern"), {0, 0}));
    account.Cheat().AddCurrency(Id("Currency.WispCards"), 25);

    auto batch = TakeBatch();
    ServerValidateResult result = account.Server.Execute(batch).Result;
    ASSERT_TRUE(result.Valid) << result.ToString();
    // A document of {} lacks its inner states, so the server has to create them empty; indexes 0
    // and 13 are two of these changes.
    EXPECT_EQ(result.Changes[0].ToString(), "[cheat_state]:[value]:[set]:[{}]");
    EXPECT_EQ(result.Changes[13].ToString(), "[tutorial_state]:[value]:[set]:[{}]");
    EXPECT_THAT(ToStrings(result.Changes), Contains(EndsWith(R"(, {"amount":25}])")));
    EXPECT_EQ(result.Changes.back().ToString(), "[last_command_id]:[value]:[set]:[5]");

    // The stored document has reached id 5, so the same commands count as done: the batch is valid
    // again but brings a single change instead of being replayed.
    result = account.Server.Execute(batch).Result;
    EXPECT_TRUE(result.Valid);
    EXPECT_EQ(result.Changes.size(), 1u);
}

TEST_F(Replay, ABatchThatFailsStoresNothingAndCanBeSentAgain) {
    MetaAccount& account = Begin();
    // Sends the StartSession of Begin, which has id 1. The batch below then holds ids 2 and 3, and
    // the damage goes to its second command.
    account.Send();
    account.Do().ChangeName("Ann");
    account.Do().ClaimNextReward(Id("Road.Profile"), false);
    const auto good = TakeBatch();
    std::string before = Stored(), claim = "1:ClaimNextReward(" + std::to_string(Id("Road.Profile"));

    struct Damage {
        std::function<void(CommandData&)> Do;
        std::string Message;
    };
    // A wrong id alone leaves the hash matching and is reported as such. With both wrong, the hash
    // message wins, so the hash is compared first. A bool written as a string and a missing
    // argument end as a logic exception instead.
    for (const Damage& damage :
         std::vector<Damage>{{[](auto& c) { c.CommandId++; }, "Command ID is 4 instead of 3"},
                             {[](auto& c) { c.CommandId++, c.StateHash.back()++; }, "Hashes mismatch"},
                             {[](auto& c) { c.StateHash.clear(); }, "Hashes mismatch"},
                             {[](auto& c) { c.Args[1] = {"\"true\""}; }, "Logic exception : \n"},
                             {[](auto& c) { c.Args.pop_back(); }, "Logic exception : \n"}}) {
        // A fresh copy, or the damage of one row would still be there in the next.
        auto batch = good;
        damage.Do(batch[1]);
        ServerValidateResult result = account.Server.Execute(batch).Result;
        ASSERT_FALSE(result.Valid);
        EXPECT_THAT(result.Error->Message, StartsWith(damage.Message));
        EXPECT_THAT(result.Error->IndexCommand, StartsWith(claim));
        EXPECT_EQ(result.Changes.size(), 2u) << "those of the first command";
        // The first command went through, yet its changes are not stored, because a batch is saved
        // whole or not at all.
        EXPECT_EQ(Stored(), before);
    }
    auto batch = good;
    // A surplus byte after the full hash is tolerated, unlike the altered last byte and the empty
    // hash above.
    batch[1].StateHash.push_back(1);
    EXPECT_TRUE(account.Server.Execute(batch).Result.Valid);
}

TEST_F(Replay, AfterARejectionTheClientShowsAndKeepsTheServersState) {
    MetaAccount& account = Begin();
    account.Do().ChangeName("Ann");
    account.Send();
    std::string shown, agreed = account.Document();
    auto watching =
        account->State().PlayerState->Name.Shown().Subscribe([&](const auto& name) { shown = *name; });

    account.Do().ChangeName("Bo");
    // Leads to a hash mismatch on the server. Bo is in the same batch and is lost with it, so the
    // observer ends at Ann again.
    account->CommandsTech().ChangeError();
    EXPECT_EQ(account.Send()->Result.Error->Message, "Hashes mismatch");
    EXPECT_EQ(shown, "Ann");
    EXPECT_EQ(account.Document(), agreed);

    // Succeeds on the client and throws on the server. Its index in the error is 0 because the
    // commands refused before it are gone from the queue; it is not kept for another try either.
    EXPECT_TRUE(account->CommandsTech().LogicError(true));
    ErrorValidation error = *account.Send()->Result.Error;
    EXPECT_THAT(Compact(error), StartsWith(R"({"Message":"Logic exception : \ntest server error)"));
    EXPECT_EQ(error.IndexCommand, "0:LogicError(True)");
    EXPECT_EQ(error.Description.size(), 1u);
    EXPECT_FALSE(account.Send());
    account.Do().ChangeName("Cy");
}

TEST_F(Replay, AFailedCommandLeavesNoTrace) {
    // The purchase rule writes 5 to temp.Wins and the cheat stores temp.Wins + 1. If the failed
    // purchase left its temporary value behind, the cheat would give 6 and not 1.
    MetaAccount& account = Begin([](Design::StaticData& design) {
        design.ShopStatic.Categories.at(Id("ProductCategory.Boxes")).OnProductBought = Does("temp.Wins = 5");
        design.CheatStatic.Settings->CheatImpact = Does("Wins = temp.Wins + 1");
    });
    SetAmount("Currency.Crystals", 0);
    Events();
    std::string before = account.Document();
    int heard = 0;
    const auto& coins = account->State().CurrenciesState->CurrencyCollection.At(Id("Currency.Coins"));
    // Both observers raise one count, so 0 shows that neither a change of coins nor ApplyCommand
    // was announced.
    auto watching = coins.Amount.Shown().SubscribeToChanges([&](int) { heard++; });
    auto applying = account->ApplyCommand.Subscribe([&] { heard++; });

    EXPECT_FALSE(account.Do().BuyProduct(Id("ProductCategory.Boxes"), Id("Product.GrandBox")));
    EXPECT_EQ(Failure(), "Not enough currency to withdraw");
    EXPECT_EQ(account.Document(), before);
    EXPECT_EQ(heard, 0);
    EXPECT_THAT(Events(), IsEmpty());
    account->CommandsTech().ExecuteCheatImpact();
    EXPECT_EQ(Counter("Counter.Wins"), 1);
}

TEST_F(Replay, AnObserverMayIssueTheNextCommand) {
    MetaAccount& account = Begin();
    const StateData& state = account->State();
    // Ann sets off Bo from within the observer, and Bo sets it off once more. That second Bo
    // changes nothing, so the chain ends and takes no id: StartSession has 1, Ann 2, Bo 3.
    auto watching = state.PlayerState->Name.Shown().SubscribeToChanges(
        [&](const auto&) { account.Do().ChangeName("Bo"); });
    account.Do().ChangeName("Ann");
    EXPECT_EQ(state.TechnicalState.SearchName.Shown().Get(), "bo");
    EXPECT_EQ(state.LastCommandId, 3);
}

TEST_F(Replay, ArgumentsAreReadLenientlyOnlyWhereTheyAreNumbers) {
    MetaAccount& account = Begin();
    auto run = [&](std::string_view name, std::string_view args) {
        return account->Processor().Run(name, Engine::Json::Read<Arguments>(args));
    };
    // Halves go to the even neighbour: 7.5 becomes 8 and 2.5 becomes 2. Null counts as 0 and true
    // as 1, text may hold a number after a space, and a surplus argument is ignored.
    for (auto [args, hero] :
         {std::pair{"[7.5]", 8}, {"[2.5, 1]", 2}, {"[null]", 0}, {"[\" 12\"]", 12}, {"[true]", 1}}) {
        EXPECT_TRUE(run("SetLastPlayedHero", args));
        EXPECT_EQ(Counter("Counter.LastPlayedHero"), hero);
    }
    std::string room = std::to_string(Id("ShipRoom.Shop"));
    // 4294967296 is one past the unsigned 32-bit range and must be refused, not wrapped to 0. Text
    // is stricter than numbers: ChangeName does not turn a 5 into a name.
    for (const auto& [name, args] :
         std::vector<std::pair<std::string, std::string>>{{"SetLastPlayedHero", "[4294967296]"},
                                                          {"SetLastPlayedHero", "[\"x\"]"},
                                                          {"SetLastPlayedHero", "[[1]]"},
                                                          {"ChangeName", "[5]"},
                                                          {"SendInviteResponse", "[\"x\", null]"},
                                                          {"MoveElement", "[" + room + ", 5, {\"x\": 3}]"}})
        EXPECT_FALSE(run(name, args)) << name << args;
    EXPECT_TRUE(run("startSession", "[]")) << "an unknown name does nothing";
    EXPECT_FALSE(FindCommand("BuyRealProduct"));
}

TEST_F(Replay, ABackendCanRefuseCheats) {
    MetaAccount& account = Begin();
    account.Cheat().UseLimit(Id("Limit.TokenStock"), 1);
    auto batch = account->CommandStorage().TryTakeCommandsForProcessing();
    // A second server on the same design, which alone has cheats switched off. It is given the
    // stored document directly, so the account's own server takes no part.
    ServerContext server(account->Static(), account.ServerLog);
    server.IsDisableDebug = true;
    EXPECT_THAT(server.Execute(*account.Backend.LoadData<std::string>("state_Release"), batch->Commands)
                    .Error->Message,
                HasSubstr("Execute cheat command id = UseLimit"));
    // The batch was taken and its outcome never reported to the queue, so the client starts afresh
    // before TearDown compares.
    account.Restart();
}

TEST_F(Replay, AResultThatWaitsIsAppliedByTheNextSessionAndOnlyOnce) {
    MetaAccount& account = Begin();
    account.Send();
    ResultData result = account.NextResult(true);
    account.Backend.SaveData(result, "last_result_Release");
    account.Storage.SaveData(Compact(result), "last_result_Release");
    // The first start brings the count to 1. The second would make it 2 if a waiting copy, on the
    // backend or in the client's storage, were applied again.
    for (int start = 0; start < 2; start++) {
        account.Restart();
        account.Do().StartSession();
        EXPECT_EQ(Counter("Counter.Matches"), 1);
    }
    EXPECT_EQ(account.Storage.LoadText("last_result_Release"), "");
}

TEST_F(Replay, PracticeInTheSameBatchNeitherHidesAResultNorLeavesItToCountAgain) {
    for (bool isFirst : {false, true}) {
        MetaAccount& account = Begin();
        account.Send();
        const ResultData result = account.NextResult(true), practice = account.NextResult(false);
        account.Backend.SaveData(result, "last_result_Release");
        if (isFirst) account->ApplyLocalMatchResult(practice);
        account->ApplyNetworkMatchResult(result, true);
        if (!isFirst) account->ApplyLocalMatchResult(practice);
        // Asked inside the loop because Begin replaces the account on the next turn, and TearDown
        // would see the last one alone.
        EXPECT_EQ(account.Disagreement(), "");
        EXPECT_EQ(account.Backend.LoadText("last_result_Release"), "");
    }
}

TEST_F(Replay, AResultThatPracticeFollowsCountsOnceWhenTheProgramEndsBeforeEitherIsSent) {
    MetaAccount& account = Begin();
    const ResultData result = account.NextResult(true);
    account.Apply(result);
    account->ApplyLocalMatchResult(account.NextResult(false));
    const auto matches = Counter("Counter.Matches");
    account.Storage.SaveData(Compact(result), "last_result_Release"); // the sign-in's
    // Neither match has been sent at this point. The restarted client meets the first one again in
    // last_result_Release and must not add it twice.
    account.Restart();
    account.Do().StartSession();
    EXPECT_EQ(Counter("Counter.Matches"), matches);
    EXPECT_EQ(account.Disagreement(), "");
}

TEST_F(Replay, ALocalResultThatFailsDoesNotWait) {
    MetaAccount& account = Begin();
    EXPECT_FALSE(account->ApplyLocalMatchResult({.LevelPresetId = -1}));
    EXPECT_EQ(account->State().LastMatchResult().Get(), nullptr);
}

TEST_F(Replay, WithoutADocumentTheClientMakesAnAccount) {
    LogLines lines;
    // A local account and not the fixture's, so TearDown has nothing to compare.
    MetaAccount account;
    account.Storage.Texts.clear();
    account.Restart();
    EXPECT_THAT(account->State().TechnicalState.Id,
                MatchesRegex("LocalId-[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}"));
    EXPECT_THAT(lines.Texts, Contains(HasSubstr("_state.RawState == null")));

    // Changes are no longer saved from here on: the rename is gone after the restart and a name
    // beginning with Player is back.
    account->Dispose();
    account.Do().ChangeName("Unsaved");
    account.Restart();
    EXPECT_THAT(*account->State().PlayerState->Name.Get(), StartsWith("Player"));
}

TEST_F(Replay, AnotherPlayersDocumentCanBeRead) {
    MetaAccount& account = Begin();
    // Builds the default document afresh at each call, so equal names from two calls show that the
    // name does not change from one look to the next.
    auto lookUp = [&] {
        return account->GetOtherState(EmulateServerFacade::CreateDefaultData(account->Static(), "friend"));
    };
    std::string name = lookUp().State.PlayerState->Name.Get().value();
    OtherState other = lookUp();
    EXPECT_EQ(other.State.PlayerState->Name.Get(), name) << "he is known by it";
    int kestrel = Id("Hero.Kestrel");
    EXPECT_EQ(other.State.TechnicalState.Id, "friend");
    EXPECT_EQ(other.Mechanics.GetValue({EntityType::Hero, kestrel}, Id("Counter.Skin")),
              Id("CosmeticsItem.KestrelSkinClassic"));
    EXPECT_EQ(other.Mechanics.GetAvatar(), account->Mechanics().GetAvatar());
    EXPECT_THROW(account->GetOtherState("[]"), Engine::Json::Error);
}

TEST_F(Replay, DamagedBatchesAndDocumentsAreRefusedWhole) {
    MetaAccount& account = Begin();
    SimulatedPlayer player(account, 1);
    player.LiveOneDay();
    std::string document = account.Document(), before = Stored();
    account.Do().StartSession();
    account.Do().MoveElement(Id("ShipRoom.Shop"), Id("ShipItem.Lantern"), {1, 2});
    account->ApplyLocalMatchResult(player.PlayMatch());
    player.Collect();
    player.Spend();
    const auto good = TakeBatch();

    Engine::Random::Generator random(1);
    ServerContext server(account->Static(), account.ServerLog);
    int refused = 0, unread = 0;
    // Odd turns damage the document and even turns the commands, 200 of each. Damage that cannot
    // even be read is counted apart; an exception of another kind fails the test.
    for (int i = 0; i < 400; i++) {
        try {
            if (i % 2) {
                refused += !server.Execute(Mutated(document, random), good).Valid;
            } else if (!account.Server
                            .Execute(
                                Engine::Json::Read<std::vector<CommandData>>(Mutated(Compact(good), random)))
                            .Result.Valid) {
                refused++;
                ASSERT_EQ(Stored(), before);
            }
        } catch (const Engine::Json::Error&) {
            unread++;
        }
        // Some damage may leave the batch valid, and it is then stored. The old document is put
        // back so that the next turn starts from the same state.
        account.Backend.SaveText(before, "state_Release");
    }
    EXPECT_GT(refused, 20);
    EXPECT_GT(unread, 20);
    EXPECT_TRUE(account.Server.Execute(good).Result.Valid);
}

TEST_F(Replay, APlayerLivesIntoTheNextSeason) {
    MetaAccount& account = Account.emplace();
    SimulatedPlayer player(account, 2);
    while (player.Days < 31)
        player.LiveOneDay();
    EXPECT_EQ(player.FirstDisagreement, "");
    EXPECT_THAT(account.Log.Errors, IsEmpty());
    EXPECT_THAT(account.Log.Lines, IsEmpty());
    EXPECT_THAT(account.Log.Exceptions, IsEmpty());
    // These figures depend on the design data as much as on the code, so rebalancing can break
    // them while the logic is unchanged.
    EXPECT_EQ(Counter("Counter.Season"), 2);
    EXPECT_EQ(player.DayOfFirstUpgrade, 1);
    EXPECT_LE(player.MatchesBeforeHero.at(3), 10);
    EXPECT_GE(player.OwnedHeroes().size(), 8u);
    EXPECT_GT(player.DayOfSeasonFinished, 0);
    EXPECT_EQ(player.DaysWithoutReward, 0);
}

TEST_F(Replay, TheServerAgreesWithWhateverAPlayerTries) {
    MetaAccount& account = Begin();
    SimulatedPlayer player(account, 3);
    for (int step = 0; step < 2000; step++) {
        player.DoAnything();
        // Checked after each step, so a failure stops at the step that caused it.
        ASSERT_FALSE(player.HasNegativeBalance());
    }
    EXPECT_EQ(player.FirstDisagreement, "");
    EXPECT_EQ(account.Rejections, 0);
    account.Restart(); // in case he is in a tutorial
}
