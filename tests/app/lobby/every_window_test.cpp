// One walk through all windows, each opened as a player opens it. It leaves build/pictures/window_NAME.png.
#include <fstream>

#include "client/gui/gui_service.h"
#include "devtools/emulation/emulated_backend.h"
#include "engine/scenes/assets.h"
#include "tests/app/lobby/in_lobby.h"

using namespace Engine;
using namespace Quarvel;

namespace {

// Walks through the windows while keeping a list of those not seen yet. The list starts with every
// registered window kind, See strikes one off, and what is left at the end fails the test, so a
// newly registered window fails it until some step gets there. The steps share one client and
// account, and each starts from where the one before left them.
class EveryWindowTest : public InLobby {
protected:
    EveryWindowTest() {
        // Keyed by the bare file name of the template, which is what See takes and what the
        // pictures are named after.
        for (const WindowKind* kind : ViewPaths::All())
            _unseen[std::filesystem::path(kind->Path).filename()] = kind;
    }
    // The fixture is destroyed while its test still counts as running, so these failures belong to
    // it. They are reported one by one, also when the walk broke off early.
    ~EveryWindowTest() override {
        for (const auto& [name, kind] : _unseen)
            ADD_FAILURE() << name << " was not reached";
    }

    /// By the file name of its template.
    void See(const std::string& window, double settling = 1) {
        // The scene is searched by the name of the template's root object, which needn't be the
        // file name. at() throws for an unknown window and for one already struck off, so See
        // works once per window.
        std::string root = Assets::Load<SceneObject>(_unseen.at(window)->Path)->Name;
        auto isShown = [&] { return TryFind(root) && Find(root).Find<BaseView>(); };
        WaitUntil(isShown, window, 600);
        Wait(settling);
        Pictures("window_" + window);
        // Checked again after the picture, since a window that closed in the meantime would leave
        // a picture of something else.
        EXPECT_TRUE(isShown()) << window << " went before its picture was taken";
        _unseen.erase(window);
    }
    void Use(std::string_view path) {
        WaitFor(path);
        Click(path);
        Wait(0.5);
    }
    void Back() {
        Hit(KeyCode::Escape);
        Wait(0.6);
    }
    /// By the key of its frame, if it has one.
    void Leave(const std::string& window) {
        // These paths start with the name in the scene. Without either key Escape is pressed, and
        // then nothing waits for the window to go.
        for (const char* key : {"/Header/Back", "/Panel/Close"}) {
            if (!TryFind(window + key)) continue;
            Use(window + key);
            return WaitUntilGone(window);
        }
        Back();
    }
    /// Twice, since both its own key and Escape lead out of it.
    void Visit(std::string_view key, const std::string& window) {
        Use(key);
        See(window);
        Leave(window);
        // The second round can't use See, which has already struck the window off. The key must be
        // within reach again once the window is closed.
        Use(key);
        WaitUntil([&] { return Sees(window); }, window); // not all cover the middle
        Wait(1);
        Back();
        WaitUntilGone(window);
    }

    void TheShip() {
        See("LobbyScreen");
        // With nothing open above the lobby, Escape brings up the question whether to exit.
        Back();
        See("ExitDialog");
        Leave("ExitDialog");
        Visit("Card/Player/Rename", "ChangeNameDialog");
    }

    void TheHeroes() {
        EnterRoom(RoomType::Heroes);
        See("HeroCollectionScreen");
        Use("HeroCollectionScreen/Heroes/Hero[0]");
        See("HeroInfoScreen");
        Visit("Left/Story", "HeroStoryDialog");
        Visit("Right/Abilities/0", "AbilityInfoDialog");
        Visit("Left/Customize", "HeroCustomizationScreen");
        Leave("HeroInfoScreen");
        Leave("HeroCollectionScreen");
    }

    void TheShop() {
        SetAmount("Currency.Crystals", 20);
        EnterRoom(RoomType::Shop);
        See("ShopScreen");
        Use("Pages/Page[0]/Product[0]/Price");
        See("RewardSequenceScreen", 1.5);
        // The sequence takes an unknown number of steps, so Escape is pressed until it is gone.
        while (TryFind("RewardSequenceScreen"))
            Back();
        Use("ShopScreen/Tab3");
        Use("Pages/Page[2]/Product[0]/Price");
        See("AcceptPurchaseProductDialog");
        Use("AcceptPurchaseProductDialog/Price");
        See("RewardDialog");
        Leave("RewardDialog");
        // With nothing left, the same product still opens its acceptance dialog, but the price in
        // there now leads to the dialog on missing currency. The acceptance stays open beneath,
        // which lets Visit press the price twice.
        SetAmount("Currency.Crystals", 0);
        Use("Pages/Page[2]/Product[0]/Price");
        Visit("AcceptPurchaseProductDialog/Price", "NotEnoughCurrencyDialog");
        Leave("AcceptPurchaseProductDialog");
        Leave("ShopScreen");
    }

    void TheRoads() {
        SetAmount("Currency.Crystals", 500);
        Cheat().SetCounter(Tests::Id("Counter.SeasonTokens"), 300);
        EnterRoom(RoomType::Quest);
        See("QuestScreen");
        Visit("QuestScreen/Help", "ScreenInfoDialog");
        Use("Rooms/Bar/SeasonPass");
        See("SeasonPassScreen");
        Visit("SeasonPassScreen/Help", "RoadInfoDialog");
        Visit("SeasonPassScreen/Skip", "AcceptPurchaseDialog");
        Visit("SeasonPassScreen/Premium/Buy", "BuyBattlePassPlusDialog");
        Use("Rooms/Bar/Rating");
        See("RatingScreen");
        Leave("RatingScreen");
        // The rating was reached through the bar and left by its key; now it is entered as a room
        // and left by Escape.
        EnterRoom(RoomType::Rating);
        Back();
        WaitUntilGone("RatingScreen");
        EnterRoom(RoomType::Profile);
        See("ProfileScreen");
        Use("ProfileScreen/Tabs/Own");
        Visit("ProfileScreen/Customize", "ProfileCardCustomizationScreen");
        Back();
    }

