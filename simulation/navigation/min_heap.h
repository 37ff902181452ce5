// The nodes that a search has yet to look at, the most promising first. Which of two equal ones comes first
// decides which way a bot takes, so the order is this heap's own.
#pragma once

#include <stdexcept>
#include <vector>

namespace Quarvel::Gameplay::Core::Logic {

struct MinHeapNode {
    int Index = 0; ///< of the node in the grid
    float ExpectedCost = 0;
    float DistanceToGoal = 0;
};

class MinHeap {
public:
    explicit MinHeap(int capacity) {
        if (capacity < 0) throw std::out_of_range("capacity: Length must be >= 0");
        _heap.reserve(static_cast<std::size_t>(capacity));
    }

    std::size_t Length() const { return _heap.size(); }
    bool HasNext() const { return !_heap.empty(); }
    void Clear() { _heap.clear(); }

    void Push(const MinHeapNode& node) {
        std::size_t at = _heap.size();
        _heap.push_back(node);
        while (at > 0) {
            std::size_t parent = (at - 1) / 2;
            if (_heap[at].ExpectedCost >= _heap[parent].ExpectedCost) return;
            std::swap(_heap[at], _heap[parent]);
            at = parent;
        }
    }

    MinHeapNode Pop() {
        if (_heap.empty()) throw std::logic_error("Heap is empty");
        MinHeapNode least = _heap.front();
        _heap.front() = _heap.back();
        _heap.pop_back();
        for (std::size_t at = 0;;) {
            std::size_t smallest = at;
            for (std::size_t child : {2 * at + 1, 2 * at + 2}) {
                if (child < _heap.size() && _heap[child].ExpectedCost < _heap[smallest].ExpectedCost)
                    smallest = child;
            }
            if (smallest == at) return least;
            std::swap(_heap[at], _heap[smallest]);
            at = smallest;
        }
    }

private:
    std::vector<MinHeapNode> _heap;
};

} // namespace Quarvel::Gameplay::Core::Logic
