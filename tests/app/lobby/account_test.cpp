// The settings in the lobby and in a match, and the dialogs about the account.
#include "client/gui/gui_service.h"
#include "client/services/application/application_service.h"
#include "client/services/audio/audio_service.h"
#include "client/services/input/input_service.h"
#include "client/view_components/input/tap_component.h"
#include "client/view_components/input/toggle_component.h"
#include "engine/input/desktop.h"
#include "engine/input/input.h"
#include "network/social/social_service.h"
#include "presentation/lobby/account/change_name_dialog.h"
#include "presentation/lobby/account/settings_screen.h"
#include "presentation/lobby/account/social_dialog.h"
#include "presentation/transitions/scenarios.h"
#include "tests/app/lobby/in_lobby.h"

namespace {

using namespace Engine;
using namespace Quarvel;
using testing::ElementsAre;

// The settings are changed through the screens and read back from the services, so a control that
// merely looks changed fails. Links are caught before a browser opens and are gathered in Opened,
// in the order of the clicks.
class AccountTest : public InLobby {
protected:
    // Three services are flattened into one list, so that a single comparison covers them all,
    // before and after a restart. Switches become 0 or 1. The order matters: the expected list in
    // the test below follows it.
    auto AllSettings() const {
        auto& audio = Get<AudioService>();
        auto& application = Get<ApplicationService>();
        auto& input = Get<InputService>();
        return std::vector<int>{audio.Volume(),          audio.IsMusic(),
                                audio.IsSoundEffects(),  application.ResolutionScale(),
                                application.Vibration(), application.EnergySaving(),
                                input.Sensitivity(),     input.FixJoystick()};
    }

