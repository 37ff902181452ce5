/*
 * Works the developers' tools in the lobby and compares what the screen shows with the account and
 * settings behind it. The tests check that a plain player sees none of the tools, that the login
 * panel keeps its choices, that the common cheats do what they say, and that each line of four
 * tabs can be sent. StartInLobby() skips the login panel for those that don't need it. An expected
 * error has to be announced before the step that raises it, and after a reload the lobby must be
 * awaited again.
 */
#include "client/gui/error_dialog.h"
#include "client/gui/gui_service.h"
#include "client/gui/scene_service.h"
#include "devtools/cheats/cheat_tabs.h"
#include "engine/input/desktop.h"
#include "engine/time/frame_loop.h"
#include "tests/app/devtools/developer.h"

using namespace Engine;
using namespace Quarvel;
using testing::ElementsAre, testing::HasSubstr;

namespace {

class LobbyToolsTest : public Developer {
protected:
    int Coins() const { return Amount("Currency.Coins"); }
    /// As the login panel would with its defaults, but also after a reload.
    void StartInLobby() {
        // Must be set before Start(), because the new client applies it to its settings. It
        // belongs to the fixture, so a client that is started again gets the same changes.
        Adjust = [](SettingsContainer& settings) {
            settings.Cheats->ShowLoginPanel = false;
            settings.Cheats->LastTutorialBlockToSkip = 1;
        };
        Start();
        WaitForLobby();
    }
};

TEST_F(LobbyToolsTest, APlayerReachesNoneOfThem) {
    Launch();
    WaitForLobby();
    EXPECT_EQ(Get<VersionSettings>().Environment, EnvironmentType::Production);
    EXPECT_FALSE(Get<SettingsContainer>().MatchServer->IsEnableCheats);
    EXPECT_FALSE(TryFind("DebugPanel"));
    EXPECT_FALSE(Scenes::Active().Top.FindChild("Cheats"));
}

TEST_F(LobbyToolsTest, TheLoginPanelRemembersItsChoices) {
    Start();
    WaitFor("LoginPanel/Dev/New");
    Picture("dev_login");
    EXPECT_EQ(Text("LoginPanel/Dev/Mode"), "ClientValidate") << "there is no real backend";
    EXPECT_EQ(Text("LoginPanel/Tutorials/Control"), "Ship");
    Pick("LoginPanel/Tutorials", "None");
    Click("LoginPanel/LocalReplays/Control");
    Click("LoginPanel/Dev/New");
    WaitForStart();
    // With "None" chosen for the tutorials to skip, a new account begins in the tutorial's level
    // and not in the lobby.
    EXPECT_EQ(Get<SceneService>().LoadedScene().Peek(), "TutorialArena");
    EXPECT_EQ(Get<SettingsContainer>().Meta->Mode, "ClientValidate");

    // Start() quits the first client and makes another on the same folder, so the choices shown
    // now must have been stored.
    Start();
    WaitFor("LoginPanel/Dev/New");
    EXPECT_EQ(Text("LoginPanel/Tutorials/Control"), "None");
    EXPECT_TRUE(Get<SettingsContainer>().Cheats->LocalReplays);

    // A playtest has a backend whatever was chosen, and begins with the tester's name.
    Pick("LoginPanel/Dev/Mode", "Client");
    Pick("LoginPanel/Playtest/Mode", "Max");
    Click("LoginPanel/Playtest/New");
    WaitFor("StartDialog/Agree");
    Click("StartDialog/Agree");
    WaitFor("ChangeNameDialog/Accept");
    Wait(1);
    Picture("dev_playtest_name");
    // The start waits for the name: as long as the dialog is open the client doesn't count as
    // started.
    EXPECT_FALSE(Client->IsStarted());
    Click("ChangeNameDialog/Accept");
    WaitForLobby();
    EXPECT_TRUE(Get<SettingsContainer>().Meta->EmulateValidateCommands);
    for (const auto& [id, hero] : Account().Static().HeroesStatic.HeroCollection)
        EXPECT_GT(Account().Mechanics().GetHeroLevel(id), 5);
}

TEST_F(LobbyToolsTest, ADevelopersDay) {
    StartInLobby();
    EXPECT_EQ(Text("DebugPanel/Backend"), "Authed");
    Picture("dev_lobby");
    Click("DebugPanel/ShowCheats");
    Frames(3);
    EXPECT_THAT(Texts("Cheats/Tabs"), ElementsAre("Meta", "Technical", "Commands", "Prototype"));
    EXPECT_EQ(Texts("Cheats/List/Content").front(), "_PLAYTEST_");
    Click("Cheats/AddCounter/id/Key");
    Frames(2);
    Picture("dev_cheats");
    ClickAt({20, 20});

    const int coins = Coins();
    Cheat("Meta", "AddCurrency", {"Coins", "100"});
    EXPECT_EQ(Coins(), coins + 100);
    EXPECT_FALSE(TryFind("Cheats"));

    ExpectError("AddCurrency, value: \"abc\" is no number. Некорректные данные");
    // The empty value leaves the currency as it is, and "abc" is refused, so the balance below is
    // still the one from the first cheat.
    Cheat("Meta", "AddCurrency", {"", "abc"});
    EXPECT_EQ(Coins(), coins + 100);
    EXPECT_FALSE(SeesText("ERROR(1)"));
    Click("DebugPanel/ShowErrors");
    WaitForText("ERROR(1)");
    Click("DebugPanel/Counter");
    WaitForText("Некорректные данные");
    Picture("dev_errors");
    Click("Errors/CopyNext");
    Frames(2);
    EXPECT_THAT(Desktop::Clipboard(), HasSubstr("Некорректные данные\nStackTrace:\n"));
    EXPECT_FALSE(TryFind("DebugPanel/Errors") || TryFind("DebugPanel/Counter"));

    // The rates stand in the order in which clicks step through them. The last click leaves 60 for
    // the rest of the test.
    for (int rate : {120, 15, 30, 60}) {
        Click("DebugPanel/Fps");
        EXPECT_DOUBLE_EQ(MainLoop().FrameLength, 1.0 / rate);
    }

    // Neither of these does anything but complain.
    ExpectError("need the mode Client");
    Cheat("Meta", "EmulateMatch");
    ExpectError("Can't skip");
    Cheat("Meta", "SkipDays", {"30000"});
    ExpectError("A window can't be");
    Cheat("Technical", "SetResolution", {"0", "-5"});

    // One daily quest is completed by hand, so that the check after the skipped day means
    // something: if the quests weren't renewed, this one wouldn't be active again.
    const int dailyId = Account().State().QuestsState->DailyCollection.OrderedKeys().at(0);
    Account().CommandsCheat().CompleteQuest(dailyId, 0, 0, true);
    Cheat("Meta", "SkipDays", {"1"});
    WaitForReload();
    WaitForLobby();
    Click("DebugPanel/ShowErrors");
    WaitForText("ERROR("); // those from before the reload can still be read
    const auto& dailies = Account().State().QuestsState->DailyCollection;
    for (int id : dailies.OrderedKeys())
        EXPECT_EQ(dailies.At(id).State.Get(), QuestState::Active);
    // The coins added earlier have to survive the reload. More than that is allowed.
    EXPECT_GE(Coins(), coins + 100);

    ExpectError("");
    Cheat("Technical", "LogicError", {"true"});
    // The command leaves a counter with the id -2 on the client. After the reload it is gone,
    // which shows that it was never stored with the account.
    EXPECT_TRUE(Account().State().CountersState->CounterCollection.Find(-2));
    WaitUntil([&] { return Get<GuiErrorController>().IsDialogShown(); }, "the dialog");
    Reload();
    EXPECT_FALSE(Account().State().CountersState->CounterCollection.Find(-2));
}

TEST_F(LobbyToolsTest, NoLineCrashesOrPartsClientAndBackend) {
    // The first set holds the lines after which the error dialog is expected; with any other line
    // the dialog fails the test. The second holds those that restart the client, which has to be
    // awaited before anything else is clicked. A new line with either effect belongs in its set.
    const std::set<std::string> meantToPart{"ChangeError"},
        reloading{"Reload", "SetResolution", "SkipDays", "SkipHours", "SkipMinutes", "SkipTime"};
    StartInLobby();
    ExpectError(""); // a command that is refused says so
    SceneObject turned;
    // Only names and parameters are read from these lists. The lines themselves are sent through
    // the window by Cheat(), so the lists can still be used after the client has reloaded.
    const std::pair<std::string, OperationList> tabs[] = {
        {"Meta", MetaCheats(Client->Services())},
        {"Commands", CommandCheats(Client->Services())},
        {"Prototype", PrototypeCheats(Client->Services(), turned)},
        {"Technical", TechnicalCheats(Client->Services())}};
    std::vector<std::size_t> counts;
    for (const auto& [tab, lines] : tabs) {
        counts.push_back(lines.Sorted().size());
        for (const Operation& line : lines.Sorted()) {
            SCOPED_TRACE(line.Name);
            std::vector<std::string> values;
            // A parameter with a choice of valid values, or of a type that text can't give, keeps
            // what its editor shows. A bool gets "false" and the rest "1", so a choice, a number
            // and a bool together give {"", "1", "false"}.
            for (const OperationParameter& parameter : line.Parameters)
                values.push_back(parameter.Valid || !IsConvertibleFromText(*parameter.Type) ? ""
                                 : parameter.Type->Shape == Shape::Bool                     ? "false"
                                                                                            : "1");
            // The rule above would ask for a window of 1 by 1.
            if (line.Name == "SetResolution") values = {"1280", "720"};
            Cheat(tab, line.Name, values);
            if (reloading.contains(line.Name)) WaitForReload();
            Wait(1.5);
            // ShowErrorDialog is left out because opening the dialog is its very purpose.
            if (line.Name != "ShowErrorDialog") {
                EXPECT_EQ(Get<GuiErrorController>().IsDialogShown(), meantToPart.contains(line.Name));
            }
            // What leaves the lobby, or holds back the commands that follow, is undone.
            if (meantToPart.contains(line.Name) || line.Name.starts_with("Start") ||
                line.Name == "ShowErrorDialog" || line.Name == "ClearAccount")
                Reload();
        }
    }
    // In the order of the tabs above: Meta 36, Commands 23, Prototype 14, Technical 15. Whoever
    // adds or removes a line has to change its number here.
    EXPECT_THAT(counts, ElementsAre(36, 23, 14, 15));
}

} // namespace
