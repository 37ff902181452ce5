/*
 * Checks exact values where the state of the source is known and frequencies where it is not.
 * Xorshift is driven from chosen states, Generator from a seed or none, and the free functions
 * Range and Shuffle take no generator at all. Seed makes what Range draws afterwards repeatable.
 * The statistical tolerances are about seven standard deviations wide, so an unlucky run does not
 * fail them.
 */
#include <gtest/gtest.h>

#include "engine/random/random.h"

using namespace Engine::Random;

TEST(Random, XorshiftDrawsTheStateBeforeItAdvances) {
    Xorshift random(1);
    EXPECT_EQ(random.NextState(), 1u);
    EXPECT_EQ(random.NextState(), 270369u);
    EXPECT_EQ(random.NextState(), 67634689u);
    EXPECT_THROW(Xorshift(0), std::invalid_argument);

    Xorshift high(0xFFFFFFFF), middle(0x80000000);
    // The largest state gives a fraction one step of 2^-23 below 1, so the upper end stays
    // excluded. Half of the 32-bit range gives 2 + 0.5 * 4 = 4.
    EXPECT_EQ(high.NextFloat(), 1 - 0x1p-23f);
    EXPECT_EQ(middle.NextFloat(2, 6), 4);
    // The width is 10, and 10 * 0xFFFFFFFF / 2^32 rounds down to 9, so the result is -3 + 9 = 6.
    EXPECT_EQ(Xorshift(0xFFFFFFFF).NextInt(-3, 7), 6);
    EXPECT_EQ(Xorshift(1).NextInt(-3, 7), -3);
    EXPECT_EQ(Xorshift(0x80000000).NextInt(std::numeric_limits<int>::min(), std::numeric_limits<int>::max()),
              -1);
    // An empty range still uses up a draw, so the next state is the second one and not 1.
    Xorshift empty(1);
    EXPECT_EQ(empty.NextInt(5, 5), 5);
    EXPECT_EQ(empty.NextState(), 270369u);
}

TEST(Random, OneSeedGivesOneSequence) {
    Generator first(-7), second(-7), other(8), unseeded, another;
    int same = 0;
    for (int i = 0; i < 100; i++) {
        int value = first.Next(1000000);
        EXPECT_EQ(value, second.Next(1000000));
        same += value == other.Next(1000000);
        same += unseeded.Next(1000000) == another.Next(1000000);
    }
    // These are 200 comparisons, each equal by chance once in a million.
    EXPECT_LT(same, 5);
}

TEST(Random, WholeNumbersExcludeTheUpperEnd) {
    Generator random(1);
    std::map<int, int> seen, shared;
    for (int i = 0; i < 4000; i++) {
        seen[random.Next(-2, 2)]++;
        shared[Range(-2, 2)]++;
    }
    for (const auto& counts : {seen, shared}) {
        EXPECT_EQ(counts.size(), 4u);
        EXPECT_EQ(counts.begin()->first, -2);
        for (auto [value, count] : counts)
            EXPECT_NEAR(count, 1000, 200) << value;
    }
    EXPECT_EQ(random.Next(5, 5), 5);
    EXPECT_EQ(random.Next(0), 0);
    EXPECT_THROW(random.Next(5, 4), std::invalid_argument);
}

TEST(Random, FractionsFillTheirRange) {
    Generator random(1);
    double sum = 0, sharedSum = 0;
    for (int i = 0; i < 10000; i++) {
        double value = random.NextDouble();
        float shared = Range(-1.0f, 3.0f);
        ASSERT_TRUE(value >= 0 && value < 1 && shared >= -1 && shared <= 3);
        sum += value;
        sharedSum += shared;
    }
    EXPECT_NEAR(sum / 10000, 0.5, 0.02);
    EXPECT_NEAR(sharedSum / 10000, 1, 0.08);
    EXPECT_EQ(Range(0.1f, 0.1f), 0.1f);
}

TEST(Random, EveryOrderIsEquallyLikely) {
    std::map<std::array<int, 3>, int> seen;
    for (int i = 0; i < 6000; i++) {
        std::array<int, 3> list{1, 2, 3};
        Shuffle(list);
        seen[list]++;
    }
    EXPECT_EQ(seen.size(), 6u);
    for (auto& [order, count] : seen)
        EXPECT_NEAR(count, 1000, 200);
}

TEST(Random, ASeedMakesTheSharedSourceRepeatable) {
    auto draw = [](int32_t seed) {
        Seed(seed);
        return std::pair(Range(0, 1000000), Range(0.0f, 1.0f));
    };
    auto first = draw(5);
    EXPECT_EQ(draw(5), first);
    EXPECT_NE(draw(6), first);
}
