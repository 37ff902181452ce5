// What cameras draw, judged by a few pixels.
#include <deque>
#include <set>

#include <gtest/gtest.h>

#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/drawing/portrait.h"
#include "engine/rendering/drawing/scene_drawing.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/rendering/effects/sprite_mask.h"
#include "engine/rendering/light.h"
#include "engine/rendering/picking.h"
#include "engine/rendering/projector.h"
#include "engine/rendering/sorting_group.h"
#include "engine/rendering/stage.h"
#include "tests/support/player.h"

using namespace Engine;

namespace {

Material* Packaged(const std::string& name) {
    return Assets::Load<Material>("Materials/" + name);
}

/// The camera looks straight down on ten metres square, ten pixels a metre.
struct Drawing : testing::Test {
    // Renderers keep plain pointers to these models. A deque leaves its elements where they are
    // when more are added at the end, which a vector would not. Being declared before the player,
    // the models are also destroyed after the scene that points to them.
    std::deque<Model> Models;
    Texture White{Picture({1, 1}, Color::White)};
    Tests::Player Player{{100, 100}};
    // With DrawsEachFrame off, letting frames pass moves the scene on, and a picture is made when
    // a test captures one. Numbers such as the draw calls are therefore read right after a
    // capture.
    Display Window{{.Place = {.Size = {100, 100}}, .IsOffscreen = true, .DrawsEachFrame = false}};
    SceneDrawing Cameras{Window};
    Camera& Eye =
        *Player
             .Make(
                 R"({"Position": [0, 20, 0], "Rotation": [90, 0, 0], "Camera": {"OrthographicSize": 5, "Far": 50}})")
             .Find<Camera>();

    ~Drawing() override {
        // The stage is shared by all tests in the process, so values left in it, such as ClearTo,
        // would change the pictures of the next test.
        MainStage().Globals.Clear();
        MainStage().Figures.clear();
    }

    MeshRenderer& Box(glm::vec3 place, glm::vec3 size, const char* color, float unlit = 1) {
        // Until another model is added, Models.back() is the one of this box, and tests use that
        // to change its shapes before the first picture. Top and bottom get the same colour and
        // Unlit is 1 by default, which is what allows pixels to be compared with exact hex values.
        ModelShape& shape = Models.emplace_back().Shapes.emplace_back();
        shape.Size = size;
        shape.Color = shape.Bottom = color;
        shape.Unlit = unlit;
        auto& renderer = Player.Make("{}").Add<MeshRenderer>();
        renderer.Object().LocalPosition = place;
        renderer.Model = &Models.back();
        return renderer;
    }
    /// Unpainted, it is twice as bright as its colour.
    void Ground(float side) {
        // The box is one metre high and its centre lies at -0.5, so the surface is at height 0.
        Box({0, -0.5f, 0}, {side, 1, side}, "#808080", 0).Materials = {Packaged("Ground")};
    }
    /// On the floor in the middle, with the packaged model and material of that name.
    void Mark(const std::string& name) {
        auto& mark = Player.Make("{}").Add<MeshRenderer>();
        mark.Model = Assets::Load<Model>("Models/Marks/" + name);
        mark.Materials = {Packaged(name)};
        mark.Shadows = Shadows::Off;
    }
    /// Four metres square, in a group of its own.
    SpriteRenderer& Sprite(float height, Color color) {
        // The quarter turn lays the sprite flat, facing the camera above.
        SceneObject& object = Player.Make(R"({"Rotation": [90, 0, 0], "SortingGroup": {}})");
        object.LocalPosition.y = height;
        auto& sprite = object.Add<SpriteRenderer>();
        sprite.Texture = &White;
        sprite.Size = {4, 4};
        sprite.Color = color;
        return sprite;
    }
    // Each call draws a new picture, so changes made just before it are seen; loops over many
    // pixels take one Picture instead. World x goes to the right and z goes up: (3, 2) is column
    // 80, row 70. The formula holds for the camera as set up above. After a test moves the camera
    // or makes it a perspective one, the arguments are only tenths of pixels from the middle.
    Color At(float x, float z) { return Window.Capture().At(int(50 + 10 * x), int(50 + 10 * z)); }
};

TEST_F(Drawing, ThingsAreWhereTheCameraSaysAndNearOnesHideFarOnes) {
    Box({3, 0, 2}, {2, 1, 2}, "#FF0000");
    Box({3, 2, 2}, {1, 1, 1}, "#00FF00");
    // Three metres right of the middle is 50 + 30, two metres up is 50 + 20, and the floor is 20
    // metres below the camera.
    EXPECT_LT(glm::distance(Eye.WorldToScreenPoint({3, 0, 2}), {80, 70, 20}), 1e-3);
    EXPECT_EQ(At(3, 2).ToHex(), "#00FF00");
    // The green cube ends at x = 3.5 and the red box below it at 4, so only the red one is here.
    EXPECT_EQ(At(3.75f, 2).ToHex(), "#FF0000");
    EXPECT_EQ(At(-3, 2).ToHex(), "#000000");
}

TEST_F(Drawing, BurstsOfTheSameParticlesShareACallUnlessOneHasValuesOfItsOwn) {
    // Adds one burst to those already there, lets a frame pass so that its particle exists, and
    // returns the calls of a picture drawn after that. The earlier bursts live for nine seconds
    // and are therefore still counted.
    auto callsWith = [&](float x, bool hasOwnColor) {
        auto* burst = Player
                          .Make(R"({"Name": "Burst", "ParticleSystem": {"Look": "Puff", "Burst": 1,
                                    "Lifetime": 9, "StartColor": "#FF0000"}})")
                          .Find<ParticleSystem>();
        burst->Object().LocalPosition.x = x;
        if (hasOwnColor) burst->Overrides.SetColor("_Color", Color::White);
        burst->Play();
        Player.Frames(1);
        At(0, 0);
        return Window.Gpu().Drawn().Calls;
    };
    const int calls = callsWith(-3, false);
    EXPECT_EQ(callsWith(0, false), calls);
    // Both bursts must be visible, since an equal number of calls would also result if the second
    // were not drawn.
    EXPECT_GT(At(-3, 0).R, 0.5f);
    EXPECT_GT(At(0, 0).R, 0.5f);
    EXPECT_EQ(callsWith(4, true), calls + 1);
}

TEST_F(Drawing, WhatBurstsBehindTheFollowedBodyLeavesItInSight) {
    Box({0, 2, 0}, glm::vec3(1), "#FFFFFF");
    Player
        .Make(R"({"Position": [0, 0.8, 0], "ParticleSystem": {"Look": "Puff", "Burst": 1, "Lifetime": 9,
                  "StartSize": 4, "StartColor": "#FF0000"}})")
        .Find<ParticleSystem>()
        ->Play();
    Player.Frames(2);
    // First without the globals, to prove that the puff really covers the box. Otherwise the white
    // pixel expected below would say nothing.
    EXPECT_LT(At(0, 0).G, 0.5f) << "a ball hides what is near it";
    MainStage().Globals.SetFloat("ClearTo", 1);
    MainStage().Globals.SetVector("LocalCharacterPos", {0, 2, 0, 0});
    EXPECT_EQ(At(0, 0), Color::White);
    // The box ends at x = 0.5 and the puff is four metres wide, so at x = 1 the puff has to
    // remain.
    EXPECT_GT(At(1, 0).R, 0.5f);
}

TEST_F(Drawing, AFlashOnTheFollowedBodyIsSeenAroundIt) {
    Box({0, 2, 0}, glm::vec3(1), "#FFFFFF");
    MainStage().Globals.SetFloat("ClearTo", 1);
    MainStage().Globals.SetVector("LocalCharacterPos", {0, 2, 0, 0});
    // Unlike the burst behind the body, this one is centred on it and lives for only 0.28 seconds,
    // so the picture has to be taken within a few frames.
    Player
        .Make(R"({"Position": [0, 2, 0], "ParticleSystem": {"Look": "Puff", "Burst": 1, "Lifetime": 0.28,
                  "StartSize": 4, "StartColor": "#FF0000"}})")
        .Find<ParticleSystem>()
        ->Play();
    Player.Frames(2);
    EXPECT_EQ(At(0, 0), Color::White);
    EXPECT_GT(At(1, 0).R, 0.5f);
}

TEST_F(Drawing, FeetStandOnWhatIsPaintedOnTheFloorWhichIsWholeAroundThem) {
    Box({0, -0.5f, 0}, {20, 1, 20}, "#00FF00");
    Box({0, 0.02f, 0}, {1, 0.04f, 1}, "#FFFFFF").Materials = {Packaged("Ally")};
    MainStage().Globals.SetVector("LocalCharacterPos", {0, 1, 0, 0});
    // The foot's top is at height 0.04 and the paint lies at 0.06, so by height alone the paint
    // would cover the foot. The position of the followed body, given above, is what lets the foot
    // win.
    Player
        .Make(R"({"Position": [0, 0.06, 0], "ParticleSystem": {"Model": "Models/Stamps/Spiral",
                  "Materials": ["Materials/Stamp"], "Facing": "Forward", "Burst": 1, "Lifetime": 9, "StartSize": 7}})")
        .Find<ParticleSystem>()
        ->Play();
    Player.Frames(2);
    EXPECT_GT(At(0, 0).R, 0.7f) << "a foot";
    // The foot ends at x = 0.5. Here the bare floor would be pure green, so a low green means that
    // the paint covers it.
    EXPECT_LT(At(0.8f, 0).G, 0.5f) << "paint beside it";
}

