// What a player sees and hears of the turns of a match.
#include <gmock/gmock.h>

#include "client/view_components/states/state_component.h"
#include "engine/ecs/transform.h"
#include "engine/input/simulated_input.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/rendering/effects/ribbons.h"
#include "engine/rendering/renderer.h"
#include "engine/rendering/stage.h"
#include "engine/scenes/assets.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/image.h"
#include "foundation/characters/character.h"
#include "presentation/match_views/characters/weapon_view_settings.h"
#include "presentation/match_views/effects/behind_local_hero.h"
#include "presentation/world/level_dressing.h"
#include "presentation/world/loose_ground.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/shared/battle_timer_data.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/gem_data.h"
#include "tests/app/staged_match.h"
#include "tests/support/meta_account.h"

using namespace Engine;
using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using namespace Tests;

namespace {

// The camera looks along its own z axis, so turning that axis by its rotation gives the direction
// in the world, with a length of one.
glm::vec3 CameraAhead() {
    return Camera::Main()->Object().Rotation() * glm::vec3(0, 0, 1);
}

struct OnEachLine : testing::TestWithParam<ConnectType> {};

// Follows one player through the turns of a match: waiting, spawn, a run, a turn, shots and a
// kill. It runs with the host in the same process and over a connection to a server, and both have
// to look the same.
TEST_P(OnEachLine, HeSpawnsMovesTurnsAndShootsAnEnemyDown) {
    StagedMatch match("Arena", Kestrel, GetParam());
    Tests::Player& player = match.Player;
    player.WaitForText("Get ready");
    EXPECT_TRUE(player.Find<StateComponent>("Waiting").IsIn("StartIn"));
    match.WaitForSpawn();
    EXPECT_TRUE(player.Find<StateComponent>("Waiting").IsIn("Live"));
    const glm::vec3 start = match.Hero().Object().Position();
    EXPECT_NEAR(Camera::Main()->WorldToViewportPoint(start).x, 0.5f, 0.02f);
    player.Hold(KeyCode::W, 0.5);
    player.Wait(0.5);
    const glm::vec3 place = match.Hero().Object().Position();
    EXPECT_GT(place.x, start.x + 1.5f);

    // He starts looking along positive x, so a turn to the right brings the view towards negative
    // z, and the cone has to move with it.
    Simulate::MoveMouseBy({400, 0});
    player.Wait(0.5);
    EXPECT_LT(CameraAhead().z, -0.2f) << "to his right";
    EXPECT_LT(MainStage().Globals.GetVector("AimConePosition").z, place.z - 1);

    // The test presses no key for a shot. An enemy who stands still in the line of sight is enough
    // for the hit marker.
    match.Hold(Enemy, {3, 0});
    match.LookAtTheMiddle();
    player.WaitUntil([&] { return player.Sees("HitMarker/Cross"); }, "a hit", 5);
    player.Wait(0.4);
    const BaseEntityView& enemy = *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy));
    // An ordinary body has its own material and an outline, so a third one is that of a target.
    EXPECT_GT(enemy.RuntimeInfo()->MainRenderers().at(0)->Materials.size(), 2) << "the outline of a target";
    const glm::vec4 cone = MainStage().Globals.GetVector("AimConeColor");
    EXPECT_GT(cone.r, cone.b) << "the colour of fire";
    player.WaitUntil([&] { return player.TryFind("Tracer"); }, "a tracer", 3);
    player.Picture(fmt::format("match_shot_{0}", EnumText(GetParam())));

    // The kill is made directly, so the feed and the tables don't depend on how well the hero
    // shoots.
    match.Kill(Enemy, Me);
    player.WaitUntil([&] { return player.TryFind("Feed/Line"); }, "the feed", 2);
    player.Wait(0.3);
    EXPECT_EQ(player.Text("Feed"), "Robin Sable");
    // A single digit from 1 to 9 counts the seconds of the one who is out. His killer's side shows
    // no number.
    EXPECT_THAT(player.Text("Enemies/Player"), testing::MatchesRegex("[1-9]")) << "seconds until he is back";
    EXPECT_EQ(player.Text("Allies/Player"), "");
    player.Hit(KeyCode::Tab);
    player.Wait(0.4);
    // The numbers are kills and then deaths: one kill for Robin, one death for Sable.
    EXPECT_EQ(player.Text("Info/Allies/Player"), "Robin 1 0");
    EXPECT_EQ(player.Text("Info/Enemies/Player"), "Sable 0 1");
}

// Names each case after its line, so a failure says which of the two it was.
INSTANTIATE_TEST_SUITE_P(MatchShown, OnEachLine, testing::Values(ConnectType::Local, ConnectType::Server),
                         [](const auto& info) { return std::string(EnumText(info.param)); });

// Two enemies stand close together, one of them where the hero's own body covers him. The views
// must find the covered one, mark him, and give that up once he is veiled.
TEST(MatchShown, HisHeroHidesNoCloseEnemyButOneWhoIsVeiled) {
    StagedMatch match("Arena", Kestrel, ConnectType::Local, MatchModifierType::None, Wisp);
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Enemy, {-2.1f, 0.2f});
    match.Hold(Enemy + 1, {-1.9f, -0.2f});
    match.LookAtTheMiddle();
    // Looks the body up anew at each call, as the one that is shown can change. The written return
    // type matters, since without it the lambda would return a copy.
    auto outline = [&](int player) -> const SilhouetteWeaponTarget& {
        const BaseEntityView& enemy = *match.Facade().CurrentTarget.GetTarget(match.HeroOf(player));
        return *enemy.Object().Find<SilhouetteWeaponTarget>();
    };
    auto isBehind = [&](int player) {
        return match.Facade()
            .CurrentTarget.GetTarget(match.HeroOf(player))
            ->Object()
            .Find<BehindLocalHeroView>()
            ->IsHidden();
    };
    match.Player.Wait(1);
    match.Player.Picture("match_behind_hero");
    // Either of the two may be the one aimed at, as they stand almost equally far from the line.
    // The test notes which it is, demands that it is only one, and expects an outline on the
    // other.
    const bool isFirstAimedAt = outline(Enemy).IsTarget();
    EXPECT_NE(isFirstAimedAt, outline(Enemy + 1).IsTarget());
    const int other = isFirstAimedAt ? Enemy + 1 : Enemy;
    EXPECT_TRUE(outline(other).IsOutlined());
    EXPECT_TRUE(isBehind(Enemy));
    EXPECT_FALSE(isBehind(Enemy + 1)) << "the camera looks past his hero";
    // The veil takes away both the outline and the mark of being hidden. Were one left, it would
    // betray him.
    match.UseAbility(Enemy, 1);
    match.Player.WaitUntil([&] { return !outline(Enemy).IsOutlined() && !isBehind(Enemy); }, "the veil", 3);
    // Sent far away, so that he plays no part in the checks of the second enemy that follow.
    match.Hold(Enemy, {20, 10});
    for (glm::vec2 place : {glm::vec2(5, 0), {-2, 2.5f}, {-5, 0}}) { // far ahead, beside him, before him
        match.Hold(Enemy + 1, place);
        match.Player.Wait(1);
        EXPECT_FALSE(isBehind(Enemy + 1)) << place.x << ' ' << place.y;
    }
}

