// Where the camera is once a match is decided.
#include <gmock/gmock.h>

#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "foundation/characters/character.h"
#include "presentation/match_views/effects/renderer_effects.h"
#include "presentation/world/level_dressing.h"
#include "simulation/shared/capture_point_data.h"
#include "tests/app/staged_match.h"

using namespace Engine;
using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using namespace Tests;

namespace {

/// It is near before him, with nothing between, and sees all of him below the headline.
void ExpectHisFace(StagedMatch& match, int player) {
    // The match is decided here, so a test has to place and turn everybody before it calls this.
    // The result may take a while to come, and the camera gets 1.3 seconds after it before
    // anything is measured.
    match.Decide();
    match.Player.WaitUntil([&] { return match.Facade().Match().GetResult().has_value(); }, "the result", 20);
    match.Player.Wait(1.3);
    const SceneObject& hero = match.Facade().CurrentTarget.GetTarget(match.HeroOf(player))->Object();
    // This points from the hero to the camera, so the camera's own direction is compared with its
    // reverse further down.
    const glm::vec3 eye = Camera::Main()->Object().Position(), way = eye - hero.Position();
    EXPECT_LT(glm::length(way), 10);
    // A rise of 0.6 of the distance is an angle of about 37 degrees: from 5 away, the camera may
    // be less than 3 above his position.
    EXPECT_LT(way.y, 0.6f * glm::length(way)) << "from above he is all helmet";
    const SceneObject* head = match.Facade()
                                  .CurrentTarget.GetTarget(match.HeroOf(player))
                                  ->RuntimeInfo()
                                  ->TryGetTransform(SkeletonSlot::Head);
    // The head's own direction is taken and not the body's, so a hero whose head is still turned
    // towards his last aim fails here.
    EXPECT_LT(Math::Angle(way, head->Rotation() * Math::Forward), 50) << "whatever he aimed at";
    EXPECT_LT(Math::Angle(-way, Camera::Main()->Object().Rotation() * Math::Forward), 25);
    // His position is about the middle of him, so 0.9 down and up stand for boots and crown. Both
    // must lie in the picture with a margin at the sides, and below 0.73 of its height, which
    // leaves the upper 27 percent to the headline.
    for (float height : {-0.9f, 0.9f}) {
        const glm::vec3 seen = Camera::Main()->WorldToViewportPoint(hero.Position() + height * Math::Up);
        EXPECT_TRUE(seen.x > 0.1f && seen.x < 0.9f && seen.y > 0.03f && seen.y < 0.73f)
            << height << ": " << seen.x << " " << seen.y;
    }
    EXPECT_FALSE(hero.Scene()->Top.FindInTree<LevelDressing>()->StandsBetween(eye, hero.Position()));
}

// The first of the main renderers speaks for the whole body. The player must have a hero at the
// time, which is why tests that ask about others wait for HeroOf to be other than 0.
bool IsShown(StagedMatch& match, int player) {
    const auto& body = *match.Facade().CurrentTarget.GetTarget(match.HeroOf(player))->RuntimeInfo();
    return body.MainRenderers().at(0)->IsEnabled();
}

TEST(LastLook, ShowsThePlayersHeroBeforeAWallAndNobodyInHim) {
    StagedMatch match("FlashPoint", Kestrel);
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, {-10.4f, 9}); // in the canal
    // The enemy is 0.6 from the player's hero, close enough to be in the picture with him, and is
    // expected to be hidden. The ally is held far off and has to stay visible, so hiding everybody
    // wouldn't pass.
    match.Hold(Enemy, {-10.4f, 8.4f});
    // The loop takes references, so the match's own data changes: all the points come to lie
    // together, one step from where the ally is held and far from the canal.
    for (glm::vec3& place : match.The<FlashPointData>().PointsPositions)
        place = {6, 0, -12};
    match.Hold(Ally, {7, -12});
    match.Player.Wait(0.3);
    match.Face({-20, 9}); // the quay's wall
    match.Player.Wait(0.5);
    ExpectHisFace(match, Me);
    EXPECT_TRUE(IsShown(match, Me) && IsShown(match, Ally) && !IsShown(match, Enemy));
}

