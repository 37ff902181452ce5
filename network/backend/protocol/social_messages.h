// What client and backend say about squads and other players.
#pragma once

#include "foundation/contracts/protocol.h"

namespace Quarvel::Protocol {

// Success comes first, so it is also what `{}` gives: an InviteResult that nobody has filled in
// reads as Success. Moving another value to the front would change that default.
enum class JsonInviteResult { Success, SquadIsFull, AlreadySent, InviterShouldUpdate, InviteeShouldUpdate };
// These names are what goes into the message, so a value added to the enum must be added here too,
// and renaming one changes what the other side has to understand.
ENUM_WRITTEN_AS_NAMES(JsonInviteResult, Success, SquadIsFull, AlreadySent, InviterShouldUpdate,
                      InviteeShouldUpdate);

// Here too the first value, Success, is the default of RespondResult.
enum class JsonRespondResult { Success, SquadIsFull, InviteExpired };
ENUM_WRITTEN_AS_NAMES(JsonRespondResult, Success, SquadIsFull, InviteExpired);

/// How many of a squad's invites are open.
enum class SquadInvites { Unknown, Zero, One, TwoOrMore };
ENUM_WRITTEN_AS_NAMES(SquadInvites, Unknown, Zero, One, TwoOrMore);

struct SquadMember {
    std::string PlayerId;
    bool Ready = false;
    FIELDS(SquadMember, PlayerId, Ready);
};
struct Squad {
    std::string SquadId;
    int Version = 0;
    std::vector<SquadMember> Members; // the player among them
    // Starts as Unknown, which is not the same as Zero: the one says nothing about open invites,
    // the other that there are none.
    SquadInvites Invites{};
    FIELDS(Squad, SquadId, Version, Members, Invites);
};
// The shared payload of the squad responses and of SquadChangedEvent. MembershipVersion stands
// beside the squad and not inside it, so it still gets through when there is no squad to send. It
// is a different number from Squad::Version.
struct SquadWithMembershipVersion {
    // The type is qualified because the member takes the same name; a bare Squad would change its
    // meaning within the struct.
    std::optional<Protocol::Squad> Squad;
    int MembershipVersion = 0;
    FIELDS(SquadWithMembershipVersion, Squad, MembershipVersion);
};

struct InviteToSquadResponse {
    JsonInviteResult InviteResult{};
    Protocol::SquadWithMembershipVersion SquadWithMembershipVersion;
    FIELDS(InviteToSquadResponse, InviteResult, SquadWithMembershipVersion);
};
// Response is the type that TcpNetworkProvider::SendAsync gives back for this request. An answer
// of another type is turned into an error before the caller sees it.
struct InviteToSquadRequest {
    using Response = InviteToSquadResponse;
    std::string PlayerId;
    FIELDS(InviteToSquadRequest, PlayerId);
};

struct RespondToSquadInviteResponse {
    JsonRespondResult RespondResult{};
    Protocol::SquadWithMembershipVersion SquadWithMembershipVersion;
    FIELDS(RespondToSquadInviteResponse, RespondResult, SquadWithMembershipVersion);
};
struct RespondToSquadInviteRequest {
    using Response = RespondToSquadInviteResponse;
    std::string PlayerId; // the inviter
    // False by default, so a request that is only half filled in declines.
    bool Accept = false;
    FIELDS(RespondToSquadInviteRequest, PlayerId, Accept);
};

struct CancelSquadInvitesResponse {
    Protocol::SquadWithMembershipVersion SquadWithMembershipVersion;
    FIELDS(CancelSquadInvitesResponse, SquadWithMembershipVersion);
};
// It has no fields, so it cannot single out one invite.
struct CancelSquadInvitesRequest {
    using Response = CancelSquadInvitesResponse;
    FIELDS(CancelSquadInvitesRequest);
};

struct KickFromSquadResponse {
    Protocol::SquadWithMembershipVersion SquadWithMembershipVersion;
    FIELDS(KickFromSquadResponse, SquadWithMembershipVersion);
};
struct KickFromSquadRequest {
    using Response = KickFromSquadResponse;
    // Optional, so the request can be sent without naming a squad. No value and an empty string
    // are two different things here.
    std::optional<std::string> SquadId;
    std::string PlayerId;
    FIELDS(KickFromSquadRequest, SquadId, PlayerId);
};

struct LeaveSquadResponse {
    Protocol::SquadWithMembershipVersion SquadWithMembershipVersion;
    FIELDS(LeaveSquadResponse, SquadWithMembershipVersion);
};
struct LeaveSquadRequest {
    using Response = LeaveSquadResponse;
    std::optional<std::string> SquadId;
    FIELDS(LeaveSquadRequest, SquadId);
};

struct UpdateReadyStatusResponse {
    Protocol::SquadWithMembershipVersion SquadWithMembershipVersion;
    FIELDS(UpdateReadyStatusResponse, SquadWithMembershipVersion);
};
struct UpdateReadyStatusRequest {
    using Response = UpdateReadyStatusResponse;
    std::optional<std::string> SquadId;
    // The wanted state itself and not a toggle, so sending the same request twice asks for the
    // same thing.
    bool Ready = false;
    FIELDS(UpdateReadyStatusRequest, SquadId, Ready);
};

struct InvitedToSquadEvent {
    std::string InviterId;
    // The whole squad comes along, so its members are known without another request.
    Protocol::Squad Squad;
    int Ttl = 0; // when it runs out, in Unix seconds, or 0
    FIELDS(InvitedToSquadEvent, InviterId, Squad, Ttl);
};
struct SquadInviteCanceledEvent {
    std::string InviterId;
    FIELDS(SquadInviteCanceledEvent, InviterId);
};
// Unlike SquadChangedEvent, this brings a membership version without a squad, and SquadId tells
// which squad it is about.
struct KickedFromSquadEvent {
    std::string SquadId;
    std::string KickerPlayerId;
    int MembershipVersion = 0;
    FIELDS(KickedFromSquadEvent, SquadId, KickerPlayerId, MembershipVersion);
};
struct SquadChangedEvent {
    Protocol::SquadWithMembershipVersion SquadWithMembershipVersion;
    FIELDS(SquadChangedEvent, SquadWithMembershipVersion);
};

struct GetAccountsInfoResponse {
    // Plain strings as far as this message goes: reading it doesn't parse what they hold.
    std::vector<std::string> AccountInfoJsons;
    FIELDS(GetAccountsInfoResponse, AccountInfoJsons);
};
// Takes many ids at once, which matters because the provider lets only one request run at a time.
struct GetAccountsInfoRequest {
    using Response = GetAccountsInfoResponse;
    std::vector<std::string> PlayerIds;
    bool WithHeroes = false;
    FIELDS(GetAccountsInfoRequest, PlayerIds, WithHeroes);
};

// Only ids come back. They can be passed on as the PlayerIds of GetAccountsInfoRequest.
struct SearchPlayersResponse {
    std::vector<std::string> PlayerIds;
    FIELDS(SearchPlayersResponse, PlayerIds);
};
struct SearchPlayersRequest {
    using Response = SearchPlayersResponse;
    std::string Query;
    FIELDS(SearchPlayersRequest, Query);
};

// Has the same content as GetAccountsInfoResponse, but arrives without a request.
struct AccountsInfoUpdatedEvent {
    std::vector<std::string> AccountInfoJsons;
    FIELDS(AccountsInfoUpdatedEvent, AccountInfoJsons);
};
// Left at its defaults, it describes a player who is offline, in no match and with a squad size of
// 0.
struct RichStatus {
    std::string PlayerId;
    bool Online = false;
    int LastOnlineTimestamp = 0;
    bool InMatch = false;
    int SquadSize = 0;
    FIELDS(RichStatus, PlayerId, Online, LastOnlineTimestamp, InMatch, SquadSize);
};
struct RichStatusesUpdatedEvent {
    std::vector<RichStatus> RichStatuses;
    FIELDS(RichStatusesUpdatedEvent, RichStatuses);
};

} // namespace Quarvel::Protocol
