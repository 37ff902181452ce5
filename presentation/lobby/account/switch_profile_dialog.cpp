/*
 * Puts two profiles side by side and records which one the player picks. Init must run before the
 * view is initialised, because it reduces both states to plain Profile values that the cards then
 * draw. A tap on a card moves the highlight and enables the confirm button, but the view writes
 * the choice to the model only in Confirm. A window closed in another way leaves IsLocal as Init
 * set it.
 */
#include "presentation/lobby/account/switch_profile_dialog.h"

#include "client/gui/window_view.h"
#include "client/view_components/input/tap_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "meta/logic/client_meta_facade.h"
#include "presentation/lobby/player_card/player_card_view.h"

namespace Quarvel {

using namespace Engine;

class SwitchProfileDialog final : public BaseDialog<SwitchProfileDialogModel> {
public:
    void OnClick(bool isLocal) {
        _isLocalChosen = isLocal;
        _localState._hoverState->SetValue(isLocal ? "Show" : "Hide");
        _serverState._hoverState->SetValue(isLocal ? "Hide" : "Show");
        _tapComponent->SetInteractable(true);
    }
    void Confirm() {
        // Written before the close, so that whoever reads the model once the window is gone finds
        // the choice.
        Model().IsLocal = _isLocalChosen;
        Close();
    }

private:
    // The parts of one card. Both sides are filled by the same Show and so can't differ in what
    // they display.
    struct Data {
        Ref<PlayerCardView> _cardView;
        Ref<StateComponent> _hoverState, _platformState;
        Ref<LocaleComponent> _time;
        FIELDS(Data, _cardView, _hoverState, _platformState, _time);

        void Show(const SwitchProfileDialogModel::Profile& profile, StateId platform) const {
            _cardView->SetAvatar(profile.Avatar);
            _cardView->SetBackground(profile.Background);
            _cardView->SetName(profile.Name);
            _cardView->SetRating(profile.Rating);
            _cardView->SetLevel(profile.Level);
            // Without a session the line is hidden and its value left alone, as an empty optional
            // must not be dereferenced.
            _time->Object().SetActive(profile.SecondsSinceSession.has_value());
            if (profile.SecondsSinceSession) _time->SetValue(*profile.SecondsSinceSession);
            _hoverState->SetValue("Hide");
            _platformState->SetValue(std::move(platform));
        }
    };

    void OnIniting() override {
        _localState.Show(Model().Local, "Local");
        _serverState.Show(Model().Server, Model().ServerPlatform);
        _tapComponent->SetInteractable(false);
    }

    Data _localState, _serverState;
    Ref<InputTapComponent> _tapComponent;
    // Agrees with the model's default but isn't shown as a choice: both cards start unmarked, and
    // the button is disabled until OnClick has set this.
    bool _isLocalChosen = true;
    FIELDS_OF(SwitchProfileDialog, BaseView, _localState, _serverState, _tapComponent);
    ACTIONS_OF(SwitchProfileDialog, BaseView, OnClick, Confirm);
};
REGISTER_CONTENT(SwitchProfileDialog);
REGISTER_WINDOW(SwitchProfileDialogModel, "Gui/Dialogs/SwitchProfileDialog");

void SwitchProfileDialogModel::Init(const Meta::OtherState& other, Protocol::JsonSocialPlatform platform) {
    const auto& own = Use<Meta::ClientMetaFacade>();
    // The time is taken once and captured, so that both profiles are measured against the same
    // moment.
    auto profileOf = [now = own.Mechanics().GetCurrentTime()](const Meta::StateData& state,
                                                              const Meta::MetaQueries& mechanics) {
        // A start of 0 means no session and gives no value. Otherwise the age is held at 0 or
        // above: with now at 1000, a session begun at 940 gives 60, and one marked 1030 gives 0
        // instead of -30.
        std::int64_t lastSession = state.PlayerState->StartSessionTime.Get();
        return Profile{.Name = state.PlayerState->Name.Get().value_or(""),
                       .Level = mechanics.GetLevel(),
                       .Rating = static_cast<int>(mechanics.GetValue(CounterLabelType::Rating)),
                       .Avatar = mechanics.GetAvatar(),
                       .Background = mechanics.GetCardBackground(),
                       .SecondsSinceSession =
                           lastSession == 0 ? std::nullopt
                                            : std::optional(std::max<std::int64_t>(now - lastSession, 0))};
    };
    Local = profileOf(own.State(), own.Mechanics());
    Server = profileOf(other.State, other.Mechanics);
    ServerPlatform = platform;
    IsLocal = true;
}

} // namespace Quarvel
