// The root of the HUD, and what it says of the match as a whole.
#include "client/services/input/input_service.h"
#include "client/services/input/touch_controls.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_component.h"
#include "design_data/records/static_data.h"
#include "engine/core/log.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/canvas.h"
#include "engine/ui/interface.h"
#include "presentation/match/canvas_system.h"
#include "presentation/match/match_facade.h"
#include "presentation/match/open_windows.h"
#include "presentation/match_views/hud/hud_keys.h"

namespace Quarvel {

using namespace Engine;

/// Its state is "Open" or, once the match is decided, "Decided": what calls for a deed or for patience then
/// steps back.
class HudComponent final : public MatchView, public ICanvasRoots {
public:
    Ui::Rect& MainRoot() const override { return *_mainRoot; }
    Ui::Rect& SafeRoot() const override { return *_safeRoot; }
    std::vector<Ref<SceneObject>> Covers() const override { return _covers; }
    std::vector<Ref<SceneObject>> Ceilings() const override { return _ceilings; }
    std::vector<Ref<SceneObject>> Keys() const override { return _keys; }

private:
    void Init() override {
        if (!_mainRoot || !_safeRoot) Log::Error("No roots");
        BaseWidgetUtility::InitWidgets(Object());
        Object().Find<Ui::Canvas>()->SetEnabled(true);
        Use<InputService>().RegisterTouch(*_controller, *_joystick);
        // Who steers is done with the panels, and that touch counts already.
        Disposables += Ui::MainInterface().Pointers.Pressed.Subscribe([this](SceneObject* pressed) {
            if (pressed && pressed->FindInParents<TouchControl>()) TryCloseHudPanel(Object());
        });
        _state->SetValue("Open");
        Disposables += Facade().OnCut.Subscribe([this] { _state->PlayState("Cut"); });
        Disposables += BindTo(Facade().Helper.GemGrabSpawnerNetworkId, _gems);
        Join(UpdateGroup::Canvas, [this] { // after the result has come
            if (IsDecided()) _state->SetValue("Decided");
        });
        // The headline takes the place of the top row, and a window's words aren't to be read among others.
        // Not in a group of the match: those rest while the line is down.
        Disposables += MainLoop().On(Phase::LateUpdate, [this] {
            const bool isSeen = !Facade().Match().GetResult() && !IsWindowOpen(Services());
            Object().Find<Ui::Canvas>()->SetEnabled(isSeen);
        });
    }
    /// The server plays on for a moment before it sends the result. Of several points, only the one that
    /// decides shows a full score: the others start anew as soon as they are taken.
    bool IsDecided() const {
        constexpr int fullScore = 100;
        const bool isTimerOver =
            _gems.Last<"DominatingTeam">() != Team::Unknown && _gems.Last<"TimeToWin">() <= 0;
        return isTimerOver || _point.Last<"Team1CaptureScore">() == fullScore ||
               _point.Last<"Team2CaptureScore">() == fullScore || Facade().Match().GetResult();
    }
    void OnDisposing() override {
        if (auto* input = TryUse<InputService>()) input->ClearTouch();
    }

    Ref<TouchController> _controller;
    Ref<TouchJoystick> _joystick;
    Ref<Ui::Rect> _mainRoot, _safeRoot;
    std::vector<Ref<SceneObject>> _covers, _ceilings, _keys;
    Ref<StateComponent> _state;
    FIELDS(HudComponent, _controller, _joystick, _mainRoot, _safeRoot, _covers, _ceilings, _keys, _state);

    Watch<ICapturepointOutputComponent> _point{*this};
    Watch<IGemGrabModeOutputComponent> _gems;
};
REGISTER_CONTENT(HudComponent);

/// Its states are the game mode, "Connect" or "Disconnect", and "ShowInfoDialog" or "HideInfoDialog".
class BattleStatusViewComponent final : public MatchView {
public:
    BattleStatusViewComponent() : MatchView(Target::Environment) {}

    void ShowInfoDialog() { _state->SetValue("ShowInfoDialog"); }
    void HideInfoDialog() { _state->SetValue("HideInfoDialog"); }
    void ToggleInfoDialog() { _state->IsIn("ShowInfoDialog") ? HideInfoDialog() : ShowInfoDialog(); }
    void StartMatch() { Facade().EndLogic().StartMatch(); }
    void ShowSettings() {
        HideInfoDialog();
        Facade().EndLogic().ShowSettings();
    }
    ACTIONS(BattleStatusViewComponent, ShowInfoDialog, HideInfoDialog, ToggleInfoDialog, StartMatch,
            ShowSettings);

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

/// Hidden in a match without a modifier, or with one that the design doesn't know.
class MatchModifierView final : public MatchView {
    void Init() override {
        const MatchModifierType type = Facade().Helper.MatchModifier;
        const Design::MatchModifier* modifier =
            Use<const Design::StaticData>().MatchStatic.FindModifier(type);
        const bool isShown = modifier && type != MatchModifierType::None;
        _content->Object().SetActive(isShown);
        if (isShown) _content->SetValue(modifier->Id);
    }

    Ref<ContentComponent> _content;
    FIELDS(MatchModifierView, _content);
};
REGISTER_CONTENT(MatchModifierView);

} // namespace Quarvel
