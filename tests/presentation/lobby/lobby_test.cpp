/*
 * Plays through the lobby's windows as a user would, with clicks, keys and waits for texts, on top
 * of an emulated backend and a match host inside the process. The fixture wires the phone, the
 * connection, the backend and the client together and fills the service container that the windows
 * draw from. Each test then shows a window or the play button and checks what is on screen as well
 * as the models and tasks behind it. Squad changes are pushed through the connection, and finished
 * matches are taken from the host, without a real server.
 */
#include <gmock/gmock.h>

#include "client/elements/bind_elements_service.h"
#include "client/gui/gui_service.h"
#include "client/gui/scene_service.h"
#include "client/gui/tutorial_service.h"
#include "client/services/audio/audio_service.h"
#include "client/services/content/content_service.h"
#include "client/services/input/input_service.h"
#include "client/services/locale/localization_service.h"
#include "devtools/emulation/emulated_backend.h"
#include "presentation/lobby/dialogs/start_dialog.h"
#include "presentation/lobby/environments.h"
#include "presentation/lobby/loading_screens.h"
#include "tests/support/lobby_client.h"
#include "tests/support/player.h"

namespace {

using namespace Engine;
using namespace Quarvel;
using testing::Contains, testing::Test;

/// A new account on the emulated backend, and the services that the lobby's windows use.
class LobbyTest : public Test, public Tests::Player {
protected:
    // The client starts first because the backend and the services need its game. The container is
    // filled before the GUI and scene services, which are handed the container itself. The wait at
    // the end lets them settle before a test acts.
    LobbyTest() {
        Client.Start(FrameLength);
        Tests::Lobby& game = *Client.Game;
        Backend.Init(game.Facade);

        const ServicesSettings& settings = *Phone.Settings.Services;
        Services.AddInjectObject<IReloader>(Client);
        Services.AddInjectObject<SocialService>(Client.Social);
        Services.AddInjectObject<MatchService>(game.Matches);
        Services.AddInjectObject<Meta::ClientMetaFacade>(game.Facade);
        Services.AddInjectObject<ILocalizationService>(Services.Make<LocalizationService>());
        Services.Make<ContentService>(Services);
        Services.Make<BindElementsService>();
        Services.Make<TutorialService>(game.Facade, game.Observers);
        Services.AddDisposebleObject(Services.Make<InputService>(Phone.Storage, settings, false), 2);
        Services.AddDisposebleObject(Services.Make<AudioService>(Phone.Storage, 1.f), 2);
        Gui = &Services.AddDisposebleObject(Services.Make<GuiService>(Services, settings), 2);
        Stage = &Services.Make<SceneService>(Services, settings, Engine::Ref<SceneObject>());
        Wait(0.5);
    }
    ~LobbyTest() override {
        // Takes things down from the top: the stage, then the services, then a few frames for what
        // they leave behind, and the backend last, while the client still exists.
        Stage->Dispose();
        Services.Dispose();
        Frames();
        Backend.Dispose();
    }

    // Puts the play button alone on a canvas. The canvas is given to the services before the
    // widgets are initialised, so that they can find it there.
    void ShowPlayKey() {
        SceneObject& canvas = Make(R"({"Canvas": {}, "Children": [{"Template": "Gui/Lobby/PlayButton"}]})");
        Services.SetInjectSceneObject(canvas);
        BaseWidgetUtility::InitWidgets(canvas);
        Wait(1);
    }