TEST_F(Drawing, AFigureIsSeenAgainAfterAFlashAndAlwaysAboveMarks) {
    for (float x : {-3, 3})
        Box({x, 2, 0}, glm::vec3(1), "#FFFFFF").Materials = {Packaged("Ally")};
    MainStage().Globals.SetFloat("ClearTo", 1);
    MainStage().Figures = {{-3, 2, 0}, {3, 2, 0}};
    auto play = [&](const std::string& place, const std::string& look) {
        Player
            .Make(R"({"Position": )" + place +
                  R"(, "ParticleSystem": {"Burst": 1, "Lifetime": 9, "StartSize": 3,
                  "StartColor": "#FF0000", )" +
                  look + "}}")
            .Find<ParticleSystem>()
            ->Play();
    };
    // Two kinds of effect over two equal figures: a puff, which may hide the left one for a
    // moment, and a flat disc facing up, which must not hide the right one even at first. Both lie
    // at 2.6, just above the tops at 2.5.
    play("[-3, 2.6, 0]", R"("Look": "Puff")");
    play("[3, 2.6, 0]", R"("Look": "Disc", "Facing": "Up")");
    Player.Frames(2);
    EXPECT_LT(At(-3, 0).G, 0.5f);
    EXPECT_GT(At(3, 0).G, 0.5f);
    // Both effects live for nine seconds, so it is not their end that brings the left figure back.
    Player.Wait(0.2);
    EXPECT_GT(At(-3, 0).G, 0.5f);
    for (float x : {-2, 4})
        EXPECT_LT(At(x, 0).G, 0.5f) << "around him it goes on";
}

TEST_F(Drawing, AFlashOnAFigureIsSeenAroundItAndOneBeforeItSoonFades) {
    Box({0, 2, 0}, glm::vec3(1), "#FFFFFF");
    MainStage().Globals.SetFloat("ClearTo", 1);
    MainStage().Figures.assign(1, {0, 2, 0});
    SceneObject& flash = Player.Make(
        R"({"Name": "Flash", "ParticleSystem": {"Look": "Disc", "Burst": 1, "Lifetime": 0.28, "StartSize": 4,
                               "StartColor": "#FF0000"}})");
    // The same object is moved and played again, so the second flash differs from the first only
    // in its place.
    auto flashAt = [&](const glm::vec3& place) {
        flash.SetPosition(place);
        flash.Find<ParticleSystem>()->Play();
        Player.Frames(2);
    };
    flashAt({0, 2, 0});
    EXPECT_EQ(At(0, 0), Color::White);
    EXPECT_GT(At(-1.2f, 0).R, 0.7f);
    // Longer than the 0.28 seconds of the first flash, which therefore cannot colour the next
    // pictures.
    Player.Wait(0.5);
    // Two metres above the figure, between it and the camera, the flash covers the figure at first
    // and gives way shortly after.
    flashAt({0, 4, 0});
    EXPECT_LT(At(0, 0).G, 0.1f);
    Player.Wait(0.2);
    EXPECT_EQ(At(0, 0), Color::White);
}

TEST_F(Drawing, OverridesAndOwnMaterialsLeaveTheSharedOneAlone) {
    Box({-3, 0, 0}, glm::vec3(2), "#FFFFFF").Overrides.SetColor("_Color", {1, 0, 0});
    // None of the three boxes names a material, so they start with the same one. The first changes
    // a value on its renderer and the second changes a copy of its own, and the third stays white
    // only if neither reached what they share.
    MeshRenderer& own = Box({0, 0, 0}, glm::vec3(2), "#FFFFFF");
    own.OwnMaterial().SetMainColor({0, 0, 1});
    Box({3, 1, 0}, glm::vec3(2), "#FFFFFF");
    // Asking again gives the same copy, and the renderer now uses it as its shared material. A new
    // copy for each call would lose the blue set above.
    EXPECT_EQ(&own.OwnMaterial(), own.SharedMaterial());
    EXPECT_EQ(At(-3, 0).ToHex(), "#FF0000");
    EXPECT_EQ(At(0, 0).ToHex(), "#0000FF");
    EXPECT_EQ(At(3, 0).ToHex(), "#FFFFFF");
    EXPECT_TRUE(Packaged("Silhouette")->HasProperty("_Amount"));
    EXPECT_FALSE(Packaged("Lit")->HasProperty("_Amount"));
}

TEST_F(Drawing, WhatCastsOnlyAShadowIsNotSeen) {
    Ground(10);
    // The sun stands so that something three metres up throws its shadow about 2.5 metres along x
    // and 2.2 along z. Directly below the plate the ground is therefore sunny, and a visible plate
    // would show there as red.
    Box({0, 3, 0}, {1.5f, 0.1f, 1.5f}, "#FF0000").Shadows = Shadows::Only;
    const Color sunny = At(0, 0), shaded = At(2.5f, 2.2f);
    EXPECT_GT(sunny.G, 0.85f);
    EXPECT_LT(shaded.G, 0.75f);
    EXPECT_GT(shaded.B, shaded.R) << "shadows are violet";
    // With no shadow distance the same point must be exactly as bright as the sunny one, which
    // also shows that the ground is otherwise even.
    Eye.ShadowDistance = 0;
    EXPECT_EQ(At(2.5f, 2.2f), sunny);
}

TEST_F(Drawing, ShadowsFallIntoThePictureFromOutsideAndOthersCostNothing) {
    Ground(30);
    const Color sunny = At(-4, 2.2f);
    const int calls = Window.Gpu().Drawn().Calls;
    // The picture ends at x = 5 and this plate begins at 5.75. Its shadow lands near x = 9,
    // further out still, so drawing the plate would change nothing.
    Box({6.5f, 3, 0}, {1.5f, 0.1f, 1.5f}, "#FF0000");
    EXPECT_EQ(At(-4, 2.2f), sunny);
    EXPECT_EQ(Window.Gpu().Drawn().Calls, calls) << "its shadow falls away from the picture";
    // Just as far outside on the other side, but its shadow lands at -6.5 + 2.5 = -4, inside the
    // picture. Leaving out whatever the camera does not see would lose it.
    Box({-6.5f, 3, 0}, {1.5f, 0.1f, 1.5f}, "#FF0000");
    EXPECT_LT(At(-4, 2.2f).G, 0.75f);
}

TEST_F(Drawing, AThinRodThrowsAnUnbrokenShadow) {
    Eye.ShadowFit = ShadowFit::Stable; // as in matches, where it is thinner than a texel
    Ground(30);
    const float sunny = At(0, 0).G;
    // The rod is 0.03 metres thick, a third of a pixel, and turned by 20 degrees, so its shadow
    // crosses the rows of the shadow map at a slant. It is long enough to cross all the columns
    // examined.
    MeshRenderer& rod = Box({0, 1, 0}, {14, 0.03f, 0.03f}, "#FF0000");
    rod.Object().LocalRotation = Math::FromEuler({0, 20, 0});
    rod.Shadows = Shadows::Only;
    const Picture picture = Window.Capture();
    // The shadow runs from side to side, so each column has to contain at least one darkened
    // pixel. A column without one is a gap in the shadow.
    for (int x = 20; x < 80; x++) {
        float darkest = 1;
        for (int y = 0; y < 100; y++)
            darkest = std::min(darkest, picture.At(x, y).G);
        EXPECT_LT(darkest, 0.9f * sunny) << x;
    }
}

TEST_F(Drawing, TheShadowOfAStraightWallHasNoStepsAndStaysWhileTheCameraMoves) {
    Eye.ShadowFit = ShadowFit::Stable;
    Cameras.Quality.ShadowMapSize = 128; // each texel is as large as three pixels
    Ground(60);
    Box({0, 1, 0.13f}, {30, 2, 0.5f}, "#FF0000").Shadows = Shadows::Only;
    // Adds up the brightness of a column, which tells to a fraction of a pixel how much of it is
    // lit. A fully white pixel counts 1000, so the tolerance of 40 is a twenty-fifth of one. The
    // wall runs along x, so all columns should give the same sum.
    auto edge = [](const Picture& picture, int x) {
        int lit = 0;
        for (int y = 0; y < 100; y++)
            lit += int(1000 * picture.At(x, y).G);
        return lit;
    };
    const Picture before = Window.Capture();
    for (int x = 1; x < 100; x++)
        EXPECT_NEAR(edge(before, x), edge(before, 0), 40) << x;
    // One pixel along the wall. The shadow looks the same everywhere along it, so any difference
    // comes from the shadow map shifting with the camera.
    Eye.Object().LocalPosition.x += 0.1f;
    EXPECT_NEAR(edge(Window.Capture(), 50), edge(before, 50), 40);
}

TEST_F(Drawing, EveryPointOfASoftShadowEdgeHasItsOwnTone) {
    Eye.ShadowFit = ShadowFit::Stable;
    Cameras.Quality.ShadowMapSize = 64; // each texel is as large as six pixels
    Ground(60);
    // The block begins at z = 0 and is higher than the floor, so column 50 runs from full sun in
    // row 0 into full shade in row 99 and crosses a single edge.
    Box({0, 1, 10}, {40, 2, 20}, "#FF0000").Shadows = Shadows::Only;
    const Picture picture = Window.Capture();
    const float sunny = picture.At(50, 0).G, shaded = picture.At(50, 99).G, edge = sunny - shaded;
    int points = 0;
    for (int y = 1; y < 100; y++) {
        const float tone = picture.At(50, y).G, change = picture.At(50, y - 1).G - tone;
        // The outer fifths of the edge are left out, because there the tone approaches sun or
        // shade and changes little from row to row.
        if (tone > sunny - 0.2f * edge || tone < shaded + 0.2f * edge) continue;
        points++;
        // Each row must be darker than the one before by between 2 and 15 percent of the whole
        // edge. Plain texels six pixels wide would give equal rows with a jump after them, and
        // break both limits.
        EXPECT_GT(change, 0.02f * edge) << y;
        EXPECT_LT(change, 0.15f * edge) << y;
    }
    EXPECT_GT(points, 6);
}

