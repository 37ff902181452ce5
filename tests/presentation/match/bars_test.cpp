// How bars on the canvas of a match make way.
#include <gtest/gtest.h>

#include "tests/presentation/match/canvas_markers.h"

using namespace Engine;
using namespace Quarvel;

namespace Tests {
namespace {

TEST(Bars, ABarIsSeenOnlyWithTheHeroBelowIt) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player, canvas);
    HeroBar bar(player, canvas);
    const Subscription bound = system.Bind(bar);
    const float edge = -10 * std::tan(glm::radians(30.0f)); // ten metres ahead
    for (const auto& [height, isSeen] :
         {std::pair(edge + 2, true), {edge + 0.3f, false}, {edge - 1, false}}) {
        bar.Place = {0, height, 10};
        player.Frames(2);
        EXPECT_EQ(bar.IsVisible, isSeen) << height;
    }
}

// Two heroes stand close together and one bar may have to yield, by stepping back or by sliding a
// little up or down. Depth alone does not decide: while the player aims at the target, the nearer
// bar steps back; with nobody aimed at, the target's does, though he is farther off.
TEST(Bars, ABarStaysAtItsHead) {
    struct Case {
        const char* Name;
        glm::vec3 Place;
        bool IsTargetBack, IsOtherBack; ///< with the player aiming at one of them, or at nobody
        bool IsAimed = true, IsHurt = false;
    };
    // The last two rows share one place and nobody is aimed at in either. They differ in IsHurt:
    // without it the target's bar steps back, with it both bars stay in front.
    const Case cases[] = {
        {"beside him", {2, 0, 10}, false, false},
        {"a little higher", {0.5f, 0.15f, 10}, false, false},
        {"in front of him", {0.2f, -0.1f, 8}, false, true},
        {"in front of his legs", {0.2f, -0.6f, 7}, false, true},
        {"right behind him", {0.2f, -0.1f, 12}, false, true},
        {"in front of somebody", {0.2f, 0.1f, 8}, true, false, false},
        {"in front of who is hurt", {0.2f, 0.1f, 8}, false, false, false, true},
    };
    for (const Case& its : cases) {
        SCOPED_TRACE(its.Name);
        Player player;
        SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
        CanvasSystem& system = MakeSystem(player, canvas);
        system.SetCamera(system.Camera(), [] { return glm::vec3(0); });
        HeroBar target(player, canvas), other(player, canvas);
        const Subscription bound[] = {system.Bind(target), system.Bind(other)};
        target.Place = {0, 0, 10};
        target.IsTarget = its.IsAimed;
        target.IsWeak = its.IsHurt;
        other.Place = its.Place;
        player.Wait(1);
        for (const HeroBar* bar : {&target, &other}) {
            const glm::vec2 way = bar->ElementRect().AnchoredPosition() - system.WorldToCanvas(bar->Place);
            EXPECT_NEAR(way.x, 0, 0.5f);
            // A bar that has stepped back needs no room and must sit at its head within half a
            // unit. One in front may slide up to 20 units to clear the other, a little more than
            // its height of 14.
            EXPECT_NEAR(way.y, 0, bar->IsBack ? 0.5f : 20);
        }
        EXPECT_EQ(target.IsBack, its.IsTargetBack);
        EXPECT_EQ(other.IsBack, its.IsOtherBack);
    }
}

