// The parts of the HUD that the player works, and those that tell him what happens around him.
#include <gmock/gmock.h>

#include "client/view_components/states/state_component.h"
#include "engine/input/simulated_input.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/renderer.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "foundation/characters/character.h"
#include "presentation/match/canvas_system.h"
#include "presentation/match_views/hud/objective_hints.h"
#include "presentation/match_views/level/breakable_view.h"
#include "simulation/hazards/laser_data.h"
#include "simulation/shared/capture_point_data.h"
#include "tests/app/staged_match.h"
#include "tests/support/meta_account.h"

using namespace Engine;
using namespace Quarvel;
using testing::HasSubstr;
using namespace Tests;

namespace {

// Gives the id of the kind of hero that the player has in the match right now. Tests compare it
// before and after a spawn to see whether a choice has counted.
int KindInPlay(const StagedMatch& match) {
    return match.Facade().Helper.GetHeroId(match.HeroOf(Me));
}

/// Of those elements of a list, or of that part of each, that can be seen.
std::vector<Ui::Box> SeenBoxes(Tests::Player& player, const char* list, const char* part = "") {
    // Counts up until an index isn't found. Hidden elements are skipped but don't end the walk, so
    // the place in the result isn't the index on the screen. With the part "/Body/Bar" the third
    // path is World/Near[2]/Body/Bar.
    std::vector<Ui::Box> boxes;
    for (int i = 0; player.TryFind(fmt::format("{}[{}]", list, i)); i++)
        if (const std::string path = fmt::format("{}[{}]{}", list, i, part); player.Sees(path))
            boxes.push_back(player.BoxOf(path));
    return boxes;
}

/// Not so what has stepped back behind another's.
bool IsInFront(const Tests::Player& player, const std::string& path) {
    // What has no group of its own counts as fully opaque. With a group, an alpha of 0.9 or less
    // means that it has stepped back, although Sees() may still say yes.
    const auto* group = player.Find(path).Find<Ui::CanvasGroup>();
    return player.Sees(path) && (!group || group->Alpha > 0.9f);
}

// Like SeenBoxes() for the bars, but without the faded ones. Those may lie under others, so only
// the result of this one has to be free of overlaps.
std::vector<Ui::Box> BarsInFront(Tests::Player& player) {
    std::vector<Ui::Box> boxes;
    for (int i = 0; player.TryFind(fmt::format("World/Near[{}]", i)); i++)
        if (const std::string path = fmt::format("World/Near[{}]/Body/Bar", i); IsInFront(player, path))
            boxes.push_back(player.BoxOf(path));
    return boxes;
}

// Screen y grows upwards, so the smallest upper edge belongs to the lowest bar. If no bar is seen,
// the height of the screen comes back, and checks that the bar is below something fail as they
// should.
float TopOfOwnBar(Tests::Player& player) {
    float top = Screen::UsualSize.y;
    for (const Ui::Box& box : SeenBoxes(player, "World/Near", "/Body/Bar"))
        top = std::min(top, box.Max.y); // his is the lowest
    return top;
}

// Compares each pair once: with three boxes these are 1 and 0, 2 and 0, 2 and 1. A list with one
// box or none passes, so a caller who needs a certain number has to check that himself.
void ExpectApart(const std::vector<Ui::Box>& boxes) {
    for (std::size_t a = 0; a < boxes.size(); a++)
        for (std::size_t b = 0; b < a; b++)
            EXPECT_TRUE(boxes[a].Within(boxes[b]).IsEmpty()) << a << " lies over " << b;
}

/// At first it lies at the top of the picture, and bars there make way.
void WaitUntilToldWhatToDo(Player& player) {
    // It has to be seen before its going can be awaited, as it is also out of sight before it has
    // come.
    player.WaitUntil([&] { return player.Sees("Hud/Hint"); }, "what to do", 2);
    player.WaitUntil([&] { return !player.Sees("Hud/Hint"); }, "it to go", 3);
}

/// On the screen.
float FeetOf(const StagedMatch& match) {
    // A hero's position is taken as one unit above the ground, hence the step down. The viewport
    // gives a share of the screen, so 0.5 becomes half its height, in the same units as the boxes.
    constexpr glm::vec3 middle(0, 1, 0);
    const glm::vec3 feet = match.Hero().Object().Position() - middle;
    return match.Facade().Canvas.Camera()->WorldToViewportPoint(feet).y *
           static_cast<float>(Screen::UsualSize.y);
}

// Follows one choice from the countdown to the first spawn, and then two choices during one death,
// of which the later must win. In between it checks what a player who is out may see, hear and
// click.
TEST(HudPanels, AHeroChosenWhileDeadComesWithTheNextSpawn) {
    StagedMatch match("Arena");
    for (int ally : {Ally, Ally + 1})
        match.Hold(ally, {-10, 6.f * static_cast<float>(ally)}); // his name hides nobody
    Tests::Player& player = match.Player;
    player.WaitForText("Get ready");
    player.Wait(0.5);
    player.Hit(KeyCode::Digit1);
    player.Wait(0.5);
    player.Picture("hud_choose");
    match.WaitForSpawn();
    // An ASSERT, because everything after it builds on this hero: the later checks want to see him
    // kept until the next spawn.
    ASSERT_EQ(KindInPlay(match), Kestrel);
    EXPECT_TRUE(MainInput().IsPointerCaptured());
    EXPECT_FALSE(player.Sees("HeroChange"));
    // Read after the first spawn, so that the choice made during the countdown isn't part of the
    // difference below.
    const int repicks = match.Facade().Events.CountRepick;
    player.WaitUntil([&] { return player.Sees("Hud/Hint"); }, "what to do", 2);

    match.Kill(Me, Enemy);
    player.Wait(0.3);
    player.Hit(KeyCode::Digit2);
    player.Wait(0.3);
    EXPECT_TRUE(player.Sees("Tray/Hero[1]/Rim")) << "he has known at once whom he wants";
    EXPECT_FALSE(player.SeesText("Back in the fight")) << "he is still in the air";
    EXPECT_FALSE(player.Sees("Hud/Hint")) << "it was for who can run";
    player.WaitForText("Back in the fight");
    player.Wait(0.5);
    EXPECT_EQ(match.Sounds.count("Fall"), 1) << "his body";
    EXPECT_EQ(match.Sounds.count("Down"), 1) << "his misfortune";
    EXPECT_FALSE(MainInput().IsPointerCaptured());
    player.Click("Tray/Hero[2]");
    player.Wait(0.5);
    player.Picture("hud_dead");
    EXPECT_THAT(player.Text("HeroChange"), HasSubstr("Quill")) << "on the hero that he has taken";
    EXPECT_TRUE(player.Sees("Tray/Hero[2]/Rim"));
    // Two other heroes have been chosen by now, but the change waits for the spawn.
    EXPECT_EQ(KindInPlay(match), Kestrel);
    EXPECT_FALSE(player.TryFind("First/Stacks"));
    // The thumb goes down and moves 100 upwards while he is still out. It isn't lifted until the
    // end, so after the spawn no new touch tells the game where to go; the joystick has to take up
    // the one that is there.
    Simulate::FingerDown(0, {200, 200});
    player.Frames(2);
    Simulate::FingerMove(0, {200, 300});

    match.WaitForSpawn();
    EXPECT_EQ(KindInPlay(match), Lynx);
    EXPECT_EQ(player.Text("First/Stacks"), "2");
    // The key and the click were two choices in one death, yet just one change of hero is counted.
    EXPECT_EQ(match.Facade().Events.CountRepick, repicks + 1);
    const glm::vec2 hero = match.Facade().Canvas.WorldToCanvas(match.Hero().Object().Position());
    EXPECT_NEAR(hero.x, 0, 10) << "the camera";
    EXPECT_LT(TopOfOwnBar(player), FeetOf(match)) << "his bar hides nobody";
    const glm::vec3 spawn = match.Hero().Object().Position();
    player.WaitUntil([&] { return glm::distance(match.Hero().Object().Position(), spawn) > 1; },
                     "him to follow the thumb that was there first");
    Simulate::FingerUp(0, {200, 300});
}

TEST(HudPanels, WhoIsOutHearsWhatToDoWhenHeIsBack) {
    StagedMatch match("Arena", Lynx);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.CalmBots();
    player.WaitForText("The point is open");
    match.Kill(Me, Enemy);
    player.Wait(1);
    // The point changes hands while he is out. That the pointer is captured only a few frames
    // after the text appears shows that the hint has waited for his return.
    match.The<CapturePointData>().OwnerTeam = Team::Team2;
    player.WaitForText("Take it back");
    player.Frames(5);
    EXPECT_TRUE(MainInput().IsPointerCaptured()) << "he can follow it";
}

TEST(HudPanels, WhoIsOutIsToldWhoOrWhatGotHim) {
    for (auto [modifier, danger] : {std::pair(MatchModifierType::Laser, "The laser got you"),
                                    {MatchModifierType::ExplosiveBarrels, "A barrel got you"},
                                    {MatchModifierType::Winds, "An accident got you"}}) {
        StagedMatch match("Arena", Kestrel, ConnectType::Local, modifier);
        Tests::Player& player = match.Player;
        match.CalmBots();
        // Each modifier goes through three deaths: by nobody, by an enemy, and by nobody again.
        // The third one shows that the enemy's name doesn't stay from the death before. Deaths by
        // nobody must name the danger that belongs to the modifier.
        for (int killer : {Nobody, Enemy, Nobody}) {
            match.WaitForSpawn();
            match.Kill(Me, killer);
            player.WaitUntil([&] { return player.Sees("Waiting/By"); }, "the news", 3);
            player.Wait(0.5);
            EXPECT_EQ(player.Text("Waiting/By"), killer == Enemy ? "Sable got you" : danger);
            player.Picture(fmt::format("hud_out_{0}_{1}", EnumText(modifier), killer));
        }
    }
}

TEST(HudPanels, WhomTheLaserIsCloseToIsToldToRun) {
    StagedMatch match("MovingPoint");
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, {-15, 4});
    player.Wait(0.5);
    // Written straight into the match's data, so that the test needn't wait for the laser's own
    // time.
    match.The<LaserDynamicData>().RemainingTime = 0; // a wave begins
    player.WaitForText("Laser! Run!");
    player.Picture("hud_laser");
    // From x -15 to 15 he is far from where the warning came, so it has to go within a second.
    // Back at -15 it returns, which the last check needs: a warning must be there before his death
    // can end it.
    match.Hold(Me, {15, 4});
    player.WaitUntil([&] { return !player.SeesText("Laser! Run!"); }, "him to have left it behind", 1);
    match.Hold(Me, {-15, 4});
    player.WaitForText("Laser! Run!");
    match.Kill(Me, Nobody);
    player.WaitUntil([&] { return !player.SeesText("Laser! Run!"); }, "it to warn nobody who is out", 0.3);
}

