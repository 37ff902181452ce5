// Whom the camera of a match shows, and from where.
#include <gtest/gtest.h>

#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/stage.h"
#include "presentation/match_views/effects/behind_local_hero.h"
#include "presentation/world/level_dressing.h"
#include "tests/app/staged_match.h"

using namespace Engine;
using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using namespace Tests;

namespace {

/// Of the eye, in metres over his hero.
float HeightOfEye(const StagedMatch& match) {
    // Just the difference in y counts, as it stands after the last frame run, so callers let the
    // camera settle before they read it.
    return Camera::Main()->Object().Position().y - match.Hero().Object().Position().y;
}

TEST(CameraShown, TheCameraRisesForAnEnemyCloseBeforeHisHeroWhomHeCanSee) {
    StagedMatch match("Arena", Kestrel, ConnectType::Local, MatchModifierType::None, Wisp);
    match.WaitForSpawn();
    match.CalmBots();
    match.LookAtTheMiddle();
    // Held and measured in the same way for all three heights, so that they differ by the enemy's
    // place and veil alone.
    auto heightWith = [&](glm::vec2 enemy) { // not so long that he is shot
        match.Hold(Enemy, enemy);
        match.Player.Wait(2);
        return HeightOfEye(match);
    };
    const float usual = heightWith({-5, 0});
    EXPECT_GT(heightWith({-1, 0}), usual + 1.5f);
    // He is veiled while the camera is still raised for him, so the last check also shows that it
    // sinks again. With the wait inside heightWith, the height is read 4.5 seconds after the
    // ability.
    match.UseAbility(Enemy, 1);
    match.Player.Wait(2.5f);
    EXPECT_NEAR(heightWith({-1, 0}), usual, 0.1f) << "veiled";
}

TEST(CameraShown, AnEnemyWhoLiesWhereHisHeroArrivesIsSeen) {
    StagedMatch match("Arena", Kestrel);
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, {-12, -4});
    match.Hold(Enemy, {-3, -4});
    match.Player.Frames(5);
    match.Face({0, -4});
    match.Player.Wait(1);
    // He is let go before he is knocked down, so that the blow can move him. Where he came to lie
    // is therefore read from his body further down, not taken from the place he was held at.
    match.LetGo(Enemy);
    match.KnockDown(Enemy, 6);
    match.Player.Wait(1);
    // Taken with the enemy already lying, but farther off, so that a later rise comes from his
    // nearness and not from his fall.
    const float usual = HeightOfEye(match);
    const SceneObject& body = match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy))->Object();
    // A reference, so that the same outline can be asked again after the hero has moved.
    const auto& outline = *body.Find<SilhouetteWeaponTarget>();
    EXPECT_FALSE(outline.IsOutlined());
    const glm::vec3 place = body.Position();
    // The hero looks along +x, so one metre less in x puts the body right before him: were it at x
    // = -3, he would stand at -4.
    match.Hold(Me, {place.x - 1, place.z});
    match.Player.Wait(1);
    match.Player.Picture("match_lies_behind_hero");
    EXPECT_GT(HeightOfEye(match), usual + 1.5f);
    EXPECT_TRUE(outline.IsOutlined()) << "through his hero";
}

TEST(CameraShown, TheCameraLooksOverAHighFloorBehindItsHero) {
    StagedMatch match("Barrels", Kestrel);
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, {-10, 11}); // below the books
    match.Player.Frames(5);
    // The hero stays held where he is and just turns, so a change in height comes from what lies
    // behind him in that direction.
    auto heightTowards = [&](glm::vec2 place) {
        match.Face(place);
        match.Player.Wait(3.5f);
        return HeightOfEye(match);
    };
    // From z = 11 he first looks towards +z, then towards -z, which swings the eye round to the
    // other side. Looking the first way once more shows that the camera comes down again.
    const float usual = heightTowards({-10, 20});
    EXPECT_GT(heightTowards({-10, 0}), usual + 1);
    EXPECT_NEAR(heightTowards({-10, 20}), usual, 0.1f);
}

