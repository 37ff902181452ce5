// Lists the currencies that the window on screen says it needs, also above the fade of a dialog that is about
// them. When one of the watched currencies grows and isn't listed, its counter drops by for a moment.
#include "client/gui/gui_service.h"
#include "client/view_components/lists/container_component.h"
#include "design_data/storage/content_names.h"
#include "engine/ui/canvas.h"
#include "presentation/lobby/common/widget_view_model.h"
#include "presentation/lobby/widgets/dynamic_currency_widget.h"
#include "presentation/models/player_model.h"

namespace Quarvel {

using namespace Engine;

class CurrencyPanelWidget final : public BaseWidget {
    struct Gain {
        int Id = 0;
        int From = 0;
        Ref<DynamicCurrencyWidget> Counter;
    };

    void OnIniting() override {
        _currencies.clear();
        _gains.clear();
        ShowGains();
        Disposables +=
            Use<WidgetViewModel>().CanUpdateCurrencies().Subscribe([this](bool can) { SetHeld(!can); });
        Disposables += Use<GuiService>().Logic().WindowStartShow().Subscribe([this](const auto& window) {
            if (!window) return;
            Raise(*window);
            ListNeeds(window->Context());
        });
        for (int id : _needed) {
            const Observable<int>& balance = Use<PlayerModel>().GetCurrencyById(id);
            Disposables += balance.SubscribeToChanges([this, id, last = balance.Peek()](int amount) mutable {
                if (int before = std::exchange(last, amount); amount > before) AddGain(id, before);
            });
        }
    }

    /// A screen that comes back from under a box's show begins with what the player had before the box.
    void SetHeld(bool isHeld) {
        _heldAmounts.clear();
        if (!isHeld) return;
        for (int id : _currencies)
            _heldAmounts[id] = Use<PlayerModel>().GetCurrencyById(id).Peek();
    }

    void Raise(const Window& window) {
        if (window.Context().IsDialogType() && !window.Context().ShowFade) return; // a mere notice
        auto& canvas = *Ref(Object().Find<Ui::Canvas>());
        canvas.OverrideSorting = window.Context().SortWindowType == WindowType::CurrencyDependentDialog;
        // Just above the fade. The dialog has the same order, but appears later, and so lies over it.
        canvas.SortingOrder = window.WindowModel()->Order.Peek();
    }

    void ListNeeds(const WindowContext& context) {
        if (context.SortWindowType == WindowType::Dialog || context.SortWindowType == WindowType::Debug)
            return;
        // Such a dialog shows what the screen below it does.
        if (context.IsDialogType() && context.NeededCurrency.empty()) return;
        if (context.NeededCurrency == _currencies) return; // their counts go on
        _currencies = context.NeededCurrency;
        if (std::erase_if(_gains, [this](const Gain& gain) { return IsListed(gain.Id); }) > 0) ShowGains();
        _container1->SetData(_currencies, [this](int id, ItemView& view) {
            auto from = _heldAmounts.contains(id) ? std::optional(_heldAmounts[id]) : std::nullopt;
            view.GetItemComponent<DynamicCurrencyWidget>().SetData(id, from);
        });
    }

    bool IsListed(int id) const { return std::ranges::count(_currencies, id) > 0; }

    void AddGain(int id, int from) {
        const auto& window = Use<GuiService>().Logic().WindowStartShow().Peek();
        if (IsListed(id) || (window && window->Context().NoShowCurrency)) return;
        if (std::ranges::count(_gains, id, &Gain::Id) == 0) _gains.push_back({id, from});
        ShowGains();
    }

    /// Those that are there already go on from where they have got to.
    void ShowGains() {
        for (Gain& gain : _gains)
            if (gain.Counter) gain.From = gain.Counter->ShownValue();
        _container2->SetData(_gains, [this](const Gain& gain, ItemView& view) {
            auto& counter = view.GetItemComponent<DynamicCurrencyWidget>();
            std::ranges::find(_gains, gain.Id, &Gain::Id)->Counter = &counter;
            counter.ShowGain(gain.Id, gain.From, [this, id = gain.Id, &view] {
                std::erase_if(_gains, [id](const Gain& other) { return other.Id == id; });
                view.Object().SetActive(false);
            });
        });
    }

    Ref<ContainerComponent> _container1; ///< of the window's currencies
    Ref<ContainerComponent> _container2; ///< of the gains
    std::vector<NamedId> _needed;        ///< the watched ones

    std::vector<int> _currencies;
    std::vector<Gain> _gains;
    std::map<int, int> _heldAmounts;
    FIELDS(CurrencyPanelWidget, _container1, _container2, _needed);
};
REGISTER_CONTENT(CurrencyPanelWidget);

} // namespace Quarvel
