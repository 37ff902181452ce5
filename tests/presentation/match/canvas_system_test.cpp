/*
 * Checks where a CanvasSystem puts markers, both those at the picture's edge and those over a
 * place in view. Each test builds a canvas, has MakeSystem attach a system to it, names the parts
 * of the HUD to avoid if there are some, and binds its markers and bars. It then moves their
 * Place, lets frames pass and reads back the rect or the flags that the system has set. Frames
 * must run between a change and a check, as the layout follows in them. Several tests also add up
 * movement over many frames, because a marker can be well placed in each and still jump or
 * tremble.
 */
#include "presentation/match/canvas_system.h"

#include <gtest/gtest.h>

#include "engine/ui/canvas.h"
#include "tests/presentation/match/canvas_markers.h"

using namespace Engine;
using namespace Quarvel;

namespace Tests {
namespace {

// All three are at the right edge, so their heights alone tell whether they overlap. The passing
// one goes from 8 down to about -11.9 and has to get by both others, at 2 and at -3.
TEST(Markers, MakeWayForEachOtherAtTheEdgeWithoutAJump) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player, canvas);
    Marker still(player, canvas), passing(player, canvas), inView(player, canvas);
    const Subscription bound[] = {system.Bind(still), system.Bind(passing), system.Bind(inView)};

    // Far to the right, one passes the other two, of which one is just within the picture.
    auto height = [](const Marker& marker) { return marker.ElementRect().AnchoredPosition().y; };
    still.Place = {30, 2, 10};
    inView.Place = {9.6f, -3, 10};
    int overlapping = 0;
    float last = 0, longestStep = 0;
    for (int frame = 0; frame < 300; frame++) {
        passing.Place = {30, 8 - frame / 15.0f, 10};
        player.Frames();
        const float now = height(passing);
        if (frame > 0) longestStep = std::max(longestStep, std::abs(now - last));
        last = now;
        // Markers are 76 high, so a difference below 50 is a clear overlap. Fewer than 30 of the
        // 600 comparisons may find one.
        for (const Marker* other : {&still, &inView})
            overlapping += std::abs(now - height(*other)) < 50;
    }
    EXPECT_LT(longestStep, 25);
    EXPECT_LT(overlapping, 30); // while they change places
}

// The message starts with an alpha of 0 and must not count as an obstacle until it is seen. It
// spans -150 to 150, and with half a marker added its sides are clear from 188 on; the test asks
// for 180.
TEST(Markers, GoAroundAMessageWhileItIsSeen) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}, "Children": [
        {"Name": "Message", "Rect": "bottom 20 w 300 h 200", "CanvasGroup": 0}]})");
    SceneObject& message = *canvas.FindChild("Message");
    CanvasSystem& system = MakeSystem(player, canvas);
    system.SetupHud(Ui::Rect::Of(canvas), Ui::Rect::Of(canvas), {&message});
    Marker left(player, canvas), right(player, canvas);
    const Subscription bound[] = {system.Bind(left, true), system.Bind(right, true)};
    left.Place = {0.5f, -2, -10}; // behind the player; the camera mirrors it
    right.Place = {-0.5f, -2, -10};

    auto place = [](const Marker& marker) { return marker.ElementRect().AnchoredPosition(); };
    player.Wait(0.5);
    EXPECT_LT(std::abs(place(left).x), 100);
    message.Find<Ui::CanvasGroup>()->Alpha = 1;
    player.Frames(2);
    // Two frames after the message appears, the marker must still be on its way. Without this
    // check, a jump to the free place would pass as well.
    EXPECT_LT(std::abs(place(left).x), 150) << "it glides";
    player.Wait(0.5);
    for (const Marker* marker : {&left, &right}) {
        EXPECT_GT(std::abs(place(*marker).x), 180);
        EXPECT_LT(place(*marker).y, -300) << "along the edge";
    }
    EXPECT_GT(glm::distance(place(left), place(right)), 60);

    const float before = place(left).x;
    int covered = 0;
    for (int frame = 0; frame < 120; frame++) { // the player turns quickly
        // The sign comes from the side where the marker really is. From there x runs from 5
        // through 0 at frame 60 to about -4.9, so the marker has to change sides.
        left.Place.x = std::copysign(1.0f, before) * (5 - static_cast<float>(frame) / 12);
        player.Frames();
        // The first frames are left out while the marker comes to its new start. After them it may
        // not be found in front of the message even once, so it must cross within a single frame.
        covered += frame > 30 && std::abs(place(left).x) < 150;
    }
    EXPECT_LT(place(left).x * before, 0);
    EXPECT_EQ(covered, 0) << "it jumps past";
}

