#include "devtools/emulation/emulate_friend_handler.h"

#include <numeric>

#include "engine/time/frame_loop.h"
#include "meta/state/state_data.h"
#include "network/backend/protocol/social_messages.h"

namespace Quarvel {

using namespace Protocol;

namespace {

/// The search finds ids that end in different digits, and so different names.
std::string NameOf(const std::string& playerId) {
    static constexpr std::array names{"Juno", "Fenn",   "Marlo", "Brix", "Oskar",
                                      "Pia",  "Tamsin", "Wren",  "Yuri"};
    return names[std::accumulate(playerId.begin(), playerId.end(), 0u) % names.size()];
}

} // namespace

EmulateFriendHandler::EmulateFriendHandler(EmulateConnectionSystem& connection,
                                           const EmulateAccountHandler& account,
                                           const EmulateSettings& settings,
                                           const Design::StaticData& staticData)
    : _connection(connection), _account(account), _settings(settings),
      _batches(account.OnValidBatch.Subscribe([this] { AnswerOutgoing(); })) {
    connection.Register<SearchPlayersRequest>([](auto&) {
        SearchPlayersResponse response;
        for (int i = 0; i < 5; i++)
            response.PlayerIds.push_back("test_" + std::to_string(i));
        return response;
    });
    connection.Register<GetAccountsInfoRequest>([&staticData](auto& request) {
        GetAccountsInfoResponse response;
        for (const std::string& id : request.PlayerIds) {
            auto state = Meta::StateData::Parse(Meta::EmulateServerFacade::CreateDefaultData(staticData, id));
            state->PlayerState->Name.Set(NameOf(id));
            response.AccountInfoJsons.push_back(state->ToJson());
        }
        return response;
    });
}

void EmulateFriendHandler::Init() {
    AnswerOutgoing();
    if (_settings.SendRequestFromFriendOnStart)
        _tasks.Start(SendAfter(_settings.RequestInviteFromFriendTimeout,
                               {0, "ReceiveInviteRequest", Meta::MakeArguments(std::string("test"))}));
}

void EmulateFriendHandler::KeepOnline(const Engine::ReactiveList<std::string>& friends) {
    auto greet = [this](int, const std::string& id) {
        _connection.SendEvent(RichStatusesUpdatedEvent{{{id, true}}});
    };
    for (const std::string& id : friends)
        greet(0, id);
    _newFriends = friends.OnAdd.Subscribe(greet);
}

void EmulateFriendHandler::Dispose() {
    _newFriends.reset();
    _batches.reset();
    _tasks.Clear();
}

void EmulateFriendHandler::AnswerOutgoing() {
    for (const auto& [playerId, command] : _account.OutgoingCommands())
        if (_sendInvites.insert(command.RemoteCommandId).second)
            _tasks.Start(SendAfter(_settings.ResponseInviteFriendTimeout,
                                   {command.RemoteCommandId, "ReceiveInviteResponse",
                                    Meta::MakeArguments(playerId, _settings.ResponseInviteFriendSuccess)}));
}

Engine::Task<> EmulateFriendHandler::SendAfter(float seconds, RemoteCommand command) {
    co_await Engine::MainLoop().NextFrame();
    co_await Engine::MainLoop().After(seconds);
    _connection.SendEvent(RemoteCommandsAddedEvent{{command}});
}

} // namespace Quarvel
