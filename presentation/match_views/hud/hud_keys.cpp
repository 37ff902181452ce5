#include "presentation/match_views/hud/hud_keys.h"

#include "client/view_components/input/tap_component.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/open_windows.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(HudKey);

namespace {

constexpr double LongestTap = 0.3; // seconds

/// The score sheet shrinks to nothing what it takes the place of, and the result hides the whole HUD.
bool IsSeen(SceneObject& button) {
    const Ui::Rect& rect = Ui::Rect::Of(button);
    for (const Ui::Rect* part = &rect; part; part = part->Parent())
        if (part->IsHidden) return false;
    return rect.ToScreen().Area() > 0;
}

} // namespace

void HudKey::SetKeys(std::vector<KeyCode> keys) {
    _keys = std::move(keys);
    Listen();
}

void HudKey::Listen() {
    Disposables.Dispose();
    auto& input = Use<InputService>();
    Disposables += input.CurrentDevice().Subscribe([this](Device device) { ShowKeyOf(device); });
    for (KeyCode key : _keys)
        Disposables += input.OnKey(key, [this, key] { Press(key); });
}

void HudKey::Press(KeyCode key) {
    if (!IsRunning() || !IsSeen(Object()) || IsWindowOpen(Services())) return;
    Ref(Object().Find<InternalInputTapComponent>())->Click();
    if (_panel) _glance = CloseAfterGlance(key);
}

Task<> HudKey::CloseAfterGlance(KeyCode key) {
    const double start = MainLoop().Clock.RealTime;
    while (MainInput().IsHeld(key))
        co_await MainLoop().NextFrame();
    // Without the focus it was Alt+Tab, and meant for another window.
    const bool wasTap = MainLoop().Clock.RealTime - start < LongestTap && MainInput().HasFocus();
    if (!wasTap && _panel) TryCloseHudPanel(*_panel);
}

void HudKey::ShowKeyOf(Device device) const {
    if (!_label) return;
    auto key = std::ranges::find(_keys, device, DeviceOf);
    _label->Object().Parent()->SetActive(key != _keys.end());
    if (key != _keys.end()) _label->SetText(Text::KeyTag(*key));
}

Subscription ShowKey(InputService& input, Ui::Label& label, InputButtonType button) {
    return input.CurrentDevice().Subscribe([&label, &input, button](Device device) {
        label.Object().Parent()->SetActive(device != Device::Touch);
        label.SetText(Text::KeyTag(input.KeyOf(button)));
    });
}

/// Beside the tap element that closes a panel.
class HudBack final : public SceneComponent {};
REGISTER_CONTENT(HudBack);

bool TryCloseHudPanel(SceneObject& top) {
    auto* back = top.FindInTree<HudBack>();
    if (back) Ref(back->Object().Find<InternalInputTapComponent>())->Click();
    return back != nullptr;
}

/// On a panel: the pointer is free while it is open, and the hero can walk on.
class FreesPointer final : public BaseElement {
    void OnEnabled() override {
        if (IsRunning()) Disposables += Use<InputService>().FreePointerWhileKept(InputService::Legs::Walk);
    }
    void OnDisabled() override { Disposables.Dispose(); }
};
REGISTER_CONTENT(FreesPointer);

} // namespace Quarvel
