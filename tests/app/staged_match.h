// A match on the screen whose host does as the test says, so that what is rare can be had at once. The local
// hero's wounds heal within a few frames, so that his views see them. Players are counted as in the record: 0
// is the local one, 3 to 5 his enemies.
#pragma once

#include "engine/ecs/world.h"
#include "tests/app/match_on_screen.h"

namespace Tests {

/// Places in the record. Nobody only hurts.
constexpr int Nobody = -1, Me = 0, Ally = 1, Enemy = 3;

class StagedMatch : public MatchOnScreen {
public:
    /// Without a hero he has those of the record, and so have his enemies. The others are held in the corners
    /// of the level.
    explicit StagedMatch(const std::string& record, int heroId = 0,
                         Quarvel::ConnectType line = Quarvel::ConnectType::Local,
                         Quarvel::MatchModifierType modifier = Quarvel::MatchModifierType::None,
                         int enemyHeroId = 0);

    int IdOf(int player) const { return Facade().Helper.PlayerIds().at(player); }
    int HeroOf(int player) const { return Facade().Heroes.GetCurrentHeroId(IdOf(player)); }

    /// On the ground, at x and z. Who is held stays there.
    void Put(int player, glm::vec2 place);
    void Lift(int player, float metres);
    void Hold(int player, glm::vec2 place) { _held[player] = place; }
    void LetGo(int player) { _held.erase(player); }
    /// From now on the bots only stand there.
    void CalmBots();
    /// The local player turns to that place.
    void Face(glm::vec2 place);
    /// The player's hero, from the west.
    void LookAtTheMiddle();

    /// Anything with health, by its network id.
    void Hurt(int networkId, int byPlayer, int damage);
    void Kill(int player, int byPlayer) { Hurt(HeroOf(player), byPlayer, 100000); }
    void KnockDown(int player, float seconds);
    /// What lies there gets a push that sets off barrels, and breaks if it can.
    void Strike(glm::vec2 place);
    /// Who is down flies off at so many metres a second.
    void Blow(int player, const glm::vec3& velocity);
    /// Of his hero in play, whether it is ready or not. 0 is the weapon.
    void UseAbility(int player, int index);
    void Taunt(int player);
    /// Within the next steps, for the local player's side. Gems have decided for who holds them.
    void Decide(Quarvel::Team winners = Quarvel::Team::Team1);

    /// The one that the match has, such as the score.
    template<class Data>
    Data& The() const {
        return *Entities().FindSingleton<Data>();
    }

    /// Of all sounds that have started.
    std::multiset<std::string> Sounds;

private:
    Engine::Entity EntityOf(int networkId) const;

    std::map<int, glm::vec2> _held;
    Engine::DisposableList _listening;
};

} // namespace Tests
