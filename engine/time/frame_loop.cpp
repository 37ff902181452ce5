/*
 * Drives the frames: Run repeats Step, which advances the clock once and then runs the phases,
 * with waiting tasks and posted calls between Update and Simulation. Signals and posted calls are
 * swapped out before they run, so whatever they add waits for a later round.
 */
#include "engine/time/frame_loop.h"

#include <chrono>
#include <thread>

#include "engine/core/log.h"

namespace Engine {

Subscription FrameLoop::On(Phase phase, std::function<void()> callback) {
    return _phases[static_cast<size_t>(phase)].Subscribe(
        [callback = std::move(callback)] { Log::Guard(callback); });
}

void FrameLoop::Step(double seconds) {
    Clock.Advance(seconds);
    // Who starts to wait during this frame waits for the next one.
    Signal<> thisFrame = std::exchange(_nextFrame, {});

    Profiler.StartFrame(Clock.Frame);
    RunPhase(Phase::Input);
    // With FixedDeltaTime 0.02, a first frame of 0.05 takes two steps and leaves 0.01 for the
    // next.
    while (Clock.NextFixedStep())
        RunPhase(Phase::FixedStep);
    RunPhase(Phase::Update);
    thisFrame.Complete();
    Fire(_timers, Clock.Time);
    Fire(_realTimers, Clock.RealTime);
    RunPosted();
    // Adds the time of resumed tasks, timers and posted calls to Update, which RunPhase has
    // already counted once.
    Profiler.Count(static_cast<size_t>(Phase::Update));
    RunPhase(Phase::Simulation);
    RunPhase(Phase::Motion);
    RunPhase(Phase::LateUpdate);
    std::exchange(_endOfFrame, {}).Complete();
    RunPhase(Phase::EndOfFrame);
    Profiler.EndFrame();
}

void FrameLoop::RunPhase(Phase phase) {
    _phases[static_cast<size_t>(phase)]();
    Profiler.Count(static_cast<size_t>(phase));
}

void FrameLoop::Run(bool realTime) {
    using Time = std::chrono::steady_clock;
    using Seconds = std::chrono::duration<double>;

    _stopped = false;
    Time::time_point last = Time::now();
    while (!_stopped) {
        double seconds = FrameLength;
        if (realTime) {
            // After a slow frame this moment has passed, so there is no sleep and the step gets
            // the longer, measured time.
            std::this_thread::sleep_until(last + Seconds(FrameLength));
            Time::time_point now = Time::now();
            seconds = Seconds(now - last).count();
            last = now;
        }
        Step(seconds);
    }
}

Signal<> FrameLoop::After(Timers& timers, double now, double seconds) {
    Signal<> signal;
    if (seconds > 0)
        timers.emplace(now + seconds, signal);
    else
        signal.Complete();
    return signal;
}

void FrameLoop::Fire(Timers& timers, double now) {
    // The map is sorted by due time, so the first entry decides. It is taken out before it
    // completes, since what resumes may add timers.
    while (!timers.empty() && timers.begin()->first <= now)
        timers.extract(timers.begin()).mapped().Complete();
}

void FrameLoop::Post(std::function<void()> call) {
    std::lock_guard lock(_postedLock);
    _posted.push_back(std::move(call));
}

void FrameLoop::RunPosted() {
    std::vector<std::function<void()>> calls;
    {
        std::lock_guard lock(_postedLock);
        // The calls run without the lock, so one of them may post again without a deadlock.
        calls.swap(_posted);
    }
    for (auto& call : calls)
        Log::Guard(call);
}

FrameLoop& MainLoop() {
    static FrameLoop& loop = *new FrameLoop;
    return loop;
}

} // namespace Engine
