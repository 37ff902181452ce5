/*
 * Drives clocks and frame loops by hand, with chosen frame lengths, so the results don't depend on
 * the machine's speed. Callbacks, coroutines and posted calls write into a trace whose order is
 * then compared. The last two tests let the loop run by itself, one fed by another thread and one
 * against the real clock.
 */
#include <gtest/gtest.h>

#include <thread>

#include "engine/core/log.h"
#include "engine/tasks/task.h"
#include "engine/time/frame_loop.h"

using namespace Engine;

namespace {

using Trace = std::vector<std::string>;

// Takes the text by value, since the coroutine still needs it after the caller's argument is gone.
// The notes are a reference and have to outlive the task.
Task<> Write(Trace& notes, std::string text, Signal<> after) {
    co_await after;
    notes.push_back(text);
}

} // namespace

TEST(FrameClock, HitchesAreCappedAndFixedStepsFollowTheGameTime) {
    FrameClock clock;
    clock.MaximumDeltaTime = 0.05;
    int steps = 0;
    // Advances by one frame and returns how many fixed steps it brought.
    auto frame = [&](double seconds) {
        clock.Advance(seconds);
        for (steps = 0; clock.NextFixedStep();)
            steps++;
        return steps;
    };
    for (int i = 0; i < 10000; i++)
        ASSERT_EQ(frame(0.02), 1);
    // The hitch counts as 0.05 s of game time: two steps of 0.02, with 0.01 left over. The next
    // 0.005 makes that 0.015, too little for a step. Game time ends at 200 + 0.05 + 0.005, while
    // real time takes the full 30.
    EXPECT_EQ(frame(30), 2);
    EXPECT_EQ(clock.DeltaTime, 0.05);
    EXPECT_EQ(clock.RealDeltaTime, 30);
    EXPECT_EQ(frame(0.005), 0);
    EXPECT_NEAR(clock.Time, 200.055, 1e-6);
    EXPECT_NEAR(clock.RealTime, 230.005, 1e-6);
    clock.TimeScale = 0;
    EXPECT_EQ(frame(1), 0);
}

TEST(FrameLoop, AFrameRunsItsPhasesInOrder) {
    FrameLoop loop;
    Trace notes;
    std::vector<Subscription> registrations;
    auto note = [&](Phase phase, std::string text) {
        registrations.push_back(loop.On(phase, [&notes, text] { notes.push_back(text); }));
    };
    // Registered out of order on purpose, so only the phases can bring about the expected
    // sequence. Within one phase, the order of registration decides.
    note(Phase::EndOfFrame, "end");
    note(Phase::LateUpdate, "late");
    note(Phase::Simulation, "simulation");
    note(Phase::Update, "update");
    note(Phase::FixedStep, "fixed");
    note(Phase::Update, "update again");
    // Declared after the loop and the notes, so it is destroyed before them and no task outlives
    // what it uses.
    TaskScope tasks;
    tasks.Start(Write(notes, "frame ended", loop.EndOfFrame()));
    tasks.Start(Write(notes, "real time", loop.AfterRealTime(0.03)));
    tasks.Start(Write(notes, "time", loop.After(0.03)));
    tasks.Start(Write(notes, "next frame", loop.NextFrame()));
    loop.Post([&] { notes.push_back("posted"); });
    EXPECT_TRUE(notes.empty());
    // 0.04 s make two fixed steps and are enough for both timers of 0.03.
    loop.Step(0.04);
    EXPECT_EQ(notes, (Trace{"fixed", "fixed", "update", "update again", "next frame", "time", "real time",
                            "posted", "simulation", "late", "frame ended", "end"}));
}