TEST(LastLook, IsNotCrowdedByWhatThePlayersHeroStoodAt) {
    StagedMatch match("MovingPoint", Lynx);
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, {-19, -1.5f});
    match.Player.Wait(0.3);
    match.Face({-20.3f, -3.7f}); // a booth
    match.Player.Wait(0.5);
    ExpectHisFace(match, Me);
    const auto* level = match.Hero().Object().Scene()->Top.FindInTree<LevelDressing>();
    // The middle of the picture is left out, as ExpectHisFace has already looked along the line to
    // the hero. These four sights pass to the left and right of him and must be free for the first
    // 4 units.
    for (float x : {0.1f, 0.3f, 0.7f, 0.9f}) {
        const Ray sight = Camera::Main()->ViewportPointToRay({x, 0.35f});
        EXPECT_FALSE(level->StandsBetween(sight.Origin, sight.At(4))) << x;
    }
}

TEST(LastLook, IsNotCrowdedByALandmarkBesideThePlayersHero) {
    StagedMatch match("MovingPoint", Lynx);
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, {0, 0.1f}); // between the carousel's pavilion and a horse
    match.Player.Wait(0.3);
    match.Face({10, -7});
    match.Player.Wait(0.5);
    ExpectHisFace(match, Me);
    const glm::vec3 eye = Camera::Main()->Object().Position();
    const float away = glm::distance(eye, match.Hero().Object().Position());
    int landmarks = 0;
    for (const auto* renderer : match.Hero().Object().Scene()->Top.FindAllInTree<MeshRenderer>()) {
        // Landmarks are told by their shared material. They are counted before those that made way
        // are skipped, so a landmark that has faded still counts as found.
        if (renderer->SharedMaterial() != Assets::Load<Material>("Materials/Garlands")) continue;
        landmarks++;
        if (renderer->Overrides.GetFloat("_Left") == 0) continue; // it has made way
        const Bounds bounds = renderer->WorldBounds();
        EXPECT_FALSE(bounds.Contains(eye));
        for (float x : {0.1f, 0.3f, 0.5f, 0.7f, 0.9f}) {
            // Entry gives the distance at which the sight meets the landmark's box, or nothing if
            // it misses. What begins behind the hero is welcome: with him 5 away, a box met at 6
            // passes and one met at 4 fails.
            const auto entry = bounds.Entry(Camera::Main()->ViewportPointToRay({x, 0.7f}));
            EXPECT_FALSE(entry && *entry < away) << x;
        }
    }
    // Without this, a level with no such material would leave the loop with nothing to check, and
    // the test would pass.
    EXPECT_GT(landmarks, 0);
}

TEST(LastLook, BeginsWithNoWallBesideIt) {
    for (float z : {4.5f, 4.7f}) { // from low down, a booth would fill the picture's edge
        StagedMatch match("MovingPoint", Lynx);
        match.WaitForSpawn();
        match.CalmBots();
        match.Hold(Me, {-25.7f, z});
        match.Player.Wait(0.5);
        bool hasCut = false;
        // The subscription comes before Decide, so that the cut can't be missed. The picture is
        // judged two frames after it and not once the camera has settled, because it is the
        // beginning that counts here.
        const Subscription cut = match.Facade().OnLastLook.Subscribe([&] { hasCut = true; });
        match.Decide();
        match.Player.WaitUntil([&] { return hasCut; }, "the last look", 20);
        match.Player.Frames(2);
        const auto* level = match.Hero().Object().Scene()->Top.FindInTree<LevelDressing>();
        for (float x : {0.05f, 0.95f}) {
            const Ray sight = Camera::Main()->ViewportPointToRay({x, 0.5f});
            EXPECT_FALSE(level->StandsBetween(sight.Origin, sight.At(4))) << z << " " << x;
        }
    }
}