// ThingBar differs from HeroBar in its body height of 0. The crate is nearer to the camera, yet it
// is the one to give way, and the hero's bar does not even slide.
TEST(Bars, TheBarOfAThingLeavesAHeroInSight) {
    struct ThingBar : HeroBar {
        using HeroBar::HeroBar;
        float BodyHeight() const override { return 0; }
    };
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player, canvas);
    system.SetCamera(system.Camera(), [] { return glm::vec3(0); });
    ThingBar crate(player, canvas);
    HeroBar hero(player, canvas);
    const Subscription bound[] = {system.Bind(crate), system.Bind(hero)};
    hero.Place = {0, 0, 10};
    for (const auto& [height, isBack] : {std::pair(-0.6f, true), {0.f, false}, {1.5f, false}}) {
        // The factor 0.8 keeps the crate on the line of sight of a point at that height ten metres
        // away: -0.48 at 8 metres looks like -0.6 at 10. That falls across the hero's body, which
        // reaches down to -1.5.
        crate.Place = {0.1f, 0.8f * height, 8}; // nearer than he
        player.Wait(1);
        EXPECT_EQ(crate.IsBack, isBack) << height;
        EXPECT_FALSE(hero.IsBack) << height;
        EXPECT_NEAR(hero.ElementRect().AnchoredPosition().y, system.WorldToCanvas(hero.Place).y, 0.5f);
    }
}

// When the row covers a hero's head, his bar hangs below the row and beside him, as long as enough
// of his body is in sight. With 0.7 of the body hidden it steps back and stays at the head
// instead.
TEST(Bars, ABarHangsFromNobodysFeetBelowTheTopRow) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}, "Children": [
        {"Name": "Row", "Children": [{"Name": "Faces", "Rect": "top 0 h 96"}]}]})");
    CanvasSystem& system = MakeSystem(player, canvas);
    system.SetupHud(Ui::Rect::Of(canvas), Ui::Rect::Of(canvas), {}, {canvas.FindByPath("Row/Faces")});
    HeroBar bar(player, canvas);
    const Subscription bound = system.Bind(bar);
    const float row = Ui::Rect::Of(canvas).Size().y / 2 - 96;
    for (const auto& [hidden, isBack] : {std::pair(0.1f, false), {0.3f, false}, {0.7f, true}}) {
        bar.Place = {0, 0, 10};
        const float perMetre = system.WorldToCanvas({0, 1, 10}).y;
        // The first term is the row's lower edge in metres at a depth of 10. The second lifts the
        // head above it by a share of the body's 1.5 metres: 0.3 gives 0.45, 0.7 gives 1.05.
        bar.Place.y = row / perMetre + hidden * bar.BodyHeight();
        player.Wait(1);
        EXPECT_EQ(bar.IsBack, isBack) << hidden;
        const float top = bar.ElementRect().AnchoredPosition().y + 7;
        // Comparing with !isBack checks both ways: a bar in front must be wholly below the row,
        // and one that stepped back must not have been moved down as well.
        EXPECT_EQ(top < row + 0.5f, !isBack) << hidden;
        EXPECT_EQ(std::abs(bar.ElementRect().AnchoredPosition().x) > 50, !isBack) << "beside his head";
    }
}

TEST(Bars, BarsAreSteadyWhileHeroesPassEachOther) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player, canvas);
    HeroBar target(player, canvas), ally(player, canvas);
    const Subscription bound[] = {system.Bind(ally), system.Bind(target)};
    target.Place = {0, 0, 10};
    target.IsTarget = true;
    int changes = 0;
    float before = 0, longestStep = 0;
    for (int frame = 0; frame < 240; frame++) { // he bobs as he runs
        const bool wasBack = ally.IsBack;
        ally.Place = {static_cast<float>(frame) / 40 - 3, 0.05f * std::sin(static_cast<float>(frame)), 8};
        player.Frames();
        const float shift = ally.ElementRect().AnchoredPosition().y - system.WorldToCanvas(ally.Place).y;
        changes += ally.IsBack != wasBack;
        // wasBack is the state before the frame, so the move into the back is measured and the
        // move out of it is not. The line below updates before in both states, or the next
        // measurement would compare with an old frame.
        if (!wasBack) longestStep = std::max(longestStep, std::abs(shift - before));
        before = shift;
        EXPECT_LE(std::abs(shift), 20.5f);
    }
    EXPECT_LE(changes, 2) << "he may step back, and come again";
    EXPECT_LT(longestStep, 12);
}

