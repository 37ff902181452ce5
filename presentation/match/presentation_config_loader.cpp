/*
 * Turns the id of an entity into an object whose configs are ready to make views. The constructor
 * indexes the level's own objects and the packaged templates by shared id. GetConfigObject picks
 * from these, and InitConfigData then completes the object with presentation configs, visuals,
 * services and the facade.
 */
#include "presentation/match/presentation_config_loader.h"

#include "client/services/content/content_service.h"
#include "engine/core/log.h"
#include "engine/scenes/tree_copy.h"
#include "foundation/configs/level_configs.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

// Both maps hold plain pointers, so the level and the templates must outlive their use here. Where
// two objects carry the same id, the later one replaces the earlier.
PresentationConfigLoader::PresentationConfigLoader(DependencyManager& services, MatchFacade& facade,
                                                   Scene& level)
    : IConfigLoader(services.Resolve<ContentService>().LogicConfigs()), _services(services), _facade(facade) {
    for (SceneObject* object : level.Top.Tree(Inactive::Include)) {
        for (auto* shared : object->FindAll<ISharedEntityComponent>())
            _sceneObjects[shared->Id()] = object;
    }
    for (const Ref<SceneObject>& original :
         services.Resolve<ContentService>().PresentationConfigs().Configs) {
        if (auto* shared = original->Find<ISharedEntityComponent>())
            _objects[shared->Id()] = original.Get();
        else
            Log::Error("Error object = {0}", original->Name);
    }
}

// The level's object wins over a template with the same id and is handed out itself, the same one
// on each call. A template is copied anew each time, so the original stays untouched; the copy
// lives as long as the loader.
SceneObject* PresentationConfigLoader::GetConfigObject(int id) {
    SceneObject* object = nullptr;
    if (_sceneObjects.contains(id))
        object = _sceneObjects[id];
    else if (_objects.contains(id))
        object = _createdConfigs.emplace_back(TreeCopy::Make(*_objects[id])).get();

    if (object)
        InitConfigData(*object);
    else
        Log::Error("No id = {0}", id);
    return object;
}

bool PresentationConfigLoader::IsOwnLayer(const SceneComponent& layerConfig) const {
    return dynamic_cast<const IPresentationConfig*>(&layerConfig);
}

void PresentationConfigLoader::GiveVisual(SceneObject& object, Ref<SceneObject>& visualRoot) const {
    const EnvironmentPivot& level = _facade.Environment;
    // Cuts the number off a numbered object, so "Crate 12" looks for "Crate". A name of nothing
    // but digits and spaces becomes empty, because npos + 1 is 0.
    const std::string name = object.Name.substr(0, object.Name.find_last_not_of("0123456789 ") + 1);
    const auto special = level.SpecialViews.find(object.Name);
    const auto listed = level.ObjectViews.find(name);
    // The full name goes first, so a single numbered object can have a view of its own while the
    // others share one.
    const Ref<SceneObject> view = special != level.SpecialViews.end() ? special->second
                                  : listed != level.ObjectViews.end() ? listed->second
                                  : name == "Objective"               ? level.ObjectiveView
                                                                      : Ref<SceneObject>();
    if (view && !visualRoot) visualRoot = &Instantiate(*view, &object);
}

// The order matters: components added in the first step must be there when services are injected
// and the facade is handed out. The loop runs over a list taken beforehand, so adding to the
// object doesn't disturb it.
void PresentationConfigLoader::InitConfigData(SceneObject& instance) {
    // A HeroConfig gets a HeroPresentationConfig beside it, and so on, unless the content has authored one.
    for (const SceneComponent* shared : instance.Find<IPresentationConfig>()
                                            ? std::vector<SceneComponent*>()
                                            : instance.FindAll<SceneComponent>()) {
        const std::string& name = shared->TypeInfo().Name;
        if (!name.ends_with("Config")) continue;
        // A type without a presentation counterpart is simply left as it is.
        if (auto* type = ContentTypes::Find(name.substr(0, name.rfind("Config")) + "PresentationConfig"))
            instance.Add(*type);
    }
    // The parts it depends on get their visuals too, each by its own object's name.
    if (auto* config = instance.Find<SceneObjectConfig>()) {
        GiveVisual(instance, config->VisualRoot);
        for (const auto& part : config->_dependencies)
            GiveVisual(part->Object(), part->VisualRoot);
    }
    for (Injectable* component : instance.FindAll<Injectable>())
        _services.SetInject(*component);
    for (IPresentationConfig* config : instance.FindAll<IPresentationConfig>())
        config->SetStorage(_facade);
}

} // namespace Quarvel
