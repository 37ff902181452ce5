/*
 * Measures how often a running hero has a foot at rest on the floor, with the foothold and
 * without. Each frame moves and turns him, poses him, applies the gait and last the foothold, then
 * compares both feet with the frame before. The run without it is the control, which shows that
 * the gait alone does not hold the feet.
 */
#include "presentation/match_views/characters/foothold.h"

#include <gtest/gtest.h>

#include "engine/math/rotation.h"
#include "presentation/match_views/characters/gait.h"
#include "tests/presentation/match_views/armed_hero.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Quarvel;

namespace {

/// A share of the frames of a run that is slower than his steps, and a curve.
float StandsOnAFoot(const std::string& name, bool hasFoothold) {
    constexpr float frame = 1 / 60.f, still = 0.003f; // seconds, and metres
    Tests::ArmedHero hero(name);
    const auto& gait = *Assets::Load<Gait>("Heroes/" + name + "/Gait");
    Foothold foothold;
    hero.Animation->SetFloat(EAnimationParameter::ForwardSpeed, 1);
    std::array<glm::vec3, 2> before;
    int frames = 0, stands = 0;
    for (int i = 0; i < 180; i++) {
        SceneObject& object = hero.Info.Object();
        object.LocalRotation = Math::FromEuler({0, 60 * frame, 0}) * object.LocalRotation;
        // About 9 centimetres a frame, against the 3 millimetres that count as still.
        object.LocalPosition += object.LocalRotation * glm::vec3(0, 0, 5.6f * frame);
        hero.Pose(frame * gait.Pace({0, 1}));
        gait.Apply(hero.Body(), {0, 1});
        if (hasFoothold) foothold.Apply(hero.Body(), Math::Up, true, frame);
        const std::array feet{hero.Bone(SkeletonSlot::FootLeft).Position(),
                              hero.Bone(SkeletonSlot::FootRight).Position()};
        auto moved = [&](int foot) {
            const glm::vec3 step = feet[foot] - before[foot];
            return std::hypot(step.x, step.z);
        };
        // The first 61 frames let the run settle and fill before, which has no value until then.
        // Of the 119 left, a share above 0.25 takes at least 30.
        if (i > 60) {
            frames++;
            // The smaller step decides, so one standing foot is enough.
            stands += std::min(moved(0), moved(1)) < still;
        }
        before = feet;
    }
    return static_cast<float>(stands) / static_cast<float>(frames);
}

TEST(Foothold, AFootStaysWhereItCameDownWhateverHeDoesMeanwhile) {
    Tests::Player player;
    for (const std::string& name : Tests::HeroNames) {
        EXPECT_LT(StandsOnAFoot(name, false), 0.1f) << name;
        EXPECT_GT(StandsOnAFoot(name, true), 0.25f) << name;
    }
}

} // namespace
