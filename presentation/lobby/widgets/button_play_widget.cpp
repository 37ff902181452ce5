// The lobby's big key: looks for a match, stops looking, says "ready" in a squad, and leads back into a match
// that is still running.
#include "client/view_components/lists/container_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/small_texts.h"
#include "engine/core/log.h"
#include "foundation/analytics/analytic_event.h"
#include "network/match/match_service.h"
#include "network/social/social_service.h"
#include "presentation/lobby/friends/social_widget_model.h"
#include "presentation/lobby/widgets/search_state.h"

namespace Quarvel {

using namespace Engine;

// Drives two state components: _state shows the search, the connection and the clicks, and
// _squadState shows the squad and its readiness. A press is judged by _currentState, a copy of the
// matchmaking state that only the subscription in OnIniting writes. The widget starts nothing on
// its own; MatchService does the work, and its state comes back through that subscription.
class ButtonPlayWidget final : public BaseWidget {
public:
    void StartMatchmakingSingle() {
        Log::Plain("Play is pressed in the state {0}", EnumText(_currentState));
        if (_currentState == MatchmakingState::Active) return Reconnect();
        // While a search or another step is under way a press does nothing, so no second search is
        // started and no click is counted.
        if (_currentState != MatchmakingState::Idle) return;
        SendClick("Play");
        StartMatchmaking();
        _state->PlayState("ClickPlay");
    }
    void SetReady(bool flag) {
        if (_currentState == MatchmakingState::Active) Reconnect();
        // Readiness is asked for only from Idle; during a search the call has no effect.
        if (_currentState == MatchmakingState::Idle) Tasks.Start(AskReady(flag));
    }
    void StartMatchmaking() { Use<MatchService>().StartMatchmaking(); }
    void StopMatchmaking() { Use<MatchService>().StopMatchmaking(); }
    ACTIONS(ButtonPlayWidget, StartMatchmakingSingle, SetReady, StartMatchmaking, StopMatchmaking);

    void Dispose() override {
        // These subscriptions are kept apart from Disposables, since they are renewed with each
        // change of the squad, and so they need a disposal of their own.
        _squadDisposables.Dispose();
        BaseWidget::Dispose();
    }

private:
    void OnIniting() override {
        auto& match = Use<MatchService>();
        _squadState->SetValue("Idle"); // the window may have closed over an operation
        Disposables += match.State().Subscribe([this](MatchmakingState state) {
            _state->SetValue(SearchStateName(Services(), _currentState = state));
            // The time starts from zero again with each search.
            if (state == MatchmakingState::Searching) _time->SetDuration(0, true);
        });
        Disposables += match.ConnectionIsStable().Subscribe([this](bool) { ShowConnection(); });
        Disposables += Use<SocialService>().Squad().CurrentSquad().Subscribe(
            [this](const SquadUsers& squad) { ShowSquad(squad); });
    }

    void OnEnabled() override {
        _state->SetValue("ClickPlayInit");
        ShowConnection();
    }

    void ShowConnection() {
        const auto& match = Use<MatchService>();
        // Local matchmaking counts as stable, whatever the connection reports.
        bool isStable = match.ConnectionIsStable().Peek() || match.IsLocalMatchmaking();
        _state->SetValue(isStable ? "StableConnection" : "UnstableConnection");
    }

    // Takes a copy, because the list is resized below. With a FullSquadSize of 3, a squad of two
    // becomes two members and a null, and the null is drawn as "Empty".
    void ShowSquad(SquadUsers squad) {
        // Goes before anything else: a subscription to a former member would keep changing a slot
        // that now belongs to someone else, or the state of a player who is alone again.
        _squadDisposables.Dispose();
        if (squad.size() <= 1) return _squadState->SetValue("Single");
        // The key itself follows the first entry of the squad; the slots below follow one member
        // each.
        _squadDisposables += squad[0]->IsReady.Subscribe(
            [this](bool isReady) { _squadState->SetValue(isReady ? "Ready" : "NotReady"); });
        squad.resize(FullSquadSize);
        _slotsContainer->SetData(squad,
                                 [this](const std::shared_ptr<const SquadUser>& member, ItemView& view) {
                                     Ref<StateComponent> slot = &view.GetItemComponent<StateComponent>();
                                     if (!member) return slot->PlayState("Empty");
                                     // The slot is captured as a Ref and checked, since its view
                                     // may be gone when the member's readiness changes.
                                     _squadDisposables += member->IsReady.Subscribe([slot](bool isReady) {
                                         if (slot) slot->PlayState(isReady ? "Ready" : "NotReady");
                                     });
                                 });
    }

    Task<> AskReady(bool flag) {
        if (flag) _state->PlayState("ClickPlay");
        _squadState->SetValue("PerformingOperation");
        Signal<bool> answer = Use<MatchService>().SetReady(flag);
        // Waits for the end only. The result is taken after the state is back at "Idle", so a
        // failure that comes up with it cannot leave the key in "PerformingOperation".
        co_await answer.End();
        _squadState->SetValue("Idle");
        bool isDone = co_await answer;
        // Unlike "Play" and "Reconnect", which are sent on the press, this click is sent only when
        // the request has succeeded.
        if (isDone) SendClick(flag ? "Ready" : "NotReady");
    }

    void Reconnect() {
        SendClick("Reconnect");
        Use<MatchService>().StartReconnect();
    }

    static void SendClick(const char* name) {
        AnalyticHandler::Send(
            AnalyticEvent(AnalyticEventType::Click).AddParam(AnalyticDynamicParamObject::Name, name));
    }

    Ref<TimeComponent> _time;
    Ref<StateComponent> _state, _squadState;
    Ref<ContainerComponent> _slotsContainer;

    MatchmakingState _currentState = MatchmakingState::Idle;
    DisposableList _squadDisposables;
    FIELDS(ButtonPlayWidget, _time, _state, _squadState, _slotsContainer);
};
REGISTER_CONTENT(ButtonPlayWidget);

} // namespace Quarvel
