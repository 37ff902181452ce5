// What the player does by clicks, as his device and the backend keep it.
#include "network/social/auth_controller.h"
#include "tests/app/lobby/in_lobby.h"

using namespace Engine;
using namespace Quarvel;

namespace {

// Client and backend are compared as whole documents in canonical form, so a difference in any
// field shows without being named in a test.
class AgreementTest : public InLobby {
protected:
    std::string ClientsDocument() const { return Tests::Canonical(Account().State().ToJson()); }
    std::string BackendsDocument() {
        // The backend is asked once the sender has nothing under way, or its document might lack
        // the last commands. If it has none at all, value() throws and the test fails.
        WaitUntil([&] { return !Account().Sender->IsProcessSync().Peek(); }, "the backend's verdict");
        Task<std::optional<std::string>> asking = Get<AuthController>().GetServerState();
        WaitUntil([&] { return asking.Done(); }, "the backend's document");
        return Tests::Canonical(asking.operator co_await().await_resume().value());
    }
    // A new session changes these three by itself. They are set to 0 in both documents, so that
    // whatever else differs was lost or altered by the restart.
    static std::string WithoutSession(const std::string& document) {
        auto state = Meta::StateData::Parse(document);
        state->LastCommandId = 0;
        state->TechnicalState.CountSession.Set(0);
        state->PlayerState->StartSessionTime.Set(0);
        return Tests::Canonical(state->ToJson());
    }
    void ShowKestrel() {
        EnterRoom(RoomType::Heroes);
        Use("HeroCollectionScreen/Heroes/Hero[0]");
    }
};

TEST_F(AgreementTest, WhatIsBoughtRaisedAndClaimedOutlastsARestart) {
    SetAmount("Currency.Crystals", 100);
    SetAmount("Currency.KestrelCards", 10);
    Cheat().SetCounter(Tests::Id("Counter.SeasonTokens"), 480);

    Use("Purse/Coins/Plus");
    Use("Pages/Page[2]/Product[0]/Price");
    Use("AcceptPurchaseProductDialog/Price");
    WaitFor("RewardDialog/Take");
    EXPECT_EQ(Amount("Currency.Crystals"), 80); // the season's box may hold some
    Back(1);
    Back(1);
    ShowKestrel();
    Use("Right/Upgrade");
    Back(1);
    Back(2);
    EnterRoom(RoomType::SeasonPass);
    Use("Road/List/Level[0]/Free/Claim");

    const std::string before = ClientsDocument();
    EXPECT_EQ(Account().Mechanics().GetHeroLevel(Tests::Id("Hero.Kestrel")), 2);
    EXPECT_TRUE(Account().State().RoadsState->RoadCollection.ContainsKey(Tests::Id("Road.SeasonPass")));
    EXPECT_EQ(BackendsDocument(), before);
    Adjust = [](SettingsContainer& settings) { settings.Cheats->LastTutorialBlockToSkip = -1; };
    Restart();
    EXPECT_EQ(WithoutSession(ClientsDocument()), WithoutSession(before));
    // No allowance is made here: within one session both sides must agree on the session's values
    // as well.
    EXPECT_EQ(BackendsDocument(), ClientsDocument());
}

TEST_F(AgreementTest, WhatTheBackendRefusesIsToldAndTakenBack) {
    SetAmount("Currency.KestrelCards", 10);
    SetAmount("Currency.Coins", 500);
    ShowKestrel();
    const std::string agreed = BackendsDocument();

    // With sending held back, the upgrade takes effect on the client alone, and its price can be
    // seen to go. Once sending is on again, the backend refuses, and the client must return to the
    // document agreed on before, coins included.
    Account().Sender->SetAutoSendCommands(false);
    Use("Right/Upgrade");
    EXPECT_LT(Amount("Currency.Coins"), 500);
    Account().CommandsTech().ChangeError();
    ExpectError("No synchronize server and client state changes");
    Account().Sender->SetAutoSendCommands(true);
    WaitForText("out of step with the server");
    EXPECT_EQ(ClientsDocument(), agreed);

    Use("ErrorDialog/Ok");
    WaitForStart();
    WaitForLobby();
    EXPECT_EQ(Text("Purse/Coins/Label"), "500");
    EXPECT_EQ(BackendsDocument(), ClientsDocument());
}

} // namespace
