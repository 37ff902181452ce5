// The meta game's side of one match, whoever has arranged it: the backend, this process, or a recording.
#pragma once

#include "engine/tasks/task.h"
#include "foundation/contracts/result_data.h"
#include "foundation/contracts/start_data.h"
#include "foundation/settings/match_settings.h"

namespace Quarvel {

struct MatchResult;
class IMatchMetaProvider;

enum class ConnectType { Local, Server, Replay };
ENUM_NAMES(ConnectType, Local, Server, Replay);

/// Where the match's server is.
struct MatchAddress {
    std::string Address;
    int Port = 0;
    bool Success = false;
};

/// What the result screen and the lobby get of a finished match.
struct ResultContainer {
    ResultData Result;
    std::shared_ptr<const Quarvel::MatchResult> MatchResult; // what the meta game made of it; may be null
    std::string PlayerId;                                    // the local player's account
    IMatchMetaProvider* Meta = nullptr;
};

/// WaitCreateMatch while the level loads; then GetResultContainer and WaitFinishMatch, or one of the last
/// two.
class IMatchMetaProvider {
public:
    virtual ~IMatchMetaProvider() = default;

    virtual ConnectType Type() const = 0;
    virtual Quarvel::MatchmakingType MatchmakingType() const = 0;
    virtual const Quarvel::StartData& StartData() const = 0;
    /// The local player's id inside the match.
    virtual int PlayerId() const = 0;

    virtual Engine::Task<MatchAddress> WaitCreateMatch() = 0;
    /// Applies the result. Null: there is no result screen.
    virtual std::shared_ptr<ResultContainer> GetResultContainer(const ResultData& data) = 0;
    /// After the result screen. False when the backend's result has not come.
    virtual Engine::Task<bool> WaitFinishMatch() = 0;
    /// The player has left, or the match was not created.
    virtual Engine::Task<bool> WaitForceExitMatch() = 0;
    /// The connection to the match has failed for good.
    virtual Engine::Task<bool> WaitErrorMatch() = 0;
};

} // namespace Quarvel
