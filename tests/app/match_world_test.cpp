// What a player sees and hears of the things in a level: whose they are, and what they are about to do.
#include <gtest/gtest.h>

#include "engine/physics/body.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/rendering/effects/ribbons.h"
#include "engine/rendering/renderer.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/hazards/explosive_data.h"
#include "tests/app/staged_match.h"

using namespace Engine;
using namespace Quarvel;
using namespace Tests;

namespace {

// Each test stages a match, lets the hero use an ability or moves things of the level, and then
// checks sounds, materials, renderers and the places of bones. Begin creates the shared Match, so
// it has to run before Thrown or anything else that reaches into it. Thrown is asked again and
// again inside waits, because what is thrown appears some frames after the key. Sounds are looked
// up by name in Match->Sounds, and pictures are taken on the way.
class MatchWorld : public testing::Test {
protected:
    /// The local hero stands west of the middle, and looks east.
    Tests::Player& Begin(const std::string& record, int heroId) {
        // A test picks its own level and hero here. The reference that Begin returns points into
        // Match, so it is good only as long as Match holds this game.
        Match.emplace(record, heroId).WaitForSpawn();
        // Held at x = -6 and turned to the point {0, 0}, he looks along +x. The same call of Face
        // from another place would give another direction, so he is placed first.
        Match->Hold(Me, {-6, 0});
        Match->Player.Frames(5);
        Match->Face({0, 0});
        Match->Player.Wait(0.5);
        return Match->Player;
    }

    /// Of the first thing in flight that this player owns.
    const Renderer* Thrown(int player) const {
        const MatchFacade& facade = Match->Facade();
        // The owner alone isn't enough, since other things in the container may be his as well.
        // The consumable id above 0 picks out what was thrown.
        for (BaseEntityView* view :
             Match->Player.Find("DynamicObjectContainer").FindAllInTree<BaseEntityView>())
            if (facade.Helper.GetConsumableId(view->EntityNetworkId()) > 0 &&
                view->PlayerNetworkId == Match->IdOf(player))
                return view->Object().Find<Renderer>();
        // Null means "not yet": the waits use the pointer as their condition.
        return nullptr;
    }

