// A change that takes its time, a step each frame:
//
//     _fill = Tween::Number(0, 1, {.Seconds = 0.6f, .Ease = Ease::OutCubic}, [this](float value) { ... });
//     co_await _fill.Ended();
//
// The Tween object owns the motion. Destroying it stops the motion without a word; putting another in its
// place kills it, so that whoever waits for it goes on. Callbacks may do either, to any tween.
// channel.h moves the values of scene objects by name.
#pragma once

#include <functional>

#include "engine/core/ref.h"
#include "engine/motion/ease.h"
#include "engine/tasks/signal.h"

namespace Engine {

enum class LoopType { Restart, Yoyo, Incremental };

struct Timing {
    static constexpr int Endless = -1;

    float Seconds = 1; ///< of one loop
    float Delay = 0;   ///< once, before the first loop
    Engine::Ease Ease = Ease::OutQuad;
    Curve EaseCurve; ///< for Ease::Custom
    int Loops = 1;
    LoopType Loop = LoopType::Restart;
    bool IsSpeedBased = false; ///< Seconds is the way a second instead
    bool IsUnscaled = false;   ///< it goes on while the game stands still
};

class [[nodiscard]] Tween {
public:
    /// What a tween moves.
    struct Way {
        /// Gets 0 at the start and 1 at the end; springy eases and incremental loops go beyond.
        std::function<void(float share)> Apply;
        /// Called when the delay is over, to read the start value. Gives the length of the way.
        std::function<float()> Begin;
        /// If there is one, the tween is killed when it is gone.
        Ref<Referable> Target;
    };

    Tween() = default;
    Tween(Way way, Timing timing);
    static Tween Number(float from, float to, Timing timing, std::function<void(float)> apply);

    Tween(Tween&&) = default;
    Tween& operator=(Tween&& other);
    ~Tween();

    /// Started, and neither completed nor killed.
    bool IsActive() const;
    bool IsEndless() const;
    /// With the delay and all loops. For a speed-based one it is known once it has begun.
    double TotalSeconds() const;

    /// When it reaches its end, before it is killed.
    void OnComplete(std::function<void()> callback);
    /// Whether it was completed or not.
    void OnKill(std::function<void()> callback);
    /// Comes after OnKill; at once for a tween that isn't active.
    Signal<> Ended() const;

    /// Stops where it is.
    void Kill();
    /// Jumps to its end. An endless one is killed where it is.
    void Complete();
    /// Seconds since its start, the delay included.
    void GoTo(double seconds);
    /// Back to the start value; the delay is waited again.
    void Rewind();

private:
    friend class Sequence;
    struct State;
    std::shared_ptr<State> _state;
};

/// Tweens one after another, as one:
///     _reveal = Sequence().Then(grow).With(fade).Wait(0.1f).Call(ring).Then(shrink).Play();
/// Completing it completes them all, in their order. They must be neither endless nor speed-based.
class Sequence {
public:
    /// After all that came before.
    Sequence& Then(Tween tween);
    /// Starts together with the last one.
    Sequence& With(Tween tween);
    Sequence& Wait(float seconds);
    Sequence& Call(std::function<void()> callback);
    Tween Play(bool isUnscaled = false);

private:
    struct Step {
        double Start;
        Tween Motion;
    };
    std::vector<Step> _steps;
    double _lastStart = 0, _end = 0;
};

} // namespace Engine