TEST(HudPanels, TheOwnBarLiesOverNothingOfWhoIsKnockedOver) {
    StagedMatch match("Arena", Lynx);
    match.WaitForSpawn();
    match.CalmBots();
    match.Player.Wait(1);
    match.KnockDown(Me, 1);
    // Looks the character up anew at each call, so that every round of the loop sees his current
    // state.
    const auto body = [&]() -> const CharacterRuntimeInfo& {
        return *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Me))->RuntimeInfo();
    };
    match.Player.WaitUntil([&] { return body().IsRagdoll; }, "his fall", 2);
    // Holds the height from the round before. The first round has none and is compared with
    // itself, which gives a difference of 0.
    std::optional<float> before;
    // Sixty rounds of two frames are 120 frames in all.
    for (int i = 0; i < 60; i++) { // until he stands again
        match.Player.Frames(2);
        const float bar = TopOfOwnBar(match.Player);
        for (SkeletonSlot part : {SkeletonSlot::Head, SkeletonSlot::FootLeft, SkeletonSlot::FootRight}) {
            const glm::vec3 place = body().TryGetTransform(part)->Position();
            // The bar is compared with bones and not with the object's position, because a body
            // that tumbles has its head and feet somewhere else in every frame. The bar's upper
            // edge must be below all three.
            const float seen = match.Facade().Canvas.Camera()->WorldToViewportPoint(place).y;
            EXPECT_LT(bar, seen * static_cast<float>(Screen::UsualSize.y)) << i;
        }
        EXPECT_NEAR(bar, before.value_or(bar), 30) << "it jumps " << i;
        before = bar;
    }
}

TEST(HudPanels, AClickOnAHeroCountsAsSoonAsHeIsSeen) {
    StagedMatch match("Arena");
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    // The delays start at the very moment when the tray is first seen. With 0 the click comes
    // while it may still be moving into place.
    for (double delay : {0., 0.05, 0.1, 0.2}) {
        const int before = KindInPlay(match);
        // Always a hero other than the one he plays, or a click that counts couldn't be told from
        // one that is lost: after Kestrel he takes the third, after anybody else the first.
        const char* hero = before == Kestrel ? "Tray/Hero[2]" : "Tray/Hero[0]";
        match.Kill(Me, Enemy);
        player.WaitUntil([&] { return player.Sees(hero); }, "the tray");
        player.Wait(delay);
        player.MoveTo(player.BoxOf(hero).Center());
        Simulate::Press(KeyCode::MouseLeft);
        // Held for a moment, as a finger would hold it, and not released in the same frame.
        player.Wait(0.08);
        player.Release();
        match.WaitForSpawn();
        EXPECT_NE(KindInPlay(match), before) << delay;
    }
}

