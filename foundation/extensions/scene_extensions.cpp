/*
 * Resets, copies and searches scene objects, and switches a component on or off after a delay.
 */
#include "foundation/extensions/scene_extensions.h"

#include "engine/time/frame_loop.h"

namespace Quarvel::GameObjectExtensions {

using Engine::SceneObject;

void PutOnParent(SceneObject& object, bool active) {
    object.LocalPosition = glm::vec3(0);
    object.LocalRotation = glm::quat(1, 0, 0, 0);
    object.LocalScale = glm::vec3(1);
    object.SetActive(active);
}

// The reset comes after the copying, so the original's local position, rotation and scale are not
// carried over.
SceneObject& Instantiate(const SceneObject& original, SceneObject* parent, bool active) {
    SceneObject& copy = Engine::Instantiate(original, parent);
    PutOnParent(copy, active);
    return copy;
}

void SetLayerRecursively(SceneObject& object, int layer) {
    for (SceneObject* part : object.Tree(Engine::Inactive::Include))
        part->Layer = layer;
}

std::vector<SceneObject*> FindAllRootObjects() {
    std::vector<SceneObject*> roots;
    for (Engine::Scene* scene : Engine::Scenes::Loaded())
        for (const auto& root : scene->Top.Children())
            if (root->IsActive()) roots.push_back(root.get());
    return roots;
}

// The component may be destroyed during the wait, so the Ref is tested only afterwards, and
// nothing happens if it is gone.
Engine::Task<> DelayedEnable(Engine::Ref<Engine::SceneComponent> behaviour, bool value, float time) {
    co_await Engine::MainLoop().After(time);
    if (behaviour) behaviour->SetEnabled(value);
}

} // namespace Quarvel::GameObjectExtensions
