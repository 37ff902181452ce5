// A value between two bounds, shown as a filled image and a counter, and its way to a next value. Its states
// are "ShowChanges" or "HideChanges", "HasMax" or "NoMax", and "MaxReached". All parts but the image may be
// left out.
#pragma once

#include "client/services/audio/audio_component.h"
#include "client/view_components/states/signals.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/motion/tween.h"
#include "engine/ui/image.h"

namespace Quarvel {

class ProgressBarComponent final : public BaseElement, public ICustomSignalReceiver {
public:
    ProgressBarComponent& SetMin(std::optional<float> value);
    /// Values that were set before stay as they were clamped.
    ProgressBarComponent& SetMax(std::optional<float> value);
    ProgressBarComponent& SetCurrent(float value);
    ProgressBarComponent& SetNext(std::optional<float> value);
    /// 0 is the width that it began with.
    void SetWidth(float width);

    /// Until the bar is there, or stopped. Afterwards the caller sets the new current value.
    Engine::Signal<> AnimateToNext();
    /// Jumps to the end.
    void SkipAnimation();
    /// Stays where it is.
    void StopAnimation();
    ACTIONS(ProgressBarComponent, AnimateToNext, SkipAnimation, StopAnimation);

    /// "Animate"
    void CustomSignal(const std::string& signal) override;
    void Dispose() override;

private:
    void OnIniting() override;
    Engine::Ui::Rect& Root() const { return _root ? *_root : Engine::Ui::Rect::Of(Object()); }
    float ClampValue(float value) const;
    float CalcFillAmount(float value) const;
    void ActualizeView();
    void SetCounterText(float value);

    Engine::Ref<Engine::Ui::Image> _barImage;
    Engine::Ref<Engine::Ui::Image> _nextImage; ///< behind the bar, filled up to the next value
    Engine::Ref<Engine::Ui::Rect> _root;       ///< else its own
    Engine::Ref<LocaleComponent> _value;       ///< gets the current value and the maximum
    Engine::Ref<LocaleComponent> _currentChangeValue;
    Engine::Ref<StateComponent> _state;
    Engine::Ref<AudioComponent> _audio; ///< while it runs
    float _progressFillTime = 1;
    Engine::Ease _ease = Engine::Ease::OutQuad;
    bool _animateImmediately = false;
    bool _showCounter = true;
    bool _showCurrentChange = false;

    float _nonClampedCurrent = 0, _current = 0;
    std::optional<float> _min, _max, _nonClampedNext, _next;
    std::optional<float> _defaultWidth;
    Engine::Tween _fill, _counter;

    FIELDS(ProgressBarComponent, _barImage, _nextImage, _root, _value, _currentChangeValue, _state, _audio,
           _progressFillTime, _ease, _animateImmediately, _showCounter, _showCurrentChange);
};

} // namespace Quarvel
