// A match as the whole client shows it: with the player's own heroes and quests, and with its end.
#include "devtools/cheats/meta_cheat_logic.h"
#include "devtools/emulation/emulate_connection_system.h"
#include "engine/input/input.h"
#include "engine/motion/animator.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/renderer.h"
#include "network/match/match_service.h"
#include "presentation/models/quests_model.h"
#include "tests/app/end_steps.h"
#include "tests/app/lobby/in_lobby.h"

using namespace Engine;
using namespace Quarvel;

namespace {

using MatchInClient = InLobby;

TEST_F(MatchInClient, HeChoosesAmongHisHeroesAndTheEndComesStepByStep) {
    // The id of the hero and that of a perk of hers, which the setup below selects.
    constexpr int Wisp = 3109, HerPerk = 9921;
    UnlockAll();
    MetaCheatLogic(Client->Services()).GiveEverything();
    Account().Commands().SelectPerk(HerPerk);
    Account().Commands().EquipCosmeticsItem(Tests::Id("CosmeticsItem.WispSkinFestive"));
    Wait(1);
    // Takes whichever career quest she has now or would have next, so the test needs no fixed id
    // for it.
    Cheat().ActivateCareerQuest(Get<QuestsModel>().GetCurrentOrNextCareerQuest(Wisp)->Data->Id, Wisp);
    ShortenMatches(25);
    EnterMatch();
    WaitForText("Choose your hero");
    Wait(0.5);
    EXPECT_TRUE(Sees("Tray/Hero[0]/Rim")) << "who chooses nobody sees whom he gets";
    // Keys count from 1 and the tray from 0, so the key 9 chooses Hero[8].
    Hit(KeyCode::Digit9);
    Wait(0.5);
    EXPECT_TRUE(Sees("Tray/Hero[8]/Rim"));
    EXPECT_TRUE(Sees("Tray/Hero[8]/Perks"));
    EXPECT_EQ(Text("HeroChange/Quests"), "Play matches 0/3");
    Pictures("match_choose");
    const auto* figure = Find("RawImageVisualizer/Common_1/Pivot").FindInTree<Animator>();
    // Stops the test here if no figure is shown, as the next line dereferences it.
    ASSERT_TRUE(figure);
    EXPECT_EQ(figure->Object().Find<MeshRenderer>()->Model->Name(), "AltBody") << "as she is dressed";

    // The pointer is free while he chooses and is captured once he plays, so the capture marks the
    // spawn.
    WaitUntil([] { return MainInput().IsPointerCaptured(); }, "the spawn");
    Wait(0.5);
    EXPECT_FALSE(TryFind("RawImageVisualizer/Common_1")) << "nobody looks at her now";
    Hit(KeyCode::Tab);
    Wait(0.5);
    Pictures("match_info");
    // Kept for the end scene, where his name tells which stand is his.
    const std::string name = Text("Info/Allies/Player/Name");
    // The first Escape only closes the table; it takes a second one to open the settings.
    Hit(KeyCode::Escape);
    EXPECT_FALSE(TryFind("Hud/Info") || TryFind("SettingsScreen"));
    Hit(KeyCode::Escape);
    WaitFor("SettingsScreen/Quit");
    EXPECT_FALSE(MainInput().IsPointerCaptured());
    Hit(KeyCode::T);
    EXPECT_FALSE(TryFind("Taunts/Choice")) << "the window has the keys";
    EXPECT_FALSE(Sees("Hud/First")) << "it would be read among the window's own keys";
    Hit(KeyCode::Escape);
    WaitUntil([] { return MainInput().IsPointerCaptured(); }, "the pointer", 2);
    EXPECT_TRUE(Sees("Hud/First"));

    // Begins to record before the match can end, so that the first step is in the list too.
    Tests::EndSteps steps;
    WaitUntil([&] { return steps.AreDone(); }, "the result", 120);
    // The order matters: the match is unbound behind the loading screen, and that is hidden only
    // after the result is there.
    EXPECT_THAT(steps.Names, testing::ElementsAre("ShowLoading", "Unbind", "ShowMatchResultScreen",
                                                  "ShowAsync", "HideLoading", "Wait"));
    EXPECT_FALSE(MainInput().IsPointerCaptured());
    Wait(1.5);
    Picture("match_stands");
    // Tells whether the name over a stand is his. The stand's place on the screen goes from 0 to
    // 1, so it is multiplied by the width: 0.25 on a screen 1600 wide is 400. The label whose
    // centre is within 2 of that belongs to the stand, and with no such label the answer is no.
    auto isHis = [&](const char* stand) {
        const float x = Find<Camera>("End scene/Camera").WorldToViewportPoint(Find(stand).Position()).x;
        for (int index = 0; index < 6; index++) {
            const std::string label = fmt::format("Names/NameLabel[{0}]", index);
            if (std::abs(BoxOf(label).Center().x - x * MainScreen().Size().x) < 2)
                return Text(label + "/Name") == name;
        }
        return false;
    };
    // His team may have won or lost, so the first stand of either line will do.
    EXPECT_TRUE(isHis("First/1/Front") || isHis("Second/1/Front")) << "the first stand of his line";

    WaitFor("ResultScreen/Statistics"); // once all names have been seen
    Click("ResultScreen/Statistics");
    WaitFor("MatchResultDialog/Close");
    Wait(0.5);
    EXPECT_TRUE(Sees("MatchResultDialog/Allies/Hero") && Sees("MatchResultDialog/Enemies/Hero"));
    Picture("match_statistics");
}

TEST_F(MatchInClient, ALostLineToTheBackendCostsHimNothing) {
    UnlockAll();
    ShortenMatches(6);
    // The match has to come through the backend, or cutting the line to it would prove nothing.
    ASSERT_FALSE(Get<MatchService>().IsLocalMatchmaking());
    ExpectError("the line is cut");
    // Cuts the line at four moments after the click on Play, from a fraction of a second to well
    // after a match of 6 would have begun.
    for (double moment : {0.3, 2.0, 5.0, 12.0}) {
        const int before = Amount("Counter.Matches");
        WaitFor("PlayButton/Play");
        Wait(1); // it comes where he has just left the result
        Click("PlayButton/Play");
        Wait(moment);
        Get<EmulateConnectionSystem>().Disconnect(NetworkError("the line is cut"));
        LeaveResult();
        WaitForLobby();
        // Counted exactly once: neither lost with the line nor applied again when it is back.
        EXPECT_EQ(Amount("Counter.Matches"), before + 1) << moment;
    }
}

} // namespace
