// Whole matches on the packaged arena, shortened.
#include <filesystem>
#include <fstream>

#include <malloc.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fmt/ranges.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "app/match_run.h"
#include "app/program.h"
#include "engine/core/text_files.h"
#include "engine/json/json.h"
#include "engine/physics/physics_world.h"
#include "engine/random/random.h"
#include "engine/scenes/scene.h"
#include "network/transport/udp_host.h"
#include "tests/log_lines.h"
#include "tests/support/authoring.h"
#include "tests/support/meta_account.h"
#include "tests/udp_socket.h"

/// Of the address sanitizer, whose heap is its own.
extern "C" std::size_t __sanitizer_get_current_allocated_bytes() __attribute__((weak));

using namespace Quarvel;
using Engine::MainLoop;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::Gt;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

/// What the function gives in a copy of this process, which nothing else has touched.
std::string InNewProcess(const std::function<std::string()>& run) {
    // Named before the fork, so parent and child have the same path, though their process ids
    // differ from then on.
    std::filesystem::path file = std::filesystem::temp_directory_path() / fmt::format("run_{0}", getpid());
    // In the parent fork gives the id of the child, in the child it gives zero. The memory of the
    // two is separate afterwards, so the result has to travel through the file.
    if (pid_t child = fork()) {
        int status = 0;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0);
    } else {
        // The stream is a temporary: it is flushed and closed at the end of this statement, before
        // the process goes.
        std::ofstream(file) << run();
        // Leaves without destructors or exit handlers. The child is a copy of the whole test
        // program and must neither run further tests nor report on any.
        _exit(0);
    }
    std::string text = Engine::ReadText(file).value();
    std::filesystem::remove(file);
    return text;
}

// The symbol is weak, so its address is null unless the program is built with the sanitizer. In
// that case malloc's own statistics, used otherwise, would not see the heap.
std::size_t HeapBytes() {
    return __sanitizer_get_current_allocated_bytes ? __sanitizer_get_current_allocated_bytes()
                                                   : mallinfo2().uordblks;
}

/// Of all that a match could leave behind.
using Counts = std::map<std::string, std::size_t>;
// Takes a census that can be compared as a whole: two equal maps mean that nothing has been added
// or lost in between.
Counts Count(Engine::World& world) {
    auto entriesOf = [](const char* folder) {
        // The default iterator is the end of the folder. Listing the open files needs a descriptor
        // itself, which is in each count alike and so doesn't disturb a comparison.
        return std::distance(std::filesystem::directory_iterator(folder), {});
    };
    // The sphere reaches a thousand kilometres, so bodies that have fallen out of the level are
    // counted too.
    auto& physics = world.Entities.GetSingleton<Engine::PhysicsWorldSingleton>();
    return {{"entities", world.Entities.All().size()},
            {"bodies", physics->OverlapSphere(glm::vec3(0), 1e6f).size()},
            {"scenes", Engine::Scenes::Loaded().size()},
            {"files and sockets", entriesOf("/proc/self/fd")},
            {"threads", entriesOf("/proc/self/task")},
            {"waiting tasks", MainLoop().NextFrame().HasWaiters() + MainLoop().EndOfFrame().HasWaiters()}};
}

struct WholeMatch : testing::Test {
    static SettingsContainer Settings() {
        SettingsContainer settings = SettingsContainer::Load();
        // A finished match stays for a minute before it is cleared. The test of a new match beside
        // an old one relies on this.
        settings.MatchServer->LocalDelayFinishGameSeconds = 60;
        // The socket is a temporary which only lends its port number. It is gone at the end of the
        // statement, so it doesn't hold the port when the host binds it.
        settings.MatchShared->LocalPort = UdpSocket().Port;
        return settings;
    }

    // A frame lasts as long as one fixed step of the simulation. The loop is shared by the whole
    // process, so the destructor has to put the usual sixtieth of a second back.
    WholeMatch() { MainLoop().FrameLength = Shared.FixedTime; }
    ~WholeMatch() override {
        MainLoop().FrameLength = 1.0 / 60;
        // Undone from the last to the first. If a test changes one asset twice, each step back
        // finds what it expects; a vector that is merely destroyed promises no such order.
        while (!Undoings.empty())
            Undoings.pop_back();
    }

    /// Changes what an asset says, until the test ends.
    void Author(std::string_view path, std::string_view typeName, std::string_view fields) {
        Undoings.push_back(Tests::Author(path, typeName, fields));
    }
    // The doubled braces are fmt's way of writing a single one, so 9 gives {"_matchTime":9, and so
    // on.
    void SetMatchTime(int seconds) {
        Author("Presets/Levels/Time", "TimeLevelPreset",
               fmt::format(R"({{"_matchTime":{0},"_firstSpawnTime":3,"_battleFinishTimeout":1}})", seconds));
    }

