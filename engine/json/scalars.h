// What reading and writing JSON share: limits, and integers of every width behind one lambda.
#pragma once

#include <cstdint>
#include <cstring>

#include "engine/core/fields.h"

namespace Engine::Json {

/// Writing holds to it too, so that whatever is written can be read.
constexpr int MaxDepth = 100;

/// Calls the body with a zero of the integer type that the described integer or enum is stored as.
template<class Body>
auto WithInteger(const Type& type, Body&& body) {
    switch (type.Size) {
    case 1:
        return type.Signed ? body(std::int8_t{}) : body(std::uint8_t{});
    case 2:
        return type.Signed ? body(std::int16_t{}) : body(std::uint16_t{});
    case 4:
        return type.Signed ? body(std::int32_t{}) : body(std::uint32_t{});
    default:
        return type.Signed ? body(std::int64_t{}) : body(std::uint64_t{});
    }
}

template<class T>
T Load(const void* value) {
    T loaded;
    std::memcpy(&loaded, value, sizeof(T));
    return loaded;
}

} // namespace Engine::Json
