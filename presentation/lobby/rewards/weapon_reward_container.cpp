#include "presentation/lobby/rewards/weapon_reward_container.h"

#include "client/view_components/states/state_component.h"
#include "engine/rendering/renderer.h"
#include "foundation/extensions/scene_extensions.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(WeaponRewardContainerComponent);

namespace {

/// A weapon's origin is its grip, and hammers are larger than flasks. This lays each straight, with a length
/// of 1 about its middle.
void FitToStand(SceneObject& weapon) {
    auto renderers = weapon.FindAllInTree<MeshRenderer>();
    if (renderers.empty()) return;
    SceneObject& held = renderers.front()->Object();
    held.LocalRotation = {1, 0, 0, 0};
    Bounds bounds = renderers.front()->Model->Bones().front().Bounds;
    float scale = 1 / glm::length(bounds.Max - bounds.Min);
    weapon.LocalScale = glm::vec3(scale);
    weapon.LocalPosition = -(bounds.Min + bounds.Max) / 2.f * scale;
}

} // namespace

void WeaponRewardContainerComponent::OnLoad(SceneObject& loaded) {
    FitToStand(loaded);
    _state->PlayState("RewardSequence");
    if (auto* own = loaded.Find<StateComponent>(); own && own->Has("RewardSequence"))
        own->PlayState("RewardSequence");
    GameObjectExtensions::SetLayerRecursively(loaded, Object().Layer);
}

} // namespace Quarvel