// The message is just 60 high, so the way over its top is short. The marker is still to stay down
// at the lower edge, to the left of the message.
TEST(Markers, StayAtTheEdgeBesideALowMessageInACorner) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}, "Children": [
        {"Name": "Message", "Rect": "right 0 bottom 0 w 280 h 60"}]})");
    CanvasSystem& system = MakeSystem(player, canvas);
    system.SetupHud(Ui::Rect::Of(canvas), Ui::Rect::Of(canvas), {canvas.FindChild("Message")});
    Marker marker(player, canvas);
    const Subscription bound = system.Bind(marker, true);
    marker.Place = {21.5f, -17.3f, 10}; // far below the message
    player.Frames(2);
    const glm::vec2 place = marker.ElementRect().AnchoredPosition();
    EXPECT_LT(place.x, 360);
    EXPECT_LT(place.y, -300);
}

// The marker's direction swings past a corner full of keys. It has to go round them smoothly and
// stay whole within the picture, while a hero's bar narrows the way above the keys.
TEST(Markers, GlideAroundTheKeysInACorner) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}, "Children": [
        {"Name": "Keys", "Rect": "right 0 bottom 0 w 320 h 150"}]})");
    CanvasSystem& system = MakeSystem(player, canvas);
    system.SetupHud(Ui::Rect::Of(canvas), Ui::Rect::Of(canvas), {canvas.FindChild("Keys")});
    Marker marker(player, canvas);
    HeroBar hero(player, canvas);
    const Subscription bound[] = {system.Bind(marker, true), system.Bind(hero)};
    hero.Place = {2.9f, 0.85f, 3}; // close above them
    const Ui::Box screen = Ui::Box::Around({}, Ui::Rect::Of(canvas).Size()).Grown(1),
                  keys{{screen.Max.x - 320, screen.Min.y}, {screen.Max.x, screen.Min.y + 150}};
    float longest = 0, way = 0;
    for (int frame = 0; frame < 600; frame++) { // from straight below to the right, and back
        // At frame 0 the angle is 0.8 and the marker lies due right. Near frame 298 the cosine is
        // -1, and the direction of -1.6 radians is almost straight down; by the end it is back at
        // the right.
        const float angle = 0.8f * std::cos(static_cast<float>(frame) / 95);
        marker.Place = {30 * std::cos(angle - 0.8f), 30 * std::sin(angle - 0.8f), 10};
        const Ui::Box before = marker.Box();
        player.Frames();
        // The first frame brings the marker from where it was made to the edge, which is no step
        // to be judged.
        if (frame == 0) continue;
        const float step = glm::distance(before.Center(), marker.Box().Center());
        longest = std::max(longest, step);
        way += step;
        // Shrunk by 15, the marker may cut the keys' corner but not lie on them. The limits on the
        // longest step and on the whole way, checked after the loop, rule out jumps and running to
        // and fro.
        EXPECT_TRUE(marker.Box().Grown(-15).Within(keys).IsEmpty()) << "but for its corner";
        EXPECT_EQ(marker.Box().Within(screen).Size(), marker.Box().Size()) << "it is whole";
    }
    EXPECT_LT(longest, 60) << "it jumps";
    EXPECT_LT(way, 2200);
}