TEST_F(Drawing, WhereNoShadowFallsThereAreNoDarkSpotsWhileTheCameraMoves) {
    Eye.ShadowFit = ShadowFit::Stable;
    Cameras.Quality.HasEdgeFilter = false;
    Ground(60);
    // The cube stands far outside the picture and its shadow falls further away along z. It is
    // there so that shadows are drawn at all, while none of them may be seen.
    Box({0, 1, 25}, glm::vec3(1), "#FF0000").Shadows = Shadows::Only;
    const float sunny = At(0, 0).G;
    int spots = 0;
    for (int step = 0; step < 60; step++) {
        // The step is about a seventh of a pixel and comes with a small turn, so each of the 60
        // pictures meets the shadow map at slightly different places. Spots that appear only at
        // certain positions would be missed by a single picture.
        Eye.Object().LocalPosition.x += 0.0137f;
        Eye.Object().LocalRotation = Math::FromEuler({80, 0.7f * float(step), 0});
        const Picture picture = Window.Capture();
        for (int i = 0; i < 100 * 100; i++)
            spots += picture.At(i % 100, i / 100).G < 0.95f * sunny;
    }
    EXPECT_EQ(spots, 0);
}

TEST_F(Drawing, InAMatchAModelThrowsTheShadowOfItsShade) {
    Eye.ShadowFit = ShadowFit::Stable;
    Ground(30);
    Box({0, 3, 0}, {1.5f, 0.1f, 1.5f}, "#FF0000").Shadows = Shadows::Only;
    // With the stable fit, these shapes throw the shadow instead of the visible ones. The plate
    // itself would darken (2.5, 2.2); its shade lies three metres to the left, so the shadow is
    // expected at -0.5.
    ModelShape& shade = Models.back().Shade.emplace_back();
    shade.Size = {1, 0.1f, 1};
    shade.Position.x = -3;
    EXPECT_GT(At(2.5f, 2.2f).G, 0.85f);
    EXPECT_LT(At(-0.5f, 2.2f).G, 0.75f);
}

TEST_F(Drawing, AFurtherMaterialDrawsTheModelAgain) {
    MeshRenderer& ball = Box({0, 0, 0}, glm::vec3(4), "#FFFFFF");
    Models.back().Shapes[0].Shape = Form::Sphere;
    ball.Materials = {Packaged("Ally"), Packaged("EnemyOutline")};
    ball.Overrides.SetFloat("_Amount", 0.3f);
    ball.Overrides.SetFloat("_Behind", 0);
    EXPECT_EQ(At(1, 0).ToHex(), "#FFFFFF");
    // The ball's radius is 2, so 2.3 is outside it and is reached only by the second material,
    // which draws the model enlarged. In the middle the first material must still be on top.
    EXPECT_EQ(At(2.3f, 0).ToHex(), "#FF3355");
    EXPECT_EQ(At(-3, 0).ToHex(), "#000000");
}

TEST_F(Drawing, ALineSurroundsEachHeroDownToTheFloorAndSparesHim) {
    Box({0, -0.5f, 0}, {20, 1, 20}, "#00FF00");
    MeshRenderer& hero = Box({0, 0, 0}, {0.3f, 0.9f, 0.3f}, "#FF8324");
    hero.Object().AddChild("Boot").LocalRotation = Math::FromEuler({0, 30, 0});
    Models.back().HasCloseUp = true;
    std::vector<ModelShape>& shapes = Models.back().Shapes;
    // The body now reaches from 0.15 to 1.05 and the boot from 0 to 0.25, so they overlap and the
    // boot stands on the floor. The boot hangs on a turned bone, which gives the line slanted
    // edges to follow.
    shapes[0].Position.y = 0.6f;
    shapes.push_back(shapes[0]);
    shapes[1].Size = {0.4f, 0.25f, 0.6f};
    shapes[1].Position.y = 0.125f;
    shapes[1].Round = 0.08f;
    shapes[1].Bone = "Boot";
    Eye.Object().LocalPosition = {0, 3.4f, -7.8f};
    Eye.Object().LocalRotation = Math::FromEuler({21, 0, 0});
    // An orthographic size of 0 makes this a perspective camera, and the field of view counts from
    // here on.
    Eye.OrthographicSize = 0;
    Eye.FieldOfView = 9;
    Cameras.Quality.HasEdgeFilter = false;
    hero.Overrides.SetFloat("_Amount", 0.05f); // in so small a picture a thin line has steps
    const Color floor(0, 1, 0);
    for (const Renderer::MaterialList& materials :
         {Renderer::MaterialList{Packaged("Own"), Packaged("OwnInk")},
          Renderer::MaterialList{Packaged("Enemy"), Packaged("EnemyOutline")}}) {
        hero.Materials = {materials.at(0)};
        // The same view is drawn without the line and then with it. The first picture tells which
        // pixels belong to the hero, so the test needs no knowledge of his outline.
        const Picture body = Window.Capture();
        hero.Materials = materials;
        const Picture lined = Window.Capture();
        int edge = 0, gaps = 0, spots = 0;
        for (int x = 1; x < 99; x++)
            for (int y = 0; y < 100; y++) {
                if (body.At(x, y) == floor) continue;
                spots += lined.At(x, y) != body.At(x, y);
                // Where a pixel of the hero has bare floor beside it, that neighbour must be
                // covered by the line. If it is still more than 0.3 green there, the line has a
                // gap. Columns 0 and 99 are left out above because they lack a neighbour on one
                // side.
                for (int aside : {x - 1, x + 1}) {
                    if (body.At(aside, y) != floor) continue;
                    edge++;
                    gaps += lined.At(aside, y).G > 0.3f;
                }
            }
        // Ensures that the hero is in the picture at all, since an empty one would have no gaps
        // and no spots either.
        EXPECT_GT(edge, 100);
        EXPECT_EQ(gaps, 0);
        EXPECT_EQ(spots, 0);
    }
}

TEST_F(Drawing, WhatGlowsBelowThePlayersHeroLeavesTheLineAroundHimWhole) {
    MeshRenderer& hero = Box({0, 0, 0}, glm::vec3(2), "#FFFFFF");
    hero.Materials = {Packaged("Own"), Packaged("OwnInk")};
    hero.Overrides.SetFloat("_Amount", 0.15f);
    MainStage().Globals.SetVector("LocalCharacterPos", {0, 0, 0, 0});
    // From here on Models.back() is the glow and no longer the hero. Its plate reaches to x = 2,
    // so it also lies beneath the line around him.
    Models.emplace_back().Shapes.emplace_back().Size = {4, 0.1f, 4};
    auto& glow = hero.Object().AddChild("Glow").Add<MeshRenderer>();
    glow.Object().LocalPosition.y = -1.5f;
    glow.Model = &Models.back();
    glow.Materials = {Packaged("StandShade")};
    // This is column 60, the first one outside the cube, whose side is at x = 1, and well within
    // the line of 0.15.
    EXPECT_NEAR(At(1.04f, 0).B, 0.27f, 0.02f);
}

TEST_F(Drawing, EachHeroHasADarkLineAlsoBeforeAnotherAndTheirTeamsIsAroundThemAll) {
    Cameras.Quality.HasEdgeFilter = false;
    for (float size : {6.f, 2.f}) {
        // The large hero has a radius of 3 around the middle. The small one has a radius of 1
        // around x = 2 and lies four metres higher, so he covers part of the large one, and both
        // end at x = 3.
        MeshRenderer& hero = Box({size == 2 ? 2 : 0, 6 - size, 0}, {size, 0.5f, size}, "#FFFFFF");
        Models.back().Shapes[0].Shape = Form::Sphere;
        hero.Materials = {Packaged("Enemy"), Packaged("EnemyOutline"), Packaged("TeamInk")};
        // These are copies belonging to this hero, so the packaged materials keep their thin lines
        // for other tests.
        hero.OwnMaterial(1).SetFloat("_Amount", 0.5f); // so small a picture needs wide ones
        hero.OwnMaterial(2).SetFloat("_Amount", 0.25f);
    }
    EXPECT_EQ(At(2, 0).ToHex(), "#FFFFFF");
    // Just left of the small hero, who begins at x = 1, and still above the large one. The dark
    // line must separate them here, and the team's colour must not appear.
    EXPECT_EQ(At(0.85f, 0).ToHex(), "#331240");
    EXPECT_EQ(At(0, 0).ToHex(), "#FFFFFF");
    for (float side : {-1.f, 1.f}) {
        // From the rim at 3 outwards come the dark line up to 3.25, then the team's line up to
        // 3.5, then nothing.
        EXPECT_EQ(At(side * 3.12f, 0).ToHex(), "#331240");
        EXPECT_EQ(At(side * 3.4f, 0).ToHex(), "#FF3355");
        EXPECT_EQ(At(side * 4, 0).ToHex(), "#000000");
    }
}

TEST_F(Drawing, NoTeamLineRunsBetweenTheLimbsOfABody) {
    MeshRenderer& hero = Box({0, 0, 0}, {1.5f, 0.5f, 3}, "#FFFFFF");
    ModelShape& limb = Models.back().Shapes[0];
    limb.Shape = Form::Sphere;
    limb.Position.x = 1.2f;
    // Mirroring adds a second limb at x = -1.2. The limbs cover 0.45 to 1.95 on either side, with
    // a gap of 0.9 metres between them.
    limb.Mirror = true;
    hero.Materials = {Packaged("Enemy"), Packaged("EnemyOutline")};
    hero.Overrides.SetFloat("_Amount", 0.15f);
    EXPECT_EQ(At(2.1f, 0).ToHex(), "#FF3355");
    // In the gap, and within 0.15 of the limb's inner side, so a line drawn around each limb
    // separately would show its red here.
    EXPECT_LT(At(0.3f, 0).R, 0.1f);
}

