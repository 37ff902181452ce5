// A counter of one currency. It counts towards a new amount once the rewards on show allow it, and a tap on
// it leads to where the currency can be had.
#pragma once

#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/reactive/property.h"

namespace Quarvel {

class BaseCurrencyWidget : public BaseWidget {
public:
    void SetCurrencyId(int id);
    /// These two take the place of a count that is running.
    void SetCurrencyImmediately(int value);
    void SetCurrency(int value);
    int ShownValue() const { return _currentValue; }

    void OnClick();
    void Dispose() override;

protected:
    const Engine::Observable<int>& Balance() const;
    bool IsCounting() const { return _count && !_count.Done(); }
    /// Also until the end of the counts that take this one's place.
    Engine::Task<> WaitForCount();

    Engine::Ref<StateComponent> _state; ///< "Increment", "Decrement"; optional
    int _currentId = 0;

private:
    Engine::Task<> Count(int value);
    void ShowValue(int value);

    Engine::Ref<ContentComponent> _content; ///< optional
    Engine::Ref<LocaleComponent> _value;
    float _animationDelay = 0; ///< before a gain, whose particles are on their way
    float _animationTime = 0;
    int _currentValue = 0;
    Engine::Task<> _count;
    FIELDS(BaseCurrencyWidget, _content, _value, _state, _animationDelay, _animationTime);
    ACTIONS(BaseCurrencyWidget, OnClick);
};

} // namespace Quarvel
