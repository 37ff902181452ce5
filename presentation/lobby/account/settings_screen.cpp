/*
 * Shows the settings in the lobby and in a match, and passes changes straight to the services that
 * own the values. The model carries the callback for quitting, and its presence is what makes the
 * screen count as in a match. It has to be set before the view is initialised, because the visible
 * elements, the quit button and the cost of quitting are worked out once there. Bind joins a
 * control to a getter and a setter, while subscriptions follow the sign-in and the presses of the
 * pointer.
 */
#include "presentation/lobby/account/settings_screen.h"

#include "client/gui/gui_service.h"
#include "client/services/application/application_service.h"
#include "client/services/audio/audio_service.h"
#include "client/services/input/input_service.h"
#include "client/view_components/input/selection.h"
#include "client/view_components/input/slider_component.h"
#include "client/view_components/input/toggle_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/core/log.h"
#include "engine/core/platform.h"
#include "engine/ui/interface.h"
#include "foundation/settings/settings_container.h"
#include "network/social/auth_controller.h"
#include "presentation/lobby/account/delete_account_dialog.h"
#include "presentation/lobby/dialogs/advice_dialog.h"

namespace Quarvel {

using namespace Engine;

// Takes at most six characters of the hash: "3fa9c1d2" becomes "3fa9c1", a shorter one stays
// whole, and an empty one leaves empty brackets.
std::string GameVersionText(const std::string& version, const std::string& commitHash) {
    return fmt::format("{0} ({1})", version, commitHash.substr(0, 6));
}

SettingsScreenModel::SettingsScreenModel() : About(AboutSettings::Load()) {}

// With an empty callback the screen keeps its lobby form whatever canQuit says, since CanQuit asks
// for both.
void SettingsScreenModel::SetQuitMatchCallback(std::function<void()> callback, bool canQuit, QuitCost cost) {
    _quitCallback = std::move(callback);
    _canQuit = canQuit;
    _cost = cost;
}

void SettingsScreenModel::ForceQuit() const {
    if (auto quit = _quitCallback) quit(); // a copy, since quitting disposes this
}

std::string SettingsScreenModel::GetGameVersion() const {
    return GameVersionText(About.Version, Use<ApplicationService>().CommitHash());
}

void SettingsScreenModel::Dispose() {
    BaseWindowModel::Dispose();
    // Frees whatever the callback had captured. From here on InMatch is false and ForceQuit does
    // nothing.
    _quitCallback = {};
}

enum class SettingsElementShowCondition { Always, LobbyOnly, MatchOnly };
ENUM_NAMES(SettingsElementShowCondition, Always, LobbyOnly, MatchOnly);

class SettingsScreen final : public BaseWindow<SettingsScreenModel> {
public:
    // The model keeps the page, and OnIniting reads it back from there.
    void SetContainerIndex(int index) { Model().ContainerIndex = index; }
    void QuitMatch() {
        Model().ForceQuit();
        Close();
    }
    void OnButtonResetCameraSensitivity() {
        Use<InputService>().Reset();
        // SetListener takes the value to show along with the listener, so binding again is what
        // brings the controls to the values after the reset.
        BindInput();
    }
    void OnButtonDeleteAccount() { Use<GuiService>().Get<DeleteAccountDialogModel>().Show(); }
    void OnButtonSupport() { Open(Model().About.SupportUrl); }
    void OnButtonPrivacyPolicy() { Open(Model().About.PrivacyPolicyUrl); }
    void OnButtonTerms() { Open(Model().About.TermsUrl); }
    /// For the keys that change nothing: the log hears of them, and the template answers with a line.
    void OnButton(const std::string& name) {
        Log::Plain("OnButton{0}", name);
        _answers->PlayState(name);
    }

private:
    struct SettingsElement {
        Ref<SceneObject> Element;
        // An entry that names no condition is seen in the lobby and in a match alike.
        SettingsElementShowCondition showCondition = SettingsElementShowCondition::Always;
        FIELDS(SettingsElement, Element, showCondition);
    };

    void Open(const std::string& url) {
        _answers->PlayState("Gone"); // the address is shown in the same place
        OpenPage(Use<GuiService>(), url);
    }

    void OnIniting() override {
        // Has to come before the page is chosen: it switches elements on and off, and the choice
        // below asks whether the page's selector is active.
        UpdateElements();
        int page = Model().ContainerIndex; // which a match may lack
        bool isOffered = _navigationPanel->GetSelectorByIndex(page).IsActiveSelf();
        // If page 2 was open in the lobby and its selector is hidden in this match, page 0 opens
        // instead.
        _navigationPanel->SetForceIndex(isOffered ? page : 0, true);

        Bind(*_toggleSFX, &AudioService::IsSoundEffects, &AudioService::SetIsSoundEffects);
        Bind(*_toggleMusic, &AudioService::IsMusic, &AudioService::SetIsMusic);
        Bind(*_sliderMasterVolume, &AudioService::Volume, &AudioService::SetVolume);
        Bind(*_toggleEnergySaving, &ApplicationService::EnergySaving, &ApplicationService::SetEnergySaving);
        Bind(*_resolutionScale, &ApplicationService::ResolutionScale,
             &ApplicationService::SetResolutionScale);
        Bind(*_toggleVibration, &ApplicationService::Vibration, &ApplicationService::SetVibration);
        BindInput();
        BindAccounts();

        const AboutSettings& about = Model().About;
        _support->SetActive(!about.SupportUrl.empty());
        _privacy->SetActive(!about.PrivacyPolicyUrl.empty());
        _terms->SetActive(!about.TermsUrl.empty());
        _answers->PlayState("Gone"); // the screen may have closed over a line
        _gameVersionLocale->SetValue(Model().GetGameVersion());
        _platformState->SetValue(RunningPlatform);
        Disposables += Use<InputService>().FreePointerWhileKept();
        // The question whether he really leaves stands until he does something else.
        Disposables += Ui::MainInterface().Pointers.Pressed.Subscribe([this](SceneObject* pressed) {
            // Climbs from the pressed object through its parents. A press on the quit button or on
            // something inside it stops at the button and leaves the question standing; a press
            // elsewhere, or on no object, ends in null and sets "Calm".
            while (pressed && pressed != _buttonQuit.Get())
                pressed = pressed->Parent();
            if (!pressed) _quitCost->SetValue("Calm");
        });
    }

