/*
 * Shows a price and runs the purchase on a tap. Both forms of SetData store the callback and hand
 * a list of prices to Show, which replaces the old subscriptions with ones to the balances of the
 * currencies now asked for. Changes of those redraw the availability, while OnClick tests the
 * balances for itself and doesn't rely on what is shown.
 */
#include "presentation/lobby/common/price_component.h"

#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/interface.h"
#include "presentation/lobby/common/widget_view_model.h"
#include "presentation/models/player_model.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(PriceComponent);

namespace {

constexpr double CelebrationTime = 2.5; ///< the show of an upgrade, and a second to look at it

} // namespace

void PriceComponent::SetData(const Price& price, std::function<void()> success, bool forceSuccess) {
    _success = std::move(success);
    _forceSuccess = forceSuccess;
    // A missing price becomes a default Design::Price, so the list is never empty and its front
    // can be read.
    Show({price.value_or(Design::Price())});
}

void PriceComponent::SetData(const Price& firstPrice, const Price& secondPrice,
                             std::function<void()> success) {
    _success = std::move(success);
    _forceSuccess = false;
    Show({firstPrice.value_or(Design::Price()), secondPrice.value_or(Design::Price())});
}

void PriceComponent::Show(std::vector<Design::Price> prices) {
    // Otherwise changes in the former price's currencies would go on redrawing this one.
    Disposables.Dispose();
    _celebratedUntil = 0;
    _prices = std::move(prices);
    if (const Design::Price& first = _prices.front(); first.Type == PriceType::VirtualPrice) {
        _state->SetValue("VirtualPrice");
        TrySet(_content, first.CurrencyId);
        TrySet(_amount, first.Amount);
    }
    for (const Design::Price& price : _prices) {
        if (price.Type == PriceType::NoPrice) _state->SetValue("NoPrice");
        if (price.Type != PriceType::VirtualPrice) continue;
        Disposables += Use<PlayerModel>().GetCurrencyById(price.CurrencyId).Subscribe([this](int) {
            ShowAvailability();
        });
    }
}

void PriceComponent::ShowAvailability() {
    if (std::ranges::none_of(_prices, [this](const auto& price) { return IsLacking(price); }))
        return _state->SetValue("FullAvailable");
    _state->SetValue("NotAvailable");
    // The second call tells which price is at fault. If the first asks 50 of 80 held and the
    // second 10 of 4, the key is "NotAvailable" but plays "PriceAvailable".
    _state->PlayState(IsLacking(_prices.front()) ? "PriceNotAvailable" : "PriceAvailable");
}

bool PriceComponent::IsLacking(const Design::Price& price) const {
    // A balance equal to the amount is enough: 50 held pays a price of 50, and 49 doesn't.
    return price.Type == PriceType::VirtualPrice &&
           Use<PlayerModel>().GetCurrencyById(price.CurrencyId).Peek() < price.Amount;
}

void PriceComponent::OnClick() {
    const double now = MainLoop().Clock.Time;
    // Stops at the first price that is lacking, so two of them still open one dialog.
    for (const Design::Price& price : _prices) {
        if (_forceSuccess || !IsLacking(price)) continue;
        // A click too many asks for nothing, and what he has just bought is being celebrated.
        if (now >= _celebratedUntil) Use<WidgetViewModel>().ShowNotEnoughCurrencyDialog(price);
        return;
    }
    Ui::MainInterface().Pointers.Row.IgnoreSecondPress(); // something else is for sale by now
    // A copy: the purchase changes the price, and with it this key's action.
    if (auto success = _success) success();
    // Set after the callback, which may call SetData and so put it back to 0. After a purchase at
    // 100 the dialog is held back until 102.5.
    _celebratedUntil = now + CelebrationTime;
    _state->PlayState("Buy");
}

} // namespace Quarvel
