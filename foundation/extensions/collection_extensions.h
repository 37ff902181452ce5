// Questions about collections that the standard library answers less directly.
#pragma once

#include <algorithm>
#include <concepts>
#include <functional>
#include <optional>
#include <ranges>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include <fmt/format.h>

namespace Quarvel::CollectionExtensions {

/// The value under the key, or a fresh one.
template<class Map>
typename Map::mapped_type Get(const Map& map, const typename Map::key_type& key) {
    auto entry = map.find(key);
    return entry == map.end() ? typename Map::mapped_type{} : entry->second;
}

/// The first index at which the predicate holds, for a list on which it holds from some element on.
template<std::ranges::random_access_range List,
         std::predicate<std::ranges::range_reference_t<const List>> Predicate>
std::optional<int> BinarySearch(const List& list, Predicate holds) {
    auto found = std::ranges::partition_point(list, std::not_fn(holds));
    if (found == std::ranges::end(list)) return std::nullopt;
    return static_cast<int>(found - std::ranges::begin(list));
}
/// The first index in an ascending list whose element isn't below the item.
template<std::ranges::random_access_range List>
std::optional<int> BinarySearch(const List& list, const std::ranges::range_value_t<List>& item) {
    return BinarySearch(list, [&](const auto& element) { return !(element < item); });
}

/// The last item of which the selector gives that value, or null.
template<class List, class Value, class Selector>
auto* FindLast(List& list, const Value& value, Selector selector) {
    auto found = std::ranges::find(list.rbegin(), list.rend(), value, selector);
    return found == list.rend() ? nullptr : &*found;
}

/// Of items that are sorted by what the selector gives.
template<std::ranges::input_range Items, class Selector = std::identity>
double Median(const Items& sortedItems, Selector selector = {}) {
    std::vector<double> values;
    for (const auto& item : sortedItems)
        values.push_back(std::invoke(selector, item));
    if (values.empty()) throw std::out_of_range("Median: no items");
    std::size_t middle = values.size() / 2;
    return values.size() % 2 ? values[middle] : (values[middle - 1] + values[middle]) * 0.5;
}

template<std::ranges::input_range Items>
std::string JoinToString(const Items& items, std::string_view separator) {
    return fmt::to_string(fmt::join(items, separator));
}

/// Consecutive groups of `groupSize` items; the last one may be shorter.
template<std::ranges::input_range Items>
auto Split(const Items& items, int groupSize, bool reverseInGroup) {
    std::vector<std::vector<std::ranges::range_value_t<Items>>> groups;
    for (const auto& item : items) {
        if (groups.empty() || static_cast<int>(groups.back().size()) == groupSize) groups.emplace_back();
        groups.back().push_back(item);
    }
    if (reverseInGroup)
        for (auto& group : groups)
            std::ranges::reverse(group);
    return groups;
}

/// The first item whose key no other key beats, or none. The selector is called once for each item.
template<std::ranges::input_range Items, class Selector, class Beats>
auto FindBest(const Items& items, Selector selector, Beats beats) {
    std::optional<std::ranges::range_value_t<Items>> best;
    std::optional<std::decay_t<std::invoke_result_t<Selector, std::ranges::range_reference_t<const Items>>>>
        bestKey;
    for (const auto& item : items) {
        auto key = std::invoke(selector, item);
        if (bestKey && !beats(key, *bestKey)) continue;
        best = item;
        bestKey = std::move(key);
    }
    return best;
}

template<std::ranges::input_range Items, class Selector>
auto MinByOrDefault(const Items& items, Selector selector) {
    return FindBest(items, selector, std::less()).value_or(std::ranges::range_value_t<Items>{});
}
template<std::ranges::input_range Items, class Selector>
auto MaxByOrDefault(const Items& items, Selector selector) {
    return FindBest(items, selector, std::greater()).value_or(std::ranges::range_value_t<Items>{});
}
template<std::ranges::input_range Items, class Selector>
auto MinBy(const Items& items, Selector selector) {
    if (std::ranges::empty(items)) throw std::logic_error("No elements to choose from");
    return *FindBest(items, selector, std::less());
}
template<std::ranges::input_range Items, class Selector>
auto MaxBy(const Items& items, Selector selector) {
    if (std::ranges::empty(items)) throw std::logic_error("No elements to choose from");
    return *FindBest(items, selector, std::greater());
}

} // namespace Quarvel::CollectionExtensions
