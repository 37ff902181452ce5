#pragma once

#include <vector>

/// A fixed list as matchers like it.
template<class List>
auto Items(const List& list) {
    return std::vector(list.begin(), list.end());
}
