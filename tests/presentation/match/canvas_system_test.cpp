#include "presentation/match/canvas_system.h"

#include <gtest/gtest.h>

#include "engine/rendering/camera.h"
#include "engine/ui/canvas.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Quarvel;

namespace Tests {
namespace {

struct Marker : ICanvasStateObject {
    Marker(Player& player, SceneObject& canvas, const char* size = "size 76")
        : Object(&player.Make(fmt::format(R"({{"Name": "Marker", "Rect": "{}"}})", size), &canvas)) {}
    Ui::Rect& ElementRect() const override { return Ui::Rect::Of(*Object); }
    void SetVisible(bool) override {}
    glm::vec3 TargetPosition() const override { return Place; }
    DisplayOptions Options() const override {
        return DisplayOptions::ShowOnScreen | DisplayOptions::ShowOffScreen | DisplayOptions::FullyOnScreen;
    }
    Ref<SceneObject> Object;
    glm::vec3 Place{0};
};

CanvasSystem& MakeSystem(Player& player) {
    auto& system = *player.Make(R"({"Name": "System", "CanvasSystem": {}})").Find<CanvasSystem>();
    system.SetCamera(player.Make(R"({"Name": "Eye", "Camera": {"FieldOfView": 60}})").Find<Camera>());
    return system;
}

TEST(Markers, MakeWayForEachOtherAtTheEdgeWithoutAJump) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player);
    system.SetCanvas(Ui::Rect::Of(canvas));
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
        for (const Marker* other : {&still, &inView})
            overlapping += std::abs(now - height(*other)) < 50;
    }
    EXPECT_LT(longestStep, 25);
    EXPECT_LT(overlapping, 30); // while they change places
}

TEST(Markers, GoAroundAMessageWhileItIsSeen) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}, "Children": [
        {"Name": "Message", "Rect": "bottom 20 w 300 h 200", "CanvasGroup": 0}]})");
    SceneObject& message = *canvas.FindChild("Message");
    CanvasSystem& system = MakeSystem(player);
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
        left.Place.x = std::copysign(1.0f, before) * (5 - static_cast<float>(frame) / 12);
        player.Frames();
        covered += frame > 30 && std::abs(place(left).x) < 150;
    }
    EXPECT_LT(place(left).x * before, 0);
    EXPECT_EQ(covered, 0) << "it jumps past";
}

TEST(Markers, StayAtTheEdgeBesideALowMessageInACorner) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}, "Children": [
        {"Name": "Message", "Rect": "right 0 bottom 0 w 280 h 60"}]})");
    CanvasSystem& system = MakeSystem(player);
    system.SetupHud(Ui::Rect::Of(canvas), Ui::Rect::Of(canvas), {canvas.FindChild("Message")});
    Marker marker(player, canvas);
    const Subscription bound = system.Bind(marker, true);
    marker.Place = {21.5f, -17.3f, 10}; // far below the message
    player.Frames(2);
    const glm::vec2 place = marker.ElementRect().AnchoredPosition();
    EXPECT_LT(place.x, 360);
    EXPECT_LT(place.y, -300);
}

struct PlaceMark : Marker {
    using Marker::Marker;
    bool IsOfPlace() const override { return true; }
    void SetCovering(bool isCovering) override { IsFaded = isCovering; }
    void SetOutOfView(bool isOutOfView) override { PointsAway = isOutOfView; }
    bool IsFaded = false, PointsAway = false;
};

struct HeroBar : Marker {
    HeroBar(Player& player, SceneObject& canvas) : Marker(player, canvas, "w 70 h 14") {}
    void SetVisible(bool isVisible) override { IsVisible = isVisible; }
    void SetCovering(bool isCovering) override { IsBack = isCovering; }
    void SetOverOther(bool isOverOther) override { IsOverOther = isOverOther; }
    DisplayOptions Options() const override {
        return DisplayOptions::ShowOnScreen | DisplayOptions::ShowDistanceFromCameraTarget;
    }
    bool KeepsApart() const override { return true; }
    bool IsAimedAt() const override { return IsTarget; }
    bool IsHurt() const override { return IsWeak; }
    float BodyHeight() const override { return 1.5f; }
    bool IsVisible = false, IsBack = false, IsOverOther = false, IsTarget = false, IsWeak = false;
};

