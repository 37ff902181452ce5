// The process's registry of object pools.
#pragma once

#include <map>

#include "foundation/pools/cache_table.h"
#include "foundation/pools/object_pool.h"

namespace Quarvel {

class CacheSystem {
public:
    /// Empty at first, and again after it was disposed.
    static std::shared_ptr<CacheSystem> GetInstance();
    /// Keeps the factory for all later pools, and fills the pools of the table.
    static std::shared_ptr<CacheSystem> Create(std::shared_ptr<IPoolFactory> factory,
                                               const ICacheTable& table);

    /// Makes the pool if there is none of this id; only then `noOriginal` counts. Needs a factory.
    static std::shared_ptr<IInternalObjectPool> GetInternalPool(const std::string& idPool, bool noOriginal);
    static std::shared_ptr<IGameObjectPool> GetPool(const std::string& idPool, bool noOriginal) {
        return GetInternalPool(idPool, noOriginal);
    }
    static void ClearPool(const std::string& idPool);

    void Dispose();

private:
    static std::shared_ptr<CacheSystem> _instance;
    static std::shared_ptr<IPoolFactory> _factory;

    std::map<std::string, std::shared_ptr<IInternalObjectPool>> _pools;
};

} // namespace Quarvel
