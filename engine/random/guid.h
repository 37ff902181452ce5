// Ids that nobody else has.
#pragma once

#include <string>

namespace Engine::Random {

/// As "3f2504e0-4f89-41d3-9a0c-0305e82c3301"; no seed makes it repeat.
std::string NewGuid();

} // namespace Engine::Random