TEST(Markers, ABarIsSeenOnlyWithTheHeroBelowIt) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player);
    system.SetCanvas(Ui::Rect::Of(canvas));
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

TEST(Markers, OfAPlaceStayOnTheLineAboveIt) {
    struct Case {
        const char* Name;
        glm::vec3 Place;
        std::vector<glm::vec3> Heroes;
        bool IsRaised, IsFaded;
    };
    const Case cases[] = {
        {"nobody there", {1, 0, 20}, {}, false, false},
        {"somebody beside it", {1, 0, 20}, {{4, 0, 20}}, false, false},
        {"a hero below it", {1, 0, 20}, {{1.5f, 0, 20}}, true, false},
        {"between two", {1, 0, 20}, {{-0.4f, 0, 20}, {2.4f, 0, 20}}, true, false},
        {"a crowd up the hill", {1, 0, 20}, {{1, 0, 20}, {1, 2.6f, 20}, {1, 5.2f, 20}}, false, true},
        {"no room at the top", {1, 4.6f, 10}, {{1, 4.6f, 10}}, false, true},
        {"a place at the side", {9.9f, 0, 10}, {}, false, false},
    };
    for (const Case& its : cases) {
        SCOPED_TRACE(its.Name);
        Player player;
        SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
        CanvasSystem& system = MakeSystem(player);
        system.SetCanvas(Ui::Rect::Of(canvas));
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
        EXPECT_NEAR(way.x, 0, its.Place.x > 9 ? 38 : 0.5f) << "no further than to be seen whole";
        EXPECT_EQ(way.y > 40, its.IsRaised) << way.y;
        EXPECT_GT(way.y, -0.5f);
        EXPECT_EQ(mark.IsFaded, its.IsFaded);
        EXPECT_FALSE(mark.PointsAway);
    }
}

TEST(Markers, OfAPlaceStandStillWhileHeroesFightThere) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player);
    system.SetCanvas(Ui::Rect::Of(canvas));
    PlaceMark mark(player, canvas);
    HeroBar hero(player, canvas);
    const Subscription bound[] = {system.Bind(mark, true), system.Bind(hero)};
    auto place = [&] { return mark.ElementRect().AnchoredPosition(); };
    for (int i = 0; i < 200; i++) { // across the middle of the screen, where sums are rounded
        hero.Place = {0, 0.0037f * static_cast<float>(i) - 0.4f, 10};
        mark.Place = hero.Place + glm::vec3(0, 0.3f, 0);
        player.Frames();
        EXPECT_FALSE(mark.IsFaded);
    }

    mark.Place = {0, 0, 20};
    float way = 0, aside = 0;
    for (int frame = 0; frame < 600; frame++) { // he runs to and fro below it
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

TEST(Markers, ABarStaysAtItsHead) {
    struct Case {
        const char* Name;
        glm::vec3 Place;
        bool IsTargetBack, IsOtherBack; ///< with the player aiming at one of them, or at nobody
        bool IsAimed = true, IsHurt = false;
    };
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
        CanvasSystem& system = MakeSystem(player);
        system.SetCamera(system.Camera(), [] { return glm::vec3(0); });
        system.SetCanvas(Ui::Rect::Of(canvas));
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
            EXPECT_NEAR(way.y, 0, bar->IsBack ? 0.5f : 20);
        }
        EXPECT_EQ(target.IsBack, its.IsTargetBack);
        EXPECT_EQ(other.IsBack, its.IsOtherBack);
    }
}

TEST(Markers, TheBarOfAThingLeavesAHeroInSight) {
    struct ThingBar : HeroBar {
        using HeroBar::HeroBar;
        float BodyHeight() const override { return 0; }
    };
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player);
    system.SetCamera(system.Camera(), [] { return glm::vec3(0); });
    system.SetCanvas(Ui::Rect::Of(canvas));
    ThingBar crate(player, canvas);
    HeroBar hero(player, canvas);
    const Subscription bound[] = {system.Bind(crate), system.Bind(hero)};
    hero.Place = {0, 0, 10};
    for (const auto& [height, isBack] : {std::pair(-0.6f, true), {0.f, false}, {1.5f, false}}) {
        crate.Place = {0.1f, 0.8f * height, 8}; // nearer than he
        player.Wait(1);
        EXPECT_EQ(crate.IsBack, isBack) << height;
        EXPECT_FALSE(hero.IsBack) << height;
        EXPECT_NEAR(hero.ElementRect().AnchoredPosition().y, system.WorldToCanvas(hero.Place).y, 0.5f);
    }
}

