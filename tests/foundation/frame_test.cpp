/*
 * Drives a frame loop by hand to pin the order and lifetime of engine callbacks, and the frame
 * rate figures built on them. The fixture connects an EngineCallsProvider to its own loop, and
 * callbacks write notes that Frame returns as one line per frame. Subscriptions returned by
 * Register decide how long a callback lives, so tests keep them in variables and reset them to
 * unregister. The percentile and counter tests need no loop and feed in their measures directly.
 */
#include <gtest/gtest.h>

#include "engine/core/log.h"
#include "engine/input/input.h"
#include "foundation/frame/framerate_analyzer.h"
#include "tests/log_lines.h"

using namespace Quarvel;
using Engine::FrameLoop;

namespace {

using Trace = std::vector<std::string>;

// One object can sit in several lists, so tests cast it to the interface they register. The empty
// default functions matter: calling an unset std::function throws.
struct Listener : IUpdateListener, IFixedUpdateListener, IApplicationPauseListener {
    std::function<void()> OnUpdate = [] {};
    std::function<void()> OnFixedUpdate = [] {};
    Trace Pauses;

    void Update() override { OnUpdate(); }
    void FixedUpdate() override { OnFixedUpdate(); }
    void SetPauseApplication(bool paused) override { Pauses.push_back(paused ? "paused" : "resumed"); }
};

struct EngineCalls : testing::Test {
    // Declared before Provider, which refers to it and so must be destroyed first.
    FrameLoop Loop;
    EngineCallsProvider Provider{Loop};
    Trace Notes;

    std::function<void()> Note(std::string text) {
        // The text is copied because the callback outlives this call.
        return [this, text] { Notes.push_back(text); };
    }
    std::string Frame() {
        // Cleared first, so the result holds this frame's calls only, in order.
        Notes.clear();
        Loop.Step(0.02);
        return fmt::format("{}", fmt::join(Notes, " "));
    }
};

} // namespace

TEST_F(EngineCalls, WhoRegistersDuringAPassIsCalledFromTheNextFrameOn) {
    Engine::Subscription late;
    auto first = Provider.Register([&] {
        Notes.push_back("first");
        // The check keeps later frames from registering it again.
        if (!late) late = Provider.Register(Note("late"));
    });
    auto twice = Provider.Register(Note("second"));
    EXPECT_EQ(Frame(), "first second");
    EXPECT_EQ(Frame(), "first second late");
    first.reset();
    EXPECT_EQ(Frame(), "second late");
}

TEST_F(EngineCalls, AListenerLeavesAsOftenAsItCame) {
    Listener a, b;
    IUpdateListener &first = a, &second = b;
    std::vector subscriptions{Provider.Register(first), Provider.Register(first), Provider.Register(second)};
    a.OnUpdate = [&, calls = 0]() mutable {
        Notes.push_back("a");
        // Drops one of a's two registrations per call, while the pass is still running.
        subscriptions[calls++].reset();
    };
    b.OnUpdate = Note("b");
    auto callback = Provider.Register(Note("callback"));
    // Removal during a pass neither skips the second call of a nor b after it. Plain callbacks run
    // before listeners.
    EXPECT_EQ(Frame(), "callback a a b");
    EXPECT_EQ(Frame(), "callback b");
    (void)Provider.Register(second);
    // The subscription just returned was discarded at once, which took back that one registration
    // and left the earlier one of b.
    EXPECT_EQ(Frame(), "callback b");
    subscriptions.clear();
    EXPECT_EQ(Frame(), "callback");
}

TEST_F(EngineCalls, OnlyAnUpdateListenerThatThrowsEndsItsPass) {
    LogLines log;
    Listener broken, fine;
    broken.OnUpdate = broken.OnFixedUpdate = [] { throw std::runtime_error("broken"); };
    fine.OnUpdate = Note("update");
    fine.OnFixedUpdate = Note("fixed");
    std::vector<Engine::Subscription> subscriptions;
    for (Listener* listener : {&broken, &fine}) {
        subscriptions.push_back(Provider.Register(static_cast<IUpdateListener&>(*listener)));
        subscriptions.push_back(Provider.Register(static_cast<IFixedUpdateListener&>(*listener)));
    }
    auto throws = Provider.Register(broken.OnUpdate);
    auto callback = Provider.Register(Note("callback"));
    // Fixed listeners and plain callbacks go on after a throw, but the update listener behind the
    // broken one is skipped. Each of the three throws is logged.
    EXPECT_EQ(Frame(), "fixed callback");
    EXPECT_EQ(log.Texts, Trace(3, "std.runtime_error: broken"));
    // The front entry is the broken update registration; without it the pass reaches the next
    // listener.
    subscriptions.front().reset();
    EXPECT_EQ(Frame(), "fixed callback update");
}

TEST_F(EngineCalls, RoutinesRunUntilTheyOrTheProviderEnd) {
    struct Routines {
        // What the routine needs comes in as parameters, which live in the coroutine frame; loop
        // and notes are references and must outlive it.
        static Engine::Task<> Count(FrameLoop& loop, Trace& notes, int frames) {
            for (int i = 1; i <= frames; i++) {
                co_await loop.NextFrame();
                notes.push_back(std::to_string(i));
            }
        }
    };
    auto provider = std::make_unique<EngineCallsProvider>(Loop);
    provider->Run(Routines::Count(Loop, Notes, 2), Note("done"));
    provider->Run(Routines::Count(Loop, Notes, 1));
    Engine::Signal<> end = provider->StartCoroutine(Routines::Count(Loop, Notes, 9));
    EXPECT_EQ(Frame(), "1 1 1");
    // The completion callback runs right after its routine's last step, before the next routine
    // goes on.
    EXPECT_EQ(Frame(), "2 done 2");
    provider.reset();
    EXPECT_EQ(Frame(), "");
    // A routine cut off by the end of its provider never signals completion.
    EXPECT_FALSE(end.Done());
}

