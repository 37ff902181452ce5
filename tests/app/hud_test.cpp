// What a player reads on the screen during a match.
#include <gmock/gmock.h>

#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "tests/app/match_on_screen.h"

using namespace Engine;
using namespace Quarvel;
using testing::HasSubstr;
using namespace Tests;

namespace {

TEST(Hud, KeysAndClicksUseAnAbilityThroughItsButtonUntilItIsSpent) {
    MatchOnScreen match(MatchOnScreen::Record("Arena", Lynx));
    Tests::Player& player = match.Player;
    player.WaitForText("Get ready");
    player.Wait(0.5);
    player.Picture("hud_waiting");
    match.WaitForSpawn();
    EXPECT_FALSE(player.SeesText("Get ready"));
    EXPECT_EQ(player.Text("First/Stacks"), "2");

    player.Hit(KeyCode::Q);
    player.WaitUntil([&] { return player.Text("First/Stacks") == "1"; }, "the first use", 2);
    // The face is kept as a reference, so both waits read its live alpha. It has to be back at 1
    // before the button is tapped for the second use, and to drop below 1 once the stacks are at
    // 0.
    auto& face = player.Find<Ui::CanvasGroup>("First/Face");
    player.WaitUntil([&] { return face.Alpha == 1; }, "the cooldown", 4);
    player.Tap("First");
    player.WaitUntil([&] { return player.Text("First/Stacks") == "0"; }, "the second use", 2);
    player.WaitUntil([&] { return face.Alpha < 1; }, "it to look spent", 1);

    player.Hit(KeyCode::Space);
    EXPECT_EQ(player.Text("Ultimate/Notice"), "Still charging");
}

TEST(Hud, HitsAddUpOnTheEnemysBarAndAKillIsCountedAndListed) {
    MatchOnScreen match(MatchOnScreen::Record("Arena", Lynx));
    Tests::Player& player = match.Player;
    MatchFacade& facade = match.Facade();
    match.WaitForSpawn();
    EXPECT_TRUE(player.Sees("PointScore") && player.Sees("Edges/Ring") && !player.TryFind("Hud/Gem"));

    const int me = facade.PlayerNetworkId(), enemy = facade.Helper.PlayerIds().back();
    facade.Events.DamageEvent(me, enemy, 30, false);
    facade.Events.DamageEvent(me, enemy, 45, false);
    // Somebody else's 500 must stay out of the sum: the player's own hits make 30 + 45 = 75, and
    // Contains asks for a text that is exactly "75".
    facade.Events.DamageEvent(facade.Helper.PlayerIds()[1], enemy, 500, false);
    player.Frames();
    EXPECT_THAT(player.Texts("World"), testing::Contains("75"));

    std::optional<MatchResultLog> kill;
    Watch<IMatchLogOutputComponent> log;
    log.On<"Data">([&](const MatchResultLog& line) {
        if (line.LogType == MatchLogType::FinishHit) kill = line;
    });
    Subscription binding = facade.Bind(facade.Helper.EnvironmentNetworkId, log);
    bool wasLossSeen = false;
    // A bar shows a loss while its second margin is more than 5 ahead of the first: 46 over 40
    // counts, 45 over 40 doesn't. Images without a material are passed over.
    auto showsLoss = [](const Ui::Image* image) {
        const Material* bar = image->Material.Get();
        return bar && bar->GetFloat("_Margin2") > bar->GetFloat("_Margin1") + 5;
    };
    // The kill is checked before a round begins, so the round that brings it still counts for
    // wasLossSeen. The limit of 7200 rounds ends the loop if nobody falls.
    for (int frame = 0; !kill && frame < 60 * 120; frame++) {
        match.Fight();
        wasLossSeen |= std::ranges::any_of(player.Find("World").FindAllInTree<Ui::Image>(), showsLoss);
    }
    // An ASSERT, as kill is dereferenced below and an empty one must stop the test here.
    ASSERT_TRUE(kill);
    EXPECT_TRUE(wasLossSeen) << "what he has just hit away stays on the bar for a moment";
    player.Wait(0.3);
    player.Picture("hud_point");
    const std::string victim = facade.Helper.GetPlayerName(kill->TargetId);
    EXPECT_THAT(player.Text("Feed"), HasSubstr(victim));
    player.Hit(KeyCode::Tab);
    player.Wait(0.4);
    EXPECT_THAT(player.Text("Info/Players"), testing::ContainsRegex(victim + " [0-9]+ 1"));
}

TEST(Hud, TheRaceForGemsHasItsOwnScoreAndMarker) {
    MatchOnScreen match(MatchOnScreen::Record("GemGrab", Lynx));
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    player.WaitUntil([&] { return player.Sees("Edges/Gem"); }, "the marker, which comes calmly", 2);
    EXPECT_TRUE(!player.TryFind("PointScore") && !player.TryFind("Edges/Task"));
    EXPECT_EQ(player.Text("GemScore"), "0 0");
    // The score is looked up on each thirtieth frame, as the first half of the condition spares
    // the others the search. A gem counted on frame 31 ends the loop at frame 60.
    for (int frame = 0; frame < 60 * 120 && (frame % 30 != 0 || player.Text("GemScore") == "0 0"); frame++)
        match.Fight();
    EXPECT_NE(player.Text("GemScore"), "0 0");
    player.Picture("hud_gems");
}

} // namespace
