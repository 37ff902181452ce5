#include "presentation/match_views/characters/weapon_aim.h"

#include <gtest/gtest.h>

#include "engine/math/rotation.h"
#include "foundation/characters/animation_controller.h"
#include "presentation/match_views/abilities/ability_view.h"
#include "presentation/match_views/characters/both_hands.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Quarvel;

namespace {

TEST(WeaponAim, BarrelsPointAtTheTargetThroughRecoilAndRuns) {
    Tests::Player player;
    for (const char* name :
         {"Kestrel", "Bulwark", "Lynx", "Shrike", "Willow", "Corona", "Pangolin", "Magpie", "Wisp"}) {
        const std::string folder = std::string("Heroes/") + name;
        auto& hero = *Instantiate(*Assets::Load<SceneObject>(folder + "/Skin")).Find<BaseCharacterInfo>();
        hero.Init(CharacterStateType::Core);
        const CharacterRuntimeInfo& body = *hero.RuntimeInfo();
        const auto& weapon =
            *Instantiate(*Assets::Load<SceneObject>(folder + "/Weapon")).Find<WeaponViewSettings>();
        body.BindTransform(weapon.SkeletonSlot, weapon.Object());
        auto animation =
            Assets::Load<BaseAnimationController>("Animation/" + std::string(name) + "/Hero")->Create();
        animation->SetBool(EAnimationParameter::IsGrounded, true);
        animation->SetFloat(EAnimationParameter::AimWeight, 1);
        animation->SetFloat(EAnimationParameter::ForwardSpeed, 1);

        for (glm::vec3 target : {glm::vec3(0, 1, 8), {-4, 3, 6}, {4, 0, 6}}) {
            animation->SetTrigger(EAnimationParameter::Fire);
            for (int i = 0; i < 15; i++) {
                animation->Update(0.02f);
                body.SetResult(animation->LastSimulationResult());
                PointWeapon(body, *weapon.BulletStartPoint, target, 1);
                if (weapon.SecondGrip) HoldWithBothHands(body, *weapon.SecondGrip, 1);
                const SceneObject& muzzle = *weapon.BulletStartPoint;
                const glm::vec3 way = glm::normalize(target - muzzle.Position());
                EXPECT_GT(glm::dot(way, muzzle.Rotation() * Math::Forward), 0.99f) // 8 degrees
                    << name << " at " << target.x;
            }
        }
    }
}

} // namespace
