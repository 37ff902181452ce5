/*
 * Brings a match to its end in one of three ways: EndMatch shows the result and goes to the lobby,
 * Leave goes there without a result, and StartMatch searches for the next match at once. They
 * share the _isLeaving flag, so the first one wins and later calls do nothing. The work runs in
 * coroutines given to the transition service, which take a shared pointer to this object to keep
 * it alive, so it has to be owned by a shared_ptr. In all three the match is unbound before the
 * lobby or the next match is entered.
 */
#include "presentation/transitions/match_end_logic.h"

#include "client/gui/gui_service.h"
#include "client/gui/tutorial_service.h"
#include "engine/time/frame_loop.h"
#include "foundation/analytics/analytic_event.h"
#include "foundation/logging/module_logs.h"
#include "presentation/lobby/account/settings_screen.h"
#include "presentation/match_end/end_match_system.h"
#include "presentation/match_end/result/match_result_screen.h"
#include "presentation/transitions/initializers.h"
#include "presentation/transitions/scenarios.h"

namespace Quarvel {

using namespace Engine;

namespace {

// Sent ahead of a step, so the last one sent names the step that was under way.
void SendEndStep(const char* name) {
    AnalyticEvent event(AnalyticEventType::MatchEndStep);
    AnalyticHandler::Send(event.AddParam(AnalyticDynamicParamObject::Name, name));
}

} // namespace

MatchEndLogic::MatchEndLogic(DependencyManager& services, EndMatchSystem& system,
                             std::shared_ptr<MatchPresentationProcessor> current,
                             std::shared_ptr<IMatchMetaProvider> provider)
    : _services(services), _endMatchSystem(&system), _current(std::move(current)),
      _matchProvider(std::move(provider)) {}

void MatchEndLogic::EndMatch(const ResultData& result) {
    if (!std::exchange(_isLeaving, true))
        _services.Resolve<TransitionService>().ExecuteAsync(Finish(shared_from_this(), result));
}

Task<> MatchEndLogic::Finish(Self, ResultData result) {
    if (auto settings = _settings.lock()) settings->HideAsync();
    // Declared outside the try, so that a result already fetched still reaches the lobby if
    // showing it fails. It may be null, and then no result is shown.
    std::shared_ptr<ResultContainer> container;
    try {
        container = _matchProvider->GetResultContainer(result);
        if (container) co_await ShowResult(container);
    } catch (const std::exception& failure) {
        ClientHandlerUtility::Error(failure, ClientLogType::Initialize);
    }
    co_await MainLoop().NextFrame(); // out of the packet that has brought the result
    // ShowResult has already unbound if it got that far; this covers a missing container and an
    // early failure.
    Signal<> unbinding = _current->Unbind();
    co_await unbinding.End();
    _services.Resolve<TransitionService>().InitializeAsync(std::make_shared<LobbyInitializer>(container));
}

Task<> MatchEndLogic::ShowResult(std::shared_ptr<ResultContainer> container) {
    bool skipTeams = !_services.Resolve<TutorialService>().IsFtueCompleted().Peek();
    SendEndStep("ShowLoading");
    co_await _endMatchSystem->ShowLoading(container, skipTeams);
    SendEndStep("Unbind");
    co_await _current->Unbind();
    if (skipTeams) {
        SendEndStep("SkipTeams");
        co_await _endMatchSystem->SetNextPosition(true);
    }

    SendEndStep("ShowMatchResultScreen");
    auto screen = _services.Resolve<GuiService>().Get<MatchResultScreenModel>();
    if (!screen) co_return;
    Signal<> closed;
    screen.Model().Init(container, [system = _endMatchSystem] { return system->SetNextPosition(false); });
    // Completes a copy of closed, which stands for the same signal as the one awaited at the end.
    // It is set before the screen is shown, so that an early close isn't missed.
    screen.SetCloseCallback([closed] { closed.Complete(); });
    SendEndStep("ShowAsync");
    co_await screen.ShowAsync();
    if (!skipTeams) {
        SendEndStep("HideLoading");
        co_await _endMatchSystem->HideLoading();
    }
    SendEndStep("Wait");
    co_await closed;
}

void MatchEndLogic::Leave(Farewell farewell) {
    if (std::exchange(_isLeaving, true)) return;
    auto& transitions = _services.Resolve<TransitionService>();
    // Exit is started first, and the lobby waits for it as its preload, so a loading window can
    // cover the time it takes.
    transitions.InitializeAsync(
        std::make_shared<LobbyInitializer>(transitions.ExecuteAsync(Exit(shared_from_this(), farewell))));
}

Task<> MatchEndLogic::Exit(Self, Farewell farewell) {
    // Held by the coroutine's frame, so the GUI stays blocked until Exit ends, also when the
    // farewell throws.
    Subscription blocked = _services.Resolve<GuiService>().Logic().BlockWhileKept();
    try {
        co_await _current->Unbind();
        Task<bool> leaving = (*_matchProvider.*farewell)();
        co_await leaving;
    } catch (const std::exception& failure) {
        // The lobby's loading waits for this, and would fail with it.
        ClientHandlerUtility::Error(failure, ClientLogType::Initialize);
    }
}

void MatchEndLogic::StartMatch() {
    if (!std::exchange(_isLeaving, true))
        _services.Resolve<TransitionService>().ExecuteAsync(FindNext(shared_from_this()));
}

Task<> MatchEndLogic::FindNext(Self self) {
    try {
        co_await Exit(self, &IMatchMetaProvider::WaitFinishMatch);
        bool hasEntered = co_await MatchmakingScenario(_services, std::make_shared<bool>());
        // Once the next match is entered it has taken over. Otherwise, or after an exception, the
        // lobby follows.
        if (hasEntered) co_return;
    } catch (const std::exception& failure) {
        ClientHandlerUtility::Error(failure, ClientLogType::Initialize);
    }
    _services.Resolve<TransitionService>().InitializeAsync(std::make_shared<LobbyInitializer>());
}

void MatchEndLogic::ShowSettings() {
    if (_isLeaving) return;
    auto settings = _services.Resolve<GuiService>().Get<SettingsScreenModel>();
    _settings = settings.Get();
    // Weak, so that an open settings window doesn't keep the logic of an ended match alive.
    auto quit = [weak = weak_from_this()] {
        if (auto self = weak.lock()) self->ForceQuit();
    };
    const ConnectType type = _matchProvider->Type();
    const bool isLesson = _services.Resolve<TutorialService>().IsRunningTutorial().Peek();
    // This counts only for types other than Replay and Server, which are tested first below: a
    // Training match on the server gets PlaysOn, not Practice.
    const bool isPractice = isLesson || _matchProvider->MatchmakingType() == MatchmakingType::Training;
    // A tutorial can't go on without its match.
    settings.Model().SetQuitMatchCallback(quit, !isLesson,
                                          type == ConnectType::Replay   ? QuitCost::Nothing
                                          : type == ConnectType::Server ? QuitCost::PlaysOn
                                          : isPractice                  ? QuitCost::Practice
                                                                        : QuitCost::Undone);
    settings.Show();
}

} // namespace Quarvel