TEST(LastLook, NoFloorsEdgeHidesHisBoots) {
    const std::tuple<const char*, glm::vec2, glm::vec2> places[] = {{"MovingPoint", {-9, 0}, {-9, 20}},
                                                                    {"Barrels", {0, -8}, {0, 20}}};
    for (const auto& [record, place, ahead] : places) {
        StagedMatch match(record, Kestrel);
        match.WaitForSpawn();
        match.CalmBots();
        match.Hold(Me, place);
        match.Player.Wait(0.3);
        match.Face(ahead);
        match.Player.Wait(0.5);
        std::optional<glm::vec3> eye;
        // Filling eye here merely marks that the cut has come. Its real value is read from the
        // camera two frames later.
        const Subscription cut = match.Facade().OnLastLook.Subscribe([&] { eye.emplace(); });
        match.Decide();
        match.Player.WaitUntil([&] { return eye.has_value(); }, "the last look", 20);
        match.Player.Frames(2);
        eye = Camera::Main()->Object().Position();
        const SceneObject& hero = match.Hero().Object();
        const auto& level = *hero.Scene()->Top.FindInTree<LevelDressing>();
        // This walks from the boots, 0.75 below his position, to the camera in steps of 2 percent.
        // The floor is sought from 1 above each point, so that an edge rising over the line is
        // found: at height 0.3 the search starts at 1.3, and a floor at 0.5 fails. Where there is
        // no floor, 0 is taken.
        for (float share = 0.02f; share < 1; share += 0.02f) {
            const glm::vec3 way = glm::mix(hero.Position() - 0.75f * Math::Up, *eye, share);
            EXPECT_LT(level.FloorBelow(way + Math::Up).value_or(0), way.y) << record << " " << share;
        }
    }
}

TEST(LastLook, ShowsThePlayersHeroOnHisFeetThoughHeWasKnockedOut) {
    for (float seconds : {0.3f, 3.f}) { // he flies, and he is gone
        StagedMatch match("Arena", Kestrel);
        match.WaitForSpawn();
        match.CalmBots();
        match.Kill(Me, Enemy);
        match.Player.Wait(seconds);
        // The hero is looked up anew after the wait, so this holds for whichever body the player
        // has when the match is decided.
        ExpectHisFace(match, Me);
        EXPECT_TRUE(IsShown(match, Me));
    }
}

TEST(LastLook, ShowsAlsoWhoWasInvisible) {
    StagedMatch match("Arena", Kestrel, ConnectType::Local, MatchModifierType::None, Wisp);
    match.WaitForSpawn();
    match.CalmBots();
    match.Player.WaitUntil([&] { return match.HeroOf(Enemy) != 0; }, "an enemy", 10);
    match.Player.Wait(1);
    match.UseAbility(Enemy, 1);
    auto isHidden = [&] { return !IsShown(match, Enemy); };
    // She must have vanished before the match is decided, or seeing her at the end would prove
    // nothing.
    match.Player.WaitUntil(isHidden, "her to vanish", 3);
    match.Decide();
    match.Player.WaitUntil([&] { return match.Facade().Match().GetResult().has_value(); }, "the result", 20);
    match.Player.Wait(0.3); // with the cut
    EXPECT_FALSE(isHidden());
}