    // The count goes down after each comparison. With 1 the first player compares 1 and stays
    // human, the second compares 0 and becomes a bot, like the rest.
    void Humans(int count) {
        for (StartPlayerData& player : Start.Players)
            player.IsBot = count-- <= 0;
    }
    // The number of guests is that of clients, one for each human. Each must have received the
    // result itself and have moved its hero more than 3 metres.
    void ExpectPlayed(const MatchRun& run, const ResultData& result, std::size_t guests) {
        EXPECT_EQ(result.Type, BattleResultType::Complete);
        EXPECT_EQ(result.PlayerResults.size(), 6u);
        EXPECT_EQ(run.Guests.size(), guests);
        for (auto& guest : run.Guests) {
            EXPECT_TRUE(guest->Result);
            EXPECT_GT(guest->Way(), 3) << "it obeys its player";
        }
    }
    // Fifty steps make a second of the game, and 1500 make half a minute.
    static void Steps(int count) {
        for (int i = 0; i < count; i++)
            MainLoop().Step(0.02);
    }

    std::vector<Engine::Subscription> Undoings;
    LogLines Log;
    // Shared refers into Own, so Own must be declared before it. A test that wants other settings
    // changes them through either one before it makes its run or host.
    SettingsContainer Own = Settings();
    SharedMatchSettings& Shared = *Own.MatchShared;
    MatchContent Content = MatchContent::Load();
    StartData Start = ReadStartData("");
};

} // namespace

TEST_F(WholeMatch, EveryRoadLeadsToAResult) {
    SetMatchTime(9);
    MatchRun run(Own, Content);
    // Both matches are played by the same run, so the second also shows that the first left it
    // usable. The local road has one human, the loopback has all six.
    for (MatchRoad road : {MatchRoad::local, MatchRoad::loopback}) {
        Humans(road == MatchRoad::local ? 1 : 6);
        ResultData result = RunUntilEnd(run.Play(Start, road), false);
        std::size_t humans = road == MatchRoad::local ? 1 : 6;
        ExpectPlayed(run, result, humans);
        // The results stand in the order of the players at the start, humans first, which lets one
        // index serve both lists.
        for (std::size_t i = 0; i < humans; i++)
            EXPECT_EQ(result.PlayerResults[i].LastUsedHeroId, Start.Players[i].Heroes[0].Id) << "as chosen";
    }
}

TEST_F(WholeMatch, ItsResultPaysAnAccountAndAdvancesQuests) {
    SetMatchTime(25);
    Humans(1);
    // The account has the id of the first player, the only human, so that the result of the match
    // contains an entry that belongs to it.
    Tests::MetaAccount account(nullptr, Start.Players[0].PlayerId);
    account.Do().StartSession();
    account.Cheat().GenerateAllQuests();
    // The account chooses the level, as its quests and rewards depend on a match that it has
    // offered.
    Start.LevelPresetId = account->Mechanics().GetMatchParamData().PresetId;
    MatchRun run(Own, Content);
    ResultData result = RunUntilEnd(run.Play(Start, MatchRoad::local), false);

    // An account that refuses the result gives no outcome, and value() then throws. The checks
    // after it need the rewards and the counters that were changed.
    MatchResult outcome = account.Apply(result).value();
    EXPECT_GT(outcome.GetRewardsSum(Tests::Id("Counter.Experience"), account->Static(), false), 0);
    EXPECT_THAT(outcome.CountersChanges,
                Contains(testing::Field(&CounterValueChange::CounterId, Tests::Id("Counter.Progress"))));
    EXPECT_THAT(account.Log.Exceptions, IsEmpty());
    EXPECT_EQ(account.Disagreement(), "");
}

