// Picks from a list by chance, with any generator that has Next(count) and NextDouble().
#pragma once

#include <algorithm>
#include <cmath>
#include <concepts>
#include <functional>
#include <ranges>
#include <stdexcept>

#include "engine/random/random.h"

namespace Quarvel::RandomEntitiesExtension {

/// One draw. Throws for an empty list.
template<class List, class Generator = Engine::Random::Generator>
const auto& PickRandom(const List& list, Generator&& random = {}) {
    return list.at(random.Next(static_cast<int>(list.size())));
}

/// One draw for each item whose weight is at least 1, in their order.
template<class Items, std::invocable<std::ranges::range_reference_t<const Items>> GetWeight,
         class Generator = Engine::Random::Generator>
const auto& PickRandomWeighted(const Items& items, GetWeight getWeight, Generator&& random = {}) {
    const std::ranges::range_value_t<Items>* chosen = nullptr;
    double bestKey = -1;
    for (const auto& item : items) {
        int weight = std::invoke(getWeight, item);
        if (weight < 1) continue;
        double key = std::pow(random.NextDouble(), 1.0 / weight);
        if (key <= bestKey) continue;
        bestKey = key;
        chosen = &item;
    }
    if (!chosen) throw std::logic_error("No items with positive weight");
    return *chosen;
}

/// For items with a member Weight.
template<class Items, class Generator = Engine::Random::Generator>
requires requires(Generator random) {
    random.NextDouble();
}
const auto& PickRandomWeighted(const Items& items, Generator&& random = {}) {
    return PickRandomWeighted(items, &std::ranges::range_value_t<Items>::Weight, random);
}

} // namespace Quarvel::RandomEntitiesExtension
