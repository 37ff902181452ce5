// Arranges matches on the host of this process: after a short delay it builds the start record and starts the
// host.
#pragma once

#include "foundation/logging/error_handler.h"
#include "network/match/local_session_logic.h"
#include "network/match/matchmaking_logic.h"
#include "network/match/start_data_creator.h"

namespace Quarvel {

class TrainingMatchmakingProvider final : public ITrainingMatchmaking {
public:
    TrainingMatchmakingProvider(const MetaSettings& metaSettings, const SharedMatchSettings& settings,
                                LocalSessionLogic& listener, const Meta::ClientMetaFacade& facade);

    // Of each match the first, and then one of the other two.
    Engine::Event<int, const StartData&> OnReady; // with the local player's id inside the match
    Engine::Event<const MatchAddress&> OnStart;
    Engine::Event<const IError&> OnError;

    void SetLevel(int levelId) override { _levelId = levelId; }
    void SetTutorial(int tutorialId) override { _tutorialId = tutorialId; }

    /// A new match, or the one that the player has left, if the settings keep it.
    void SendMatch(MatchmakingType type);
    /// Within the delay.
    void Stop() { _sending.Clear(); }
    /// The player has left the match.
    void ForceQuit();
    void Dispose();

private:
    Engine::Task<> Send(MatchmakingType type);
    MatchAddress Address() const { return {_settings.LocalAddress, _listener.Port, true}; }

    const MetaSettings& _metaSettings;
    const SharedMatchSettings& _settings;
    LocalSessionLogic& _listener;
    const Meta::ClientMetaFacade& _facade;
    StartDataCreator _creator;
    std::optional<int> _levelId, _tutorialId;
    std::optional<StartData> _currentData; // while its match runs
    bool _waitsForHost = false;            // which also serves others
    Engine::DisposableList _disposables;
    Engine::TaskScope _sending;
};

} // namespace Quarvel
