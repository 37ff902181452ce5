/*
 * Checks that a hero's muzzle keeps pointing at a target while firing and running animations move
 * the body. In each frame the animation is posed first, then the body is turned by the aim, then
 * the second hand goes to its grip if the weapon has one. The angle is measured after all three,
 * so neither the pose nor the hands may spoil the aim.
 */
#include "presentation/match_views/characters/weapon_aim.h"

#include <gtest/gtest.h>

#include "engine/math/rotation.h"
#include "presentation/match_views/characters/both_hands.h"
#include "tests/presentation/match_views/armed_hero.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Quarvel;

namespace {

TEST(WeaponAim, BarrelsPointAtTheTargetThroughRecoilAndRuns) {
    Tests::Player player;
    for (const std::string& name : Tests::HeroNames) {
        Tests::ArmedHero hero(name);
        const SceneObject &muzzle = *hero.Weapon.BulletStartPoint, *grip = hero.Weapon.SecondGrip.Get();
        hero.Animation->SetFloat(EAnimationParameter::AimWeight, 1);
        hero.Animation->SetFloat(EAnimationParameter::ForwardSpeed, 1);

        for (glm::vec3 target : {glm::vec3(0, 1, 8), {-4, 3, 6}, {4, 0, 6}}) {
            // One shot per target, followed by 15 steps of 0.02 s, checks 0.3 s of its recoil.
            hero.Animation->SetTrigger(EAnimationParameter::Fire);
            for (int i = 0; i < 15; i++) {
                hero.Pose(0.02f);
                PointWeapon(hero.Body(), muzzle, target, 1);
                if (grip) HoldWithBothHands(hero.Body(), *grip, 1);
                const glm::vec3 way = glm::normalize(target - muzzle.Position());
                EXPECT_GT(glm::dot(way, muzzle.Rotation() * Math::Forward), 0.99f) // 8 degrees
                    << name << " at " << target.x;
            }
        }
    }
}

} // namespace
