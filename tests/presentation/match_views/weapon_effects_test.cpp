// The parts of the weapons' and abilities' views that work without a match.
#include <gtest/gtest.h>

#include "engine/math/rotation.h"
#include "presentation/match_views/abilities/ball_ability_view.h"
#include "presentation/match_views/effects/renderer_effects.h"
#include "presentation/match_views/weapons/weapon_trails.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Quarvel;

namespace {

struct WeaponEffects : testing::Test {
    Tests::Player Player;

    template<class T>
    T& Make(const std::string& path) {
        return Instantiate(*Assets::Load<T>(path));
    }
};

TEST_F(WeaponEffects, TracersFlyAtOneSpeedAndStayWhereTheyHit) {
    auto& tracers = Make<BulletTrailsSystem>("Views/Effects/BulletTracer");
    // The three shots have 40, 2 and 0 units to go. After 0.1 s the first is 6.5 along its way,
    // while the second, which would have flown past its end by then, is held at x = 2.
    tracers.Emit({0, 1, 0}, {0, 1, 40}, Color(1, 0, 0), true);
    tracers.Emit({0, 1, 0}, {2, 1, 0});
    // Start and end are the same point, so there is no direction to normalize; the tracer must
    // stay there and not turn into NaN.
    tracers.Emit({5, 5, 5}, {5, 5, 5});
    tracers.Advance(0.1f);
    const std::span<Particle> shots = tracers.Object().Find<ParticleSystem>()->Particles();
    ASSERT_EQ(shots.size(), 3);
    EXPECT_NEAR(shots[0].Position.z, 6.5f, 1e-3);
    EXPECT_EQ(shots[0].StartColor, Color(1, 0, 0));
    EXPECT_TRUE(shots[0].IsOfOtherSide);
    EXPECT_FALSE(shots[1].IsOfOtherSide);
    EXPECT_EQ(shots[1].Position, glm::vec3(2, 1, 0));
    EXPECT_EQ(shots[2].Position, glm::vec3(5, 5, 5));
}

TEST_F(WeaponEffects, WhatTheBellowsBlowAtOnceIsOneGust) {
    auto& tracers = Make<BulletTrailsSystem>("Views/Effects/PuffTracer");
    // Emits three shots that fan out from one muzzle and returns how many particles live in the
    // system by then, those of earlier calls included.
    auto blow = [&](const glm::vec3& muzzle) {
        for (float aside : {-0.3f, 0.f, 0.3f})
            tracers.Emit(muzzle, muzzle + glm::vec3(aside, 0, 6));
        return tracers.Object().Find<ParticleSystem>()->Particles().size();
    };
    EXPECT_EQ(blow({0, 1, 0}), 1);
    EXPECT_EQ(blow({5, 1, 0}), 2) << "of somebody else";
    // The first muzzle blows again after time has passed, and this makes a third particle: shots
    // are joined only if they share both the muzzle and the moment.
    tracers.Advance(0.02f);
    EXPECT_EQ(blow({0, 1, 0}), 3);
}

TEST_F(WeaponEffects, ARayReachesItsTargetAndBreaksUpWhereItWasWithout) {
    SceneObject& beam = Make<SceneObject>("Effects/Weapons/Beam");
    // The parent is scaled by 1.2, so the ray has to allow for the scale it inherits, or its end
    // would miss the target.
    beam.MoveTo(Player.Make(R"({"Scale": [1.2, 1.2, 1.2]})"), Keep::Local);
    auto& target = Player.Make(R"({"Position": [3, 0, 4]})").Add<BaseEntityView>();
    WeaponRay ray(beam);
    ray.Update();
    EXPECT_FALSE(beam.IsActive());
    ray.AimTarget = &target;
    ray.Scale = 0.2f;
    ray.Update();
    EXPECT_TRUE(beam.IsActive());
    // The beam's local point (0, 0, 1) is its far end, which must land on the target 5 units away.
    EXPECT_LT(glm::distance(glm::vec3(beam.WorldMatrix() * glm::vec4(0, 0, 1, 1)), {3, 0, 4}), 1e-4);
    // From here the ray has no target. After 4 frames it still reaches the old place but is
    // thinner, and after 16 it is hidden.
    ray.AimTarget = {};
    auto pass = [&](int frames) {
        for (int i = 0; i < frames; i++) {
            Player.Frames();
            ray.Update();
        }
    };
    pass(4);
    EXPECT_TRUE(beam.IsActive());
    EXPECT_LT(glm::distance(glm::vec3(beam.WorldMatrix() * glm::vec4(0, 0, 1, 1)), {3, 0, 4}), 1e-4);
    EXPECT_LT(beam.Scale().x, 0.19f);
    pass(12);
    EXPECT_FALSE(beam.IsActive());

    // The error has to be announced before the ray is made from an object that has no renderer.
    // Such an object is left active, although the ray has no target.
    Player.ExpectError("No renderer for effect");
    WeaponRay(target.Object()).Update();
    EXPECT_TRUE(target.Object().IsActive());
}

TEST_F(WeaponEffects, ABlowLeavesTheWayOfItsWeaponInTheAirForAMoment) {
    SceneObject& weapon = Player.Make("{}");
    auto& swing = Make<MeleeSwing>("Views/Effects/Swing");
    swing.Object().MoveTo(weapon, Keep::Local);
    const auto& trail = *swing.Object().Find<TrailRenderer>();
    // Carries the weapon along a circle of radius 1 in steps of 0.2 radians, one frame each, and
    // returns the points the trail holds afterwards.
    auto sweep = [&] {
        for (int i = 0; i < 12; i++) {
            weapon.SetPosition({std::sin(0.2f * float(i)), 1, std::cos(0.2f * float(i))});
            Player.Frames();
        }
        return trail.Positions();
    };
    EXPECT_TRUE(sweep().empty()) << "he only carries it";
    for (bool isAbility : {false, true}) {
        isAbility ? swing.Sweep(false) : swing.Strike();
        const std::vector<glm::vec3> way = sweep();
        ASSERT_GT(way.size(), 4);
        for (const glm::vec3& place : way)
            EXPECT_NEAR(glm::length(glm::vec2(place.x, place.z)), 1, 0.01f);
        // A second is enough for the trail to vanish, so the next round starts from an empty one.
        Player.Wait(1);
        EXPECT_TRUE(trail.Positions().empty());
    }
}

TEST_F(WeaponEffects, ABeamGrowsAnewEachTime) {
    auto& beam = Make<TelekinesisFx>("Views/Effects/Tether");
    const SceneObject& end = *beam.Object().FindChild("End");
    const auto& line = *beam.Object().Find<LineRenderer>();
    // The second round fails if the length or the opacity of the first is left over.
    for (int i = 0; i < 2; i++) {
        beam.SetBeamEnabled(true);
        EXPECT_EQ(line.ColorGradient.Evaluate(0.5f).A, 0);
        // After a sixth of a second the end is half way to the point 10 units off, and the opacity
        // is at one half as well.
        beam.UpdatePoint({0, 0, 10}, 1.f / 6);
        EXPECT_NEAR(end.Position().z, 5, 1e-3);
        EXPECT_NEAR(line.ColorGradient.Evaluate(0.5f).A, 0.5f, 1e-3);
        beam.UpdatePoint({0, 0, 10}, 1);
        // An update without a point leaves the grown beam's end at 10.
        beam.UpdatePoint({}, 1);
        EXPECT_NEAR(end.Position().z, 10, 1e-3);
        beam.SetBeamEnabled(false);
        EXPECT_FALSE(line.IsRunning());
    }
}

TEST(RollingBall, TurnsByItsWayAndLinesUpWithIt) {
    // A way of pi on a ball of radius 2 is a turn of pi / 2, which brings its top to the front.
    EXPECT_LT(
        glm::distance(RollBall(Math::Identity, {0, 0, glm::pi<float>()}, 2, 0) * Math::Up, Math::Forward),
        1e-4);
    EXPECT_LT(Math::Angle(RollBall(Math::Identity, {}, 1, 3), Math::Identity), 0.01f);
    glm::quat rotation = Math::Identity;
    // Sixty steps of 0.1 along x also turn the ball's own Right axis towards the axle it rolls
    // about, which lies along Forward for this way.
    for (int i = 0; i < 60; i++)
        rotation = RollBall(rotation, {0.1f, 0, 0}, 1, 3);
    EXPECT_LT(Math::Angle(rotation * Math::Right, -Math::Forward), 2);
}

} // namespace