    std::vector<std::string> Opened;
    // It is declared after Opened, which its callback fills, and is therefore destroyed before it.
    Subscription Browser = Desktop::CatchUrls([this](const std::string& url) { Opened.push_back(url); });
};

// Six characters of the hash are kept, so "3fa9c1d2e" becomes "3fa9c1". A shorter hash is shown
// whole, and an empty one leaves the brackets empty.
TEST(GameVersion, ShowsTheStartOfTheHash) {
    EXPECT_EQ(GameVersionText("1.2", "3fa9c1d2e"), "1.2 (3fa9c1)");
    EXPECT_EQ(GameVersionText("1.2", "3f"), "1.2 (3f)");
    EXPECT_EQ(GameVersionText("1.2", ""), "1.2 ()");
}

TEST_F(AccountTest, EverySettingReachesItsServiceAndIsKept) {
    Use("CornerKeys/Settings");
    EXPECT_FALSE(TryFind("Links/Support") || TryFind("Links/Privacy") || TryFind("Links/Terms"))
        << "they would lead nowhere";
    Hover("Energy/Info");
    Wait(0.4);
    EXPECT_TRUE(SeesText("half as many frames"));
    Hit(KeyCode::Escape);
    WaitUntilGone("SettingsScreen");
    EXPECT_FALSE(SeesText("half as many frames"));
    // The addresses are written into the screen's model while the screen is closed. It is then
    // opened again, and the links that were absent before are used further down.
    AboutSettings& about = Get<GuiService>().Get<SettingsScreenModel>().Model().About;
    about.SupportUrl = "mailto:support@here";
    about.PrivacyPolicyUrl = "https://here/privacy";
    about.TermsUrl = "https://here/terms";
    Use("CornerKeys/Settings");
    Pictures("settings");
    EXPECT_FALSE(TryFind("SettingsScreen/Quit"));
    // The drags go far enough to reach the ends of the sliders, so the values expected below are
    // the limits 0 and 100 and don't depend on exact pixels.
    Drag("Volume/Handle", {-400, 0});
    Drag("Resolution/Handle", {100, 0});
    for (auto path : {"Music/Toggle", "Effects/Toggle", "Energy/Toggle", "Language/Key"})
        Use(path);
    EXPECT_TRUE(SeesText("only speaks English"));
    Click("Energy/Info");
    EXPECT_TRUE(SeesText("half as many frames")) << "the mouse is still on it";
    Use("Tabs/Controls");
    Picture("settings_controls");
    Drag("Sensitivity/Handle", {300, 0});
    Use("Vibration/Toggle");
    Use("Joystick/Toggle");
    Use("Links/Credits");
    Use("Links/Support");
    EXPECT_FALSE(SeesText("Quarvel crew")) << "the address takes its place";
    EXPECT_TRUE(SeesText("Opening support@")) << "no browser may come";
    for (auto path : {"Links/Privacy", "Links/Terms"})
        Use(path);
    // The order is that of the clicks, and the size is checked too: a link that opened twice would
    // fail.
    EXPECT_THAT(Opened, ElementsAre(testing::StartsWith("mailto:"), testing::EndsWith("privacy"),
                                    testing::EndsWith("terms")));

    // In the order of AllSettings: volume 0, music and effects off, resolution 100, vibration off,
    // energy saving on, sensitivity 100, joystick not fixed. The same list must hold after the
    // restart, which shows that the values were stored.
    const std::vector<int> changed{0, false, false, 100, false, true, 100, false};
    EXPECT_EQ(AllSettings(), changed);
    Restart();
    EXPECT_EQ(AllSettings(), changed);

    Use("CornerKeys/Settings");
    EXPECT_FALSE(Find<InputToggleComponent>("Music/Toggle").Value());
    Use("Tabs/Controls");
    // Sensitivity falls from 100 to 30, so the handle has to move left by more than 100. This
    // catches a reset that reaches the service but not the open screen.
    float before = BoxOf("Sensitivity/Handle").Min.x;
    Use("Reset/Key");
    EXPECT_EQ(Get<InputService>().Sensitivity(), 30);
    EXPECT_LT(BoxOf("Sensitivity/Handle").Min.x, before - 100);
    EXPECT_TRUE(Find<InputToggleComponent>("Joystick/Toggle").Value()) << "it is set back, too";
    Hit(KeyCode::Escape);
    WaitUntilGone("SettingsScreen");
}

TEST_F(AccountTest, InAMatchTheSettingsFreeThePointerAndOfferToLeave) {
    Use("CornerKeys/Settings");
    // The account's page is left open in the lobby on purpose. A match has no such page, so the
    // screen must fall back to the general one there and still return to this one afterwards.
    Use("Tabs/Account");
    Hit(KeyCode::Escape);
    WaitForLobby();
    EnterMatch();
    WaitUntil([] { return MainInput().IsPointerCaptured(); }, "the hero");
    Hit(KeyCode::Escape);
    WaitFor("SettingsScreen/Resume");
    Wait(0.5);
    Picture("settings_match");
    EXPECT_FALSE(MainInput().IsPointerCaptured());
    EXPECT_FALSE(TryFind("Tabs/Account"));
    EXPECT_TRUE(Sees("Pages/General")) << "the page that he was on isn't there";
    float ahead = 0;
    // The callback adds up what the axis reports. The sum must stay 0 while the screen is open and
    // grow once the game is resumed, which also proves that the subscription works.
    Subscription steering =
        Get<InputService>().OnAxis(JoystickAxis::Vertical, [&](float value) { ahead += value; });
    Hold(KeyCode::W, 0.2);
    EXPECT_EQ(ahead, 0) << "keys don't steer behind the screen";
    Use("SettingsScreen/Resume");
    EXPECT_TRUE(MainInput().IsPointerCaptured());
    Hold(KeyCode::W, 0.2);
    EXPECT_GT(ahead, 0);

    Hit(KeyCode::Escape);
    WaitFor("SettingsScreen/Leave");
    Wait(0.5);
    Click("SettingsScreen/Leave");
    // A second press follows 0.15 seconds after the first, with the mouse where it was. Such a
    // double click must not answer the question that has just appeared.
    Wait(0.15);
    Hit(KeyCode::MouseLeft);
    EXPECT_TRUE(Sees("SettingsScreen/Really")) << "it asks";
    EXPECT_THAT(Text("SettingsScreen/Warning"), testing::HasSubstr("won't count"))
        << "and says what it costs";
    Picture("settings_match_leave");
    Wait(10);
    EXPECT_TRUE(Sees("SettingsScreen/Really")) << "there is time to read";
    // A click on the warning takes the question back without leaving the match.
    ClickAt(BoxOf("SettingsScreen/Warning").Center());
    EXPECT_FALSE(TryFind("SettingsScreen/Really"));
    Use("SettingsScreen/Leave");
    Use("SettingsScreen/Resume");
    QuitMatch(); // the question was forgotten with the screen
    Use("CornerKeys/Settings");
    EXPECT_FALSE(TryFind("SettingsScreen/Quit"));
    EXPECT_TRUE(Sees("Delete/Key")) << "they open where he left them";
}

TEST_F(AccountTest, TheEndOfAMatchClosesTheSettings) {
    // The match has to be shortened before it is entered. It then ends while the settings are
    // open, and nobody closes them by hand.
    ShortenMatches(5);
    EnterMatch();
    Hit(KeyCode::Escape);
    WaitFor("SettingsScreen/Resume");
    WaitUntilGone("SettingsScreen");
    EXPECT_EQ(Get<GuiService>().Logic().GetCountWindows({WindowType::Screen}), 0)
        << "it doesn't wait below the result";
}

TEST_F(AccountTest, TheSignInIsLinkedAndTheAccountDeletedAfterTwoQuestions) {
    Use("CornerKeys/Settings");
    Use("Tabs/Account");
    Picture("settings_account_offline");
    EXPECT_FALSE(TryFind("Platform/Toggle"))
        << "the backend inside the program shares nothing with other devices";
    Hit(KeyCode::Escape);
    WaitUntilGone("SettingsScreen");
    MetaSettings& meta = *Get<SettingsContainer>().Meta;
    // The flag is off just while the screen opens, since that is when it decides whether to offer
    // the platform's switch. The old value is put back at once, so the commands that follow are
    // handled as before.
    const bool isEmulated = std::exchange(meta.EmulateValidateCommands, false);
    Use("CornerKeys/Settings");
    meta.EmulateValidateCommands = isEmulated;
    Picture("settings_account");
    // Two flips try both directions, signing in and signing out, and leave the state as it was.
    for (int flip = 0; flip < 2; flip++) {
        bool was = Get<SocialService>().IsAuth().Peek();
        Use("Platform/Toggle");
        EXPECT_NE(Get<SocialService>().IsAuth().Peek(), was);
        EXPECT_NE(Find<InputToggleComponent>("Platform/Toggle").Value(), was);
    }

    Use("Delete/Key");
    Picture("delete_account");
    Use("DeleteAccountDialog/Next");
    Picture("delete_account_second");
    Use("DeleteAccountDialog/Keep");
    Use("Delete/Key");
    EXPECT_FALSE(TryFind("DeleteAccountDialog/Delete")) << "it begins at the first question again";
    Use("DeleteAccountDialog/Next");

    // The id is copied, because the state it is read from goes away with the old run.
    std::string oldId = Account().State().TechnicalState.Id;
    const auto& services = Client->Services();
    // This reference turns empty when the old services are destroyed. Waiting for that makes sure
    // that the id compared below belongs to the new run and not to the one that is closing.
    Ref<const DependencyManager> oldRun = &services;
    Click("DeleteAccountDialog/Delete");
    WaitUntil([&] { return !oldRun; }, "the reload");
    WaitForStart();
    EXPECT_NE(Account().State().TechnicalState.Id, oldId);
}

TEST_F(AccountTest, ANameNeedsThreeCharacters) {
    auto name = [&] { return Account().State().PlayerState->Name.Get().value_or(""); };
    Get<GuiService>().Get<ChangeNameDialogModel>().Show();
    Use("ChangeNameDialog/Input");
    // The field takes 16 characters, so as many backspaces empty it whatever name was there.
    for (int i = 0; i < 16; i++)
        Hit(KeyCode::Backspace);
    // These are three characters with the space but two without it, so the space at the front
    // doesn't count. Nor do bytes, of which two Cyrillic letters have four.
    Type(" Юл");
    Wait(0.5);
    Picture("change_name");
    EXPECT_TRUE(SeesText("At least 3 characters"));
    EXPECT_FALSE(Find<InputTapComponent>("ChangeNameDialog/Accept").Interactable());
    Hit(KeyCode::Return);
    EXPECT_NE(name(), "Юл");

    Type("яяяяяяяяяяяяяяяяя");
    EXPECT_TRUE(SeesText("16 characters fit"));
    Picture("change_name_full");
    // The field is full at 16, so 12 backspaces leave four characters: the space, the two letters
    // from before and one of the new ones. Without the space that is three, just enough to be
    // accepted.
    for (int i = 0; i < 12; i++)
        Hit(KeyCode::Backspace);
    EXPECT_FALSE(SeesText("At least") || SeesText("characters fit"));
    ClickAt({30, 360});
    Wait(0.5);
    EXPECT_EQ(Text("ChangeNameDialog/Input"), " Юля") << "a click beside it throws nothing away";
    Use("ChangeNameDialog/Accept");
    EXPECT_EQ(name(), "Юля");
    Get<GuiService>().Get<ChangeNameDialogModel>().Show();
    // Both keys come before the dialog has appeared. Neither may close it or accept the name, and
    // the old name must still be in the field afterwards.
    for (KeyCode key : {KeyCode::Escape, KeyCode::Return})
        Hit(key); // meant for what was there before
    WaitFor("ChangeNameDialog/Accept");
    Wait(0.3);
    EXPECT_EQ(Text("ChangeNameDialog/Input"), "Юля");
    Type("Marlo");
    Hit(KeyCode::Escape);
    Wait(0.5);
    EXPECT_FALSE(TryFind("ChangeNameDialog")) << "Escape closes it as its own key does";
    EXPECT_EQ(name(), "Юля");
}

TEST_F(AccountTest, OfTwoAccountsTheLastChoiceCountsAndNoneIsMadeByDismissing) {
    Account().Commands().ChangeName("Marlo");
    // Parsing the document gives a separate state, so the new name below makes a second account
    // and leaves the player's own alone.
    auto state = Meta::StateData::Parse(Account().State().ToJson());
    state->PlayerState->Name.Set("Old Marlo");
    auto other = Account().GetOtherState(state->ToJson());
    for (bool keepsLocal : {false, true}) {
        Task<bool> choice = SwitchProfileScenario(Client->Services(), other, {});
        WaitFor("SwitchProfileDialog/Server");
        EXPECT_FALSE(Find<InputTapComponent>("SwitchProfileDialog/Confirm").Interactable());
        Hit(KeyCode::Escape);
        // The opposite is picked first and the wanted one second: to keep the local account, the
        // server's is chosen, then the local. A dialog that kept the first choice would fail in
        // both rounds. That it is still there after Escape shows that it can't be dismissed.
        Use(keepsLocal ? "SwitchProfileDialog/Server" : "SwitchProfileDialog/Local");
        Use(keepsLocal ? "SwitchProfileDialog/Local" : "SwitchProfileDialog/Server");
        if (keepsLocal) Picture("switch_profile");
        Use("SwitchProfileDialog/Confirm");
        WaitUntil([&] { return choice.Done(); });
        // The task is done by now, so its value can be taken directly without a coroutine to await
        // it.
        EXPECT_EQ(choice.Result().operator co_await().await_resume(), keepsLocal);
    }
}

TEST_F(AccountTest, TheFirstVisitToTheCommunityIsRewarded) {
    EXPECT_FALSE(TryFind("CornerKeys/Social")) << "there is no page to visit";
    auto& networks = Account().Static().SocialNetworkStatic.SocialNetworkCollection;
    // The address is written into the static data that the account reads. The key in the corner
    // was absent without one, so the dialog is shown through its model.
    const_cast<std::string&>(networks.at(Tests::Id("SocialNetwork.Community")).Url) =
        "https://here/community";
    Get<GuiService>().Get<SocialDialogModel>().Show();
    WaitFor("SocialDialog/Visit");
    Wait(0.5);
    int before = Amount("Currency.Crystals");
    Picture("social_dialog");
    EXPECT_TRUE(Sees("SocialDialog/Gift"));
    Use("SocialDialog/Visit");
    Use("SocialDialog/Visit");
    // Both visits open the page, but the gift is given once: 20 crystals more and not 40.
    EXPECT_EQ(Opened.size(), 2u);
    EXPECT_EQ(Amount("Currency.Crystals"), before + 20);
    EXPECT_FALSE(TryFind("SocialDialog/Gift"));
}

} // namespace
