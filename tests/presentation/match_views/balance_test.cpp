/*
 * Checks what Balance does to a hero's feet, pelvis and chest on top of his animated pose. Go
 * moves and turns his object by one frame's share, writes the pose, applies Balance and only then
 * calls the test's look, which therefore sees the finished frame. Balance carries its state from
 * frame to frame, so the tests let some time pass before they measure, beginning with the half
 * second in the constructor.
 */
#include "presentation/match_views/characters/balance.h"

#include <gtest/gtest.h>

#include "engine/math/rotation.h"
#include "tests/presentation/match_views/armed_hero.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Quarvel;

namespace {

/// A hero who stands, while the test moves and turns him.
struct StandingHero : Tests::ArmedHero {
    static constexpr float Frame = 1 / 60.f;
    Balance Feet;

    explicit StandingHero(const std::string& name) : ArmedHero(name) { Go({}, 0, 0.5f); }

    glm::vec3 Place(SkeletonSlot slot) const { return Bone(slot).Position(); }
    // The z of the chest's up vector is the sine of its tilt: 0.15 is about 9 degrees. It means
    // ahead only while he faces along z.
    float LeanAhead() const { return (Bone(SkeletonSlot::Chest).Rotation() * Math::Up).z; }

    void Go(glm::vec3 velocity, float turning, float seconds, const std::function<void()>& look = {}) {
        SceneObject& object = Info.Object();
        for (float time = 0; time < seconds; time += Frame) {
            object.LocalPosition += velocity * Frame;
            // Turning is in degrees a second, so 400 gives about 6.7 degrees a frame. The velocity
            // is not turned with him.
            object.LocalRotation = Math::FromEuler({0, turning * Frame, 0}) * object.LocalRotation;
            Pose(Frame);
            Feet.Apply(Body(), true, Frame);
            if (look) look();
        }
    }
};

TEST(Balance, WhoTurnsOnTheSpotStepsAndNoFootSlides) {
    Tests::Player player;
    for (const char* name :
         {"Bulwark", "Corona", "Kestrel", "Lynx", "Magpie", "Pangolin", "Shrike", "Willow"}) {
        for (float turning : {40.f, -150.f, 400.f}) {
            StandingHero hero(name);
            constexpr std::array feet{SkeletonSlot::FootLeft, SkeletonSlot::FootRight};
            std::array<int, 2> steps{};
            std::array<bool, 2> isLifted{};
            std::array<glm::vec3, 2> before{hero.Place(feet[0]), hero.Place(feet[1])};
            const std::array<glm::vec3, 2> rest = before;
            hero.Go({}, turning, 2, [&] {
                for (int i = 0; i < 2; i++) {
                    const glm::vec3 place = hero.Place(feet[i]);
                    // The exchange stores this frame's state and returns the last one, so a step
                    // counts once, as the foot leaves the floor. Lifted means more than 4 mm above
                    // its rest.
                    const bool wasLifted = std::exchange(isLifted[i], place.y > rest[i].y + 0.004f);
                    steps[i] += isLifted[i] && !wasLifted;
                    // A foot must have been down in both frames to be held to its place; one that
                    // has just landed has rightly moved.
                    if (!isLifted[i] && !wasLifted) {
                        EXPECT_LT(glm::distance(place, before[i]), 0.01f) << name << ' ' << turning;
                    }
                    before[i] = place;
                }
            });
            // In two seconds 40 degrees a second make 80 in all, enough for one step of each foot,
            // while 150 make 300 and need three.
            EXPECT_GE(std::min(steps[0], steps[1]), std::abs(turning) > 100 ? 3 : 1)
                << name << ' ' << turning;
        }
    }
}

TEST(Balance, FeetStandOnASlopeAsTheyDoOnEvenFloor) {
    Tests::Player player;
    for (const char* name : {"Bulwark", "Kestrel", "Lynx"}) {
        StandingHero hero(name);
        constexpr std::array feet{SkeletonSlot::FootLeft, SkeletonSlot::FootRight};
        const std::array even{hero.Place(feet[0]).y, hero.Place(feet[1]).y};
        for (const glm::vec3& way : {Math::Right, Math::Forward, -Math::Right, -Math::Forward}) {
            hero.Feet.StandOn(glm::normalize(Math::Up + 0.27f * way));
            hero.Go({}, 0, 0.5f);
            for (int i = 0; i < 2; i++) {
                const glm::vec3 foot = hero.Place(feet[i]);
                // The slope falls by 0.27 m for each metre along way, about 15 degrees. A foot 0.2
                // m that way stands 0.054 m lower, and adding this back must give its height on
                // even floor.
                EXPECT_NEAR(foot.y + 0.27f * glm::dot(foot, way), even[i], 0.015f) << name;
            }
        }
    }
}

TEST(Balance, NoSoleSinksIntoTheFloorAsHeLands) {
    Tests::Player player;
    for (const std::string& name : Tests::HeroNames) {
        StandingHero hero(name);
        hero.Pose(StandingHero::Frame);
        hero.Bone(SkeletonSlot::Pelvis).LocalPosition.y -= 0.3f; // his legs are still stretched
        // A single frame has to be enough: the legs must bend at once, not ease into it.
        hero.Feet.Apply(hero.Body(), true, StandingHero::Frame);
        for (SkeletonSlot foot : {SkeletonSlot::FootLeft, SkeletonSlot::FootRight})
            EXPECT_GT(hero.Place(foot).y, 0.05f) << name;
    }
}

TEST(Balance, WhoGathersHimselfBendsHisKneesAndStraightensOnFeetThatStay) {
    Tests::Player player;
    StandingHero hero("Shrike");
    const float usual = hero.Place(SkeletonSlot::Pelvis).y;
    const glm::vec3 foot = hero.Place(SkeletonSlot::FootRight);
    float low = usual, high = usual;
    hero.Feet.Gather(2);
    hero.Go({}, 0, 0.6f, [&] {
        low = std::min(low, hero.Place(SkeletonSlot::Pelvis).y);
        high = std::max(high, hero.Place(SkeletonSlot::Pelvis).y);
        const glm::vec3 moved = hero.Place(SkeletonSlot::FootRight) - foot; // he may go on tiptoe
        EXPECT_LT(glm::length(glm::vec2(moved.x, moved.z)), 0.01f);
    });
    EXPECT_LT(low, usual - 0.07f);
    EXPECT_GT(high, usual + 0.02f);
    hero.Go({}, 0, 1.5f);
    EXPECT_NEAR(hero.Place(SkeletonSlot::Pelvis).y, usual, 0.02f);
}

TEST(Balance, WhoIsDrivenFromHisPlaceTakesHisFeetAlongAndComesBack) {
    Tests::Player player;
    StandingHero hero("Bulwark");
    constexpr std::array bones{SkeletonSlot::Pelvis, SkeletonSlot::FootLeft, SkeletonSlot::FootRight};
    std::array<glm::vec3, 3> rest;
    std::ranges::transform(bones, rest.begin(), [&](SkeletonSlot bone) { return hero.Place(bone); });
    hero.Info.Object().LocalRotation = Math::FromEuler({0, 90, 0});
    hero.Go({}, 0, 1);
    // The same hero is first pushed 0.3 m back and then released, so the second round proves that
    // he returns.
    for (float back : {0.3f, 0.f}) {
        hero.Feet.StandAside({0, 0, -back}); // seen from him, who now looks to the right
        hero.Go({}, 0, 1);
        for (int i = 0; i < 3; i++) {
            const glm::vec3 there = Math::FromEuler({0, 90, 0}) * rest[i] - back * Math::Right;
            EXPECT_LT(glm::distance(hero.Place(bones[i]), there), 0.12f) << back << ' ' << i;
        }
    }
}

TEST(Balance, ABodyLeansIntoItsStartAndAgainstItsStopAndComesToRest) {
    Tests::Player player;
    StandingHero hero("Kestrel");
    const float upright = hero.LeanAhead();
    hero.Go({0, 0, 6}, 0, 0.15f);
    EXPECT_GT(hero.LeanAhead(), upright + 0.15f);
    // At a steady speed he stands upright again: the lean answers to a change of speed, not to
    // speed itself.
    hero.Go({0, 0, 6}, 0, 1.5f);
    EXPECT_NEAR(hero.LeanAhead(), upright, 0.08f);
    hero.Go({}, 0, 0.15f);
    EXPECT_LT(hero.LeanAhead(), upright - 0.15f);
    hero.Go({}, 0, 2);
    EXPECT_NEAR(hero.LeanAhead(), upright, 0.08f);

    // Taken for movement, 20 m in one frame would be 1200 m a second and throw him over.
    hero.Info.Object().LocalPosition.z += 20;
    hero.Go({}, 0, 0.1f);
    EXPECT_NEAR(hero.LeanAhead(), upright, 0.08f) << "he was put there";
}

} // namespace