TEST(HudPanels, TauntsAndTheInfoPanelAnswerToKeys) {
    StagedMatch match("Arena", Lynx, ConnectType::Local, MatchModifierType::Winds);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    EXPECT_FALSE(player.TryFind("HeroChange/Tray")) << "he has one hero";
    EXPECT_FALSE(player.TryFind("Move/Base")) << "the joystick is for fingers";
    EXPECT_TRUE(player.Sees("Hud/Modifier"));
    // A reference, so the check further down sees the counts as they are then.
    const auto& usages = match.Facade().Events.EmoteUsages;

    // At this moment the choice isn't open, so the digit must not taunt. In the counts below index
    // 1 stays at 0, while index 3 has reached 2 after Digit4 and the double T.
    player.Hit(KeyCode::Digit2);
    player.Hit(KeyCode::T);
    player.Wait(0.4);
    player.Picture("hud_taunts");
    player.Hit(KeyCode::Digit4);
    player.Hit(KeyCode::T);
    EXPECT_FALSE(player.TryFind("Taunts/Choice")) << "too soon";
    player.Wait(0.6);
    player.Picture("hud_taunt");
    EXPECT_TRUE(player.Sees("World/Bubble"));
    player.Hit(KeyCode::T);
    player.Hit(KeyCode::T);
    EXPECT_THAT(usages, testing::ElementsAre(0, 0, 0, 2, 0, 1));
    // By now the taunt has run out, and 0 stands for none.
    player.Wait(3.5);
    EXPECT_EQ(match.Facade().Taunts.GetCurrent(match.IdOf(Me)), 0);

    player.Hit(KeyCode::Tab);
    player.Wait(0.4);
    player.Picture("hud_info");
    EXPECT_FALSE(MainInput().IsPointerCaptured());
    for (const char* text : {"Gusts", "Scattergun", "Flicker", "Limpet", "Frenzy", "Ultimate"})
        EXPECT_THAT(player.Text("Hud/Info"), HasSubstr(text));
    EXPECT_THAT(player.Texts("Hud/Info"), testing::IsSupersetOf({"Q", "E", "Space"}));
    player.Click("Info/Close");
    player.Frames(2);
    EXPECT_TRUE(MainInput().IsPointerCaptured());

    // Both orders are tried: taunts over the info panel, and then the info panel over the taunts.
    // Whichever is opened last has to close the other.
    player.Hit(KeyCode::Tab);
    player.Wait(0.4);
    player.Hit(KeyCode::T);
    player.Wait(0.4);
    player.Picture("hud_taunts_after_info");
    EXPECT_TRUE(player.Sees("Taunts/Choice") && !player.TryFind("Hud/Info")) << "one at a time";
    player.Hit(KeyCode::Tab);
    player.Wait(0.4);
    EXPECT_FALSE(player.TryFind("Taunts/Choice"));
    player.MoveTo({60, 300});
    // The button stays down during the check, because a joystick would be there only as long as
    // something is held.
    Simulate::Press(KeyCode::MouseLeft);
    player.Frames();
    EXPECT_FALSE(player.TryFind("Hud/Info") || player.TryFind("Move/Base")) << "a click beside it";
    Simulate::Release(KeyCode::MouseLeft);

    player.Hit(KeyCode::Tab);
    player.Wait(0.4);
    // This is far more than he can take, so he falls with the panel open. It must close then, can
    // be opened again while he waits, and must close once more at the spawn.
    match.Hurt(match.HeroOf(Me), Enemy, 5000);
    player.WaitUntilGone("Hud/Info");
    player.Wait(1);
    player.Hit(KeyCode::Tab);
    player.Wait(0.4);
    EXPECT_TRUE(player.Sees("Hud/Info")) << "he has time to read";
    match.WaitForSpawn();
    player.Wait(0.2);
    EXPECT_FALSE(player.TryFind("Hud/Info")) << "he is back";
}

TEST(HudPanels, WhatTheScoreSheetHidesAnswersNeitherToClicksNorToKeys) {
    StagedMatch match("Arena");
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    player.Wait(0.5);
    // Asks for the abilities that the player wants to use at this moment. 0 means none, so any use
    // that slips through the sheet shows as another number.
    const auto uses = [&] { return match.Facade().InputProvider.GetUseAbilities({}); };
    for (const char* button : {"Hud/First", "Hud/Ultimate"}) {
        // Noted before the sheet opens, while the button is still free. The click then goes to the
        // same place with the sheet over it.
        const glm::vec2 place = player.BoxOf(button).Center();
        player.Hit(KeyCode::Tab);
        player.Wait(0.4);
        player.ClickAt(place);
        player.Wait(0.4);
        EXPECT_FALSE(player.TryFind("Hud/Info")) << "a click beside it";
        EXPECT_EQ(uses(), 0) << button;
    }

    match.Kill(Me, Enemy);
    player.WaitForText("Back in the fight");
    player.Wait(0.5);
    // The digits would choose another hero if the sheet let them through, so the same kind after
    // the spawn shows that none of them did.
    const int before = KindInPlay(match);
    player.Hit(KeyCode::Tab);
    player.Wait(0.4);
    for (KeyCode digit : {KeyCode::Digit1, KeyCode::Digit2, KeyCode::Digit3})
        player.Hit(digit);
    match.WaitForSpawn();
    EXPECT_EQ(KindInPlay(match), before);

    // The third case is the result: once the match is decided, the key for the taunts has to stay
    // without effect.
    match.Decide();
    player.WaitUntil([&] { return match.Facade().Match().GetResult().has_value(); }, "the result");
    player.Wait(0.5);
    player.Hit(KeyCode::T);
    player.Wait(0.4);
    EXPECT_FALSE(player.TryFind("Taunts/Choice")) << "behind the result";
}

