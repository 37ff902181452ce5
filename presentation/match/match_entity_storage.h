// The scene objects that show one match: it takes them from pools or makes them, injects them and starts
// their views. Until CompleteInit the views wait, so that the configs can tell them whose they are.
//
// What it has handed out goes with the level's scene.
#pragma once

#include "design_data/storage/content_id.h"
#include "foundation/pools/object_pool.h"
#include "presentation/match/match_view.h"

namespace Quarvel {

class MatchEntityStorage {
public:
    using SceneObject = Engine::SceneObject;

    /// Its containers stand below `top`. The pools are filled to the sizes that the content gives.
    MatchEntityStorage(DependencyManager& services, MatchFacade& facade, SceneObject& top);
    ~MatchEntityStorage() { _pool.Dispose(); }

    // `isBind` off starts the views without binding their watches. A content id without a template gives an
    // error line and an empty object.

    SceneObject& LoadEntity(int networkId, ContentId id, bool isBind = true);
    /// Only the object: it isn't injected, and its views don't start.
    SceneObject& LoadEntity(ContentId id);
    /// The same one each time, until it is unloaded.
    SceneObject& LoadSingleEntity(ContentId id);
    /// Back into its pool. Null does nothing.
    void UnloadEntity(ContentId id, SceneObject* object);

    /// For an object that stands in the level.
    void CreateEntityRecord(int networkId, SceneObject& object, bool isBind = true);
    const std::vector<Engine::Ref<SceneObject>>& AllRecords() const { return _records; }

    SceneObject& Instantiate(int networkId, const SceneObject& original, bool isBind = true);
    /// It is injected, but its views don't start.
    SceneObject& Instantiate(const SceneObject& original, SceneObject& parent);

    // Pools of copies of any object, under its name

    std::string LoadInPool(SceneObject& original, int maxItems);
    /// The caller gives it its place.
    SceneObject& PopInPool(const std::string& id, int networkId);
    void PushInPool(const std::string& id, SceneObject* object);

    /// Those that the object came with, wherever they have been moved since.
    const std::vector<Engine::Ref<MatchView>>& ViewsOf(SceneObject& object);

    void CompleteInit();
    /// Disposes every view and element, and hides what it has handed out.
    void Dispose();

private:
    struct Waiting {
        int NetworkId;
        Engine::Ref<MatchView> View;
        bool IsBind;
    };

    SceneObject& OriginalOf(ContentId id);
    SceneObject& Take(const std::string& id, SceneObject& original);
    SceneObject& HandOut(SceneObject& object);
    void InitObject(SceneObject& object, int networkId, bool isBind);
    void UnloadObject(SceneObject& object);
    void Inject(SceneObject& object);

    DependencyManager& _services;
    MatchFacade& _facade;
    Engine::Ref<SceneObject> _dynamicObjectContainer, _sceneObjectContainer;
    ObjectPool _pool{"Match", true};
    std::map<ContentId, Engine::Ref<SceneObject>> _originals;
    std::map<std::string, Engine::Ref<SceneObject>> _genericOriginals;
    std::map<ContentId, Engine::Ref<SceneObject>> _singleInstances;
    std::vector<Engine::Ref<SceneObject>> _records, _handedOut, _injected;
    std::map<const SceneObject*, std::vector<Engine::Ref<MatchView>>> _views;
    std::optional<std::vector<Waiting>> _waiting{std::in_place};
};

} // namespace Quarvel
