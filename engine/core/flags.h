// Enums whose values are bits: ENUM_FLAGS(Type) stands after the enum, in its namespace, and lets them be
// joined with |.
#pragma once

#include <type_traits>

namespace Engine {

template<class E>
requires std::is_enum_v<E>
constexpr bool HasAny(E flags, E wanted) {
    return (static_cast<int>(flags) & static_cast<int>(wanted)) != 0;
}
template<class E>
requires std::is_enum_v<E>
constexpr bool HasAll(E flags, E wanted) {
    return (static_cast<int>(flags) & static_cast<int>(wanted)) == static_cast<int>(wanted);
}

} // namespace Engine

#define ENUM_FLAGS(Type)                                                                                     \
    constexpr Type operator|(Type a, Type b) {                                                               \
        return static_cast<Type>(static_cast<int>(a) | static_cast<int>(b));                                 \
    }
