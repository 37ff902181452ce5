/*
 * Plays matches on the packaged arena and checks what comes out of the whole simulation: spawning,
 * protection in the base, chains of barrels, perks and the final score. The tests set controls or
 * components directly, advance the match in steps of 0.02 seconds and read the components
 * afterwards. Damage and input therefore show only after a step. The long duel steers both heroes
 * with a small scripted player and keeps its own count of deaths, which the result must match.
 */
#include <gmock/gmock.h>

#include "engine/physics/body.h"
#include "engine/random/random.h"
#include "simulation/abilities/ability_data.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/invincibility.h"
#include "simulation/combat/weapon_data.h"
#include "simulation/framework/entity_names.h"
#include "simulation/modes/capture_point_data.h"
#include "simulation/physics/explosion_data.h"
#include "simulation/physics/explosive_data.h"
#include "tests/simulation/arena_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Leaves the base by its right gate, climbs the stage by its ramp, and circles there.
class Fighter {
public:
    Fighter(ArenaMatch& match, Entity hero) : _match(match), _hero(hero) {}

    void Fight(Entity enemy, int step) {
        glm::vec3 place = _match.Position(_hero);
        bool isWest = _match.All.Get<TeamData>(_hero).Team == Team::Team1;
        float side = isWest ? 1.0f : -1.0f; // the eastern half is the western one turned round
        // Behind 26 he is back in his base after a respawn, so the route starts over. An eastern
        // hero at x 28 gives -28 and counts as well.
        if (place.x * side < -26) _next = 0;
        static const std::vector<glm::vec3> way = {
            {-24, 0, -8}, {-20, 0, -8}, {-11, 0, -1.5f}, {-5, 0, -1.5f}};
        if (_next < way.size()) {
            // Multiplying by -1 turns the point half round the centre: {-24, 0, -8} becomes {24,
            // 0, 8}, the gate of the other base.
            glm::vec3 point = way[_next] * side;
            // Height is left out, since the points lie at 0 and the ramp doesn't. The next point
            // is used from the following call on.
            if (glm::distance(glm::vec2(point.x, point.z), glm::vec2(place.x, place.z)) < 1) _next++;
            return _match.Steer(_hero, point, IsNear(enemy) ? _match.Position(enemy) : point);
        }
        // A circle of radius 3 at 0.02 radians a step, about 314 steps for a round. The sign of
        // side makes the two go round in opposite directions.
        float angle = static_cast<float>(step) * 0.02f * side;
        _match.Steer(_hero, {3 * std::cos(angle), 0, 3 * std::sin(angle)}, _match.Position(enemy));
    }

private:
    bool IsNear(Entity enemy) { return glm::distance(_match.Position(_hero), _match.Position(enemy)) < 18; }

    ArenaMatch& _match;
    Entity _hero;
    // Index of the point he is heading for; once it equals the size of the route, he circles.
    std::size_t _next = 0;
};

} // namespace

TEST(Arena, AMatchBegins) {
    ArenaMatch match({ArenaMatch::Kestrel, ArenaMatch::Bulwark});
    EXPECT_THAT(match.Log.Take(), ElementsAre("EntryCreator Init", "EntryCreator Init", "create players"));
    EntityManager& all = match.All;
    std::vector<Entity> heroes = match.Heroes();
    ASSERT_EQ(heroes.size(), 2u);
    EXPECT_EQ(all.Get<HpData>(heroes[1]).MaxHp, 1575);
    EXPECT_EQ(EntityUtils::GetDebugName(all, heroes[0]).substr(0, 16), "Player_1_Kestrel");
    EXPECT_TRUE(all.IsDisabled(heroes[0])) << "it waits for its spawn";
    EXPECT_EQ(all.Get<NetworkData>(all.SingletonEntity<CapturePointData>()).Id, 2046);

    // Long enough for the spawn the heroes were waiting for; the two seconds further down let them
    // settle on the ground.
    match.StepSeconds(3.2f);
    for (Entity hero : heroes) {
        EXPECT_FALSE(all.IsDisabled(hero));
        EXPECT_TRUE(HpDataUtils::IsAlive(all.Get<HpData>(hero)));
        EXPECT_TRUE(all.Get<PlayerData>(match.PlayerOf(hero)).Active);
    }
    // Team1 starts in the west, at negative x, and Team2 in the east.
    EXPECT_LT(match.Position(heroes[0]).x, -25);
    EXPECT_GT(match.Position(heroes[1]).x, 25);
    match.StepSeconds(2);
    for (Entity hero : heroes)
        EXPECT_NEAR(match.Position(hero).y, 1, 0.05f);
    EXPECT_THAT(match.Log.Take(), IsEmpty());
}

