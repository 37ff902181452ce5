// Matches on a dedicated server: a fleet assigns them to this process, and a queue takes their results.
#pragma once

#include <functional>

#include "foundation/frame/framerate_analyzer.h"
#include "foundation/settings/match_settings.h"
#include "network/backend/protocol/match_messages.h"
#include "network/match/server_session.h"

namespace Quarvel {

/// What a dedicated server needs of the fleet that runs it. Calls back on the main thread.
class IGameLiftProvider {
public:
    using SessionCallback = std::function<void(const std::string& id, const std::string& data)>;

    virtual ~IGameLiftProvider() = default;
    /// Reports that this process can host on the port. The callback gets each session that it is to host.
    virtual void InitSDK(int port, const std::string& logFilePath, SessionCallback callback) = 0;
    /// Players can be sent here.
    virtual void ActivateGameSession() = 0;
    virtual void TerminateSession() = 0;
    virtual void Destroy() = 0;
};

class ISqsProvider {
public:
    virtual ~ISqsProvider() = default;
    /// Throws once every attempt has failed.
    virtual Engine::Task<> Send(std::string url, std::string data) = 0;
};

class GameLiftSessionLogic final : public IServerSessionLogic {
public:
    /// What the process was told to listen on, and where it writes its log.
    struct Process {
        int Port = 8080;
        std::string LogFilePath;
    };

    GameLiftSessionLogic(const ServerMatchSettings& settings, CoreLogicInitData data, ISqsProvider& sender,
                         IGameLiftProvider& gameLiftProvider, IFramerateAnalyzer& framerateAnalyzer,
                         Process process);
    ~GameLiftSessionLogic() override;

    Engine::Event<const std::string&> OnSession; // id of the game session

    void SetListener(IServerSessionListener& listener) override;
    void InitComplete() override;
    void FinishMatch(const ResultData& result) override;
    void FailMatch(const std::exception& reason) override;
    Engine::Task<> Clear() override;

private:
    void OnStartGameSession(const std::string& id, const std::string& data);
    Engine::Task<> SendResult(Protocol::MatchResultMessage message);
    void ReportMatch(double duration);

    ISqsProvider& _sender;
    IGameLiftProvider& _gameLiftProvider;
    IFramerateAnalyzer& _framerateAnalyzer;
    Process _process;
    IServerSessionListener* _listener = nullptr;
    Protocol::MatchData _matchData;
    StartData _startData;
    std::optional<double> _matchStart; // real time at which players could come
    Engine::Task<> _sendingResults;
};

} // namespace Quarvel
