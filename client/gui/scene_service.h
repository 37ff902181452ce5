// Beside the boot scene the client shows one scene at a time: the lobby, or the level of a match. This loads
// it, and lets windows attach their models to its containers.
#pragma once

#include "client/gui/scene_container.h"
#include "client/gui/window_model.h"
#include "engine/scenes/scene.h"
#include "foundation/settings/services_settings.h"

namespace Quarvel {

class SceneService {
public:
    static constexpr const char* BootScene = "Entry";

    /// The camera is the boot scene's, if it has one.
    SceneService(DependencyManager& services, const ServicesSettings& settings,
                 Engine::Ref<Engine::SceneObject> camera)
        : Camera(camera), _services(services), _settings(settings) {}

    /// Unloads the current scene first. Of overlapping requests the newest wins; the others give nothing, and
    /// so does one that fails, which is logged.
    /// A level is the server's too and has no root container, so it is given a copy of the template `root`.
    /// The scene that is shown already is loaded anew only if it is a level.
    Engine::Signal<Engine::Ref<Engine::Scene>> LoadScene(std::string name, std::string root = {});
    /// The one that was last loaded completely.
    const Engine::Observable<std::string>& LoadedScene() const { return _loadedScene; }
    const std::string& LobbySceneName() const { return _settings.LobbySceneName; }
    /// Throws for an id that no level has.
    const std::string& GetLevelName(int levelId) const;

    /// Gives the model to the scene's container for its type, in place of the one before. Nothing when there
    /// is no such container, or it has failed.
    template<class T>
    Engine::Ref<SceneContainerBase> Bind(T& model) {
        return Bind(typeid(T), &model);
    }
    template<class T>
    void Unbind(T& model) {
        if (auto container = _containers[typeid(T)]) container->Unbind(&model);
    }
    /// The first active T at or below the root container, or null.
    template<class T>
    T* GetSceneController() const {
        return _root ? _root->GetSceneComponent<T>() : nullptr;
    }

    void Dispose();

    const Engine::Ref<Engine::SceneObject> Camera;

private:
    Engine::Task<> Serve(std::string name, std::string root,
                         Engine::Signal<Engine::Ref<Engine::Scene>> result);
    Engine::Task<Engine::Ref<Engine::Scene>> Load(std::string name, std::string root);
    void SetCurrent(Engine::Scene& scene);
    Engine::Ref<SceneContainerBase> Bind(std::type_index type, void* model);

    DependencyManager& _services;
    const ServicesSettings& _settings;
    Engine::Property<std::string> _loadedScene{BootScene};
    Engine::Ref<Engine::Scene> _scene;
    Engine::Ref<BaseRootContainer> _root;
    std::map<std::type_index, Engine::Ref<SceneContainerBase>> _containers;
    int _requests = 0;
    bool _isBootSceneEmpty = false;
    Engine::TaskScope _loads;
};

/// A window's model that is a TScene, and is shown by the scene's container for that while the window is.
template<class TScene>
class BaseSceneWindowModel : public BaseWindowModel, public TScene {
public:
    void Show() override {
        _container = Use<SceneService>().template Bind<TScene>(*this);
        if (_container) _container->Show();
    }
    void Hide() override {
        if (!_container) return;
        std::exchange(_container, {})->Hide();
        Use<SceneService>().template Unbind<TScene>(*this);
    }

private:
    Engine::Ref<SceneContainerBase> _container;
};

} // namespace Quarvel