TEST(Arena, NobodyIsHurtInHisBase) {
    ArenaMatch match({ArenaMatch::Kestrel, ArenaMatch::Bulwark});
    match.StepSeconds(4);
    Entity victim = match.Heroes()[0];
    int hp = match.All.Get<HpData>(victim).Hp;
    // Returns all the health lost since hp was read, not just by this hit. The second call can
    // expect exactly 100 because the first took nothing.
    auto hit = [&] {
        HpDataUtils::AddDamage(match.All, victim, match.Heroes()[1], {}, Damage(100),
                               ImpactSource::Projectile);
        match.Step();
        return hp - match.All.Get<HpData>(victim).Hp;
    };
    EXPECT_EQ(hit(), 0);
    // Three seconds of walking, out through the gate to a place beyond the protected base.
    for (int step = 0; step < 150; step++) {
        match.Steer(victim, {-20, 0, -8}, {0, 0, 0});
        match.Step();
    }
    EXPECT_EQ(hit(), 100);
}

TEST(Arena, BarrelsExplodeOneAfterTheOtherInTheNameOfWhoeverPushedTheFirst) {
    ArenaMatch match({ArenaMatch::Kestrel, ArenaMatch::Bulwark}, false, {},
                     MatchModifierType::ExplosiveBarrels);
    EntityManager& all = match.All;
    match.StepSeconds(4);
    auto isArmed = [&](Entity barrel) { return all.Get<ExplosionBarrelDynamicData>(barrel).CanExplode; };
    std::vector<Entity> barrels = all.Each<With<ExplosionBarrelDynamicData>>().ToList();
    ASSERT_GE(barrels.size(), 3u);
    EXPECT_TRUE(std::all_of(barrels.begin(), barrels.end(), isArmed));

    // Nobody shoots: that would push barrels too.
    for (Entity weapon : all.Each<With<WeaponImmutableData>>().ToList())
        all.Remove<ActiveAbilityData>(weapon);
    Entity pusher = match.Heroes()[0], victim = match.Heroes()[1];
    glm::vec3 place = match.Position(barrels[0]);
    // Pusher and victim stand equally far from the barrel, on opposite sides, so that distance
    // can't explain why just one of them is hurt.
    QuarTransformAspect(all, pusher).SetWorldPosition(place + glm::vec3(-2, 1, 0));
    QuarTransformAspect(all, victim).SetWorldPosition(place + glm::vec3(2, 1, 0));
    all.Remove<InvincibilityData>(victim); // from the safe zone
    // The push is made by hand: the affector says who did it, and the speed along -z sends the
    // barrel off between the two.
    all.Get<AffectionData>(barrels[0]).Affector = pusher;
    all.Get<PhysicsVelocity>(barrels[0]).Linear = {0, 0, -4};
    int hp = all.Get<HpData>(victim).Hp, pushersHp = all.Get<HpData>(pusher).Hp;
    match.StepSeconds(2.5f);
    // Over 300 health must go, while the pusher, just as near, keeps all of his.
    EXPECT_LT(all.Get<HpData>(victim).Hp, hp - 300);
    EXPECT_EQ(all.Get<HpData>(pusher).Hp, pushersHp);
    // More than one barrel must name the pusher, though he touched a single one: the owner is
    // handed on along the chain.
    EXPECT_GT(
        std::count_if(barrels.begin(), barrels.end(),
                      [&](Entity barrel) { return all.Get<ForceExplosionOwner>(barrel).Owner == pusher; }),
        1);
}

