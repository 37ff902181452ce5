// A short list with its elements inside, for components. When it is full it refuses further ones with an
// error.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>

#include "engine/core/log.h"
#include "engine/core/type_name.h"

namespace Engine {

template<class T, std::size_t Capacity>
class FixedList {
public:
    FixedList() = default;
    FixedList(std::initializer_list<T> items) {
        for (const T& item : items)
            Add(item);
    }

    bool Add(const T& item) {
        if (_size == Capacity) {
            Log::Error("No room for another {0}: the list holds {1}", TypeName<T>(), Capacity);
            return false;
        }
        _items[_size++] = item;
        return true;
    }
    /// Gives the number of elements that went; the others keep their order.
    template<class Predicate>
    std::size_t RemoveIf(Predicate predicate) {
        std::size_t removed = end() - std::remove_if(begin(), end(), predicate);
        _size -= removed;
        return removed;
    }
    void clear() { _size = 0; }

    std::size_t size() const { return _size; }
    bool empty() const { return _size == 0; }
    T* begin() { return _items.data(); }
    T* end() { return _items.data() + _size; }
    const T* begin() const { return _items.data(); }
    const T* end() const { return _items.data() + _size; }
    T& operator[](std::size_t index) { return _items[index]; }
    const T& operator[](std::size_t index) const { return _items[index]; }

private:
    std::size_t _size = 0;
    std::array<T, Capacity> _items{};
};

} // namespace Engine
