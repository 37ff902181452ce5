// A match as the whole client shows it: with the player's own heroes and quests, and with its end.
#include "devtools/cheats/meta_cheat_logic.h"
#include "engine/input/input.h"
#include "foundation/analytics/analytic_event.h"
#include "presentation/models/quests_model.h"
#include "tests/app/lobby/in_lobby.h"

using namespace Engine;
using namespace Quarvel;

namespace {

struct EndSteps final : IAnalyticSystem {
    void SendEvent(const AnalyticEvent& event) override {
        if (event.Type != AnalyticEventType::MatchEndStep) return;
        Names.push_back(*event.Lists->ParamsObject.at(0).second.As<std::string>());
    }
    std::vector<std::string> Names;
};

using MatchInClient = InLobby;

TEST_F(MatchInClient, HeChoosesAmongHisHeroesAndTheEndComesStepByStep) {
    constexpr int Wisp = 3109, HerPerk = 9921;
    UnlockAll();
    MetaCheatLogic(Client->Services()).GiveEverything();
    Account().Commands().SelectPerk(HerPerk);
    Wait(1);
    Cheat().ActivateCareerQuest(Get<QuestsModel>().GetCurrentOrNextCareerQuest(Wisp)->Data->Id, Wisp);
    ShortenMatches(25);
    EnterMatch();
    WaitForText("Choose your hero");
    Wait(0.5);
    Hit(KeyCode::Digit9);
    Wait(0.5);
    EXPECT_TRUE(Sees("Tray/Hero[8]/Rim"));
    EXPECT_TRUE(Sees("Tray/Hero[8]/Perks") && Sees("HeroChange/Quests"));
    Pictures("match_choose");

    WaitUntil([] { return MainInput().IsPointerCaptured(); }, "the spawn");
    Hit(KeyCode::Tab);
    Wait(0.5);
    Pictures("match_info");
    Hit(KeyCode::Escape);
    EXPECT_FALSE(TryFind("Hud/Info") || TryFind("SettingsScreen"));
    Hit(KeyCode::Escape);
    WaitFor("SettingsScreen/Quit");
    EXPECT_FALSE(MainInput().IsPointerCaptured());
    Hit(KeyCode::T);
    EXPECT_FALSE(TryFind("Taunts/Choice")) << "the window has the keys";
    Hit(KeyCode::Escape);
    WaitUntil([] { return MainInput().IsPointerCaptured(); }, "the pointer", 2);

    EndSteps steps;
    Subscription hearing = AnalyticHandler::SetAnalyticSystem(steps);
    WaitUntil([&] { return std::ranges::count(steps.Names, "Wait"); }, "the result", 120);
    EXPECT_THAT(steps.Names, testing::ElementsAre("ShowLoading", "Unbind", "ShowMatchResultScreen",
                                                  "ShowAsync", "HideLoading", "Wait"));
    EXPECT_FALSE(MainInput().IsPointerCaptured());
    Wait(1.5);
    Picture("match_stands");
}

} // namespace
