/*
 * Puts the members of a group into running order and keeps the list of system classes that can be
 * made by name. Sort repeatedly takes the first member that nothing left over must precede, as
 * MustPrecede judges. Add fills the registry and Find searches it.
 */
#include "engine/ecs/system_order.h"

#include <algorithm>
#include <stdexcept>

namespace Engine {

namespace {

bool Names(const std::vector<std::string_view>& names, std::string_view name) {
    return std::find(names.begin(), names.end(), name) != names.end();
}

/// Whether a must have run before b.
bool MustPrecede(const Place& a, const Place& b) {
    if (Names(b.Earlier, a.Name) || Names(a.Later, b.Name)) return true;
    // Two members with the same End don't constrain each other, so several may ask for First and
    // keep their table order.
    if (a.At == b.At) return false;
    return a.At == Place::End::First || b.At == Place::End::Last;
}

std::vector<SystemRegistry::Entry>& Registry() {
    // Made on the first call, because Add runs from static initialisers in other source files,
    // whose order isn't fixed.
    static std::vector<SystemRegistry::Entry> entries;
    return entries;
}

} // namespace

std::vector<Place> Sort(std::vector<Place> members) {
    std::vector<Place> sorted;
    while (!members.empty()) {
        // The search restarts at the front each time, which keeps the table order where it can:
        // for A after C, B, C it takes B, then C, then A.
        auto next = std::find_if(members.begin(), members.end(), [&](const Place& candidate) {
            return std::none_of(members.begin(), members.end(), [&](const Place& other) {
                return &other != &candidate && MustPrecede(other, candidate);
            });
        });
        if (next == members.end()) {
            throw std::logic_error(fmt::format("the order of {} runs in a circle", members.front().Name));
        }
        sorted.push_back(std::move(*next));
        members.erase(next);
    }
    return sorted;
}

const std::vector<SystemRegistry::Entry>& SystemRegistry::All() {
    return Registry();
}

// The pointer holds only until the next Add, which may move the entries.
const SystemRegistry::Entry* SystemRegistry::Find(std::string_view name) {
    for (const Entry& entry : Registry()) {
        if (entry.Name == name) return &entry;
    }
    return nullptr;
}

bool SystemRegistry::Add(const std::string& fullName, std::unique_ptr<System> (*make)()) {
    std::size_t dot = fullName.rfind('.');
    // Without a dot, npos + 1 wraps to 0 and the whole text becomes the name; "A.B.C" gives "A.B"
    // and "C".
    Entry entry{fullName.substr(0, dot == std::string::npos ? 0 : dot), fullName.substr(dot + 1), make};
    auto at = std::lower_bound(Registry().begin(), Registry().end(), entry,
                               [](const Entry& a, const Entry& b) { return a.Name < b.Name; });
    Registry().insert(at, std::move(entry));
    return true;
}

} // namespace Engine
