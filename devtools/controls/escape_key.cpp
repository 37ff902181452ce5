// Beside the key that closes a tool's window, which lies over all that the game shows: Escape closes that
// first.
#include "client/view_components/input/escape.h"
#include "client/view_components/input/tap_component.h"

namespace Quarvel {

using namespace Engine;

class EscapeKey final : public SceneComponent {
    void OnEnable() override {
        _escape = TakeEscape([this] { Ref(Object().Find<InternalInputTapComponent>())->Click(); });
    }
    void OnDisable() override { _escape = {}; }

    Subscription _escape;
};
REGISTER_CONTENT(EscapeKey);

} // namespace Quarvel
