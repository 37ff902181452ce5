// Shorthands over scene objects that views, controls and the start of scenes share.
#pragma once

#include "engine/scenes/scene.h"
#include "engine/tasks/task.h"

namespace Quarvel {

namespace GameObjectExtensions {

/// Puts the object on its parent's own place.
void PutOnParent(Engine::SceneObject& object, bool active);

/// A copy that stands there.
Engine::SceneObject& Instantiate(const Engine::SceneObject& original, Engine::SceneObject* parent,
                                 bool active);
/// The same for the object of a component; gives the copy's component.
template<class T>
requires std::is_base_of_v<Engine::SceneComponent, T> T&
Instantiate(const T& original, Engine::SceneObject* parent, bool active) {
    T& copy = Engine::Instantiate(original, parent);
    PutOnParent(copy.Object(), active);
    return copy;
}

/// Of the object and everything below it.
void SetLayerRecursively(Engine::SceneObject& object, int layer);

/// The active root objects of all loaded scenes.
std::vector<Engine::SceneObject*> FindAllRootObjects();

/// On those root objects and below them, inactive ones included.
template<class T>
std::vector<T*> FindAllObjects() {
    std::vector<T*> all;
    for (Engine::SceneObject* root : FindAllRootObjects())
        for (T* found : root->FindAllInTree<T>(Engine::Inactive::Include))
            all.push_back(found);
    return all;
}

/// The active ones below the component's object, not those on it.
template<class T>
std::vector<T*> GetComponentsOnlyInChildren(const Engine::SceneComponent& behaviour) {
    std::vector<T*> all;
    for (const auto& child : behaviour.Object().Children())
        for (T* found : child->FindAllInTree<T>(Engine::Inactive::Skip))
            all.push_back(found);
    return all;
}

/// After `time` seconds of the game. Dropping the task leaves the switch as it is.
Engine::Task<> DelayedEnable(Engine::Ref<Engine::SceneComponent> behaviour, bool value, float time);

} // namespace GameObjectExtensions

namespace SceneExtensions {

/// Of the first root object that carries a T itself, or null.
template<class T>
T* GetComponentInRoot(const Engine::Scene& scene) {
    for (const auto& root : scene.Top.Children())
        if (T* found = root->Find<T>()) return found;
    return nullptr;
}

/// The first active T in the scene, or null.
template<class T>
T* GetComponentInChildren(const Engine::Scene& scene) {
    for (const auto& root : scene.Top.Children())
        if (T* found = root->FindInTree<T>(Engine::Inactive::Skip)) return found;
    return nullptr;
}

} // namespace SceneExtensions

} // namespace Quarvel
