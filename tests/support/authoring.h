// Changes the packaged content in memory.
#pragma once

#include <string_view>

#include "engine/core/event.h"

namespace Tests {

/// The asset has these fields, given as JSON, until the subscription is dropped.
[[nodiscard]] Engine::Subscription Author(std::string_view path, std::string_view typeName,
                                          std::string_view fields);

} // namespace Tests
