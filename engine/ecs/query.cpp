/*
 * Keeps each query's entities sorted by serial and walks them while they change. A pass works with
 * indexes into the list, so while one runs nothing may shift: leavers become holes, newer entities
 * go to the end and older ones wait in a second list. The first pass to begin clears the holes,
 * and the last to end takes in those that waited.
 */
#include "engine/ecs/query.h"

#include <algorithm>

namespace Engine {

namespace {

// Relies on the order by serial; holes keep their serial, so they can be found too.
auto Find(std::vector<Query::Entry>& entries, std::uint64_t serial) {
    return std::lower_bound(
        entries.begin(), entries.end(), serial,
        [](const Query::Entry& entry, std::uint64_t value) { return entry.Serial < value; });
}

} // namespace

void QueryDescription::AddRead(const ComponentType& type) {
    Read.push_back(&type);
    AddRequired(type);
}

void QueryDescription::AddRequired(const ComponentType& type) {
    Required.push_back(&type);
}

void QueryDescription::AddExcluded(const ComponentType& type) {
    Excluded.push_back(&type);
}

// With serials 3, 7 and 9 listed during a pass, 12 is appended, 5 has to wait, and 7 returns to
// its own hole if it had left.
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
        // An entity that joined and left during the same pass may still be waiting, and must not
        // be taken in later.
        std::erase_if(_late, [&](const Entry& entry) { return entry.Serial == serial; });
    }
}

void Query::Compact() {
    std::erase_if(_entries, [](const Entry& entry) { return !entry.Entity; });
    _holes = 0;
}

// Runs when no pass is left, so Insert puts each entry in its sorted place instead of making it
// wait again.
void Query::TakeLate() {
    std::vector<Entry> late = std::move(_late);
    _late.clear();
    for (const Entry& entry : late)
        Insert(entry);
}

// Fixes the end now, so entities appended during the pass aren't visited, and steps to the first
// match at once.
QueryCursor::QueryCursor(const Query& query) : _query(query), _end(query._entries.size()) {
    Advance();
}

void QueryCursor::Advance() {
    const Query::Terms& terms = _query._terms;
    while (_next < _end) {
        Entity = _query._entries[_next++].Entity;
        if (!Entity) continue;
        bool passes = true;
        for (auto [pool, wanted] : terms.Switches)
            passes &= pool->IsEnabled(Entity.Index) == wanted;
        if (!passes) continue;
        // Neighbours in the list often share a page, so the pointers are fetched again only when
        // it changes. The starting value of _page forces the first fetch.
        if (std::uint32_t page = Entity.Index / ComponentPool::PageSize; page != _page) {
            _page = page;
            for (std::size_t i = 0; i < terms.Read.size(); i++)
                Pages[i] = terms.Read[i]->PageData(page);
        }
        return;
    }
    Entity = {};
}

// Only the outermost pass may compact: a nested one would shift entries under the cursor of the
// pass around it.
QueryPassBase::QueryPassBase(Query& query) : _query(query) {
    if (_query._passes++ == 0 && _query._holes > 0) _query.Compact();
}

QueryPassBase::~QueryPassBase() {
    if (--_query._passes == 0 && !_query._late.empty()) _query.TakeLate();
}

// Has to walk, because the list also holds holes and entities that the switches turn away.
std::size_t QueryPassBase::Count() const {
    std::size_t count = 0;
    for (QueryCursor cursor(_query); cursor.Entity; cursor.Advance())
        count++;
    return count;
}

Entity QueryPassBase::First() const {
    return QueryCursor(_query).Entity;
}

Entity QueryPassBase::Only() const {
    QueryCursor cursor(_query);
    Entity first = cursor.Entity;
    // Harmless after the end: the cursor just stays at the null entity, so an empty query gives
    // null as well.
    cursor.Advance();
    return cursor.Entity ? Entity() : first;
}

std::vector<Entity> QueryPassBase::ToList() const {
    std::vector<Entity> list;
    for (QueryCursor cursor(_query); cursor.Entity; cursor.Advance())
        list.push_back(cursor.Entity);
    return list;
}

} // namespace Engine