TEST_F(EngineCalls, DelaysCountRealTime) {
    // Stops game time, so only real time can finish the delays.
    Loop.Clock.TimeScale = 0;
    EXPECT_TRUE(Provider.Shedule(0).Done());
    // Less than a millisecond counts as no delay and is done at once.
    EXPECT_TRUE(Provider.Shedule(0.0009f).Done());
    Engine::Signal<> delay = Provider.Shedule(0.25f);
    Loop.Step(0.2499);
    EXPECT_FALSE(delay.Done());
    // 0.2499 + 0.0002 = 0.2501, just past the 0.25 asked for.
    Loop.Step(0.0002);
    EXPECT_TRUE(delay.Done());
}

TEST_F(EngineCalls, OnlyAPhonePausesWithoutTheFocus) {
    LogLines log;
    EngineCallsProvider phone(Loop, Engine::Platform::Android);
    Listener here, onPhone;
    std::vector pauses{Provider.Register(static_cast<IApplicationPauseListener&>(here)),
                       phone.Register(static_cast<IApplicationPauseListener&>(onPhone))};
    Engine::MainInput().FocusChanged(false);
    Engine::MainInput().FocusChanged(true);
    EXPECT_EQ(here.Pauses, Trace{});
    EXPECT_EQ(onPhone.Pauses, (Trace{"paused", "resumed"}));
    // Both providers log each change, even the one that doesn't pause. The value is the focus, not
    // the pause: False when it is lost.
    EXPECT_EQ(log.Texts, (Trace{"Application pause False", "Application pause False",
                                "Application pause True", "Application pause True"}));
}

TEST(Percentiles, CountFromTheGoodEnd) {
    // The bounds go from the worst value to the best, which is why ping below starts at 1000 and
    // ends at 0.
    PercentilesCalculator fps(0, 120, 1);
    EXPECT_EQ(fps.GetPercentile(80), 0);
    for (int i = 0; i < 900; i++)
        fps.AddMeasure(60);
    for (int i = 0; i < 95; i++)
        fps.AddMeasure(30);
    for (int i = 0; i < 4; i++)
        fps.AddMeasure(500);
    for (int i = 0; i < 5; i++)
        fps.AddMeasure(-5);
    EXPECT_EQ(fps.GetPercentile(80), 60);
    // Values of 60 and above make up about 90 percent of the 1004 measures, so the 95th falls
    // among the 30s.
    EXPECT_EQ(fps.GetPercentile(95), 30);
    EXPECT_EQ(fps.GetPercentile(99), 30);
    // The five measures of -5 count as 0 and fill the worst half percent.
    EXPECT_EQ(fps.GetPercentile(99.9f), 0);
    EXPECT_EQ(fps.GetPercentile(99.5f), 0);

    PercentilesCalculator ping(1000, 0, 10);
    for (int i = 0; i < 8; i++)
        ping.AddMeasure(35);
    ping.AddMeasure(5000);
    ping.AddMeasure(5000);
    // 35 is reported as 30 with steps of 10, and 5000 counts as the bound 1000.
    EXPECT_EQ(ping.GetPercentile(80), 30);
    EXPECT_EQ(ping.GetPercentile(90), 1000);
}

TEST(Framerate, ReadingsAndAveragesBecomeReadyInTheirTime) {
    FramerateCounter slow;
    slow.Update(0.6f);
    EXPECT_TRUE(slow.FpsIsReady);
    EXPECT_NEAR(slow.Fps, 1.67, 0.01);
    EXPECT_FALSE(slow.AvgFpsIsReady);

    FramerateCounter steady;
    for (int i = 0; i < 3; i++)
        steady.Update(0.25f);
    // A frame without duration must neither divide by zero nor make the average ready.
    steady.Update(0);
    EXPECT_FALSE(steady.AvgFpsIsReady);
    for (int i = 0; i < 5000; i++) {
        // 0.25 is exact in binary, so the rate can be compared with 4 exactly, and any drift over
        // many frames would show.
        steady.Update(0.25f);
        ASSERT_EQ(steady.AvgFps, 4);
        ASSERT_EQ(steady.Fps, 4);
    }
}

TEST_F(EngineCalls, AFramerateMeasurementRunsFromStartToStop) {
    FramerateAnalyzer analyzer(Provider, Loop.Clock);
    // -1 means never started; a started measurement without data gives 0.
    EXPECT_EQ(analyzer.GetFps(80), -1);
    EXPECT_EQ(analyzer.GetAvgFps(80), -1);
    analyzer.StartNew();
    EXPECT_EQ(analyzer.GetFps(80), 0);
    for (int i = 0; i < 60; i++)
        Loop.Step(0.025);
    analyzer.Stop();
    // These frames run at 10 per second. Had any been measured, the high percentiles below would
    // fall under 40.
    for (int i = 0; i < 600; i++)
        Loop.Step(0.1);
    EXPECT_EQ(analyzer.GetFps(99.9f), 40);
    EXPECT_EQ(analyzer.GetAvgFps(99.9f), 40);
}
