#include "devtools/emulation/emulate_friend_handler.h"

#include "engine/time/frame_loop.h"
#include "network/backend/protocol/social_messages.h"

namespace Quarvel {

using namespace Protocol;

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
        for (const std::string& id : request.PlayerIds)
            response.AccountInfoJsons.push_back(Meta::EmulateServerFacade::CreateDefaultData(staticData, id));
        return response;
    });
}

void EmulateFriendHandler::Init() {
    AnswerOutgoing();
    if (_settings.SendRequestFromFriendOnStart)
        _tasks.Start(SendAfter(_settings.RequestInviteFromFriendTimeout,
                               {0, "ReceiveInviteRequest", Meta::MakeArguments(std::string("test"))}));
}

void EmulateFriendHandler::Dispose() {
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
