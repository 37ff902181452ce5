/*
 * Checks the clocks that count match time in milliseconds: the simulation's own, the one that
 * decides which moment a remote client shows, the one for a match within one process, and the
 * window of recent timings. The tests feed them steps, frames and server samples by hand, so
 * nothing waits for real time. Where the shown time is tested, a smaller OffsetTime means a longer
 * delay and thus a larger margin to the newest sample.
 */
#include <gtest/gtest.h>

#include "replication/core/clocks.h"

using namespace Quarvel;

namespace {

TEST(LogicTime, StepsAddUpWithoutLoss) {
    LogicTimeManager time;
    for (int step = 1; step <= 45000; step++) {
        time.UpdateCurrentTime(0.02f);
        // 0.02f isn't exactly a fiftieth of a second, so a running float sum would drift; 45000
        // steps must still give exactly 900000.
        ASSERT_EQ(time.CurrentTime(), step * 20);
    }
}

struct PresentationTime : testing::Test {
    PresentationTime() {
        // Neighbouring floats lie 1/32 s apart at 300000, more than a frame of 1/60 s, so time
        // kept in a float would fail here.
        clock.Time = clock.RealTime = 300000; // days after the start
        time.SetStartTime(5000);
    }
    /// One frame in which the newest sample lies this far ahead of what is shown.
    void Frame(int margin) {
        time.SetServerTime(time.PresentationTime() + margin);
        time.Update();
    }

    // Members are built in this order, and `time` takes the other two, so it has to stay last.
    SharedMatchSettings settings;
    Engine::FrameClock clock;
    PresentationTimeManager time{settings, clock};
};

TEST_F(PresentationTime, FollowsTheServerFromTheSnapshotOn) {
    EXPECT_EQ(time.CurrentTime(), 5000);
    for (int frame = 1; frame <= 60; frame++) {
        clock.Advance(1 / 60.0);
        ASSERT_NEAR(time.CurrentTime(), 5000 + frame * 1000 / 60, 1);
    }
    clock.Advance(2); // this machine stands still, the server doesn't
    EXPECT_NEAR(time.CurrentTime(), 8000, 1);
}

TEST_F(PresentationTime, TheDelayDriftsOrJumpsTowardsTheDesiredMargin) {
    struct {
        // Margins from 10 to 60 are left alone, and those outside drift by 8 a frame. Far outside,
        // one jump brings the margin to 30: 300 - 270 and -250 + 280.
        int Margin, Step;
    } cases[] = {{5, -8}, {61, 8}, {10, 0}, {60, 0}, {229, 8}, {300, 270}, {-250, -280}};
    for (auto test : cases) {
        time.SetStartTime(5000);
        int before = time.OffsetTime();
        Frame(test.Margin);
        EXPECT_EQ(time.OffsetTime() - before, test.Step) << test.Margin;
    }
}

TEST_F(PresentationTime, TheWorstOfTheLastFramesDecides) {
    // One frame at 5 outweighs the 99 at 40 and causes a single step; a second one would show as
    // -16.
    Frame(5);
    for (int frame = 1; frame < 100; frame++)
        Frame(40);
    EXPECT_EQ(time.OffsetTime(), -8); // 5 + 8 lies inside the band
}

TEST_F(PresentationTime, ASecondAfterAGapTheDelayIsAsBefore) {
    int server = 5000, arrived = 5000;
    // Each frame lasts 20 ms on both machines. While cut, `arrived` falls behind `server`, and the
    // first open frame then delivers all that is missing, in order. Setting `arrived` to `server`
    // before that loses it instead.
    auto frames = [&](int count, bool isCut) {
        for (int frame = 0; frame < count; frame++) {
            clock.Advance(0.02);
            server += 20;
            if (!isCut)
                for (; arrived < server; arrived += 20)
                    time.SetServerTime(arrived + 20);
            time.Update();
        }
    };
    frames(200, false);
    const int usual = time.OffsetTime();
    for (int gap : {300, 1000, 3000}) {
        for (bool isLost : {true, false}) { // or only late, and then all at once
            frames(gap / 20, true);
            if (isLost) arrived = server;
            frames(50, false);
            EXPECT_NEAR(time.OffsetTime(), usual, 50) << gap << " " << isLost; // what the band allows
        }
    }
}

TEST_F(PresentationTime, ANewLineShowsTheMatchAsItIsNow) {
    Frame(40);
    const int usual = time.OffsetTime();
    for (int frame = 0; frame < 200; frame++) { // until the old one is known to be dead
        clock.Advance(0.02);
        time.Update();
    }
    // Four seconds of silence lie behind, and they must not count as delay on the new line.
    time.SetStartTime(20000);
    EXPECT_NEAR(time.PresentationTime(), 20000 + usual, 100);
}

TEST_F(PresentationTime, WithoutDatagramsTheDelayStays) {
    for (int frame = 0; frame < 100; frame++)
        time.Update();
    EXPECT_EQ(time.OffsetTime(), 0);
    EXPECT_EQ(time.MedianDelay(), 0);
}

TEST(Timings, KeepTheNewest) {
    Timings timings(3);
    // The window holds three, so 1 drops out and 2, 3, 4 remain.
    for (int timing : {1, 2, 3, 4})
        timings.Add(timing);
    EXPECT_EQ(timings.Min(), 2);
    EXPECT_EQ(timings.Median(), 3);
    EXPECT_EQ(timings.Percentile(0), 2);
    EXPECT_EQ(timings.Percentile(1), 4);
    EXPECT_EQ(timings.Average(), 3);
    timings.Modify(-10);
    EXPECT_EQ(timings.Median(), -7);
    // This pushes out -8 and leaves -7, -6 and 2, whose standard deviation is about 4.03.
    timings.Add(2);
    EXPECT_EQ(timings.Deviation(), 4);
}

TEST(LocalTime, ViewsFollowTwoAndAHalfStepsBehind) {
    Engine::FrameClock clock;
    LocalTimeManager time(clock);
    time.Init(0.02f);
    clock.Advance(0.1);
    // What passes before Start doesn't count: the five steps after it alone make 100, and the
    // views are 2.5 * 20 behind that.
    time.UpdateCurrentTime(0.1f);
    time.Start();
    for (int step = 0; step < 5; step++) {
        clock.Advance(0.02);
        time.UpdateCurrentTime(0.02f);
    }
    EXPECT_EQ(time.CurrentTime(), 100);
    EXPECT_EQ(time.PresentationTime(), 50);
}

} // namespace
