/*
 * Pairs baked entities with the objects they came from, by the id both carry, and hands each pair
 * to the object's logic config. The constructor fills two maps once, one for scene entities and
 * one for templates; GetConfigObject and InitConfigData look ids up there, and Bind does the
 * handover. The destructor still uses the command buffer and the entity manager, so both must
 * outlive the loader.
 */
#include "simulation/setup/logic_config_loader.h"

#include "engine/scenes/scene.h"

namespace Quarvel::Gameplay::Core::Logic {

LogicConfigLoader::LogicConfigLoader(const CoreConfigPresentationStorage& templates,
                                     const CoreConfigLogicStorage& levels, EntityManager& entities,
                                     CommandBuffer& commands)
    : IConfigLoader(levels), _entities(entities), _commands(commands) {
    std::unordered_map<int, SceneObject*> configs;
    // The later object takes over the id, so a scene object wins over a template with the same
    // one. An object that enters an id twice is no error.
    auto enter = [&](int id, SceneObject* object) {
        SceneObject* other = std::exchange(configs[id], object);
        if (other && other != object)
            Log::Error("{0} and {1} have the same id {2}", other->Path(), object->Path(), id);
    };
    for (const auto& object : templates.Configs) {
        if (!object) continue; // reported when the list was read
        if (auto* shared = object->Find<ISharedEntityComponent>())
            enter(shared->Id(), object.Get());
        else
            Log::Error("Error object = {0}", object->Name);
    }
    for (SceneObject* object : Scenes::Active().Top.Tree(Inactive::Include)) {
        for (auto* shared : object->FindAll<ISharedEntityComponent>())
            enter(shared->Id(), object);
    }

    for (auto [entity, linker] : _entities.Each<const ConfigLinker, IncludeDisabled, IncludeTemplates>()) {
        auto config = configs.find(linker.Id);
        if (config == configs.end()) {
            Log::Error("No id = {0}", linker.Id);
            continue;
        }
        (linker.IsScene ? _sceneEntities : _templates)[linker.Id] = {entity, config->second};
    }
}

void LogicConfigLoader::Bind(const Linked& config, Entity entity) {
    if (auto* logic = config.Object->Find<ILogicEntityConfig>())
        logic->SetManager({entity, &_commands, &_entities, &Levels});
}

SceneObject* LogicConfigLoader::GetConfigObject(int id) {
    if (auto found = _sceneEntities.find(id); found != _sceneEntities.end()) {
        Bind(found->second, found->second.Entity);
        return found->second.Object;
    }
    if (auto found = _templates.find(id); found != _templates.end()) {
        // Each call makes a new entity, and the one shared object is bound to that, not to the
        // template entity.
        Bind(found->second, _entities.Instantiate(found->second.Entity));
        return found->second.Object;
    }
    Log::Error("No id = {0}", id);
    return nullptr;
}

// The instance is bound to the scene entity in place of the stored object. Without a shared
// component or a known scene id it is left alone, with no error.
void LogicConfigLoader::InitConfigData(SceneObject& instance) {
    auto* shared = instance.Find<ISharedEntityComponent>();
    auto found = shared ? _sceneEntities.find(shared->Id()) : _sceneEntities.end();
    if (found != _sceneEntities.end()) Bind({found->second.Entity, &instance}, found->second.Entity);
}

LogicConfigLoader::~LogicConfigLoader() {
    for (auto& [id, config] : _templates)
        _commands.Destroy(config.Entity);
    for (auto [entity, linker] : _entities.Each<const ConfigLinker, IncludeDisabled, IncludeTemplates>())
        _commands.Remove<ConfigLinker>(entity);
}

} // namespace Quarvel::Gameplay::Core::Logic
