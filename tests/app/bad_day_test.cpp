// What goes wrong around the game gives a working game or one clear message, and costs no progress.
#include <fstream>

#include "devtools/emulation/emulate_connection_system.h"
#include "engine/input/simulated_input.h"
#include "engine/preferences/preferences.h"
#include "engine/time/frame_loop.h"
#include "network/backend/protocol/match_messages.h"
#include "network/match/server_transport_logic.h"
#include "network/match/start_data_creator.h"
#include "network/transport/net_transport_connection.h"
#include "tests/app/lobby/in_lobby.h"
#include "tests/udp_socket.h"

using namespace Engine;
using namespace Quarvel;

namespace {

class BadDay : public InLobby {
protected:
    // The amount by which the tests recognize the progress after a restart.
    BadDay() { SetAmount("Currency.Coins", 4711); }

    /// Tells the client of a match on a server there.
    StartData SendToMatch(int port) {
        // The match is returned so that a test can build a server or a result with the same ids.
        StartData match = StartDataCreator().CreateData(*Get<SettingsContainer>().Meta, Account());
        // A match marked as local wouldn't lead the client to the port given here.
        match.IsLocal = false;
        const std::string json = Json::Write(match);
        auto& backend = Get<EmulateConnectionSystem>();
        backend.SendEvent(Protocol::PotentialMatchCreatedEvent{{json}});
        backend.SendEvent(Protocol::MatchReadyEvent{{"", json, "127.0.0.1", port}});
        return match;
    }
};

TEST_F(BadDay, DamagedFilesCostNoProgress) {
    // One kind of file is damaged in each round, so the other has to bring the progress back.
    for (std::string ending : {".kept", ".copy"}) {
        Quit();
        int number = 0;
        for (const auto& file : std::filesystem::recursive_directory_iterator(Folder)) {
            if (file.path().extension() != ending) continue;
            // The two kinds of damage alternate: the first file is overwritten with garbage, the
            // second cut in half, and so on.
            if (number++ % 2)
                resize_file(file, file.file_size() / 2);
            else
                std::ofstream(file.path()) << "\x01\xff{[garbage";
        }
        // Without enough files the test would pass with hardly anything damaged.
        ASSERT_GT(number, 10);
        Restart();
        EXPECT_EQ(Amount("Currency.Coins"), 4711);

        // A second blow to the same key would be one too many.
        Quit();
        std::filesystem::remove_all(Folder);
        Restart();
        // The folder was emptied, so the amount must be set again before the other kind of file is
        // damaged.
        SetAmount("Currency.Coins", 4711);
    }
}

TEST_F(BadDay, EachRecordThatIsLostWithItsCopyLeavesTheProgress) {
    // Gathered before the loop, since each restart may write files into the folder that is being
    // read.
    std::set<std::filesystem::path> records;
    for (const auto& file : std::filesystem::recursive_directory_iterator(Folder))
        if (file.path().extension() == ".kept") records.insert(file.path());
    ASSERT_GT(records.size(), 10u);
    // The same id afterwards shows that the account was kept and not begun anew.
    const std::string id = Account().State().TechnicalState.Id;
    // Taken by value, because replace_extension below changes the path itself.
    for (std::filesystem::path record : records) {
        SCOPED_TRACE(record);
        Quit();
        if (!exists(record)) continue; // it is written only at times
        std::ofstream(record) << "\x01\xff{[garbage";
        // With the copy cut short as well, neither of the two can stand in for the other.
        resize_file(record.replace_extension(".copy"), 20);
        Restart();
        EXPECT_EQ(Account().State().TechnicalState.Id, id);
        EXPECT_EQ(Amount("Currency.Coins"), 4711);
        // The loss may well be reported; what is said about it doesn't matter here.
        TakeErrors();
    }
}

TEST_F(BadDay, AnAccountThatCantBeReadIsMournedBeforeTheNextBegins) {
    const std::filesystem::path folder = Folder / "Preferences";
    for (std::string damaged : {"state_Release.", ""}) {
        SCOPED_TRACE(damaged);
        const std::string id = Account().State().TechnicalState.Id;
        Quit();
        // The dot at the end of the first text lets both the .kept and the .copy of that record
        // match, but no record with a longer name.
        for (const auto& file : std::filesystem::directory_iterator(folder))
            if (file.path().string().find(damaged) != std::string::npos)
                std::ofstream(file.path()) << "garbage";
        // The steps to the lobby are taken one by one here, since a dialog stands in the way.
        Launch();
        // Either dialog may come first. The agreement has to be given before the message about the
        // account can be waited for.
        WaitUntil([&] { return TryFind("LostAccountDialog") || TryFind("StartDialog"); }, "a dialog");
        if (TryFind("StartDialog")) Use("StartDialog/Agree");
        WaitForText("can't be read");
        Wait(0.5);
        Picture("bad_day_account");
        Click("LostAccountDialog/Begin");
        WaitForStart();
        WaitForLobby();
        TakeErrors();
        // Another id means a new account, and the unreadable record is still there under another
        // name.
        EXPECT_NE(Account().State().TechnicalState.Id, id);
        EXPECT_TRUE(exists(folder / "auth_data_Releasestate_Release.kept.damaged1"));

        // The new account must be able to keep its progress, too.
        SetAmount("Currency.Coins", 4711);
        Restart();
        EXPECT_EQ(Amount("Currency.Coins"), 4711);
    }
}

TEST_F(BadDay, WhatOnlyALaterVersionKnowsKeepsNobodyFromPlaying) {
    Quit();
    Preferences store(Folder / "Preferences");
    // The account and the state of the emulated backend are both changed, so that they agree about
    // the unknown things.
    for (const char* key : {"auth_data_Releasestate_Release", "emulate_state_Releasestate_Release"}) {
        std::string document = store.Get(key).value();
        // The quotes carry backslashes because the state is a JSON text inside another JSON
        // document.
        const std::string heroes = R"(\"hero_collection\":{)";
        document.insert(document.find(heroes) + heroes.size(), R"(\"77777\":{\"id\":77777},)");
        const std::string skin =
            fmt::format(R"({{\"value\":{0}}})", Tests::Id("CosmeticsItem.KestrelSkinClassic"));
        // Puts an unknown id in place of the classic skin. If the text weren't found, replace
        // would throw, so the test can't go on with an unchanged skin.
        document.replace(document.find(skin), skin.size(), R"({\"value\":88888})");
        store.Set(key, document);
    }
    // The changes must be on the disk before the game reads the folder.
    ASSERT_TRUE(store.Flush());
    Restart();
    EnterMatch();
}

TEST_F(BadDay, ADayThatCantBeginIsToldAndTheGameGoesOn) {
    Quit();
    Preferences store(Folder / "Preferences");
    std::string document = store.Get("auth_data_Releasestate_Release").value();
    const std::string version = R"(\"last_migration_version_applied\":\"1.10)";
    // An x behind the 1.10 spoils the version, and the start of the session fails on it.
    document.replace(document.find(version), version.size(), version + "x");
    store.Set("auth_data_Releasestate_Release", document);
    ASSERT_TRUE(store.Flush());
    Launch();
    WaitFor("ErrorDialog/Ok");
    Wait(0.5);
    Picture("bad_day_session");
    EXPECT_THAT(TakeErrors(), testing::Contains(testing::HasSubstr("The session can't start")));
    Click("ErrorDialog/Ok");
    WaitForStart();
    WaitForLobby();
    // After the message the same account goes on, with its coins.
    EXPECT_EQ(Amount("Currency.Coins"), 4711);
}

TEST_F(BadDay, AFullDiskIsToldAndProgressIsSavedOnceThereIsRoom) {
    const std::filesystem::path folder = Folder / "Preferences";
    std::vector<std::filesystem::path> obstacles;
    // Directories with the names of the new files take the part of the full disk: no file can be
    // written there. Something inside each keeps it from being removed like an empty one.
    for (const auto& file : std::filesystem::directory_iterator(folder))
        if (file.path().extension() == ".kept") obstacles.push_back(file.path().string() + ".new");
    for (const auto& obstacle : obstacles)
        create_directories(obstacle / "in the way");
    SetAmount("Currency.Coins", 4712);
    WaitForText("progress can't be saved");
    Wait(0.5);
    Picture("bad_day_disk");
    // No error but that of writing may have come up.
    EXPECT_THAT(TakeErrors(), testing::Each(testing::HasSubstr("can't be written")));

    for (const auto& obstacle : obstacles)
        remove_all(obstacle);
    // Opens the folder anew at each call, so it sees what is on the disk and not what the game
    // remembers.
    auto stored = [&] { return Preferences(folder).Get("auth_data_Releasestate_Release").value_or(""); };
    // Nothing is changed after the way is free: the game has to try again by itself.
    WaitUntil([&] { return stored().find("4712") != std::string::npos; }, "the next try", 20);
    TakeErrors();
}

TEST_F(BadDay, AClockThatGoesWrongAndRightAgainLeavesAGameThatGoesOn) {
    ShortenMatches(5);
    int coins = 4711;
    // A year back, two ahead and one back again add up to nothing. The amount grows at each step,
    // from 4712 to 4714, so an older save would be noticed.
    for (int days : {-365, 2 * 365, -365}) {
        PassTime(days * Day);
        SetAmount("Currency.Coins", ++coins);
        Restart();
        EXPECT_EQ(Amount("Currency.Coins"), coins);
    }
    // A match has to come to its end and be counted once the clock is right.
    EnterMatch();
    WaitUntil([&] { return Amount("Counter.Matches") == 1; }, "the result");
    Wait(2);
}

TEST_F(BadDay, ATakenPortKeepsNobodyFromPlaying) {
    // Lives until the end of the test and holds the port that the match is told to use.
    UdpSocket squatter;
    Adjust = [&](SettingsContainer& settings) { settings.MatchShared->LocalPort = squatter.Port; };
    Restart();
    EnterMatch();
}

TEST_F(BadDay, AMatchThatFailsIsToldAndTheNextTryHasOne) {
    auto& backend = *Get<SettingsContainer>().Emulate;
    // The usual delay is remembered, to be put back for the second try.
    const int usualDelay = std::exchange(backend.MatchReadyDelay, 6000);
    backend.SendReady = false;
    Click("PlayButton/Play");
    WaitFor("ErrorDialog/Ok");
    Picture("bad_day_no_match");
    TakeErrors();
    Hit(KeyCode::Escape);
    Wait(0.5);
    EXPECT_FALSE(TryFind("ExitDialog")) << "a question behind the error";

    // Put right before the error is closed, so that the next match can come about.
    backend.SendReady = true;
    backend.MatchReadyDelay = usualDelay;
    Click("ErrorDialog/Ok");
    WaitUntilGone("ErrorDialog");
    Wait(1);
    WaitForLobby();
    EnterMatch();
}

TEST_F(BadDay, AServerThatLetsNobodyInIsTold) {
    // The socket is gone once the call is over, so nobody listens at its port and the client is
    // refused.
    SendToMatch(UdpSocket().Port);
    ExpectError("Connection refused");
    ExpectError("can't be joined");
    WaitForText("The connection to the match is lost");
    Wait(0.5);
    Picture("match_not_joined");
    Click("ErrorDialog/Ok");
    WaitForLobby();
}

TEST_F(BadDay, WhoRejoinsAMatchThatHasJustEndedHasItsResult) {
    // Stands in for the game behind the server, which has nothing to do in a match that is over.
    struct Nobody : IServerTransportListener {
        std::vector<std::uint8_t> ConnectPlayer(int) override { return {}; }
        void DisconnectPlayer(int) override {}
    } nobody;
    // First the server still tells the result, then just the backend can.
    for (bool isServerGone : {false, true}) {
        const SettingsContainer& settings = Get<SettingsContainer>();
        NetTransportServerConnection road(*settings.MatchShared);
        ServerTransportLogic server({{false, &road}}, *settings.MatchServer);
        // Its port is taken but never answers. The client hears nothing at all, where a closed
        // port would refuse it.
        const UdpSocket silence; // of a server that has gone
        const int port = isServerGone ? silence.Port : UdpSocket().Port;
        const StartData match = SendToMatch(port);
        ResultData result{.Type = BattleResultType::Complete,
                          .WinnerTeam = Team::Team1,
                          .LevelPresetId = match.LevelPresetId,
                          .LevelId = match.LevelId,
                          .ModifierType = match.ModifierType(),
                          .MatchId = match.MatchId};
        for (const StartPlayerData& player : match.Players)
            result.PlayerResults.push_back(
                {.PlayerId = player.PlayerId, .Team = player.Team, .IsBot = player.IsBot});
        // The result is stored as the last one before the event is sent, with the same text in
        // both.
        auto tellBackend = [&] {
            const std::string json = Json::Write(result);
            Preferences store(Folder / "Preferences");
            store.Set(settings.Meta->EmulateStoragePrefix() + settings.Meta->LastResultPrefix(), json);
            store.Flush();
            Get<EmulateConnectionSystem>().SendEvent(Protocol::MatchDoneEvent{json});
        };
        // Declared after the server, so it ends first and the loop never calls a server that is
        // gone.
        Subscription serving;
        if (!isServerGone) {
            server.Init(port, match, nobody);
            // Sent before the client arrives: the match is over by the time he joins.
            server.SendFinish(result);
            serving = MainLoop().On(Phase::Update, [&] { server.GetReceiveEvents(); });
        }
        WaitFor("LoadingMatchScreen");
        Wait(1);
        if (!isServerGone) {
            WaitFor("ResultScreen/Continue");
            Picture("match_rejoined_late");
        }
        tellBackend();
        if (!isServerGone) LeaveResult();
        WaitForLobby();
        // One more in each round, 1 and then 2: a result that comes from both the server and the
        // backend counts once.
        EXPECT_EQ(Amount("Counter.Matches"), 1 + isServerGone);
    }
}

TEST_F(BadDay, AMatchBearsATinyWindowAndAPadThatIsPulledOut) {
    // Optional, so that the pad can be taken away in the middle of the match.
    std::optional<Simulate::GamePad> pad(std::in_place);
    EnterMatch();
    Wait(11);
    pad->Tilt(Stick::Left, {0, 1});
    // A picture is drawn at each size, down to a single pixel, with the stick still tilted.
    for (glm::ivec2 size : {glm::ivec2(200, 100), {1, 1}}) {
        Display().Resize(size);
        Wait(0.2);
        Picture();
    }
    pad.reset();
    Display().Resize(Screen::UsualSize);
    Wait(0.2);
    QuitMatch();
    WaitForLobby();
}

} // namespace