TEST_F(Drawing, InAMatchSmallPartsOfAFarFigureHaveTheColourOfWhatTheyAreOn) {
    for (const auto& [on, color] : {std::pair("team", "#FF3355"), {"#0000FF", "#0000FF"}}) {
        MeshRenderer& hero = Box({0, 0, 0}, glm::vec3(1), "#00FF00");
        // Names what the part lies on: either the word for the team's colour or a colour itself.
        // Seen from afar, the part takes that colour in place of its own green.
        Models.back().Shapes[0].On = on;
        hero.Materials = {Packaged("Enemy")};
        Eye.OrthographicSize = 5;
        EXPECT_EQ(At(0, 0).ToHex(), "#00FF00");
        MainStage().Globals.SetFloat("PlainFromAfar", 1);
        EXPECT_EQ(At(0, 0).ToHex(), color);
        // From 20 metres away a field of view of 9 degrees shows about 3.1 metres, or 32 pixels a
        // metre instead of 10. That is near enough for the part to keep its own colour although
        // the global is still set.
        Eye.OrthographicSize = 0;
        Eye.FieldOfView = 9;
        EXPECT_EQ(At(0, 0).ToHex(), "#00FF00");
        MainStage().Globals.Remove("PlainFromAfar");
        hero.Object().SetActive(false);
    }
}

TEST_F(Drawing, GlossTellsWhatAThingIsMadeOf) {
    struct Lights {
        float Brightest = 0, Middle = 0, Edge = 0, Shade = 0;
    };
    auto on = [&](float gloss) {
        MeshRenderer& ball = Box({0, 0, 0}, glm::vec3(4), "#808080", 0);
        Models.back().Shapes[0].Shape = Form::Sphere;
        Models.back().Shapes[0].Gloss = gloss;
        const Picture picture = Window.Capture();
        // The middle is seen straight on, the edge 1.7 metres from the middle of a ball of radius
        // 2, and the shade lies on the side away from the sun. The brightest point is searched for
        // below, because a highlight may be anywhere.
        Lights lights{0, picture.At(50, 50).G, picture.At(33, 50).G, picture.At(64, 40).G};
        for (int i = 0; i < 100 * 100; i++)
            lights.Brightest = std::max(lights.Brightest, picture.At(i % 100, i / 100).G);
        // The next ball takes the same place, so this one has to be hidden first.
        ball.Object().SetActive(false);
        return lights;
    };
    const Lights fur = on(-1), cloth = on(0), vinyl = on(1), metal = on(2), glass = on(3);
    EXPECT_GT(fur.Edge, cloth.Edge + 0.03f) << "light comes through";
    // What counts is how much brighter the rim is than the middle, so a material that is brighter
    // as a whole does not pass for cloth.
    EXPECT_GT(cloth.Edge - cloth.Middle, vinyl.Edge - vinyl.Middle + 0.05f) << "folds glow";
    EXPECT_GT(vinyl.Brightest, vinyl.Middle + 0.2f) << "a spot of light";
    EXPECT_GT(metal.Middle, vinyl.Middle - 0.05f) << "it keeps its own colour";
    EXPECT_LT(metal.Shade, vinyl.Shade - 0.05f) << "and mirrors the dark sharply";
    EXPECT_GT(glass.Brightest, glass.Middle + 0.2f);
    EXPECT_LT(glass.Middle, vinyl.Middle - 0.05f) << "one looks into it";
}

TEST_F(Drawing, TheWindMovesWhatSwaysButNotItsRoot) {
    MeshRenderer& twig = Box({0, 2, 0}, glm::vec3(1), "#FFFFFF");
    std::vector<ModelShape>& shapes = Models.back().Shapes;
    shapes.resize(2, shapes[0]);
    shapes[0].Position = {0, 1.5f, 0};
    shapes[1].Position = {0, 0, 3};
    shapes[1].Size.y = 0.1f;
    Model& standing = Models.emplace_back();
    ModelShape& all = standing.Shapes.emplace_back();
    // The twig's model becomes a part of another one, and the sway is set on that part. The
    // pointer is copied before the renderer is given the new model; in the opposite order the new
    // model would contain itself.
    all.Model = twig.Model;
    all.Sway = 0.3f;
    twig.Model = &standing;
    twig.Materials = {Packaged("Scenery")};
    std::set<int> tops, roots; // where they begin
    for (int i = 0; i < 12; i++) {
        Player.Frames(15);
        const Picture picture = Window.Capture();
        // Finds the first column in a row that is bright, which is the left end of the shape
        // there. Row 50 crosses the raised cube and row 80 the flat one at z = 3, which lies at
        // the root's height.
        auto begins = [&](int row) {
            int x = 0;
            while (x < 99 && picture.At(x, row).R < 0.4f)
                x++;
            return x;
        };
        tops.insert(begins(50));
        roots.insert(begins(80));
    }
    // Twelve pictures catch different moments of the wind. The raised part has to wander by more
    // than three columns, while the root may differ by one, which is no more than rounding.
    EXPECT_GT(*tops.rbegin() - *tops.begin(), 3) << "tenths of a metre";
    EXPECT_LE(*roots.rbegin() - *roots.begin(), 1);
}

TEST_F(Drawing, AFlatPolishedFaceThatMirrorsTheSunHasASpotOfLightAndKeepsItsColour) {
    const glm::vec3 sun = glm::normalize(Atmosphere().ToSun), up(0, 1, 0);
    for (float gloss : {1.f, 2.f, 3.f}) {
        MeshRenderer& face = Box({0, 0, 0}, {5, 1, 5}, "#C08020", 0);
        Models.back().HasCloseUp = true;
        Models.back().Shapes[0].Gloss = gloss;
        // The camera looks straight down, so a face that mirrors the sun into it has its normal
        // halfway between straight up and the direction to the sun. The quaternion turns the upper
        // face to that normal.
        face.Object().LocalRotation = glm::quat(up, glm::normalize(sun + up));
        const Picture picture = Window.Capture();
        int bright = 0;
        for (int i = 0; i < 30 * 30; i++)
            bright += picture.At(35 + i % 30, 35 + i / 30).B > 0.5f;
        EXPECT_GT(bright, 30) << gloss;
        EXPECT_LT(bright, 600) << gloss;
        face.Object().SetActive(false);
    }
}

TEST_F(Drawing, ASlantedEdgeHasNoStepsHoweverManyPointsAreDrawn) {
    Cameras.Quality = {.Samples = 1, .HasEdgeFilter = true};
    auto expectNone = [&](float height, const char* color) {
        Box({0, height, 10}, {40, 1, 20}, color).Object().LocalRotation = Math::FromEuler({0, 12, 0});
        for (float scale : {1.f, 0.8f}) {
            Eye.ResolutionScale = scale;
            const Picture picture = Window.Capture();
            // Rows 5 and 95 lie well clear of the edge and give the pure colours on its two sides.
            // Every other pixel is then measured as a share between these.
            const float below = picture.At(50, 5).B, above = picture.At(50, 95).B;
            std::vector<float> aside; // of the true edge, in pixels
            for (int x = 20; x < 80; x++) {
                float covered = 0;
                // Adds up the shares of a column, which gives the height of the edge in fractions
                // of a pixel. A straight edge at 12 degrees moves by 0.21 pixels per column. Once
                // that is subtracted, all columns should agree, and a step would show as a spread
                // of about one pixel.
                for (int y = 0; y < 100; y++)
                    covered += (picture.At(x, y).B - below) / (above - below);
                aside.push_back(covered - std::tan(glm::radians(12.f)) * float(x));
            }
            const auto [least, most] = std::ranges::minmax(aside);
            EXPECT_LT(most - least, 0.5f) << color << " at " << scale;
        }
    };
    expectNone(0, "#FFFFFF");
    Eye.ClearColor = {1, 0.63f, 0.19f};
    // The blue box has exactly the outline of the white one and lies above it, so the white one is
    // hidden. Against the new background red and blue differ strongly but green hardly does, so an
    // edge sought in green alone would be missed.
    expectNone(2, "#40A0F0"); // with as much green
}

TEST_F(Drawing, ThinLinesStayBrightWhereFewerPointsAreDrawnAndStretched) {
    Cameras.Quality = {.Samples = 4, .HasEdgeFilter = false};
    for (int i = -4; i < 5; i++)
        Box({1.03f * float(i), 0, 0}, {0.16f, 1, 9}, "#FFFFFF");
    Eye.ResolutionScale = 0.8f;
    const Picture picture = Window.Capture();
    float sum = 0;
    for (int i = -4; i < 5; i++) {
        float brightest = 0;
        // The brightest pixel is sought within three columns of where the line should be, since
        // stretching may shift it slightly. The mean over nine lines allows single ones to be
        // paler.
        for (int x = -3; x < 4; x++)
            brightest = std::max(brightest, picture.At(50 + int(std::round(10.3f * float(i))) + x, 50).G);
        sum += brightest;
    }
    EXPECT_GT(sum / 9, 0.88f);
}

TEST_F(Drawing, ShapesFollowTheirBonesInOneCall) {
    Window.Capture();
    const int calls = Window.Gpu().Drawn().Calls;
    MeshRenderer& figure = Box({0, 0, 0}, glm::vec3(1), "#FFFFFF");
    Models.back().Shapes[0].Bone = "HandRight";
    Models.back().Shapes[0].Position = {1, 0, 0};
    // The mirrored half lies at x = -1 and follows the bone of the other side, HandLeft. The name
    // of the bone is therefore exchanged as well as the position.
    Models.back().Shapes[0].Mirror = true;
    // A shadow could need calls of its own and spoil the comparison with the count taken before.
    figure.Shadows = Shadows::Off;
    figure.Object().AddChild("HandRight").LocalPosition.z = 3;
    figure.Object().AddChild("HandLeft").LocalPosition.z = -3;
    EXPECT_EQ(At(1, 3), Color::White);
    EXPECT_EQ(At(-1, -3), Color::White);
    EXPECT_EQ(At(1, 0), Color::Black);
    EXPECT_EQ(Window.Gpu().Drawn().Calls, calls + 1);
}

