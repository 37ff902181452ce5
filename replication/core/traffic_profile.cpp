/*
 * Files a component's bits under its entity and adds them to the one sum of its type; a value of 0
 * leaves no entry.
 */
#include "replication/core/traffic_profile.h"

namespace Quarvel {

void DebugPackageInfo::Add(int entityId, const std::string& type, int value) {
    if (value == 0) return;
    Entities[entityId].push_back({type, value});
    auto sum = std::find_if(All.begin(), All.end(), [&](const Data& data) { return data.Type == type; });
    if (sum == All.end())
        All.push_back({type, value});
    else
        sum->Value += value;
}

} // namespace Quarvel
