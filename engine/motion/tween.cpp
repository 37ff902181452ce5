/*
 * Moves a value over time, driven by the motion phase of the main loop or by a Sequence. Frames,
 * jumps and sequence steps all go through State::GoTo, which waits out the delay, calls Way.Begin
 * once, applies the eased share and ends the tween when its time is up. End deactivates first,
 * then runs the callbacks, then completes the signal. A Sequence takes its steps off the frame
 * loop and plays them through one outer tween.
 */
#include "engine/motion/tween.h"

#include "engine/core/log.h"
#include "engine/time/frame_loop.h"

namespace Engine {

namespace {

/// Frames that add up to a length may fall short of it by rounding.
constexpr double Slack = 1e-6;

} // namespace

/// Whoever calls into it holds it meanwhile: a callback may destroy the Tween.
struct Tween::State {
    Tween::Way Way;
    Engine::Timing Timing;
    bool HasTarget = false;
    bool HasBegun = false;
    bool IsActive = true;
    double Time = 0;
    std::function<void()> OnComplete, OnKill;
    Signal<> Ended;
    Subscription EachFrame;

    bool IsEndless() const { return Timing.Loops < 0; }
    int Loops() const { return std::max(Timing.Loops, 1); }
    double Total() const { return Timing.Delay + double(Timing.Seconds) * Loops(); }
    bool IsOrphan() const { return HasTarget && !Way.Target; }

    void Begin() {
        if (std::exchange(HasBegun, true)) return;
        float length = Way.Begin ? Way.Begin() : 1;
        // A way of 10 at a speed of 4 becomes 2.5 seconds. From here on Seconds is a duration, so
        // this must not run twice.
        if (Timing.IsSpeedBased) Timing.Seconds = Timing.Seconds > 0 ? length / Timing.Seconds : 0;
    }

    float ShareAt(double cycles, bool isOver) const {
        // Slack counts a loop that fell just short as done; Evaluate clamps the tiny negative time
        // that results. Once over, the end of the last loop counts: with a linear ease, three
        // incremental loops end at 3 and two yoyo loops at 0.
        double loop = isOver ? Loops() - 1 : std::floor(cycles + Slack);
        auto time = float(isOver ? 1 : cycles - loop);
        if (Timing.Loop == LoopType::Yoyo && std::fmod(loop, 2) == 1) time = 1 - time;
        float share = Evaluate(Timing.Ease, time, Timing.EaseCurve);
        return Timing.Loop == LoopType::Incremental ? share + float(loop) : share;
    }

    void GoTo(double time) {
        if (!IsActive) return;
        if (IsOrphan()) return End(false);
        Time = time;
        if (time + Slack < Timing.Delay) return;
        bool isOver = false;
        bool isSound = Log::Guard([&] {
            Begin();
            // Judged after Begin, which may have changed Seconds. An exception from Begin or Apply
            // ends the tween as not completed.
            isOver = Timing.Seconds <= 0 || (!IsEndless() && time + Slack >= Total());
            Way.Apply(ShareAt(isOver ? 0 : std::max(time - Timing.Delay, 0.0) / Timing.Seconds, isOver));
        });
        if (isOver || !isSound) End(isSound);
    }

    void Stop() {
        IsActive = false;
        EachFrame = {};
    }