TEST(HudPanels, TheScoreSheetServesForAGlanceAndTheHeroWalksOnUnderIt) {
    StagedMatch match("Arena");
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    player.Wait(0.5);
    const auto isOpen = [&] { return player.TryFind("Hud/Info") != nullptr; };
    // Leaves the key down, so each call needs letGo() after it. The two are apart because the
    // tests look at the sheet between the press and the release.
    const auto hold = [&](double seconds) {
        Simulate::Press(KeyCode::Tab);
        player.Wait(seconds);
    };
    const auto letGo = [&] {
        Simulate::Release(KeyCode::Tab);
        player.Wait(0.1);
    };

    // W is pressed before Tab and held throughout, so the distance further down also proves that
    // opening the sheet doesn't cut off a movement that is under way.
    Simulate::Press(KeyCode::W);
    hold(0.6);
    EXPECT_TRUE(isOpen());
    const glm::vec3 from = match.Hero().Object().Position();
    player.Wait(0.5);
    EXPECT_GT(glm::distance(match.Hero().Object().Position(), from), 1);
    Simulate::Release(KeyCode::W);
    letGo();
    EXPECT_FALSE(isOpen()) << "a glance";

    // After 0.1 seconds the release leaves the sheet open, while after 0.6 it closes it. That is
    // the line between a tap and a glance.
    hold(0.1);
    letGo();
    EXPECT_TRUE(isOpen()) << "a tap";
    // With the sheet open, the press itself closes it. The release that follows is a long one and
    // must not bring it back.
    hold(0.6);
    EXPECT_FALSE(isOpen());
    letGo();
    EXPECT_FALSE(isOpen()) << "what the press has closed stays closed";

    // Tab is still down when the taunts replace the sheet. Its release may close only the sheet
    // that it opened, not the panel that is there now.
    hold(0.6);
    player.Hit(KeyCode::T);
    player.Wait(0.4);
    letGo();
    EXPECT_TRUE(player.TryFind("Taunts/Choice")) << "another panel has taken its place";
    player.Hit(KeyCode::T);
    player.Wait(0.4);

    hold(0.1);
    // The window loses the focus with Tab still held, and no release has been sent. The sheet has
    // to go all the same.
    Simulate::Focus(false);
    player.Wait(0.1);
    EXPECT_FALSE(isOpen()) << "Alt+Tab";
    Simulate::Focus(true);
    player.Frames(2);
}

TEST(HudPanels, InACrowdBarsKeepApartAndMarkersOffTheButtons) {
    StagedMatch match("Arena", Kestrel);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    // He stands in the middle and will look along x. The enemies stand close in a row at x 3, 3.4
    // and 3.8 with his second ally beside them, so their bars would lie over each other if nothing
    // moved them.
    match.Hold(Me, {0, 0});
    match.Hold(Ally, {-14, -4}); // behind him, to the right
    match.Hold(2, {3, 0.2f});
    for (int enemy : {3, 4, 5})
        match.Hold(enemy, {3 + 0.4f * static_cast<float>(enemy - 3), 0});
    player.Frames(5);
    match.Face({5, 0});
    player.Wait(1);
    player.Picture("hud_crowd");

    const std::vector<Ui::Box> bars = SeenBoxes(player, "World/Near", "/Body/Bar");
    EXPECT_EQ(bars.size(), 4) << "his own, and that of each enemy so close";
    std::vector<Ui::Box> names = SeenBoxes(player, "World/Near", "/Body/Name");
    EXPECT_EQ(names.size(), 1) << "that of whom he aims at";
    // Goes over all near bars, including those that are hidden just now, so SeenBoxes() can't be
    // used here.
    std::vector<float> heights; // also of those that will come back
    for (int i = 0; player.TryFind(fmt::format("World/Near[{}]", i)); i++)
        heights.push_back(player.BoxOf(fmt::format("World/Near[{}]/Body/Bar", i)).Size().y);
    std::ranges::sort(heights, std::greater());
    // Guards the index 4 below. After sorting from large to small, the fifth has to reach more
    // than 85 percent of the second: with 20 for the second, more than 17.
    ASSERT_GE(heights.size(), 5);
    EXPECT_GT(heights[4], heights[1] * 0.85f) << "those of all who are close are large";
    std::vector<Ui::Box> inFront = BarsInFront(player);
    EXPECT_GE(inFront.size(), 2) << "his own and his target's";
    // From here on the list holds the name and the bars in front together, so the name has to keep
    // clear of the bars as well.
    names.insert(names.end(), inFront.begin(), inFront.end());
    ExpectApart(names);
    // The face is taken as 0.9 above the middle of the body. The name is grown by 20 on each side
    // before the test, so it must not even come near it.
    const glm::vec3 target = match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy))->Object().Position();
    const glm::vec2 face =
        match.Facade().Canvas.Camera()->WorldToViewportPoint(target + glm::vec3(0, 0.9f, 0));
    for (const Ui::Box& name : names)
        EXPECT_FALSE(name.Grown(20).Contains(face * glm::vec2(Screen::UsualSize))) << "the target is seen";
    // Exactly one bar has its upper edge below his feet: his own. More than one would mean that an
    // enemy's bar has been pushed down there to make room.
    EXPECT_EQ(std::ranges::count_if(bars, [&](const Ui::Box& bar) { return bar.Max.y < FeetOf(match); }), 1)
        << "his own bar is where it always is";

    match.Hurt(match.HeroOf(Enemy), Me, 700);
    match.Hurt(match.HeroOf(Enemy + 2), Me, 700);
    player.Wait(0.5);
    player.Picture("hud_damage");
    EXPECT_THAT(player.Texts("World").back(), testing::MatchesRegex("[0-9]+")) << "over all names";
    inFront = BarsInFront(player);
    // Two were hurt, so there are up to two numbers. One that has stepped back behind something
    // may overlap and is passed over.
    for (int i = 0; i < 2; i++) {
        const std::string number = fmt::format("World/Number[{0}]", i);
        if (!IsInFront(player, number)) continue;
        const auto& label = player.Find<Ui::Label>(number);
        // The label's own box is wider than its text, so the box is made from the first letter to
        // the last. Its height is then cut to 60 percent around the middle: 50 by 30 becomes 50 by
        // 18.
        const Ui::Box digits{label.LetterBox(0).Min, label.LetterBox(label.LetterCount() - 1).Max};
        constexpr glm::vec2 ink(1, 0.6f); // a cell is higher than its digit
        const Ui::Box cells = label.GetRect().ToScreen().Bounds(digits);
        inFront.push_back(Ui::Box::Around(cells.Center(), ink * cells.Size()));
    }
    ExpectApart(inFront);

    // Counted so that the checks in the loop can't all be skipped without notice: at least one
    // marker has to be seen.
    int markers = 0;
    for (int i = 0; player.TryFind(fmt::format("Edges/Arrow/Tip[{0}]", i)); i++) {
        const std::string marker = fmt::format("Edges/Arrow/Tip[{0}]", i);
        if (!player.Sees(marker)) continue;
        markers++;
        const Ui::Box box = player.BoxOf(marker);
        EXPECT_LT(box.Min.y, 250) << "it floats in the picture";
        for (const char* button : {"Hud/First", "Hud/Second", "Hud/Ultimate"})
            EXPECT_TRUE(box.Within(player.BoxOf(button)).IsEmpty()) << button;
    }
    EXPECT_GE(markers, 1);

    // Puts the second ally half a step beside the first, so that both arrows would want the same
    // place on the edge.
    match.Hold(2, {-14.5f, -4.2f});
    player.Wait(2);
    player.Picture("hud_markers");
    std::vector<Ui::Box> tips = SeenBoxes(player, "Edges/Arrow/Tip");
    ASSERT_EQ(tips.size(), 2) << "his allies'";
    constexpr float around = 20; // an arrow fills the middle of its square
    EXPECT_TRUE(tips[0].Grown(-around).Within(tips[1].Grown(-around)).IsEmpty());

    // Both allies call for help and taunt at once, which puts four signs into nearly the same
    // corner.
    for (int mate : {Ally, 2}) {
        match.Hurt(match.HeroOf(mate), Enemy, 800);
        match.Taunt(mate);
    }
    player.Wait(0.5);
    player.Picture("hud_markers_help");
    const std::vector<Ui::Box> calls = SeenBoxes(player, "Edges/Body/Help"),
                               taunts = SeenBoxes(player, "Edges/Bubble");
    ASSERT_EQ(calls.size(), 2);
    ASSERT_EQ(taunts.size(), 2);
    ExpectApart(calls);
    ExpectApart(taunts);
    // Each call must touch exactly one bubble. None would mean that the two have come apart, and
    // two that it can't be told whose taunt it is.
    for (const Ui::Box& call : calls)
        EXPECT_EQ(std::ranges::count_if(taunts,
                                        [&](const Ui::Box& taunt) { return !taunt.Within(call).IsEmpty(); }),
                  1)
            << "only his own";

    player.Hit(KeyCode::Tab);
    player.Wait(0.5);
    constexpr glm::vec2 glyph(40); // in the middle of its square, which may be turned
    for (const Ui::Box& tip : SeenBoxes(player, "Edges/Arrow/Tip"))
        EXPECT_TRUE(Ui::Box::Around(tip.Center(), glyph).Within(player.BoxOf("Info/Controls")).IsEmpty())
            << "it peeps out below";
}

