// The key that says what something costs, and whether the player can pay it. A tap runs the purchase, or
// tells him what he lacks, unless he has only just bought here. Its template is Gui/Shop/Price.
#pragma once

#include "client/elements/base_element.h"
#include "design_data/records/prices.h"

namespace Quarvel {

class ContentComponent;
class LocaleComponent;
class StateComponent;

/// A price that is neither in a currency nor free has no look, and never stops a tap.
class PriceComponent final : public BaseElement {
public:
    using Price = std::optional<Design::Price>;

    /// With `forceSuccess` a tap gets through although he can't pay: to a confirmation, which checks again.
    void SetData(const Price& price, std::function<void()> success, bool forceSuccess = false);
    /// Both are to be paid; only the first is shown.
    void SetData(const Price& firstPrice, const Price& secondPrice, std::function<void()> success);
    void OnClick();
    ACTIONS(PriceComponent, OnClick);

private:
    void Show(std::vector<Design::Price> prices);
    void ShowAvailability();
    bool IsLacking(const Design::Price& price) const;

    Engine::Ref<StateComponent> _state;
    Engine::Ref<LocaleComponent> _amount;   ///< optional
    Engine::Ref<ContentComponent> _content; ///< optional
    std::vector<Design::Price> _prices;
    std::function<void()> _success;
    bool _forceSuccess = false;
    double _celebratedUntil = 0; ///< what was bought here, until something else is for sale
    FIELDS(PriceComponent, _state, _amount, _content);
};

} // namespace Quarvel
