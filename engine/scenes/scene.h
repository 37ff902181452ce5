// Scenes: trees of living objects, read from content/Scenes. The main loop calls their components.
#pragma once

#include "engine/core/event.h"
#include "engine/scenes/scene_object.h"

namespace Engine {

class Scene : public Referable {
public:
    explicit Scene(std::string name) : Name(std::move(name)) {}

    const std::string Name;
    /// Not an object of its own, but what the root objects are the children of.
    SceneObject Top;

    /// From now on the objects live.
    void Open();
};

namespace Scenes {

/// Adds the scene to those that are loaded. Throws when there is no such scene.
Scene& Load(std::string_view name);
/// Takes effect at the end of the frame, like all destruction.
void Unload(Scene& scene);
/// In the order of loading.
std::vector<Scene*> Loaded();
/// Null when no scene of this name is loaded.
Scene* Find(std::string_view name);

/// New root objects belong here: the scene loaded first, unless another one was chosen.
Scene& Active();
void SetActive(Scene& scene);

/// Makes the object a root object that outlives the scenes.
void KeepAcrossLoads(SceneObject& object);

} // namespace Scenes

/// Copies the object, or template, with everything below it. References between its parts lead to the copies;
/// only authored fields are copied. The copy stands below the parent, else in the active scene.
SceneObject& Instantiate(const SceneObject& original, SceneObject* parent = nullptr);
/// The same for the object of a component; gives the copy's component.
template<class T>
requires std::is_base_of_v<SceneComponent, T> T& Instantiate(const T& original,
                                                             SceneObject* parent = nullptr) {
    SceneObject& object = original.Object();
    std::size_t index = 0;
    while (object.Components()[index].get() != &original)
        index++;
    return static_cast<T&>(*Instantiate(object, parent).Components()[index]);
}

/// At the end of the frame; until then everything goes on.
void Destroy(SceneObject& object);
void Destroy(SceneComponent& component);
/// Destroys the object, if it is still there, when this is dropped.
[[nodiscard]] Subscription DestroyOnRelease(SceneObject& object);

} // namespace Engine
