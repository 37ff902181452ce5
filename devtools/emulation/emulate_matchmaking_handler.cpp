#include "devtools/emulation/emulate_matchmaking_handler.h"

#include "foundation/logging/module_logs.h"
#include "meta/engine/change_data.h"
#include "network/backend/protocol/match_messages.h"

namespace Quarvel {

using namespace Protocol;

EmulateMatchmakingHandler::EmulateMatchmakingHandler(EmulateConnectionSystem& connection,
                                                     ILocalStorageProvider& storage,
                                                     const SettingsContainer& settings,
                                                     LocalSessionLogic& host)
    : _connection(connection), _storage(storage), _settings(settings), _host(host) {
    connection.Register<StartMatchmakingRequest>([this](auto&) {
        Abandon();
        _flow = Flow();
        return StartMatchmakingResponse();
    });
    connection.Register<StopMatchmakingRequest>([this](auto&) {
        Abandon();
        return StopMatchmakingResponse{true};
    });
    // The client asks when it has left a match, whose level has gone with it.
    connection.Register<CheckMatchmakingRequest>([this](auto&) {
        Abandon();
        return CheckMatchmakingResponse();
    });
    _results = host.MatchFinished.Subscribe([this](const ResultData& result) {
        if (result.MatchId == _matchId) _finishes.Start(Finish(result));
    });
}

void EmulateMatchmakingHandler::Dispose() {
    _results.reset();
    _flow.Drop();
    _finishes.Clear();
}

void EmulateMatchmakingHandler::Abandon() {
    _flow.Drop();
    if (std::exchange(_matchId, {})) _host.ForceFinishMatch();
}

Engine::Task<> EmulateMatchmakingHandler::Flow() {
    Engine::Task<> arranging = Arrange();
    try {
        co_await arranging;
        if (_settings.Emulate->SendReady) co_return;
    } catch (const std::exception& failure) {
        ClientHandlerUtility::Error(failure, ClientLogType::LocalMetaServer);
    }
    if (std::exchange(_matchId, {})) _host.ForceFinishMatch();
    _connection.SendEvent(MatchmakingFailedEvent{JsonReason::PlacementFailed});
}

Engine::Task<> EmulateMatchmakingHandler::Arrange() {
    const EmulateSettings& emulate = *_settings.Emulate;
    const SharedMatchSettings& shared = *_settings.MatchShared;
    co_await AfterMilliseconds(emulate.PotentialMatchCreatedDelay);
    if (!_client) throw std::logic_error("a match is looked for before there is a meta game");
    StartData data = _creator.CreateData(*_settings.Meta, *_client);
    std::string json = Meta::Compact(data);
    _connection.SendEvent(PotentialMatchCreatedEvent{{json}});
    co_await Engine::MainLoop().EndOfFrame();

    Engine::Signal<std::optional<std::string>> hosted; // or why not
    Engine::Subscription created = _host.MatchCreated.Subscribe([hosted] { hosted.Complete(); });
    Engine::Subscription failed = _host.MatchFailed.Subscribe(
        [hosted](const std::exception& reason) { hosted.Complete(reason.what()); });
    _matchId = data.MatchId;
    _host.StartMatch(std::move(data), shared.LocalPort, false,
                     shared.GetInitData(MatchmakingType::Server, false).Simulation, true);
    _storage.SaveData(true, "error");
    co_await AfterMilliseconds(emulate.MatchReadyDelay);
    if (!emulate.SendReady) co_return;
    std::optional<std::string> failure = co_await hosted;
    if (failure) throw std::runtime_error(*failure);
    _connection.SendEvent(MatchReadyEvent{{"playerSessionId", json, shared.LocalAddress, _host.Port}});
}

// Stored before any player has the result, so that no restart can lose it.
Engine::Task<> EmulateMatchmakingHandler::Finish(ResultData result) {
    _matchId.reset();
    _storage.SaveData(result, _settings.Meta->LastResultPrefix());
    co_await AfterMilliseconds(_settings.Emulate->MatchFinishedDelay);
    _connection.SendEvent(MatchDoneEvent{Meta::Compact(result)});
}

} // namespace Quarvel
