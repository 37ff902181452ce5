// A list whose room is fixed when it is made. Removing fills the gap with the last element.
#pragma once

#include <stdexcept>
#include <utility>
#include <vector>

namespace Quarvel {

template<class T>
struct FixedSizeList {
    std::vector<T> buffer; // fresh values from `count` on
    int count = 0;

    explicit FixedSizeList(int capacity) : buffer(capacity) {}

    /// The index of the new element, or -1 when the list is full.
    int Add(T element) {
        if (count == static_cast<int>(buffer.size())) return -1;
        buffer[count] = std::move(element);
        return count++;
    }
    void RemoveAt(int index) {
        if (index < 0 || index >= count) throw std::out_of_range("FixedSizeList: no such element");
        count--;
        if (index != count) buffer[index] = std::move(buffer[count]);
        buffer[count] = T{};
    }
    void Clear() {
        while (count > 0)
            buffer[--count] = T{};
    }
};

} // namespace Quarvel
