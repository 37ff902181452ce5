/*
 * Runs one search at a time, from the request to the result of the match. Flow wraps Arrange,
 * which announces a match, has the host start it and reports it ready; if that fails, Flow clears
 * up and sends a failure event. _state is what a client gets when it asks, and is set before the
 * matching event goes out. _matchId ties the host's result to this search, and Finish stores that
 * result and sends it on. Init has to come before a search can succeed.
 */
#include "devtools/emulation/emulate_matchmaking_handler.h"

#include "foundation/logging/module_logs.h"
#include "meta/engine/change_data.h"

namespace Quarvel {

using namespace Protocol;

EmulateMatchmakingHandler::EmulateMatchmakingHandler(EmulateConnectionSystem& connection,
                                                     const EmulateAccountHandler& account,
                                                     ILocalStorageProvider& storage,
                                                     const SettingsContainer& settings,
                                                     LocalSessionLogic& host)
    : _connection(connection), _storage(storage), _settings(settings), _host(host) {
    connection.Register<StartMatchmakingRequest>([this](auto&) {
        // Has to come before the new state is set, because it resets _state. It also ends a match
        // that an earlier search left running.
        Abandon();
        _signIns = 0;
        _state.State = JsonState::MatchmakingStarted;
        _flow = Flow();
        return StartMatchmakingResponse();
    });
    connection.Register<StopMatchmakingRequest>([this](auto&) {
        // Once a match has been announced the stop is refused, and the search goes on untouched.
        const bool isFound = _state.PotentialMatchCreated || _state.MatchReady; // and he has been told
        if (!isFound) Abandon();
        return StopMatchmakingResponse{!isFound};
    });
    // The client asks when it has signed in, and when it has left a match, whose level goes with it.
    connection.Register<CheckMatchmakingRequest>([this](auto&) {
        bool isGone = _state.State == JsonState::MatchReady && !_host.IsBusy(); // he left without a line
        // A sign-in pays for one question. After signing in the count is 1, so the first check
        // lowers it to 0 and returns the state, which lets a restarted client find its match
        // again. A second check without a new sign-in finds 0, counts as having left, and gets an
        // empty state.
        const bool hasLeft = _signIns == 0;
        if (!hasLeft) _signIns--;
        if (hasLeft || isGone) Abandon();
        return _state;
    });
    _account = account.OnSignedIn.Subscribe([this](auto&) { _signIns++; });
    _results = host.MatchFinished.Subscribe([this](const ResultData& result) {
        // The host also finishes matches that weren't searched for here. An empty _matchId equals
        // no id, so those results are passed over.
        if (result.MatchId == _matchId) _finishes.Start(Finish(result));
    });
}

void EmulateMatchmakingHandler::Dispose() {
    _account.reset();
    _results.reset();
    _flow.Drop();
    _finishes.Clear();
}

void EmulateMatchmakingHandler::Abandon() {
    // The flow is dropped first, so that it can't go on to announce a match that has been ended.
    // Flow itself calls EndMatch instead, as it would otherwise drop itself.
    _flow.Drop();
    EndMatch();
}

void EmulateMatchmakingHandler::EndMatch() {
    _state = {};
    // The id is taken away before the host is called, so a result reported during that call no
    // longer matches and isn't delivered.
    if (std::exchange(_matchId, {})) _host.ForceFinishMatch();
}

Engine::Task<> EmulateMatchmakingHandler::Flow() {
    Engine::Task<> arranging = Arrange();
    try {
        co_await arranging;
        // With SendReady off, Arrange returns early without an error, and the search ends below as
        // a failed placement.
        if (_settings.Emulate->SendReady) co_return;
    } catch (const std::exception& failure) {
        ClientHandlerUtility::Error(failure, ClientLogType::LocalMetaServer);
    }
    EndMatch();
    _connection.SendEvent(MatchmakingFailedEvent{JsonReason::PlacementFailed});
}

Engine::Task<> EmulateMatchmakingHandler::Arrange() {
    const EmulateSettings& emulate = *_settings.Emulate;
    const SharedMatchSettings& shared = *_settings.MatchShared;
    co_await AfterMilliseconds(emulate.PotentialMatchCreatedDelay);
    if (!_client) throw std::logic_error("a match is looked for before there is a meta game");
    StartData data = _creator.CreateData(*_settings.Meta, *_client);
    std::string json = Meta::Compact(data);
    _state = {.State = JsonState::PotentialMatchCreated,
              .PotentialMatchCreated = PotentialMatchCreated{json}};
    _connection.SendEvent(PotentialMatchCreatedEvent{*_state.PotentialMatchCreated});
    co_await Engine::MainLoop().EndOfFrame();

    Engine::Signal<std::optional<std::string>> hosted; // or why not
    // Subscribed before StartMatch, so that an outcome reported during that call isn't missed.
    Engine::Subscription created = _host.MatchCreated.Subscribe([hosted] { hosted.Complete(); });
    Engine::Subscription failed = _host.MatchFailed.Subscribe(
        [hosted](const std::exception& reason) { hosted.Complete(reason.what()); });
    // Read before data is moved into the host. From here on a failure also makes EndMatch stop the
    // host's match.
    _matchId = data.MatchId;
    _host.StartMatch(std::move(data), shared.LocalPort, false,
                     shared.GetInitData(MatchmakingType::Server, false).Simulation, true);
    _storage.SaveData(true, "error");
    // This delay runs while the host starts up, so the two don't add up: with a delay of 1000 and
    // a host that needs 300 milliseconds, the client hears after 1000.
    co_await AfterMilliseconds(emulate.MatchReadyDelay);
    if (!emulate.SendReady) co_return;
    std::optional<std::string> failure = co_await hosted;
    if (failure) throw std::runtime_error(*failure);
    _state = {.State = JsonState::MatchReady,
              .MatchReady = MatchReady{"playerSessionId", json, shared.LocalAddress, _host.Port}};
    _connection.SendEvent(MatchReadyEvent{*_state.MatchReady});
}

// Stored before any player has the result, so that no restart can lose it.
Engine::Task<> EmulateMatchmakingHandler::Finish(ResultData result) {
    // The search is over before the delay begins. A new one started meanwhile finds no match to
    // force to an end, and since this task lives in _finishes and not in _flow, the old result
    // still arrives.
    _matchId.reset();
    _state = {};
    _storage.SaveData(result, _settings.Meta->LastResultPrefix());
    co_await AfterMilliseconds(_settings.Emulate->MatchFinishedDelay);
    _connection.SendEvent(MatchDoneEvent{Meta::Compact(result)});
}

} // namespace Quarvel
