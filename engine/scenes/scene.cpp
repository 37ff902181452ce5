/*
 * Loads, finds and unloads scenes, and copies and destroys what stands in them. SceneLoop holds
 * the list of scenes and the chosen active one, and carries out the destruction asked for here.
 * Objects without a scene count as templates: they can be copied, but destroying them throws.
 */
#include "engine/scenes/scene.h"

#include "engine/scenes/assets.h"
#include "engine/scenes/content_reader.h"
#include "engine/scenes/scene_loop.h"
#include "engine/scenes/tree_copy.h"

namespace Engine {

void Scene::Open() {
    // From here on Scene() finds this scene from everywhere below; without it Refresh would return
    // at once.
    Top._scene = this;
    Top.Refresh();
}

Scene& Scenes::Load(std::string_view name) {
    auto loaded = std::make_unique<Scene>(std::string(name));
    ContentReader reader(Assets::Root() / "Scenes" / (std::string(name) + ".json"));
    reader.MakeScene(loaded->Top);
    reader.Fill();
    // The objects are filled in before Open wakes them, and if the reader throws, the list is
    // untouched.
    Scene& scene = *SceneLoop::Get().Scenes.emplace_back(std::move(loaded));
    scene.Open();
    return scene;
}

void Scenes::Unload(Scene& scene) {
    SceneLoop::Get().DestroyAtEndOfFrame(scene);
}

std::vector<Scene*> Scenes::Loaded() {
    std::vector<Scene*> loaded;
    for (auto& scene : SceneLoop::Get().Scenes)
        loaded.push_back(scene.get());
    return loaded;
}

Scene* Scenes::Find(std::string_view name) {
    for (Scene* scene : Loaded()) {
        if (scene->Name == name) return scene;
    }
    return nullptr;
}

Scene& Scenes::Active() {
    SceneLoop& loop = SceneLoop::Get();
    // Without a chosen scene the first on the list serves, and an empty list gets a new one.
    if (loop.Active) return *loop.Active;
    if (loop.Scenes.empty()) loop.Scenes.emplace_back(std::make_unique<Scene>("Untitled"))->Open();
    return *loop.Scenes.front();
}

void Scenes::SetActive(Scene& scene) {
    SceneLoop::Get().Active = &scene;
}

void Scenes::KeepAcrossLoads(SceneObject& object) {
    object.MoveTo(SceneLoop::Get().Kept.Top);
}

SceneObject& Instantiate(const SceneObject& original, SceneObject* parent) {
    SceneObject& place = parent ? *parent : Scenes::Active().Top;
    return place.Adopt(TreeCopy::Make(original));
}

void Destroy(SceneObject& object) {
    if (!object.Scene()) throw std::logic_error("a template can't be destroyed: " + object.Name);
    SceneLoop::Get().DestroyAtEndOfFrame(object);
}

Subscription DestroyOnRelease(SceneObject& object) {
    // A Ref, since the object may be gone by the time of the release.
    return OnRelease([kept = Ref(&object)] {
        if (kept) Destroy(*kept);
    });
}

void Destroy(SceneComponent& component) {
    if (!component.Object().Scene())
        throw std::logic_error("a template keeps its components: " + component.Object().Name);
    SceneLoop::Get().DestroyAtEndOfFrame(component);
}

} // namespace Engine
