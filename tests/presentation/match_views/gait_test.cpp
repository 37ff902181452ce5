/*
 * Checks each packaged gait on its own hero's skeleton and compares how high light and heavy
 * heroes rise. Every frame is first posed and then handed to the gait, so bones read between the
 * two calls show what the gait itself changes. The hero is never moved along, so his speed over
 * the floor has to be read from the foot that carries him.
 */
#include "presentation/match_views/characters/gait.h"

#include <gtest/gtest.h>

#include "foundation/characters/character_settings.h"
#include "tests/presentation/match_views/armed_hero.h"
#include "tests/support/packaged_paths.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Quarvel;

namespace {

/// Every hero's way of running, on his own body.
TEST(Gait, FeetStayOnTheFloorAndHeadAndWeaponKeepTheirDirection) {
    Tests::Player player;
    const float fullSpeed =
        Assets::Load<QuarvelAnimationGameplaySettingsPreset>("Animation/HeroGameplay")->MovementSpeed.Forward;
    for (const std::string& path : Tests::PackagedPaths("Heroes")) {
        if (!path.ends_with("/Gait")) continue;
        // "Heroes/Lynx/Gait" gives "Lynx", so a gait added to the package is tested without a
        // change here.
        const std::string name = std::filesystem::path(path).parent_path().filename();
        const auto& gait = *Assets::Load<Gait>(path);
        Tests::ArmedHero hero(name);

        for (glm::vec2 way : {glm::vec2(0, 1), {0, 0.7f}, {0.7f, 0.7f}, {-1, 0}, {0, -0.7f}}) {
            hero.Animation->SetFloat(EAnimationParameter::StrafeSpeed, way.x);
            hero.Animation->SetFloat(EAnimationParameter::ForwardSpeed, way.y);
            constexpr float frame = 0.01f;
            // The height of 9 is a start that the first midpoint replaces.
            glm::vec3 before{0}, lowest{0, 9, 0}, velocity{0};
            for (int i = 0; i < 250; i++) {
                hero.Pose(frame * gait.Pace(way));
                const auto turnOf = [&](SkeletonSlot slot) { return hero.Bone(slot).Rotation(); };
                const glm::quat head = turnOf(SkeletonSlot::Head), weapon = turnOf(SkeletonSlot::HandRight);
                gait.Apply(hero.Body(), way);
                // A quaternion and its negative are the same turn, hence the absolute value;
                // 0.9999 allows about 1.6 degrees.
                ASSERT_GT(std::abs(glm::dot(head, turnOf(SkeletonSlot::Head))), 0.9999f) << name;
                ASSERT_GT(std::abs(glm::dot(weapon, turnOf(SkeletonSlot::HandRight))), 0.9999f) << name;

                const glm::vec3 foot = hero.Bone(SkeletonSlot::FootLeft).Position();
                if (i > 100 && way.x == 0) {
                    EXPECT_GT(hero.Bone(SkeletonSlot::FootRight).Position().x - foot.x, 0.3f)
                        << name << " has one leg for who sees his back";
                }
                // Sums are compared instead of halves: heights of 0.06 and 0.04 have their
                // midpoint at 0.05 and win if 0.10 is less than twice the lowest. The velocity
                // between the same two frames is kept with it.
                if (i > 100 && foot.y + before.y < 2 * lowest.y) {
                    lowest = (foot + before) / 2.f;
                    velocity = (foot - before) / frame;
                }
                before = foot;
            }
            EXPECT_NEAR(lowest.y, 0.06f, 0.05f) << name;
            // The foot on the floor has to go back as fast as he would go on, so the sum is near
            // zero: for (0, 0.7) its z speed should be about -0.7 of full speed. The margin is a
            // share of full speed, for slow ways too.
            EXPECT_LT(glm::length(glm::vec2(velocity.x, velocity.z) + way * fullSpeed), 0.15f * fullSpeed)
                << name << ' ' << way.x << ' ' << way.y;
        }
    }
}

TEST(Gait, TheHeavyHardlyLeaveTheFloorAndTheLightFly) {
    Tests::Player player;
    auto highest = [](const std::string& name) { // of the foot that is lower
        const auto& gait = *Assets::Load<Gait>("Heroes/" + name + "/Gait");
        Tests::ArmedHero hero(name);
        hero.Animation->SetFloat(EAnimationParameter::ForwardSpeed, 1);
        float highest = 0;
        for (int i = 0; i < 250; i++) {
            hero.Pose(0.01f);
            gait.Apply(hero.Body(), {0, 1});
            const auto height = [&](SkeletonSlot foot) { return hero.Bone(foot).Position().y; };
            // Taking the lower foot makes the value rise only while both are up.
            if (i > 100)
                highest = std::max(highest,
                                   std::min(height(SkeletonSlot::FootLeft), height(SkeletonSlot::FootRight)));
        }
        return highest;
    };
    for (const char* heavy : {"Bulwark", "Pangolin"})
        for (const char* light : {"Lynx", "Willow"})
            EXPECT_GT(highest(light), highest(heavy) + 0.05f) << light << ' ' << heavy;
}

} // namespace
