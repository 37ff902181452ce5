// A match that is hosted in this process and shown with all its views, for a player at the keys.
#pragma once

#include "foundation/contracts/start_data.h"
#include "presentation/match/match_facade.h"
#include "tests/support/player.h"

namespace Engine {
class EntityManager;
class World;
} // namespace Engine

namespace Tests {

constexpr int Kestrel = 3101, Bulwark = 3102, Lynx = 3103, Shrike = 3104, Willow = 3105, Corona = 3106,
              Pangolin = 3107, Magpie = 3108, Wisp = 3109;

class MatchOnScreen {
public:
    /// The first player of the record is the local one. It returns once his views are bound.
    /// The line to a server is a real socket.
    explicit MatchOnScreen(Quarvel::StartData data, glm::ivec2 screen = Engine::Screen::UsualSize,
                           Quarvel::ConnectType line = Quarvel::ConnectType::Local);
    ~MatchOnScreen();

    /// A packaged record of content/Matches, in which the local player has only this hero.
    static Quarvel::StartData Record(const std::string& name, int heroId);

    Tests::Player Player;
    Quarvel::MatchFacade& Facade() const;
    /// The host's.
    Engine::World& World() const;
    Engine::EntityManager& Entities() const;
    /// The one in play, or else his first.
    int HeroId() const;
    /// The body of the local hero that is shown.
    Quarvel::BaseEntityView& Hero() const { return *Facade().CurrentTarget.GetTarget(HeroId()); }
    void WaitForSpawn();
    /// While the line to a server is down, nobody gets a new one.
    void SetLineDown(bool isDown);
    /// A second client, with a copy of the level, that shows the match to the same player and keeps its own
    /// line. The server takes it for the second player of the record, who must be a bot.
    Quarvel::MatchFacade& AddWitness();
    /// One frame in which he makes for the middle, or keeps his weapon's distance from the nearest enemy, and
    /// now and then uses an ability.
    void Fight();

private:
    struct Client;
    struct Parts;
    std::unique_ptr<Client> Join(Engine::Scene& level, int playerMatchId, Quarvel::ConnectType line);
    std::unique_ptr<Parts> _parts;
    int _frames = 0;
};

} // namespace Tests
