/*
 * Keeps a value between optional bounds, draws it as a fill and a counter, and runs both to a next
 * value. The current and next values are each held twice, clamped for the fill and as given for
 * the texts. Setters store and redraw through ActualizeView, while AnimateToNext uses up `_next`
 * and hands over to two tweens. Bounds belong before values, since SetMax doesn't clamp again.
 */
#include "client/view_components/bars/progress_bar_component.h"

#include "engine/core/log.h"
#include "engine/math/numbers.h"
#include "engine/scenes/authoring.h"
#include "engine/text/format.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT_AS(ProgressBarComponent, "ProgressBar");

void ProgressBarComponent::OnIniting() {
    TrySet(_state, _showCounter && _showCurrentChange ? "ShowChanges" : "HideChanges");
}

void ProgressBarComponent::Dispose() {
    BaseElement::Dispose();
    StopAnimation();
}

ProgressBarComponent& ProgressBarComponent::SetMin(std::optional<float> value) {
    _min = value;
    // Starts from the value as given, so a lowered minimum brings back what the old one had cut
    // off.
    _current = ClampValue(_nonClampedCurrent);
    return SetNext(_nonClampedNext);
}

ProgressBarComponent& ProgressBarComponent::SetMax(std::optional<float> value) {
    _max = value;
    if (_showCounter) TrySet(_state, value ? "HasMax" : "NoMax");
    ActualizeView();
    return *this;
}

ProgressBarComponent& ProgressBarComponent::SetCurrent(float value) {
    _nonClampedCurrent = value;
    _current = ClampValue(value);
    // With maximum 10, a value of 12 is clamped to 10 and counts as reached, though the counter
    // shows 12. Without a maximum this is never equal.
    if (_current == _max && _state) _state->PlayState("MaxReached");
    ActualizeView();
    return *this;
}

ProgressBarComponent& ProgressBarComponent::SetNext(std::optional<float> value) {
    _nonClampedNext = value;
    _next = value ? std::optional(ClampValue(*value)) : std::nullopt;
    ActualizeView();
    return *this;
}

void ProgressBarComponent::SetWidth(float width) {
    glm::vec2 size = Root().SizeDelta();
    // Noted on the first call, before the width is changed, so that 0 can restore it later.
    if (!_defaultWidth) _defaultWidth = size.x;
    Root().SetSizeDelta({width == 0 ? *_defaultWidth : width, size.y});
}

float ProgressBarComponent::ClampValue(float value) const {
    if (_min && value < *_min) value = *_min;
    return _max && value > *_max ? *_max : value;
}

float ProgressBarComponent::CalcFillAmount(float value) const {
    float min = _min.value_or(0);
    // From 10 to 20, a value of 15 fills 0.5. A maximum equal to the minimum would divide by 0, so
    // it shows a full bar.
    return !_max || *_max == 0 || *_max == min ? 1 : Math::Clamp01((value - min) / (*_max - min));
}

void ProgressBarComponent::ActualizeView() {
    _barImage->FillAmount = CalcFillAmount(_current);
    if (_nextImage && !_fill.IsActive()) _nextImage->FillAmount = 0;
    // Asked before AnimateToNext, which empties `_next`; the change would not be written
    // otherwise.
    bool hasNext = _next.has_value();
    if (_animateImmediately) AnimateToNext();
    if (_showCounter && _showCurrentChange && hasNext) {
        std::int64_t change = Math::ToInt(*_nonClampedNext - _nonClampedCurrent);
        TrySet(_currentChangeValue, Text::ToText(change, "+#;-#;0"));
    }
    SetCounterText(_nonClampedCurrent);
}

void ProgressBarComponent::SetCounterText(float value) {
    if (_showCounter && _value)
        _value->SetValues(Math::ToInt(value), _max ? Math::ToInt(*_max) : std::numeric_limits<int>::max());
}

Signal<> ProgressBarComponent::AnimateToNext() {
    if (!_next) Log::Warning("No next value to animate");
    // The counter may still have a way to go when the fill has none: with maximum 10, from 12 to
    // 15 both ends are clamped to 10.
    if (!_next || (_current == *_next && (!_showCounter || _nonClampedCurrent == _nonClampedNext)))
        return Tween().Ended();

    // Taken first: whoever waits for the last run may set other values when it is stopped.
    float next = *std::exchange(_next, {});
    // Only the clamped value moves to the target here. `_nonClampedCurrent` keeps the old number
    // until SetCurrent is called.
    float from = CalcFillAmount(std::exchange(_current, next)), to = CalcFillAmount(next);
    float counterFrom = _nonClampedCurrent, counterTo = *_nonClampedNext;
    StopAnimation();
    TryPlay(_audio);
    if (_nextImage) _nextImage->FillAmount = to;

    // The counter goes first, so that it has arrived when the end of the fill is heard of.
    Timing timing{.Seconds = _progressFillTime, .Ease = _ease};
    if (_showCounter)
        _counter = Tween::Number(counterFrom, counterTo, timing, [this](float v) { SetCounterText(v); });
    _fill = Tween::Number(from, to, timing, [this, isMaxReached = false](float amount) mutable {
        _barImage->FillAmount = amount;
        // The flag lives in this run's lambda, so a run plays the state at most once, however many
        // steps arrive at 1.
        if (amount >= 1 && !std::exchange(isMaxReached, true) && _state) _state->PlayState("MaxReached");
    });
    _fill.OnKill([this] { TryStop(_audio); });
    return _fill.Ended();
}

void ProgressBarComponent::SkipAnimation() {
    _counter.Complete();
    _fill.Complete();
}

void ProgressBarComponent::StopAnimation() {
    _counter.Kill();
    _fill.Kill();
}

void ProgressBarComponent::CustomSignal(const std::string& signal) {
    // With `_animateImmediately` the setters start the run themselves.
    if (signal == "Animate" && !_animateImmediately) AnimateToNext();
}

} // namespace Quarvel