TEST(FrameLoop, CallbacksComeAndGoDuringAPass) {
    FrameLoop loop;
    Trace notes;
    Subscription first, second, added;
    first = loop.On(Phase::Update, [&, text = std::string(100, 'x')] {
        notes.push_back("first");
        added = loop.On(Phase::Update, [&] { notes.push_back("added"); });
        // Second is dropped before its turn and is not called in this pass any more. The callback
        // then drops itself and still reads its captured text, and its exception doesn't keep
        // third from running. What was added waits for the next step.
        second.reset();
        first.reset();
        notes.push_back(text.substr(0, 1));
        throw std::runtime_error("logged");
    });
    second = loop.On(Phase::Update, [&] { notes.push_back("never"); });
    auto third = loop.On(Phase::Update, [&] { notes.push_back("third"); });
    loop.Step(0.02);
    EXPECT_EQ(notes, (Trace{"first", "x", "third"}));
    loop.Step(0.02);
    EXPECT_EQ(notes, (Trace{"first", "x", "third", "third", "added"}));
}

TEST(FrameLoop, RoutinesResumeOnceAFrameAndNest) {
    FrameLoop loop;
    Trace notes;
    struct Routines {
        static Task<> Count(FrameLoop& loop, Trace& notes, std::string name, int frames) {
            for (int i = 0; i < frames; i++) {
                notes.push_back(name + std::to_string(i));
                co_await loop.NextFrame();
            }
        }
        static Task<> Both(FrameLoop& loop, Trace& notes) {
            co_await Count(loop, notes, "a", 2);
            co_await Count(loop, notes, "b", 2);
            notes.push_back("done");
        }
    };
    Task<> routine = Routines::Both(loop, notes);
    // A routine runs at once up to its first wait, before any step.
    EXPECT_EQ(notes, (Trace{"a0"}));
    loop.Step(0.02);
    EXPECT_EQ(notes, (Trace{"a0", "a1"}));
    loop.Step(0.02);
    // The step that ends the first Count also lets Both go on and start the second, so no frame is
    // lost between them.
    EXPECT_EQ(notes, (Trace{"a0", "a1", "b0"}));
    loop.Step(0.02);
    loop.Step(0.02);
    EXPECT_EQ(notes, (Trace{"a0", "a1", "b0", "b1", "done"}));
}

TEST(FrameLoop, GameTimersWaitWhileTheGameStandsStill) {
    FrameLoop loop;
    Signal<> game = loop.After(0.05), real = loop.AfterRealTime(0.05);
    // A timer of no length is done without waiting for a step.
    EXPECT_TRUE(loop.After(0).Done());
    loop.Clock.TimeScale = 0;
    loop.Step(0.1);
    EXPECT_FALSE(game.Done());
    EXPECT_TRUE(real.Done());
    loop.Clock.TimeScale = 1;
    // Only scaled time counts for the game timer: 0.04 is still short of 0.05, and the next 0.02
    // brings it to 0.06.
    loop.Step(0.04);
    EXPECT_FALSE(game.Done());
    loop.Step(0.02);
    EXPECT_TRUE(game.Done());
}

TEST(FrameLoop, PostedCallsRunInOrderOnTheMainThread) {
    FrameLoop loop;
    std::vector<int> order;
    std::thread::id where;
    std::thread poster([&] {
        for (int i = 0; i < 1000; i++)
            loop.Post([&, i] {
                order.push_back(i);
                where = std::this_thread::get_id();
            });
        // Stops from a call that was itself posted by a posted call, and so behind the thousand
        // others. The order vector needs no lock, because the calls run on the thread that runs
        // the loop.
        loop.Post([&] { loop.Post([&] { loop.Stop(); }); });
    });
    loop.Run(false);
    poster.join();
    ASSERT_EQ(order.size(), 1000u);
    EXPECT_TRUE(std::is_sorted(order.begin(), order.end()));
    EXPECT_EQ(where, std::this_thread::get_id());
}

TEST(FrameLoop, RealTimeRunsAtTheClocksPace) {
    FrameLoop loop;
    loop.FrameLength = 0.005;
    auto start = std::chrono::steady_clock::now();
    auto stop = loop.On(Phase::Update, [&] {
        if (loop.Clock.Frame == 10) loop.Stop();
    });
    loop.Run();
    double elapsed = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    // Ten frames of 0.005 s make 0.05, with a little room for rounding. The time measured outside
    // begins before Run and ends after it, so the loop's clock may not exceed it.
    EXPECT_GE(loop.Clock.RealTime, 0.0499);
    EXPECT_LE(loop.Clock.RealTime, elapsed);
}