TEST(MatchShown, CoverShowsWhatItHidesOfACloseEnemyUnlessHeIsVeiled) {
    StagedMatch match("FlashPoint", Kestrel, ConnectType::Local, MatchModifierType::None, Wisp);
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, {-21.1f, 2});
    // The hero needs a few frames to get to his place, since the direction to a point depends on
    // where he stands.
    match.Player.Frames(5);
    match.Face({-17, 2});
    // A material with this depth test is drawn only where something nearer has already been drawn,
    // so it shows just the hidden parts of a body.
    auto isDrawnOnCover = [&] {
        const BaseEntityView& body = *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy));
        const Renderer::MaterialList& materials = body.RuntimeInfo()->MainRenderers().at(0)->Materials;
        return std::ranges::any_of(
            materials, [](const auto& material) { return material->DepthTest == Compare::Greater; });
    };
    // Behind the stall, in the open and behind it again: the material must be added, taken off and
    // added once more. Ending behind it leaves him there for the picture and the veil.
    for (const bool isBehindStall : {true, false, true}) {
        match.Hold(Enemy, {isBehindStall ? -17.3f : -13.5f, 2});
        match.Player.Wait(1.5f);
        EXPECT_EQ(isDrawnOnCover(), isBehindStall);
    }
    match.Player.Picture("match_behind_cover");
    match.UseAbility(Enemy, 1);
    match.Player.WaitUntil([&] { return !isDrawnOnCover(); }, "the veil", 3);
}

TEST(MatchShown, WhoIsOutHasNoLineUntilHeIsBack) {
    StagedMatch match("Arena", Kestrel);
    match.WaitForSpawn();
    match.CalmBots();
    // A renderer without the override counts as having its line. The body and what he holds have
    // to agree, and since this is also a condition to wait for, they are compared in each frame of
    // the waiting.
    auto hasLine = [&] {
        const CharacterRuntimeInfo& body =
            *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy))->RuntimeInfo();
        auto isDrawn = [](const auto& renderer) {
            return !renderer->Overrides.Has("_Silhouette") ||
                   renderer->Overrides.GetFloat("_Silhouette") == 1;
        };
        const bool hasBody = std::ranges::all_of(body.MainRenderers(), isDrawn);
        EXPECT_EQ(hasBody, std::ranges::all_of(body.OtherRenderers(), isDrawn)) << "what he holds";
        return hasBody;
    };
    match.KnockDown(Enemy, 0.5f);
    // The knock-down lasts half a second, so he is still on the ground after 0.3.
    match.Player.Wait(0.3f);
    EXPECT_TRUE(hasLine()) << "he is only down";
    match.Kill(Enemy, Me);
    match.Player.WaitUntil([&] { return !hasLine(); }, "his end", 1);
    match.Player.WaitUntil(hasLine, "him back", 12);
}

TEST(MatchShown, WhoGetsUpIsOutlinedOnlyOnceHeIsAimedAtAgain) {
    StagedMatch match("Arena", Kestrel);
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Enemy, {3, 0});
    match.LookAtTheMiddle();
    // Taken before the fall. While he lies there the lookup gives another body, and the test has
    // to watch the standing one.
    const BaseEntityView* standing = match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy));
    const auto& outline = *standing->Object().Find<SilhouetteWeaponTarget>();
    match.Player.WaitUntil([&] { return outline.IsTarget() && outline.IsOutlined(); }, "his outline", 3);
    match.KnockDown(Enemy, 0.5f);
    match.Player.WaitUntil([&] { return !standing->Object().IsActive(); }, "his fall", 1);
    // The hero turns away while the enemy is down. Otherwise he would be aimed at again on getting
    // up, and an outline left from before couldn't be told from a new one.
    match.Face({-3, 8});
    match.Player.WaitUntil([&] { return standing->Object().IsActive(); }, "him standing", 5);
    match.Player.Frames(2);
    EXPECT_FALSE(outline.IsTarget() || outline.IsOutlined());
}

TEST(MatchShown, ALongFightForTheLastPointIsStillDecidedThere) {
    StagedMatch match("FlashPoint", Lynx);
    match.WaitForSpawn();
    // Takes seven minutes off the clock to bring the match to its late stage at once.
    match.The<BattleTimerData>().TimeRemain -= 7 * 60;
    auto& points = match.The<FlashPointScoreData>();
    // Both teams lack a single point for the match, so whoever takes the next one wins.
    points.Team1CapturedPoints = points.Team2CapturedPoints = points.PointsToWin - 1;
    match.Player.Wait(2);
    // Without this the final check could be met by a result that came from the clock. The test
    // can't go on if there is one already.
    ASSERT_FALSE(match.Facade().Match().GetResult()) << "it was cut short";

    auto& point = match.The<CapturePointData>();
    // The point belongs to the second team, and both scores are just below the end. Only the
    // owner's score goes on, so the second team has to win.
    point.IsFirstCapture = false;
    point.OwnerTeam = Team::Team2;
    auto& score = match.The<CapturePointScoreData>();
    score.Team1Score = score.Team2Score = 99;
    match.Player.WaitUntil([&] { return match.Facade().Match().GetResult().has_value(); }, "the result", 20);
    EXPECT_EQ(match.Facade().Match().GetResult()->WinnerTeam, Team::Team2);
}

TEST(MatchShown, APointUnderALanternIsCalledByItsColourAndShownByItsShape) {
    StagedMatch match("FlashPoint", Lynx);
    Tests::Player& player = match.Player;
    player.WaitForText("To the ");
    // Kept now, because the hint shows other texts later in the match.
    const std::string call = player.Text("Hint");
    match.WaitForSpawn();
    // Pairs what is called out with the emblem of the same lantern. A new lantern needs an entry
    // here, or the assertion below ends the test.
    const std::map<std::string, std::string> lanterns{{"To the golden lantern!", "Moon"},
                                                      {"To the orange lantern!", "Round"},
                                                      {"To the white lantern!", "House"},
                                                      {"To the green lantern!", "Tall"},
                                                      {"To the violet lantern!", "Gem"}};
    ASSERT_TRUE(lanterns.contains(call)) << call;
    const auto emblem = Assets::Load<Ui::Sprite>("Gui/Lanterns/" + lanterns.at(call));
    // The pin in the world and the score at the edge must show the same sprite as the call.
    for (const char* place : {"Pin/Ring/Emblem", "PointScore/Ring/Emblem"})
        EXPECT_TRUE(player.Find<Ui::Image>(place).Sprite == emblem) << place;
}

TEST(MatchShown, AKnockDownSwapsTheBodiesWithBarVignetteAndShake) {
    StagedMatch match("Arena", Lynx);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    // The body he stands in, taken before the fall. Once he is down, match.Hero() gives the lying
    // body, so the two can be compared.
    const SceneObject& body = match.Hero().Object();
    const auto& vignette = player.Find<Renderer>("Vignette");
    const Renderer& weapon = *match.Hero().RuntimeInfo()->OtherRenderers().at(0);
    EXPECT_FALSE(vignette.IsEnabled());

    match.KnockDown(Me, 1.5f);
    player.WaitUntil([&] { return match.Hero().RuntimeInfo()->IsRagdoll; }, "the fall", 1);
    // The largest sideways distance between the camera rig and the body within twenty frames. A
    // single frame could fall on the moment when the shake passes through zero.
    float shake = 0;
    for (int frame = 0; frame < 20; frame++) {
        player.Frames();
        const glm::vec3 off = player.Find("Camera rig").Position() - match.Hero().Object().Position();
        shake = std::max(shake, std::abs(off.x));
    }
    EXPECT_GT(shake, 0.03f);
    // Exactly one body may be active, the lying one.
    EXPECT_TRUE(match.Hero().Object().IsActive() && !body.IsActive());
    EXPECT_TRUE(vignette.IsEnabled() && player.Sees("World/Timer"));
    EXPECT_EQ(MainStage().Globals.GetFloat("AimConeEnabled"), 0) << "he can't aim";
    EXPECT_TRUE(weapon.IsRunning()) << "he keeps it";
    player.Picture("match_knocked_down");

    player.WaitUntil([&] { return !match.Hero().RuntimeInfo()->IsRagdoll; }, "standing up", 5);
    // Gives the change back to the standing body and the fading of the vignette a second to
    // finish.
    player.Wait(1);
    EXPECT_TRUE(body.IsActive() && !vignette.IsEnabled() && weapon.IsRunning());
}

