/*
 * Plays the other players for the social requests. A search is answered from a fixed table of
 * bots, and account requests with default accounts that are named and dressed if the id is in that
 * table. Commands that the player's account has outgoing are answered after a delay: the
 * constructor subscribes to valid batches, and Init goes through the commands once more and may
 * start an invite of its own. The delayed answers go out as events through SendAfter, until
 * Dispose ends the subscription and the waiting tasks.
 */
#include "devtools/emulation/emulate_friend_handler.h"

#include "design_data/runtime/cosmetics_static_extension.h"
#include "engine/time/frame_loop.h"
#include "network/backend/protocol/social_messages.h"

namespace Quarvel {

using namespace Protocol;

namespace {

/// Whom a search can find, all of them if it is for nothing. Their names say that they are no people.
constexpr std::pair<std::string_view, std::string_view> InventedPlayers[] = {{"test_0", "Bot Acorn"},
                                                                             {"test_1", "Bot Biscuit"},
                                                                             {"test_2", "Bot Cricket"},
                                                                             {"test_3", "Bot Domino"},
                                                                             {"test_4", "Bot Ember"}};

// Finds the text anywhere in the name, whatever the case: "RICK" finds "Bot Cricket". The
// characters are compared as unsigned char because std::tolower is undefined for negative values.
bool Contains(std::string_view name, std::string_view text) {
    auto areSame = [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); };
    return text.empty() || !std::ranges::search(name, text, areSame).empty();
}

/// Each has an avatar and a card of his own, which aren't the player's.
void Dress(Meta::StateData& state, const Design::StaticData& design, std::size_t number,
           const Meta::StateData* player) {
    for (const Design::CounterLabel& label : design.CountersStatic.Settings->CounterTypeCollection) {
        const bool isAvatar = label.Type == CounterLabelType::Avatar;
        if (!isAvatar && label.Type != CounterLabelType::CardBackground) continue;
        const auto type = isAvatar ? CosmeticsType::ProfileAvatar : CosmeticsType::ProfileCardBackground;
        std::vector<int> items;
        // The item that the player's own counter shows is left out, so that no bot can be mistaken
        // for him. Without a player every item of the type stays in the choice.
        for (const auto& [id, item] : design.CosmeticsStatic.Cosmetics)
            if (CosmeticsStaticExtension::IsOfType(design.CosmeticsStatic, id, type) &&
                !(player && player->CountersState->CounterOrZero(label.CounterId) == id))
                items.push_back(id);
        // The bot's place in the table picks the item, so he looks the same on each request as
        // long as the choice is the same. With three items left, number 4 takes 4 % 3 = 1, the
        // second one. With five or more, all five bots differ.
        state.CountersState->CounterCollection.Ensure(label.CounterId)
            .Value.Set(items.at(number % items.size()));
    }
}

std::string AccountOf(const Design::StaticData& staticData, const std::string& id,
                      const Meta::StateData* own) {
    std::string account = Meta::EmulateServerFacade::CreateDefaultData(staticData, id);
    const auto* player =
        std::ranges::find(InventedPlayers, id, &std::pair<std::string_view, std::string_view>::first);
    // An id outside the table, such as the "test" that Init invites with, keeps the plain default
    // account.
    if (player == std::end(InventedPlayers)) return account;
    auto state = Meta::StateData::Parse(account);
    state->PlayerState->Name.Set(std::string(player->second));
    Dress(*state, staticData, player - InventedPlayers, own);
    return state->ToJson();
}

} // namespace

EmulateFriendHandler::EmulateFriendHandler(EmulateConnectionSystem& connection,
                                           const EmulateAccountHandler& account,
                                           const EmulateSettings& settings,
                                           const Design::StaticData& staticData)
    : _connection(connection), _account(account), _settings(settings),
      _batches(account.OnValidBatch.Subscribe([this] { AnswerOutgoing(); })) {
    connection.Register<SearchPlayersRequest>([](auto& request) {
        SearchPlayersResponse response;
        // An id must match in full, while a part of the name is enough: "test_1" finds one bot,
        // "bot" finds all five, and "test" finds none.
        for (const auto& [id, name] : InventedPlayers)
            if (id == request.Query || Contains(name, request.Query)) response.PlayerIds.emplace_back(id);
        return response;
    });
    connection.Register<GetAccountsInfoRequest>([&staticData, &account](auto& request) {
        GetAccountsInfoResponse response;
        const std::optional<std::string> document = account.Document();
        // Parsed once for the whole request and kept until the loop is over, since AccountOf gets
        // only a pointer to it. It is null while there is no account.
        const auto own = document ? Meta::StateData::Parse(*document) : nullptr;
        for (const std::string& id : request.PlayerIds)
            response.AccountInfoJsons.push_back(AccountOf(staticData, id, own.get()));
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
    // The subscription goes first, so that no further batch can start a task behind the clearing.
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
    // Even with a timeout of zero the event waits for a frame, so it doesn't arrive in the middle
    // of the batch that caused it. The command is taken by value because the caller's temporary is
    // gone by then.
    co_await Engine::MainLoop().NextFrame();
    co_await Engine::MainLoop().After(seconds);
    _connection.SendEvent(RemoteCommandsAddedEvent{{command}});
}

} // namespace Quarvel
