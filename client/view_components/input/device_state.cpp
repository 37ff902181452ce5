// For hints that name controls: its state is the device that the player has used last.
#include "client/services/input/input_service.h"
#include "client/view_components/states/state_component.h"

namespace Quarvel {

using namespace Engine;

class DeviceState final : public BaseElement {
    void OnIniting() override {
        if (auto* input = TryUse<InputService>())
            Disposables += input->CurrentDevice().Subscribe([this](Device now) { _state->SetValue(now); });
    }

    Ref<StateComponent> _state;
    FIELDS(DeviceState, _state);
};
REGISTER_CONTENT(DeviceState);

} // namespace Quarvel
