// A map whose entries keep the order in which their keys first came, as texts that are hashed need it.
// Looking up is by hash; erasing moves the entries behind, so it suits maps that mostly grow.
#pragma once

#include <stdexcept>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Engine {

// Keeps the entries in a vector, in the order of their first insertion, and a hash table from each
// key to its index there. Insertion and erasure must change both together, since lookups trust the
// stored index. Iterators and references point into the vector, so a new key or an erase can
// invalidate them. A key must not be changed through an iterator, because the hash table would not
// follow.
template<class Key, class Value>
class OrderedMap {
public:
    using key_type = Key;
    using mapped_type = Value;
    using value_type = std::pair<Key, Value>;

    OrderedMap() = default;
    // A repeated key keeps its first place and takes the last value: {a,1}, {b,2}, {a,3} gives
    // a=3, b=2.
    OrderedMap(std::initializer_list<value_type> entries) {
        for (const auto& [key, value] : entries)
            (*this)[key] = value;
    }

    auto begin() { return _entries.begin(); }
    auto end() { return _entries.end(); }
    auto begin() const { return _entries.begin(); }
    auto end() const { return _entries.end(); }
    std::size_t size() const { return _entries.size(); }
    bool empty() const { return _entries.empty(); }

    Value& operator[](const Key& key) {
        // The size before insertion is the index that the new entry will get; for a known key it
        // is ignored.
        auto [place, isNew] = _places.try_emplace(key, _entries.size());
        if (isNew) _entries.emplace_back(key, Value{});
        return _entries[place->second].second;
    }
    auto find(const Key& key) { return begin() + PlaceOf(key); }
    auto find(const Key& key) const { return begin() + PlaceOf(key); }
    bool contains(const Key& key) const { return _places.contains(key); }
    const Value& at(const Key& key) const {
        if (!contains(key)) throw std::out_of_range("OrderedMap: no such key");
        return find(key)->second;
    }
    Value& at(const Key& key) { return const_cast<Value&>(std::as_const(*this).at(key)); }

    bool erase(const Key& key) {
        auto place = _places.find(key);
        if (place == _places.end()) return false;
        std::size_t erased = place->second;
        _places.erase(place);
        _entries.erase(_entries.begin() + erased);
        // Entries behind the gap moved up by one: when b goes from a, b, c, the index of c changes
        // from 2 to 1.
        for (std::size_t i = erased; i < _entries.size(); i++)
            _places[_entries[i].first] = i;
        return true;
    }
    void clear() {
        _entries.clear();
        _places.clear();
    }

    // Order counts here: the same pairs inserted in another order compare unequal.
    bool operator==(const OrderedMap& other) const { return _entries == other._entries; }

private:
    std::ptrdiff_t PlaceOf(const Key& key) const {
        auto place = _places.find(key);
        // A missing key gives the size, which find turns into end().
        return place == _places.end() ? _entries.size() : place->second;
    }

    std::vector<value_type> _entries;
    std::unordered_map<Key, std::size_t> _places;
};

} // namespace Engine