TEST(HudPanels, AnEnemyWhoLiesCloseHasABarWhereverThePlayersHeroStands) {
    StagedMatch match("Barrels", Kestrel);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, {-2, -9});
    match.Hold(Enemy, {-2, 3});
    player.Wait(1);
    match.KnockDown(Enemy, 30);
    player.Wait(2);
    const BaseEntityView& body = *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy));
    // Places around the enemy as he lies: in front of him, right behind him, farther behind, and
    // to both sides. Each is added to where his body lies at that moment.
    for (const glm::vec2& way : {glm::vec2(0, -1.4f), {0, 0.9f}, {0, 3.5f}, {1.4f, 1.4f}, {-2, 1}}) {
        const glm::vec3 enemy = body.RuntimeInfo()->MainBone->Position();
        const glm::vec2 place = glm::vec2(enemy.x, enemy.z) + way;
        match.Hold(Me, place);
        player.Frames(2);
        // Makes him look towards larger z each time. From (0, -1.4) the goal is 28 ahead, across
        // the enemy. From (0, 0.9) it is 18 ahead, with the enemy at his back. So the enemy's bar
        // is needed both before and behind him.
        match.Face(place + (way.y < 0 ? -20.0f : 20.0f) * way);
        player.Wait(1);
        const std::string bar = fmt::format("World/PlayerBar_{0}/Near/Body/Bar", match.IdOf(Enemy));
        EXPECT_TRUE(IsInFront(player, bar)) << way.x << ' ' << way.y;
        ExpectApart(BarsInFront(player));
    }
}

TEST(HudPanels, WhoTauntsFromAfarIsReadAlsoWhileHeIsHit) {
    StagedMatch match("Arena", Kestrel);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, {-8, 0});
    match.Hold(Enemy, {2, 0});
    match.Face({2, 0});
    player.Wait(2);
    // The taunt comes first and the blow 0.3 seconds later, so that bubble, bar and number are on
    // the screen together.
    match.Taunt(Enemy);
    player.Wait(0.3);
    match.Hurt(match.HeroOf(Enemy), Me, 450);
    player.Wait(0.3);
    player.Picture("hud_taunt_hit");
    const std::string bar = fmt::format("World/PlayerBar_{0}/Near/Body/Bar", match.IdOf(Enemy));
    Ui::Rect& number = Ui::Rect::Of(player.Find("World/Number")); // wider than its digits
    // The box is made from the measured size of the text around the middle of the number, since
    // its own rectangle would claim room that the digits don't use.
    const glm::vec2 digits(*number.Measure(Ui::X), *number.Measure(Ui::Y));
    ExpectApart({player.BoxOf("World/Bubble"), player.BoxOf(bar),
                 Ui::Box::Around(player.BoxOf("World/Number").Center(), digits)});
}

TEST(HudPanels, TheBarOfAChestHangsAboveItHoweverItLies) {
    Tests::Player player;
    SceneObject& chest = player.Make(
        R"({"Template": "Looks/Props/Chest", "BreakableViewOutputComponent": {"_healthDisplayHeight": 1.3}})");
    // Upright, on its face, on its side, and upside down.
    for (const glm::vec3& turn : {glm::vec3(0), {90, 0, 0}, {0, 0, -90}, {180, 0, 0}}) {
        chest.LocalRotation = Math::FromEuler(turn);
        // The bounds are taken again after each turn, as a chest that lies is lower than one that
        // stands. The bar must be above half of the current height and nearly over the middle,
        // less than 0.4 to the side.
        const Bounds body = chest.Find<Renderer>()->WorldBounds();
        const glm::vec3 bar =
            chest.Find<BreakableViewOutputComponent>()->TargetWorldPosition() - body.Center();
        EXPECT_LT(glm::length(glm::vec2(bar.x, bar.z)), 0.4f) << turn.x << " " << turn.z;
        EXPECT_GT(bar.y, body.Size().y / 2) << turn.x << " " << turn.z;
    }
}

TEST(HudPanels, ABarHangsCloseAboveItsHeroHoweverTallHeIs) {
    for (int hero : {Pangolin, Corona}) {
        StagedMatch match("Arena", Kestrel, ConnectType::Local, MatchModifierType::None, hero);
        match.WaitForSpawn();
        match.CalmBots();
        match.Hold(Me, {-13, 0});
        match.Hold(Enemy, {-7, 0});
        match.Player.Frames(5);
        match.Face({0, 0});
        match.Player.Wait(3);
        match.Player.Picture(fmt::format("hud_bar_{0}", hero));
        const BaseEntityView& body = *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy));
        const glm::vec3 head = body.RuntimeInfo()->TryGetTransform(SkeletonSlot::Head)->Position();
        const float seen = match.Facade().Canvas.Camera()->WorldToViewportPoint(head).y * Screen::UsualSize.y;
        // Looks for the nearest bar whose lower edge is above the enemy's head, so the player's
        // own, lower one is left out. If there is none, the gap stays as large as the screen and
        // the upper limit fails.
        float gap = Screen::UsualSize.y;
        for (const Ui::Box& bar : SeenBoxes(match.Player, "World/Near", "/Body/Bar"))
            if (bar.Min.y > seen) gap = std::min(gap, bar.Min.y - seen);
        EXPECT_GT(gap, 20) << hero;
        EXPECT_LT(gap, 70) << hero;
    }
}

