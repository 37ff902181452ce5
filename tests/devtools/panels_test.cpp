/*
 * Drives the developer panels as a user would and checks the logic behind them. Text becomes a
 * checked argument, and an operation list becomes rows that can be clicked and searched. Tests
 * with a scene build it from a template, inject the services and only then fill or connect the
 * panel, letting frames pass before they look at it. The others call the cheat lines, the log
 * pager and the traffic counters directly.
 */
#include <gmock/gmock.h>

#include "devtools/cheats/cheat_tabs.h"
#include "devtools/cheats/debug_player_panel.h"
#include "devtools/cheats/experiments.h"
#include "devtools/controls/combo_box.h"
#include "devtools/controls/own_services.h"
#include "devtools/overlay/exception_catcher.h"
#include "devtools/overlay/network_statistics.h"
#include "engine/scenes/assets.h"
#include "network/match/client_transport_listener.h"
#include "network/match/match_connection_mechanic.h"
#include "network/replay/replay_service.h"
#include "tests/log_lines.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Quarvel;
using testing::ElementsAre, testing::FieldsAre, testing::StartsWith;

namespace {

// No name stands for 0, so an untouched value can be told from a real choice.
enum class Suit { Hearts = 1, Spades, Clubs };
ENUM_NAMES(Suit, Clubs, Hearts, Spades);

TEST(Operations, OnlyAWholeTextThatFitsItsTypeIsAnArgument) {
    // An empty expected value means that the conversion throws. Some numbers sit just outside
    // their types: 2147483648 is one more than the largest 32-bit int but fits 64 bits, and 256 is
    // one more than a std::uint8_t holds.
    const std::tuple<const Type*, std::string, OperationArgument> cases[] = {
        {&TypeOf<int>, "-12", "-12"},
        {&TypeOf<int>, "12x", {}},
        {&TypeOf<int>, "", {}},
        {&TypeOf<int>, "2147483648", {}},
        {&TypeOf<std::int64_t>, "2147483648", "2147483648"},
        {&TypeOf<std::uint8_t>, "256", {}},
        {&TypeOf<std::uint8_t>, "-1", {}},
        {&TypeOf<float>, "0.5", "0.5"},
        {&TypeOf<bool>, "TRUE", "true"},
        {&TypeOf<bool>, "1", {}},
        {&TypeOf<std::string>, "", "\"\""},
        {&TypeOf<std::string>, "a\"b", R"("a\"b")"}};
    for (const auto& [type, text, expected] : cases) {
        if (expected)
            EXPECT_EQ(ConvertArgument(text, *type), expected);
        else
            EXPECT_ANY_THROW(ConvertArgument(text, *type)) << text;
    }
}

TEST(ReflectionPanel, LinesFollowFromTheirFunctions) {
    DependencyManager services;
    Tests::Player player;
    std::vector<std::string> calls;
    OperationList lines;
    lines.Add("deal",
              {{"suit"},
               {"where"},
               {"hand",
                [] {
                    return PickList{{"west", 7}, {"East", 9}};
                }}},
              [&](Suit suit, glm::vec3 where, int hand) {
                  calls.push_back(fmt::format("{0} {1} {2}", static_cast<int>(suit), where.x, hand));
              });
    lines.Add("Fold", [] { throw std::runtime_error("too late"); });
    lines.Add("Fold", [&] { calls.push_back("the second of its name"); });
    lines.Add("Bet", {{"chips", [] { return PickList(); }}},
              [&](int chips) { calls.push_back(std::to_string(chips)); });
    SceneObject& root = player.Make(R"({"Canvas": {}, "Children": [{"Template": "Debug/Parts/Panel"}]})");
    InjectWithOwnServices(services, root);
    root.FindInTree<UniversalReflectionPanel>()->Init(lines, [&] { calls.push_back("done"); });
    player.Frames(2);
    // Operations and picks are sorted without regard to case, which puts East before west. The
    // vector shows no text, and of the two operations named Fold only one appears, the first, as
    // its error proves below.
    EXPECT_THAT(player.Texts("List"),
                ElementsAre("Bet", "chips", "deal", "suit", "Hearts", "hand", "East", "Fold"));

    player.Click("Bet/Send");
    player.Click("deal/Send"); // an enum that nobody has touched is 0, whatever it shows
    player.Click("deal/suit/Key");
    player.Click("deal/suit/Option[2]");
    player.Click("deal/Send");
    player.ExpectError("too late");
    player.Click("Fold/Send");
    // Bet has nothing to pick from and sends 0. Option[2] gives 3, since the options follow the
    // values 1, 2, 3 and not the alphabet. Fold leaves no "done", because it threw.
    EXPECT_THAT(calls, ElementsAre("0", "done", "0 0 9", "done", "3 0 9", "done"));

    player.Click("Search/Input");
    // The search ignores case and looks into the picks too: of all the texts only East, a pick of
    // deal, contains these letters.
    player.Type("EAS");
    EXPECT_TRUE(player.TryFind("deal") && !player.TryFind("Bet") && !player.TryFind("Fold"));
    for (int letter = 0; letter < 3; letter++)
        player.Hit(KeyCode::Backspace);
    EXPECT_TRUE(player.TryFind("Bet"));
}

TEST(ComboBox, ALongListOpensAtWhatIsChosen) {
    DependencyManager services;
    Tests::Player player;
    SceneObject& root = player.Make(R"({"Canvas": {}, "Children": [{"Template": "Gui/Dev/ComboBox"}]})");
    InjectWithOwnServices(services, root);
    PickList items;
    for (int id = 0; id < 41; id++)
        items.emplace_back(fmt::format("n{0}", id), id);
    root.FindInTree<ComboBox>()->SetItems(items, 30, [](int) {});
    player.Frames();
    player.Click("ComboBox/Key");
    player.Frames(2);
    // 1 is the top and 0 the bottom. Row 30 of 41 has 30 of the 40 steps above it, so 1 - 30 / 40
    // = 0.25.
    EXPECT_NEAR(player.Find<Ui::ScrollView>("View").NormalizedPosition().y, 0.25, 0.001);
    EXPECT_TRUE(player.Sees("Option[30]") && !player.Sees("Option[0]"));
}

TEST(CoreCheats, WithoutAMatchEachLineFails) {
    Tests::Player player;
    for (const Operation& line : CoreCheats().Sorted())
        EXPECT_THROW(line.Call({{}}), std::runtime_error) << line.Name;
}

TEST(DebugPlayerPanel, OnlyKnownDirectionsTurnAPlayer) {
    const SharedMatchSettings settings;
    SyncFactory factory(settings);
    auto handler = factory.CreatePresentation(1, true, 0.2f, {});
    const std::vector<Operation> lines = PlayerCommands(handler->Input()).Sorted();
    // The lookup expects the name to be in the list, so a command renamed in PlayerCommands has to
    // be renamed here too.
    auto call = [&](const char* name) { std::ranges::find(lines, name, &Operation::Name)->Call({"7"}); };
    EXPECT_NO_THROW(call("SetMove"));
    EXPECT_THROW(call("SetRotate"), std::out_of_range);
}

TEST(DebugPlayerPanel, ShowsItsLinesOnceItIsConnected) {
    // The settings, factory, line and listener are declared before the player, so they are
    // destroyed after the scene whose panel was connected to them.
    const SharedMatchSettings settings;
    SyncFactory factory(settings);
    ReplayTransportConnection line;
    ClientTransportListener listener(line, "", 0);
    DependencyManager services;
    Tests::Player player;
    SceneObject& root = player.Make(R"({"Canvas": {}, "Children": [{"Template": "Debug/Parts/Player"}]})");
    InjectWithOwnServices(services, root);
    player.Frames();
    EXPECT_FALSE(player.TryFind("Player/Frame"));
    root.FindInTree<DebugPlayerPanel>()->OnConnect({factory, listener, {}, 1}, {});
    player.Frames(2);
    player.Click("SetMove/Send");
    EXPECT_TRUE(player.Sees("Disconnect"));
}

TEST(Experiments, BothWaysOfLookingAgree) {
    LogLines log;
    SceneObject object;
    CompareLookRotations(object);
    // Has to stop the test on failure, since the lines below index into the texts.
    ASSERT_EQ(log.Texts.size(), 14u);
    EXPECT_EQ(log.Texts[0], "My (5.00, 7.00, 2.00);(335.44, 10.12, 0.00)");
    EXPECT_THAT(log.Texts[1], StartsWith("LookAt (5.00, 7.00, 2.00);(335.44, 10.12,"));
    EXPECT_EQ(object.LocalPosition, glm::vec3(0));
}

TEST(ExceptionCatcher, KeepsErrorsAndPagesRoundThem) {
    ExceptionCatcher catcher;
    for (auto [kind, text] : {std::pair(Log::Kind::Error, "a"),
                              {Log::Kind::Warning, "w"},
                              {Log::Kind::Assert, "s"},
                              {Log::Kind::Exception, "b"},
                              {Log::Kind::Error, "c"}})
        catcher.CatchLog({kind, text, "here"});
    // Three of the five messages were kept. The first stays current while others arrive, so one
    // step back wraps from 0 to 2. Clearing the last one wraps to index 0, and with two left, two
    // steps forward come back to it.
    catcher.PreviousMessage();
    EXPECT_THAT(catcher.Current(), FieldsAre(2, 3, "c\nStackTrace:\nhere"));
    catcher.ClearCurrentMessage();
    EXPECT_THAT(catcher.Current(), FieldsAre(0, 2, StartsWith("a")));
    catcher.NextMessage();
    catcher.NextMessage();
    EXPECT_EQ(catcher.Current().Index, 0);
    catcher.ClearAllMessages();
    // With no messages left, paging and clearing change nothing, and Current gives a placeholder
    // with index 0 and count 0.
    catcher.PreviousMessage();
    catcher.ClearCurrentMessage();
    EXPECT_THAT(catcher.Current(), FieldsAre(0, 0, "ERROR"));
}

TEST(NetworkStatistics, CountsTrafficAndWhatWaitsToBePlayed) {
    struct Listener : IEventMatchListener {
        ITransportClientConnection& TransportConnection() const override { return Line; }
        mutable ReplayTransportConnection Line;
    } match;
    NetworkStatistics statistics;
    statistics.SetMatchListener(&match);
    const std::vector<std::uint8_t> packet(10);
    match.Line.OnInDataReceived(packet);
    match.Line.OnInDataReceived(packet);
    statistics.EndFrame();
    match.Line.SendData(packet, false);
    statistics.EndFrame();
    EXPECT_THAT(statistics.In, FieldsAre(20, 20, 0)) << "a quiet frame leaves the last figure";
    EXPECT_THAT(statistics.Out, FieldsAre(10, 10, 0));

    for (int time : {60, 20, 40})
        match.OnReadPackage(time);
    match.OnPlayData(40);
    EXPECT_EQ(statistics.CurrentPackages, 2);
    // Setting a listener, even the same one, drops the packages still waiting, as the count after
    // the next play shows.
    statistics.SetMatchListener(&match);
    match.OnPlayData(0);
    EXPECT_EQ(statistics.CurrentPackages, 0);
    // Packets on the old line no longer count, but the total so far is kept.
    statistics.SetMatchListener(nullptr);
    match.Line.OnInDataReceived(packet);
    EXPECT_EQ(statistics.In.Total, 20);
}

} // namespace