// Three strangers come once all six players are connected, and then send noise in each update
// until the match ends. The players must finish as if nothing had happened.
TEST_F(WholeMatch, OverSocketsStrangersAreTurnedAwayAndDisturbNobody) {
    SetMatchTime(7);
    Own.MatchServer->MaxDisconnectTime = 1;
    Humans(6);
    MatchRun run(Own, Content);
    std::vector<int> connected, disconnected;
    auto comings = run.Host.Udp.OnConnectPlayer.Subscribe([&](int id) { connected.push_back(id); });
    auto goings = run.Host.Udp.OnDisconnectPlayer.Subscribe([&](int id) { disconnected.push_back(id); });
    // Ends the counting with the match. The players leave after it, and their partings would
    // otherwise be mixed with those of the strangers.
    auto end = run.Session.MatchFinished.Subscribe([&](const ResultData&) { comings = goings = nullptr; });

    SharedMatchSettings otherKey = Shared;
    otherKey.ConnectionKey = "another-match-key";
    // One has the wrong key, one has the right key but asks for a player who doesn't exist, and
    // one has the right key and talks nonsense.
    NetTransportClientConnection thief(otherKey), unknown(Shared), babbler(Shared);
    ClientTransportListener askingForNobody(unknown, "localhost", Shared.LocalPort);
    UdpSocket socket;
    bool haveCome = false;
    auto strangers = MainLoop().On(Engine::Phase::Update, [&] {
        // Waiting for six makes the first six ids those of the players, on which the checks at the
        // end are built.
        if (connected.size() < 6) return;
        // The exchange returns the old value and sets the flag, so the three connect only once
        // although this runs in each update.
        if (!std::exchange(haveCome, true)) {
            thief.Connect("localhost", Shared.LocalPort, [] {});
            askingForNobody.Connect(9);
            babbler.Connect("localhost", Shared.LocalPort, [] {});
        }
        // At least one byte long, because its first byte is changed below.
        std::vector<std::uint8_t> noise(Engine::Random::Range(1, 1000));
        for (std::uint8_t& byte : noise)
            byte = static_cast<std::uint8_t>(Engine::Random::Range(0, 256));
        // The same noise arrives in two ways: from a socket that has never connected, and through
        // the babbler's connection, which the host has accepted.
        socket.Send(noise, Shared.LocalPort);
        noise[0] %= 6; // as if it were one of the kinds
        babbler.SendData(noise, noise.size() % 2);
        // Fetches what has arrived for the strangers, from which they learn that they were turned
        // away.
        for (auto* stranger : {&thief, &unknown, &babbler})
            stranger->GetReserveEvents();
    });
    ResultData result = RunUntilEnd(run.Play(Start, MatchRoad::udp));

    ExpectPlayed(run, result, 6);
    EXPECT_EQ(thief.Reason(), DisconnectReason::Rejected);
    EXPECT_EQ(unknown.Reason(), DisconnectReason::ClosedByPeer);
    // Six players, the one who asks for nobody and the babbler make eight. A wrong key is refused
    // before it counts as a connection.
    EXPECT_EQ(connected.size(), 8u) << "the thief isn't even one";
    EXPECT_EQ(disconnected.size(), 1u);
    // The entry at 5 is the id of the last player to connect. A greater one came later and so
    // belongs to a stranger.
    EXPECT_THAT(disconnected, Each(Gt(connected.at(5)))) << "no player";
}

TEST_F(WholeMatch, WhoeverHoldsTheGemsWins) {
    // Far longer than the gems need, so a match that ends before 300 seconds was decided by them
    // and not by the clock.
    SetMatchTime(300);
    // Three gems start the timer, and it runs for four seconds.
    Author(
        "Presets/Levels/GemGrab", "GemGrabLevelPreset",
        R"({"GemSpawnPeriod": 3, "MinGemsToTimer": 3, "_timeToWinBurnout": {"Values": [{"Time": 0, "Value": 4}]}})");
    MatchRun run(Own, Content);
    Start = ReadStartData(Engine::Assets::Root() / "Matches" / "GemGrab.json");
    ResultData result = RunUntilEnd(run.Play(Start, MatchRoad::local), false);

    ExpectPlayed(run, result, 1);
    EXPECT_EQ(result.GameModeType, GameModeType::GemGrab);
    EXPECT_LT(result.MatchTime, 300) << "before the time is up";
    // They may have lost them again before the end.
    int taken = 0;
    // Adds up what the heroes of the winners have picked up, which doesn't shrink when gems are
    // dropped.
    for (const auto& player : result.PlayerResults) {
        if (player.Team != result.WinnerTeam) continue;
        for (const auto& hero : player.HeroResultData)
            taken += hero.GemsTaken;
    }
    EXPECT_GE(taken, 3);
}

TEST_F(WholeMatch, TheSameSeedGivesTheSameMatch) {
    SetMatchTime(25);
    std::vector<std::string> results;
    // The first two runs must agree and the third must differ. Without the third, a match that
    // ignored its seed would pass as well.
    for (int seed : {7, 7, 8}) {
        // Each match has a process of its own, so that nothing left by the one before, such as a
        // used random sequence, can change it.
        results.push_back(InNewProcess([&] {
            // Seeded before the run is made, so numbers drawn while it is set up come from the
            // same seed too.
            Engine::Random::Seed(seed);
            MatchRun run(Own, Content);
            return Engine::Json::Write(RunUntilEnd(run.Play(Start, MatchRoad::local), false));
        }));
    }
    // Two empty or broken results would also be equal, so the text must have the size of a real
    // one.
    EXPECT_GT(results[0].size(), 1000u);
    EXPECT_EQ(results[0], results[1]);
    EXPECT_NE(results[0], results[2]);
}

