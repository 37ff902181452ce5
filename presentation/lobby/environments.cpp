#include "presentation/lobby/environments.h"

#include "client/gui/gui_service.h"
#include "client/gui/tutorial_service.h"
#include "client/services/input/input_service.h"
#include "client/view_components/states/state_component.h"
#include "engine/time/frame_loop.h"
#include "network/match/match_service.h"
#include "presentation/lobby/account/settings_screen.h"
#include "presentation/lobby/account/social_dialog.h"
#include "presentation/lobby/exit_dialog.h"

namespace Quarvel {

using namespace Engine;

REGISTER_WINDOW(LobbyEnvironmentModel, "Gui/Environments/LobbyScreen");
REGISTER_WINDOW(MatchEnvironmentModel, "Gui/Environments/MatchEnvironment");

namespace {

/// Escape closes the top window; where there is none, it does what is given.
Subscription OnEscape(DependencyManager& services, std::function<void()> withoutWindow) {
    return services.Resolve<InputService>().OnKey(KeyCode::Escape, [&services, withoutWindow] {
        auto& gui = services.Resolve<GuiService>();
        if (!services.Resolve<TutorialService>().FreePlay().Peek() || gui.Logic().Blocked()) return;
        if (gui.Logic().GetCountWindows({WindowType::Screen, WindowType::Dialog}) > 0)
            gui.Back();
        else if (withoutWindow)
            withoutWindow();
    });
}

} // namespace

// ---- the lobby

void LobbyEnvironmentModel::OnInject() {
    MatchResult = {};
    MatchResultShown = {};
}

void LobbyEnvironmentModel::SetMatchResult(const ResultContainer* resultContainer) {
    MatchResult = resultContainer ? resultContainer->MatchResult : nullptr;
}

void LobbyEnvironmentModel::Show() {
    Disposables.Dispose();
    Disposables += OnEscape(Services(), [this] { Use<GuiService>().Get<ExitDialogModel>().Show(); });
    Disposables += Use<MatchService>().State().Subscribe([this](MatchmakingState state) {
        if (state == MatchmakingState::Found && OnMatchFound) OnMatchFound();
    });
}

const Observable<bool>& LobbyEnvironmentModel::IsFreePlay() const {
    return Use<TutorialService>().FreePlay();
}

void LobbyEnvironmentModel::StartTraining(int levelId) const {
    Use<MatchService>().StartTrainingMatch(levelId);
}

void LobbyEnvironmentModel::Back() const {
    Use<GuiService>().Back();
}

void LobbyEnvironmentModel::SetInputActive(bool isActive) const {
    Use<GuiService>().Logic().Block(!isActive, 1);
}

class LobbyEnvironment final : public BaseWindow<LobbyEnvironmentModel> {
public:
    void Training(int levelId) { Model().StartTraining(levelId); }
    void Back() { Model().Back(); }
    void ShowSocial() { Use<GuiService>().Get<SocialDialogModel>().Show(); }
    void ShowSettings() { Use<GuiService>().Get<SettingsScreenModel>().Show(); }
    ACTIONS_OF(LobbyEnvironment, BaseView, Training, Back, ShowSocial, ShowSettings);

private:
    void OnIniting() override { _state->SetValue("Init"); }

    Task<> Show() override {
        Object().SetActive(true);
        if (Model().IsFreePlay().Peek()) {
            co_await ShowResult(Model().MatchResult != nullptr);
        } else {
            Tasks.Start(ShowResult(false));
        }
        co_await BaseView::Show();
    }

    Task<> ShowResult(bool hasMatch) {
        while (!Model().IsFreePlay().Peek())
            co_await MainLoop().NextFrame();
        Task<> playing = _state->SetValueAsync(hasMatch ? "ShowMatch" : "NoMatch", true);
        co_await playing;
        Model().MatchResultShown.Complete();
    }

    Ref<StateComponent> _state;
    FIELDS_OF(LobbyEnvironment, BaseView, _state);
};
REGISTER_CONTENT(LobbyEnvironment);

// ---- a match

void MatchEnvironmentModel::Init(ConnectType type, std::function<void()> showSettings) {
    Type = type;
    _showSettings = std::move(showSettings);
}

void MatchEnvironmentModel::Show() {
    Disposables.Dispose();
    Disposables += OnEscape(Services(), _showSettings);
}

void MatchEnvironmentModel::Dispose() {
    BaseWindowModel::Dispose();
    _showSettings = {}; // it holds the match
}

class MatchEnvironment final : public BaseWindow<MatchEnvironmentModel> {
    void OnIniting() override { _state->SetValue(Model().Type); }

    Ref<StateComponent> _state;
    FIELDS_OF(MatchEnvironment, BaseView, _state);
};
REGISTER_CONTENT(MatchEnvironment);

} // namespace Quarvel
