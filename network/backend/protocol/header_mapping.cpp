/*
 * Turns messages into JSON with a type name and back, by way of one constant table. A row ties a
 * name to the records that client and backend send under it. Writing goes from the type inside the
 * std::any to its row and hands the record's address and description to the JSON writer. Reading
 * goes from name and sender to the row, creates the record inside the message and fills it there.
 * A new message therefore needs a row here before it can travel.
 */
#include "network/backend/protocol/header_mapping.h"

#include <fmt/format.h>

#include "engine/core/type_name.h"
#include "engine/json/json.h"
#include "network/backend/protocol/account_messages.h"
#include "network/backend/protocol/match_messages.h"
#include "network/backend/protocol/social_messages.h"

namespace Quarvel::Protocol {

namespace {

// What remains known of a record once its type is erased. When all is null, the row has no record
// for that sender.
struct RecordKind {
    const std::type_info* Class = nullptr;
    const Engine::Type* Type = nullptr;
    // Replaces what the message holds with a default record and gives its address.
    void* (*Make)(Message& message) = nullptr;
    // Gives null when the message holds another type, as std::any_cast does for a pointer.
    const void* (*In)(const Message& message) = nullptr;
};

// The lambdas capture nothing, so they turn into the plain function pointers of RecordKind.
template<class T>
constexpr RecordKind KindOf{&typeid(T), &Engine::TypeOf<T>,
                            [](Message& message) -> void* { return &message.emplace<T>(); },
                            [](const Message& message) -> const void* { return std::any_cast<T>(&message); }};

struct Row {
    std::string_view Name;
    RecordKind FromClient, FromBackend;
};

// The answer's type comes from the request's own alias, so the two can't be paired wrongly here.
template<class T>
constexpr Row Request(std::string_view name) {
    return {name, KindOf<T>, KindOf<typename T::Response>};
}
// The empty braces leave the client's side without a class, so an event can't be read as something
// that a client sent.
template<class T>
constexpr Row Event(std::string_view name) {
    return {name, {}, KindOf<T>};
}

// Searched from the top, so a type that stood in two rows would be written under the upper one's
// name.
constexpr Row Rows[]{
    Request<AuthenticateAccountRequest>("authenticate_account"),
    Request<CancelSquadInvitesRequest>("cancel_squad_invites"),
    Request<CheckMatchmakingRequest>("check_matchmaking"),
    Request<ClientRequest>("client"),
    Request<DeleteAccountRequest>("delete_account"),
    Request<ExecuteCommandsRequest>("execute_commands"),
    Request<GetAccountRequest>("get_account"),
    Request<GetAccountsInfoRequest>("get_accounts_info"),
    Request<IdentifyAccountRequest>("identify_account"),
    Request<InviteToSquadRequest>("invite_to_squad"),
    Request<KickFromSquadRequest>("kick_from_squad"),
    Request<LeaveSquadRequest>("leave_squad"),
    Request<LoginBySocialIdRequest>("login_by_social_id"),
    Request<MatchmakingStatesRequest>("matchmaking_states"),
    Request<PersistCommandsRequest>("persist_commands"),
    Request<PingRequest>("ping"),
    Request<RegisterAccountRequest>("register_account"),
    Request<RespondToSquadInviteRequest>("respond_to_squad_invite"),
    Request<SearchPlayersRequest>("search_players"),
    Request<StartMatchmakingRequest>("start_matchmaking"),
    Request<StopMatchmakingRequest>("stop_matchmaking"),
    Request<TryBindSocialIdRequest>("try_bind_social_id"),
    Request<UpdateReadyStatusRequest>("update_ready_status"),

    Event<AccountsInfoUpdatedEvent>("accounts_info_updated"),
    Event<InvitedToSquadEvent>("invited_to_squad"),
    Event<KickedFromSquadEvent>("kicked_from_squad"),
    Event<MatchDoneEvent>("match_done"),
    Event<MatchReadyEvent>("match_ready"),
    Event<MatchmakingCanceledEvent>("matchmaking_canceled"),
    Event<MatchmakingFailedEvent>("matchmaking_failed"),
    Event<MatchmakingStartedEvent>("matchmaking_started"),
    Event<PotentialMatchCreatedEvent>("potential_match_created"),
    Event<RemoteCommandsAddedEvent>("remote_commands_added"),
    Event<RichStatusesUpdatedEvent>("rich_statuses_updated"),
    Event<SquadChangedEvent>("squad_changed"),
    Event<SquadInviteCanceledEvent>("squad_invite_canceled"),
};

// The class is tested for null first, because events have none on the client's side. An empty
// message has the type void, which no row holds, so it ends in the throw.
std::pair<std::string_view, const RecordKind*> Find(const Message& message) {
    for (const Row& row : Rows)
        for (const RecordKind* kind : {&row.FromClient, &row.FromBackend})
            if (kind->Class && *kind->Class == message.type()) return {row.Name, kind};
    throw std::out_of_range(
        fmt::format("{0} is no message of the backend", Engine::TypeName(message.type())));
}

} // namespace

// The view points to a literal in the table and stays valid for the whole run.
std::string_view HeaderMapping::NameOf(const Message& message) {
    return Find(message).first;
}

std::string HeaderMapping::Write(const Message& message) {
    const RecordKind& kind = *Find(message).second;
    // Find has matched this very type, so In doesn't give null here.
    return Engine::Json::Write(*kind.Type, kind.In(message));
}

Message HeaderMapping::Read(std::string_view name, Sender sender, std::string_view json) {
    for (const Row& row : Rows) {
        const RecordKind& kind = sender == Sender::Client ? row.FromClient : row.FromBackend;
        // "ping" gives a PingRequest for the client and a PingResponse for the backend.
        // "match_done" from the client finds its row but no class, so the search runs out and
        // throws.
        if (row.Name != name || !kind.Class) continue;
        Message message;
        // Make's address lies inside the message, so the JSON reader fills the very record that is
        // returned.
        Engine::Json::Read(json, *kind.Type, kind.Make(message));
        return message;
    }
    throw std::out_of_range(fmt::format("there is no message type \"{0}\"", name));
}

std::string ShortName(const std::type_info& type) {
    std::string name = Engine::TypeName(type);
    // "A.PingRequest" has its last dot at 1, so the text from 2 on remains. Without a dot, rfind
    // gives npos, which wraps to 0 when 1 is added, and the whole name is kept.
    return name.substr(name.rfind('.') + 1);
}

} // namespace Quarvel::Protocol
