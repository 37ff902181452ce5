// Finds the config of each entity while the views of a match are made: in the level, or on a copy of a
// packaged template, which is needed no longer than that.
#pragma once

#include "client/elements/dependency_manager.h"
#include "engine/scenes/scene.h"
#include "foundation/configs/shared_config.h"

namespace Quarvel {

class MatchFacade;

/// A config that makes views.
class IPresentationConfig {
public:
    virtual ~IPresentationConfig() = default;
    /// Before its Init.
    virtual void SetStorage(MatchFacade& facade) = 0;
};

class PresentationConfigLoader final : public IConfigLoader {
public:
    PresentationConfigLoader(DependencyManager& services, MatchFacade& facade, Engine::Scene& level);

    void InitConfigData(Engine::SceneObject& instance) override;

    bool IsOwnLayer(const Engine::SceneComponent& layerConfig) const override;

private:
    /// Unless it has one, or the level has no view for it.
    void GiveVisual(Engine::SceneObject& object, Engine::Ref<Engine::SceneObject>& visualRoot) const;
    Engine::SceneObject* GetConfigObject(int id) override;

    DependencyManager& _services;
    MatchFacade& _facade;
    std::map<int, Engine::SceneObject*> _sceneObjects, _objects;
    /// They stand in no scene, so nothing of them runs.
    std::vector<std::unique_ptr<Engine::SceneObject>> _createdConfigs;
};

} // namespace Quarvel
