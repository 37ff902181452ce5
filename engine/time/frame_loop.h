// The main loop: everything that happens each frame hangs into one of its phases, and tasks wait for its
// frames and times. An exception that leaves a callback is logged, and the frame goes on.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <mutex>
#include <vector>

#include "engine/core/event.h"
#include "engine/tasks/signal.h"
#include "engine/time/frame_clock.h"
#include "engine/time/frame_profiler.h"

namespace Engine {

/// In the order of a frame. Between Update and Simulation the waiting tasks resume and posted calls run.
enum class Phase {
    Input,     ///< the devices are read
    FixedStep, ///< as often as steps of FixedDeltaTime fit into the game time
    Update,
    Simulation,
    Motion, ///< tweens, clips and animators
    LateUpdate,
    EndOfFrame,
};

class FrameLoop {
public:
    FrameClock Clock;
    FrameProfiler Profiler;
    double FrameLength = 1.0 / 60; ///< what Run aims at

    /// Called each frame, from the phase's next pass on, until the subscription is dropped.
    [[nodiscard]] Subscription On(Phase phase, std::function<void()> callback);

    /// One frame that lasts this long.
    void Step(double seconds);
    /// Frames until Stop: in real time, or as fast as they can, each counting as FrameLength.
    void Run(bool realTime = true);
    void Stop() { _stopped = true; }

    Signal<> NextFrame() const { return _nextFrame; }
    Signal<> EndOfFrame() const { return _endOfFrame; }
    /// Game time: it stands still while the game does.
    Signal<> After(double seconds) { return After(_timers, Clock.Time, seconds); }
    Signal<> AfterRealTime(double seconds) { return After(_realTimers, Clock.RealTime, seconds); }

    /// From any thread: runs the call on the main thread, never inline, in the order of arrival.
    void Post(std::function<void()> call);

private:
    using Timers = std::multimap<double, Signal<>>;

    static Signal<> After(Timers& timers, double now, double seconds);
    static void Fire(Timers& timers, double now);
    void RunPhase(Phase phase);
    void RunPosted();

    std::array<Event<>, 7> _phases;
    Signal<> _nextFrame, _endOfFrame;
    Timers _timers, _realTimers;
    std::mutex _postedLock;
    std::vector<std::function<void()>> _posted;
    bool _stopped = false;
};

/// The process's one loop. It is never destroyed, so that other threads may post until the very end.
FrameLoop& MainLoop();

/// The game time that this frame takes, for the many who count in floats.
inline float FrameTime() {
    return static_cast<float>(MainLoop().Clock.DeltaTime);
}
/// The same in real time.
inline float RealFrameTime() {
    return static_cast<float>(MainLoop().Clock.RealDeltaTime);
}

} // namespace Engine
