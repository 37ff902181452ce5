// Matches on the host of this process: training, the tutorial and offline matches are asked for here.
#pragma once

#include <optional>

#include "engine/time/frame_loop.h"
#include "foundation/settings/match_settings.h"
#include "network/match/server_session.h"

namespace Quarvel {

class LocalSessionLogic final : public IServerSessionLogic {
public:
    explicit LocalSessionLogic(const ServerMatchSettings& settings) : _settings(settings) {}

    Engine::Event<> MatchCreated; // players may connect
    Engine::Event<const ResultData&> MatchFinished;
    Engine::Event<const std::exception&> MatchFailed; // it couldn't be made

    /// Whatever is left of the match before is cleared first. The settings decide about cheats, not
    /// `initData`.
    void StartMatch(StartData data, int localPort, bool isLocalProtocol, CoreLogicInitData initData,
                    bool waitDelay);
    /// There will be no result.
    void ForceFinishMatch();
    /// From the start of a match until the host has cleared it.
    bool IsBusy() const { return _initialMaximumDeltaTime.has_value(); }

    void SetListener(IServerSessionListener& listener) override { _listener = &listener; }
    void InitComplete() override { MatchCreated(); }
    void FinishMatch(const ResultData& result) override { MatchFinished(result); }
    void FailMatch(const std::exception& reason) override { MatchFailed(reason); }
    Engine::Task<> Clear() override;

private:
    Engine::Task<> Start(StartData data, int localPort, bool isLocalProtocol, CoreLogicInitData initData,
                         bool waitDelay);

    const ServerMatchSettings& _settings;
    IServerSessionListener* _listener = nullptr;
    std::optional<double> _initialMaximumDeltaTime; // of the engine, while a match has changed it
    Engine::Task<> _start;
};

} // namespace Quarvel