TEST(CameraShown, TheCameraRisesCalmlyOverLowCoverAndNotForFeetAlone) {
    StagedMatch match("Barrels", Kestrel);
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, {-16, -6}); // beside the cover
    match.Player.Frames(5);
    match.Face({10, -6});
    match.Player.Wait(2);
    const float usual = HeightOfEye(match);
    // Here the cover may hide something of him, but not enough to lift the eye: the height has to
    // stay within 0.1 of the usual.
    match.Hold(Me, {-13.4f, 1});
    match.Player.Wait(2);
    EXPECT_NEAR(HeightOfEye(match), usual, 0.1f);
    match.Hold(Me, {-15, 1});
    // The camera has rested for two seconds, so its speed starts at 0 and the first frame's
    // movement counts as a jolt too.
    float last = HeightOfEye(match), speed = 0, jolt = 0;
    for (int i = 0; i < 90; i++) {
        match.Player.Frames();
        // exchange hands back the old height while it stores the new one. With last = 2.00 and now
        // = 2.03, way becomes 0.03 and last 2.03.
        const float now = HeightOfEye(match), way = now - std::exchange(last, now);
        // The change of way from one frame to the next: 0.030 followed by 0.034 is a jolt of
        // 0.004. Because of abs, sudden braking counts as much as a sudden start.
        jolt = std::max(jolt, std::abs(way - std::exchange(speed, way)));
    }
    EXPECT_GT(last, usual + 1);
    EXPECT_LT(jolt, 0.008f) << "metres a frame, by which it gets faster in a frame";
}

TEST(CameraShown, ATallHeroHidesNeitherHeadNorChestOfASmallEnemyBeforeHim) {
    StagedMatch match("Arena", Bulwark, ConnectType::Local, MatchModifierType::None, Willow);
    match.WaitForSpawn();
    match.CalmBots();
    match.LookAtTheMiddle();
    // Height in the picture, as a share of it, of a point so many metres above a bone, or below it
    // if negative. The slot has to exist on that hero, since the result is dereferenced unasked.
    auto shownAt = [&](int hero, SkeletonSlot slot, float above) {
        const SceneObject& bone =
            *match.Facade().CurrentTarget.GetTarget(match.HeroOf(hero))->RuntimeInfo()->TryGetTransform(slot);
        return Camera::Main()->WorldToViewportPoint(bone.Position() + above * Math::Up).y;
    };
    for (float distance : {1.8f, 1.2f}) { // not so long that he is struck down
        match.Hold(Enemy, {-3 + distance, 0});
        match.Player.Wait(0.9f);
        // If a point 0.4 m below the enemy's chest still appears higher than one 0.6 m above the
        // hero's head, then the chest and head above it are clear of him as well.
        const float waist = shownAt(Enemy, SkeletonSlot::Chest, -0.4f),
                    crown = shownAt(Me, SkeletonSlot::Head, 0.6f);
        EXPECT_GT(waist, crown) << distance;
        // The hero's position is taken to be a metre above the ground he stands on.
        const glm::vec3 feet = match.Hero().Object().Position() - Math::Up;
        EXPECT_GT(Camera::Main()->WorldToViewportPoint(feet).y, 0.13f) << "no room for his own bar";
    }
}

