#include "presentation/match/match_entity_storage.h"

#include "client/elements/base_element.h"
#include "client/services/content/content_service.h"
#include "engine/core/log.h"
#include "engine/scenes/scene.h"
#include "engine/scenes/tree_copy.h"
#include "foundation/logging/module_logs.h"

namespace Quarvel {

using namespace Engine;

MatchEntityStorage::MatchEntityStorage(DependencyManager& services, MatchFacade& facade, SceneObject& top)
    : _services(services), _facade(facade), _dynamicObjectContainer(&top.AddChild("DynamicObjectContainer")),
      _sceneObjectContainer(&top.AddChild("SceneObjectContainer")),
      _poolContainer(&top.AddChild("PoolContainer")) {
    for (const auto& [id, count] : services.Resolve<ContentService>().GetCorePoolSizes())
        PoolOf(id, count);
}

// ---- pools

MatchEntityStorage::Pool& MatchEntityStorage::PoolOf(ContentId id, int capacity) {
    auto [place, isNew] = _poolContent.try_emplace(id);
    Pool& pool = place->second;
    if (!isNew) return pool;
    pool.Original = _services.Resolve<ContentService>().LoadConfig<SceneObject>(id);
    if (!pool.Original) {
        Log::Error("No entity contentId = {0}", id.ToString());
        pool.Original = &_poolContainer->AddChild("Error_" + id.ToString());
    }
    Fill(pool, capacity);
    return pool;
}

void MatchEntityStorage::Fill(Pool& pool, int capacity) {
    for (int i = 0; i < capacity; i++) {
        std::unique_ptr<SceneObject> copy = TreeCopy::Make(*pool.Original);
        copy->SetActive(false);
        pool.Idle.emplace_back(&_poolContainer->Adopt(std::move(copy)));
    }
}

SceneObject& MatchEntityStorage::Take(Pool& pool) {
    std::erase(pool.Idle, Ref<SceneObject>());
    if (pool.Idle.empty()) Fill(pool, 1);
    SceneObject& object = *pool.Idle.back();
    pool.Idle.pop_back();
    object.MoveTo(*_dynamicObjectContainer, Keep::Local);
    object.SetActive(true);
    return object;
}

void MatchEntityStorage::Return(Pool& pool, SceneObject& object) {
    if (std::ranges::count(pool.Idle, Ref(&object))) return;
    object.SetActive(false);
    object.MoveTo(*_poolContainer, Keep::Local);
    pool.Idle.emplace_back(&object);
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
    return HandOut(Take(PoolOf(id)));
}

SceneObject& MatchEntityStorage::LoadSingleEntity(ContentId id) {
    Ref<SceneObject>& single = _singleInstances[id];
    if (!single) single = &LoadEntity(-1, id);
    return *single;
}

void MatchEntityStorage::UnloadEntity(ContentId id, SceneObject* object) {
    if (object == nullptr) return;
    UnloadObject(*object);
    if (object->Scene()) Return(PoolOf(id), *object);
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
    if (auto [place, isNew] = _poolGeneric.try_emplace(original.Name, Pool{&original}); isNew)
        Fill(place->second, maxItems);
    return original.Name;
}

SceneObject& MatchEntityStorage::PopInPool(const std::string& id, int networkId) {
    auto pool = _poolGeneric.find(id);
    if (pool == _poolGeneric.end()) {
        Log::Error("No entity genericId = {0}", id);
        return _dynamicObjectContainer->AddChild({});
    }
    SceneObject& object = Take(pool->second);
    InitObject(object, networkId, true);
    return object;
}

void MatchEntityStorage::PushInPool(const std::string& id, SceneObject* object) {
    if (object == nullptr) return;
    UnloadObject(*object);
    Return(_poolGeneric.try_emplace(id, Pool{object}).first->second, *object);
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