TEST(MatchShown, WhoComesBackFromDeathStandsAtHisSpawnPointAtOnce) {
    StagedMatch match("Arena", Kestrel);
    match.WaitForSpawn();
    // A hero id of 0 means that this player has nobody in play yet, and the kill below needs a
    // killer.
    match.Player.WaitUntil([&] { return match.HeroOf(Enemy) != 0; }, "an enemy", 10);
    const Entity point = match.Entities().Each<With<SpawnPointData>>().ToList().front();
    // The last column of the matrix holds the position. Only x and z are used, as heights don't
    // matter here.
    const glm::vec4 pose = match.Entities().Get<LocalToWorld>(point).Value[3];
    const glm::vec2 place(pose.x, pose.z);
    // Three metres from the point towards the middle: a point at (30, 0) gives (27, 0). A body
    // that was moved smoothly instead of being set there would be caught on its way.
    match.Put(Me, place - 3.0f * glm::normalize(place)); // so near that he could slide there
    match.Player.Frames(5);
    match.Kill(Me, Enemy);
    auto isDown = [&] { return match.Hero().RuntimeInfo()->IsRagdoll; };
    match.Player.WaitUntil(isDown, "the fall", 2);
    // Chooses the place of his return for him. It has to happen while he is out, because the data
    // of a respawn exists only then.
    for (auto [player, respawn] : match.Entities().Each<RespawnData>())
        respawn.SpawnPointEntity = point;
    int framesOfOne = 0;
    // Called once for each frame of the waiting, so it also counts the frames in which the last
    // number is shown.
    auto isBack = [&] {
        if (isDown()) framesOfOne += match.Player.Text("Waiting/Count") == "1";
        return !isDown();
    };
    match.Player.WaitUntil(isBack, "his return", 10);
    // More than 45 frames are over three quarters of a second, so the 1 isn't skipped.
    EXPECT_GT(framesOfOne, 45) << "until the sweep comes";
    const glm::vec3 body = match.Hero().RuntimeInfo()->MainBone->Position();
    // Measured right after his return, without another frame in which he could slide to the point.
    EXPECT_LT(glm::distance(glm::vec2(body.x, body.z), place), 0.5f);
    match.Player.Frames(3);
    EXPECT_EQ(match.Player.Text("Waiting/Count"), "Go!");
}

TEST(MatchShown, WhoDiesFliesOffTheBlowLandsOnHisBackAndIsGone) {
    StagedMatch match("Arena", Kestrel);
    match.WaitForSpawn();
    match.CalmBots();
    // He looks towards positive x, so the killer at -8 is before him and the one at -18 is behind
    // him.
    for (glm::vec2 killer : {glm::vec2(-8, -4), glm::vec2(-18, -4)}) { // whom he sees, and whom he doesn't
        match.Hold(Me, {-13, -3});
        match.Hold(Enemy, killer);
        match.Player.Frames(5);
        match.Face({0, -3});
        match.Player.Wait(0.7);
        match.Kill(Me, Enemy);
        // A held hero is kept at his place, so he must be let go or the body couldn't fly.
        match.LetGo(Me);
        match.Player.WaitUntil([&] { return match.Hero().RuntimeInfo()->IsRagdoll; }, "the fall", 1);
        // Taken anew for each death and only after the fall has begun, since it has to be the
        // lying body.
        const CharacterRuntimeInfo& body = *match.Hero().RuntimeInfo();
        const glm::vec3 start = body.MainBone->Position();
        float highest = start.y;
        for (int i = 0; i < 60; i++) {
            match.Player.Frames();
            highest = std::max(highest, body.MainBone->Position().y);
        }
        EXPECT_GT(highest, start.y + 0.4f);
        const glm::vec3 end = body.MainBone->Position();
        EXPECT_LT(end.y, start.y - 0.3f);
        // The product is positive when both signs agree. With the killer at -8 the hero starts 5
        // metres to his left, so the body has to move to the left as well.
        EXPECT_GT((end.x - start.x) * (start.x - killer.x), 0) << "away from the killer";
        // The front of his hips points almost straight up, which is how one lies on his back.
        EXPECT_GT((body.MainBone->Rotation() * Math::Forward).y, 0.9f) << "face up";
        const Renderer& skin = *body.MainRenderers().at(0);
        EXPECT_TRUE(skin.IsEnabled());
        EXPECT_TRUE(MainStage().Globals.Has("LocalCharacterPos")) << "walls open for him";
        // By now the body has faded, and the position by which walls open belongs to somebody who
        // still fights.
        match.Player.Wait(2.5);
        const glm::vec3 followed = MainStage().Globals.GetVector("LocalCharacterPos");
        EXPECT_GT(glm::distance(followed, end), 4) << "and then for those who fight on";
        EXPECT_FALSE(skin.IsEnabled());
        // The next round needs him standing again.
        match.Player.WaitUntil([&] { return !match.Hero().RuntimeInfo()->IsRagdoll; }, "his return", 10);
    }
}

TEST(MatchShown, WhoDiesLiesOnTheFloorWhereverTheBlowTakesHim) {
    // Where he stands and who kills him, the extra push for the body, and how far he is lifted
    // first, in metres.
    struct Case {
        std::string Name;
        glm::vec2 Place, Killer;
        glm::vec3 Blow;
        float Lift = 0;
    };
    StagedMatch match("Arena", Kestrel);
    match.WaitForSpawn();
    match.CalmBots();
    const auto& level = *match.Hero().Object().Scene()->Top.FindInTree<LevelDressing>();
    for (const Case& fall : {Case{"up a slope", {-10.8f, 1}, {-14, 1}, {7, 4, 0}},
                             Case{"down a slope", {-7, -2}, {-3, -2}, {-5, 4, 0}},
                             Case{"against a wall", {-14.7f, 1}, {-11, 1}, {-3, 1, 0}},
                             Case{"on a wall", {-15.9f, 1}, {-11, 1}, {0, 0, 0}, 2},
                             Case{"off an edge", {-10, 13}, {-10, 16}, {0, 2, -2}, 3},
                             Case{"between a ramp and the fence", {-17, 19.4f}, {-17, 13}, {0, 0, 3}, 3}}) {
        // Lifted before he is put to his place, so that he comes to stand on the wall or the edge
        // and not inside it.
        match.Lift(Me, fall.Lift);
        match.Hold(Me, fall.Place);
        match.Hold(Enemy, fall.Killer);
        match.Player.Wait(0.7);
        match.Kill(Me, Enemy);
        match.LetGo(Me);
        match.Player.WaitUntil([&] { return match.Hero().RuntimeInfo()->IsRagdoll; }, "the fall", 1);
        // Pushed only once the lying body exists. The push differs with each case and drives the
        // body against the very thing that the case is about.
        match.Blow(Me, fall.Blow);
        const CharacterRuntimeInfo& body = *match.Hero().RuntimeInfo();
        int inWalls = 0;
        glm::vec3 before = body.MainBone->Position();
        for (int frame = 0; frame < 60; frame++) {
            match.Player.Frames();
            const glm::vec3 middle = body.MainBone->Position();
            // The exchange stores the new position and returns the last one, so this is the way
            // within one frame. A jump of 0.7 metres would mean that the body was moved and not
            // thrown.
            EXPECT_LT(glm::distance(std::exchange(before, middle), middle), 0.7f)
                << fall.Name << ' ' << frame;
            // A line of one centimetre is as good as a point: something stands on it only if the
            // middle of the body is inside a wall. Each such frame adds one.
            inWalls += level.StandsBetween(middle, middle + 0.01f * Math::Forward);
        }
        EXPECT_EQ(inWalls, 0) << fall.Name;
        for (SkeletonSlot slot : {SkeletonSlot::Pelvis, SkeletonSlot::Chest, SkeletonSlot::Head,
                                  SkeletonSlot::ThighLeft, SkeletonSlot::ThighRight}) {
            const glm::vec3 place = body.TryGetTransform(slot)->Position();
            // The search starts a metre above the bone, so a floor that the bone has sunk into is
            // still found. Where there is none, -100 makes the height so large that the check
            // fails.
            const float height = place.y - level.FloorBelow(place + Math::Up).value_or(-100);
            EXPECT_TRUE(height > 0.1f && height < 0.5f)
                << fall.Name << ": bone " << int(slot) << " is " << height << " m above the floor";
            EXPECT_FALSE(level.StandsBetween(place, place + 0.01f * Math::Forward)) << fall.Name;
        }
        // Goes on from the chest through the head by 0.35 metres, to the top of the skull. The
        // bone of the head alone could be free while the skull is in the wall.
        const glm::vec3 head = body.TryGetTransform(SkeletonSlot::Head)->Position(),
                        neck = head - body.TryGetTransform(SkeletonSlot::Chest)->Position(),
                        crown = head + 0.35f * glm::normalize(neck);
        EXPECT_FALSE(level.StandsBetween(crown, crown + 0.01f * Math::Forward)) << fall.Name;
        // The cases share one match, so the next has to wait until he is back.
        match.Player.WaitUntil([&] { return !match.Hero().RuntimeInfo()->IsRagdoll; }, "his return", 10);
    }
}