TEST(CameraShown, AnEnemyWhoTouchesHisHeroIsShownBesideHimAtArmsLengthButNotInAWall) {
    StagedMatch match("MovingPoint", Kestrel);
    match.WaitForSpawn();
    match.CalmBots();
    // Measured to the root of the enemy's bones, that is to where he is drawn, which may differ
    // from where he is held. The y of the result is the world's z.
    auto shownAway = [&](float hero, float enemy) {
        match.Hold(Me, {0, hero});
        match.Hold(Enemy, {0, enemy});
        match.Player.Wait(0.5f);
        const SceneObject& root =
            *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy))->RuntimeInfo()->BonesRoot;
        const glm::vec3 way = root.Position() - match.Hero().Object().Position();
        return glm::vec2(way.x, way.z);
    };
    // At three metres he is drawn where he stands: -9 less -12 is 3.
    EXPECT_NEAR(shownAway(-12, -9).y, 3, 0.1f);
    match.Face({0, 0});
    // They are held 0.7 m apart, so a drawn distance above 1.4 means that the picture at least
    // doubles it, partly sideways.
    const glm::vec2 close = shownAway(-12, -11.3f);
    EXPECT_GT(glm::length(close), 1.4f);
    EXPECT_GT(std::abs(close.x), 0.6f) << "he is behind him in the picture";
    // Again 0.7 m apart, but now the drawn body may go hardly 0.2 m farther along z.
    EXPECT_LT(shownAway(10, 10.7f).y, 0.9f) << "before a wall";
}

TEST(CameraShown, WhoStandTogetherAreShownApartUnlessItWouldGiveAVeiledEnemyAway) {
    StagedMatch match("Arena", Kestrel, ConnectType::Local, MatchModifierType::None, Wisp);
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Ally, {2, 3});
    match.Hold(Enemy, {2.6f, 3});
    match.LookAtTheMiddle();
    // How far the drawn ally is shifted along z from his own object. The two are held side by side
    // along x, at the same z, so this shift is no part of their places.
    auto stepsAside = [&] {
        const BaseEntityView& mate = *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Ally));
        return std::abs(mate.RuntimeInfo()->BonesRoot->Parent()->Position().z - mate.Object().Position().z);
    };
    match.Player.Wait(1);
    match.Player.Picture("match_together");
    EXPECT_GT(stepsAside(), 0.25f);
    // The ally has already stepped aside, so he must go back: a gap kept open would betray that
    // somebody stands there.
    match.UseAbility(Enemy, 1);
    match.Player.Wait(1.5f);
    EXPECT_LT(stepsAside(), 0.05f);
}

TEST(CameraShown, NoRoofHidesAnEnemyCloseBeforeThePlayersHero) {
    StagedMatch match("MovingPoint", Bulwark, ConnectType::Local, MatchModifierType::None, Willow);
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, {0, 1.2f});
    match.Player.Frames(5);
    match.Face({0, 4.5f});
    match.Hold(Enemy, {0, 2.2f}); // at the wall of the carousel's pavilion
    match.Player.Wait(0.9f);
    const auto& level = *match.Hero().Object().Scene()->Top.FindInTree<LevelDressing>();
    SceneObject& pavilion = *level.Object().FindByPath("Pavilion");
    // Draws again without running a frame of the match in between, so that two pictures differ by
    // the pavilion and not by movement.
    auto look = [&](bool hasPavilion) {
        pavilion.SetActive(hasPavilion);
        match.Player.Display().Draw();
        return match.Player.Display().Capture();
    };
    // The second call leaves the pavilion switched off; after it, just positions are read.
    const Picture seen = look(true), bare = look(false);
    // A pixel that changes with the pavilion has the pavilion in it. The conversion to ivec2 cuts
    // off the fraction.
    auto isHidden = [&](const glm::vec3& place) {
        const glm::ivec2 pixel(glm::vec2(Camera::Main()->WorldToScreenPoint(place)));
        return seen.At(pixel.x, pixel.y) != bare.At(pixel.x, pixel.y);
    };
    const auto& enemy = *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy))->RuntimeInfo();
    const glm::vec3 head = enemy.TryGetTransform(SkeletonSlot::Head)->Position();
    EXPECT_FALSE(isHidden(head + 0.3f * Math::Up));
    // The counter-check: a point on the pavilion itself must differ, or two equal pictures would
    // pass the check above.
    EXPECT_TRUE(isHidden(pavilion.Position() + 3.f * Math::Up));
}

