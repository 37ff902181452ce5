// The three sources of chance: a small seeded generator whose draws are a contract, a general seeded one, and
// the process's shared unseeded source.
#pragma once

#include <cstdint>
#include <random>
#include <utility>

namespace Engine::Random {

/// 32-bit xorshift. A draw is made from the state before it advances; equal states give equal draws
/// everywhere.
class Xorshift {
public:
    /// Throws at 0, which would never change.
    explicit Xorshift(uint32_t state);

    uint32_t NextState();
    /// In [0, 1).
    float NextFloat();
    float NextFloat(float min, float max) { return min + (max - min) * NextFloat(); }
    /// `max` excluded. An empty range gives `min`, and costs a draw too.
    int32_t NextInt(int32_t min, int32_t max);

private:
    uint32_t _state;
};

/// One seed gives one sequence; without a seed every generator differs.
class Generator {
public:
    Generator();
    explicit Generator(int32_t seed) : _engine(static_cast<uint32_t>(seed)) {}

    /// In [0, 1).
    double NextDouble();
    /// `max` excluded; `min` when they are equal. Throws when `max` is below `min`.
    int32_t Next(int32_t min, int32_t max);
    int32_t Next(int32_t max) { return Next(0, max); }

private:
    std::mt19937_64 _engine;
};

/// Makes what this thread draws from the shared source repeatable.
void Seed(int32_t seed);
/// From the shared source; both ends are possible.
float Range(float min, float max);
/// From the shared source; as Generator::Next.
int32_t Range(int32_t min, int32_t max);
/// From the shared source; every order is equally likely.
template<class List>
void Shuffle(List& list) {
    auto count = static_cast<int32_t>(list.size());
    for (int32_t i = 0; i < count - 1; i++)
        std::swap(list[i], list[Range(i, count)]);
}

} // namespace Engine::Random
