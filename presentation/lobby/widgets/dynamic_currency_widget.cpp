/*
 * Ties a counter to one currency and, for a gain, brings it in and takes it away again. SetData
 * drops the earlier binding through Dispose, binds the particle pivot and then follows the
 * balance. ShowGain does the same and starts ComeAndGo, which waits until currencies may count,
 * and disposes the widget before it calls back.
 */
#include "presentation/lobby/widgets/dynamic_currency_widget.h"

#include "engine/time/frame_loop.h"
#include "presentation/lobby/common/widget_view_model.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(DynamicCurrencyWidget);

void DynamicCurrencyWidget::SetData(int id, std::optional<int> from) {
    Dispose();
    SetCurrencyId(id);
    _type = Use<ParticleService>().GetBindType(id);
    if (_type != ParticlePivotType::None) Use<ParticleService>().BindPivot(_type, _root ? *_root : Object());

    SetCurrencyImmediately(from.value_or(Balance().Peek()));
    // Given 50 with a balance of 80, the label starts at 50 and counts to 80.
    if (ShownValue() != Balance().Peek()) SetCurrency(Balance().Peek());
    Disposables += Balance().SubscribeToChanges([this](int amount) { SetCurrency(amount); });
}

void DynamicCurrencyWidget::ShowGain(int id, int from, std::function<void()> onHidden) {
    SetData(id, from);
    Tasks.Start(ComeAndGo(std::move(onHidden)));
}

Task<> DynamicCurrencyWidget::ComeAndGo(std::function<void()> onHidden) {
    // While a box has its show, nothing counts, and a pill would stand there with what there was before.
    const Observable<bool>& canCount = Use<WidgetViewModel>().CanUpdateCurrencies();
    if (!canCount.Peek()) TrySet(_state, "Hide"); // it may be there still for an earlier gain
    while (!canCount.Peek())
        co_await MainLoop().NextFrame();
    if (_state) _state->PlayState("Show");
    co_await WaitForCount();
    co_await TrySetAsync(_state, "Hide");
    Dispose();
    onHidden();
}

void DynamicCurrencyWidget::Dispose() {
    if (IsCounting()) TrySet(_state, "Idle");
    auto* particles = TryUse<ParticleService>();
    // The type is reset even without a particle service, so a second Dispose doesn't unbind the
    // same pivot twice.
    if (auto type = std::exchange(_type, ParticlePivotType::None); particles)
        particles->UnbindPivot(type, _root ? *_root : Object());
    BaseCurrencyWidget::Dispose();
}

} // namespace Quarvel
