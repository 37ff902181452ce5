// An authored list of what is cloned often: which templates are pooled ahead of time.
#pragma once

#include <map>

#include "engine/scenes/assets.h"
#include "foundation/contracts/entity_type.h"

namespace Quarvel {

class ICacheTable {
public:
    struct PoolSize {
        Engine::Ref<Engine::SceneObject> Prefab;
        int Count = 0;
    };

    virtual ~ICacheTable() = default;
    /// By the pool's name, then by the template's.
    virtual std::map<std::string, std::map<std::string, PoolSize>> GetPoolSizes() const = 0;
};

class ICacheProvider {
public:
    struct CorePoolSize {
        int ItemId = 0;
        int ContentPrefix = 0;
        int Count = 0;
    };

    virtual ~ICacheProvider() = default;
    virtual std::vector<CorePoolSize> GetCorePoolSizes() const = 0;
};

class CacheTable : public Engine::Asset, public ICacheTable, public ICacheProvider {
public:
    struct Data {
        Engine::Ref<Engine::SceneObject> Prefab;
        std::string PoolName;
        int PoolSize = 0;
        FIELDS(Data, Prefab, PoolName, PoolSize);
    };

    struct CoreData {
        EntityType _type = EntityType::None; // narrows what the designer picks from
        int ItemId = 0;
        int ContentPrefix = 0;
        int PoolSize = 0;
        FIELDS(CoreData, _type, ItemId, ContentPrefix, PoolSize);
    };

    std::map<std::string, std::map<std::string, PoolSize>> GetPoolSizes() const override;
    std::vector<CorePoolSize> GetCorePoolSizes() const override;
    /// For the template of that name, in every pool.
    void SetCount(std::string_view id, int count);

private:
    std::vector<Data> _poolSizes;
    std::vector<CoreData> _corePoolSizes;

    FIELDS(CacheTable, _poolSizes, _corePoolSizes);
};

} // namespace Quarvel
