/*
 * Interpolates by the main loop's game time, once a frame; with zero or negative seconds it only
 * applies the end value.
 */
#include "engine/time/tween.h"

#include "engine/time/frame_loop.h"

namespace Engine {

Task<> Tween(float from, float to, double seconds, std::function<void(float)> apply) {
    const double start = MainLoop().Clock.Time;
    while (MainLoop().Clock.Time < start + seconds) {
        apply(glm::mix(from, to, static_cast<float>((MainLoop().Clock.Time - start) / seconds)));
        co_await MainLoop().NextFrame();
    }
    apply(to);
}

} // namespace Engine
