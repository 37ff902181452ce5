// A player without pictures: joins a match as the real client does, runs to the fight and fights, and tells
// what it sees.
#pragma once

#include <deque>

#include "app/match_views.h"
#include "foundation/contracts/result_data.h"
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

    /// Who has just begun to play turns late, looks past his enemy, and stops to think.
    struct Habits {
        double ReactionTime = 0; ///< seconds by which it turns late to its enemy, and so misses who runs
        float AimError = 0;      ///< degrees by which it looks past him at most, drawn anew twice a second
        double Rest = 0;         ///< share of the time in which it stands still, some seconds at a time
        double AbilityPause = 1; ///< seconds from one ability to the next
    };

    /// Ends with the match. False when the connection is lost for good.
    Engine::Task<bool> Play(std::string address, int port);
    MatchViews& Views() { return _views; }
    IPresentationInput& Input() { return _handler->Input(); }
    /// The server has let it in.
    bool HasPlayed() const { return _hasPlayed; }
    std::optional<ResultData> Result; ///< once the match has ended
    Habits Skill;
    /// Says where to go next from a place, or that it is the right one. Without it, the guest goes straight
    /// to the point, as far as that leads.
    std::function<glm::vec3(const glm::vec3& place)> Guide;
    /// That it has gone, in metres.
    float Way() const { return _way; }
    /// What it saw and did.
    std::string Report();

private:
    void SetResult(const ResultData& result) override;
    void Act();
    void ChooseHero(int playerNetworkId);
    void Fight(MatchViews::Hero& hero);
    float Miss();
    float React(float angle);
    glm::vec3 FindWay(const glm::vec3& place, const glm::vec3& goal);
    MatchViews::Hero* NearestEnemy(MatchViews::Hero& hero);

    const SettingsContainer& _settings;
    SyncFactory& _factory;
    Road _road;
    std::unique_ptr<PresentationHandler> _handler;
    MatchViews _views;
    PercentilesCalculator _ping{1000, 0, 1};
    MatchConnectionMechanic _connection;
    std::vector<Engine::Subscription> _subscriptions;
    bool _hasPlayed = false;

    int _spawns = 0;      // that it has answered
    int _lastChoice = -1; // of a hero, by the spawns before it
    double _nextShot = 0; // game time
    std::size_t _shots = 0, _packages = 0;
    float _way = 0; // metres
    glm::vec3 _place{0};
    double _nextMiss = 0; // game time
    float _miss = 0;      // radians
    /// That it wanted to look at, by game time.
    std::deque<std::pair<double, float>> _angles;

    double _nextLook = 0; // game time at which it looks whether it gets on
    glm::vec3 _lastLook{0};
    std::optional<glm::vec3> _detour;
};

} // namespace Quarvel
