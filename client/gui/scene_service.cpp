/*
 * Swaps the client's current scene and keeps the index from model type to container through which
 * windows show their models. A request takes a number, disposes and unloads the old scene, waits a
 * frame, loads the new one, waits again, and then makes it current. After each wait it compares
 * its number with the latest and gives up if a newer request has come. Failures end in Serve, so
 * whoever awaits the signal gets a null scene instead of an exception.
 */
#include "client/gui/scene_service.h"

#include "design_data/records/static_data.h"
#include "engine/core/log.h"
#include "engine/scenes/assets.h"
#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"

namespace Quarvel {

using namespace Engine;

Signal<Ref<Scene>> SceneService::LoadScene(std::string name, std::string root) {
    Signal<Ref<Scene>> result;
    _loads.Start(Serve(std::move(name), std::move(root), result));
    return result;
}

Task<> SceneService::Serve(std::string name, std::string root, Signal<Ref<Scene>> result) {
    Ref<Scene> scene;
    try {
        scene = co_await Load(name, root);
    } catch (const std::exception& exception) {
        Log::Exception(exception);
        // After a level there is the lobby to fall back on; after the lobby, nothing.
        if (name == LobbySceneName())
            ClientHandlerUtility::Error("The lobby can't be loaded", ErrorReason::ReloadRequired,
                                        ClientLogType::SceneService);
    }
    result.Complete(scene);
}

Task<Ref<Scene>> SceneService::Load(std::string name, std::string root) {
    ClientHandlerUtility::Trace("Request to load scene " + name, ClientLogType::SceneService);
    // If request 1 is waiting when request 2 arrives, _requests becomes 2, and request 1 sees the
    // difference when it resumes.
    int request = ++_requests;
    // A level was played in, and is entered again only as a new one.
    if (_scene && _scene->Name == name && root.empty()) co_return _scene;
    if (_scene) {
        ClientHandlerUtility::Trace("Trying to unload scene " + _scene->Name, ClientLogType::SceneService);
        // The root is disposed while its scene still exists, and the index is emptied with it, so
        // that no window binds to a container of the old scene.
        std::exchange(_root, {})->Dispose();
        _containers.clear();
        Scenes::Unload(*std::exchange(_scene, {}));
    }
    // The old scene is gone by then, and the loading window has been drawn.
    co_await MainLoop().NextFrame();
    if (request != _requests) co_return {};

    Ref<Scene> scene = &Scenes::Load(name);
    co_await MainLoop().NextFrame();
    if (request != _requests) {
        // This scene has been loaded but never became current, so nobody else would unload it.
        Scenes::Unload(*scene);
        co_await MainLoop().NextFrame();
        co_return {};
    }
    // The copy goes directly below the scene's top, since SetCurrent looks for the root container
    // among the top's children.
    if (!root.empty()) Instantiate(*Ref(Assets::Load<SceneObject>(root)), &scene->Top);
    SetCurrent(*scene);
    ClientHandlerUtility::Info("SceneService Clear resources.", ClientLogType::Initialize);
    // Set only after SetCurrent, so that whoever reacts to the new name finds the containers
    // indexed.
    _loadedScene.Set(name);
    co_return scene;
}

void SceneService::SetCurrent(Scene& scene) {
    BaseRootContainer* root = nullptr;
    for (const auto& object : scene.Top.Children())
        if (root == nullptr) root = object->Find<BaseRootContainer>();
    if (root == nullptr) {
        Scenes::Unload(scene);
        throw std::runtime_error("No Root in scene");
    }
    Scenes::SetActive(scene);
    // The boot scene's objects are destroyed once, when the first scene has become active; the
    // boot scene itself stays loaded.
    if (Scene* boot = Scenes::Find(BootScene); boot && !std::exchange(_isBootSceneEmpty, true)) {
        for (const auto& object : boot->Top.Children())
            Destroy(*object);
    }

    _scene = &scene;
    _root = root;
    // The order counts: injection, then the root's Init, then each container's OnIniting, which
    // can thus rely on both.
    _services.SetInjectSceneObject(root->Object());
    root->Init();
    // Inactive containers are included, as they must be found before a window shows them. If two
    // have the same model type, the later one takes the entry.
    for (SceneContainerBase* container :
         root->Object().FindAllInTree<SceneContainerBase>(Inactive::Include)) {
        container->OnIniting();
        _containers[container->GetModelType()] = container;
        container->Hide();
    }
}

Ref<SceneContainerBase> SceneService::Bind(std::type_index type, void* model) {
    // An unknown type leaves an empty entry in the map, which reads as null here and in Unbind.
    Ref<SceneContainerBase> container = _containers[type];
    return container && Log::Guard([&] { container->Bind(model); }) ? container : nullptr;
}

const std::string& SceneService::GetLevelName(int levelId) const {
    return _services.Resolve<const Design::StaticData>().MatchStatic.LevelCollection.at(levelId).LevelName;
}

void SceneService::Dispose() {
    // Pending loads are stopped first; one that resumed later would fill the index again.
    _loads.Clear();
    _containers.clear();
    if (_root) std::exchange(_root, {})->Dispose();
}

} // namespace Quarvel
