// Beside the key that closes a tool's window, which lies over all that the game shows: Escape closes that
// first.
#include "client/view_components/input/tap_component.h"
#include "engine/input/input.h"

namespace Quarvel {

using namespace Engine;

class EscapeKey final : public SceneComponent {
    void OnEnable() override {
        _keys = MainInput().Polled.Subscribe([this] {
            if (!MainInput().WentDown(KeyCode::Escape)) return;
            MainInput().TakeAway(KeyCode::Escape);
            Ref(Object().Find<InternalInputTapComponent>())->Click();
        });
    }
    void OnDisable() override { _keys = {}; }

    Subscription _keys;
};
REGISTER_CONTENT(EscapeKey);

} // namespace Quarvel
