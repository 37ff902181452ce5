// The client's directory of players: one entry for everybody whom somebody has asked about, filled from the
// cache, from requests and from what the backend tells by itself.
#pragma once

#include "engine/tasks/operations.h"
#include "network/backend/protocol/social_messages.h"
#include "network/backend/tcp_network_provider.h"
#include "network/social/network_users_storage.h"
#include "network/social/social_event.h"

namespace Quarvel {

namespace Meta {
struct OtherState;
}

/// Another player's heroes, for the squad's views.
class ServerFullState {
public:
    Engine::Property<std::optional<Quarvel::SquadHeroData>> SquadHeroData; // the one that he shows

    /// An event only tells of the hero that he shows.
    void Refresh(const Meta::OtherState& other, bool isEvent);
    /// Shows the first that isn't busy, if there is one.
    void SetFreeHero(const std::vector<int>& busyHeroes);

private:
    std::vector<Quarvel::SquadHeroData> _currentHeroes; // by id
};

class UsersLogic {
public:
    UsersLogic(TcpNetworkProvider& network, NetworkUsersStorage& storage);
    /// Until then, what comes about accounts waits.
    void Init(Meta::ClientMetaFacade& facade, const PlayerInfoData& localPlayer);
    void Dispose();

    /// Loads nothing. The entry lives as long as this does.
    const PlayerInfoData& GetPlayer(const std::string& playerId) {
        return IsLocal(playerId) ? *_localPlayer : Entry(playerId);
    }
    bool IsLocal(const std::string& playerId) const { return _localPlayer && _localPlayer->Id == playerId; }
    /// Ends when the profiles of those found are loaded; with nobody if the request fails.
    Engine::Signal<PlayerIds> FindPlayers(std::string playerId) {
        return StartIn(_tasks, Search(std::move(playerId)));
    }
    static PlayerProfileData CreatePlayerData(const ResultData::PlayerResultData& playerResult);

    /// Fetches what is missing or stale; with heroes, everybody. A failure is reported, and it ends all the
    /// same.
    Engine::Signal<> LoadPlayers(PlayerIds ids, bool withHeroes) {
        return StartIn(_tasks, Load(std::move(ids), withHeroes));
    }
    /// Null for somebody who wasn't loaded with his heroes.
    ServerFullState* TryGetFullState(const std::string& playerId);
    bool RemoveState(const std::string& playerId) { return _playerStates.erase(playerId); }
    void ClearStates() { _playerStates.clear(); }

private:
    PlayerInfoData& Entry(const std::string& playerId) {
        return _players.try_emplace(playerId, playerId).first->second;
    }
    Engine::Task<> Load(PlayerIds ids, bool withHeroes);
    Engine::Task<PlayerIds> Search(std::string query);
    void RefreshStates(const std::vector<std::string>& documents, bool withHeroes, bool isEvent);
    void SetStatus(const Protocol::RichStatus& status);

    TcpNetworkProvider& _network;
    NetworkUsersStorage& _storage;
    Meta::ClientMetaFacade* _facade = nullptr;
    const PlayerInfoData* _localPlayer = nullptr;
    std::map<std::string, PlayerInfoData> _players;
    std::map<std::string, ServerFullState> _playerStates;
    std::vector<std::string> _waitingDocuments; // before Init
    Engine::DisposableList _disposables;
    Engine::TaskScope _tasks;
};

} // namespace Quarvel
