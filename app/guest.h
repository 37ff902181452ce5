// A player without pictures: joins a match as the real client does, runs to the fight and fights, and tells
// what it sees.
#pragma once

#include "app/match_views.h"
#include "network/match/match_connection_mechanic.h"
#include "replication/core/sync_factory.h"

namespace Quarvel {

struct MatchContent;
struct SettingsContainer;

class Guest final : private IFinishListener {
public:
    struct Road {
        ITransportClientConnection& Transport;
        bool IsLocalProtocol = false; // the simulation is in this process and shares its objects
    };

    /// `playerId` is the player's id inside the match, whose level must be the active scene.
    Guest(const SettingsContainer& settings, const MatchContent& content, SyncFactory& factory, Road road,
          StartData data, int playerId);

    Engine::Event<const std::string&> OnNews; // a line of the battle log, for people

    /// Ends with the match. False when the connection is lost for good.
    Engine::Task<bool> Play(std::string address, int port);
    bool HasSeenTheEnd() const { return _end.Done(); }
    /// That it has gone, in metres.
    float Way() const { return _way; }
    /// What it saw and did.
    std::string Report();

private:
    void SetResult(const ResultData& result) override;
    void Act();
    void Fight(MatchViews::Hero& hero);
    glm::vec3 FindWay(const glm::vec3& place, const glm::vec3& goal);
    MatchViews::Hero* NearestEnemy(MatchViews::Hero& hero);
    void Tell(const MatchResultLog& line);
    void TellDamage();
    void Say(const std::string& text);
    std::string NameOf(int playerNetworkId) const;

    const SettingsContainer& _settings;
    SyncFactory& _factory;
    Road _road;
    std::unique_ptr<PresentationHandler> _handler;
    MatchViews _views;
    PercentilesCalculator _ping{1000, 0, 1};
    MatchConnectionMechanic _connection;
    std::vector<Engine::Subscription> _subscriptions;
    Engine::Signal<bool> _end;

    int _spawns = 0;      // that it has answered
    double _nextShot = 0; // game time
    std::size_t _shots = 0, _lines = 0, _packages = 0;
    float _way = 0; // metres
    glm::vec3 _place{0};

    std::map<std::pair<std::string, std::string>, int> _damage; // by dealer and victim, not told yet
    double _nextDamage = 0;

    double _nextLook = 0; // game time at which it looks whether it gets on
    glm::vec3 _lastLook{0};
    std::optional<glm::vec3> _detour;
};

} // namespace Quarvel
