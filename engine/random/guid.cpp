/*
 * Fills the x places of a version 4 pattern with hex digits drawn from the random device.
 */
#include "engine/random/guid.h"

#include <random>

namespace Engine::Random {

std::string NewGuid() {
    std::random_device random;
    std::string guid = "xxxxxxxx-xxxx-4xxx-8xxx-xxxxxxxxxxxx";
    for (char& digit : guid)
        if (digit == 'x') digit = "0123456789abcdef"[random() % 16];
    return guid;
}

} // namespace Engine::Random
