// Two players fight with every kind of hero, as scripts, and nothing goes wrong.
#include <gmock/gmock.h>

#include "engine/random/random.h"
#include "foundation/configs/shared_entity_components.h"
#include "simulation/abilities/ability_utils.h"
#include "simulation/heroes/change_hero.h"
#include "simulation/shared/battle_timer_data.h"
#include "simulation/shared/capture_point_data.h"
#include "tests/simulation/fixtures/arena_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

/// Leaves the base by its right gate, climbs the stage by its ramp, and circles there. On the way he uses
/// what his hero can do; after a death he comes back as his next hero.
class Fighter {
public:
    // Collects the heroes that carry this player's network id, disabled ones too, since those not
    // in play would be missed otherwise. The list has to be filled before TakeHero, which divides
    // by its size.
    Fighter(ArenaMatch& match, Entity player) : _match(match), _player(player) {
        for (auto [hero, data] : match.All.Each<const HeroImmutableData, IncludeDisabled>()) {
            if (data.PlayerNetworkId == match.All.Get<NetworkData>(player).Id) _heroes.push_back(hero);
        }
        TakeHero(0);
    }

    // Only files a request. The index wraps round, so with three heroes index 4 gives 4 % 3 = 1,
    // and a growing count of deaths can be passed as it is.
    void TakeHero(std::size_t index) {
        ChangePlayerHeroRequestUtils::AddRequest(_match.All, _player, _heroes[index % _heroes.size()]);
    }
    const PlayerData& Data() const { return _match.All.Get<PlayerData>(_player); }
    /// The one that is in play, or was before it died.
    Entity Hero() const { return Data().LastSpawnedEntity; }
    glm::vec3 Position() const { return _match.Position(Hero()); }

    // Gives the orders for one step, so it has to be called before each match.Step(). He follows
    // the way point by point and circles once `_next` is past its end.
    void Fight(const Fighter& enemy, int step) {
        glm::vec3 place = Position();
        bool isNear = glm::distance(place, enemy.Position()) < 18;
        if (isNear) UseAbilities();
        bool isWest = _match.All.Get<TeamData>(_player).Team == Team::Team1;
        float side = isWest ? 1.0f : -1.0f; // the eastern half is the western one turned round
        // So far out he is back in his base after a death, and the way has to begin again.
        if (place.x * side < -26) _next = 0;
        static const std::vector<glm::vec3> way = {
            {-24, 0, -8}, {-20, 0, -8}, {-11, 0, -1.5f}, {-5, 0, -1.5f}};
        if (_next < way.size()) {
            // The factor turns both x and z: {-24, 0, -8} becomes {24, 0, 8} for the eastern
            // player.
            glm::vec3 point = way[_next] * side;
            // Measured on the ground plane, because the points have height 0 while he climbs.
            if (glm::distance(glm::vec2(point.x, point.z), glm::vec2(place.x, place.z)) < 1) _next++;
            return _match.Steer(Hero(), point, isNear ? enemy.Position() : point);
        }
        // At 50 steps a second this is one radian a second, so a round takes about 6.3 s. The two
        // players circle in opposite directions.
        float angle = static_cast<float>(step) * 0.02f * side;
        _match.Steer(Hero(), {3 * std::cos(angle), 0, 3 * std::sin(angle)}, enemy.Position());
    }

private:
    void UseAbilities() {
        for (auto [ability, data, owner] :
             _match.All.Each<const AbilityImmutableData, const OwnerCharacterImmutableData>()) {
            // The weapon is an ability as well and is left out here.
            if (owner.Entity == Hero() && !data.IsWeapon &&
                AbilityUtils::CanAbilityBeUsed(_match.All, ability))
                AbilityUtils::AddUseRequest(_match.All, ability, true);
        }
    }

    ArenaMatch& _match;
    Entity _player;
    std::vector<Entity> _heroes;
    std::size_t _next = 0;
};

/// All that are packaged.
std::vector<int> HeroKinds() {
    std::vector<int> kinds;
    for (auto& object : Assets::Load<CoreConfigPresentationStorage>("Data/Templates")->Configs) {
        if (auto* hero = object->Find<HeroSharedEntityComponent>()) kinds.push_back(hero->Id());
    }
    return kinds;
}

} // namespace

TEST(ArenaDuel, EveryKillIsOneDeathOneCreditAndOneSpawn) {
    Engine::Random::Seed(1);
    std::vector<int> kinds = HeroKinds();
    ArenaMatch match({kinds, kinds});
    // Empties the log, so that the check at the end sees only what the fight wrote.
    match.Log.Take();
    EntityManager& all = match.All;
    all.GetSingleton<CapturePointScoreData>().TickDuration = 1000; // the clock ends the match
    all.GetSingleton<BattleTimerData>().TimeRemain = 300;
    std::vector<Entity> players = all.Each<With<PlayerData>>().ToList();
    Fighter fighters[] = {{match, players[0]}, {match, players[1]}};
    // Fight reads the hero last spawned, so both must have appeared before the loop begins.
    match.StepSeconds(10.2f);

    int deaths[2] = {}, stepsDown[2] = {};
    bool isAlive[2] = {true, true};
    int step = 0;
    for (; !match.Result; step++) {
        // The clock runs for 300 s, so a match that hasn't ended after 310 is stuck.
        ASSERT_LT(step, 50 * 310);
        for (int i : {0, 1})
            fighters[i].Fight(fighters[1 - i], step);
        match.Step();
        for (int i : {0, 1}) {
            Entity hero = fighters[i].Hero();
            glm::vec3 place = fighters[i].Position();
            ASSERT_TRUE(std::isfinite(place.x + place.y + place.z)) << step;
            ASSERT_TRUE(place.y > -0.1f && place.y < 20) << step << ": " << place.y;
            bool isUp = all.Get<BodyStateData>(hero).CurrentState == EBodyState::Default;
            // Counts steps down in a row and starts again once he is up, so a hero who can't rise
            // for 8 s fails.
            stepsDown[i] = isUp ? 0 : stepsDown[i] + 1;
            ASSERT_LT(stepsDown[i], 50 * 8) << step;
            // The exchange returns the state of the step before, so a death counts once and not in
            // each step he lies dead.
            bool wasAlive = std::exchange(isAlive[i], HpDataUtils::IsAlive(all.Get<HpData>(hero)));
            if (wasAlive && !isAlive[i]) fighters[i].TakeHero(++deaths[i]);
        }
    }
    // More than 200 s, so the match can't have ended early.
    EXPECT_GT(step, 10000);
    for (int i : {0, 1}) {
        EXPECT_EQ(match.Result->PlayerResults[i].Deaths, deaths[i]);
        EXPECT_EQ(match.Result->PlayerResults[1 - i].Eliminations, deaths[i]);
        // The first spawn counts too: after five deaths it is 6 if he is alive at the end, and 5
        // if the match ended before he came back.
        EXPECT_EQ(fighters[i].Data().RespawnCounter, deaths[i] + isAlive[i]);
        // He takes the next hero at each death, so he must have died often enough to play them
        // all.
        EXPECT_EQ(all.Get<PlayerBattleStatsData>(players[i]).UsedHeroEntities.size(), kinds.size());
    }
    EXPECT_THAT(match.Log.Take(), testing::IsEmpty());
}