    // Empty until Begin, because the level and the hero differ from test to test.
    std::optional<Tests::StagedMatch> Match;
};

TEST_F(MatchWorld, HisRocketsWearHisColourAndAreHeardAndSoIsHisHammer) {
    Tests::Player& player = Begin("Arena", 3102);
    player.Hit(KeyCode::Q);
    player.WaitUntil([&] { return Thrown(Me); }, "a rocket", 2);
    EXPECT_EQ(Thrown(Me)->Materials.at(0)->Name(), "Ally");
    player.Wait(0.15);
    player.Picture("world_rocket");
    EXPECT_GT(Match->Sounds.count("RocketFlight"), 0);

    // The enemy now stands 1.5 in front of him. No key is hit for the swing, his nearness has to
    // bring it about.
    Match->Hold(Enemy, {-4.5f, 0});
    player.WaitUntil([&] { return Match->Sounds.count("Swing"); }, "a swing", 5);
}

TEST_F(MatchWorld, HisBramblesAreHeardWhereTheyLand) {
    Tests::Player& player = Begin("Arena", 3105);
    player.Hit(KeyCode::E);
    // The wait is itself the check of the sound, so no expectation follows it.
    player.WaitUntil([&] { return Match->Sounds.count("Stone"); }, "their landing", 3);
    player.Wait(0.1);
    player.Picture("world_brambles");
}

TEST_F(MatchWorld, HisFlaskDrawsATrail) {
    Tests::Player& player = Begin("Arena", 3105);
    player.Hit(KeyCode::Q);
    player.WaitUntil([&] { return Thrown(Me); }, "the flask", 2);
    EXPECT_TRUE(Thrown(Me)->Object().FindInTree<TrailRenderer>());
    player.Wait(0.15);
    player.Picture("world_flask");
}

TEST_F(MatchWorld, HisWaspsAreAroundHimOnlyUntilTheyFly) {
    Tests::Player& player = Begin("Arena", 3101);
    Match->Hold(Enemy, {4, 3});
    player.Hit(KeyCode::E); // changes his mortar for them
    player.Wait(1);
    player.Hit(KeyCode::Q);
    player.WaitUntil([&] { return Match->Sounds.count("Wasps"); }, "the wasps", 2);
    player.Wait(0.2);
    player.Picture("world_wasps");
    // Seen from {-6, 0} the enemy goes from about 10.4 away to about 27.9.
    Match->Hold(Enemy, {20, 10});
    player.Wait(3);
    for (const ParticleSystem* effect : Match->Hero().Object().FindAllInTree<ParticleSystem>())
        EXPECT_FALSE(effect->IsPlaying()) << effect->Object().Name;
}

TEST_F(MatchWorld, HeWavesOnlyWhileHeDoesNotShoot) {
    Tests::Player& player = Begin("Arena", 3101);
    const std::vector<SceneObject*> bones = Match->Hero().Object().Tree(Inactive::Include);
    // Gives where the bone is at the time of the call, so it can be asked again after each taunt.
    // The name has to be among the bones, as the result of the search is used directly.
    auto place = [&](const char* bone) {
        return (*std::ranges::find(bones, bone, &SceneObject::Name))->Position();
    };
    // A wave is told by the left hand being above the head 0.7 seconds after the keys.
    auto taunt = [&](const char* picture) {
        player.Hit(KeyCode::T);
        player.Hit(KeyCode::Digit1);
        player.Wait(0.7);
        player.Picture(picture);
        return place("HandLeft").y > place("Head").y;
    };
    EXPECT_TRUE(taunt("world_wave"));
    player.Wait(4);
    // Three in front of him, so that he has someone to shoot at during the second taunt.
    Match->Hold(Enemy, {-3, 0});
    player.Wait(1);
    EXPECT_FALSE(taunt("world_wave_shooting"));
}

TEST_F(MatchWorld, ALitBarrelShowsItsReachAndGoesOffWithABang) {
    using namespace Gameplay::Core::Logic;
    Tests::Player& player = Begin("Barrels", 3101);
    for (auto [barrel, velocity, state] :
         Match->Entities().Each<PhysicsVelocity, ExplosionBarrelDynamicData>()) {
        // From a height of 1.6 at 6 a second downwards it needs at most about 0.27 seconds to the
        // ground. One barrel is enough, hence the break.
        QuarTransformAspect(Match->Entities(), barrel).SetWorldPosition({1, 1.6f, 1});
        velocity.Linear = {0, -6, 0};
        break;
    }
    player.WaitUntil([&] { return player.TryFind("Lit/Reach/Danger"); }, "the warning", 1);
    player.Wait(0.4);
    player.Picture("world_barrel_lit");
    EXPECT_GT(Match->Sounds.count("Metal"), 0) << "it has hit the ground";
    // Forgets what the fall and the fuse have sounded like, so that the bang has to come after the
    // picture of the lit barrel.
    Match->Sounds.clear();
    player.WaitUntil([&] { return Match->Sounds.count("Explosion"); }, "the bang", 1);
    player.Wait(0.15);
    player.Picture("world_barrel_blast");
}

TEST_F(MatchWorld, TheBallIsHeardOnlyWhileItRolls) {
    Tests::Player& player = Begin("Arena", 3107);
    // Begin holds him in his place, and held he couldn't roll.
    Match->LetGo(Me);
    player.Hit(KeyCode::Q);
    player.WaitUntil([&] { return player.TryFind("Ball/Shell"); }, "the ball", 2);
    EXPECT_EQ(player.Find<Renderer>("Ball/Shell").Materials.at(0)->Name(), "Own");
    EXPECT_EQ(Match->Sounds.count("Rolling"), 0);
    player.Hold(KeyCode::W, 1);
    EXPECT_GT(Match->Sounds.count("Rolling"), 0);
}

TEST_F(MatchWorld, HisCrestSwingsHisVictimShedsAndTheFencesGoAtTheEnd) {
    Tests::Player& player = Begin("GemGrab", 3101);
    const std::vector<SceneObject*> bones = Match->Hero().Object().Tree(Inactive::Include);
    const SceneObject& crest = **std::ranges::find(bones, "Hair", &SceneObject::Name);
    // Taken while he still stands, as the pose that the swing is measured from.
    const glm::quat rest = crest.LocalRotation;
    Match->LetGo(Me);
    float swing = 0;
    player.AfterFrame = [&] {
        // The inverse of the rest pose times the present one is the turn between them, 0 if
        // nothing moved. The largest is kept, since the hair may be back by the last frame.
        swing = std::max(swing, glm::angle(glm::inverse(rest) * crest.LocalRotation));
    };
    player.Hold(KeyCode::W, 0.3);
    // The callback refers to locals of this test and would go on measuring in the later waits.
    player.AfterFrame = {};
    EXPECT_GT(glm::degrees(swing), 5);

    Match->Hold(Enemy, {0, 1});
    Match->Face({0, 1});
    player.Wait(1);
    player.Picture("world_hit");
    Match->Kill(Enemy, Me);
    player.Wait(0.35);
    player.Picture("world_final_hit");

    // Seen to be there first, or its absence after the finish screen would prove nothing.
    EXPECT_TRUE(player.TryFind("Environment/West barrier"));
    Match->Facade().Match().ShowFinishScreen();
    EXPECT_FALSE(player.TryFind("Environment/West barrier"));
}

TEST_F(MatchWorld, WhatFliesAtTheEndDoesNotHangBesideTheStands) {
    using namespace Gameplay::Core::Logic;
    Tests::Player& player = Begin("Barrels", 3101);
    for (auto [thing, velocity] : Match->Entities().Each<PhysicsVelocity>()) {
        QuarTransformAspect place(Match->Entities(), thing);
        // The ball is known by where it lies at the start, give or take 0.6. All else that has a
        // velocity stays where it is.
        if (glm::distance(place.WorldPosition(), {-12, 0, -16.5f}) > 0.6f) continue;
        // Starting at 6 and rising by 6 a second, it is still well above 5 after the 0.4 seconds.
        place.SetWorldPosition({13, 6, 3});
        velocity.Linear = {0, 6, 0};
    }
    player.Wait(0.4);
    const SceneObject& ball = player.Find("Ball 1_visual");
    ASSERT_GT(ball.Position().y, 5);
    auto isShown = [](const SceneObject& thing) { return thing.FindInTree<Renderer>()->IsRunning(); };
    EXPECT_TRUE(isShown(ball));
    Match->Facade().Match().ShowFinishScreen();
    EXPECT_FALSE(isShown(ball));
    EXPECT_TRUE(isShown(player.Find("Chest_visual"))) << "it stands on the storybooks";
}

} // namespace