    // The order of these members matters: the backend is built from the connection, the storage,
    // the log and the host, and the client from the phone, the connection and the host. Each must
    // be declared before what uses it, and is then destroyed after it.
    Tests::Device Phone;
    MemoryStorage BackendStorage;
    RecordingMetaLog Log;
    Tests::InstantHost Host{*Phone.Settings.MatchServer};
    EmulateConnectionSystem Connection{*Phone.Settings.Emulate};
    EmulatedBackend Backend{Connection, BackendStorage, Phone.Settings, Tests::PackagedDesign().Data(),
                            Log,        Host.Session};
    Tests::LobbyClient Client{Phone, Connection, Host};
    DependencyManager Services;
    GuiService* Gui = nullptr;
    SceneService* Stage = nullptr;
};

TEST_F(LobbyTest, TheWelcomeLiesOverTheLoadingScreenAndOnlyAgreeingEndsIt) {
    Gui->Get<LoadingViewModel>().Show();
    WaitForText("Winding up the toys");
    Picture("loading");

    auto dialog = Gui->Get<StartDialogModel>();
    dialog.Show();
    Wait(1);
    Picture("welcome");
    // Neither going back nor a click near the corner, outside the dialog's button, may count as
    // consent.
    Gui->Back();
    ClickAt({5, 5});
    Wait(1);
    EXPECT_FALSE(dialog.Model().Agreed.Done());

    Click("StartDialog/Agree");
    EXPECT_TRUE(dialog.Model().Agreed.Done());
    WaitUntilGone("StartDialog");
}

TEST_F(LobbyTest, PlayFindsAMatchWhoseLineUpIsShown) {
    ShowPlayKey();
    Click("PlayButton/Play");
    WaitUntil([&] { return Sees("PlayButton/Search"); });
    Wait(0.3);
    Picture("searching");
    // The host has a match before the button needs to say so, hence the second wait for its text.
    WaitUntil([&] { return Host.Running.has_value(); });
    WaitForText("Rejoin");

    auto loading = Gui->Get<LoadingMatchViewModel>();
    // The test opens the line-up itself and fills it from the match that the host really runs.
    loading.Show([&](LoadingMatchViewModel& model) { model.Init(*Host.Running); });
    Wait(1);
    Picture("line_up");
    const LoadingMatchViewModel& model = loading.Model();
    EXPECT_THAT(model.Allies, Contains(testing::Field(&StartPlayerData::PlayerId, Client.Id())));
    EXPECT_EQ(model.Allies.size(), model.Enemies.size());
    for (const StartPlayerData& enemy : model.Enemies)
        EXPECT_THAT(Texts("LoadingMatchScreen/Enemies"), Contains(enemy.Name));
    // The player's own card says "You" in place of a name, and exactly one card may do so.
    EXPECT_THAT(Texts("LoadingMatchScreen"), Contains("You").Times(1));
}

TEST_F(LobbyTest, WhoPlaysAgainBeforeHisLastMatchIsSavedIsToldSo) {
    // The delay keeps the saving of the match pending long enough for the second click on Play to
    // run into it.
    Phone.Settings.Emulate->MatchFinishedDelay = 3000;
    ShowPlayKey();
    Click("PlayButton/Play");
    WaitForText("Rejoin");
    auto& online = Client.Game->Online;
    // The match has to be created on the client's side before a result can be handed in.
    Engine::Task<MatchAddress> creation = online.WaitCreateMatch();
    WaitUntil([&] { return creation.Done(); });
    online.GetResultContainer(Host.Finish());
    // This task is kept so that the end can show the order: rivals are sought only once the last
    // match has been saved.
    Engine::Task<bool> finishing = online.WaitFinishMatch();
    Client.Game->Matches.MatchFinished(nullptr); // as after a moment without a connection
    WaitFor("PlayButton/Play");
    Click("PlayButton/Play");
    WaitForText("Saving last match");
    Wait(0.5);
    Picture("settling");
    WaitForText("Finding rivals");
    EXPECT_TRUE(finishing.Done());
}

TEST_F(LobbyTest, InASquadTheKeySaysReady) {
    ShowPlayKey();
    Protocol::Squad squad{"squad", 1, {{Client.Id()}, {"friend"}}};
    // The change comes in as a server event, so no invitation has to be played through. Two
    // members are enough to turn Play into Ready.
    Connection.SendEvent(Protocol::SquadChangedEvent{{squad, 1}});
    WaitFor("PlayButton/Ready");
    Wait(0.5);
    Picture("squad");
    EXPECT_FALSE(Sees("PlayButton/Play"));
    EXPECT_TRUE(Sees("PlayButton/Squad/Slot[2]"));
}

TEST_F(LobbyTest, InAMatchEscapeAsksForTheSettings) {
    int asked = 0;
    // The callback stands in for opening the settings, and counting its calls shows that one key
    // press asks just once.
    Gui->Get<MatchEnvironmentModel>().Show(
        [&](MatchEnvironmentModel& match) { match.Init(ConnectType::Replay, [&] { asked++; }); });
    WaitForText("Replay");
    Wait(0.5);
    Hit(KeyCode::Escape);
    EXPECT_EQ(asked, 1);
}

} // namespace