TEST_F(Drawing, ClothBendsAlongItsBonesAndStaysWhole) {
    MeshRenderer& flag = Box({0, 0, 0}, {2, 6, 0.1f}, "#FFFFFF");
    Models.back().Shapes[0].Shape = Form::Cloth;
    Models.back().Shapes[0].Bone = "Top";
    // The chain says that the bone Top holds the cloth at height 3 and Hem at -3; what lies
    // between is bent by both.
    Models.back().Chains = {{{"Top", "Hem"}, 3, -3}};
    flag.Object().LocalRotation = Math::FromEuler({90, 0, 0});
    flag.Object().AddChild("Top").AddChild("Hem").LocalPosition.x = 3;
    // The hem is moved three metres aside and the top stays, so the middle of the cloth lies at x
    // = 0 at the top, 1.5 halfway and 3 at the hem. Points along this line must all be white,
    // without a tear.
    for (float down = -2.7f; down < 2.8f; down += 0.3f)
        EXPECT_EQ(At(1.5f + down / 2, -down), Color::White) << down;
    // Hanging straight, the cloth would reach from -1 to 1 here. Bent, its middle is at 2.75 and
    // this point is free.
    EXPECT_EQ(At(0, -2.5f), Color::Black);
}

TEST_F(Drawing, ASkirtLiftsOverTheKneeThatComesUpBelowItAndHangsElsewhere) {
    MeshRenderer& figure = Box({0, 0, 0}, {2, 2, 2}, "#FFFFFF");
    Model& model = Models.back();
    model.Shapes[0].Shape = Form::Cylinder;
    model.Shapes[0].Bone = "Skirt";
    // The chain has a single bone for the skirt from height 1 to -1, and names the two bones it
    // has to make way for.
    model.Chains = {{{"Skirt"}, 1, -1, {"ShinLeft", "ShinRight"}}};
    for (const std::string& knee : model.Chains[0].Knees) {
        ModelShape& shape = model.Shapes.emplace_back();
        shape.Bone = knee;
        shape.Size = glm::vec3(0.2f);
        shape.Color = shape.Bottom = "#FF0000";
        shape.Unlit = 1;
    }
    figure.Shadows = Shadows::Off;
    figure.Object().AddChild("Skirt");
    figure.Object().AddChild("ShinRight").LocalPosition = {0.2f, -1.5f, 0};
    SceneObject& knee = figure.Object().AddChild("ShinLeft");
    knee.LocalPosition = {0, -1.5f, 0};
    // The skirt has a radius of 1. While both knees hang below it, nothing reaches 1.7.
    EXPECT_EQ(At(0, 1.7f), Color::Black);
    knee.LocalPosition = {0, -0.5f, 1.7f};
    // White is the skirt and red would be the knee itself, so the cloth has to lie over the knee
    // and not merely be pierced by it. The next two points show that the other sides have not
    // widened.
    EXPECT_EQ(At(0, 1.7f), Color::White);
    EXPECT_EQ(At(0, -1.3f), Color::Black);
    EXPECT_EQ(At(1.3f, 0), Color::Black);
}

TEST_F(Drawing, APieceOfALargeModelHasFewerTrianglesFromAfar) {
    MeshRenderer& level = Box({0, 0, 0}, glm::vec3(1.8f), "#FFFFFF");
    Models.back().Shapes[0].Shape = Form::Sphere;
    Models.back().Shapes.push_back(Models.back().Shapes[0]);
    // The second ball makes the model more than 50 metres long while only the first is in sight,
    // so the detail has to be chosen for the piece and not for the whole model.
    Models.back().Shapes[1].Position = {50, 0, 0};
    level.Shadows = Shadows::Off;
    EXPECT_EQ(At(0, 0), Color::White);
    const int fromAfar = Window.Gpu().Drawn().Triangles;
    // Ten times closer, which makes 100 pixels a metre. Shadows are off, so the numbers compared
    // are the triangles of the picture itself.
    Eye.OrthographicSize = 0.5f;
    Window.Capture();
    EXPECT_LT(fromAfar, 0.7f * float(Window.Gpu().Drawn().Triangles));
}

TEST_F(Drawing, OfBonesFarApartOnlyThoseAreDrawnThatAreInSightNow) {
    MeshRenderer& walls = Box({0, 0, 0}, glm::vec3(1), "#FFFFFF");
    Models.back().Shapes.push_back(Models.back().Shapes[0]);
    Models.back().Shapes[0].Bone = "Near";
    Models.back().Shapes[1].Bone = "Far";
    // The shape keeps its 50 metres of distance from its bone. Moving the bone to -48 brings it to
    // x = 2, so what is in sight must be judged by where the bones are now and not by where the
    // model has its shapes.
    Models.back().Shapes[1].Position = {50, 0, 0};
    walls.Shadows = Shadows::Off;
    walls.Object().AddChild("Near");
    SceneObject& far = walls.Object().AddChild("Far");
    EXPECT_EQ(At(0, 0), Color::White);
    const int triangles = Window.Gpu().Drawn().Triangles;
    far.LocalPosition.x = -48;
    EXPECT_EQ(At(2, 0), Color::White);
    EXPECT_GT(Window.Gpu().Drawn().Triangles, triangles);
}

TEST_F(Drawing, TheAimGoesOnAcrossWhatDropsAwayAndEndsAtWalls) {
    Mark("AimCone");
    Box({0, -0.5f, 0}, {10, 1, 10}, "#000000");
    ShaderValues& globals = MainStage().Globals;
    globals.SetVector("AimConeSize", {16, 8, 0, 0}); // 60 degrees, from x = -4 along +x
    globals.SetVector("AimConePosition", {0, 2, 0, 0});
    globals.SetFloat("AimConeRotation", 90 + 180);
    globals.SetColor("AimConeColor", {1, 0, 0});
    Texture heights({2, 1}, Texture::Format::Red); // a metre high up to x = 0
    // The two texels stand for two separate levels, and blending them would turn the drop into a
    // slope.
    heights.IsSmooth = false;
    heights.Write({0, 0}, {2, 1}, std::array<std::uint8_t, 2>{64, 0});
    globals.SetTexture("FloorHeights", &heights);
    globals.SetTextureScale("FloorHeights", {0.2f, 0.2f});
    globals.SetTextureOffset("FloorHeights", {1, 0.5f});
    EXPECT_EQ(At(1, 0), Color::Black);
    globals.SetFloat("AimConeEnabled", 1);
    EXPECT_GT(At(1.7f, 0).R, 0.15f) << "the tip of a chevron";
    EXPECT_GT(At(1, 0.77f).R, 0.15f) << "and its side";
    EXPECT_EQ(At(0.6f, 0), Color::Black) << "between two";
    // The cone starts at x = -4 and opens by 30 degrees to either side. Five metres along, at x =
    // 1, it is about 2.9 metres wide on each side, so 3.4 is outside. The next point is beyond its
    // length of 8 metres, which ends at x = 4.
    EXPECT_EQ(At(1, 3.4f), Color::Black);
    EXPECT_EQ(At(4.5f, 0), Color::Black);
    MeshRenderer& barge = Box({1.7f, 0.35f, 0}, {1, 0.7f, 1}, "#000000");
    // The barge's top is at 0.7, still below the metre on which the aim starts, so the aim goes on
    // across it.
    EXPECT_GT(At(1.7f, 0).R, 0.15f) << "it is as high as before";
    // Now the top is at 1.95, higher than the starting level, so it counts as a wall and the aim
    // stays off it.
    barge.Object().LocalPosition.y = 1.6f;
    EXPECT_EQ(At(1.7f, 0), Color::Black) << "the top of a wall before him is no floor";
}

TEST_F(Drawing, AProjectorThrowsItsSlideOntoTheGround) {
    Box({0, -0.5f, 0}, {10, 1, 10}, "#000000");
    Player.Make(R"({"Position": [-3, 2, -3], "Rotation": [90, 0, 0], "Projector": "Materials/Projected"})");
    // The projector hangs above (-3, -3) and looks straight down. The slide has to cover the point
    // 0.6 metres beside that and leave out the one at 1.4.
    EXPECT_EQ(At(-3.6f, -3), Color::White);
    EXPECT_EQ(At(-4.4f, -3), Color::Black);
}

TEST_F(Drawing, WhoStandsInTheShadeDarkensTheFloorBelowHim) {
    Box({0, -0.5f, 0}, {10, 1, 10}, "#FFFFFF").Shadows = Shadows::Off;
    Mark("Contact");
    // Divides the floor 1.5 metres aside by the floor in the middle, so a higher value means a
    // darker middle. A change of light that affects both points cancels out.
    auto darkness = [&] { return At(1.5f, 0).G / At(0, 0).G; };
    Box({4, 0.5f, -4}, {1, 1, 1}, "#FFFFFF"); // so that there are shadows at all
    const float inSun = darkness();
    const glm::vec3 toSun = Atmosphere().ToSun;
    // Placed along the direction to the sun, the plate throws its shadow onto the middle. It is
    // five metres wide, so the point 1.5 metres aside lies in the shade as well.
    Box(toSun * 12.f, {5, 0.1f, 5}, "#FFFFFF"); // far above, and out of the picture
    EXPECT_GT(darkness(), inSun + 0.15f);
}