TEST(Markers, ABarHangsFromNobodysFeetBelowTheTopRow) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}, "Children": [
        {"Name": "Row", "Children": [{"Name": "Faces", "Rect": "top 0 h 96"}]}]})");
    CanvasSystem& system = MakeSystem(player);
    system.SetupHud(Ui::Rect::Of(canvas), Ui::Rect::Of(canvas), {}, {canvas.FindByPath("Row/Faces")});
    HeroBar bar(player, canvas);
    const Subscription bound = system.Bind(bar);
    const float row = Ui::Rect::Of(canvas).Size().y / 2 - 96;
    for (const auto& [hidden, isBack] : {std::pair(0.1f, false), {0.3f, false}, {0.7f, true}}) {
        bar.Place = {0, 0, 10};
        const float perMetre = system.WorldToCanvas({0, 1, 10}).y;
        bar.Place.y = row / perMetre + hidden * bar.BodyHeight();
        player.Wait(1);
        EXPECT_EQ(bar.IsBack, isBack) << hidden;
        const float top = bar.ElementRect().AnchoredPosition().y + 7;
        EXPECT_EQ(top < row + 0.5f, !isBack) << hidden;
        EXPECT_EQ(std::abs(bar.ElementRect().AnchoredPosition().x) > 50, !isBack) << "beside his head";
    }
}

TEST(Markers, BarsAreSteadyWhileHeroesPassEachOther) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player);
    system.SetCanvas(Ui::Rect::Of(canvas));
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
        longestStep = std::max(longestStep, std::abs(shift - std::exchange(before, shift)));
        EXPECT_LE(std::abs(shift), 20.5f);
    }
    EXPECT_LE(changes, 2) << "he may step back, and come again";
    EXPECT_LT(longestStep, 12);
}

TEST(Markers, ABarBeforeSomebodyElseSaysSoAndDoesNotBlink) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player);
    system.SetCamera(system.Camera(), [] { return glm::vec3(0); });
    system.SetCanvas(Ui::Rect::Of(canvas));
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
        nearer.Place = {frame % 24 < 12 ? 0.1f : 2, frame < 120 ? -0.6f : 0.3f, 8};
        player.Frames();
        changes += nearer.IsOverOther != wasOver;
        steps += behind.IsBack != wasBack;
    }
    EXPECT_LE(changes, 2);
    EXPECT_EQ(steps, 2) << "it comes, and steps back";
}

struct OwnBar : HeroBar {
    using HeroBar::HeroBar;
    bool IsOwn() const override { return true; }
    float BodyHeight() const override { return -1.5f; }
};

TEST(Markers, NothingLooksLikeAPartOfTheOwnBar) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player);
    system.SetCanvas(Ui::Rect::Of(canvas));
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
        EXPECT_TRUE(isBack || std::abs(place(other).y - place(own).y) > 14 + 20) << height;
    }
    ally.Place = {0.1f, -2, -10}; // the camera mirrors it
    player.Wait(1);
    EXPECT_GE(std::abs(place(ally).x), 67) << "a marker stands beside it";
}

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
    CanvasSystem& system = MakeSystem(player);
    system.SetupHud(Ui::Rect::Of(canvas), Ui::Rect::Of(canvas), {canvas.FindChild("Message")});
    OwnBar own(player, canvas);
    own.Place = {4, -2, 10};
    Goal goal(player, canvas);
    const Subscription bound[] = {system.Bind(own), system.Bind(goal, true)};
    for (const auto& [name, place, isVisible] : {std::tuple("in sight", glm::vec3(-4, 0, 10), false),
                                                 {"below the message", {0, -4.6f, 10}, true},
                                                 {"behind the player's hero", {4, -1.6f, 10}, false},
                                                 {"out of view", {20, 0, 10}, true}}) {
        goal.Place = place;
        player.Frames(2);
        EXPECT_EQ(goal.IsVisible, isVisible) << name;
    }
}