TEST(HudPanels, AFarAllyHasANameWhileHeIsInNeed) {
    StagedMatch match("Arena", Kestrel);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    // The hint makes bars move while it is shown, so the scene is set up after it has gone.
    WaitUntilToldWhatToDo(player);
    match.CalmBots();
    match.Hold(Me, {-13, 0});
    match.Hold(Ally, {1, 0});
    player.Frames(5);
    match.Face({0, 0});
    player.Wait(1);
    // First the opposite: unhurt and this far away, he has no name. Only then does the name after
    // the blow show that his need has brought it.
    EXPECT_THAT(player.Texts("World"), testing::Not(testing::Contains("Quill")));
    match.Hurt(match.HeroOf(Ally), Enemy, 850);
    player.Wait(1);
    player.Picture("hud_need");
    EXPECT_THAT(player.Texts("World"), testing::Contains("Quill"));
}

TEST(HudPanels, FacesWearWhatTheirHeroesWear) {
    StartData data = MatchOnScreen::Record("Arena", Lynx);
    // Has to be written into the record before the match is made from it.
    data.Players.at(Me).Heroes.at(0).SkinId = Id("CosmeticsItem.LynxSkinFestive");
    MatchOnScreen match(data);
    match.WaitForSpawn();
    match.Player.Picture("hud_festive");
    EXPECT_EQ(match.Player.Find<Ui::Image>("Allies/Player/Portrait/Picture").Sprite->Texture->Name(),
              "AltPortrait");
}

TEST(HudPanels, BarsOfHeroesFarUpOnTheScreenStayBelowTheTopRow) {
    StagedMatch match("Arena", Kestrel);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    WaitUntilToldWhatToDo(player);
    match.Hold(Me, {-20, 0});
    // This gives (-4.5, -2.8), (-4, -0.9) and (-3.5, 1): close together, but each a little to the
    // side of the next, and far from the player at x -20.
    for (int enemy : {3, 4, 5})
        match.Hold(enemy,
                   {-6 + 0.5f * static_cast<float>(enemy), 1.9f * static_cast<float>(enemy - 4) - 0.9f});
    player.Frames(5);
    match.Face({0, 0});
    // Turns the view so that the enemies appear far up. Whether it did is checked below.
    Simulate::MoveMouseBy({0, -400});
    player.Wait(1);
    EXPECT_EQ(SeenBoxes(player, "World/Near", "/Body/Bar").size(), 4) << "also before anybody has hurt them";
    for (int enemy : {3, 4, 5})
        match.Hurt(match.HeroOf(enemy), Ally, 200);
    player.Wait(1); // the blow throws them together for a moment
    player.Picture("hud_top_row");

    std::vector<Ui::Box> bars = SeenBoxes(player, "World/Near", "/Body/Bar");
    ASSERT_EQ(bars.size(), 4);
    // Lower edge of the top row. At least one bar has to reach to within 50 of it, or the check
    // that none goes over it would prove nothing.
    const float row = player.BoxOf("Hud/TopRow").Min.y;
    EXPECT_THAT(bars, testing::Contains(testing::Field(&Ui::Box::Max,
                                                       testing::Field(&glm::vec2::y, testing::Gt(row - 50)))))
        << "they are far up";
    for (const Ui::Box& bar : bars)
        EXPECT_LT(bar.Max.y, row + 2);
    ExpectApart(BarsInFront(player));

    // Switched on by hand, since only the layout matters here: the sign has to fit into the row
    // and not reach below the edge measured before.
    player.Find("Hud/PointScore").FindChild("Overtime")->SetActive(true);
    player.Frames(2);
    EXPECT_GE(player.BoxOf("PointScore/Overtime").Min.y, row - 1) << "it takes no more room";
}

TEST(HudPanels, APadAndFingersPlayToo) {
    StagedMatch match("Arena");
    Tests::Player& player = match.Player;
    Simulate::GamePad pad;
    // Held for 15 frames and then free for 15, so that two presses in a row are seen as two.
    auto press = [&](KeyCode button) {
        for (bool isHeld : {true, false}) {
            pad.Hold(button, isHeld);
            player.Frames(15);
        }
    };
    player.WaitForText("Get ready");
    player.Wait(0.5);
    player.Hit(KeyCode::Digit1);
    player.Wait(0.3);
    // Digit1 has chosen the first hero, Kestrel. One step to the left from there goes round to
    // Lynx.
    press(KeyCode::PadLeft);
    player.Picture("hud_pad");
    match.WaitForSpawn();
    EXPECT_EQ(KindInPlay(match), Lynx);
    EXPECT_EQ(player.Text("First/Keycap"), "LB");
    EXPECT_FALSE(player.TryFind("Hud/Modifier"));

    // Stands before the subscription, whose callback writes into it. The subscription has to be
    // kept in a variable for as long as the angle is needed.
    float angle = 0;
    Subscription turning =
        match.Facade().InputProvider.OnRotate.Subscribe([&](float to, bool) { angle = to; });
    // Both have to be true at the same time: he has gone more than 1 from where he was at the
    // call, and the angle satisfies the given condition. So the two sticks, or the two fingers,
    // must work together.
    auto waitForSteps = [&](auto turned) {
        const glm::vec3 from = match.Hero().Object().Position();
        player.WaitUntil(
            [&] { return glm::distance(match.Hero().Object().Position(), from) > 1 && turned(angle); });
    };
    pad.Tilt(Stick::Left, {0, 1});
    pad.Tilt(Stick::Right, {1, 0});
    waitForSteps([](float now) { return now > 120; });
    pad.Tilt(Stick::Left, {});
    pad.Tilt(Stick::Right, {});
    press(KeyCode::PadLeftShoulder);
    // He has two charges after a spawn, so 1 shows that the shoulder button has used the ability
    // once.
    EXPECT_EQ(player.Text("First/Stacks"), "1");
    press(KeyCode::PadY);
    press(KeyCode::PadB);
    EXPECT_EQ(match.Facade().Events.EmoteUsages[1], 1);

    // The two checks are compared with NE, so exactly one of the panels must be open. In the
    // second round this means that the taunts have made way.
    for (const char* button : {"Taunts/Main", "Hud/InfoButton"}) {
        player.Tap(button);
        player.Wait(0.4);
        EXPECT_NE(player.TryFind("Taunts/Choice") != nullptr, player.TryFind("Hud/Info") != nullptr)
            << button;
    }
    // The angle now is the base for the fingers: the left one pulls down to walk, the right one
    // goes 100 to the left, and the angle must fall by more than 10.
    const float before = angle;
    Simulate::FingerDown(1, {60, 200});
    Simulate::FingerDown(2, {1230, 400});
    player.Frames(2);
    Simulate::FingerMove(1, {60, 120});
    Simulate::FingerMove(2, {1130, 400});
    waitForSteps([&](float now) { return now < before - 10; });
    EXPECT_FALSE(player.TryFind("Hud/Info")) << "the touch that closes it steers already";
    player.Picture("hud_touch");
    EXPECT_TRUE(player.Sees("Move/Base") && !player.TryFind("Hud/Keycap"));
    Simulate::FingerUp(1, {60, 120});
    Simulate::FingerUp(2, {1130, 400});
}