TEST_F(Drawing, ABodyDissolvesCloseToAnEyeThatSeesPastIt) {
    Eye.Object().LocalPosition = {0, 0, -20};
    // Without a turn the camera looks along z, so distances from the eye are simply differences in
    // z.
    Eye.Object().LocalRotation = {1, 0, 0, 0};
    Eye.OrthographicSize = 0;
    Box({0, 0, 0}, {30, 30, 1}, "#00FF00");
    MeshRenderer& body = Box({0, 0, -17}, {4, 4, 0.1f}, "#FF0000");
    auto share = [&] { // of its pixels in a square of eight
        const Picture picture = Window.Capture();
        float seen = 0;
        // The body is pure red and the wall behind has no red, so the mean red over 64 pixels is
        // the share of the body that is still drawn.
        for (int i = 0; i < 64; i++)
            seen += picture.At(46 + i % 8, 46 + i / 8).R / 64;
        return seen;
    };
    EXPECT_EQ(share(), 1);
    MainStage().Globals.SetFloat("ClearTo", 16);
    EXPECT_EQ(share(), 0);
    // The body is now 7.45 metres from the eye. At 3 metres it was gone and at 9 it is whole
    // again, so this lies in the middle of the fading.
    body.Object().LocalPosition.z = -12.55f;
    EXPECT_NEAR(share(), 0.5f, 0.15f);
    body.Object().LocalPosition.z = -11;
    EXPECT_EQ(share(), 1);
}

TEST_F(Drawing, ABodyCloseToTheEyeHidesOnlyItsOwnInnerParts) {
    Eye.Object().LocalPosition = {0, 0, -20};
    Eye.Object().LocalRotation = {1, 0, 0, 0};
    Eye.OrthographicSize = 0;
    Box({0, 0, 0}, {30, 30, 1}, "#00FF00");
    Box({0, 0, -12}, {4, 4, 2}, "#FF0000").Materials = {Packaged("Enemy"), Packaged("EnemyOutline")};
    std::vector<ModelShape>& shapes = Models.back().Shapes;
    // A small blue cube is put inside the red box and comes first in the list, so the red one does
    // not owe its place to the order of the shapes.
    shapes.insert(shapes.begin(), shapes[0]);
    shapes[0].Size = glm::vec3(1);
    shapes[0].Color = shapes[0].Bottom = "#0000FF";
    EXPECT_EQ(At(0, 0).ToHex(), "#FF0000");
    MainStage().Globals.SetFloat("ClearTo", 16);
    const Color seen = At(0, 0);
    EXPECT_GT(seen.R, 0.2f);
    EXPECT_GT(seen.G, 0.2f) << "what is behind it";
    // The box is half dissolved and the green wall shows through, yet the cube within must not.
    // Any blue at all would mean that the body's inside can be seen.
    EXPECT_EQ(seen.B, 0);
}

TEST_F(Drawing, WhoStandsBeforeTheFollowedBodyIsPaleAndNotDrawnAcrossIt) {
    Eye.Object().LocalPosition = {0, 0, -9};
    Eye.Object().LocalRotation = {1, 0, 0, 0};
    Eye.OrthographicSize = 0;
    Box({0, 0, 0}, {1, 2, 1}, "#00FF00").Materials = {Packaged("Own")};
    MeshRenderer& mate = Box({0, 0, -1.5f}, {1.4f, 2, 1}, "#FF0000");
    mate.Materials = {Packaged("Enemy"), Packaged("EnemyOutline")};
    MainStage().Globals.SetFloat("ClearTo", 6.5f);
    // The mate's front is seven metres from the eye, beyond the 6.5 given by ClearTo, so closeness
    // alone does not make him pale. What changes below is caused by the followed body's position.
    EXPECT_EQ(At(0, 0).ToHex(), "#FF0000");
    MainStage().Globals.SetVector("LocalCharacterPos", {0, 0, 0, 0});
    EXPECT_EQ(At(0, 0).ToHex(), "#00FF00");
    const float beside = At(0.7f, 0).R;
    // The narrower body behind does not reach this column, so the mate is seen here, but mixed
    // with the dark background.
    EXPECT_GT(beside, 0.3f);
    EXPECT_LT(beside, 0.8f);
    mate.Materials = {Packaged("Ally")};
    mate.Object().LocalPosition.z = -0.6f;
    EXPECT_EQ(At(0, 0).ToHex(), "#00FF00") << "so close that they overlap";
    mate.Object().LocalPosition = {1.5f, 0, -1.5f};
    EXPECT_EQ(At(1.5f, 0).ToHex(), "#FF0000") << "he stands beside it";
    // Behind the followed body he is hidden in the ordinary way, and the treatment for those in
    // front must not bring him forward.
    mate.Object().LocalPosition = {0, 0, 1.5f};
    EXPECT_EQ(At(0, 0).ToHex(), "#00FF00");
}

TEST_F(Drawing, ATreeGoesOrStaysAsAWhole) {
    Eye.Object().LocalPosition = {0, 0, 0};
    Eye.Object().LocalRotation = {1, 0, 0, 0};
    Eye.OrthographicSize = 0;
    MainStage().Globals.SetFloat("ClearTo", 6.5f);
    // Builds a model within a model: the outer one places the tree's foot, and the inner shape is
    // shifted so that the crown is at its own distance. The scene is hidden again before
    // returning, so the calls do not add up.
    auto red = [&](float foot, float crown) { // metres from the eye
        MeshRenderer& land = Box({}, glm::vec3(1), "#FF0000");
        Model& tree = Models.back();
        tree.Shapes[0].Position.z = crown - foot;
        ModelShape& place = Models.emplace_back().Shapes.emplace_back();
        place.Model = &tree;
        place.Position.z = foot;
        land.Model = &Models.back();
        land.Materials = {Packaged("Scenery")};
        const float seen = At(0, 0).R;
        land.Object().SetActive(false);
        return seen;
    };
    EXPECT_GT(red(10, 7), 0.5f);
    // The crown is as near as in the first case, but the foot is at 8 instead of 10 and the whole
    // tree goes. Next, the crown is moved back to 9 with the same foot, and it stays gone, so the
    // foot alone decides.
    EXPECT_EQ(red(8, 7), 0);
    EXPECT_EQ(red(8, 9), 0);
}

TEST_F(Drawing, CornersAreDarkWhileTheCameraHasADepthTexture) {
    Eye.Object().LocalPosition = {0, 4, -8};
    Eye.Object().LocalRotation = Math::FromEuler({30, 0, 0});
    Eye.OrthographicSize = 0;
    Box({0, -0.5f, 0}, {40, 1, 40}, "#FFFFFF");
    Box({0, 2, 0}, {2, 4, 2}, "#FFFFFF");
    Eye.Object().Add<AmbientOcclusion>();
    // Asks the camera for the pixel, since the simple formula of the fixture does not fit a tilted
    // perspective view.
    auto at = [&](glm::vec3 place) {
        const glm::vec3 pixel = Eye.WorldToScreenPoint(place);
        return Window.Capture().At(int(pixel.x), int(pixel.y)).G;
    };
    const glm::vec3 corner{0, 0, -1.15f}, open{0, 0, -4};
    // The component is already there, but without a depth texture it must change nothing. The
    // corner is 0.15 metres before the foot of the pillar, whose face is at z = -1.
    EXPECT_EQ(at(corner), 1);
    Eye.HasDepthTexture = true;
    // Checked with one sample and with four, since a depth texture with several samples per pixel
    // has to be read differently.
    for (int samples : {1, 4}) {
        Cameras.Quality.Samples = samples;
        EXPECT_LT(at(corner), 0.9f);
        EXPECT_GT(at(open), 0.99f);
    }
}

TEST_F(Drawing, ARingFillsClockwise) {
    MeshRenderer& ring = Box({0, 0, 0}, {8, 0.1f, 8}, "#FFFFFF");
    ring.Materials = {Packaged("Ring")};
    ring.Overrides.SetColor("_Color", {1, 0, 0});
    // The offset is the share left empty, and filling starts at the top. At 0.8 a fifth is filled,
    // which does not reach the right side at a quarter; at 0.4 it is three fifths, past the right
    // but short of the left at three quarters.
    for (auto [offset, right, left] : {std::tuple(0.8f, "#FFFFFF", "#FFFFFF"),
                                       {0.4f, "#FF0000", "#FFFFFF"},
                                       {0.f, "#FF0000", "#FF0000"}}) {
        ring.Overrides.SetFloat("_Offset", offset);
        EXPECT_EQ(At(3, 0).ToHex(), right);
        EXPECT_EQ(At(-3, 0).ToHex(), left);
    }
}

TEST_F(Drawing, TranslucentThingsAreSortedByTheirGroupsFirst) {
    auto& far = *Sprite(0, {1, 0, 0}).Object().Find<SortingGroup>();
    auto& near = *Sprite(1, {0, 1, 0}).Object().Find<SortingGroup>();
    // The opaque box lies below both sprites and overlaps the point examined. Its high order must
    // not lift it above translucent things that are nearer.
    Box({1, -1, 0}, glm::vec3(1), "#0000FF").Object().Add<SortingGroup>().SortingOrder = 9;
    for (auto [farOrder, nearOrder, top] :
         {std::tuple(0, 0, "#00FF00"), {1, 0, "#FF0000"}, {1, 2, "#00FF00"}, {-2, -3, "#FF0000"}}) {
        far.SortingOrder = farOrder;
        near.SortingOrder = nearOrder;
        // With equal orders the nearer sprite is on top; otherwise the higher order wins, also
        // among negative ones.
        EXPECT_EQ(At(1, 0).ToHex(), top) << farOrder << " " << nearOrder;
    }
    // The far group still has order -2 from the last case, so a near one that counts as 0 comes
    // out on top, which its own -3 would not.
    near.SetEnabled(false);
    EXPECT_EQ(At(1, 0).ToHex(), "#00FF00") << "it counts as 0";
    far.Object().LocalPosition.y = 2;
    near.Object().MoveTo(far.Object());
    far.SortingOrder = 5;
    near.SetEnabled(true);
    near.SortingOrder = 6;
    EXPECT_EQ(At(1, 0).ToHex(), "#00FF00") << "a group within has its own order";
}