// IsOverOther tells that a bar lies across a hero farther off. Three settled places come first:
// beside him, over his body and above his head. Then the nearer one moves quickly, and the test
// counts how often the flags flip.
TEST(Bars, ABarBeforeSomebodyElseSaysSoAndDoesNotBlink) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player, canvas);
    system.SetCamera(system.Camera(), [] { return glm::vec3(0); });
    HeroBar nearer(player, canvas), behind(player, canvas);
    const Subscription bound[] = {system.Bind(nearer), system.Bind(behind)};
    behind.Place = {0, 0, 10};
    for (const auto& [place, isOver] :
         {std::pair(glm::vec3(2, -0.6f, 8), false), {{0.1f, -0.6f, 8}, true}, {{0.1f, 0.3f, 8}, false}}) {
        nearer.Place = place;
        player.Wait(1.5);
        EXPECT_EQ(nearer.IsOverOther, isOver) << place.x << ' ' << place.y;
        EXPECT_FALSE(behind.IsOverOther);
        EXPECT_FALSE(nearer.IsBack);
    }

    int changes = 0, steps = 0;
    for (int frame = 0; frame < 240; frame++) { // he hops to and fro, first low, then high
        const bool wasOver = nearer.IsOverOther, wasBack = behind.IsBack;
        // He changes sides after 12 frames, 19 times in all, between a place over the other hero
        // and one beside him. The flag may still change at most twice, so it has to outlast the
        // short gaps.
        nearer.Place = {frame % 24 < 12 ? 0.1f : 2, frame < 120 ? -0.6f : 0.3f, 8};
        player.Frames();
        changes += nearer.IsOverOther != wasOver;
        steps += behind.IsBack != wasBack;
    }
    EXPECT_LE(changes, 2);
    EXPECT_EQ(steps, 2) << "it comes, and steps back";
}

// Another bar close to the player's own could pass for a second line of it, so it steps back or
// keeps its distance. OwnBar's body reaches up from Place, here from -2 to -0.5: heights -2.0 and
// -1.0 fall within that and step back, the other three do not.
TEST(Bars, NothingLooksLikeAPartOfTheOwnBar) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player, canvas);
    OwnBar own(player, canvas);
    HeroBar other(player, canvas);
    Marker ally(player, canvas);
    const Subscription bound[] = {system.Bind(own), system.Bind(other), system.Bind(ally, true)};
    auto place = [](const Marker& marker) { return marker.ElementRect().AnchoredPosition(); };

    own.Place = {0, -2, 10};
    for (const auto& [height, isBack] :
         {std::pair(-3.3f, false), {-2.7f, false}, {-2.0f, true}, {-1.0f, true}, {0.2f, false}}) {
        other.Place = {0.1f, height, 10}; // he comes from behind and passes
        player.Wait(1);
        EXPECT_EQ(other.IsBack, isBack) << height;
        // Two bars 14 high touch when their centres are 14 apart, so this asks for a gap of more
        // than 20 units, unless the bar has stepped back.
        EXPECT_TRUE(isBack || std::abs(place(other).y - place(own).y) > 14 + 20) << height;
    }
    ally.Place = {0.1f, -2, -10}; // the camera mirrors it
    player.Wait(1);
    // A marker 76 wide and a bar 70 wide touch at 38 + 35 = 73; the limit forgives six units of
    // overlap.
    EXPECT_GE(std::abs(place(ally).x), 67) << "a marker stands beside it";
}

// Where a plain HeroBar would step back or hide, the bar of a close foe is moved to a free place
// and stays in sight. Its owner must equal that of Face in a test below, so that bar and marker
// count as signs of one hero.
struct CloseFoe : HeroBar {
    using HeroBar::HeroBar;
    bool IsCloseFoe() const override { return true; }
    int Owner() const override { return 4; }
};

