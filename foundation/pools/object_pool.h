// Cloning scene objects is slow: a pool keeps the clones that are not in use, hidden, and hands them out
// again.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/scenes/scene.h"

namespace Quarvel {

struct PooledObject {
    Engine::SceneObject* Object = nullptr; // null when the pool has none and no original to clone
    bool IsNew = false;                    // never handed out before: it needs its first set-up
};

/// Templates are named by their ids, which are the names of the template objects.
class IGameObjectPool {
public:
    virtual ~IGameObjectPool() = default;
    virtual PooledObject LoadObject(const std::string& prefabId) = 0;
    /// For a template that the pool doesn't know yet.
    virtual Engine::SceneObject& AddNewObject(const std::string& prefabId, Engine::SceneObject& original) = 0;
    virtual void UnloadObject(const std::string& prefabId, Engine::Ref<Engine::SceneObject> object) = 0;
};

class IInternalObjectPool : public IGameObjectPool {
public:
    /// Makes clones ahead of time. With `isOriginal` off, `original` itself becomes the first of them.
    virtual void SetCacheItems(const std::string& prefabId, Engine::SceneObject& original, bool isOriginal,
                               int count) = 0;
    /// Destroys all that lies in the pool. Who still holds the pool may go on calling it: it keeps
    /// nothing any more, and a new object is a plain clone.
    virtual void Dispose() = 0;
};

class IPoolFactory {
public:
    virtual ~IPoolFactory() = default;
    virtual std::shared_ptr<IInternalObjectPool> Create(const std::string& idPool, bool noOriginal) = 0;
};

class ObjectPool : public IInternalObjectPool {
public:
    struct Factory : IPoolFactory {
        std::shared_ptr<IInternalObjectPool> Create(const std::string& idPool, bool noOriginal) override {
            return std::make_shared<ObjectPool>(idPool, noOriginal);
        }
    };

    /// Unless `noOriginal` is set, the last idle object of a template stays as the source of new clones.
    ObjectPool(const std::string& id, bool noOriginal);

    PooledObject LoadObject(const std::string& prefabId) override;
    Engine::SceneObject& AddNewObject(const std::string& prefabId, Engine::SceneObject& original) override;
    void UnloadObject(const std::string& prefabId, Engine::Ref<Engine::SceneObject> object) override;
    void SetCacheItems(const std::string& prefabId, Engine::SceneObject& original, bool isOriginal,
                       int count) override;
    void Dispose() override;

    /// Gives the idle objects away, the latest first, and forgets the template.
    std::vector<Engine::SceneObject*> LoadAll(const std::string& prefabId);
    /// Destroys the idle objects and forgets the template.
    void Remove(const std::string& prefabId);
    /// Whether an object that was in use before lies idle.
    bool HasItem(const std::string& prefabId) const;

    const std::string Id;

private:
    /// The latest is at the end. Objects may be destroyed while they lie here.
    using Stack = std::vector<Engine::Ref<Engine::SceneObject>>;

    struct Data {
        Engine::Ref<Engine::SceneObject> Container;
        Stack Items;    // in use before, or the source of clones
        Stack PreItems; // made ahead of time
    };

    static Engine::SceneObject* Top(Stack& stack);
    Data& GetData(const std::string& prefabId);
    PooledObject Take(const std::string& prefabId, Data& data, Engine::SceneObject* original);

    bool _noOriginal;
    Engine::Ref<Engine::SceneObject> _container;
    std::unordered_map<std::string, Data> _cachedItems;
};

} // namespace Quarvel