TEST_F(Drawing, ASpriteMaskShowsItsShapeOfTheSpritesInItsRange) {
    Sprite(0, {0, 0, 1});
    SpriteRenderer& sprite = Sprite(1, {1, 0, 0});
    auto& order = sprite.Object().Find<SortingGroup>()->SortingOrder;
    // The mask lies five metres below the sprites, so its effect cannot come from depth. Only the
    // orders say which sprites it reaches.
    auto& mask = Player.Make(R"({"Position": [0, -5, 0], "Rotation": [90, 0, 0]})").Add<SpriteMask>();
    Texture leftHalf{{2, 1}, Texture::Format::Rgba};
    leftHalf.IsSmooth = false;
    // Only the left of two texels is written. Stretched over two metres, the mask is therefore
    // solid from x = -1 to 0 and clear from 0 to 1.
    leftHalf.Write({0, 0}, {1, 1}, std::array<std::uint8_t, 4>{255, 255, 255, 255});
    mask.Texture = &leftHalf;
    mask.Size = {2, 2};
    mask.SortingOrder = 3;
    mask.BackSortingOrder = 5;
    mask.FrontSortingOrder = 7;
    const struct {
        Engine::Masking Masking;
        bool HasRange;
        int Order;
        bool IsSeenInside, IsSeenOutside;
    } cases[] = {
        {Masking::Off, false, 0, true, true},      {Masking::Inside, false, 3, true, false},
        {Masking::Outside, false, 3, false, true}, {Masking::Outside, false, 4, true, true},
        {Masking::Inside, false, 4, false, false}, {Masking::Inside, true, 5, true, false},
        {Masking::Outside, true, 7, false, true},  {Masking::Outside, true, 4, true, true},
        {Masking::Outside, true, 8, true, true},
    };
    auto color = [](bool isSeen) { return isSeen ? "#FF0000" : "#0000FF"; };
    for (const auto& each : cases) {
        sprite.Masking = each.Masking;
        mask.IsCustomRangeActive = each.HasRange;
        order = each.Order;
        const auto name = std::string(EnumText(each.Masking)) + " " + std::to_string(each.Order);
        EXPECT_EQ(At(-0.5f, 0).ToHex(), color(each.IsSeenInside)) << name;
        EXPECT_EQ(At(0.5f, 0).ToHex(), color(each.IsSeenOutside)) << name << ", where the mask is clear";
        EXPECT_EQ(At(-1.5f, 0).ToHex(), color(each.IsSeenOutside)) << name;
    }
}

TEST_F(Drawing, ACameraDrawsItsLayerIntoATextureAgainstNothing) {
    Player.Make(R"({"Name": "It", "Sky": "Looks/Moods/MorningAir"})");
    Box({3, 0, 0}, glm::vec3(2), "#FF0000");
    MeshRenderer& shown = Box({0, 0, 0}, glm::vec3(2), "#00FF00");
    shown.Object().Layer = 5;
    // The red box keeps the default layer, so it must be missing from the texture.
    Eye.Layers = {5};
    Eye.TextureSize = {20, 20};
    Eye.ClearColor = Color::Clear;
    for (int samples : {1, 4}) {
        Cameras.Quality.Samples = samples;
        // The window stays empty, because the camera now draws into its texture.
        EXPECT_EQ(At(0, 0), Color::Black);
        Gpu& gpu = Window.Gpu();
        gpu.SetTarget(Eye.TargetTexture());
        const Picture picture = gpu.ReadPixels();
        EXPECT_EQ(picture.At(10, 10), Color(0, 1, 0));
        // The texture has two pixels a metre, so column 16 is x = 3, where the red box stands. The
        // pixel must be fully clear, with neither the box nor the sky in it.
        EXPECT_EQ(picture.At(16, 10), Color::Clear);
    }
    EXPECT_TRUE(shown.IsVisible());
    shown.Object().LocalPosition.x = 7;
    // No picture is drawn after the move, so visibility has to follow the object's present place.
    // At x = 7 its near side is at 6, outside the picture.
    EXPECT_FALSE(shown.IsVisible());
}

TEST_F(Drawing, AMirroredSkyLightsTheOtherSide) {
    auto& sky =
        *Player.Make(R"({"Name": "It", "Sky": {"Atmosphere": "Looks/Moods/MorningAir", "IsDrawn": false}})")
             .Find<Sky>();
    // Turned by 45 degrees about z, the box shows the camera two slopes that meet above x = 0, one
    // facing left and one right, so one of them gets more light.
    Box({0, 0, 0}, {4, 4, 4}, "#808080", 0).Object().LocalRotation = Math::FromEuler({0, 0, 45}); // a roof
    auto brighterSide = [&] { return At(-1, 0).G > At(1, 0).G ? -1 : 1; };
    const int before = brighterSide();
    sky.IsMirrored = true;
    EXPECT_EQ(brighterSide(), -before);
}

TEST_F(Drawing, WhatWadesHasFoamOnlyWhereTheWaterBegins) {
    Atmosphere air;
    Player.Make(R"({"Name": "It", "Sky": {"IsDrawn": false}})").Find<Sky>()->Atmosphere = &air;
    Box({0, 0, 0}, {1, 1, 1}, "#FF4040");
    air.WaterHeight = 0.5f; // as high as its top
    // The cube has a blue of 0x40, about 0.25, so a value above 0.7 can only come from foam.
    // Below, the water is 0.2 metres lower than the top, and the top has to keep its colour.
    EXPECT_GT(At(0, 0).B, 0.7f);
    air.WaterHeight = 0.3f;
    EXPECT_LT(At(0, 0).B, 0.5f);
}

TEST_F(Drawing, ARoomHasALampAndDarkCorners) {
    Box({0, -2.5f, 0}, {8, 1, 8}, "#808080", 0);
    // Measured before the room exists, so the middle and the corner are both compared with the
    // same floor in the open.
    const Color outside = At(0, 0);
    Player.Make(R"({"Position": [0, -1, 0], "Room": {"Size": [8, 4, 8]}})");
    EXPECT_GT(At(0, 0).R, outside.R + 0.05f);
    EXPECT_LT(At(3.8f, 3.8f).R, outside.R - 0.05f);
}

TEST_F(Drawing, APortraitIsDrawnWhenItIsFirstShown) {
    Portrait portrait;
    // The box serves only to make the model. It is 120 metres below the camera, whose sight ends
    // at 50, so green in the window can only come from the portrait.
    portrait.Model = Box({0, -100, 0}, glm::vec3(1), "#00FF00").Model;
    auto showing = Window.On(DrawStage::Interface, [&](Gpu& gpu) {
        gpu.Clear(Color(0, 0, 1));
        gpu.ProgramOf("Copy").Set("Source", &portrait);
        // Premultiplied blending leaves the blue where the portrait is clear, and the corner
        // checks that.
        gpu.Cover(gpu.ProgramOf("Copy"), {.Blend = Blend::Premultiplied});
    });
    EXPECT_EQ(At(0, 0), Color(0, 1, 0));
    EXPECT_EQ(At(-4.9f, 4.9f), Color(0, 0, 1));
}

TEST(Models, OutliveTheDisplaysThatHoldTheirTriangles) {
    Tests::Player player({100, 100});
    // The camera and the box are both at the origin. A negative near distance lets the camera also
    // see what is beside and behind it.
    player.Make(R"({"Name": "Eye", "Camera": {"OrthographicSize": 5, "Near": -10}})");
    Model model;
    model.Shapes.resize(1);
    model.Shapes[0].Color = model.Shapes[0].Bottom = "#FF0000";
    model.Shapes[0].Unlit = 1;
    player.Make("{}").Add<MeshRenderer>().Model = &model;
    // Each round has a display with a Gpu of its own, while the model lives on. Triangles stored
    // for the first display must not be used for the second.
    for (int count = 0; count < 2; count++) {
        Display window({.Place = {.Size = {100, 100}}, .IsOffscreen = true, .DrawsEachFrame = false});
        SceneDrawing cameras(window);
        EXPECT_EQ(window.Capture().At(50, 50).ToHex(), "#FF0000");
    }
}

TEST_F(Drawing, TrianglesThatNoPictureShowsForAMinuteAreFreedAndMadeAgain) {
    Box({-3, 0, 0}, glm::vec3(1), "#00FF00");
    // Leftovers of earlier pictures would otherwise be freed in the middle of the test and falsify
    // the counts.
    Player.Wait(70); // others may have been shown before
    At(0, 0);
    const int without = GpuObject::Count();
    MeshRenderer& box = Box({3, 0, 0}, glm::vec3(1), "#FF0000");
    EXPECT_EQ(At(3, 0).ToHex(), "#FF0000");
    const int with = GpuObject::Count();
    EXPECT_GT(with, without);

    box.Object().SetActive(false);
    Player.Wait(50);
    // Besides letting unused triangles go, this picture shows the green box again. Without it,
    // that box would also be 70 seconds old at the next check.
    At(0, 0);
    EXPECT_EQ(GpuObject::Count(), with);
    // Together with the 50 seconds before, this is more than a minute since the red box was last
    // shown.
    Player.Wait(20);
    EXPECT_EQ(At(-3, 0).ToHex(), "#00FF00") << "what is still shown stays";
    EXPECT_EQ(GpuObject::Count(), without);

    box.Object().SetActive(true);
    EXPECT_EQ(At(3, 0).ToHex(), "#FF0000");
}

TEST_F(Drawing, AllPackagedMaterialsCompileAndAMissingShaderIsReported) {
    Cameras.WarmUp();
    // The expectation has to be announced before the call that causes the error. The missing
    // shader is reported and the drawing call returns.
    Player.ExpectError("there is no file Shaders/Nonsense.glsl");
    Gpu& gpu = Window.Gpu();
    gpu.Cover(gpu.ProgramOf("Nonsense"));
}

