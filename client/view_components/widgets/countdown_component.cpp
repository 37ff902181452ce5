/*
 * Changes the number in two steps: SetValue stores it and plays "Pop", and the signal
 * "ChangeValue" then writes the text and plays the sound.
 */
#include "client/view_components/widgets/countdown_component.h"

#include "client/services/locale/localization_service.h"

namespace Quarvel {

REGISTER_CONTENT(CountdownComponent);

void CountdownComponent::SetValue(int value) {
    if (std::exchange(_lastValue, value) != value) _state->PlayState("Pop");
}

void CountdownComponent::CustomSignal(const std::string& signal) {
    if (signal != "ChangeValue") return;
    // Values below 0 get the text for zero too; without such a text the number itself is shown.
    if (_lastValue <= 0 && !_zeroValueText.empty())
        _locale->SetValue(Use<ILocalizationService>().Get(_zeroValueText));
    else
        _locale->SetValue(_lastValue);
    TryPlay(_audio);
}

} // namespace Quarvel
