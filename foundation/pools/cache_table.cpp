/*
 * Turns the authored rows into the forms that pools are filled from. Both getters build new
 * containers, so a later SetCount doesn't alter what was handed out before.
 */
#include "foundation/pools/cache_table.h"

namespace Quarvel {

REGISTER_CONTENT(CacheTable);

std::map<std::string, std::map<std::string, ICacheTable::PoolSize>> CacheTable::GetPoolSizes() const {
    std::map<std::string, std::map<std::string, PoolSize>> pools;
    // Rows with the same pool and template name don't add up: of 5 and then 8, the 8 remains.
    for (const Data& data : _poolSizes)
        pools[data.PoolName][data.Prefab->Name] = {data.Prefab, data.PoolSize};
    return pools;
}

std::vector<ICacheProvider::CorePoolSize> CacheTable::GetCorePoolSizes() const {
    std::vector<CorePoolSize> sizes;
    for (const CoreData& data : _corePoolSizes)
        sizes.push_back({data.ItemId, data.ContentPrefix, data.PoolSize});
    return sizes;
}

void CacheTable::SetCount(std::string_view id, int count) {
    for (Data& data : _poolSizes) {
        if (data.Prefab->Name == id) data.PoolSize = count;
    }
}

} // namespace Quarvel
