// A list and a map that tell of their changes. A Computed that reads one depends on all of it. Of one change
// its own event comes first, then Count, then OnChange. A handler must not destroy the collection.
#pragma once

#include <algorithm>

#include "engine/core/ordered_map.h"
#include "engine/reactive/property.h"

namespace Engine {

/// `Place` is an index or a key.
template<class Container, class Place, class T>
class ReactiveCollection : Reactive::Source {
public:
    Event<const Place&, const T&> OnAdd, OnRemove;
    /// With the old element and the new one, even if they are equal.
    Event<const Place&, const T&, const T&> OnReplace;
    /// After Clear, even of nothing.
    Event<> OnReset;
    Event<> OnChange;

    const Container& Items() const {
        Track();
        return _items;
    }
    const Observable<int>& Count() const { return _count; }
    auto begin() const { return Items().begin(); }
    auto end() const { return _items.end(); }
    std::size_t size() const { return Items().size(); }
    bool empty() const { return Items().empty(); }

    void Clear() {
        _items.clear();
        Announce([&] { OnReset(); });
    }

protected:
    void Announce(FunctionRef<void()> raise) {
        Changed([&] {
            raise();
            _count.Set(static_cast<int>(_items.size()));
            OnChange();
        });
    }

    Container _items;

private:
    Property<int> _count;
};

template<class T>
class ReactiveList : public ReactiveCollection<std::vector<T>, int, T> {
public:
    /// A bad index throws, here and below.
    const T& operator[](int index) const { return this->Items().at(index); }
    bool Contains(const T& item) const { return std::ranges::find(this->Items(), item) != this->end(); }

    void Add(T item) { Insert(static_cast<int>(this->_items.size()), std::move(item)); }
    void Insert(int index, T item) {
        if (index < 0 || index > std::ssize(this->_items))
            throw std::out_of_range("ReactiveList: no such place");
        this->_items.insert(this->_items.begin() + index, item);
        this->Announce([&] { this->OnAdd(index, item); });
    }
    void Set(int index, T item) {
        T old = std::exchange(this->_items.at(index), item);
        this->Announce([&] { this->OnReplace(index, old, item); });
    }
    void RemoveAt(int index) {
        T item = std::move(this->_items.at(index));
        this->_items.erase(this->_items.begin() + index);
        this->Announce([&] { this->OnRemove(index, item); });
    }
    /// The first that is equal; false when there is none.
    bool Remove(const T& item) {
        auto found = std::ranges::find(this->_items, item);
        if (found == this->_items.end()) return false;
        RemoveAt(static_cast<int>(found - this->_items.begin()));
        return true;
    }
};

/// Its entries keep the order in which their keys came.
template<class Key, class T>
class ReactiveMap : public ReactiveCollection<OrderedMap<Key, T>, Key, T> {
public:
    bool Contains(const Key& key) const { return this->Items().contains(key); }
    /// Throws when there is none.
    const T& At(const Key& key) const { return this->Items().at(key); }
    const T* Find(const Key& key) const { return Contains(key) ? &At(key) : nullptr; }

    /// Adds or replaces.
    void Set(Key key, T item) {
        bool isNew = !this->_items.contains(key);
        T old = std::exchange(this->_items[key], item);
        this->Announce([&] { isNew ? this->OnAdd(key, item) : this->OnReplace(key, old, item); });
    }
    bool Remove(Key key) {
        if (!this->_items.contains(key)) return false;
        T item = std::move(this->_items.at(key));
        this->_items.erase(key);
        this->Announce([&] { this->OnRemove(key, item); });
        return true;
    }
};

} // namespace Engine
