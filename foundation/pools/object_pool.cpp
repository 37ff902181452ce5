/*
 * Keeps idle scene objects under a hidden container, with a child container per template. Each
 * template has two stacks: PreItems for clones made ahead, and Items for objects that were
 * returned or serve as a source of clones. LoadObject empties PreItems first and then turns to
 * Take, which AddNewObject uses too; UnloadObject puts objects back into Items. Once Dispose has
 * cleared the container, loading finds nothing and returning does nothing.
 */
#include "foundation/pools/object_pool.h"

#include <algorithm>

#include "foundation/logging/module_logs.h"

namespace Quarvel {

using namespace Engine;

namespace {

void Trace(const std::string& message) {
    SharedHandlerUtility::Trace(message, SharedLogType::SystemCache);
}

} // namespace

ObjectPool::ObjectPool(const std::string& id, bool noOriginal) : Id(id), _noOriginal(noOriginal) {
    SceneObject& container = Scenes::Active().Top.AddChild(id);
    // Whatever is moved under an inactive container is hidden with it, so the pool needn't switch
    // single objects off.
    container.SetActive(false);
    Scenes::KeepAcrossLoads(container);
    _container = &container;
}

/// The latest object that still exists, or null.
SceneObject* ObjectPool::Top(Stack& stack) {
    // References to objects destroyed elsewhere are thrown away on the way to the first live one.
    while (!stack.empty() && !stack.back())
        stack.pop_back();
    return stack.empty() ? nullptr : stack.back().Get();
}

ObjectPool::Data& ObjectPool::GetData(const std::string& prefabId) {
    if (auto entry = _cachedItems.find(prefabId); entry != _cachedItems.end()) return entry->second;
    Trace("Create new pool " + prefabId);
    SceneObject& container = _container->AddChild(prefabId);
    return _cachedItems[prefabId] = {&container, {}, {}};
}

// Hands out the latest idle object, or a clone if it is the last and has to stay. Starting empty
// with an original, one clone goes into Items and a second is returned as new. With two idle
// objects, the latest is returned as used. With _noOriginal set, the last one goes out too.
PooledObject ObjectPool::Take(const std::string& prefabId, Data& data, SceneObject* original) {
    bool wasEmpty = !Top(data.Items);
    if (wasEmpty) {
        if (!original) return {nullptr, false};
        Trace("Init pool id = " + prefabId);
        data.Items.push_back(&Instantiate(*original, &*data.Container));
    }
    if (_noOriginal || data.Items.size() > 1) {
        SceneObject* taken = Top(data.Items);
        data.Items.pop_back();
        return {taken, wasEmpty};
    }
    Trace("Add item id in pool = " + prefabId);
    return {&Instantiate(*original, &*data.Container), true};
}

PooledObject ObjectPool::LoadObject(const std::string& prefabId) {
    auto entry = _cachedItems.find(prefabId);
    if (entry == _cachedItems.end()) return {nullptr, true};
    Data& data = entry->second;
    // Objects made ahead go first, and they are reported as new because nobody has set them up
    // yet.
    if (SceneObject* made = Top(data.PreItems)) {
        data.PreItems.pop_back();
        return {made, true};
    }
    // The idle object itself is the original, so a template can go on producing clones without the
    // caller's.
    return Take(prefabId, data, Top(data.Items));
}

SceneObject& ObjectPool::AddNewObject(const std::string& prefabId, SceneObject& original) {
    if (!_container) return Instantiate(original);
    // With an original given, Take always has an object to return, so the result can be
    // dereferenced.
    return *Take(prefabId, GetData(prefabId), &original).Object;
}

void ObjectPool::UnloadObject(const std::string& prefabId, Ref<SceneObject> object) {
    if (prefabId.empty() || !_container || !object) return;
    Data& data = GetData(prefabId);
    // An object returned twice would otherwise lie in the stack twice and be handed to two users.
    if (std::find(data.Items.begin(), data.Items.end(), object) != data.Items.end()) return;
    object->MoveTo(*data.Container, Keep::Local);
    data.Items.push_back(object);
}

void ObjectPool::SetCacheItems(const std::string& prefabId, SceneObject& original, bool isOriginal,
                               int count) {
    if (!_container) return;
    // Has to be asked before GetData, which creates the missing entry.
    bool isNew = !_cachedItems.contains(prefabId);
    Data& data = GetData(prefabId);
    if (isNew) {
        Trace("Init pool id = " + prefabId);
        if (isOriginal)
            data.PreItems.push_back(&Instantiate(original, &*data.Container));
        else {
            original.MoveTo(*data.Container, Keep::Local);
            data.PreItems.push_back(&original);
        }
    }
    // Starts at 1 because a new template got its first object above: a count of 3 makes one there
    // and two here. A count of 0 still leaves that one.
    for (int i = 1; i < count; i++)
        data.PreItems.push_back(&Instantiate(original, &*data.Container));
}

std::vector<SceneObject*> ObjectPool::LoadAll(const std::string& prefabId) {
    std::vector<SceneObject*> objects;
    // The entry leaves the map at once, so a later use of the id starts afresh. The objects
    // returned still hang under the hidden container until the caller moves them.
    auto entry = _cachedItems.extract(prefabId);
    if (entry.empty()) return objects;
    for (Stack& items = entry.mapped().Items; SceneObject* object = Top(items); items.pop_back())
        objects.push_back(object);
    return objects;
}

void ObjectPool::Remove(const std::string& prefabId) {
    for (SceneObject* object : LoadAll(prefabId))
        Destroy(*object);
}

bool ObjectPool::HasItem(const std::string& prefabId) const {
    auto entry = _cachedItems.find(prefabId);
    return entry != _cachedItems.end() && !entry->second.Items.empty();
}

void ObjectPool::Dispose() {
    // Destroys the idle objects along with it, since they are its children. The emptied reference
    // then marks the pool as disposed for the other methods.
    if (_container) Destroy(*_container);
    _container = {};
    _cachedItems.clear();
}

} // namespace Quarvel
