// What the match service and the ways of finding a match know of each other.
#pragma once

#include "network/match/match_meta_provider.h"

namespace Quarvel {

/// The last two are only ever shown; the service doesn't take them.
enum class MatchmakingState { Idle, Starting, Searching, Stopping, Found, Active, Progress, Disable };
ENUM_NAMES(MatchmakingState, Idle, Starting, Searching, Stopping, Found, Active, Progress, Disable);

/// `waitTime` is the seconds for which a match stays Found before it is Active.
class IMatchServiceListener {
public:
    virtual ~IMatchServiceListener() = default;
    virtual void MatchFound(float waitTime, IMatchMetaProvider& provider) = 0;
    virtual void MatchmakingStopped() = 0;
    virtual void MatchFinished(std::shared_ptr<const MatchResult> result) = 0;
    /// How the backend sees it. Active needs the provider.
    virtual void SetMatchmakingState(float waitTime, MatchmakingState state,
                                     IMatchMetaProvider* provider) = 0;
};

class IMatchmakingLogic {
public:
    virtual ~IMatchmakingLogic() = default;
    virtual Engine::Task<bool> Start(MatchmakingType type) = 0;
    virtual Engine::Task<bool> Stop() = 0;
    /// Takes up a search or a match that went on while the client was away. True if there is one.
    virtual Engine::Task<bool> CheckCurrentMatch() = 0;
    virtual bool IsLocalMatchmaking() const = 0;
    /// Why the last failure was one, once.
    virtual std::optional<std::string> TryGetReason() = 0;
};

/// Each choice holds for the next match in this process only.
class ITrainingMatchmaking {
public:
    virtual ~ITrainingMatchmaking() = default;
    virtual void SetLevel(int levelId) = 0;
    virtual void SetTutorial(int tutorialId) = 0;
};

class ISquadListener {
public:
    virtual ~ISquadListener() = default;
    /// Somebody else is in it.
    virtual bool IsSquad() const = 0;
    virtual Engine::Task<bool> SetReady(bool ready) = 0;
};

} // namespace Quarvel
