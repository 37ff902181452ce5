/*
 * Builds a hero from the assets kept under his name, binds the weapon to its slot on his skeleton,
 * and writes his animation's pose over his bones whenever a test asks.
 */
#include "tests/presentation/match_views/armed_hero.h"

#include "engine/scenes/scene.h"

namespace Tests {

using namespace Engine;
using namespace Quarvel;

namespace {

template<class T>
T& Make(const std::string& path) {
    return *Instantiate(*Assets::Load<SceneObject>(path)).template Find<T>();
}

} // namespace

ArmedHero::ArmedHero(const std::string& name)
    : Info(Make<BaseCharacterInfo>("Heroes/" + name + "/Skin")),
      Weapon(Make<WeaponViewSettings>("Heroes/" + name + "/Weapon")),
      Animation(Assets::Load<BaseAnimationController>("Animation/" + name + "/Hero")->Create()) {
    Info.Init(CharacterStateType::Core);
    Body().BindTransform(Weapon.SkeletonSlot, Weapon.Object());
    Animation->SetBool(EAnimationParameter::IsGrounded, true);
}

void ArmedHero::Pose(float seconds) {
    // Zero leaves the clip where it is, so the last result is written again.
    if (seconds > 0) Animation->Update(seconds);
    Body().SetResult(Animation->LastSimulationResult());
}

} // namespace Tests
