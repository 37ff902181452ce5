/*
 * Starts, restarts and breaks the client in the ways that a player's machine can, and checks what
 * is kept and what is said. Most tests launch through RunningClient, whose folder lasts for the
 * whole test, so a second Launch stands for the same player coming back. Adjust has to be set
 * before the Launch that it is for and stays in force for later ones. Two tests need no client and
 * work on DataFolder alone.
 */
#include <pwd.h>
#include <unistd.h>

#include <thread>

#include "client/gui/scene_service.h"
#include "engine/json/json.h"
#include "foundation/analytics/analytic_event.h"
#include "meta/logic/client_meta_facade.h"
#include "network/social/auth_controller.h"
#include "tests/app/running_client.h"
#include "tests/log_lines.h"

using namespace Engine;
using namespace Quarvel;
using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;

namespace {

class StartupTest : public RunningClient {
protected:
    // Belongs to the client that runs now; after a Launch it has to be asked for again.
    const auto& Technical() const { return Get<Meta::ClientMetaFacade>().State().TechnicalState; }
};

} // namespace

TEST_F(StartupTest, TheSecondStartGoesStraightToTheLobbyOfTheSameAccount) {
    Launch();
    WaitFor("StartDialog/Agree");
    Picture("first_start");
    WaitForStart();
    WaitFor("PlayButton/Play");
    Picture("first_lobby");
    // A copy, because the next Launch destroys the client that holds the state.
    std::string id = Technical().Id;

    Launch();
    // Not WaitForStart, which would agree to the dialog and so hide that it came up again.
    WaitUntil([&] { return Client->IsStarted(); }, "a start without questions", 3);
    EXPECT_EQ(Get<SceneService>().LoadedScene().Peek(), "Lobby");
    EXPECT_EQ(Technical().Id, id);
    EXPECT_EQ(Technical().CountSession.Get(), 2);
}

TEST_F(StartupTest, TheStatisticsSayNamesAndPlainTexts) {
    Launch();
    WaitForStart();
    // A player's log has no such events.
    LogHandler::SetSettings(Engine::Json::Read<HandlerSettings>(R"({"_defaultTypes": 14})"));
    // Has to be there before the event is sent, to catch its lines.
    LogLines log;
    AnalyticEvent event(AnalyticEventType::Test);
    AnalyticHandler::Send(event.AddParam(AnalyticDynamicParamObject::PerkBuild, "-A--"));
    EXPECT_THAT(log.Texts, Contains(AllOf(HasSubstr("perk_build, param value = -A--,"),
                                          HasSubstr("season_name param value = SeasonPass"))));
}

TEST_F(StartupTest, TheMetaGameRunsWithoutAnyBackend) {
    Adjust = [](SettingsContainer& settings) {
        settings.Meta->IsSyncMeta = settings.Meta->EmulateValidateCommands = false;
    };
    Launch();
    WaitForStart();
    // The id must survive the second start although nothing is synchronised.
    std::string id = Technical().Id;
    Launch();
    WaitForStart();
    EXPECT_EQ(Technical().Id, id);
}

TEST_F(StartupTest, TheFullPlaytestIsAcceptedByTheBackend) {
    Adjust = [](SettingsContainer& settings) {
        settings.Meta->IsScriptableStatic = true;
        settings.Cheats->IsPlaytest = true;
        settings.Cheats->PlaytestMode = PlaytestMode::Max;
    };
    Launch();
    WaitForStart();
    Wait(5);
    const auto& meta = Get<Meta::ClientMetaFacade>();
    const auto& heroes = meta.State().HeroesState->HeroCollection;
    // Every hero that the static data knows must be owned, and each must be above level 1.
    EXPECT_EQ(heroes.Count(), static_cast<int>(meta.Static().HeroesStatic.HeroCollection.size()));
    for (int id : heroes.OrderedKeys())
        EXPECT_GT(heroes.At(id).Level.Get(), 1);
}

TEST_F(StartupTest, ADeletedAccountStartsAnew) {
    Launch();
    WaitForStart();
    std::string id = Technical().Id;
    Get<AuthController>().DeleteAccount();
    // The dialog of a first start comes back without a new Launch.
    WaitFor("StartDialog/Agree");
    WaitForStart();
    EXPECT_NE(Technical().Id, id);
}

