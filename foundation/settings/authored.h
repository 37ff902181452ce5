// How settings are kept in their assets.
#pragma once

#include "engine/core/fields.h"

namespace Quarvel {

/// The base of records whose assets name private fields: PackageBits stands there as "_packageBits".
struct Authored {};
constexpr Engine::KeyStyle KeysOf(const Authored*) {
    return Engine::KeyStyle::PrivateField;
}

} // namespace Quarvel