/// MATCHES says how many are played, three at least.
TEST_F(WholeMatch, NothingIsLeftOfAMatch) {
    SetMatchTime(4);
    const char* option = std::getenv("MATCHES");
    const int count = option ? std::atoi(option) : 6;
    // One run plays them all. Whatever a match fails to give back stays in this host and shows in
    // the next count.
    MatchRun run(Own, Content);
    Counts first;
    std::vector<std::size_t> memory;
    for (int match = 0; match < count; match++) {
        // The roads take turns: match 0 is local, 1 goes over the loopback, 2 over sockets, 3 is
        // local again.
        MatchRoad road = std::array{MatchRoad::local, MatchRoad::loopback, MatchRoad::udp}[match % 3];
        RunUntilEnd(run.Play(Start, road), road == MatchRoad::udp);
        // The lines collected by the log are taken out, so that they don't pile up and pass for
        // memory of the match.
        Log.Take();
        run.Host.World.DeliverStops();
        // A single step of an hour makes the remaining timers due, so they aren't counted as left
        // behind.
        MainLoop().Step(3600); // the timers that nobody waits for
        Counts now = Count(run.Host.World);
        // The measure is the state after the first match, not before it, since things loaded once
        // may stay.
        if (match == 0) first = now;
        EXPECT_EQ(now, first) << match;
        memory.push_back(HeapBytes());
    }
    // Entry 2 is the state after the first match over sockets. With six matches the last entry may
    // be at most two percent larger than the third.
    EXPECT_LT(memory.back(), memory.at(2) * 1.02) << "since there has been a match on every road";
    if (option) fmt::print("{0} bytes\n", fmt::join(memory, ", "));
}

TEST_F(WholeMatch, ANewMatchDoesNotWaitForTheOldOne) {
    SetMatchTime(4);
    // Uses a session and a host without a run around them, because the test starts matches on top
    // of each other and steps the loop itself.
    LocalSessionLogic session(*Own.MatchServer);
    MatchHost host(Own, Content, session);
    // Creations, results and failures all go into one list, so the checks see their order as well
    // as their number.
    std::vector<std::string> diary;
    auto created = session.MatchCreated.Subscribe([&] { diary.push_back("created"); });
    auto finished =
        session.MatchFinished.Subscribe([&](const ResultData& result) { diary.push_back(result.MatchId); });
    auto failed =
        session.MatchFailed.Subscribe([&](const std::exception& reason) { diary.push_back(reason.what()); });
    // Hands over the entries and empties the diary in one go, so each check sees only what has
    // happened since the last.
    auto take = [&] { return std::exchange(diary, {}); };
    // Works on a copy, so the id and level of one start don't carry over to the next.
    auto start = [&](std::string id, int level) {
        StartData data = Start;
        data.MatchId = std::move(id);
        data.LevelId = level;
        data.IsLocal = true;
        session.StartMatch(data, 0, true, Shared.GetDefaultInitData(), true);
    };

    start("nowhere", 1);
    Steps(3);
    EXPECT_THAT(take(), ElementsAre("there is no level 1"));

    // While the old one loads, while it is played, and in the minute after its end
    start("a", Start.LevelId);
    start("b", Start.LevelId);
    Steps(50);
    EXPECT_THAT(take(), ElementsAre("created"));
    // Now "b" is being played. Half a minute later only "c" has a result, so the match that was
    // replaced reports none.
    start("c", Start.LevelId);
    Steps(1500);
    EXPECT_THAT(take(), ElementsAre("created", "c"));
    // Here "c" has ended but still stands, since 30 seconds are less than the minute it is kept.
    start("d", Start.LevelId);
    Steps(50);
    EXPECT_THAT(take(), ElementsAre("created"));
    // A match ended by force gives no result, and its level has to be gone.
    session.ForceFinishMatch();
    Steps(1500);
    EXPECT_THAT(take(), IsEmpty());
    EXPECT_EQ(Engine::Scenes::Find("Arena"), nullptr);

    // Subscribed after the diary, which therefore still notes "e" before this one throws. The
    // error must reach the log and may not keep the level from being cleared.
    auto failing = session.MatchFinished.Subscribe(
        [](const ResultData&) { throw std::runtime_error("no place for a result"); });
    start("e", Start.LevelId);
    Steps(1500);
    EXPECT_THAT(take(), ElementsAre("created", "e"));
    EXPECT_THAT(Log.Texts, Contains(HasSubstr("no place for a result")));
    EXPECT_EQ(Engine::Scenes::Find("Arena"), nullptr) << "it is cleared all the same";
}
