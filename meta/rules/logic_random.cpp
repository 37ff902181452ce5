/*
 * Draws numbers from a linear congruential sequence and builds ranges, weighted picks and samples
 * on it. The draws go through the plain Next, which moves the seed on and marks the generator as
 * used, and the destructor then passes one further draw to the callback. Adding, skipping or
 * reordering a draw shifts the results after it. Samples give each eligible item a random priority
 * and keep the highest ones in a small heap.
 */
#include "meta/rules/logic_random.h"

#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

namespace {

/// Keeps the items with the highest priorities. Its layout is the order of the result, so the standard heap
/// functions, which may choose another, won't do.
class Heap {
public:
    // The capacity must be at least 1, since a full heap is compared at its root;
    // TakeRandomWeighted returns early for 0.
    explicit Heap(std::size_t capacity) : _capacity(capacity) {}

    void Offer(int item, double priority) {
        // The root is the lowest priority kept, so one comparison decides. With capacity 2,
        // priorities 0.5, 0.2 and 0.9 end as 0.5, 0.9. On a tie the earlier item stays.
        if (_entries.size() < _capacity) {
            _entries.push_back({item, priority});
            UpHeapify(_entries.size() - 1);
        } else if (priority > _entries[0].Priority) {
            _entries[0] = {item, priority};
            DownHeapify(0);
        }
    }

    std::vector<int> Items() const {
        std::vector<int> items;
        for (const Entry& entry : _entries)
            items.push_back(entry.Item);
        return items;
    }

private:
    struct Entry {
        int Item;
        double Priority;
    };

    void UpHeapify(std::size_t i) {
        for (; i > 0 && _entries[i].Priority < _entries[(i - 1) / 2].Priority; i = (i - 1) / 2)
            std::swap(_entries[i], _entries[(i - 1) / 2]);
    }

    void DownHeapify(std::size_t i) {
        std::size_t smallest = i;
        // The left child is tried first and the comparison is strict, so equal children send the
        // entry left. This affects the order of the result.
        for (std::size_t child : {2 * i + 1, 2 * i + 2})
            if (child < _entries.size() && _entries[child].Priority < _entries[smallest].Priority)
                smallest = child;
        if (smallest == i) return;
        std::swap(_entries[i], _entries[smallest]);
        DownHeapify(smallest);
    }

    std::size_t _capacity;
    std::vector<Entry> _entries;
};

} // namespace

LogicRandom::~LogicRandom() {
    // The callback runs inside a destructor, so it must not throw, and what it refers to must
    // outlive the generator.
    if (_used) _updateSeedInState(Next());
}

int LogicRandom::Next() {
    _used = true;
    // Unsigned arithmetic wraps by definition, where a signed product would overflow. Seed 1 gives
    // 1103527590, and the mask below leaves 29785766.
    std::uint32_t next = static_cast<std::uint32_t>(_seed) * A + C;
    if (next >> 31) next = -next;
    return _seed = static_cast<int>(next & (M - 1));
}

int LogicRandom::Next(int value) {
    int draw = Next();
    return value == 0 ? draw : draw % value;
}

int LogicRandom::Next(int minValue, int maxValue) {
    int range = WrappingSubtract(maxValue, minValue);
    return range == 1 ? minValue : WrappingAdd(minValue, Next(range));
}

double LogicRandom::NextDouble(double minValue, double maxValue) {
    return minValue == maxValue ? minValue : (maxValue - minValue) * NextDouble() + minValue;
}

int LogicRandom::GenerateInteger(const Design::IntegerDistribution& distribution) {
    const auto& range = PickRandomWeighted(distribution.Ranges);
    // MaxValue is included, hence the 1: the range 3 to 5 becomes Next(3, 6).
    return Next(range.MinValue, WrappingAdd(range.MaxValue, 1));
}

double LogicRandom::GenerateDecimal(const Design::DecimalDistribution& distribution) {
    const auto& range = PickRandomWeighted(distribution.Ranges);
    return NextDouble(range.MinValue, range.MaxValue);
}

int LogicRandom::PickRandom(std::span<const int> items) {
    if (items.empty()) throw std::logic_error("No items to pick from");
    int chosen = items[0];
    // Item number `seen` replaces the choice with a chance of about 1 in `seen`, which evens out:
    // of three items the first survives with 1/2 times 2/3, so 1/3.
    for (int seen = 2; seen <= std::ssize(items); seen++)
        if (Next(seen) == 0) chosen = items[seen - 1];
    return chosen;
}

std::vector<int> LogicRandom::TakeRandom(std::span<const int> items, int count) {
    std::vector<int> taken = TakeRandomWeighted(std::vector(items.size(), 1), count);
    for (int& index : taken)
        index = items[index];
    return taken;
}

std::vector<int> LogicRandom::TakeRandomWeighted(std::span<const int> weights, int count) {
    if (count < 0) throw std::out_of_range("Can't take a negative number of items");
    if (count == 0) return {};
    Heap heap(count);
    // A heavier weight lifts the priority: a draw of 0.25 stays 0.25 for weight 1 and becomes 0.5
    // for weight 2. Skipped weights take no draw.
    for (int i = 0; i < std::ssize(weights); i++)
        if (weights[i] >= 1) heap.Offer(i, std::pow(NextDouble(), 1.0 / weights[i]));
    return heap.Items();
}

} // namespace Quarvel::Meta
