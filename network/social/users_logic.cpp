/*
 * Fills the players' entries from three sides: the storage's cache, answers to requests, and
 * events. Account documents from requests and events alike end in RefreshStates, which updates the
 * profile, the cache and, if asked, the heroes; statuses go through SetStatus and need no facade.
 * The handlers work from construction on, so account documents that come before Init are kept and
 * replayed there. Load also uses the status to judge whether a cached profile will do.
 */
#include "network/social/users_logic.h"

#include "engine/core/log.h"
#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "meta/logic/client_meta_facade.h"

namespace Quarvel {

// Without isEvent the whole hero list is built anew, in key order; an event leaves it alone. If
// the last played hero isn't in the collection, the shown one stays as it was.
void ServerFullState::Refresh(const Meta::OtherState& other, bool isEvent) {
    const auto& heroes = other.State.HeroesState->HeroCollection;
    auto describe = [&](int heroId) {
        auto worn = [&](CounterLabelType label) {
            return static_cast<int>(heroes.At(heroId).CounterOrZero(other.Mechanics.GetCounterId(label)));
        };
        // The property of the same name hides the type here, hence the full name.
        return Quarvel::SquadHeroData{heroId, worn(CounterLabelType::HeroSkin),
                                      worn(CounterLabelType::HeroWeaponSkin)};
    };
    if (!isEvent) {
        _currentHeroes.clear();
        for (int heroId : heroes.OrderedKeys())
            _currentHeroes.push_back(describe(heroId));
    }
    // A new player has none.
    int current = static_cast<int>(other.Mechanics.GetValue(CounterLabelType::LastPlayedHero));
    if (heroes.ContainsKey(current)) SquadHeroData.Set(describe(current));
}

// With heroes 1, 2, 5 and busy 1 and 5 it shows 2. If all are busy, the shown hero doesn't change.
void ServerFullState::SetFreeHero(const std::vector<int>& busyHeroes) {
    for (const auto& hero : _currentHeroes)
        if (std::ranges::count(busyHeroes, hero.HeroId) == 0) return SquadHeroData.Set(hero);
}

UsersLogic::UsersLogic(TcpNetworkProvider& network, NetworkUsersStorage& storage)
    : _network(network), _storage(storage) {
    _disposables += network.AddEventHandler<Protocol::AccountsInfoUpdatedEvent>([this](const auto& event) {
        if (_facade)
            RefreshStates(event.AccountInfoJsons, true, true);
        else
            std::ranges::copy(event.AccountInfoJsons, std::back_inserter(_waitingDocuments));
    });
    _disposables += network.AddEventHandler<Protocol::RichStatusesUpdatedEvent>([this](const auto& event) {
        for (const Protocol::RichStatus& status : event.RichStatuses)
            SetStatus(status);
    });
}

void UsersLogic::Init(Meta::ClientMetaFacade& facade, const PlayerInfoData& localPlayer) {
    _facade = &facade;
    _localPlayer = &localPlayer;
    // Comes after _facade is set, since RefreshStates reads the documents through it. The exchange
    // leaves the waiting list empty.
    RefreshStates(std::exchange(_waitingDocuments, {}), true, true);
}

void UsersLogic::Dispose() {
    _disposables.Dispose();
    _tasks.Clear();
}

PlayerProfileData UsersLogic::CreatePlayerData(const ResultData::PlayerResultData& playerResult) {
    // Filled by position: name, level, avatar, rating, background, as in RefreshStates.
    return {playerResult.Name, playerResult.Level, playerResult.AvatarId, playerResult.Rating,
            playerResult.BackgroundId};
}

// The pointer holds until this player's state is erased; a map doesn't move its entries when
// others come or go.
ServerFullState* UsersLogic::TryGetFullState(const std::string& playerId) {
    auto found = _playerStates.find(playerId);
    return found == _playerStates.end() ? nullptr : &found->second;
}

Engine::Task<> UsersLogic::Load(PlayerIds ids, bool withHeroes) {
    Protocol::GetAccountsInfoRequest request{{}, withHeroes};
    for (const std::string& id : ids) {
        if (IsLocal(id)) continue;
        PlayerInfoData& player = Entry(id);
        // Who is offline can't have changed since he left.
        auto leftAt = player.HasStatus && !player.Online.Peek()
                          ? std::optional(player.LastOnlineTimestamp.Peek())
                          : std::nullopt;
        // With heroes the cache is passed over, as it gives only profiles. For A cached and B not,
        // A's profile is set at once and only B is requested; if all are cached, nothing is sent.
        if (const PlayerProfileData* fresh = withHeroes ? nullptr : _storage.TryGet(id, leftAt))
            player.Profile.Set(*fresh);
        else
            request.PlayerIds.push_back(id);
    }
    if (request.PlayerIds.empty()) co_return;
    auto result = co_await _network.SendAsync(request);
    co_await Engine::MainLoop().EndOfFrame();
    // A failed request leaves the entries as they are, including those just filled from the cache.
    if (result.Error)
        ClientHandlerUtility::Error(*result.Error, ClientLogType::SocialService);
    else
        RefreshStates(result.Response->AccountInfoJsons, withHeroes, false);
}

Engine::Task<PlayerIds> UsersLogic::Search(std::string query) {
    Protocol::SearchPlayersRequest request{std::move(query)};
    auto result = co_await _network.SendAsync(request);
    if (result.Error) {
        ClientHandlerUtility::Error(*result.Error, ClientLogType::SocialService);
        co_return PlayerIds();
    }
    // Load reports its own failure and ends normally, so the ids found are returned even when
    // their profiles didn't come.
    Engine::Task<> loading = Load(result.Response->PlayerIds, false);
    co_await loading;
    co_return result.Response->PlayerIds;
}

// A document that can't be read costs only its own player.
void UsersLogic::RefreshStates(const std::vector<std::string>& documents, bool withHeroes, bool isEvent) {
    for (const std::string& json : documents)
        Engine::Log::Guard([&] {
            Meta::OtherState other = _facade->GetOtherState(json);
            // The id comes from the document, so the order of the answers doesn't matter. The
            // profile is read in full before anything is stored: a document that fails up to there
            // changes nothing.
            std::string id = other.State.TechnicalState.Id;
            PlayerProfileData profile{other.State.PlayerState->Name.Get().value_or(""),
                                      other.Mechanics.GetLevel(), other.Mechanics.GetAvatar(),
                                      static_cast<int>(other.Mechanics.GetValue(CounterLabelType::Rating)),
                                      other.Mechanics.GetCardBackground()};
            if (withHeroes) _playerStates[id].Refresh(other, isEvent);
            Entry(id).Profile.Set(_storage.CacheData(id, profile));
        });
    // Once for the whole batch, not for each player.
    if (!documents.empty()) _storage.Save();
}

void UsersLogic::SetStatus(const Protocol::RichStatus& status) {
    ClientHandlerUtility::Trace(
        fmt::format("Set rich status for player id = {0}. IsOnline = {1}, LastOnlineTimestamp = {2}",
                    status.PlayerId, status.Online ? "True" : "False", status.LastOnlineTimestamp),
        ClientLogType::SocialService);
    PlayerInfoData& player = Entry(status.PlayerId);
    // Tells Load that Online and the timestamp hold real values and not defaults.
    player.HasStatus = true;
    player.Online.Set(status.Online);
    player.LastOnlineTimestamp.Set(status.LastOnlineTimestamp);
    // Sizes 0 and 1 both give Single, 2 gives HasSlot, and 3 or any other value gives Full.
    player.SquadSize.Set(status.SquadSize == 0 || status.SquadSize == 1 ? SquadSizeState::Single
                         : status.SquadSize == 2                        ? SquadSizeState::HasSlot
                                                                        : SquadSizeState::Full);
    player.State.Set(status.InMatch ? RichStatusState::InAction : RichStatusState::OnTheShip);
}

} // namespace Quarvel