TEST(Bars, AFoeBeforeThePlayersHeroHasHisBarAtThePicturesFoot) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player, canvas);
    OwnBar own(player, canvas);
    CloseFoe foe(player, canvas);
    const Subscription bound[] = {system.Bind(own), system.Bind(foe)};
    own.Place = {0, -2.5f, 10};
    for (const auto& [place, isAtFoot] : {std::pair(glm::vec3(0.1f, -2, 8), true), {{2, -2, 8}, false}}) {
        foe.Place = place;
        player.Wait(1);
        const glm::vec2 shown = foe.ElementRect().AnchoredPosition();
        EXPECT_FALSE(foe.IsBack);
        // The lower edge is at minus half the canvas height, and the foot is the strip of 40 units
        // above it. The comparison also fails if the foe who stands clear has his bar sent down
        // there.
        EXPECT_EQ(shown.y < Ui::Rect::Of(canvas).Size().y / -2 + 40, isAtFoot);
        EXPECT_GT(shown.x, 70) << "beside the player's own";
        EXPECT_EQ(std::abs(shown.x - system.WorldToCanvas(place).x) < 1, !isAtFoot);
    }
}

// The foe is put on a grid of 13 by 21 places, many of them below the picture, whose lower edge at
// 9 metres is at about -5.2. At each his bar must be shown, whole, and clear of the player's hero.
TEST(Bars, ACloseFoeIsToldOfWhereverHeIs) {
    struct Face : Marker {
        using Marker::Marker;
        int Owner() const override { return 4; }
    };
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player, canvas);
    OwnBar own(player, canvas);
    CloseFoe foe(player, canvas);
    const Subscription bound[] = {system.Bind(own), system.Bind(foe)};
    own.Place = {0, -2.5f, 10};
    const glm::vec2 half = Ui::Rect::Of(canvas).Size() / 2.0f;
    // The middle of this box is 0.75 above the hero's place at -2.5, half of the 1.5 metres that
    // his body reaches up.
    const Ui::Box hero = Ui::Box::Around(system.WorldToCanvas({0, -1.75f, 10}), {40, 90});
    for (float x = -3; x <= 3; x += 0.5f)
        for (float y = -9; y <= 1; y += 0.5f) {
            foe.Place = {x, y, 9};
            player.Wait(1);
            const Ui::Box bar = foe.Box();
            EXPECT_TRUE(foe.IsVisible && !foe.IsBack) << x << ' ' << y;
            // Cutting the bar to the canvas leaves it unchanged just when it lies wholly inside.
            EXPECT_EQ(bar.Within({-half, half}), bar) << x << ' ' << y;
            EXPECT_TRUE(bar.Within(hero).IsEmpty()) << x << ' ' << y;
        }

    // This place is one of the grid, where the bar was shown. What makes it vanish now is the
    // marker with the same owner.
    foe.Place = {1, -9, 9};
    Face face(player, canvas);
    face.Place = foe.Place;
    const Subscription marked = system.Bind(face, true);
    player.Wait(1);
    EXPECT_FALSE(foe.IsVisible) << "he has one sign";
}

TEST(Bars, MarkersKeepClearOfThatOfAFoeAtThePicturesFoot) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player, canvas);
    OwnBar own(player, canvas);
    CloseFoe foe(player, canvas);
    Marker mate(player, canvas);
    const Subscription bound[] = {system.Bind(own), system.Bind(foe), system.Bind(mate, true)};
    own.Place = {0, -2.5f, 10};
    foe.Place = {1, -9, 9};
    for (float x = -3; x <= 5; x += 0.5f) {
        mate.Place = {x, -12, 10};
        player.Wait(1);
        // Shrinking the marker by 3 forgives a slight touch of the two.
        EXPECT_TRUE(mate.Box().Grown(-3).Within(foe.Box()).IsEmpty()) << x;
    }
}

