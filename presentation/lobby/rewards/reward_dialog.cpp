/*
 * Shows a single reward, with its replacement when there is one, and holds back the close button
 * for a moment. Initialising fills both items and picks the look, showing hides the button, and a
 * separate task brings it back. All of this is driven through named states of the template.
 */
#include "presentation/lobby/rewards/reward_dialog.h"

#include "client/gui/window_view.h"
#include "client/services/audio/audio_component.h"
#include "client/view_components/states/state_component.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

class RewardDialog final : public BaseWindow<RewardDialogModel> {
public:
    void Close() override {
        BaseView::Close();
        _stateDialog->SetValue("OnClose");
    }

private:
    static constexpr double CloseButtonDelay = 0.5;

    void OnIniting() override {
        Disposables += Model().RewardType.Subscribe([this](auto type) { _stateDialog->SetValue(type); });
        _stateDialog->PlayState("RefreshVfx");
        // Both rewards are read once, so the model must hold them before the window is
        // initialised.
        _reward->SetReward(Model().RewardData);
        _replacement->SetReward(Model().ReplacementData);
        _stateReward->PlayState("RewardShow");
        // A replacement is what marks the reward as a duplicate; an empty one means it is new.
        _stateDialog->PlayState(Model().ReplacementData.IsEmpty() ? "New" : "Duplicate");
        _audio->Play();
    }

    Engine::Task<> OnShowing() override {
        _stateDialog->PlayState("HideItems");
        _stateDialog->PlayState("ShowFlare");
        _stateDialog->SetValue("HideCloseButton");
        // Runs as its own task, so that showing ends without waiting for the half second.
        Tasks.Start(OfferClosing());
        co_return;
    }

    Engine::Task<> OfferClosing() {
        co_await Engine::MainLoop().After(CloseButtonDelay);
        _stateDialog->SetValue("ShowCloseButton");
    }

    Engine::Ref<RewardItemView> _reward, _replacement;
    Engine::Ref<StateComponent> _stateReward, _stateDialog;
    Engine::Ref<AudioComponent> _audio;
    FIELDS_OF(RewardDialog, BaseView, _reward, _replacement, _stateReward, _stateDialog, _audio);
};
REGISTER_CONTENT(RewardDialog);
REGISTER_WINDOW(RewardDialogModel, "Gui/Screens/RewardDialog");

} // namespace Quarvel
