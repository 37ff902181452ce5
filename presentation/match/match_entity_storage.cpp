#include "presentation/match/match_entity_storage.h"

#include "client/elements/base_element.h"
#include "client/services/content/content_service.h"
#include "engine/core/log.h"
#include "engine/scenes/scene.h"
#include "foundation/logging/module_logs.h"

namespace Quarvel {

using namespace Engine;

MatchEntityStorage::MatchEntityStorage(DependencyManager& services, MatchFacade& facade, SceneObject& top)
    : _services(services), _facade(facade), _dynamicObjectContainer(&top.AddChild("DynamicObjectContainer")),
      _sceneObjectContainer(&top.AddChild("SceneObjectContainer")) {
    for (const auto& [id, count] : services.Resolve<ContentService>().GetCorePoolSizes())
        _pool.SetCacheItems(id.ToString(), OriginalOf(id), true, count);
}

// ---- pools

SceneObject& MatchEntityStorage::OriginalOf(ContentId id) {
    auto [place, isNew] = _originals.try_emplace(id);
    if (!isNew) return *place->second;
    place->second = _services.Resolve<ContentService>().LoadConfig<SceneObject>(id);
    if (!place->second) {
        Log::Error("No entity contentId = {0}", id.ToString());
        place->second = &_sceneObjectContainer->AddChild("Error_" + id.ToString());
    }
    return *place->second;
}

SceneObject& MatchEntityStorage::Take(const std::string& id, SceneObject& original) {
    SceneObject* object = _pool.LoadObject(id).Object;
    if (!object) object = &_pool.AddNewObject(id, original);
    object->MoveTo(*_dynamicObjectContainer, Keep::Local);
    object->SetActive(true);
    return *object;
}

SceneObject& MatchEntityStorage::HandOut(SceneObject& object) {
    if (!std::ranges::count(_handedOut, Ref(&object))) _handedOut.emplace_back(&object);
    return object;
}

// ---- what the views ask for

SceneObject& MatchEntityStorage::LoadEntity(int networkId, ContentId id, bool isBind) {
    SceneObject& object = LoadEntity(id);
    InitObject(object, networkId, isBind);
    return object;
}

SceneObject& MatchEntityStorage::LoadEntity(ContentId id) {
    return HandOut(Take(id.ToString(), OriginalOf(id)));
}

SceneObject& MatchEntityStorage::LoadSingleEntity(ContentId id) {
    Ref<SceneObject>& single = _singleInstances[id];
    if (!single) single = &LoadEntity(-1, id);
    return *single;
}

void MatchEntityStorage::UnloadEntity(ContentId id, SceneObject* object) {
    if (object == nullptr) return;
    UnloadObject(*object);
    if (object->Scene()) _pool.UnloadObject(id.ToString(), object);
    _singleInstances.erase(id);
}

void MatchEntityStorage::CreateEntityRecord(int networkId, SceneObject& object, bool isBind) {
    _records.emplace_back(&object);
    object.MoveTo(*_sceneObjectContainer);
    InitObject(object, networkId, isBind);
}

SceneObject& MatchEntityStorage::Instantiate(int networkId, const SceneObject& original, bool isBind) {
    SceneObject& object = HandOut(Engine::Instantiate(original, _dynamicObjectContainer.Get()));
    InitObject(object, networkId, isBind);
    return object;
}

SceneObject& MatchEntityStorage::Instantiate(const SceneObject& original, SceneObject& parent) {
    SceneObject& object = Engine::Instantiate(original, &parent);
    Inject(object);
    return object;
}

std::string MatchEntityStorage::LoadInPool(SceneObject& original, int maxItems) {
    if (_genericOriginals.try_emplace(original.Name, &original).second && maxItems > 0)
        _pool.SetCacheItems(original.Name, original, true, maxItems);
    return original.Name;
}

SceneObject& MatchEntityStorage::PopInPool(const std::string& id, int networkId) {
    auto original = _genericOriginals.find(id);
    if (original == _genericOriginals.end()) {
        Log::Error("No entity genericId = {0}", id);
        return _dynamicObjectContainer->AddChild({});
    }
    SceneObject& object = Take(id, *original->second);
    InitObject(object, networkId, true);
    return object;
}

void MatchEntityStorage::PushInPool(const std::string& id, SceneObject* object) {
    if (object == nullptr) return;
    UnloadObject(*object);
    _genericOriginals.try_emplace(id, object);
    _pool.UnloadObject(id, object);
}

// ---- starting and ending views

void MatchEntityStorage::Inject(SceneObject& object) {
    _injected.emplace_back(&object);
    _services.SetInjectSceneObject(object);
}

const std::vector<Ref<MatchView>>& MatchEntityStorage::ViewsOf(SceneObject& object) {
    auto [place, isNew] = _views.try_emplace(&object);
    for (MatchView* view :
         isNew ? object.FindAllInTree<MatchView>(Inactive::Include) : std::vector<MatchView*>())
        place->second.emplace_back(view);
    return place->second;
}

void MatchEntityStorage::InitObject(SceneObject& object, int networkId, bool isBind) {
    Inject(object);
    BaseWidgetUtility::InitWidgets(object);
    for (const Ref<MatchView>& view : ViewsOf(object)) {
        if (_waiting)
            _waiting->push_back({networkId, view, isBind});
        else
            view->Start(networkId, _facade, isBind);
    }
}

void MatchEntityStorage::UnloadObject(SceneObject& object) {
    std::erase(_injected, Ref(&object));
    for (const Ref<MatchView>& view : ViewsOf(object))
        if (view) view->Dispose();
    DisposeTree(object);
}

void MatchEntityStorage::CompleteInit() {
    std::vector<Waiting> waiting = *std::exchange(_waiting, std::nullopt);
    for (const auto& [networkId, view, isBind] : waiting)
        if (view) view->Start(networkId, _facade, isBind);
}

void MatchEntityStorage::Dispose() {
    ClientHandlerUtility::Info("Dispose MatchDynamicStorage");
    for (const Ref<SceneObject>& object : std::exchange(_injected, {}))
        if (object) UnloadObject(*object);
    for (const Ref<SceneObject>& object : std::exchange(_handedOut, {}))
        if (object) object->SetActive(false);
    _singleInstances.clear();
    _records.clear();
}

} // namespace Quarvel