// However close foes crowd together, none may lose his bar, so the arrangement has to give. Faults
// are summed over the frames and checked at the end, which yields one total for a case instead of
// a message for each frame.
TEST(Bars, EachOfSeveralCloseFoesKeepsHisOwnNearHisHead) {
    struct Case {
        const char* Name;
        std::vector<glm::vec3> Foes; ///< the player aims at the first
    };
    const Case cases[] = {
        {"side by side", {{0.5f, 0.5f, 10}, {-0.3f, 0.4f, 9.5f}}},
        {"the target is behind", {{0.2f, 0.3f, 11}, {0, 0, 9.5f}}},
        {"a heap", {{0, 0.1f, 10}, {0.2f, 0, 10}, {-0.2f, 0.1f, 10}}},
        {"a heap behind the player's hero", {{0, -1.2f, 11}, {0.3f, -1.2f, 11}, {-0.3f, -1.1f, 11}}},
    };
    for (const Case& its : cases) {
        SCOPED_TRACE(its.Name);
        Player player;
        SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
        CanvasSystem& system = MakeSystem(player, canvas);
        OwnBar own(player, canvas);
        own.Place = {0, -2.5f, 10};
        std::vector<Subscription> bound;
        bound.push_back(system.Bind(own));
        // The foes are moved after they are bound and the system follows them, so they must keep
        // their addresses while the vector grows. Holding them by pointer ensures that.
        std::vector<std::unique_ptr<CloseFoe>> foes;
        for (const glm::vec3& place : its.Foes) {
            foes.push_back(std::make_unique<CloseFoe>(player, canvas));
            foes.back()->Place = place;
            // The size is read after the push, so it is 1 for the first foe alone.
            foes.back()->IsTarget = foes.size() == 1;
            bound.push_back(system.Bind(*foes.back()));
        }
        int hidden = 0, touching = 0, far = 0;
        float longestStep = 0;
        for (int frame = 0; frame < 240; frame++) {
            std::vector<Ui::Box> bars;
            for (std::size_t i = 0; i < foes.size(); i++) { // they sway as they fight
                const float sway = 0.1f * std::sin(static_cast<float>(frame) / 10 + static_cast<float>(i));
                // The sway is added to the place in the case, not to that of the last frame, so it
                // does not add up. The foes differ in phase and thus move against each other.
                foes[i]->Place = its.Foes[i] + glm::vec3(sway, 0, 0);
            }
            std::vector<glm::vec2> before;
            // Box reads what the last frame laid out, so the old centres must be taken before
            // Frames runs; the new Place has not changed them yet.
            for (const auto& foe : foes)
                before.push_back(foe->Box().Center());
            player.Frames();
            if (frame < 60) continue;
            for (std::size_t i = 0; i < foes.size(); i++) {
                const Ui::Box bar = foes[i]->Box();
                hidden += foes[i]->IsBack || !foes[i]->IsVisible;
                far += glm::distance(bar.Center(), system.WorldToCanvas(foes[i]->Place)) > 110;
                // bars holds the foes handled earlier in this frame, so a pair is counted once and
                // no bar is compared with itself.
                touching += static_cast<int>(std::ranges::count_if(
                    bars, [&](const Ui::Box& other) { return !other.Within(bar).IsEmpty(); }));
                longestStep = std::max(longestStep, glm::distance(before[i], bar.Center()));
                bars.push_back(bar);
            }
        }
        EXPECT_EQ(hidden, 0);
        EXPECT_EQ(touching, 0);
        EXPECT_EQ(far, 0);
        EXPECT_LT(longestStep, 8) << "they are steady";
    }
}

// Number is a child of the bar's object, so its position counts from the bar. It is initialised
// from Object, which the base class has set by then. The two flags can be switched while the foe
// is bound.
struct StruckFoe : CloseFoe {
    using CloseFoe::CloseFoe;
    bool IsCloseFoe() const override { return IsClose; }
    float Headroom() const override { return IsStunned ? 26 : 0; }
    std::vector<CanvasExtra> Extras() const override { return {{&Number, {50, 36}, true}}; }
    Ui::Rect& Number = Ui::Rect::Of(Object->AddChild("Number"));
    bool IsClose = true, IsStunned = false;
};