TEST(Arena, PerksOfTheRecordChangeHeroes) {
    // Pairs of perk id and level, given to both heroes alike. Each expectation below reads the
    // hero or ability that one of them changes.
    ArenaMatch match({ArenaMatch::Kestrel, ArenaMatch::Bulwark}, false, {{1, 2}, {2, 5}, {3, 2}, {4, 5}});
    EntityManager& all = match.All;
    std::vector<Entity> heroes = match.Heroes();
    EXPECT_FLOAT_EQ(all.Get<BuffableHeroSpeedData>(heroes[0]).RunBuffableSpeedData.ForwardValue.Value(),
                    6.6f * 1.06f);
    // Without perks it is 1575; a tenth more makes 1732.5, and the fraction is dropped.
    EXPECT_EQ(all.Get<HpData>(heroes[1]).MaxHp, 1732);
    std::map<int, float> fireRates, cooldowns;
    // No time has passed since the start, so the heroes still wait for their spawn, and disabled
    // entities have to be included.
    for (auto [ability, data] : all.Each<const AbilityImmutableData, IncludeDisabled>()) {
        cooldowns[data.AbilityId] = data.Cooldown;
        if (auto* weapon = all.Find<WeaponImmutableData>(ability))
            fireRates[data.AbilityId] = weapon->FireRate;
    }
    EXPECT_FLOAT_EQ(fireRates[2001], 12);
    EXPECT_FLOAT_EQ(cooldowns[2004], 5.6f);
}

TEST(Arena, EveryKillOfALongDuelIsOneDeathOneCreditAndOneSpawn) {
    // Seeded before the match is built, so that its random choices are the same on every run.
    Engine::Random::Seed(1);
    ArenaMatch match({ArenaMatch::Kestrel, ArenaMatch::Bulwark});
    match.Log.Take();
    EntityManager& all = match.All;
    all.GetSingleton<CapturePointScoreData>().TickDuration = 1000; // the clock ends the match
    std::vector<Entity> heroes = match.Heroes();
    Fighter fighters[] = {{match, heroes[0]}, {match, heroes[1]}};
    int deaths[2] = {}, stepsDown[2] = {};
    bool isAlive[2] = {};
    for (int step = 0; !match.Result; step++) {
        // A limit of 250 seconds of match time, in case no result ever comes.
        ASSERT_LT(step, 50 * 250);
        for (int i : {0, 1})
            fighters[i].Fight(heroes[1 - i], step);
        match.Step();
        for (int i : {0, 1}) {
            glm::vec3 place = match.Position(heroes[i]);
            ASSERT_TRUE(std::isfinite(place.x + place.y + place.z)) << step;
            ASSERT_TRUE(place.y > -0.1f && place.y < 12) << step << ": " << place.y;
            // Counts the steps in a row without the default body state and starts again at 0 once
            // he is up. Lying for 8 seconds, 400 steps, means he is stuck.
            bool isUp = all.Get<BodyStateData>(heroes[i]).CurrentState == EBodyState::Default;
            stepsDown[i] = isUp ? 0 : stepsDown[i] + 1;
            ASSERT_LT(stepsDown[i], 50 * 8) << step;
            // The exchange stores the new state and returns the old one, so a death counts once,
            // on the step from alive to dead. Both start as not alive, so waiting for the first
            // spawn isn't a death.
            bool wasAlive = std::exchange(isAlive[i], HpDataUtils::IsAlive(all.Get<HpData>(heroes[i])));
            deaths[i] += wasAlive && !isAlive[i];
        }
    }
    for (int i : {0, 1}) {
        EXPECT_EQ(match.Result->PlayerResults[i].Deaths, deaths[i]);
        EXPECT_EQ(match.Result->PlayerResults[1 - i].Eliminations, deaths[i]);
        // Every death had a spawn before it, and whoever is alive at the end has had one more: 3
        // deaths make 4 spawns if he stands, 3 if he doesn't.
        EXPECT_EQ(all.Get<PlayerData>(match.PlayerOf(heroes[i])).RespawnCounter, deaths[i] + isAlive[i]);
        EXPECT_GT(deaths[i], 2) << "each has a chance";
    }
    EXPECT_THAT(match.Log.Take(), IsEmpty());
}
