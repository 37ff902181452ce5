// Particles, trails and routines, which all work without a display.
#include <gmock/gmock.h>

#include "engine/math/steering.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/rendering/effects/ribbons.h"
#include "engine/time/frame_loop.h"
#include "tests/support/player.h"

using namespace Engine;

namespace {

struct Effects : testing::Test {
    Tests::Player Player;

    // The fields are the inside of a JSON object, so callers pass comma-separated pairs without
    // the outer braces.
    ParticleSystem& System(const std::string& fields) {
        return *Player.Make(R"({"Name": "It", "ParticleSystem": {)" + fields + "}}").Find<ParticleSystem>();
    }
};

TEST_F(Effects, AOneShotPlaysUntilTheLastParticleOfItsTreeIsGone) {
    ParticleSystem& flash = System(R"("Burst": 3, "Lifetime": 0.2)");
    // Smoke hangs under the flash, so the one Play call below has to start both. It emits from 0.3
    // s to 0.8 s at 20 a second, which makes 10 particles, and the last is gone by about 1.8 s.
    // The flash's own burst dies after 0.2 s, so at 1 s only the tree as a whole still plays.
    auto& smoke =
        *Player
             .Make(
                 R"({"Name": "It", "ParticleSystem": {"Delay": 0.3, "Duration": 0.5, "Rate": 20, "Lifetime": 1}})",
                 &flash.Object())
             .Find<ParticleSystem>();
    Player.Frames();
    EXPECT_FALSE(flash.IsPlaying());
    flash.Play();
    Player.Frames();
    EXPECT_EQ(flash.Particles().size(), 3);
    Player.Wait(1);
    EXPECT_NEAR(smoke.Particles().size(), 10, 1);
    EXPECT_TRUE(flash.IsPlaying());
    EXPECT_FALSE(flash.IsPlaying(WithChildren::No));
    Player.Wait(0.9);
    EXPECT_FALSE(flash.IsPlaying());
}

TEST_F(Effects, ALoopIsStoppedHiddenOrCleared) {
    ParticleSystem& loop = System(R"("PlaysOnCreate": true, "Loops": true, "Rate": 30, "Lifetime": 0.5)");
    Player.Wait(2);
    loop.SetEnabled(false);
    loop.SetEnabled(true);
    // A steady loop holds rate times lifetime, 30 * 0.5 = 15 particles.
    EXPECT_NEAR(loop.Particles().size(), 15, 1) << "hiding loses nothing";
    loop.Stop();
    Player.Wait(0.25);
    // Half a lifetime after the stop, about half of the 15 are left, since stopping only ends
    // emission.
    EXPECT_NEAR(loop.Particles().size(), 7, 1);
    // Play has no effect while the object is inactive, yet particles are expected after activation
    // without another call to Play.
    loop.Object().SetActive(false);
    loop.Play();
    EXPECT_FALSE(loop.IsPlaying());
    loop.Object().SetActive(true);
    Player.Wait(0.25);
    EXPECT_THAT(loop.Particles(), testing::Not(testing::IsEmpty()));
    loop.Stop(WithChildren::Yes, StopBehavior::StopEmittingAndClear);
    EXPECT_FALSE(loop.IsPlaying());
}

TEST_F(Effects, ParticlesStayBehindOnlyInWorldSpace) {
    for (bool isWorldSpace : {false, true}) {
        ParticleSystem& system = System("");
        system.IsWorldSpace = isWorldSpace;
        system.Emit(1, {.Position = glm::vec3(1, 2, 3), .StartColor = Color(1, 0, 0), .Seed = 77});
        system.Object().LocalPosition.x = 10;
        Player.Frames();
        EXPECT_EQ(system.Particles()[0].Seed, 77);
        EXPECT_EQ(system.Particles()[0].StartColor, Color(1, 0, 0));
        system.Particles()[0].Position.y = 5;
        // The object moved 10 along x after the emission, so a local particle is carried from 1 to
        // 11 while a world one stays at 1. The 5 was written straight into the particle, and the
        // bounds must follow it.
        EXPECT_EQ(system.WorldBounds().Center(), glm::vec3(isWorldSpace ? 1 : 11, 5, 3));
    }
}

TEST_F(Effects, AtAnySpeedTheWorkIsBounded) {
    ParticleSystem& system = System(
        R"("PlaysOnCreate": true, "Loops": true, "Rate": 1e9, "SimulationSpeed": 9999, "MaxParticles": 50)");
    Player.Frames(3);
    EXPECT_EQ(system.Particles().size(), 50);
}

TEST_F(Effects, ATrailFollowsFadesAndJumps) {
    auto& trail =
        *Player.Make(R"({"Name": "It", "TrailRenderer": {"Time": 0.25, "Width": 0}})").Find<TrailRenderer>();
    for (int i = 0; i < 60; i++) {
        trail.Object().LocalPosition.x += 0.2f;
        Player.Frames();
    }
    // Fifteen steps of 0.2 fit into 0.25 s at 60 frames a second, hence 3 of the 12 units
    // travelled. Zero width keeps the ribbon's own thickness out of the bounds.
    EXPECT_NEAR(trail.WorldBounds().Size().x, 3, 0.25);
    // The assignment inside the argument moves the object too, so points and object meet at one
    // place and no streak is drawn across the gap.
    trail.MoveAllPoints(trail.Object().LocalPosition = {50, 0, 0});
    Player.Frames();
    EXPECT_EQ(trail.WorldBounds().Size().x, 0);
    trail.IsEmitting = false;
    Player.Wait(0.3);
    EXPECT_TRUE(trail.WorldBounds().IsEmpty());
}

TEST_F(Effects, ATrailBendsSmoothly) {
    auto& trail = *Player.Make(R"({"Name": "It", "TrailRenderer": {"Width": 0}})").Find<TrailRenderer>();
    for (glm::vec3 corner : {glm::vec3(0), glm::vec3(1, 0, 0), glm::vec3(1, 1, 0), glm::vec3(0, 1, 0)}) {
        trail.Object().LocalPosition = corner;
        Player.Frames();
    }
    const glm::vec3 size = trail.WorldBounds().Size();
    // Straight segments would measure exactly 1, so anything above shows a curve bulging past the
    // corners.
    EXPECT_TRUE(size.x > 1.1f && size.x < 1.5f) << "through the corners of a square it goes round";
    EXPECT_EQ(size.z, 0);
}

TEST(Steering, TakesTheShorterWay) {
    float velocity = 0;
    // From 350 to 10 the short way is 20 up through 360, not 340 down, so the first step must
    // rise.
    EXPECT_GT(Math::SmoothDampAngle(350, 10, velocity, 0.1f, 1000, 0.02f), 350);
    // The second target is directly opposite, where the cross product is zero and gives no axis to
    // turn about.
    for (glm::vec3 to : {glm::vec3(0, 3, 4), glm::vec3(-5, 0, 0), glm::vec3(5, 0, 0)})
        EXPECT_LT(glm::distance(Math::FromToRotation({2, 0, 0}, to) * glm::vec3(5, 0, 0), to), 1e-4);
    EXPECT_EQ(Math::FromToRotation({1, 0, 0}, {}), Math::Identity);
}

} // namespace
