/*
 * Keeps one shared registry that maps ids to pools and makes both on first use. Create stores the
 * factory and fills the pools of the table; later lookups make missing pools with that same
 * factory. The factory is static, so it outlasts a disposed registry. Nothing here locks.
 */
#include "foundation/pools/cache_system.h"

#include <stdexcept>

namespace Quarvel {

std::shared_ptr<CacheSystem> CacheSystem::_instance;
std::shared_ptr<IPoolFactory> CacheSystem::_factory;

std::shared_ptr<CacheSystem> CacheSystem::GetInstance() {
    if (!_instance) _instance = std::make_shared<CacheSystem>();
    return _instance;
}

std::shared_ptr<CacheSystem> CacheSystem::Create(std::shared_ptr<IPoolFactory> factory,
                                                 const ICacheTable& table) {
    // Has to be set before the loop, whose GetInternalPool throws without a factory.
    _factory = std::move(factory);
    for (auto& [poolId, templates] : table.GetPoolSizes()) {
        auto pool = GetInternalPool(poolId, false);
        for (auto& [prefabId, size] : templates)
            pool->SetCacheItems(prefabId, *size.Prefab, true, size.Count);
    }
    return GetInstance();
}

std::shared_ptr<IInternalObjectPool> CacheSystem::GetInternalPool(const std::string& idPool,
                                                                  bool noOriginal) {
    auto& pools = GetInstance()->_pools;
    if (auto entry = pools.find(idPool); entry != pools.end()) return entry->second;
    if (!_factory) throw std::logic_error("pools are made after CacheSystem::Create: " + idPool);
    // The right side runs first, so a factory that throws leaves no empty entry behind.
    return pools[idPool] = _factory->Create(idPool, noOriginal);
}

void CacheSystem::ClearPool(const std::string& idPool) {
    auto entry = GetInstance()->_pools.extract(idPool);
    if (entry) entry.mapped()->Dispose();
}

void CacheSystem::Dispose() {
    for (auto& [id, pool] : std::exchange(_pools, {}))
        pool->Dispose();
    // Comes last because it may release the last owner of this object. The comparison keeps an
    // older registry from removing a newer one.
    if (_instance.get() == this) _instance.reset();
}

} // namespace Quarvel