TEST(LastLook, HidesNobodyBehindTheBallThatHeWas) {
    StagedMatch match("Arena", Pangolin);
    match.WaitForSpawn();
    match.CalmBots();
    match.Player.Wait(1);
    match.UseAbility(Me, 1);
    // The ball's object may still be inactive at this point, so the search has to include inactive
    // ones. The reference is kept to ask the same object again after the cut.
    const SceneObject& ball = match.Hero().Object().FindInTree<BallFxView>(Inactive::Include)->Object();
    match.Player.WaitUntil([&] { return ball.IsActive() && !IsShown(match, Me); }, "the ball", 3);
    bool hasCut = false;
    const Subscription cut = match.Facade().OnLastLook.Subscribe([&] { hasCut = true; });
    match.Decide();
    match.Player.WaitUntil([&] { return hasCut; }, "the last look", 20);
    // No frame is waited for between the cut and these checks: ball and body must have changed
    // places by the time the wait returns.
    EXPECT_FALSE(ball.IsActive());
    EXPECT_TRUE(IsShown(match, Me));
}

TEST(LastLook, WhoHasLostLooksItThoughHisUltimateHasJustMadeHimGlad) {
    StagedMatch match("Arena", Lynx, ConnectType::Local, MatchModifierType::None, Kestrel);
    match.WaitForSpawn();
    match.CalmBots();
    match.Player.WaitUntil([&] { return match.HeroOf(Enemy) != 0; }, "an enemy", 10);
    match.Player.Wait(1);
    // A face is a child of the head and counts as shown while its scale is 1. The glad one has to
    // be seen first, so that the hurt one is known to have replaced it.
    auto shows = [&](const char* face) {
        const auto& body = *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy))->RuntimeInfo();
        return body.TryGetTransform(SkeletonSlot::Head)->FindChild(face)->LocalScale.x == 1;
    };
    match.UseAbility(Enemy, 3);
    match.Player.WaitUntil([&] { return shows("Glad"); }, "his ultimate", 3);
    match.Decide();
    match.Player.WaitUntil([&] { return match.Facade().Match().GetResult().has_value(); }, "the result", 20);
    match.Player.Wait(0.3);
    EXPECT_TRUE(shows("Hurt"));
}

TEST(LastLook, ShowsEverybodyOnTheFloorWhateverHeWasDoing) {
    StagedMatch match("Arena", Kestrel);
    match.WaitForSpawn();
    match.CalmBots();
    match.Player.WaitUntil([&] { return match.HeroOf(Ally) && match.HeroOf(Enemy); }, "the others", 10);
    match.KnockDown(Enemy, 60);
    match.Decide();
    auto body = [&](int player) { return match.Facade().CurrentTarget.GetTarget(match.HeroOf(player)); };
    // The condition also acts: each time it is asked, it lifts the player's hero and the ally
    // again if they have sunk below 2.5. So both are still in the air when the result comes,
    // whenever that is.
    auto fly = [&] {
        for (int player : {Me, Ally})
            if (body(player)->Object().Position().y < 2.5f) match.Lift(player, 1);
        return match.Facade().Match().GetResult().has_value();
    };
    match.Player.WaitUntil(fly, "the result", 20);
    // These two make sure that the start was as meant, with the ally in the air and the enemy
    // lying down. Otherwise the checks of the feet below would pass without anybody having been
    // put on the floor.
    EXPECT_GT(body(Ally)->Object().Position().y, 1.5f);
    EXPECT_TRUE(body(Enemy)->RuntimeInfo()->IsRagdoll);
    match.Player.Wait(0.3);
    const auto* level = body(Me)->Object().Scene()->Top.FindInTree<LevelDressing>();
    for (int player : {Me, Ally, Enemy}) {
        const CharacterRuntimeInfo& info = *body(player)->RuntimeInfo();
        // Each is measured from the floor under himself. The enemy has lost and may have his feet
        // up to 0.2 above it, the two winners up to 0.6.
        const float floor = *level->FloorBelow(body(player)->Object().Position()),
                    jump = player == Enemy ? 0 : 0.4f; // for joy
        EXPECT_FALSE(info.IsRagdoll);
        for (SkeletonSlot foot : {SkeletonSlot::FootLeft, SkeletonSlot::FootRight})
            EXPECT_LT(info.TryGetTransform(foot)->Position().y - floor, 0.2f + jump) << player;
    }
}

} // namespace