    void End(bool completed) {
        if (!IsActive) return;
        Stop();
        // IsActive is already false here, so a callback that kills the tween again changes
        // nothing.
        if (auto callback = std::exchange(OnComplete, {}); callback && completed) Log::Guard(callback);
        if (auto callback = std::exchange(OnKill, {})) Log::Guard(callback);
        Ended.Complete();
    }
};

Tween::Tween(Way way, Timing timing) : _state(std::make_shared<State>()) {
    _state->HasTarget = static_cast<bool>(way.Target);
    _state->Way = std::move(way);
    _state->Timing = std::move(timing);
    // The state owns this subscription, so a shared pointer in it would keep the state alive for
    // good.
    _state->EachFrame = MainLoop().On(Phase::Motion, [weak = std::weak_ptr(_state)] {
        auto state = weak.lock();
        const FrameClock& clock = MainLoop().Clock;
        state->GoTo(state->Time + (state->Timing.IsUnscaled ? clock.RealDeltaTime : clock.DeltaTime));
    });
}

Tween Tween::Number(float from, float to, Timing timing, std::function<void(float)> apply) {
    return {{.Apply = [=, apply = std::move(apply)](float share) { apply(std::lerp(from, to, share)); },
             .Begin = [=] { return std::abs(to - from); }},
            std::move(timing)};
}

Tween& Tween::operator=(Tween&& other) {
    // The new motion is in place before the old one's callbacks run.
    if (auto old = std::exchange(_state, std::move(other._state))) old->End(false);
    return *this;
}

Tween::~Tween() {
    if (!_state) return;
    _state->Stop();
    // If OnComplete destroys the tween, End is still running and would call OnKill next.
    _state->OnKill = {};
}

bool Tween::IsActive() const {
    return _state && _state->IsActive;
}

bool Tween::IsEndless() const {
    return _state && _state->IsEndless();
}

double Tween::TotalSeconds() const {
    return _state ? _state->Total() : 0;
}

void Tween::OnComplete(std::function<void()> callback) {
    if (IsActive()) _state->OnComplete = std::move(callback);
}

void Tween::OnKill(std::function<void()> callback) {
    if (IsActive()) _state->OnKill = std::move(callback);
}

Signal<> Tween::Ended() const {
    return IsActive() ? _state->Ended : Signal<>::Completed();
}

void Tween::Kill() {
    if (auto state = _state) state->End(false);
}

void Tween::Complete() {
    IsEndless() ? Kill() : GoTo(std::numeric_limits<double>::infinity());
}

void Tween::GoTo(double seconds) {
    if (auto state = _state) state->GoTo(seconds);
}

void Tween::Rewind() {
    auto state = _state;
    if (!IsActive() || state->IsOrphan()) return;
    state->Time = 0;
    if (state->HasBegun) state->Way.Apply(0);
}

Sequence& Sequence::Then(Tween tween) {
    _lastStart = _end;
    return With(std::move(tween));
}

Sequence& Sequence::With(Tween tween) {
    if (!tween.IsActive()) return *this;
    if (tween.IsEndless() || tween._state->Timing.IsSpeedBased)
        throw std::invalid_argument("a sequence must know how long its tweens take");
    // From here the sequence alone moves it; its own subscription would advance it a second time.
    tween._state->EachFrame = {};
    // Then(1 s), With(2 s), Then(1 s) start at 0, 0 and 2, and _end becomes 3.
    _end = std::max(_end, _lastStart + tween.TotalSeconds());
    _steps.push_back({_lastStart, std::move(tween)});
    return *this;
}

Sequence& Sequence::Wait(float seconds) {
    _lastStart = _end += seconds;
    return *this;
}

Sequence& Sequence::Call(std::function<void()> callback) {
    // An empty Apply would throw when called, and the tween would end without OnComplete.
    Tween moment({.Apply = [](float) {}}, {.Seconds = 0});
    moment.OnComplete(std::move(callback));
    return Then(std::move(moment));
}

Tween Sequence::Play(bool isUnscaled) {
    auto steps = std::make_shared<std::vector<Step>>(std::move(_steps));
    Tween whole({}, {.Seconds = float(_end), .Ease = Ease::Linear, .IsUnscaled = isUnscaled});
    // The share is linear, so with an end of 3 a share of 0.5 is 1.5 s, and a step that starts at
    // 1 goes to 0.5 s. The state is held by reference because it owns this function. IsActive is
    // asked at each step, as a step's callback may kill the whole.
    whole._state->Way.Apply = [steps, end = _end, &state = *whole._state](float share) {
        for (Step& step : *steps) {
            if (state.IsActive && share * end + Slack >= step.Start)
                step.Motion.GoTo(share * end - step.Start);
        }
    };
    return whole;
}

} // namespace Engine
