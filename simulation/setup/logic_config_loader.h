// The config loader of the simulation: brings the configs together with the entities that were baked from
// them.
#pragma once

#include "simulation/framework/logic_config.h"

namespace Quarvel::Gameplay::Core::Logic {

class LogicConfigLoader : public IConfigLoader {
public:
    LogicConfigLoader(const CoreConfigPresentationStorage& templates, const CoreConfigLogicStorage& levels,
                      EntityManager& entities, CommandBuffer& commands);

    /// Takes the templates out of the world: a match that runs makes no more entities of them.
    ~LogicConfigLoader() override;

    void InitConfigData(SceneObject& instance) override;

protected:
    SceneObject* GetConfigObject(int id) override;

private:
    struct Linked {
        Engine::Entity Entity;
        SceneObject* Object = nullptr;
    };

    void Bind(const Linked& config, Entity entity);

    EntityManager& _entities;
    CommandBuffer& _commands;
    std::unordered_map<int, Linked> _sceneEntities;
    std::unordered_map<int, Linked> _templates;
};

} // namespace Quarvel::Gameplay::Core::Logic