TEST(Bars, NumbersLieOverNobodysSigns) {
    for (const float apart : {0.1f, 0.8f, 1.5f}) {
        Player player;
        SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
        CanvasSystem& system = MakeSystem(player, canvas);
        std::vector<std::unique_ptr<StruckFoe>> foes;
        std::vector<Subscription> bound;
        for (int i = 0; i < 3; i++) {
            foes.push_back(std::make_unique<StruckFoe>(player, canvas));
            foes.back()->IsStunned = true;
            foes.back()->Place = {apart * static_cast<float>(i - 1), 0.1f * static_cast<float>(i), 10};
            bound.push_back(system.Bind(*foes.back()));
        }
        player.Wait(1);
        std::vector<Ui::Box> signs;
        for (const auto& foe : foes) {
            const Ui::Box bar = foe->Box();
            signs.push_back({bar.Min, bar.Max + glm::vec2(0, foe->Headroom())});
            // The number's position is at its lower edge: half of its height of 36 leads to the
            // centre. The box below is one unit smaller on each side than the 50 by 36 of Extras,
            // so mere contact is no overlap.
            const glm::vec2 number = foe->Number.AnchoredPosition() + glm::vec2(0, 18);
            signs.push_back(Ui::Box::Around(bar.Center() + number, {48, 34}));
            EXPECT_LT(glm::length(number), 100) << "it is his";
        }
        // Even indices are bars with their headroom, odd ones are numbers, two to a foe. A message
        // of 3 over 2 thus means the second foe's number on his own bar.
        for (std::size_t a = 0; a < signs.size(); a++)
            for (std::size_t b = 0; b < a; b++)
                EXPECT_TRUE(signs[a].Within(signs[b]).IsEmpty()) << apart << ": " << a << " over " << b;
    }
}

// The 75 rounds are 3 * 5 * 5 arrangements of two neighbours: one distance and a height for
// either. For i = 37 they are 0.8 away, both at height 0; for i = 0 they are 0.7 away, both at
// -0.4.
TEST(Bars, ANumberIsOverItsOwnHeroWhoeverStandsBesideHim) {
    int neighbours = 0;
    for (int i = 0; i < 75; i++) {
        Player player;
        SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
        CanvasSystem& system = MakeSystem(player, canvas);
        StruckFoe his(player, canvas), left(player, canvas), right(player, canvas);
        const Subscription bound[] = {system.Bind(his), system.Bind(left), system.Bind(right)};
        const float apart = 0.7f + 0.1f * static_cast<float>(i % 3);
        his.Place = {0, 0, 10};
        left.Place = {-apart, 0.2f * static_cast<float>(i / 3 % 5 - 2), 10.1f};
        right.Place = {apart, 0.2f * static_cast<float>(i / 15 - 2), 10.2f};
        player.Wait(0.3);
        const float number = his.Box().Center().x + his.Number.AnchoredPosition().x;
        // The hero is at x = 0. Beyond half the way to a neighbour, a number would seem to be that
        // one's.
        neighbours += std::abs(number) > system.WorldToCanvas(right.Place).x / 2;
    }
    EXPECT_EQ(neighbours, 0);
}

