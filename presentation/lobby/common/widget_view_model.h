// What the lobby's widgets and screens share: whether the currency counters may follow the balance, and the
// ways to the dialogs that many of them open. It is a service: Use<WidgetViewModel>().
#pragma once

#include "engine/reactive/property.h"
#include "engine/scenes/scene_object.h"

namespace Quarvel {

class GuiService;
namespace Design {
struct Price;
}

class WidgetViewModel final : public Engine::Referable {
public:
    explicit WidgetViewModel(GuiService& gui) : _gui(gui) {}

    /// While it is false the counters keep what they show, so that they don't give a reward away.
    const Engine::Observable<bool>& CanUpdateCurrencies() const { return _canUpdateCurrencies; }
    void SetCanUpdateCurrencies(bool value) { _canUpdateCurrencies.Set(value); }
    /// False until the last of these is released, however the show that keeps it ends.
    [[nodiscard]] Engine::Subscription HoldCurrencies();

    void ShowNotEnoughCurrencyDialog(const Design::Price& price) const;
    /// And says so.
    void CopyToClipboard(const std::string& value) const;

private:
    GuiService& _gui;
    Engine::Property<bool> _canUpdateCurrencies{true};
    int _holds = 0;
};

} // namespace Quarvel