// A mark over a place gives way to bars by rising straight up, so that it still points at the
// place. Where the bars leave no gap above, it stays and fades; at the top of the picture it may
// go aside if there is room.
TEST(Markers, OfAPlaceStayOnTheLineAboveIt) {
    struct Case {
        const char* Name;
        glm::vec3 Place;
        std::vector<glm::vec3> Heroes;
        bool IsRaised, IsFaded, IsAside = false;
    };
    const Case cases[] = {
        {"nobody there", {1, 0, 20}, {}, false, false},
        {"somebody beside it", {1, 0, 20}, {{4, 0, 20}}, false, false},
        {"a hero below it", {1, 0, 20}, {{1.5f, 0, 20}}, true, false},
        {"between two", {1, 0, 20}, {{-0.4f, 0, 20}, {2.4f, 0, 20}}, true, false},
        {"a crowd up the hill", {1, 0, 20}, {{1, 0, 20}, {1, 2.6f, 20}, {1, 5.2f, 20}}, false, true},
        {"no room at the top", {1, 4.6f, 10}, {{1, 4.6f, 10}}, false, false, true},
        {"a crowd at the top",
         {1, 4.6f, 10},
         {{-0.6f, 4.6f, 10}, {1, 4.6f, 10}, {2.6f, 4.6f, 10}},
         false,
         true},
        {"a place at the side", {9.9f, 0, 10}, {}, false, false},
    };
    for (const Case& its : cases) {
        SCOPED_TRACE(its.Name);
        Player player;
        SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
        CanvasSystem& system = MakeSystem(player, canvas);
        PlaceMark mark(player, canvas);
        mark.Place = its.Place;
        std::vector<Subscription> bound;
        bound.push_back(system.Bind(mark, true));
        std::vector<std::unique_ptr<HeroBar>> heroes;
        for (const glm::vec3& place : its.Heroes) {
            heroes.push_back(std::make_unique<HeroBar>(player, canvas));
            heroes.back()->Place = place;
            bound.push_back(system.Bind(*heroes.back()));
        }
        player.Wait(1);
        const glm::vec2 way = mark.ElementRect().AnchoredPosition() - system.WorldToCanvas(its.Place);
        if (its.IsAside)
            EXPECT_TRUE(mark.Box().Within(heroes[0]->Box()).IsEmpty());
        else
            EXPECT_NEAR(way.x, 0, its.Place.x > 9 ? 38 : 0.5f) << "no further than to be seen whole";
        EXPECT_EQ(way.y > 40, its.IsRaised) << way.y;
        EXPECT_GT(way.y, -0.5f);
        EXPECT_EQ(mark.IsFaded, its.IsFaded);
        EXPECT_FALSE(mark.PointsAway);
    }
}

// The nearer hero is there to push the first one's bar back. While it is back, the mark may lie
// over it and stays down; once the nearer one is 4 metres aside, the bar returns and the mark has
// to rise.
TEST(Markers, OfAPlaceMakeWayForNoBarThatHasSteppedBack) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player, canvas);
    system.SetCamera(system.Camera(), [] { return glm::vec3(0); });
    HeroBar hero(player, canvas), nearer(player, canvas);
    PlaceMark mark(player, canvas);
    const Subscription bound[] = {system.Bind(hero), system.Bind(nearer), system.Bind(mark, true)};
    hero.Place = {0, 0, 10};
    mark.Place = {-1, 0.1f, 10}; // over the end of his bar
    for (const auto& [place, isBack] : {std::pair(glm::vec3(0.2f, 0.1f, 8), true), {{4, 0.1f, 8}, false}}) {
        nearer.Place = place;
        player.Wait(1);
        EXPECT_EQ(hero.IsBack, isBack);
        const float way = mark.ElementRect().AnchoredPosition().y - system.WorldToCanvas(mark.Place).y;
        EXPECT_EQ(way < 0.5f, isBack) << way;
    }
}

TEST(Markers, OfAPlaceStandStillWhileHeroesFightThere) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player, canvas);
    PlaceMark mark(player, canvas);
    HeroBar hero(player, canvas);
    const Subscription bound[] = {system.Bind(mark, true), system.Bind(hero)};
    auto place = [&] { return mark.ElementRect().AnchoredPosition(); };
    // Mark and hero move together in steps of 0.0037, the mark 0.3 above him, and both cross
    // height 0. A rounding error there must not make the mark fade for a frame.
    for (int i = 0; i < 200; i++) { // across the middle of the screen, where sums are rounded
        hero.Place = {0, 0.0037f * static_cast<float>(i) - 0.4f, 10};
        mark.Place = hero.Place + glm::vec3(0, 0.3f, 0);
        player.Frames();
        EXPECT_FALSE(mark.IsFaded);
    }

    mark.Place = {0, 0, 20};
    float way = 0, aside = 0;
    for (int frame = 0; frame < 600; frame++) { // he runs to and fro below it
        // He passes below the mark about twice in 94 frames. The mark should rise once and wait
        // there, so after the first 120 frames it may move by less than 5 units in total.
        hero.Place = {4 * std::sin(static_cast<float>(frame) / 15), 0, 20};
        const glm::vec2 before = place();
        player.Frames();
        if (frame > 120) way += glm::distance(before, place());
        aside = std::max(aside, std::abs(place().x));
    }
    EXPECT_LT(way, 5);
    EXPECT_LT(aside, 0.5f);
    hero.Place = {20, 0, 20};
    player.Wait(2);
    EXPECT_NEAR(place().y, 0, 0.5f) << "it comes down when he has left";
}