TEST(MatchShown, ARolledUpHeroKeepsTheColoursOfHisSkin) {
    StartData data = MatchOnScreen::Record("Arena", Pangolin);
    // Set in the record before the match is made, as the skin is chosen at the start.
    data.Players[0].Heroes[0].SkinId = Id("CosmeticsItem.PangolinSkinFestive");
    MatchOnScreen match(data);
    match.WaitForSpawn();
    match.Player.Hit(KeyCode::Q);
    match.Player.WaitUntil([&] { return match.Player.TryFind("Ball/Shell"); }, "the ball", 3);
    // This skin has a model of its own for the shell, so the name of the model tells whether the
    // ball took notice of it.
    EXPECT_EQ(match.Player.Find<MeshRenderer>("Ball/Shell").Model->Name(), "AltShell");
}

TEST(MatchShown, ARolledUpHeroIsSeenThroughABankAndHasHisBarBelowHim) {
    StagedMatch match("FlashPoint", Pangolin);
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, {-2, -6.5f});
    match.Player.Frames(5);
    // He faces the bank, so that it lies between the ball and the camera's surroundings as the
    // test needs it.
    match.Face({-2, -20});
    match.Player.Wait(1);
    match.UseAbility(Me, 1);
    match.Player.Wait(1);
    auto& ball = match.Player.Find<MeshRenderer>("Ball/Shell");
    // Cuts the position on the screen down to a whole pixel, which can be looked up in a picture.
    auto pixelOf = [](const glm::vec3& place) {
        return glm::ivec2(glm::vec2(Camera::Main()->WorldToScreenPoint(place)));
    };
    // Heights on the screen grow upwards, so the top of the bar has to be less than the middle of
    // the ball.
    EXPECT_LT(match.Player.BoxOf("BallBar/Near/Body/Bar").Max.y, pixelOf(ball.Object().Position()).y);
    const glm::vec3 closeToIt(-2, 0.6f, -6.2f);
    // The shell itself is moved, to a spot where the bank covers it.
    ball.Object().SetPosition(closeToIt);
    const glm::ivec2 pixel = pixelOf(closeToIt);
    const glm::vec3 seen = match.Player.Picture("ball_behind_bank").At(pixel.x, pixel.y).Rgb();
    // The second picture is taken without the ball. If the colour of the pixel changes clearly,
    // the ball was seen there through the bank.
    ball.SetEnabled(false);
    EXPECT_GT(glm::distance(seen, match.Player.Picture().At(pixel.x, pixel.y).Rgb()), 0.15f);
}

TEST(MatchShown, ARolledUpEnemyHasTheColourOfHisSide) {
    // The last argument is the hero of the enemy, so here it is the other side that rolls up.
    StagedMatch match("Arena", Lynx, ConnectType::Local, MatchModifierType::None, Pangolin);
    match.WaitForSpawn();
    match.CalmBots();
    match.UseAbility(Enemy, 1);
    match.Player.WaitUntil([&] { return match.Player.TryFind("Ball/Shell"); }, "the ball", 3);
    EXPECT_EQ(match.Player.Find<MeshRenderer>("Ball/Shell").Materials.at(0)->Name(), "Enemy");
}

TEST(MatchShown, FlickersRingRefillsInEightSeconds) {
    StagedMatch match("Arena", Lynx);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    player.Hit(KeyCode::Q);
    // Half of the eight seconds, so half of the ring. With the 4.5 seconds below it makes 8.5, and
    // the second charge must be back.
    player.Wait(4);
    EXPECT_NEAR(player.Find<Ui::Image>("First/Stacks/Ring").FillAmount, 0.5f, 0.06f);
    player.Wait(4.5);
    EXPECT_EQ(player.Text("First/Stacks"), "2");
}

TEST(MatchShown, ThePointIsTakenAndItsScorePopsFromEightySixOn) {
    StagedMatch match("Arena", Shrike);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    // Right after the spawn the ultimate has no charge, so the key can only bring the notice that
    // says so.
    player.Hit(KeyCode::Space);
    EXPECT_TRUE(player.Find<StateComponent>("Ultimate/Notice").IsIn("NotReadyNotificationCharging"));
    // Held at the middle before the point opens, so that the capture starts with it.
    match.Hold(Me, {-1, 0});
    player.WaitForText("The point is open");
    // The announcement may come at most 0.6 seconds after the opening.
    EXPECT_LT(match.The<CapturePointData>().TimeSinceActivation, 0.6f) << "as soon as it is";
    player.Wait(2);
    EXPECT_TRUE(player.Sees("Hud/Capture"));
    player.Picture("point_capturing");

    const auto& score = player.Find<StateComponent>("PointScore");
    player.WaitUntil([&] { return score.IsIn("SwitchAllyFirst"); }, "the capture");
    player.Wait(0.3);
    player.Picture("point_captured");
    const BaseEntityView& point =
        *match.Facade().CurrentTarget.GetTarget(match.Facade().Helper.CapturePointNetworkId);
    // Reads the colour at each call, because it changes with the owner of the point.
    auto rim = [&] {
        return point.Object().FindChild("Area")->Find<Renderer>()->Overrides.GetVector("_Color2");
    };
    EXPECT_GT(rim().b, 1.5f * rim().r) << "blue is his team";
    EXPECT_EQ(match.Sounds.count("AllyCaptureSuccess"), 1);
    player.WaitForText("Now hold it");

    // Set just below the border, so that the normal counting passes 85, which must not pop, and
    // then 86, which must.
    match.The<CapturePointScoreData>().Team1Score = 84;
    player.WaitUntil([&] { return player.Text("PointScore/Ally/Score") == "85"; }, "85", 3);
    EXPECT_FALSE(score.IsIn("PopAlly"));
    player.WaitUntil([&] { return player.Text("PointScore/Ally/Score") == "86"; }, "86", 3);
    EXPECT_TRUE(score.IsIn("PopAlly"));

    // An enemy on the point keeps the score from being completed. From 98 the count soon reaches
    // its last step and stops there, and that is the overtime.
    match.Hold(Enemy, {-2, 2});
    match.The<CapturePointScoreData>().Team1Score = 98;
    player.WaitUntil([&] { return player.TryFind("PointScore/Overtime"); }, "the overtime", 5);
    player.Wait(0.4);
    player.Picture("point_overtime");
    EXPECT_EQ(player.Text("PointScore/Overtime/What"), "Keep them off the point to win it!");
    EXPECT_EQ(match.Sounds.count("Overtime"), 1);
    // Longer than an ordinary hint stays, as this one has to remain while the enemy stands there.
    player.Wait(4);
    EXPECT_TRUE(player.SeesText("Keep them off")) << "for as long as it is true";

    // The owner is changed in the data alone. The view has to notice that by itself and recolour
    // the rim.
    match.The<CapturePointData>().OwnerTeam = Team::Team2;
    player.WaitUntil([&] { return rim().r > 1.5f * rim().b; }, "the enemies' colour", 2);
}