TEST_F(StartupTest, WithoutAConnectionTheDialogOffersAnotherTry) {
    Adjust = [](SettingsContainer& settings) { settings.Emulate->ErrorConnect = true; };
    ExpectError("Emulate error connect");
    ExpectError("Error during connecting to meta");
    Launch();
    WaitFor("StartDialog/Agree");
    Click("StartDialog/Agree");
    WaitForText("The server can't be reached");

    // Cleared before Ok is clicked: the next try asks for the settings again and can then connect.
    Adjust = nullptr;
    WaitFor("ErrorDialog/Ok");
    Click("ErrorDialog/Ok");
    WaitForStart();
}

TEST_F(StartupTest, AFailureBeforeThereAreWindowsEndsTheProgram) {
    Adjust = [](SettingsContainer&) { throw std::runtime_error("the settings are torn"); };
    ExpectError("the settings are torn");
    Launch();
    // Launch itself returns; the exception arrives through Failure, as there is no window yet that
    // could show it.
    WaitUntil([&] { return Client->Failure.Done(); });
    EXPECT_ANY_THROW(Client->Failure.ThrowIfFailed());
}

TEST_F(StartupTest, ASecondClientOnTheSameFolderIsRefused) {
    Launch();
    // The first client still holds the folder, so the second must throw and not share it.
    EXPECT_THROW(ReloaderManager({.DataFolder = Folder}), std::runtime_error);
}

TEST_F(StartupTest, AClientStartsWhileTheLastOneIsStillClosing) {
    std::optional<DataFolder> last(Folder);
    // The folder is let go after 300 ms, so the constructor below has to wait for it and not
    // refuse at once. The thread is declared after the folder and is therefore joined before that
    // goes away.
    std::jthread closing([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        last.reset();
    });
    EXPECT_NO_THROW(DataFolder{Folder});
}

TEST_F(StartupTest, WhoQuitsWhileRequestsWaitForEachOtherCausesNoErrors) {
    // Slow answers keep the commands of Playtest under way while Play is clicked and the client
    // quits, each only two frames later.
    Adjust = [](SettingsContainer& settings) { settings.Emulate->NetworkDelay = 500; };
    Launch();
    WaitForStart();
    WaitFor("PlayButton/Play");
    Wait(2);
    Get<Meta::ClientMetaFacade>().CommandsCheat().Playtest();
    Frames(2);
    Click("PlayButton/Play");
    Frames(2);
    Quit();
}

TEST_F(StartupTest, ProgressGoesHomeWhereverTheGameIsStarted) {
    const auto set = [](const char* name, const char* value) {
        value ? setenv(name, value, 1) : unsetenv(name);
    };
    const char* home = std::getenv("HOME");
    // A copy, since the pointer from getenv may no longer hold once HOME is changed.
    const std::string usual = home ? home : "";
    set("XDG_DATA_HOME", "share"); // must be absolute
    // HOME is unset, empty and relative in turn; each time the user's entry in the password
    // database counts. The cast gives the list a single type.
    for (const char* wrong : {static_cast<const char*>(nullptr), "", "."}) {
        set("HOME", wrong);
        EXPECT_EQ(DataFolder::Usual(),
                  std::filesystem::path(getpwuid(getuid())->pw_dir) / ".local/share/quarvel");
    }
    set("HOME", "/home/somebody");
    // The relative XDG_DATA_HOME is still set here and must be passed over.
    EXPECT_EQ(DataFolder::Usual(), "/home/somebody/.local/share/quarvel");
    set("XDG_DATA_HOME", "/data");
    // An absolute one goes before HOME.
    EXPECT_EQ(DataFolder::Usual(), "/data/quarvel");
    set("XDG_DATA_HOME", nullptr);
    set("HOME", home ? usual.c_str() : nullptr);
}

TEST_F(StartupTest, ItReloadsFromTheLobbyAndFromAMatch) {
    Launch();
    WaitForStart();
    // Three reloads: from the lobby, from a match two seconds old, and from one just entered. Each
    // must lead back to a lobby with a Play button.
    Reload();
    EnterMatch();
    Wait(2);
    Picture("first_match");
    Reload();
    EnterMatch();
    Reload();
    EnterMatch();
    // The main loop's clock outlives the client, so the time that Quit takes can be read after it.
    const double closed = MainLoop().Clock.RealTime;
    Quit();
    EXPECT_LT(MainLoop().Clock.RealTime - closed, 2) << "the match's host knows that he has gone";
}
