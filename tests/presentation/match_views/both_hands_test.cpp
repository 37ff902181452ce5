/*
 * Moves an armed hero forward, sideways, back and forward with aim, and once each pose has settled
 * puts his left hand on the weapon's second grip. The hand has to arrive there while weapon and
 * head keep their direction.
 */
#include "presentation/match_views/characters/both_hands.h"

#include <gtest/gtest.h>

#include "engine/math/rotation.h"
#include "tests/presentation/match_views/armed_hero.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Quarvel;

namespace {

TEST(BothHands, HoldAWeaponThatIsMadeForTwoAndItStaysOnTheAim) {
    Tests::Player player;
    Tests::ArmedHero hero("Shrike");
    const SceneObject &grip = *hero.Weapon.SecondGrip, &hand = hero.Bone(SkeletonSlot::HandLeft),
                      &head = hero.Bone(SkeletonSlot::Head);
    for (glm::vec3 way : {glm::vec3(0, 1, 0), {0.8f, 0, 0}, {-0.8f, 0, 0}, {0, -0.7f, 0}, {0, 0.7f, 1}}) {
        hero.Animation->SetFloat(EAnimationParameter::StrafeSpeed, way.x);
        hero.Animation->SetFloat(EAnimationParameter::ForwardSpeed, way.y);
        hero.Animation->SetFloat(EAnimationParameter::AimWeight, way.z);
        for (int i = 0; i < 60; i++) {
            hero.Pose(0.02f);
            // The first 30 poses, 0.6 seconds, leave time for the blend from the previous way.
            if (i < 30) continue;
            // Both are copied before the call, since grip and head are live objects that show the
            // new pose afterwards.
            const glm::quat aim = grip.Rotation(), face = head.Rotation();
            HoldWithBothHands(hero.Body(), grip, 1);
            EXPECT_LT(glm::distance(hand.Position(), grip.Position()), 0.25f) // as big as his mitt
                << way.x << ' ' << way.y << ' ' << way.z;
            EXPECT_LT(Math::Angle(aim, grip.Rotation()), 1);
            EXPECT_LT(Math::Angle(face, head.Rotation()), 1);
        }
    }
}

} // namespace