    void TheFriends() {
        Get<EmulateConnectionSystem>().SendEvent(Protocol::RemoteCommandsAddedEvent{
            {{1000, "ReceiveInviteRequest", Meta::MakeArguments(std::string("test_1"))}}});
        Use("Invite/Accept");
        Wait(6);
        // Has to be set before the friends' screen opens, since the emulated backend gives no id
        // and the screen then has none to copy.
        const_cast<std::string&>(Account().State().TechnicalState.PublicId) =
            "QV-1234"; // as a real backend does
        EnterRoom(RoomType::Friends);
        See("FriendsScreen");
        Use("FriendsScreen/Copy");
        See("AdviceDialog");
        // An advice has no key to leave by; it goes by itself.
        WaitUntilGone("AdviceDialog");
        Visit("Friend/Remove", "ConfirmActionDialog");
        Leave("FriendsScreen");
    }

    void AMatch() {
        ShortenMatches(10);
        WaitForLobby();
        const auto& networks =
            Account().Static().SocialNetworkStatic.SocialNetworkCollection; // no page is packaged
        const_cast<std::string&>(networks.at(Tests::Id("SocialNetwork.Community")).Url) =
            "https://here/community";
        // Click and not Use, whose extra half second would be lost for the picture of a loading
        // screen.
        Click("PlayButton/Play");
        See("LoadingMatchScreen");
        WaitUntil([&] { return IsInMatch(); }, "the match");
        See("MatchEnvironment");
        WaitUntil([&] { return TryFind("ResultScreen"); }, "the result", 600);
        if (TryFind("ResultScreen/Continue")) Use("ResultScreen/Continue");
        WaitFor("ResultScreen/Leave");
        See("MatchResultScreen");
        Visit("ResultScreen/Statistics", "MatchResultDialog");
        Click("ResultScreen/Leave");
        See("LoadingScreen", 0.4);
        WaitForLobby();
        Visit("CornerKeys/Social", "SocialDialog");
    }

    /// The emulated backend has no other account that could own the sign-in, so a cheat leads there.
    void TheOtherProfile() {
        // The cheats are reached under these settings. The name is cleared at the end so that
        // later launches use the usual ones again.
        SettingsName = "Development";
        Launch();
        Use("LoginPanel/Dev/Continue");
        WaitForStart();
        WaitForLobby();
        Use("DebugPanel/ShowCheats");
        Use("Cheats/Tabs/Technical");
        Use("Cheats/Search/Input");
        Type("SwitchProfile");
        Hit(KeyCode::Return);
        Use("Cheats/List/ShowSwitchProfileDialog/Send");
        if (TryFind("Cheats/Tabs")) Use("Cheats/Close");
        See("SwitchProfileDialog");
        SettingsName.clear();
    }

    /// With a backend that takes its time, and fails at first.
    void TheEndOfTheAccount() {
        // Set before the restart, so that the new client starts with the delay. The 1500 ms keep
        // the busy dialog up long enough to be seen.
        Adjust = [](SettingsContainer& settings) { settings.Emulate->NetworkDelay = 1500; };
        Restart();
        // Registered after the restart, because it has to go to the backend of the new client.
        Get<EmulateConnectionSystem>().Register<Protocol::DeleteAccountRequest>(
            [](auto&) -> Protocol::DeleteAccountResponse { throw std::runtime_error("out to lunch"); });
        Use("CornerKeys/Settings");
        See("SettingsScreen");
        Use("Tabs/Account");
        Use("Delete/Key");
        See("DeleteAccountDialog");
        Use("DeleteAccountDialog/Next");
        Use("DeleteAccountDialog/Delete");
        // No settling time, since this dialog stands only until the failure arrives.
        See("PerformingOperationDialog", 0);
        See("ErrorDialog");
        EXPECT_THAT(TakeErrors(), testing::Contains(testing::HasSubstr("account deletion")));
    }

    void TheLostAccount() {
        // The client is stopped first, so that it neither holds the stored account nor writes it
        // again over the garbage.
        Quit();
        for (const auto& stored : std::filesystem::directory_iterator(Folder / "Preferences"))
            if (stored.path().string().find("state_Release.") != std::string::npos)
                std::ofstream(stored.path()) << "garbage";
        Launch();
        See("LostAccountDialog");
        TakeErrors();
    }

    void TheFirstStart() {
        // Emptying the whole folder leaves the next launch without an account or preferences, as
        // on a new device.
        Quit();
        for (const auto& stored : std::filesystem::directory_iterator(Folder))
            std::filesystem::remove_all(stored);
        Launch();
        See("StartDialog");
    }

private:
    std::map<std::string, const WindowKind*> _unseen;
};

// The order matters: the last three steps go for the account itself, by a failing deletion, by
// spoiling its stored state and by wiping the folder, so nothing that needs the lobby can follow
// them.
TEST_F(EveryWindowTest, IsReachedByAPlayer) {
    TheShip();
    TheHeroes();
    TheShop();
    TheRoads();
    TheFriends();
    AMatch();
    TheOtherProfile();
    TheEndOfTheAccount();
    TheLostAccount();
    TheFirstStart();
}

} // namespace