void GatherTenGems(StagedMatch& match, int player) {
    // Leads the player round the middle, where the gems come out, until the timer appears. The
    // work is done inside the condition, which is asked once a frame; the lambda keeps its own
    // angle and is mutable for that reason.
    match.Player.WaitUntil(
        [&, angle = 0.f]() mutable {
            // Each call moves him about 8 centimetres along a circle of two metres' radius, and
            // adds a tenth of a second to the time since the last gem, so the gems come several
            // times faster than usual.
            angle += 0.04f;
            match.Hold(player, glm::vec2(std::cos(angle), std::sin(angle)) * 2.f);
            match.The<GemGrabModeDynamicData>().TimeFromLastSpawn += 0.1f;
            return match.Player.TryFind("GemScore/Timer");
        },
        "the timer");
}

TEST(MatchShown, TenGemsStartTheTimerAndADeathSpillsThem) {
    StagedMatch match("GemGrab", Lynx);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    player.WaitForText("Collect ten gems");
    match.Hold(Me, {0, -4});
    player.Frames(5);
    // He turns his back to the middle, so the gems can only be shown by a mark at the edge of the
    // picture.
    match.Face({0, -14});
    player.Wait(0.7);
    EXPECT_TRUE(player.Sees("Edges/Gem")) << "they come out right behind him, below the picture";
    GatherTenGems(match, Me);
    player.WaitForText("Keep them");
    player.Picture("gems_timer");
    EXPECT_TRUE(player.Sees("World/Gems"));
    // Let go first, since a killed hero who is still held couldn't fall where he was hit.
    match.LetGo(Me);
    match.Kill(Me, Enemy);
    player.Wait(0.5);
    player.Picture("gems_spilt");
    EXPECT_FALSE(player.TryFind("GemScore/Timer"));
    // Hints that speak of the ten gems must go together with the timer, as they are no longer
    // true.
    EXPECT_FALSE(player.SeesText("Keep them") || player.SeesText("Ten gems!"));
}

TEST(MatchShown, WhoComesBackAsAnotherHeroHasNoGemsAndDisturbsNoTimer) {
    StagedMatch match("GemGrab");
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.CalmBots();
    GatherTenGems(match, Me);
    // Dies, picks another hero in the tray and comes back. The id at the end must differ, or the
    // checks would be made on the old hero.
    auto comeBackAs = [&](const std::string& hero) {
        match.LetGo(Me);
        match.Kill(Me, Enemy);
        player.WaitForText("Back in the fight");
        // Gives the tray time to come in before it is clicked.
        player.Wait(0.5);
        const int before = match.HeroOf(Me);
        player.Click("Tray/" + hero);
        match.WaitForSpawn();
        player.Wait(0.5);
        EXPECT_NE(match.HeroOf(Me), before);
    };
    comeBackAs("Hero[1]");
    EXPECT_FALSE(player.Sees("World/Gems"));
    EXPECT_FALSE(player.TryFind("GemScore/Timer"));
    EXPECT_EQ(player.Text("GemScore"), "0 0");

    // This time a friend carries the gems, so the death of the local player has no right to touch
    // the timer.
    GatherTenGems(match, Ally);
    // A reference to the live data, while the line below keeps a copy of the time at this moment.
    const auto& mode = match.The<GemGrabModeDynamicData>();
    const float left = mode.ElapsedTimeToWin;
    const double start = MainLoop().Clock.Time;
    comeBackAs("Hero[2]");
    // The value counts down, whatever its name says. If it was 15 and the change of heroes took 10
    // seconds, it must be 5 now, within a tenth.
    EXPECT_NEAR(mode.ElapsedTimeToWin, left - (MainLoop().Clock.Time - start), 0.1);
    EXPECT_EQ(player.Text("GemScore/Ally"), fmt::format("{0}", mode.Team1Score));
    player.Picture("gems_another");
}

struct InEachMode : testing::TestWithParam<const char*> {};

TEST_P(InEachMode, ADecidedMatchAsksNobodyToWaitOrAttack) {
    const std::string record = GetParam();
    StagedMatch match(record);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    // Gives this mode its timer, so that the hints and marks that come with it are there to be
    // cleared away.
    if (record == "GemGrab") GatherTenGems(match, Ally);
    // The marks, the hints and the table must be seen before the decision, or their absence after
    // it would mean nothing.
    EXPECT_TRUE(player.TryFind("Edges"));
    match.Kill(Me, Enemy);
    player.WaitForText("Back in the fight");
    EXPECT_TRUE(player.SeesText("Choose your hero"));
    player.Picture("undecided_" + record);
    // The table is left open on purpose, as the decision has to close it.
    player.Hit(KeyCode::Tab);
    EXPECT_TRUE(player.TryFind("Hud/Info"));
    match.Decide();
    player.Wait(0.5);
    EXPECT_FALSE(player.TryFind("Hud/Info")) << "it would lie below the headline";
    EXPECT_FALSE(player.SeesText("Back in the fight") || player.SeesText("Choose your hero"));
    EXPECT_FALSE(player.TryFind("Edges"));
    player.Picture("decided_" + record);
}

// The records are plain words, so they can name the cases as they are.
INSTANTIATE_TEST_SUITE_P(MatchShown, InEachMode, testing::Values("Arena", "FlashPoint", "GemGrab"),
                         [](const auto& info) { return std::string(info.param); });

TEST(MatchShown, WhoVanishesWhileHeIsAimedAtComesBackWithoutAnOutline) {
    StagedMatch match("Arena", Kestrel, ConnectType::Local, MatchModifierType::None, Wisp);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.CalmBots();
    const BaseEntityView& enemy = *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy));
    const Renderer& body = *enemy.RuntimeInfo()->MainRenderers().at(0);
    // A copy, not a reference: the list of the renderer changes with the outline, and the last
    // check needs what it was at the beginning.
    const Renderer::MaterialList own = body.Materials;
    match.Hold(Enemy, {3, 0});
    match.LookAtTheMiddle();
    player.WaitUntil([&] { return body.Materials.size() > own.size(); }, "the outline", 5);
    match.UseAbility(Enemy, 1);
    player.WaitUntil([&] { return !body.IsEnabled(); }, "the veil", 2);
    // Brought out of the line of sight while he is veiled, so that nobody aims at him when he
    // appears again.
    match.Hold(Enemy, {26, -4});
    player.Wait(1);
    // The second use of the ability ends the veil.
    match.UseAbility(Enemy, 1);
    player.WaitUntil([&] { return body.IsEnabled(); }, "the end of the veil", 5);
    player.Wait(1);
    // Compares the whole list, so a material too many, one too few or another order is found.
    EXPECT_EQ(body.Materials, own);
}

TEST(MatchShown, NoDustGivesAwayWhoComesDownVeiled) {
    StagedMatch match("Arena", Kestrel, ConnectType::Local, MatchModifierType::None, Wisp);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Enemy, {3, 0});
    player.Wait(1);
    // Drops the enemy from four metres and watches the ground for a second and a half. It stops at
    // the first effect that plays, as dust is short.
    auto raisesDust = [&] {
        match.Lift(Enemy, 4);
        for (int frame = 0; frame < 90; frame++) {
            player.Frames();
            for (ParticleSystem* dust : match.Facade().Ground->Object().FindAllInTree<ParticleSystem>())
                if (dust->IsPlaying()) return true;
        }
        return false;
    };
    // First without the veil. That shows that this fall does raise dust, without which the second
    // check would always hold.
    EXPECT_TRUE(raisesDust());
    player.Wait(1);
    match.UseAbility(Enemy, 1);
    player.Wait(1);
    EXPECT_FALSE(raisesDust());
}

