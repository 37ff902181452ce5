/*
 * Finds services by type, hands the container to injected objects and takes everything down at the
 * end. Disposal runs the registered calls first and destroys the scene objects after them; the
 * bindings stay until the container itself is destroyed.
 */
#include "client/elements/dependency_manager.h"

#include "engine/core/log.h"
#include "engine/scenes/scene.h"

namespace Quarvel {

using namespace Engine;

DependencyManager::~DependencyManager() {
    Dispose();
    // Cleared before the owned objects are freed, so that a destructor running below can't look up
    // a service that is already gone.
    _bindings.clear();
    while (!_owned.empty())
        _owned.pop_back();
}

void* DependencyManager::Find(const std::string& type, bool isNeeded) const {
    if (auto found = _bindings.find(&type); found != _bindings.end()) return found->second;
    if (isNeeded) throw std::logic_error("Nothing is bound under " + type);
    return nullptr;
}

void DependencyManager::Dispose() {
    Tasks.Clear();
    // The map is emptied before the walk. A second Dispose, such as the destructor's, doesn't
    // repeat the calls, and one added meanwhile doesn't disturb the loop.
    for (const auto& [priority, calls] : std::exchange(_disposableObjects, {})) {
        for (const auto& dispose : calls)
            Log::Guard(dispose);
    }
    for (const auto& [priority, objects] : std::exchange(_sceneObjects, {})) {
        for (const Ref<SceneObject>& object : objects)
            if (object) Destroy(*object);
    }
}

void DependencyManager::SetInject(Injectable& object) {
    // Set first, since OnInject may already ask for services. What it throws goes on to the caller
    // here.
    object._services = this;
    object.OnInject();
}

void DependencyManager::SetInjectSceneObject(SceneObject& root) {
    // All know the container before the first acts, since one may set off another.
    std::vector<Injectable*> components = root.FindAllInTree<Injectable>(Inactive::Include);
    for (Injectable* component : components)
        component->_services = this;
    for (Injectable* component : components) {
        try {
            component->OnInject();
        } catch (const std::exception& exception) {
            Log::Error("Exception in gameObject = {0}",
                       dynamic_cast<SceneComponent&>(*component).Object().Name);
            Log::Exception(exception);
        }
    }
}

/// For a scene that doesn't come through the start-up: injects the components of its own object.
class DependencyManagerInitializer final : public SceneComponent {
    void OnCreate() override {
        for (Injectable* component : Object().FindAll<Injectable>())
            _manager.SetInject(*component);
    }

    // Starts with nothing bound, so Use throws in these components unless something is bound
    // first.
    DependencyManager _manager;
};
REGISTER_CONTENT(DependencyManagerInitializer);

} // namespace Quarvel
