/*
 * Moves a shown number to a new amount over time. SetCurrency starts a Count from whatever is on
 * show at that moment, while SetCurrencyImmediately jumps to the amount. Both drop the running
 * count first, or two of them would write to the same label in turn.
 */
#include "presentation/lobby/widgets/base_currency_widget.h"

#include "client/gui/transition_service.h"
#include "engine/time/frame_loop.h"
#include "presentation/lobby/common/widget_view_model.h"
#include "presentation/lobby/dialogs/not_enough_currency_dialog.h"
#include "presentation/models/player_model.h"

namespace Quarvel {

using namespace Engine;

void BaseCurrencyWidget::SetCurrencyId(int id) {
    TrySet(_content, _currentId = id);
}

void BaseCurrencyWidget::SetCurrencyImmediately(int value) {
    _count.Drop();
    ShowValue(value);
}

void BaseCurrencyWidget::SetCurrency(int value) {
    _count.Drop();
    _count = Count(value);
}

Task<> BaseCurrencyWidget::Count(int value) {
    while (!Use<WidgetViewModel>().CanUpdateCurrencies().Peek())
        co_await MainLoop().NextFrame();
    bool isGain = _currentValue < value;
    if (_state) _state->PlayState(isGain ? "Increment" : "Decrement");
    if (isGain) co_await MainLoop().After(_animationDelay);

    double start = _currentValue;
    // From 100 to 200 with an _animationTime of 2, a time of 0.5 shows 125. With an _animationTime
    // of 0 the loop is skipped, and the line after it sets the amount.
    for (double time = 0; time < _animationTime;) {
        time = std::min<double>(time + MainLoop().Clock.DeltaTime, _animationTime);
        ShowValue(static_cast<int>(std::lerp(start, value, time / _animationTime)));
        co_await MainLoop().NextFrame();
    }
    ShowValue(value);
}

Task<> BaseCurrencyWidget::WaitForCount() {
    // Looks at _count anew each frame instead of awaiting it, because SetCurrency may put another
    // task in its place.
    while (IsCounting())
        co_await MainLoop().NextFrame();
}

void BaseCurrencyWidget::ShowValue(int value) {
    _value->SetValue(_currentValue = value);
}

const Observable<int>& BaseCurrencyWidget::Balance() const {
    return Use<PlayerModel>().GetCurrencyById(_currentId);
}

void BaseCurrencyWidget::OnClick() {
    Use<TransitionService>().ExecuteAsync(ShowSourceOfCurrencyScenario(Services(), _currentId));
}

void BaseCurrencyWidget::Dispose() {
    _count.Drop();
    BaseWidget::Dispose();
}

} // namespace Quarvel