TEST(MatchShown, WhoIsGoneLeavesNoRibbonWhereverHisBodyIsThrown) {
    StagedMatch match("Arena", Kestrel);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Enemy, {3, 0});
    player.Wait(0.5);
    // Let go so that the blows can move the body.
    match.LetGo(Enemy);
    // Throws the body quickly and looks for a trail that is being drawn, in each loaded scene,
    // since it needn't hang below the body.
    auto leavesRibbon = [&] {
        match.Blow(Enemy, {0, 4, 14});
        for (int frame = 0; frame < 20; frame++) {
            player.Frames();
            for (const Scene* scene : Scenes::Loaded())
                for (const TrailRenderer* trail : scene->Top.FindAllInTree<TrailRenderer>())
                    if (trail->Object().Name == "Ribbon" && trail->IsEmitting) return true;
        }
        return false;
    };
    match.Kill(Enemy, Me);
    player.Wait(0.3);
    // Shortly after the death the flying body still draws its ribbon. Once it has faded the same
    // blow may draw none.
    EXPECT_TRUE(leavesRibbon());
    player.Wait(1.2);
    EXPECT_FALSE(leavesRibbon());
}

const SceneObject& MuzzleOf(const BaseEntityView& hero) {
    // The weapon hangs in the slot of the right hand, and its settings name the point where the
    // shots begin. The hero must hold one, as neither lookup is checked.
    SceneObject& hand = *hero.RuntimeInfo()->TryGetTransform(SkeletonSlot::ItemRight);
    return *hand.FindInTree<WeaponViewSettings>()->BulletStartPoint;
}

TEST(MatchShown, HisBarrelFollowsATargetAndIsLoweredToHisRightAfterIt) {
    StagedMatch match("Arena", Kestrel);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.CalmBots();
    const SceneObject& muzzle = MuzzleOf(match.Hero());
    auto isOff = [&](glm::vec3 way) {
        return Math::Angle(muzzle.Rotation() * Math::Forward, way);
    }; // degrees
    const BaseEntityView& enemy = *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy));
    match.Hold(Me, {-12, -4});
    match.Hold(Enemy, {-6, -4.7f});
    player.Frames(5);
    match.Face({0, -4});
    player.Wait(1);
    // The angle between the barrel and the line from the muzzle to the target.
    EXPECT_LT(isOff(enemy.TargetPosition() - muzzle.Position()), 20); // shots lift it
    for (int i = 0; i < 30; i++) {                                    // he turns away, to the left
        // Turns by three degrees a frame, from 90 down to 3, so the target leaves his sight
        // gradually as with a real mouse.
        match.Facade().InputProvider.ResetRotation(90 - 3.f * static_cast<float>(i));
        player.Frames();
    }
    player.Wait(2);
    // In his own frame the direction is mostly to the right and a little ahead, about 59 degrees
    // from straight on. The barrel may be 30 degrees off.
    EXPECT_LT(isOff(match.Hero().Object().Rotation() * glm::vec3(1, 0, 0.6f)), 30);
}

TEST(MatchShown, HisBarrelTurnsToATargetAndBackInLineForEachShotWithinSomeFrames) {
    StagedMatch match("Arena", Wisp);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.CalmBots();
    const SceneObject& muzzle = MuzzleOf(match.Hero());
    match.Hold(Me, {-12, -4});
    player.Frames(5);
    match.Face({0, -4});
    // The barrel first comes to rest without a target. The enemy appears only then, so the whole
    // turn towards him falls into the frames that are measured.
    player.Wait(2);
    match.Hold(Enemy, {-6, -4.7f});
    float most = 0;
    for (int frame = 0; frame < 60; frame++) {
        const glm::vec3 before = muzzle.Rotation() * Math::Forward;
        player.Frames();
        // Keeps the largest turn within a single frame. Over 25 degrees it would be a jump; under
        // 5 in all frames, he wouldn't have aimed at anybody.
        most = std::max(most, Math::Angle(before, muzzle.Rotation() * Math::Forward));
    }
    EXPECT_GT(most, 5) << "he has shot at nobody";
    EXPECT_LT(most, 25); // degrees
}

// Sets up a scene in which nothing happens by itself, so that each effect on the enemy comes from
// a blow of the test.
void StandBehindTheEnemy(StagedMatch& match) {
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, {-2, -4});
    match.Hold(Enemy, {-8, -4}); // with his back to him
    match.Player.Frames(5);
    match.Face({-8, 0}); // so nobody shoots
    match.Player.Wait(1);
}

TEST(MatchShown, ABlowThrowsAHeroOverFromWhereItCame) {
    StagedMatch match("Arena", Kestrel);
    Tests::Player& player = match.Player;
    StandBehindTheEnemy(match);
    const BaseEntityView& enemy = *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy));
    // Points from the local hero to the enemy, so a positive tilt is one away from him.
    const glm::vec3 way = glm::normalize(enemy.Object().Position() - match.Hero().Object().Position());
    // The share of the chest's upward axis along that way: 0 when he stands upright, 0.25 when he
    // leans over by about 14 degrees.
    auto tilt = [&] {
        return glm::dot(way,
                        enemy.RuntimeInfo()->TryGetTransform(SkeletonSlot::Chest)->Rotation() * Math::Up);
    };
    // Adds the furthest lean to either side since the blow. One of them is near zero, so the sum
    // keeps the sign of the real throw: 0.4 and -0.1 give 0.3.
    auto thrownBy = [&](int dealer) {
        const float before = tilt();
        float least = 0, most = 0;
        match.Hurt(match.HeroOf(Enemy), dealer, 350);
        for (int i = 0; i < 20; i++) {
            player.Frames();
            least = std::min(least, tilt() - before);
            most = std::max(most, tilt() - before);
        }
        // Lets him stand up straight before the next blow is measured.
        player.Wait(1);
        return most + least;
    };
    // A blow from behind throws him forwards, away from the hero. One without a dealer throws him
    // the other way.
    EXPECT_GT(thrownBy(Me), 0.25f);
    // Less: who bends towards the eye would be a lump.
    EXPECT_LT(thrownBy(Nobody), -0.2f) << "as by a laser before him";
}

/// Of this name, while its particles are seen.
const SceneObject* EffectThatPlays(std::string_view name) {
    // Goes through all loaded scenes and gives the first that fits, or null. That lets it serve as
    // a condition to wait for; a caller who uses the object needs to have waited for it.
    for (const Scene* scene : Scenes::Loaded())
        for (const ParticleSystem* effect : scene->Top.FindAllInTree<ParticleSystem>())
            if (effect->Object().Name == name && effect->IsPlaying()) return &effect->Object();
    return nullptr;
}

/// Anything that is made of the model.
const MeshRenderer* Seen(std::string_view model) {
    // The pointer to the model is tested first, as a renderer may have none.
    for (const Scene* scene : Scenes::Loaded())
        for (const MeshRenderer* part : scene->Top.FindAllInTree<MeshRenderer>())
            if (part->Model && part->Model->Path == model) return part;
    return nullptr;
}

/// What is seen of it, when all has come to rest.
const SceneObject& PutDown(StagedMatch& match, std::string_view model, glm::vec2 from, glm::vec2 towards) {
    // Brings the hero to his place, turns him and uses his second ability. The reference is that
    // of a thing in the scene, so it is good only as long as the match keeps it.
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, from);
    match.Player.Frames(5);
    match.Face(towards);
    match.Player.Wait(0.5);
    match.UseAbility(Me, 2);
    match.Player.WaitUntil([&] { return Seen(model); }, model, 2);
    match.Player.Wait(2);
    // Looked up again after the wait, because what lies there needn't be the object that was first
    // seen in flight.
    return Seen(model)->Object();
}

