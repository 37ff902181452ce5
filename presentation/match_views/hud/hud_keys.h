// A captured pointer can't click, and a game pad has none: the buttons of the HUD also answer to keys, and
// show them.
#pragma once

#include "client/elements/base_element.h"
#include "client/services/input/input_service.h"
#include "engine/input/key_code.h"
#include "engine/tasks/task.h"
#include "engine/ui/label.h"

namespace Quarvel {

/// Beside a tap element, which it clicks while that can be seen and no window is open. With a panel that this
/// opens it also serves for a glance: a key that was held longer than a tap closes the panel when it is let go.
class HudKey final : public BaseElement {
public:
    /// At most one for each device.
    void SetKeys(std::vector<Engine::KeyCode> keys);

private:
    void OnIniting() override { Listen(); }
    void Listen();
    void Press(Engine::KeyCode key);
    Engine::Task<> CloseAfterGlance(Engine::KeyCode key);
    void ShowKeyOf(Engine::Device device) const;

    std::vector<Engine::KeyCode> _keys;
    Engine::Ref<Engine::Ui::Label> _label; ///< below the keycap, which is hidden where the device has no key
    Engine::Ref<Engine::SceneObject> _panel;
    FIELDS(HudKey, _keys, _label, _panel);

    Engine::Task<> _glance;
};

/// Keeps the label of a keycap at what the player's device has for that button; touch has none.
[[nodiscard]] Engine::Subscription ShowKey(InputService& input, Engine::Ui::Label& label,
                                           InputButtonType button);

/// What Escape does first, and a touch beside it: clicks the HudBack of a panel that is open below `top`.
/// False when none is.
bool TryCloseHudPanel(Engine::SceneObject& top);

} // namespace Quarvel