TEST(Bars, ANumberIsOverItsOwnHeroAlsoBelowNews) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}, "Children": [
        {"Name": "News", "Rect": "top 100 w 100 h 40"}]})");
    CanvasSystem& system = MakeSystem(player, canvas);
    system.SetupHud(Ui::Rect::Of(canvas), Ui::Rect::Of(canvas), {}, {canvas.FindChild("News")});
    StruckFoe foe(player, canvas);
    const Subscription bound = system.Bind(foe);
    // The news begins 100 units below the top edge and is 40 high, hence 140. perMetre turns units
    // into metres at a depth of 10, so that below is the distance of the head from the news.
    const float news = Ui::Rect::Of(canvas).Size().y / 2 - 140, perMetre = system.WorldToCanvas({0, 1, 10}).y;
    for (const float below : {80, 40, 30}) {
        foe.Place = {0, (news - below) / perMetre, 10};
        player.Wait(1);
        EXPECT_LT(std::abs(foe.Number.AnchoredPosition().x), 21) << below;
    }
}

// With IsClose off, the struck hero's bar is one that may step back. At frame 30 his head drops
// from 0.05 above the other's to 0.15 below it; that change of order must not cost him his place
// in front.
TEST(Bars, ABlowHidesNobodysBar) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player, canvas);
    HeroBar nearer(player, canvas);
    StruckFoe struck(player, canvas);
    struck.IsClose = false;
    const Subscription bound[] = {system.Bind(nearer), system.Bind(struck)};
    nearer.Place = {0, 0.2f, 10};
    struck.Place = {0.5f, 0.25f, 10.2f};
    for (int frame = 0; frame < 60; frame++) {
        if (frame == 30) struck.Place.y -= 0.2f; // it bends him
        player.Frames();
        EXPECT_FALSE(struck.IsBack) << frame;
    }
}

// Height -2.5 at 14 metres looks like -1.79 at 10, which is within the body of the player's hero,
// from -3 to -1.5. So the foe's bar stands aside at first.
TEST(Bars, WhoIsThrownHasHisOverHimAgainAtOnce) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player, canvas);
    OwnBar own(player, canvas);
    CloseFoe foe(player, canvas);
    const Subscription bound[] = {system.Bind(own), system.Bind(foe)};
    own.Place = {0, -3, 10};
    foe.Place = {0.3f, -2.5f, 14}; // behind him
    auto aside = [&] { return std::abs(foe.Box().Center().x - system.WorldToCanvas(foe.Place).x); };
    player.Wait(0.5);
    EXPECT_GT(aside(), 20) << "the player's hero is there";
    for (int frame = 0; frame < 20; frame++) {
        // Twenty steps raise him by 4 metres to 1.5, clear of the player's hero. No wait follows,
        // so the bar must return over him during the flight.
        foe.Place.y += 0.2f;
        player.Frames();
    }
    EXPECT_LT(aside(), 5);
}

TEST(Bars, ABarBelowAKeyStepsBack) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}, "Children": [
        {"Name": "Edges", "Rect": "top 84"}, {"Name": "Key", "Rect": "right 172 bottom 28 size 92"}]})");
    CanvasSystem& system = MakeSystem(player, canvas);
    SceneObject& key = *canvas.FindChild("Key");
    system.SetupHud(Ui::Rect::Of(canvas), Ui::Rect::Of(*canvas.FindChild("Edges")), {}, {}, {&key});
    HeroBar bar(player, canvas);
    const Subscription bound = system.Bind(bar);
    // The calls share one bar, and each starts from the state that the last one left. The third
    // therefore also checks that a bar which stepped back comes forward again.
    auto isBackAt = [&](glm::vec3 place) {
        bar.Place = place;
        player.Wait(0.6);
        return bar.IsBack;
    };
    const glm::vec3 below(6.8f, -4.6f, 10);
    EXPECT_TRUE(isBackAt(below));
    EXPECT_TRUE(isBackAt({6, -4.6f, 10})) << "below its edge";
    EXPECT_FALSE(isBackAt({3, -4.6f, 10}));
    EXPECT_FALSE(isBackAt({6.8f, -1, 10}));
    // The place is the one of the first call, so the key's absence alone explains the other
    // result.
    key.SetActive(false);
    EXPECT_FALSE(isBackAt(below));
}

} // namespace
} // namespace Tests