TEST(MatchShown, ARampartAcrossASlopeStandsOnItWithBothEnds) {
    StagedMatch match("Arena", Bulwark);
    const SceneObject& wall = PutDown(match, "Models/Consumables/Wall", {8, -2}, {8, 10});
    const auto& level = *wall.Scene()->Top.FindInTree<LevelDressing>();
    std::vector<float> floors;
    // The ends lie 1.9 metres to either side of the middle. They are taken through the matrix of
    // the wall, so its lean is part of the result.
    for (float end : {-1.9f, 1.9f}) {
        const glm::vec3 foot = wall.WorldMatrix() * glm::vec4(end, 0, 0, 1);
        floors.push_back(level.FloorBelow(foot + Math::Up).value());
        EXPECT_NEAR(foot.y, floors.back(), 0.1f);
    }
    // Makes sure that the place is as steep as the test needs. On level ground the checks above
    // would be met by a wall that ignores slopes.
    EXPECT_GT(std::abs(floors[1] - floors[0]), 0.8f) << "it is a slope";
}

TEST(MatchShown, ARampartAcrossALedgeStandsUpright) {
    // Beside stairs, and where a slope goes on below a higher floor.
    for (const glm::vec2& from : {glm::vec2(-19.2f, 7.8f), {-7.4f, 7.5f}}) {
        StagedMatch match("GemGrab", Bulwark);
        // The hero looks along positive x, so the rampart stands across that way, with one end on
        // either side of the ledge.
        const SceneObject& wall = PutDown(match, "Models/Consumables/Wall", from, {10, from.y});
        const auto& level = *wall.Scene()->Top.FindInTree<LevelDressing>();
        EXPECT_NEAR(wall.Position().y, level.FloorBelow(wall.Position() + 0.3f * Math::Up).value(), 0.05f);
        // An upward axis with this height is at most about 2.6 degrees from upright.
        EXPECT_GT((wall.Rotation() * Math::Up).y, 0.999f) << from.x;
        // Starts three metres above the foot of the wall, so the higher floor is found too, even
        // if it lies above the middle.
        const auto floorAt = [&](float end) {
            return level.FloorBelow(glm::vec3(wall.WorldMatrix() * glm::vec4(end, 3, 0, 1))).value();
        };
        EXPECT_GT(std::abs(floorAt(1.9f) - floorAt(-1.9f)), 0.6f) << "it is a ledge";
    }
}

TEST(MatchShown, AMineThatFliesOverTheOuterWallFallsDownInsteadOfHangingThere) {
    StagedMatch match("MovingPoint", Lynx);
    // Thrown towards the outer wall from close by, so that it flies over.
    const SceneObject& mine = PutDown(match, "Models/Consumables/Limpet", {4, -13}, {4, -30});
    const auto& level = *mine.Scene()->Top.FindInTree<LevelDressing>();
    // The floor is searched from a metre above the mine. One that hangs in the air would be far
    // higher than what is found.
    EXPECT_NEAR(mine.Position().y, level.FloorBelow(mine.Position() + Math::Up).value(), 0.3f);
}

TEST(MatchShown, AnUltimateThatBurstsOnABodyIsNeverOutOfSightAndMarksTheFloorBelowIt) {
    StagedMatch match("Arena", Corona);
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, {-5, 0});
    match.Hold(Enemy, {4, 0});
    match.Player.Frames(5);
    match.Face({4, 0});
    match.Player.Wait(0.5);
    match.UseAbility(Me, 3);
    match.Player.WaitUntil([] { return Seen("Models/Consumables/Firework"); }, "the sun", 2);
    // In each frame until the mark appears either the flying sun or its burst has to be seen. The
    // limit of 300 frames ends the loop if the mark never comes.
    for (int i = 0; i < 300 && !EffectThatPlays("Stamp"); i++) {
        match.Player.Frames();
        EXPECT_TRUE(Seen("Models/Consumables/Firework") || EffectThatPlays("Sun"))
            << "after " << i << " frames";
    }
    match.Player.Frames(2);
    const glm::vec3 enemy = match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy))->Object().Position();
    // Had the loop ended at its limit there would be no effect to ask, so this line depends on the
    // mark being there.
    const glm::vec3 mark = EffectThatPlays("Stamp")->Position();
    // Compared on the ground only; the height has a check of its own below.
    EXPECT_LT(glm::distance(glm::vec2(mark.x, mark.z), glm::vec2(enemy.x, enemy.z)), 2);
    EXPECT_NEAR(mark.y, enemy.y - 1, 0.15f) << "his middle is a metre above his feet";
}

TEST(MatchShown, OnlyAHeavyBlowLooksLikeOne) {
    StagedMatch match("Arena", Bulwark);
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, {-3, 0});
    match.Hold(Enemy, {3, 0});
    match.Player.Wait(0.5);
    // The light blow comes first, so an effect that is seen later can only be from the heavy one.
    match.Hurt(match.HeroOf(Enemy), Me, 20);
    match.Player.Wait(0.15);
    EXPECT_FALSE(EffectThatPlays("HeavyHit"));
    match.Hurt(match.HeroOf(Enemy), Me, 300);
    match.Player.WaitUntil([] { return EffectThatPlays("HeavyHit"); }, "the effect of a heavy blow", 1);
}

TEST(MatchShown, WhatOthersDoToEachOtherIsShownLessButNotAKnockOut) {
    StagedMatch match("Arena", Bulwark);
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, {-3, 0});
    match.Hold(Ally, {-3, 4});
    match.Hold(Enemy, {3, 0});
    match.Player.Wait(0.5);
    // Waits for the effect and then reads how strongly its sparks are shown, 1 being the full
    // strength.
    auto shareShown = [&](const char* effect) {
        match.Player.WaitUntil([&] { return EffectThatPlays(effect); }, effect, 1);
        return EffectThatPlays(effect)->FindChild("Sparks")->Find<ParticleSystem>()->Prominence;
    };
    match.Hurt(match.HeroOf(Enemy), Me, 300);
    EXPECT_EQ(shareShown("HeavyHit"), 1);
    // The first effect has to be over, or the next search would find it again instead of the new
    // one.
    match.Player.WaitUntil([] { return !EffectThatPlays("HeavyHit"); }, "its end", 3);
    match.Kill(Enemy, Ally); // the only blow between others that a player is told of
    // The blow of a friend is shown with less than 0.8 of its strength, while the effect of the
    // knock-out keeps its full strength whoever dealt it.
    EXPECT_LT(shareShown("HeavyHit"), 0.8f);
    EXPECT_EQ(shareShown("FinalHit"), 1);
}

TEST(MatchShown, HowOthersHitEachOtherIsSeen) {
    StagedMatch match("Arena", Bulwark); // who hits nobody from afar
    match.WaitForSpawn();
    // The bots aren't calmed here, as they have to shoot at each other. The local hero stands far
    // off, so the hit that is seen isn't his.
    match.Hold(Me, {-24, 12});
    match.Hold(Ally, {-3, 0});
    match.Hold(Enemy, {3, 0});
    // Sends the other two enemies to the far side, which leaves one friend and one enemy facing
    // each other.
    for (int other : {4, 5})
        match.Hold(other, {26, float(other)});
    match.Player.WaitUntil([] { return EffectThatPlays("Hit") || EffectThatPlays("HeavyHit"); }, "a hit", 8);
}

