// What client and backend say about an account and its commands. A request names the record that answers it;
// the names under which they travel stand in header_mapping.cpp. Members that end in Json hold a document as
// text.
#pragma once

#include "foundation/contracts/protocol.h"

namespace Quarvel::Protocol {

// SendBatches releases the batch on the first and lets the backend's state replace the client's on
// the second. A further value would make it put the batch back and throw.
enum class JsonStatus { Success, ChangesValidationFailed };
ENUM_WRITTEN_AS_NAMES(JsonStatus, Success, ChangesValidationFailed);

// AuthStorage::CurrentPlatform gives GameCenter on iOS and GooglePlayServices on any other
// platform.
enum class JsonSocialPlatform { GameCenter, GooglePlayServices };
ENUM_WRITTEN_AS_NAMES(JsonSocialPlatform, GameCenter, GooglePlayServices);

enum class JsonBindingStatus { BindingSuccessful, AlreadyBound, InvalidSocialId };
ENUM_WRITTEN_AS_NAMES(JsonBindingStatus, BindingSuccessful, AlreadyBound, InvalidSocialId);

// What registering and a social login have in common, so that AuthStorage::SetRegisterData accepts
// the answer to either.
struct SignedInAccount {
    std::string PlayerId;
    std::string AuthenticationSecret;
    std::string AccountStateJson;
    // The backend's clock at the time of the answer; AuthStorage takes its offset from it.
    int UnixNow = 0;
    FIELDS(SignedInAccount, PlayerId, AuthenticationSecret, AccountStateJson, UnixNow);
};

// Adds no field but must be a type of its own: the catalogue finds a message's name by its C++
// type, and a type shared with the social login would travel under whichever name is listed first.
struct RegisterAccountResponse : SignedInAccount {
    FIELDS_OF(RegisterAccountResponse, SignedInAccount);
};
struct RegisterAccountRequest {
    using Response = RegisterAccountResponse;
    FIELDS(RegisterAccountRequest);
};

struct LoginBySocialIdResponse : SignedInAccount {
    FIELDS_OF(LoginBySocialIdResponse, SignedInAccount);
};
struct LoginBySocialIdRequest {
    using Response = LoginBySocialIdResponse;
    JsonSocialPlatform SocialPlatform{};
    std::string SocialId; // the token of the platform's sign-in
    FIELDS(LoginBySocialIdRequest, SocialPlatform, SocialId);
};

struct AuthenticateAccountResponse {
    // SetAuthData applies the other fields without reading this one, so the check belongs before
    // that call.
    bool Success = false;
    int UnixNow = 0;
    // Queued commands with a greater id count as ones that the backend lacks.
    int LastCommandId = 0;
    std::optional<std::string> LastMatchResultJson;
    // Optional because an absent list and an empty one mean different things to SetAuthData.
    std::optional<std::vector<RemoteCommand>> RemoteCommands;
    FIELDS(AuthenticateAccountResponse, Success, UnixNow, LastCommandId, LastMatchResultJson, RemoteCommands);
};
struct AuthenticateAccountRequest {
    using Response = AuthenticateAccountResponse;
    std::string PlayerId;
    std::string AuthenticationSecret;
    FIELDS(AuthenticateAccountRequest, PlayerId, AuthenticationSecret);
};

struct TryBindSocialIdResponse {
    // The braces give the first enumerator, BindingSuccessful, so a record that nobody has filled
    // in looks like a success.
    JsonBindingStatus BindingStatus{};
    std::string PlayerId; // of the account that the token is bound to
    std::string AuthenticationSecret;
    std::string AccountStateJson;
    FIELDS(TryBindSocialIdResponse, BindingStatus, PlayerId, AuthenticationSecret, AccountStateJson);
};
struct TryBindSocialIdRequest {
    using Response = TryBindSocialIdResponse;
    JsonSocialPlatform SocialPlatform{};
    std::string SocialId; // the token of the platform's sign-in
    FIELDS(TryBindSocialIdRequest, SocialPlatform, SocialId);
};

struct IdentifyAccountResponse {
    std::string PlayerId;
    std::string AuthenticationSecret;
    FIELDS(IdentifyAccountResponse, PlayerId, AuthenticationSecret);
};
struct IdentifyAccountRequest {
    using Response = IdentifyAccountResponse;
    std::string BindingKey;
    FIELDS(IdentifyAccountRequest, BindingKey);
};

struct GetAccountResponse {
    std::string AccountStateJson;
    FIELDS(GetAccountResponse, AccountStateJson);
};
// Names no player. CommandSender sends it when the backend's last command is ahead of the local
// state.
struct GetAccountRequest {
    using Response = GetAccountResponse;
    FIELDS(GetAccountRequest);
};

// Without fields, the arrival is the whole answer. The type is still needed, as the catalogue
// takes it from the request's Response.
struct DeleteAccountResponse {
    FIELDS(DeleteAccountResponse);
};
struct DeleteAccountRequest {
    using Response = DeleteAccountResponse;
    FIELDS(DeleteAccountRequest);
};

struct ExecuteCommandsResponse {
    JsonStatus Status{};
    std::string AccountStateJson; // of a batch that is refused, like the next
    // Reject reads it as an ErrorValidation, whose type shapes the report.
    std::string ErrorJson;
    FIELDS(ExecuteCommandsResponse, Status, AccountStateJson, ErrorJson);
};
struct ExecuteCommandsRequest {
    using Response = ExecuteCommandsResponse;
    // The batch's commands after Compact, as one text.
    std::string CommandsJson;
    FIELDS(ExecuteCommandsRequest, CommandsJson);
};

// Comes unasked, so it has no Response and stands in the catalogue as an event. CommandSender
// takes it as a sign to run the commands that wait in the storage, and doesn't read the list here.
struct RemoteCommandsAddedEvent {
    std::vector<RemoteCommand> RemoteCommands;
    FIELDS(RemoteCommandsAddedEvent, RemoteCommands);
};

// Empty like the answer to a ping, yet a separate type, because two names can't share one record.
struct PersistCommandsResponse {
    FIELDS(PersistCommandsResponse);
};
struct PersistCommandsRequest {
    using Response = PersistCommandsResponse;
    FIELDS(PersistCommandsRequest);
};

struct PingResponse {
    FIELDS(PingResponse);
};
struct PingRequest {
    using Response = PingResponse;
    FIELDS(PingRequest);
};

struct ClientResponse {
    FIELDS(ClientResponse);
};
struct ClientRequest {
    using Response = ClientResponse;
    FIELDS(ClientRequest);
};

} // namespace Quarvel::Protocol
