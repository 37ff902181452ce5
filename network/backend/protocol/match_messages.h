// What client and backend say while a match is looked for and played, and what a match server is told.
#pragma once

#include "foundation/contracts/protocol.h"

namespace Quarvel::Protocol {

// None stands first, so that the State{} of an unfilled answer means that nothing is going on.
enum class JsonState { None, MatchmakingStarted, PotentialMatchCreated, MatchReady };
ENUM_WRITTEN_AS_NAMES(JsonState, None, MatchmakingStarted, PotentialMatchCreated, MatchReady);

// An unfilled Reason{} reads as PlacementFailed, the first of the two.
enum class JsonReason { PlacementFailed, PlacementTimedOut };
ENUM_WRITTEN_AS_NAMES(JsonReason, PlacementFailed, PlacementTimedOut);

// Serves both as a member of the answer to a check and as the base of the event, so the two carry
// the same fields.
struct PotentialMatchCreated {
    std::string StartDataJson;
    FIELDS(PotentialMatchCreated, StartDataJson);
};
// Shared in the same way, by the check's answer and by MatchReadyEvent.
struct MatchReady {
    std::string PlayerSessionId;
    std::string StartDataJson;
    std::string IpAddress;
    int Port = 0;
    FIELDS(MatchReady, PlayerSessionId, StartDataJson, IpAddress, Port);
};

struct StartMatchmakingResponse {
    int MaxTime = 0; // seconds, like the other times
    FIELDS(StartMatchmakingResponse, MaxTime);
};
struct StartMatchmakingRequest {
    using Response = StartMatchmakingResponse;
    FIELDS(StartMatchmakingRequest);
};

struct StopMatchmakingResponse {
    // Starts as false, so an unfilled record doesn't claim that the search was stopped.
    bool Success = false;
    FIELDS(StopMatchmakingResponse, Success);
};
struct StopMatchmakingRequest {
    using Response = StopMatchmakingResponse;
    FIELDS(StopMatchmakingRequest);
};

struct CheckMatchmakingResponse {
    JsonState State{};
    int MaxMatchmakingTime = 0;
    // The member bears its type's name. Without the qualification that name would change its
    // meaning within the struct, which C++ forbids; the same goes for the next member.
    std::optional<Protocol::PotentialMatchCreated> PotentialMatchCreated;
    std::optional<Protocol::MatchReady> MatchReady;
    FIELDS(CheckMatchmakingResponse, State, MaxMatchmakingTime, PotentialMatchCreated, MatchReady);
};
struct CheckMatchmakingRequest {
    using Response = CheckMatchmakingResponse;
    FIELDS(CheckMatchmakingRequest);
};

struct MatchmakingStatesResponse {
    FIELDS(MatchmakingStatesResponse);
};
struct MatchmakingStatesRequest {
    using Response = MatchmakingStatesResponse;
    FIELDS(MatchmakingStatesRequest);
};

struct MatchmakingStartedEvent {
    int MaxTime = 0;
    FIELDS(MatchmakingStartedEvent, MaxTime);
};
// Has no fields: the type name alone tells what has happened.
struct MatchmakingCanceledEvent {
    FIELDS(MatchmakingCanceledEvent);
};
struct MatchmakingFailedEvent {
    JsonReason Reason{};
    FIELDS(MatchmakingFailedEvent, Reason);
};
// The catalogue knows this type and not its base, so a message has to hold the event itself to be
// written.
struct PotentialMatchCreatedEvent : PotentialMatchCreated {
    FIELDS_OF(PotentialMatchCreatedEvent, PotentialMatchCreated);
};
struct MatchReadyEvent : MatchReady {
    FIELDS_OF(MatchReadyEvent, MatchReady);
};
// Carries the result as text, so that it can be passed on without this header knowing its form.
struct MatchDoneEvent {
    std::string MatchResultJson;
    FIELDS(MatchDoneEvent, MatchResultJson);
};

// A dedicated server's records, which travel in no frame.
struct Player {
    std::string PlayerId;
    std::string PlayerSessionId;
    FIELDS(Player, PlayerId, PlayerSessionId);
};
struct PlayerStats {
    std::string PlayerId;
    FIELDS(PlayerStats, PlayerId);
};
struct GameSessionDataMessage {
    // Named here because the catalogue has no row for this record, and HeaderMapping would throw
    // for it.
    static constexpr std::string_view MessageName = "game_session_data";
    std::vector<Player> Players;
    FIELDS(GameSessionDataMessage, Players);
};
struct MatchResultMessage {
    // Outside the catalogue as well, so it brings its own name.
    static constexpr std::string_view MessageName = "match_result";
    std::vector<std::string> PlayerIds; // accounts, without bots
    // One text for the whole match, not one for each account above.
    std::string MatchResultJson;
    FIELDS(MatchResultMessage, PlayerIds, MatchResultJson);
};

} // namespace Quarvel::Protocol
