#include "engine/ecs/query.h"

#include <algorithm>

namespace Engine {

namespace {

auto Find(std::vector<Query::Entry>& entries, std::uint64_t serial) {
    return std::lower_bound(
        entries.begin(), entries.end(), serial,
        [](const Query::Entry& entry, std::uint64_t value) { return entry.Serial < value; });
}

} // namespace

void Query::Insert(Entry entry) {
    auto at = Find(_entries, entry.Serial);
    if (at != _entries.end() &&
        at->Serial == entry.Serial) { // it left a moment ago and comes back to its place
        at->Entity = entry.Entity;
        _holes--;
    } else if (_passes > 0 && at != _entries.end()) { // an older entity: its place would shift the others
        _late.push_back(entry);
    } else {
        _entries.insert(at, entry);
    }
}

void Query::Remove(std::uint64_t serial) {
    auto at = Find(_entries, serial);
    if (at != _entries.end() && at->Serial == serial) {
        at->Entity = {};
        _holes++;
    } else {
        std::erase_if(_late, [&](const Entry& entry) { return entry.Serial == serial; });
    }
}

void Query::Compact() {
    std::erase_if(_entries, [](const Entry& entry) { return !entry.Entity; });
    _holes = 0;
}

void Query::TakeLate() {
    std::vector<Entry> late = std::move(_late);
    _late.clear();
    for (const Entry& entry : late)
        Insert(entry);
}

} // namespace Engine
