// The big number that counts down to the start of a match.
#pragma once

#include "client/services/audio/audio_component.h"
#include "client/view_components/states/signals.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"

namespace Quarvel {

/// A new value plays "Pop", which says when the text changes: "signal . ChangeValue after 0.1".
class CountdownComponent final : public BaseElement, public ICustomSignalReceiver {
public:
    void SetValue(int value);
    void CustomSignal(const std::string& signal) override;

private:
    Engine::Ref<StateComponent> _state;
    Engine::Ref<LocaleComponent> _locale;
    std::string _zeroValueText; ///< in place of 0; a key of the tables, or the text itself
    Engine::Ref<AudioComponent> _audio;
    int _lastValue = 0;
    FIELDS(CountdownComponent, _state, _locale, _zeroValueText, _audio);
};

} // namespace Quarvel