TEST(HudPanels, BlowsShowWhereTheyLandAndWhereTheyCameFrom) {
    StagedMatch match("Arena", Bulwark);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.Hold(Me, {-3, 0});
    match.Hold(Enemy, {4, 1});
    match.Hold(Ally, {-3, 16});
    player.Wait(4);
    // Sees() gives a bool, which adds 1 for each marker that is shown. Six indices are tried, so a
    // marker too many would be counted as well.
    int markers = 0;
    for (int index = 0; index < 6; index++)
        markers += player.Sees(fmt::format("Edges/Body[{0}]", index));
    EXPECT_EQ(markers, 2) << "his allies; enemies who leave him alone have none";

    // Three blows for three signs: his own for the marker where it lands, one against him for the
    // arc that points to its source, and one against his ally for the marker at the edge.
    match.Hurt(match.HeroOf(Enemy), Me, 30);
    match.Hurt(match.HeroOf(Me), Enemy + 1, 200);
    match.Hurt(match.HeroOf(Ally), Enemy, 600);
    player.Wait(0.2);
    player.Picture("hud_blows");
    const glm::vec3 enemy = match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy))->Object().Position();
    EXPECT_TRUE(player.Sees("HitMarker/Cross"));
    EXPECT_LT(glm::distance(player.Find<Ui::Rect>("Cross").AnchoredPosition(),
                            match.Facade().Canvas.WorldToCanvas(enemy)),
              40);
    // The turned axis is a unit vector, so more than 0.7 along x means within about 45 degrees of
    // it.
    EXPECT_GT((player.Find("Harm/Arc").Rotation() * glm::vec3(0, 0, 1)).x, 0.7f) << "it points at him";

    match.Kill(Enemy, Me);
    player.Wait(0.2);
    player.Picture("hud_final_blow");
    const std::size_t blips = match.Sounds.count("Hit");
    // Reported as an event directly, without any real harm, so that it comes right after the final
    // blow. It would add another "Hit" if the sound of the final blow could be interrupted.
    match.Facade().Events.DamageEvent(match.IdOf(Me), match.IdOf(Enemy + 1), 5, false);
    EXPECT_EQ(match.Sounds.count("Hit"), blips) << "the final one isn't cut short";
    EXPECT_EQ(match.Sounds.count("KnockOut"), 1);
    player.Wait(2.5);
    EXPECT_FALSE(player.Sees("HitMarker/Cross") || player.TryFind("Harm/Arc"));

    match.Decide();
    player.WaitUntil([&] { return match.Facade().Match().GetResult().has_value(); }, "the result", 20);
    // The same blow that raised the arc before, but now after the result, when it has to stay
    // away.
    match.Hurt(match.HeroOf(Me), Enemy + 1, 200);
    player.Wait(0.2);
    EXPECT_FALSE(player.TryFind("Harm/Arc")) << "nobody defends himself in the last fight";
}

TEST(HudPanels, AnAbilityPressedRightAfterAnotherFollowsIt) {
    StagedMatch match("Arena", Bulwark);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    for (double pause : {0.05, 0.3}) { // before and after the button shows that it is blocked
        player.Hit(KeyCode::Q);
        player.Wait(pause);
        player.Hit(KeyCode::E);
        // E was pressed while the first ability may still have been running. Its cooldown shows
        // that the press was kept and carried out later.
        player.WaitUntil([&] { return player.Sees("Second/Cooldown"); }, "the second ability", 1.5);
        // The second round needs both abilities ready, or its keys would fail for another reason.
        player.WaitUntil([&] { return !player.Sees("First/Cooldown") && !player.Sees("Second/Cooldown"); },
                         "both again", 30);
    }
}

TEST(HudPanels, KillsInARowFillTheFeedAndRaiseBannerAndStreak) {
    StagedMatch match("Arena", Lynx);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    player.Wait(4);
    match.Kill(Enemy, Me);
    player.Wait(0.5);
    // The place of the newest line is the measure for the next kill: the older line must first be
    // within 20 of it and 0.7 seconds later more than 32 below. So it has moved gradually and not
    // in one jump.
    const float top = player.BoxOf("Feed/Line").Max.y;
    EXPECT_FALSE(player.Sees("Combo"));
    EXPECT_EQ(player.Text("Streak"), "Takedown!");
    player.Picture("hud_takedown");

    match.Kill(Enemy + 1, Me);
    player.WaitUntil([&] { return player.TryFind("Feed/Line[1]"); }, "the second line", 1);
    EXPECT_GT(player.BoxOf("Feed/Line[1]").Max.y, top - 20) << "the older one glides down";
    player.Wait(0.7);
    EXPECT_LT(player.BoxOf("Feed/Line[1]").Max.y, top - 32);
    // The newest line comes first: each pair is the one who struck and the one who fell, and
    // Sable, who fell first, is last.
    EXPECT_EQ(player.Text("Feed"), "Robin Heron Robin Sable");
    EXPECT_TRUE(player.Find<StateComponent>("Combo").IsIn("DoubleKill"));
    EXPECT_THAT(player.Text("Streak"), HasSubstr("2"));
    EXPECT_TRUE(player.Sees("Streak/Face/Own") && !player.Sees("Streak/Face/Beaten")) << "it is his row";
    player.Picture("hud_double_kill");
    // The choice of taunts is opened while the streak is shown, which must then lie wholly below
    // it.
    player.Hit(KeyCode::T);
    player.Wait(0.2);
    EXPECT_LT(player.BoxOf("Streak").Max.y, player.BoxOf("Taunts/Choice/Taunt/Keycap").Min.y)
        << "it makes way for the taunts";
    player.Hit(KeyCode::T);

    match.Kill(Enemy + 2, Me);
    player.Wait(0.7);
    EXPECT_TRUE(player.Find<StateComponent>("Combo").IsIn("TeamKill"));
    // Three in a row aren't enough for the effect. The two kills further down are the fourth and
    // fifth, and there it has to appear.
    EXPECT_FALSE(player.Find<StateComponent>("Feed/Line/Killer").IsIn("ShowFX"));
    player.Wait(5);
    EXPECT_FALSE(player.Sees("BattleLog"));

    player.Wait(4); // until they are back, and can be hurt
    match.Kill(Enemy, Me);
    match.Kill(Enemy + 1, Me);
    player.Wait(0.7);
    EXPECT_TRUE(player.Find<StateComponent>("Feed/Line/Killer").IsIn("ShowFX")) << "from five in a row on";
    player.Picture("hud_streak");

    // With nobody to name, the line holds just the one who fell, and its state says so.
    match.Kill(Enemy + 2, Nobody);
    player.Wait(0.7);
    EXPECT_EQ(player.Text("Feed/Line"), "Wren");
    EXPECT_TRUE(player.Find<StateComponent>("Feed/Line").IsIn("ByNobody"));
    player.Picture("hud_accident");

    player.Wait(6); // until they are back again
    // He does part of the harm and his ally the rest. The feed has to name the ally, and he gets
    // no streak for it.
    match.Hurt(match.HeroOf(Enemy), Me, 400);
    match.Hurt(match.HeroOf(Enemy), Ally, 1000);
    player.Wait(0.7);
    EXPECT_THAT(player.Text("Feed"), HasSubstr("Quill Sable"));
    EXPECT_FALSE(player.Sees("Streak")) << "for another's final blow";
}