// Without ShowOnScreen, a goal in plain view needs no marker. ShowCovered makes the exception that
// the test below looks at.
struct Goal : Marker {
    using Marker::Marker;
    void SetVisible(bool isVisible) override { IsVisible = isVisible; }
    DisplayOptions Options() const override {
        return DisplayOptions::ShowOffScreen | DisplayOptions::FullyOnScreen | DisplayOptions::ShowCovered;
    }
    bool IsVisible = false;
};

TEST(Markers, AGoalInViewHasOneOnlyWhereAMessageHidesIt) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}, "Children": [
        {"Name": "Message", "Rect": "bottom 20 w 300 h 200"}]})");
    CanvasSystem& system = MakeSystem(player, canvas);
    system.SetupHud(Ui::Rect::Of(canvas), Ui::Rect::Of(canvas), {canvas.FindChild("Message")});
    OwnBar own(player, canvas);
    own.Place = {4, -2, 10};
    Goal goal(player, canvas);
    const Subscription bound[] = {system.Bind(own), system.Bind(goal, true)};
    // The third place lies within the body of the player's hero, from -2 to -0.5 at x = 4, and
    // still gets no marker: being behind him does not count as covered, being behind the message
    // does.
    for (const auto& [name, place, isVisible] : {std::tuple("in sight", glm::vec3(-4, 0, 10), false),
                                                 {"below the message", {0, -4.6f, 10}, true},
                                                 {"behind the player's hero", {4, -1.6f, 10}, false},
                                                 {"out of view", {20, 0, 10}, true}}) {
        goal.Place = place;
        player.Frames(2);
        EXPECT_EQ(goal.IsVisible, isVisible) << name;
    }
}

// The place is behind the camera, so the mark goes to the lower edge, where the player's own bar
// is in its way. At -4.2 there is room below that bar, and the mark takes it without fading.
TEST(Markers, OfAPlaceRightBehindThePlayerIsSeenBelowHisBar) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player, canvas);
    OwnBar own(player, canvas);
    PlaceMark mark(player, canvas);
    const Subscription bound[] = {system.Bind(own), system.Bind(mark, true)};
    own.Place = {0, -4.2f, 10};
    mark.Place = {0.1f, -2, -10};
    player.Wait(1);
    EXPECT_TRUE(mark.PointsAway);
    EXPECT_LT(mark.ElementRect().AnchoredPosition().y, own.ElementRect().AnchoredPosition().y);
    EXPECT_FALSE(mark.IsFaded);
}

// With no room below, the mark has to stand beside the bar. The six rounds pair a plain bar, one
// with gems and a wide body with a place on either side, all on one canvas, so the mark also has
// to move on from where the last round left it.
TEST(Markers, OfAPlaceBehindThePlayerIsPlainBesideHisBarAndTheGemsThatHeCarries) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player, canvas);
    OwnBar own(player, canvas);
    PlaceMark mark(player, canvas);
    const Subscription bound[] = {system.Bind(own), system.Bind(mark, true)};
    own.Place = {0, -5.2f, 10}; // there is no room below him
    for (const auto& [gems, width] : {std::pair(0.f, 0.6f), {24, 0.6f}, {0, 3}})
        for (const float aside : {-0.3f, 0.3f}) {
            own.Gems = gems;
            own.Width = width;
            mark.Place = {aside, -2, -10};
            player.Wait(1);
            EXPECT_FALSE(mark.IsFaded) << gems << ' ' << width << ' ' << aside;
            EXPECT_TRUE(mark.Box().Within(own.Box()).IsEmpty()) << gems << ' ' << aside;
        }
}

} // namespace
} // namespace Tests