TEST(CameraShown, AHeavyBlowOfHisShakesTheCameraAndALightOneDoesNot) {
    StagedMatch match("Arena", Kestrel);
    match.WaitForSpawn();
    match.CalmBots();
    match.LookAtTheMiddle();
    match.Hold(Enemy, {-3, 5}); // where he doesn't aim
    match.Player.Wait(1);
    const SceneObject& rig = match.Player.Find("Camera rig");
    auto shakeAfter = [&](int damage) {
        match.Hurt(match.HeroOf(Enemy), Me, damage);
        // Taken after the blow but before the next frame, so it is the place from which the rig is
        // shaken. The greatest distance counts, since a shake swings back through its rest.
        const glm::vec3 rest = rig.Position();
        float shake = 0;
        for (int frame = 0; frame < 20; frame++) {
            match.Player.Frames();
            shake = std::max(shake, glm::distance(rig.Position(), rest));
        }
        return shake;
    };
    // The light blow comes first, so that no remainder of the heavy one's shake is measured with
    // it.
    EXPECT_LT(shakeAfter(50), 0.005f);
    EXPECT_GT(shakeAfter(300), 0.03f);
}

TEST(CameraShown, WhoFallsFromAHeightStaysAboveTheMessages) {
    StagedMatch match("Arena", Kestrel);
    match.WaitForSpawn();
    match.Lift(Me, 6);
    match.Player.Wait(0.5); // the camera rises with him
    // Begins at the top edge of the picture, so the first frame already replaces it if he is
    // visible below that. Every frame is looked at, as he may dip for a moment only.
    float lowest = 1;
    for (int frame = 0; frame < 90; frame++) {
        match.Player.Frames();
        lowest = std::min(lowest, Camera::Main()->WorldToViewportPoint(match.Hero().Object().Position()).y);
    }
    EXPECT_GT(lowest, 0.2f);
}

TEST(CameraShown, TheEyeLooksUpToWhomTheRowAtTheTopWouldHide) {
    StagedMatch match("Arena", Lynx);
    match.WaitForSpawn();
    match.CalmBots();
    // A copy of his place, not followed later: when this fixed point sinks in the picture, it is
    // the eye that has tilted up.
    const glm::vec3 me = match.Hero().Object().Position(),
                    ahead = Camera::Main()->Object().Rotation() * Math::Forward;
    // The height is dropped before normalising, so the camera's tilt doesn't shorten the nine
    // metres: (0.8, -0.6, 0) becomes (1, 0) on the ground.
    match.Hold(Enemy, glm::vec2(me.x, me.z) + 9.0f * glm::normalize(glm::vec2(ahead.x, ahead.z)));
    match.Player.Wait(1);
    const auto height = [&] { return Camera::Main()->WorldToViewportPoint(me).y; };
    const float level = height();
    match.Lift(Enemy, 5);
    match.Player.WaitUntil([&] { return height() < level - 0.05f; }, "the eye to look up", 1.5);
    match.Player.Wait(0.5);
    EXPECT_GT(height(), 0.15f) << "he himself stays in the picture";
    match.Player.WaitUntil([&] { return height() > level - 0.01f; }, "it to be level again", 7);
}

TEST(CameraShown, WhoComesBackOnceItIsDecidedSeesTheLastFightGoOn) {
    StagedMatch match("Arena", Kestrel);
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Ally, {2, 3});
    match.Hold(Enemy, {4, 3});
    match.Put(Me, {0, 3});
    match.Kill(Me, Enemy);
    match.Player.Wait(4.5);
    auto isBack = [&] { return match.Hero().Object().Position().x < -15; }; // at his base
    // Stops the test here if he is back already, since the eye would then be compared with a place
    // at his base.
    ASSERT_FALSE(isBack());
    match.Decide();
    match.Player.WaitUntil([&] { return match.Facade().Match().GetResult().has_value(); }, "the result", 0.4);
    // Remembered after the result and before his return. He fell at x = 0 and returns beyond x =
    // -15, so an eye that followed him would move far more than 3 m.
    const glm::vec3 eye = Camera::Main()->Object().Position();
    match.Player.WaitUntil(isBack, "his return", 3);
    match.Player.Frames(5);
    EXPECT_LT(glm::distance(Camera::Main()->Object().Position(), eye), 3);
}

