/*
 * Draws numbers from a bare xorshift and from a 64-bit Mersenne Twister. The free functions share
 * one Generator per thread, so seeding it affects that thread's draws alone. Integer ranges are
 * scaled by multiplying a 32-bit draw and keeping the high half, without a modulo or a retry.
 */
#include "engine/random/random.h"

#include <bit>
#include <cmath>
#include <stdexcept>

#include <fmt/format.h>

namespace Engine::Random {

namespace {

Generator& Shared() {
    // One a thread, so that no draw needs a lock.
    thread_local Generator generator;
    return generator;
}

} // namespace

Xorshift::Xorshift(uint32_t state) : _state(state) {
    if (state == 0) throw std::invalid_argument("a xorshift generator can't start at 0");
}

uint32_t Xorshift::NextState() {
    uint32_t state = _state;
    _state ^= _state << 13;
    _state ^= _state >> 17;
    _state ^= _state << 5;
    return state;
}

float Xorshift::NextFloat() {
    // The top 23 bits fill the mantissa of a float in [1, 2), so the result stays below 1.
    return std::bit_cast<float>(0x3F800000 | NextState() >> 9) - 1;
}

int32_t Xorshift::NextInt(int32_t min, int32_t max) {
    // Unsigned subtraction can't overflow: from -5 to 5 it wraps to 10, and a state of 0x80000000
    // then adds 5, which gives 0.
    uint64_t range = static_cast<uint32_t>(max) - static_cast<uint32_t>(min);
    return static_cast<int32_t>(static_cast<uint32_t>(min) +
                                static_cast<uint32_t>(NextState() * range >> 32));
}

Generator::Generator() {
    std::random_device device;
    std::seed_seq seeds{device(), device(), device(), device()};
    _engine.seed(seeds);
}

double Generator::NextDouble() {
    // A double holds 53 bits exactly, so nothing rounds up to 1.
    return static_cast<double>(_engine() >> 11) * 0x1p-53;
}

int32_t Generator::Next(int32_t min, int32_t max) {
    if (max < min) throw std::invalid_argument(fmt::format("there is no number from {} to {}", min, max));
    uint64_t range = static_cast<uint32_t>(max) - static_cast<uint32_t>(min);
    return static_cast<int32_t>(static_cast<uint32_t>(min) +
                                static_cast<uint32_t>((_engine() >> 32) * range >> 32));
}

void Seed(int32_t seed) {
    Shared() = Generator(seed);
}

float Range(float min, float max) {
    // 24 bits and their highest value as divisor: every step is exact, both ends occur.
    constexpr float Highest = (1 << 24) - 1;
    return std::lerp(min, max, static_cast<float>(Shared().Next(1 << 24)) / Highest);
}

int32_t Range(int32_t min, int32_t max) {
    return Shared().Next(min, max);
}

} // namespace Engine::Random
