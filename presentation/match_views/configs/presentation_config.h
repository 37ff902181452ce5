// Beside the shared config of a template stands the config that makes its views, and tells the match's
// registries what the entity is. They run in the order in which MatchCreator walks the start record.
#pragma once

#include "presentation/match/match_facade.h"
#include "presentation/match/presentation_config_loader.h"

namespace Quarvel {

/// Tells the views on the object itself whose they are. A hero of 0 is left as it is.
void SetIds(Engine::SceneObject& object, int playerNetworkId, int heroNetworkId);

template<class TData>
class BasePresentationConfig : public BaseLayerConfig<IPresentationComponentStorage, TData>,
                               public IPresentationConfig {
public:
    void SetStorage(MatchFacade& facade) final { _facade = &facade; }

    void Init(IPresentationComponentStorage& storage, const TData& data) final {
        if (!Make(storage, data)) return;
        Prefabs prefabs = AdditionalPrefabsOfLevel();
        prefabs.insert(prefabs.end(), _additionalPrefabs.begin(), _additionalPrefabs.end());
        for (const auto& prefab : prefabs) {
            Engine::SceneObject& instance = Facade().Entities.Instantiate(data.NetworkId, *prefab);
            SetOwner(instance, data);
            instance.Name += "_" + data.Postfix();
        }
    }

protected:
    using Prefabs = std::vector<Engine::Ref<Engine::SceneObject>>;

    virtual Prefabs AdditionalPrefabsOfLevel() const { return {}; }
    /// False for an entity that this match does without.
    virtual bool Make(IPresentationComponentStorage& storage, const TData& data) = 0;
    /// For the additional templates.
    virtual void SetOwner(Engine::SceneObject&, const TData&) {}
    MatchFacade& Facade() const { return *_facade; }

private:
    MatchFacade* _facade = nullptr;
    std::vector<Engine::Ref<Engine::SceneObject>> _additionalPrefabs;
    FIELDS(BasePresentationConfig, _additionalPrefabs);
};

/// The view's T. Throws when it has none, which is a mistake in the content.
template<class T>
T& NeededView(Engine::SceneObject& view) {
    if (T* found = view.Find<T>()) return *found;
    throw std::runtime_error(view.Name + " has no " + Engine::TypeName<T>());
}

} // namespace Quarvel
