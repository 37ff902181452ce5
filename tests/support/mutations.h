// Damages texts, for tests and benchmarks of what reads them.
#pragma once

#include <string>

#include "engine/random/random.h"

namespace Tests {

/// With one to three changes: a character, a number or a piece is replaced, dropped, doubled or moved.
std::string Mutated(std::string text, Engine::Random::Generator& random);

} // namespace Tests
