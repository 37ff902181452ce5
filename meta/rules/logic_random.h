// The chance of the meta game: a sequence that follows from a seed in the player's state, so that the backend
// draws what the client drew. How many draws each operation takes is part of that contract.
#pragma once

#include <functional>
#include <span>

#include "design_data/records/reward_generators.h"
#include "foundation/extensions/random_entities_extension.h"

namespace Quarvel::Meta {

class LogicRandom {
public:
    static constexpr std::uint32_t A = 1103515245, C = 12345, M = 1 << 30;

    LogicRandom(int seed, std::function<void(int)> updateSeedInState)
        : _seed(seed), _updateSeedInState(std::move(updateSeedInState)) {}
    LogicRandom(const LogicRandom&) = delete;
    /// If it was used, it draws once more and stores that. This is a change in the journal, so where a
    /// generator ends is hashed.
    ~LogicRandom();

    /// Below M. The lowest bits are weak.
    int Next();
    /// Below the value; 0 gives the plain draw.
    int Next(int value);
    /// Without the upper bound. A range of one takes no draw.
    int Next(int minValue, int maxValue);
    double NextDouble() { return Next() * 0x1p-30; }
    double NextDouble(double minValue, double maxValue);

    int GenerateInteger(const Design::IntegerDistribution& distribution);
    double GenerateDecimal(const Design::DecimalDistribution& distribution);

    /// One draw for each item but the first.
    int PickRandom(std::span<const int> items);
    template<class Item>
    const Item& PickRandomWeighted(const std::vector<Item>& items) {
        return RandomEntitiesExtension::PickRandomWeighted(items, *this);
    }
    /// Up to `count` of the items, in no particular but a reproducible order.
    std::vector<int> TakeRandom(std::span<const int> items, int count);
    /// The same by weight: gives indexes of `weights`. One below 1 is never taken.
    std::vector<int> TakeRandomWeighted(std::span<const int> weights, int count);

private:
    int _seed;
    std::function<void(int)> _updateSeedInState;
    bool _used = false;
};

} // namespace Quarvel::Meta
