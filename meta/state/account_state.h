// Who the player is, whom he knows, and what the meta engine keeps for itself.
#pragma once

#include "foundation/contracts/result_data.h"
#include "meta/engine/state_list.h"
#include "meta/engine/state_map.h"
#include "meta/engine/state_value.h"

namespace Quarvel::Meta {

struct PlayerState : StateRecord {
    StateValue<std::optional<std::string>> Name;
    StateValue<std::int64_t> StartTime; // of the day of the first session
    StateValue<std::int64_t> StartSessionTime;
    STATE_FIELDS(PlayerState, Name, StartTime, StartSessionTime);
};

/// Player ids, in the order of arrival.
struct FriendsState : StateRecord {
    StateList<std::string> FriendCollection;
    StateList<std::string> SentInviteCollection;
    StateList<std::string> ReceivedInviteCollection;
    STATE_FIELDS(FriendsState, FriendCollection, SentInviteCollection, ReceivedInviteCollection);
};

struct SocialNetworkState : StateRecord {
    StateValue<bool> JoinRewardClaimed;
    STATE_FIELDS(SocialNetworkState, JoinRewardClaimed);
};

struct SocialNetworksState : StateRecord {
    StateMap<SocialNetworkState> SocialNetworkCollection;
    STATE_FIELDS(SocialNetworksState, SocialNetworkCollection);
};

struct CheatState : StateRecord {
    StateValue<int> TestValue;
    STATE_FIELDS(CheatState, TestValue);
};

/// The tutorial's progress is in counters.
struct TutorialState : StateRecord {
    int Test = 0;
    STATE_FIELDS(TutorialState, Test);
};

/// Its members stand at the top of the document: see StateData.
struct TechnicalState {
    TechnicalState() { RandomSeeds.BeginReading(false); }

    std::string Id;
    std::string PublicId;
    StateMap<int> RandomSeeds;
    StateValue<int> CountSession;
    StateValue<int> CurrentLog;
    StateValue<int> CurrentNetworkId; // the player's, in the last match whose log was read
    StateValue<std::optional<std::string>> LastMigrationVersionApplied;
    StateValue<int> ServerCommandId; // of the last remote command
    StateValue<std::optional<std::string>> SearchName;
};

/// Empty: what there is to it stands in the server's part.
struct TechnicalServerState : StateRecord {
    STATE_FIELDS(TechnicalServerState);
};

struct ServerTechnicalState : StateRecord {
    StateValue<std::shared_ptr<ResultData>> LastMatchResult; // waits to be applied
    STATE_FIELDS(ServerTechnicalState, LastMatchResult);
};

/// What reaches the document from outside the player's commands.
struct ServerState : StateRecord {
    ServerTechnicalState TechnicalServerState;
    std::int64_t LastCommandId = 0;
    STATE_FIELDS(ServerState, TechnicalServerState, LastCommandId);
};

// Compiled once, in state_maps.cpp.
extern template class StateMap<SocialNetworkState>;

} // namespace Quarvel::Meta