    void UpdateElements() {
        using enum SettingsElementShowCondition;
        // The comparison settles both remaining conditions. For LobbyOnly its left side is false,
        // which equals InMatch() in the lobby and shows the element, and differs from it in a
        // match and hides it. For MatchOnly it is the other way round.
        for (const auto& [element, condition] : _elements)
            element->SetActive(condition == Always || (condition == MatchOnly) == Model().InMatch());
        _buttonQuit->SetActive(Model().CanQuit());
        // One that ends with his leaving is as if it had never been.
        const QuitCost cost = Model().CostOfQuitting();
        // Only PlaysOn is replaced, and only without a real backend; the other costs keep their
        // own names. The text of the enum value is the name of the state, so a renamed value needs
        // a renamed state.
        _quitCost->SetValue(
            EnumText(cost == QuitCost::PlaysOn && !HasRealBackend() ? QuitCost::Undone : cost));
    }

    /// A control shows a service's value, and sets it. A slider's share of a whole number is cut off.
    template<class Control, class Service, class Value>
    void Bind(Control& control, Value (Service::*get)() const, void (Service::*set)(Value)) {
        // The service is found from the type of the member pointers, so both must belong to one
        // class and agree on the value's type. The listener keeps a reference to the service,
        // which must therefore outlive it. The cast turns a slider's 2.7 into 2 for a setter that
        // takes an int.
        Service& service = Use<Service>();
        control.SetListener((service.*get)(),
                            [&service, set](auto value) { (service.*set)(static_cast<Value>(value)); });
    }

    /// What the reset key sets back.
    void BindInput() {
        Bind(*_toggleFixedJoystic, &InputService::FixJoystick, &InputService::SetFixJoystick);
        Bind(*_sliderCameraSensitivity, &InputService::Sensitivity, &InputService::SetSensitivity);
    }

    void BindAccounts() {
        Disposables += Use<SocialService>().IsAuth().Subscribe([this](bool isAuth) {
            // A tap asks for the account to be bound or unbound, and what the toggle shows is set
            // anew from IsAuth whenever that reports. The listener is given again each time
            // because SetListener takes both together.
            _toggleGooglePlay->SetListener(isAuth, [&account = Use<AuthController>()](bool isOn) {
                isOn ? account.Bind() : account.Unbind();
            });
        });
        _backend->SetValue(HasRealBackend() ? "Online" : "Offline");
    }

    /// That inside the program shares nothing with other devices, and plays no match without him.
    bool HasRealBackend() const {
        const MetaSettings& meta = *Use<SettingsContainer>().Meta;
        // Both settings count: with IsSyncMeta on and EmulateValidateCommands on as well, the
        // backend is still shown as "Offline".
        return meta.IsSyncMeta && !meta.EmulateValidateCommands;
    }

    Ref<TabContainerComponent> _navigationPanel;
    std::vector<SettingsElement> _elements;
    Ref<InputToggleComponent> _toggleSFX, _toggleMusic, _toggleEnergySaving, _toggleFixedJoystic,
        _toggleVibration, _toggleGooglePlay;
    Ref<InputSliderComponent> _resolutionScale, _sliderMasterVolume, _sliderCameraSensitivity;
    Ref<LocaleComponent> _gameVersionLocale;
    Ref<StateComponent> _platformState, _backend, _answers, _quitCost;
    Ref<SceneObject> _buttonQuit;
    Ref<SceneObject> _support, _privacy, _terms; ///< seen when there is an address
    FIELDS_OF(SettingsScreen, BaseView, _navigationPanel, _elements, _toggleSFX, _toggleMusic,
              _toggleEnergySaving, _toggleFixedJoystic, _toggleVibration, _toggleGooglePlay, _resolutionScale,
              _sliderMasterVolume, _sliderCameraSensitivity, _gameVersionLocale, _platformState, _backend,
              _answers, _quitCost, _buttonQuit, _support, _privacy, _terms);
    ACTIONS_OF(SettingsScreen, BaseView, SetContainerIndex, QuitMatch, OnButtonResetCameraSensitivity,
               OnButtonDeleteAccount, OnButtonSupport, OnButtonPrivacyPolicy, OnButtonTerms, OnButton);
};
REGISTER_CONTENT(SettingsScreen);
REGISTER_WINDOW(SettingsScreenModel, "Gui/Screens/SettingsScreen");

} // namespace Quarvel