TEST(CameraShown, OnceItIsDecidedWhoIsFarAwaySeesTheLastFight) {
    for (const char* record : {"Barrels", "MovingPoint", "FlashPoint"}) {
        StagedMatch match(record, Kestrel);
        match.WaitForSpawn();
        match.CalmBots();
        match.Put(Me, {-20, 0});
        match.Hold(Ally, {1, 1});
        match.Hold(Enemy, {3, 1});
        match.Player.Wait(0.5);
        match.Decide();
        auto& result = match.Facade().Match().GetResult();
        match.Player.WaitUntil([&] { return result.has_value(); }, "the result", 20);
        match.Player.Frames(5);
        EXPECT_EQ(MainStage().Globals.GetFloat("AimConeEnabled"), 0) << record << ": nobody aims any more";
        EXPECT_FALSE(match.Hero().Object().FindChild("Ring")->Find<Renderer>()->IsEnabled()) << record;
        for (int hero : {Ally, Enemy}) {
            const SceneObject& body = match.Facade().CurrentTarget.GetTarget(match.HeroOf(hero))->Object();
            const glm::vec3 seen = Camera::Main()->WorldToViewportPoint(body.Position());
            // z has to be positive, because a point behind the eye can also be projected into the
            // picture. Allowed are 0.2 to 0.8 across and 0.1 to 0.7 in height.
            EXPECT_TRUE(seen.z > 0 && std::abs(seen.x - 0.5f) < 0.3f && std::abs(seen.y - 0.4f) < 0.3f)
                << record << hero;
            EXPECT_LT(seen.z, 25) << record;
        }
    }
}

TEST(CameraShown, OnceItIsLostAWinnerIsInThePicture) {
    struct Case {
        std::string Name;
        glm::vec2 Place;
        bool IsKilled = false;
        std::array<glm::vec2, 3> Winners;
    };
    for (const char* record : {"Barrels", "MovingPoint"})
        for (const Case& end : {Case{"just fallen on the point", {0, 0}, true, {{{1, 7}, {4, -6}, {10, 0}}}},
                                Case{"alone on the point", {0, 0}, false, {{{-9, 4}, {-10, -2}, {12, 9}}}}}) {
            StagedMatch match(record, Kestrel);
            match.WaitForSpawn();
            match.CalmBots();
            match.Hold(Me, end.Place);
            for (int i = 0; i < 3; i++)
                match.Hold(Enemy + i, end.Winners.at(i));
            match.Player.Wait(1);
            if (end.IsKilled) match.Kill(Me, Enemy);
            match.Player.Wait(0.3);
            match.Decide(Team::Team2);
            auto& result = match.Facade().Match().GetResult();
            match.Player.WaitUntil([&] { return result.has_value(); }, "the result", 20);
            match.Player.Frames(5);
            match.Player.Picture(fmt::format("lost_{0}_{1}", record, end.IsKilled));
            int seen = 0;
            for (int winner = Enemy; winner < Enemy + 3; winner++) {
                const SceneObject& body =
                    match.Facade().CurrentTarget.GetTarget(match.HeroOf(winner))->Object();
                const glm::vec3 place = Camera::Main()->WorldToViewportPoint(body.Position());
                // Adds 1 for a winner less than 20 before the eye, from 0.3 to 0.7 across and from
                // 0.15 to 0.75 in height. One is enough, as they stand on different sides of the
                // point.
                seen += place.z > 0 && place.z < 20 && std::abs(place.x - 0.5f) < 0.2f &&
                        std::abs(place.y - 0.45f) < 0.3f;
            }
            EXPECT_GT(seen, 0) << record << ": " << end.Name;
        }
}

} // namespace