TEST(MatchShown, AFaceIsHurtOnlyAsLongAsItHurts) {
    StagedMatch match("Arena", Kestrel);
    Tests::Player& player = match.Player;
    StandBehindTheEnemy(match);
    const CharacterRuntimeInfo& body =
        *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy))->RuntimeInfo();
    // The hurt face is a part of the head that is scaled up while it is shown, so its size tells
    // whether it is.
    auto isHurt = [&] {
        return body.TryGetTransform(SkeletonSlot::Head)->FindChild("Hurt")->LocalScale.x > 0.5f;
    };
    EXPECT_FALSE(isHurt());
    match.Hurt(match.HeroOf(Enemy), Me, 350);
    player.WaitUntil(isHurt, "the pain", 1);
    // Killed while the face is still hurt. The same body is used after his return, so the
    // expression has to be taken back in between.
    match.Kill(Enemy, Me);
    player.Wait(1);
    player.WaitUntil([&] { return body.Transform->IsActive(); }, "his return", 20);
    player.Wait(1);
    EXPECT_FALSE(isHurt());
}

TEST(MatchShown, WhoIsKnockedDownWhiteFromABlowGetsUpInHisOwnColours) {
    StagedMatch match("Arena", Kestrel);
    Tests::Player& player = match.Player;
    StandBehindTheEnemy(match);
    const CharacterRuntimeInfo& body =
        *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy))->RuntimeInfo();
    // The flash is an override of the renderer, which stays on the body when it is switched off in
    // the middle of it.
    auto isWhite = [&] { return body.MainRenderers().at(0)->Overrides.GetFloat("_Flash") > 0.1f; };
    // The fall comes 0 to 4 frames after the blow, so it meets the flash in different stages. The
    // body that is put away with some white on it must come back without it.
    for (int frames = 0; frames < 5; frames++) {
        match.Hurt(match.HeroOf(Enemy), Me, 200);
        player.Frames(frames);
        match.KnockDown(Enemy, 1);
        player.WaitUntil([&] { return !body.Transform->IsActive(); }, "his fall", 1);
        player.WaitUntil([&] { return body.Transform->IsActive(); }, "his return", 5);
        player.Wait(0.5);
        EXPECT_FALSE(isWhite()) << frames;
    }
}

TEST(MatchShown, WhoIsKnockedDownWhileHeBurnsBurnsOnWhenHeIsUpAgainUntilItIsOver) {
    StagedMatch match("Arena", Kestrel, ConnectType::Local, MatchModifierType::None, Lynx);
    Tests::Player& player = match.Player;
    StandBehindTheEnemy(match);
    const SceneObject& body = match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy))->Object();
    // Asks whether the fire still emits, not whether it plays, since the last flames live on for a
    // while after it has stopped.
    auto burns = [&] {
        return std::ranges::any_of(body.FindAllInTree<ParticleSystem>(), [](const ParticleSystem* fire) {
            return fire->Object().Name == "Blaze" && fire->IsEmitting();
        });
    };
    // Sets the enemy on fire, makes him fall in the given way and returns shortly after he is up
    // again.
    auto fallBurning = [&](const std::function<void()>& fall) {
        match.UseAbility(Enemy, 3);
        player.Wait(0.3);
        EXPECT_TRUE(burns());
        fall();
        player.WaitUntil([&] { return !body.IsActive(); }, "his fall", 1);
        player.WaitUntil([&] { return body.IsActive(); }, "his return", 15);
        player.Wait(0.2);
    };
    // The fall is shorter than the fire, so it has to burn on. Four seconds later it must be out.
    fallBurning([&] { match.KnockDown(Enemy, 0.3f); });
    EXPECT_TRUE(burns());
    player.Wait(4);
    EXPECT_FALSE(burns());
    // After a death he starts anew, so the fire of his last life may not come back with him.
    fallBurning([&] { match.Kill(Enemy, Nobody); });
    EXPECT_FALSE(burns());
}

TEST(MatchShown, BlowsOfTheTimeAwayThrowNobodyOver) {
    StagedMatch match("Arena", Kestrel, ConnectType::Server);
    Tests::Player& player = match.Player;
    StandBehindTheEnemy(match);
    const auto& status = player.Find<StateComponent>("Hud");
    // Shut before the connection is cut, or the client would have a new one before the blow falls.
    match.SetLineDown(true);
    match.Facade().Match().Connection().TransportConnection().Disconnect();
    player.WaitUntil([&] { return status.IsIn("Disconnect"); }, "the loss of the line");
    // This happens on the host while the client is away. The client learns of the lost health only
    // with the new connection, when the blow is long over.
    match.Hurt(match.HeroOf(Enemy), Me, 350);
    player.Wait(0.5);
    const SceneObject& chest = *match.Facade()
                                    .CurrentTarget.GetTarget(match.HeroOf(Enemy))
                                    ->RuntimeInfo()
                                    ->TryGetTransform(SkeletonSlot::Chest);
    glm::vec3 last = chest.Rotation() * Math::Up;
    float thrown = 0; // within a frame, for he may look round
    // Measures the turn of the chest since the last frame and also says whether the line is back,
    // so it can be waited for and called by itself.
    auto look = [&] {
        const glm::vec3 now = chest.Rotation() * Math::Up;
        thrown = std::max(thrown, Math::Angle(std::exchange(last, now), now));
        return status.IsIn("Connect");
    };
    match.SetLineDown(false);
    player.WaitUntil(look, "the new line");
    // Goes on for half a second after the return, since a late throw would show only then.
    for (int i = 0; i < 30; i++) {
        player.Frames();
        look();
    }
    EXPECT_LT(thrown, 2);
}

TEST(MatchShown, ARunIsEvenAlsoOnAMachineTooSlowForTheGamesTime) {
    StagedMatch match("Arena", Kestrel, ConnectType::Server);
    match.WaitForSpawn();
    match.CalmBots();
    // The frame lasts longer than the time by which the match may advance in it. Gives the way
    // that the hero is shown to cover in one such frame.
    auto step = [&] {
        const glm::vec3 from = match.Hero().Object().Position();
        MainLoop().Step(0.13); // the match goes on by 0.1
        return glm::distance(from, match.Hero().Object().Position());
    };
    // Lets the views settle to the slow frames while he stands still.
    for (int frame = 0; frame < 60; frame++)
        step();
    Simulate::Press(KeyCode::W);
    // Brings him to his full speed, so that the next step can be the measure for those after it.
    for (int frame = 0; frame < 8; frame++)
        step();
    const float usual = step();
    EXPECT_GT(usual, 0.5f);
    // Each further step has to be as long as that one, within 5 centimetres. A view that fell
    // behind and caught up would alternate between short and long ones.
    for (int frame = 0; frame < 8; frame++)
        EXPECT_NEAR(step(), usual, 0.05f) << frame;
    Simulate::Release(KeyCode::W);
}

TEST(MatchShown, AReconnectDuringVeilGivesTheWeaponItsLookBack) {
    StagedMatch match("Arena", Wisp, ConnectType::Server);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    const Renderer& weapon = *match.Hero().RuntimeInfo()->OtherRenderers().at(0);
    // A copy of the materials before the veil, to compare with at the end.
    const Renderer::MaterialList own = weapon.Materials;
    player.Hit(KeyCode::Q);
    player.WaitUntil([&] { return weapon.Materials != own; }, "the veil", 2);

    const auto& status = player.Find<StateComponent>("Hud");
    match.Facade().Match().Connection().TransportConnection().Disconnect();
    player.WaitUntil([&] { return status.IsIn("Disconnect"); }, "the loss of the line");
    player.Picture("match_reconnecting");
    EXPECT_TRUE(player.SeesText("Reconnecting"));
    player.WaitUntil([&] { return status.IsIn("Connect"); }, "the new line");
    player.Wait(0.5);
    // The veil goes on through the loss of the line, so the new state must not have given the
    // weapon its usual look yet.
    EXPECT_NE(weapon.Materials, own);
    // Ends the veil. The materials kept for the way back must be those from before it, not the
    // veiled ones found when the line returned.
    player.Hit(KeyCode::Q);
    player.WaitUntil([&] { return weapon.Materials == own; }, "the weapon's look");
}

} // namespace
