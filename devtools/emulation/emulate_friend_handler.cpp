#include "devtools/emulation/emulate_friend_handler.h"

#include <numeric>

#include "engine/time/frame_loop.h"
#include "meta/rules/entity_controller.h"
#include "network/backend/protocol/social_messages.h"

namespace Quarvel {

using namespace Protocol;

namespace {

/// The same id always gives the same player; ids that differ in their last digit give different ones.
std::string InventPlayer(const Design::StaticData& design, const std::string& playerId) {
    auto pick = [seed = std::accumulate(playerId.begin(), playerId.end(), 0u)](const auto& choices) {
        return *std::next(choices.begin(), seed % choices.size());
    };
    int heroId = pick(design.HeroesStatic.HeroCollection).first;
    auto state =
        Meta::StateData::Parse(Meta::EmulateServerFacade::CreateDefaultData(design, playerId, heroId));
    auto set = [&, labels = Meta::EntityController(design, *state)](CounterLabelType label, int value) {
        state->CountersState->CounterCollection.Ensure(labels.GetCounterId(label)).Value.Set(value);
    };
    auto wear = [&](CounterLabelType label, CosmeticsItemType type) {
        std::vector<int> items;
        for (const auto& [id, item] : design.CosmeticsStatic.Cosmetics)
            if (item.Type == type) items.push_back(id);
        if (!items.empty()) set(label, pick(items));
    };
    state->PlayerState->Name.Set(
        pick(std::array{"Juno", "Fenn", "Marlo", "Brix", "Oskar", "Pia", "Tamsin", "Wren", "Yuri"}));
    set(CounterLabelType::LastPlayedHero, heroId);
    wear(CounterLabelType::Avatar, CosmeticsItemType::ProfileAvatar);
    wear(CounterLabelType::CardBackground, CosmeticsItemType::ProfileCardBackground);
    return state->ToJson();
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
        for (const std::string& id : request.PlayerIds)
            response.AccountInfoJsons.push_back(InventPlayer(staticData, id));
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