TEST(Cameras, TurnPointsIntoRaysAndBackWithoutADisplay) {
    Tests::Player player({200, 100});
    Camera& camera =
        *player.Make(R"({"Position": [0, 1, 0], "Rotation": [0, 90, 0], "Camera": {"FieldOfView": 90}})")
             .Find<Camera>();
    EXPECT_EQ(Camera::Main(), &camera);
    // The camera looks along x, so the point is 4 metres ahead, 4 to the right and 2 up. At that
    // distance the view is 8 metres high and, at twice the width, 16 wide: 0.5 + 4/16 and 0.5 +
    // 2/8 are both 0.75.
    EXPECT_LT(glm::distance(camera.WorldToViewportPoint({4, 3, -4}), {0.75f, 0.75f, 4}), 1e-4);
    EXPECT_LT(glm::distance(camera.WorldToViewportPoint({-4, 3, -4}), {0.25f, 0.25f, -4}), 1e-4)
        << "mirrored behind it";

    player.Make(
        R"({"Name": "Far", "Position": [8, 5, -8], "Scale": [3, 3, 3], "Rotation": [0, 30, 0], "BoxCollider": {}})");
    SceneObject& near =
        player.Make(R"({"Position": [4, 3, -4], "Layer": 2, "SphereCollider": {"Radius": 1}})");
    // Pixel (150, 75) is the viewport point 0.75, 0.75 from above, so the ray passes through the
    // centres of both colliders.
    const Ray ray = camera.ScreenPointToRay({150, 75});
    ASSERT_EQ(PickAll(ray).size(), 2);
    // The sphere's centre is the root of 16 + 4 + 16, which is 6 metres away, and its radius is 1.
    EXPECT_NEAR(glm::distance(Pick(ray)->Point, camera.Object().Position()), 5, 1e-3);
    EXPECT_FALSE(Pick(ray, 3));
    // The last argument is a set of layers in bits: 1 stands for layer 0 alone, so the nearer
    // sphere on layer 2 is passed over.
    EXPECT_EQ(Pick(ray, 100, 1)->Collider->Object().Name, "Far");
    near.SetActive(false);
    EXPECT_EQ(PickAll(ray).size(), 1);
    EXPECT_FALSE(Pick(camera.ScreenPointToRay({50, 75})));
}

TEST(Shapes, FillTheirSizeAndFaceOutwards) {
    for (Form form : {Form::Box, Form::Wedge, Form::Cylinder, Form::Capsule, Form::Sphere, Form::Dome,
                      Form::Torus, Form::Tube}) {
        for (auto [round, ends] :
             {std::pair(0.f, Ends::Both), {0.05f, Ends::Both}, {0.05f, Ends::Top}, {0.f, Ends::None}}) {
            const Solid solid{form, {2, form == Form::Torus ? 0.4f : 3, 1}, round, {}, 360, 0, ends};
            const MeshData mesh = BuildSolid(solid, 30);
            Bounds bounds;
            for (const MeshVertex& vertex : mesh.Vertices)
                bounds.Add(vertex.Position);
            EXPECT_LT(glm::distance(bounds.Size(), solid.Size), 0.1f) << EnumText(form);
            int inwards = 0;
            for (std::size_t i = 0; i < mesh.Indices.size(); i += 3) {
                const MeshVertex &a = mesh.Vertices[mesh.Indices[i]], &b = mesh.Vertices[mesh.Indices[i + 1]],
                                 &c = mesh.Vertices[mesh.Indices[i + 2]];
                // The order of a triangle's corners gives its front, which must agree with the
                // normals stored in them. Written as not greater than zero, the test also counts
                // triangles without area and results that are not numbers.
                inwards += !(glm::dot(glm::cross(b.Position - a.Position, c.Position - a.Position),
                                      a.Normal + b.Normal + c.Normal) > 0);
            }
            EXPECT_EQ(inwards, 0) << EnumText(form);
        }
    }
}

TEST(Shapes, AreDarkerWhereTheyMeetOnAFigureThatStandsUpright) {
    Stance stance;
    // The cubes are 0.6 metres high, so the chest ends at 1.3 and the head begins at 1.4. They
    // come close only in the upright stance; in the model both lie at the same place.
    stance.Joints = {{"Chest", {0, 1, 0}}, {"Head", {0, 1.7f, 0}}};
    auto darkest = [&](const char* headBone) {
        Model figure;
        figure.Stance = &stance;
        for (const char* bone : {"Chest", headBone}) {
            ModelShape& shape = figure.Shapes.emplace_back();
            shape.Size = glm::vec3(0.6f);
            shape.Color = shape.Bottom = "#FFFFFF";
            shape.Bone = bone;
        }
        float top = 1, foot = 1;
        for (const MeshVertex& vertex : figure.Triangles().Vertices) {
            // Only the chest's corners are examined. Those facing up are compared with all the
            // others, which have nothing near them.
            if (vertex.Index != 0) continue;
            float& side = vertex.Normal.y > 0.9f ? top : foot;
            side = std::min(side, Color::Unpack(vertex.Color).G);
        }
        return std::pair(top, foot);
    };
    const auto [neck, hips] = darkest("Head");
    EXPECT_LT(neck, 0.8f);
    EXPECT_GT(hips, 0.99f);
    // The stance has no joint of that name, so the distance between the parts is unknown and no
    // darkness may be painted in.
    EXPECT_GT(darkest("Hand").first, 0.99f); // which is anywhere
}

TEST(Shapes, WithinAPartOfTheSameBoneAFigureHasNoTriangles) {
    auto triangles = [](const char* innerBone, float aside) {
        Model figure;
        figure.HasCloseUp = true;
        ModelShape& chest = figure.Shapes.emplace_back();
        chest.Shape = Form::Sphere;
        chest.Bone = "Chest";
        ModelShape& heart = figure.Shapes.emplace_back();
        heart.Size = glm::vec3(0.2f);
        heart.Position.x = aside;
        heart.Bone = innerBone;
        return figure.Triangles().Indices.size() / 3;
    };
    const std::size_t all = triangles("Chest", 1), hidden = triangles("Chest", 0);
    // Exactly the triangles of one small box are saved, so nothing is missing from the chest and
    // nothing is left of the heart.
    EXPECT_EQ(all - hidden, BuildSolid({.Size = glm::vec3(0.2f)}, 11, Edges::Outlined).Indices.size() / 3);
    EXPECT_EQ(triangles("Arm", 0), all) << "which may leave it";
    const std::size_t halfSeen = triangles("Chest", 0.5f);
    EXPECT_GT(halfSeen, hidden);
    // Partly outside, the heart must keep some triangles, but it is left open whether it loses
    // any.
    EXPECT_LE(halfSeen, all);
}

TEST(Shapes, OutlinesAreWholeAroundSharpAndBluntEdges) {
    for (Form form : {Form::Box, Form::Wedge, Form::Cylinder, Form::Capsule, Form::Dome}) {
        for (auto [sides, kind] : {std::pair(0, Edges::Outlined), {6, Edges::Outlined}, {0, Edges::Blunt}}) {
            const Solid solid{form, {2, 1, 1}, 0, {glm::vec2(0.7f)}, 360, sides};
            const MeshData mesh = BuildSolid(solid, 14, kind);
            auto movedOut = [&](std::size_t index) {
                const MeshVertex& vertex = mesh.Vertices[mesh.Indices[index]];
                // Moves the corner out along its normal, as an outline does, and rounds to
                // thousandths so that equal places compare equal. Corners that share a place but
                // not a normal drift apart here, and the outline would tear there.
                const glm::ivec3 place = glm::round((vertex.Position + 0.02f * vertex.Normal) * 1000.f);
                return std::array{place.x, place.y, place.z};
            };
            std::map<std::pair<std::array<int, 3>, std::array<int, 3>>, int> edges;
            for (std::size_t i = 0; i < mesh.Indices.size(); i++) {
                const auto from = movedOut(i), to = movedOut(i % 3 == 2 ? i - 2 : i + 1);
                if (from == to) continue;
                // In a closed surface each edge is used once in each direction by its two
                // neighbours. One adds what the other takes away, so a count other than 0 marks an
                // edge with a triangle missing beside it.
                edges[{from, to}]++;
                edges[{to, from}]--;
            }
            for (const auto& [edge, count] : edges)
                ASSERT_EQ(count, 0) << EnumText(form) << " of " << sides << " sides has a gap";
        }
    }
}

TEST_F(Drawing, WhatIsLargeInThePictureShowsItsCloseUpAndSoonerForACameraThatSaysSo) {
    MeshRenderer& box = Box({0, 0, 0}, glm::vec3(1), "#FFFFFF");
    Models.back().HasCloseUp = true;
    auto meshFor = [&](float pixelsAMetre, float closeness) {
        Eye.Closeness = closeness;
        View view = Eye.View();
        // Sets half the height of the view so that a metre takes the wanted number of pixels: 100
        // pixels at 90 a metre give 1.11 metres, and half of that is 0.56. Nothing is drawn; only
        // the choice of mesh is asked for.
        view.OrthographicSize = float(view.Pixels.y) / pixelsAMetre / 2;
        return box.Place(view).Mesh;
    };
    EXPECT_EQ(meshFor(90, 1), meshFor(60, 1));
    EXPECT_NE(meshFor(90, 1), meshFor(20, 1)) << "a plainer one";
    EXPECT_NE(meshFor(90, 1), meshFor(120, 1));
    // The closeness multiplies the size that decides: 90 * 1.3 is 117, which falls on the same
    // side of the limit as 120, while 90 alone does not.
    EXPECT_EQ(meshFor(90, 1.3f), meshFor(120, 1));
}

} // namespace