struct CloseFoe : HeroBar {
    using HeroBar::HeroBar;
    bool IsCloseFoe() const override { return true; }
    int Owner() const override { return 4; }
};

TEST(Markers, AFoeBeforeThePlayersHeroHasHisBarAtThePicturesFoot) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player);
    system.SetCanvas(Ui::Rect::Of(canvas));
    OwnBar own(player, canvas);
    CloseFoe foe(player, canvas);
    const Subscription bound[] = {system.Bind(own), system.Bind(foe)};
    own.Place = {0, -2.5f, 10};
    for (const auto& [place, isAtFoot] : {std::pair(glm::vec3(0.1f, -2, 8), true), {{2, -2, 8}, false}}) {
        foe.Place = place;
        player.Wait(1);
        const glm::vec2 shown = foe.ElementRect().AnchoredPosition();
        EXPECT_FALSE(foe.IsBack);
        EXPECT_EQ(shown.y < Ui::Rect::Of(canvas).Size().y / -2 + 40, isAtFoot);
        EXPECT_GT(shown.x, 70) << "beside the player's own";
        EXPECT_EQ(std::abs(shown.x - system.WorldToCanvas(place).x) < 1, !isAtFoot);
    }
}

TEST(Markers, ACloseFoeIsToldOfWhereverHeIs) {
    struct Face : Marker {
        using Marker::Marker;
        int Owner() const override { return 4; }
    };
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player);
    system.SetCanvas(Ui::Rect::Of(canvas));
    OwnBar own(player, canvas);
    CloseFoe foe(player, canvas);
    const Subscription bound[] = {system.Bind(own), system.Bind(foe)};
    own.Place = {0, -2.5f, 10};
    const glm::vec2 half = Ui::Rect::Of(canvas).Size() / 2.0f;
    const Ui::Box hero = Ui::Box::Around(system.WorldToCanvas({0, -1.75f, 10}), {40, 90});
    for (float x = -3; x <= 3; x += 0.5f)
        for (float y = -9; y <= 1; y += 0.5f) {
            foe.Place = {x, y, 9};
            player.Wait(1);
            const Ui::Box bar =
                Ui::Box::Around(foe.ElementRect().AnchoredPosition(), foe.ElementRect().Size());
            EXPECT_TRUE(foe.IsVisible && !foe.IsBack) << x << ' ' << y;
            EXPECT_EQ(bar.Within({-half, half}), bar) << x << ' ' << y;
            EXPECT_TRUE(bar.Within(hero).IsEmpty()) << x << ' ' << y;
        }

    foe.Place = {1, -9, 9};
    Face face(player, canvas);
    face.Place = foe.Place;
    const Subscription marked = system.Bind(face, true);
    player.Wait(1);
    EXPECT_FALSE(foe.IsVisible) << "he has one sign";
}

TEST(Markers, OfAPlaceRightBehindThePlayerIsSeenBelowHisBar) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}})");
    CanvasSystem& system = MakeSystem(player);
    system.SetCanvas(Ui::Rect::Of(canvas));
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

TEST(Markers, ABarBelowAKeyStepsBack) {
    Player player;
    SceneObject& canvas = player.Make(R"({"Name": "Canvas", "Canvas": {}, "Children": [
        {"Name": "Edges", "Rect": "top 84"}, {"Name": "Key", "Rect": "right 172 bottom 28 size 92"}]})");
    CanvasSystem& system = MakeSystem(player);
    SceneObject& key = *canvas.FindChild("Key");
    system.SetupHud(Ui::Rect::Of(canvas), Ui::Rect::Of(*canvas.FindChild("Edges")), {}, {}, {&key});
    HeroBar bar(player, canvas);
    const Subscription bound = system.Bind(bar);
    auto isBackAt = [&](glm::vec3 place) {
        bar.Place = place;
        player.Wait(0.6);
        return bar.IsBack;
    };
    const glm::vec3 below(6.8f, -4.6f, 10);
    EXPECT_TRUE(isBackAt(below));
    EXPECT_FALSE(isBackAt({3, -4.6f, 10}));
    EXPECT_FALSE(isBackAt({6.8f, -1, 10}));
    key.SetActive(false);
    EXPECT_FALSE(isBackAt(below));
}

} // namespace
} // namespace Tests
