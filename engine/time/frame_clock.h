// The game's clock. It stands still within a frame and advances by what the frame loop is told, so that a
// test or a headless run drives it by hand. All in seconds.
#pragma once

#include <algorithm>
#include <cstdint>

namespace Engine {

struct FrameClock {
    double Time = 0;      ///< game time since the start: the sum of all DeltaTime
    double DeltaTime = 0; ///< scaled, and never more than MaximumDeltaTime
    double RealTime = 0;  ///< unscaled, with every hitch and pause in it
    double RealDeltaTime = 0;
    int64_t Frame = 0;

    double MaximumDeltaTime = 0.1;
    double TimeScale = 1;
    double FixedDeltaTime = 0.02;
    double FixedTime = 0; ///< game time that the fixed steps have reached

    void Advance(double seconds) {
        Frame++;
        RealDeltaTime = seconds;
        RealTime += seconds;
        DeltaTime = std::min(seconds, MaximumDeltaTime) * TimeScale;
        Time += DeltaTime;
    }
    /// Whether one more fixed step fits into the frame; if so, it is taken.
    bool NextFixedStep() {
        if (FixedTime + FixedDeltaTime > Time) return false;
        FixedTime += FixedDeltaTime;
        return true;
    }
};

} // namespace Engine