TEST(HudPanels, AChestShowsItsHealthAndAGrappleItsTarget) {
    constexpr int Chest = 1999;
    StagedMatch match("Arena", Magpie);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    // Tried before anything is in reach, so the ability says why it does nothing.
    player.Hit(KeyCode::E);
    EXPECT_EQ(player.Text("Second/Notice"), "No target");
    const glm::vec3 chest = match.Facade().CurrentTarget.GetTarget(Chest)->Object().Position();
    match.Hurt(Chest, Me, 120);
    // Puts him on the far side of the middle: for a chest at (10, 0) that is (-3, 0), a distance
    // of 13. Later 0.85 gives (8.5, 0), which is 1.5 away.
    match.Put(Me, glm::vec2(chest.x, chest.z) * -0.3f);
    match.Face({chest.x, chest.z});
    player.WaitUntil([&] { return player.TryFind("BreakableBar"); }, "the bar", 1);
    // 120 of harm leave 0.6 of the bar, so the chest began with 300.
    EXPECT_FLOAT_EQ(player.Find<Ui::Image>("BreakableBar/Fill").FillAmount, 0.6f);
    player.Wait(0.2); // until he stands there
    const float far = player.BoxOf("BreakableBar/Fill").Size().x;
    player.Picture("hud_chest");
    match.Put(Me, glm::vec2(chest.x, chest.z) * 0.85f);
    match.Hurt(Chest, Me, 30);
    player.Wait(0.3);
    player.Picture("hud_chest_near");
    // The size must be the same from near as from far, so the bar doesn't grow with the chest.
    EXPECT_FLOAT_EQ(player.BoxOf("BreakableBar/Fill").Size().x, far);
    player.WaitUntilGone("BreakableBar");
    // More than the 150 that are left, so it breaks.
    match.Hurt(Chest, Me, 500);
    player.Wait(0.4);
    player.Picture("hud_chest_broken");

    constexpr int Ball = 2035;
    const glm::vec3 ball = match.Facade().CurrentTarget.GetTarget(Ball)->Object().Position();
    match.Hold(Me, {ball.x - 6, ball.z});
    player.Frames(5);
    match.Face({ball.x, ball.z});
    player.WaitUntil([&] { return player.TryFind("World/Sight"); }, "the mark", 3);
    player.Wait(0.3);
    player.Picture("hud_aim");
    // He has been held in place for aiming and has to be free before the rope can pull him.
    match.LetGo(Me);
    player.Hit(KeyCode::E);
    player.Wait(0.25);
    player.Picture("hud_grapple");
    EXPECT_TRUE(player.TryFind("Tether")) << "the rope";
    EXPECT_FALSE(player.TryFind("World/Sight"));
}

TEST(ObjectiveHints, FollowThePoint) {
    using enum Tooltip;
    using enum Team;
    // The rows are one course of events and can't be reordered, because the answer also depends on
    // the last hint given. 79 points still count as a capture by the enemies, 80 as close to
    // victory. With 99 and no overtime there is nothing new to say. With several points, 80 is
    // close to victory only once the team also has a point.
    const std::pair<ObjectiveHints::Point, Tooltip> steps[] = {
        {{}, None},
        {{.Progress = 0.1f}, CaptureCenterZone},
        {{.Progress = 0.1f, .IsMultiPoints = true}, CaptureZone},
        {{.Progress = 0.1f, .IsMultiPoints = true, .Team2Points = 1}, MoveToNextZone},
        {{.IsActive = true}, Active},
        {{.IsActive = true, .Owner = Team2, .Team2Score = 79}, CaptureByEnemies},
        {{.IsActive = true, .Owner = Team2, .Team2Score = 80}, CloseToVictoryEnemies},
        {{.IsActive = true, .Owner = Team2, .Team2Score = 99, .IsOvertime = true}, Overtime},
        {{.IsActive = true, .Owner = Team2, .Team2Score = 99}, None},
        {{.IsActive = true, .Owner = Team1, .Team1Score = 40, .Team2Score = 99, .IsOvertime = true},
         Overtime},
        {{.IsActive = true, .Owner = Team1, .Team1Score = 40, .Team2Score = 99}, CaptureByAllies},
        {{.IsActive = true, .Owner = Team1, .Team1Score = 80, .IsMultiPoints = true}, None},
        {{.IsActive = true, .Owner = Team1, .Team1Score = 80, .IsMultiPoints = true, .Team1Points = 1},
         CloseToVictoryAllies},
        {{.IsActive = true, .Owner = Team1, .Team1Score = 100}, None}};
    ObjectiveHints hints;
    hints.AllyTeam = Team1;
    Tooltip last = None;
    for (const auto& step : steps) {
        EXPECT_EQ(hints.OfPoint(step.first, last), step.second) << "step " << &step - steps;
        // An answer of None isn't remembered, so the next row still sees the last hint that was
        // really shown.
        if (step.second != None) last = step.second;
    }
}

TEST(ObjectiveHints, OnlyALongGemTimerAnnouncesItsEnd) {
    ObjectiveHints hints;
    hints.AllyTeam = Team::Team1;
    // The time at which a timer is first seen decides. From 19.6 the enemies' timer gets its
    // warning at 4.9. Unknown then means that nobody's timer runs, and the allies' new one starts
    // at only 18, so even at 1 it still has the hint of its start.
    EXPECT_EQ(hints.OfGems(Team::Team2, 19.6f), Tooltip::EnemyGemTimerStarted);
    EXPECT_EQ(hints.OfGems(Team::Team2, 4.9f), Tooltip::CloseToVictoryEnemies);
    EXPECT_EQ(hints.OfGems(Team::Unknown, 0), Tooltip::None);
    EXPECT_EQ(hints.OfGems(Team::Team1, 18), Tooltip::AllyGemTimerStarted);
    EXPECT_EQ(hints.OfGems(Team::Team1, 1), Tooltip::AllyGemTimerStarted);
}

} // namespace
