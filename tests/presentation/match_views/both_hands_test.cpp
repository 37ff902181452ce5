#include "presentation/match_views/characters/both_hands.h"

#include <gtest/gtest.h>

#include "engine/math/rotation.h"
#include "foundation/characters/animation_controller.h"
#include "presentation/match_views/abilities/ability_view.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Quarvel;

namespace {

TEST(BothHands, HoldAWeaponThatIsMadeForTwoAndItStaysOnTheAim) {
    Tests::Player player;
    for (const char* name : {"Kestrel", "Lynx", "Pangolin", "Shrike"}) {
        const std::string folder = std::string("Heroes/") + name;
        auto& hero = *Instantiate(*Assets::Load<SceneObject>(folder + "/Skin")).Find<BaseCharacterInfo>();
        hero.Init(CharacterStateType::Core);
        const CharacterRuntimeInfo& body = *hero.RuntimeInfo();
        const auto& weapon =
            *Instantiate(*Assets::Load<SceneObject>(folder + "/Weapon")).Find<WeaponViewSettings>();
        body.BindTransform(weapon.SkeletonSlot, weapon.Object());
        const SceneObject& grip = *weapon.SecondGrip;
        auto animation =
            Assets::Load<BaseAnimationController>("Animation/" + std::string(name) + "/Hero")->Create();
        animation->SetBool(EAnimationParameter::IsGrounded, true);

        for (glm::vec3 way : {glm::vec3(0, 1, 0), {0.8f, 0, 0}, {-0.8f, 0, 0}, {0, -0.7f, 0}, {0, 0.7f, 1}}) {
            animation->SetFloat(EAnimationParameter::StrafeSpeed, way.x);
            animation->SetFloat(EAnimationParameter::ForwardSpeed, way.y);
            animation->SetFloat(EAnimationParameter::AimWeight, way.z);
            for (int i = 0; i < 60; i++) {
                animation->Update(0.02f);
                body.SetResult(animation->LastSimulationResult());
                if (i < 30) continue;
                const SceneObject& hand = *body.TryGetTransform(SkeletonSlot::HandLeft);
                const glm::quat aim = grip.Rotation();
                const glm::quat face = body.TryGetTransform(SkeletonSlot::Head)->Rotation();
                HoldWithBothHands(body, grip, 1);
                EXPECT_LT(glm::distance(hand.Position(), grip.Position()), 0.25f) // as big as his mitt
                    << name << ' ' << way.x << ' ' << way.y << ' ' << way.z;
                EXPECT_LT(Math::Angle(aim, grip.Rotation()), 1) << name;
                EXPECT_LT(Math::Angle(face, body.TryGetTransform(SkeletonSlot::Head)->Rotation()), 1) << name;
            }
        }
    }
}

} // namespace
