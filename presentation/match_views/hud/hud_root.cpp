// The root of the HUD, and what it says of the match as a whole.
#include "client/services/input/input_service.h"
#include "client/services/input/touch_controls.h"
#include "client/view_components/states/state_component.h"
#include "engine/core/log.h"
#include "engine/ui/canvas.h"
#include "presentation/match/canvas_system.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

class HudComponent final : public MatchView, public ICanvasRoots {
public:
    Ui::Rect& MainRoot() const override { return *_mainRoot; }
    Ui::Rect& SafeRoot() const override { return *_safeRoot; }

private:
    void Init() override {
        if (!_mainRoot || !_safeRoot) Log::Error("No roots");
        BaseWidgetUtility::InitWidgets(Object());
        Object().Find<Ui::Canvas>()->SetEnabled(true);
        Use<InputService>().RegisterTouch(*_controller, *_joystick);
    }
    void OnDisposing() override {
        if (auto* input = TryUse<InputService>()) input->ClearTouch();
    }

    Ref<TouchController> _controller;
    Ref<TouchJoystick> _joystick;
    Ref<Ui::Rect> _mainRoot, _safeRoot;
    FIELDS(HudComponent, _controller, _joystick, _mainRoot, _safeRoot);
};
REGISTER_CONTENT(HudComponent);

/// Its states are the game mode, "Connect" or "Disconnect", and "ShowInfoDialog" or "HideInfoDialog".
class BattleStatusViewComponent final : public MatchView {
public:
    BattleStatusViewComponent() : MatchView(Target::Environment) {}

    void ShowInfoDialog() { _state->SetValue("ShowInfoDialog"); }
    void HideInfoDialog() { _state->SetValue("HideInfoDialog"); }
    void StartMatch() { Facade().EndLogic().StartMatch(); }
    void ShowSettings() { Facade().EndLogic().ShowSettings(); }
    ACTIONS(BattleStatusViewComponent, ShowInfoDialog, HideInfoDialog, StartMatch, ShowSettings);

private:
    void Init() override {
        HideInfoDialog();
        _state->SetValue(Facade().Helper.GameModeType);
        Disposables += Facade().OnConnectStatus.Subscribe(
            [this](bool isConnected) { _state->SetValue(isConnected ? "Connect" : "Disconnect"); });
    }

    Ref<StateComponent> _state;
    FIELDS(BattleStatusViewComponent, _state);
};
REGISTER_CONTENT(BattleStatusViewComponent);

} // namespace Quarvel
