/*
 * Puts the profile held here beside another one passed to Init, and records which of them is
 * chosen. Init has to run before the dialog is set up, as the labels are filled once from the
 * model. Choose only marks a candidate within the view; Confirm writes it to the model and closes.
 * A dialog closed in another way thus leaves IsLocal true, as Init has set it.
 */
#include "presentation/lobby/switch_profile_dialog.h"

#include "client/gui/window_view.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "meta/logic/client_meta_facade.h"

namespace Quarvel {

class SwitchProfileDialog final : public BaseDialog<SwitchProfileDialogModel> {
public:
    void Choose(bool isLocal) {
        _isLocalChosen = isLocal;
        _state->SetValue(isLocal ? "Local" : "Server");
    }
    void Confirm() {
        Model().IsLocal = _isLocalChosen;
        Close();
    }

private:
    void OnIniting() override {
        // Neither side is marked at first, yet a Confirm without a Choose stands for the local
        // profile.
        _state->SetValue("None");
        _local->SetValues(Model().Local.Name, Model().Local.Level, Model().Local.Rating);
        _server->SetValues(Model().Server.Name, Model().Server.Level, Model().Server.Rating);
    }

    Engine::Ref<StateComponent> _state;
    Engine::Ref<LocaleComponent> _local, _server;
    bool _isLocalChosen = true;
    FIELDS_OF(SwitchProfileDialog, BaseView, _state, _local, _server);
    ACTIONS_OF(SwitchProfileDialog, BaseView, Choose, Confirm);
};
REGISTER_CONTENT(SwitchProfileDialog);
REGISTER_WINDOW(SwitchProfileDialogModel, "Gui/Dialogs/SwitchProfileDialog");

void SwitchProfileDialogModel::Init(const Meta::OtherState& other, Protocol::JsonSocialPlatform platform) {
    auto profileOf = [](const Meta::StateData& state, const Meta::MetaQueries& mechanics) {
        // A player without a name gets an empty one.
        return Profile{state.PlayerState->Name.Get().value_or(""), mechanics.GetLevel(),
                       static_cast<int>(mechanics.GetValue(CounterLabelType::Rating))};
    };
    const auto& own = Use<Meta::ClientMetaFacade>();
    Local = profileOf(own.State(), own.Mechanics());
    Server = profileOf(other.State, other.Mechanics);
    ServerPlatform = platform;
    IsLocal = true;
}

} // namespace Quarvel
