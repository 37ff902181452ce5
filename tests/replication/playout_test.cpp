/*
 * Checks how Samples gives out timed values, blended or stepwise, and how NumberFilter lets each
 * number of a wrapping range through once per round. The Samples tests read through At, which
 * blends linearly, or through TakeNewest. Reading leaves a mark: what was given out decides which
 * later additions still count, so the order of calls inside a test matters. Accept of the filter
 * also gives back a value by which accepted numbers can be ordered.
 */
#include <gtest/gtest.h>

#include "replication/core/number_filter.h"
#include "replication/core/samples.h"

using namespace Quarvel;

namespace {

std::optional<float> At(Samples<float>& samples, int now, int clearTime = 0) {
    return samples.Interpolate({now, now - 200, clearTime}, [](float previous, float next, float t) {
        return previous + t * (next - previous);
    });
}
// The value of each sample is its own time, so a rightly blended result equals the time asked for:
// 110 between 100 and 120 gives 100 + 0.5 * 20 = 110.
Samples<float> Make(std::initializer_list<int> times) {
    Samples<float> samples;
    for (int time : times)
        samples.Add(time, static_cast<float>(time));
    return samples;
}

TEST(Samples, ABlendedValueLiesBetweenTheSamplesAroundTheTime) {
    // Nothing comes out before the first sample, a lone sample is held after its time, and samples
    // added in the wrong order blend as if sorted.
    struct {
        std::initializer_list<int> Times;
        int Now;
        std::optional<float> Value;
    } cases[] = {{{}, 100, {}},          {{100, 120}, 110, 110}, {{100, 120}, 120, 120},
                 {{100, 120}, 100, 100}, {{100, 120}, 90, {}},   {{100, 120, 140}, 120, 120},
                 {{100}, 130, 100},      {{120, 100}, 110, 110}};
    for (auto& test : cases) {
        Samples<float> samples = Make(test.Times);
        EXPECT_EQ(At(samples, test.Now), test.Value) << test.Now;
    }
}

TEST(Samples, TheNewestIsShownOnceMoreWhenAllAreOld) {
    // At passes 400 - 200 = 200 as the second time, which is later than all three samples.
    Samples<float> samples = Make({100, 120, 140});
    EXPECT_EQ(At(samples, 400), 140);
    EXPECT_TRUE(samples.Empty());
}

TEST(Samples, NothingIsBlendedAcrossAJump) {
    // With the jump at 300, the time 290 gives a plain 280, since 310 is on the other side. At 305
    // the 280 has already been given and 310 isn't due, so nothing comes.
    Samples<float> samples = Make({250, 280, 310, 330});
    EXPECT_EQ(At(samples, 290, 300), 280);
    EXPECT_EQ(At(samples, 305, 300), std::nullopt);
    EXPECT_EQ(At(samples, 320, 300), 320);
}

TEST(Samples, AJumpDoesntSwallowTheLastValue) {
    Samples<float> samples = Make({250, 280});
    EXPECT_EQ(At(samples, 305, 300), 280);
}

TEST(Samples, AStepTakesTheNewestDueValue) {
    Samples<float> samples = Make({100, 120, 160});
    EXPECT_EQ(samples.TakeNewest(90), std::nullopt);
    EXPECT_EQ(samples.TakeNewest(150), 120);
    EXPECT_EQ(samples.TakeNewest(150), std::nullopt);
    EXPECT_EQ(samples.TakeNewest(170), 160);
}

TEST(Samples, ALateSampleDoesntBringAnOldValueBack) {
    Samples<float> samples = Make({100, 140});
    // Taking 140 sets the limit: 120 is refused afterwards, while 140 itself may be added again.
    samples.TakeNewest(150);
    samples.Add(120, 120);
    EXPECT_TRUE(samples.Empty());
    samples.Add(140, 141); // of the same step: fine
    EXPECT_EQ(samples.TakeNewest(150), 141);

    samples = Make({100, 140});
    At(samples, 400);
    samples.Add(120, 120);
    EXPECT_EQ(At(samples, 400), std::nullopt);
    // Restart lifts the limit, so that even 20 is kept.
    samples.Restart();
    samples.Add(20, 20);
    EXPECT_FALSE(samples.Empty());
}

TEST(Samples, TheFirstOfATimeStaysUnlessReplaced) {
    Samples<float> samples;
    samples.Add(100, 1);
    samples.Add(100, 2);
    EXPECT_EQ(samples.TakeNewest(100), 1);
    samples.Replace(120, 1);
    samples.Replace(120, 2);
    EXPECT_EQ(samples.TakeNewest(120), 2);
}

TEST(Samples, TrimmingChangesNothingThatCanBeSeen) {
    Samples<float> samples = Make({100, 120, 140, 160});
    // 140 has to survive although it is older than 145: the blend at 150 needs both it and 160.
    samples.Trim(145);
    EXPECT_EQ(At(samples, 150), 150);
    for (int time = 0; time < 100000; time++)
        samples.Add(time, 0);
    EXPECT_EQ(samples.TakeNewest(100000), 0);
}

TEST(NumberFilter, TakesEachNumberOnceAndStartsAgain) {
    NumberFilter filter(4097);
    for (int round = 0; round < 3; round++)
        for (int number = 0; number < 4097; number++) {
            ASSERT_TRUE(filter.Accept(number)) << round << " " << number;
            ASSERT_FALSE(filter.Accept(number));
            // The number 30 back was taken already, except at the start of the first round: 5
            // leads to 4072, which hasn't come yet. Accept runs in either case, only its result is
            // excused.
            ASSERT_FALSE(filter.Accept((number + 4097 - 30) % 4097) && number + round * 4097 >= 30);
        }
}

TEST(NumberFilter, OrderSurvivesTheNewStart) {
    NumberFilter filter(4097);
    // After 4096 the numbers go on with 0, so 4096 belongs between 4095 and 1 though it comes
    // last.
    auto last = filter.Accept(4095), next = filter.Accept(1), between = filter.Accept(4096);
    EXPECT_LT(*last, *between);
    EXPECT_LT(*between, *next);
}

TEST(NumberFilter, ForgetsOnlyWhatIsOld) {
    NumberFilter filter(1 << 24);
    EXPECT_TRUE(filter.Accept(2000));
    for (int number : {4000, 6000, 8000})
        EXPECT_TRUE(filter.Accept(number));
    EXPECT_FALSE(filter.Accept(2000));
    EXPECT_TRUE(filter.Accept(7000));
    EXPECT_FALSE(filter.Accept(7000));
}

TEST(NumberFilter, ADamagedNumberDoesntKeepTheTrueOnesOut) {
    for (int bit = 0; bit < 24; bit++) {
        NumberFilter filter(1 << 24);
        int refused = 0;
        // The shift binds before the xor. Bit 0 turns 3000 into 3001, so the real 3001 is refused
        // later; bit 3 gives 2992, which was taken before.
        for (int number = 2000; number < 12000; number++)
            refused += !filter.Accept(number == 3000 ? number ^ 1 << bit : number);
        EXPECT_LE(refused, 2) << bit; // itself, and the one that it was taken for
    }
}

TEST(NumberFilter, ManyFarNumbersInARowAreTheNewOrder) {
    for (int start : {1 << 20, 5}) {
        NumberFilter filter(1 << 24);
        auto before = filter.Accept(10000);
        int refused = 0;
        for (int number = start; number < start + 100; number++) {
            auto accepted = filter.Accept(number);
            refused += !accepted;
            // Even 5 must rank above the earlier 10000. A refused number has no rank and passes
            // here as INT64_MAX; the limit on refusals below covers those.
            EXPECT_GT(accepted.value_or(INT64_MAX), *before);
        }
        EXPECT_LT(refused, 10) << start;
        EXPECT_FALSE(filter.Accept(start + 99));
    }
}

} // namespace
