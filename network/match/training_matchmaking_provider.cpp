/*
 * Carries one request through a pause, the start record and the host's start, and turns the host's
 * answer into OnStart or OnError. _currentData keeps the record while its match runs, so a request
 * made while the host is still busy rejoins that match instead of building a new one.
 * _waitsForHost marks a start that was asked for here, so a match the host creates for others
 * raises nothing.
 */
#include "network/match/training_matchmaking_provider.h"

#include "meta/logic/client_meta_facade.h"

namespace Quarvel {

using Engine::MainLoop;

namespace {

/// The preset was drawn for the next match in turn. It gives way to one for the level that was asked for, if
/// possible an offline one: practice leaves the rating alone.
void MoveToLevel(StartData& data, int levelId, const Design::StaticData& design) {
    data.LevelId = levelId;
    // The first pass takes Offline presets, the second the rest, and within a pass the first that
    // fits wins. If neither pass finds one, the drawn preset stays.
    for (bool isOffline : {true, false})
        for (const auto& [id, preset] : design.MatchStatic.LevelConfigCollection)
            if ((preset.LevelRunMode == LevelRunMode::Offline) == isOffline &&
                (preset.AllLevels || std::ranges::count(preset.AvailableLevels, levelId) > 0)) {
                data.LevelPresetId = id;
                return;
            }
}

} // namespace

TrainingMatchmakingProvider::TrainingMatchmakingProvider(const MetaSettings& metaSettings,
                                                         const SharedMatchSettings& settings,
                                                         LocalSessionLogic& listener,
                                                         const Meta::ClientMetaFacade& facade)
    : _metaSettings(metaSettings), _settings(settings), _listener(listener), _facade(facade) {
    _disposables += listener.MatchCreated.Subscribe([this] {
        if (std::exchange(_waitsForHost, false)) OnStart(Address());
    });
    _disposables += listener.MatchFailed.Subscribe([this](const std::exception& reason) {
        _currentData.reset();
        if (std::exchange(_waitsForHost, false)) OnError(ErrorHandler::Create(reason.what()));
    });
    _disposables += listener.MatchFinished.Subscribe([this](const ResultData&) { _currentData.reset(); });
}

void TrainingMatchmakingProvider::Dispose() {
    _disposables.Dispose();
    Stop();
}

void TrainingMatchmakingProvider::SendMatch(MatchmakingType type) {
    Stop();
    _sending.Start(Send(type));
}

Engine::Task<> TrainingMatchmakingProvider::Send(MatchmakingType type) {
    int delay = _metaSettings.MatchmakingDelay;
    // The setting is divided by 1000, so 1500 waits 1.5 seconds. Zero or less still waits for the
    // next frame.
    Engine::Signal<> pause = delay > 0 ? MainLoop().AfterRealTime(delay / 1000.0) : MainLoop().NextFrame();
    if (_currentData && _listener.IsBusy()) { // a match in the client's own level ends with that level
        OnReady(StartDataCreator::LocalPlayerMatchId, *_currentData);
        co_await pause;
        OnStart(Address());
        co_return;
    }
    co_await pause;

    auto [initData, isLocalProtocol] = _settings.GetInitData(type, false);
    StartData data = _creator.CreateData(_metaSettings, _facade);
    data.IsLocal = isLocalProtocol;
    // The exchange empties the wish, so it shapes one match only. It is read after the pause, so a
    // request stopped before that leaves it for the next one.
    if (auto levelId = std::exchange(_levelId, {})) MoveToLevel(data, *levelId, _facade.Static());
    if (auto tutorialId = std::exchange(_tutorialId, {})) data.SetTutorial(*tutorialId);
    _currentData = data;
    OnReady(StartDataCreator::LocalPlayerMatchId, data); // first, since the host may answer at once
    // Raised before StartMatch, or a MatchCreated from inside that call would find the flag down
    // and OnStart would be lost.
    _waitsForHost = true;
    _listener.StartMatch(std::move(data), _settings.LocalPort, isLocalProtocol, initData, true);
}

void TrainingMatchmakingProvider::ForceQuit() {
    // A kept match leaves _currentData in place, which is what lets the next Send rejoin it.
    if (_metaSettings.ReconnectTraining) return;
    _waitsForHost = false;
    _currentData.reset();
    _listener.ForceFinishMatch();
}

} // namespace Quarvel
