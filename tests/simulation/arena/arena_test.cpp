/*
 * Plays whole matches on the packaged arenas and checks what becomes of heroes, bases, barrels,
 * chests and perks. The tests build an ArenaMatch, let simulated time pass with Step or
 * StepSeconds and read the outcome from components through its EntityManager. Requests, damage and
 * moved bodies take effect while the match is stepped, so steps come between a cause and its
 * check. Heroes are protected in their bases, so where one is to be hurt his InvincibilityData is
 * removed or he walks out first. Taking the log empties it, and a later look finds only newer
 * lines.
 */
#include <gmock/gmock.h>

#include "engine/physics/body.h"
#include "simulation/abilities/ability_utils.h"
#include "simulation/basics/entity_names.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/combat/invincibility.h"
#include "simulation/combat/weapon_data.h"
#include "simulation/hazards/breakable_object_data.h"
#include "simulation/hazards/explosive_data.h"
#include "simulation/heroes/change_hero.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/consumable_data.h"
#include "simulation/shared/effect_data.h"
#include "simulation/shared/level_data.h"
#include "tests/simulation/fixtures/arena_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(Arena, AMatchBegins) {
    ArenaMatch match({Packaged::Kestrel, Packaged::Bulwark});
    // These three lines belong to every start. Taking them here lets the last check of the test
    // demand an empty log.
    EXPECT_THAT(match.Log.Take(), ElementsAre("EntryCreator Init", "EntryCreator Init", "create players"));
    EntityManager& all = match.All;
    std::vector<Entity> heroes = match.Heroes();
    ASSERT_EQ(heroes.size(), 2u);
    EXPECT_EQ(all.Get<HpData>(heroes[1]).MaxHp, 1442);
    EXPECT_EQ(EntityUtils::GetDebugName(all, heroes[0]).substr(0, 16), "Player_1_Kestrel");
    EXPECT_TRUE(all.IsDisabled(heroes[0])) << "it waits for its spawn";
    EXPECT_EQ(all.Get<NetworkData>(all.SingletonEntity<CapturePointData>()).Id, 2046);
    Entity level = all.SingletonEntity<EnvironmentData>();
    EXPECT_EQ(all.Get<TeamData>(level).Team, Team::Unknown);
    EXPECT_TRUE(all.Has<Buffer<PlayWorldEffectData>>(level)) << "it can play effects anywhere";
    EXPECT_FALSE(all.Has<SpawnPointData>(level)) << "the places of a level aren't the level";
    // Goes through everything that is synchronized, disabled things too, and demands the tag of an
    // enabled state. The thing's name is printed, since the loop alone wouldn't tell which one
    // lacks it.
    for (auto [thing] : all.Each<With<SyncPositionTag, NetworkData>, IncludeDisabled>())
        EXPECT_TRUE(all.Has<EnabledStateTag>(thing))
            << std::string_view(all.Name(thing)) << " moves, and nobody is told";

    match.StepSeconds(3.2f);
    for (Entity hero : heroes) {
        EXPECT_FALSE(all.IsDisabled(hero));
        EXPECT_TRUE(HpDataUtils::IsAlive(all.Get<HpData>(hero)));
        EXPECT_TRUE(all.Get<PlayerData>(match.PlayerOf(hero)).Active);
    }
    // The bases lie at opposite ends of the x axis: the first hero's beyond -25, the second's
    // beyond 25.
    EXPECT_LT(match.Position(heroes[0]).x, -25);
    EXPECT_GT(match.Position(heroes[1]).x, 25);
    // Two more seconds let them drop to the ground, where a standing hero's position is at a
    // height of 1.
    match.StepSeconds(2);
    for (Entity hero : heroes)
        EXPECT_NEAR(match.Position(hero).y, 1, 0.05f);
    EXPECT_THAT(match.Log.Take(), IsEmpty());
}

TEST(Arena, WhoOnlyRunsAheadLeavesHisBase) {
    // Eight heroes fill all the spawn points of each level, so every way out of a base is tried.
    for (int level : {ArenaMatch::Arena, ArenaMatch::MovingPointArena, ArenaMatch::FlashPointArena,
                      ArenaMatch::GemArena}) {
        ArenaMatch match(std::vector<ArenaMatch::Player>(8, Packaged::Kestrel), false,
                         MatchModifierType::None, level);
        match.StepSeconds(4);
        std::vector<Entity> heroes = match.Heroes(), points = match.All.Each<With<SpawnPointData>>().ToList();
        // The loops below use one index for both lists, so unequal sizes have to end the test
        // here.
        ASSERT_EQ(points.size(), heroes.size());
        for (std::size_t i = 0; i < points.size(); i++) {
            QuarTransformAspect point(match.All, points[i]);
            // Hero i needn't have spawned at point i. Each is therefore moved to the point with
            // his own index before he starts.
            QuarTransformAspect(match.All, heroes[i]).SetWorldPosition(point.WorldPosition());
            // Movement is relative to the rotation, so {0, 1} with the point's yaw means straight
            // ahead from where the point looks. The input is set once and holds for the three
            // seconds.
            match.All.Get<PlayerInputData>(match.PlayerOf(heroes[i])) = {
                .Movement = {0, 1}, .Rotation = Math::ToEuler(point.WorldRotation()).y, .Active = true};
        }
        match.StepSeconds(3);
        for (std::size_t i = 0; i < points.size(); i++) {
            glm::vec3 start = match.Position(points[i]);
            // Only the way along x counts, and without its sign, because the two teams run in
            // opposite directions.
            EXPECT_GT(std::abs(match.Position(heroes[i]).x - start.x), 12)
                << "level " << level << ", from " << start.x << " " << start.z;
        }
    }
}

TEST(Arena, NobodyIsHurtInHisBase) {
    ArenaMatch match({Packaged::Kestrel, Packaged::Bulwark});
    match.StepSeconds(4);
    Entity victim = match.Heroes()[0];
    int hp = match.All.Get<HpData>(victim).Hp;
    // Deals 100 and gives the loss since the beginning of the test, not that of this blow alone.
    // The last call can expect exactly 100 only because the two before it left him unhurt.
    auto hit = [&] {
        HpDataUtils::AddDamage(match.All, victim, match.Heroes()[1], {}, Damage(100),
                               ImpactSource::Projectile);
        match.Step();
        return hp - match.All.Get<HpData>(victim).Hp;
    };
    EXPECT_EQ(hit(), 0);
    // Being knocked down mustn't end the protection: he is hit a second time while he still lies
    // in his base.
    BodyStateUtils::TryFall(match.All, victim, 5, true);
    match.StepSeconds(4);
    EXPECT_EQ(hit(), 0) << "he lies there";
    match.StepSeconds(3);
    // Steering is renewed before each step until he has left the base, where the same blow counts
    // in full.
    for (int step = 0; step < 250; step++) {
        match.Steer(victim, {-20, 0, -8}, {0, 0, 0});
        match.Step();
    }
    EXPECT_EQ(hit(), 100);
}

TEST(Arena, BarrelsExplodeOneAfterTheOtherInTheNameOfWhoeverPushedTheFirst) {
    ArenaMatch match({Packaged::Kestrel, Packaged::Bulwark}, false, MatchModifierType::ExplosiveBarrels);
    EntityManager& all = match.All;
    match.StepSeconds(4);
    auto isArmed = [&](Entity barrel) { return all.Get<ExplosionBarrelDynamicData>(barrel).CanExplode; };
    std::vector<Entity> barrels = all.Each<With<ExplosionBarrelDynamicData>>().ToList();
    // The test reads the first barrel by index and wants a chain, for which it asks for three at
    // least.
    ASSERT_GE(barrels.size(), 3u);
    EXPECT_TRUE(std::all_of(barrels.begin(), barrels.end(), isArmed));

    // Nobody shoots: that would push barrels too.
    for (Entity weapon : all.Each<With<WeaponImmutableData>>().ToList())
        all.Remove<ActiveAbilityData>(weapon);
    // Pusher and victim stand equally far from the barrel, 2 to either side. If only the victim is
    // hurt, it is the ownership that spares the pusher and not the distance.
    Entity pusher = match.Heroes()[0], victim = match.Heroes()[1];
    glm::vec3 place = match.Position(barrels[0]);
    QuarTransformAspect(all, pusher).SetWorldPosition(place + glm::vec3(-2, 1, 0));
    QuarTransformAspect(all, victim).SetWorldPosition(place + glm::vec3(2, 1, 0));
    all.Remove<InvincibilityData>(victim); // from the safe zone
    // Nobody really touches the barrel. Naming the affector and giving it a speed does what a push
    // would, without the chance of a real collision.
    all.Get<AffectionData>(barrels[0]).Affector = pusher;
    all.Get<PhysicsVelocity>(barrels[0]).Linear = {0, 0, -4};
    int hp = all.Get<HpData>(victim).Hp, pushersHp = all.Get<HpData>(pusher).Hp;
    match.StepSeconds(2.5f);
    EXPECT_LT(all.Get<HpData>(victim).Hp, hp - 300);
    EXPECT_EQ(all.Get<HpData>(pusher).Hp, pushersHp);
    // The barrel pushed first accounts for one. A count above 1 means that the pusher's name was
    // passed on to barrels he never touched.
    EXPECT_GT(
        std::count_if(barrels.begin(), barrels.end(),
                      [&](Entity barrel) { return all.Get<ForceExplosionOwner>(barrel).Owner == pusher; }),
        1);
}

TEST(Arena, ChestsBreakIntoTheirParts) {
    ArenaMatch match({Packaged::Kestrel, Packaged::Bulwark});
    EntityManager& all = match.All;
    match.StepSeconds(4);
    std::vector<Entity> chests = all.Each<With<BreakableObjectTag, HpData>>().ToList();
    ASSERT_EQ(chests.size(), 2u);
    Entity chest = chests[0];
    glm::vec3 place = match.Position(chest);
    EXPECT_NEAR(place.y, 2.4f, 0.05f) << "it stands on the balcony";
    // The parts exist from the beginning, disabled. Breaking swaps the states: the chest is
    // disabled, its parts are enabled at its place.
    const auto& parts = all.Get<Buffer<BreakableObjectBrokenPart>>(chest);
    ASSERT_EQ(parts.size(), 2u);
    for (const auto& part : parts)
        EXPECT_TRUE(all.IsDisabled(part.Entity));

    HpDataUtils::AddDamage(all, chest, match.Heroes()[0], {}, Damage(300), ImpactSource::Projectile);
    match.Step(3);
    EXPECT_TRUE(all.IsDisabled(chest));
    for (const auto& part : parts) {
        EXPECT_FALSE(all.IsDisabled(part.Entity));
        EXPECT_TRUE(all.Has<NetworkData>(part.Entity));
        EXPECT_LT(glm::distance(match.Position(part.Entity), place), 0.5f);
    }
    // The limit grows only from 0.5 to 0.6 in three seconds, so parts that are flung about fail
    // here.
    match.StepSeconds(3);
    for (const auto& part : parts)
        EXPECT_LT(glm::distance(match.Position(part.Entity), place), 0.6f) << "they fall apart, nothing more";
    // The log wasn't taken before, so it still holds the three lines of the start; a fourth would
    // come from the breaking.
    EXPECT_THAT(match.Log.Take(), ElementsAre("EntryCreator Init", "EntryCreator Init", "create players"));
}

TEST(Arena, TheDeadExplodeBeforeTheyComeBack) {
    ArenaMatch match({Packaged::Kestrel, Packaged::Bulwark}, false, MatchModifierType::ExplosionOnDeath);
    EntityManager& all = match.All;
    match.StepSeconds(4);
    // With their weapons inactive the heroes don't shoot at each other, and a loss of the enemy's
    // health can only come from the explosion.
    for (Entity weapon : all.Each<With<WeaponImmutableData>>().ToList())
        all.Remove<ActiveAbilityData>(weapon);
    Entity victim = match.Heroes()[0], enemy = match.Heroes()[1];
    Entity ragdoll = all.Get<RagdollEntityData>(victim).Entity;
    // The second round shows that the first left nothing behind that would keep the ragdoll or the
    // timer from working again.
    for (int death = 0; death < 2; death++) {
        QuarTransformAspect(all, victim).SetWorldPosition({-20, 1, -8});
        QuarTransformAspect(all, enemy).SetWorldPosition({-18, 1, -8});
        all.Remove<InvincibilityData>(enemy); // from the safe zone
        HpDataUtils::AddDamage(all, victim, enemy, {}, Damage(10000), ImpactSource::Projectile, true);
        // Counted from the death, the enemy is unhurt at 1.4 seconds, hurt at 1.6, and the ragdoll
        // is gone at 1.8 while the victim is still dead. At 9.8 seconds he lives again.
        int hp = all.Get<HpData>(enemy).Hp;
        match.StepSeconds(1.4f);
        EXPECT_FALSE(all.IsDisabled(ragdoll));
        EXPECT_EQ(all.Get<HpData>(enemy).Hp, hp);
        match.StepSeconds(0.2f);
        EXPECT_LT(all.Get<HpData>(enemy).Hp, hp - 100);
        match.StepSeconds(0.2f);
        EXPECT_TRUE(all.IsDisabled(ragdoll));
        EXPECT_FALSE(HpDataUtils::IsAlive(all.Get<HpData>(victim)));
        match.StepSeconds(8);
        EXPECT_TRUE(HpDataUtils::IsAlive(all.Get<HpData>(victim)));
        EXPECT_FALSE(all.Has<ExplosionOnDeathTimer>(victim));
    }
}

TEST(Arena, PerksOfTheRecordChangeHeroes) {
    // Plays no time at all: perks are already in the numbers once the match is built. The four
    // values are copied into a vector, so they outlast the match that is destroyed on return.
    auto numbersOf = [](const std::vector<ArenaMatch::Player>& players) {
        ArenaMatch match(players);
        EntityManager& all = match.All;
        Entity kestrel = match.Heroes()[0], bulwark = match.Heroes()[1];
        return glm::vec4(all.Get<BuffableHeroSpeedData>(kestrel).RunBuffableSpeedData.ForwardValue.Value(),
                         all.Get<WeaponImmutableData>(match.AbilityOf(kestrel, Packaged::Carbine)).FireRate,
                         all.Get<HpData>(bulwark).MaxHp,
                         all.Get<AbilityImmutableData>(match.AbilityOf(bulwark, Packaged::Salvo)).Cooldown);
    };
    std::vector<ArenaMatch::Player> players{Packaged::Kestrel, Packaged::Bulwark};
    glm::vec4 plain = numbersOf(players);
    players[0].Perks = {{9112, 3}, {9111, 5}};
    players[1].Perks = {{9212, 5}, {9222, 5}};
    // Vectors divide component by component, which turns two sets of numbers into four factors.
    // Bulwark's 1442 health times 1.1 is 1586.2; kept as 1586 it gives 1.0999, well within the
    // tolerance of 0.001.
    glm::vec4 factors = numbersOf(players) / plain, expected(1.06f, 1.3f, 1.1f, 0.8f);
    for (int i = 0; i < 4; i++)
        EXPECT_NEAR(factors[i], expected[i], 0.001f) << i;
}

TEST(Arena, APlayerComesBackAsAnotherOfHisHeroes) {
    // The first player brings two heroes. They take the first two places in the list of heroes,
    // and the opponent comes third.
    ArenaMatch match({std::vector{Packaged::Willow, Packaged::Shrike}, Packaged::Bulwark});
    match.Log.Take();
    EntityManager& all = match.All;
    std::vector<Entity> heroes = match.Heroes();
    Entity willow = heroes[0], shrike = heroes[1], player = match.PlayerOf(willow);
    ASSERT_EQ(match.PlayerOf(shrike), player);
    // Counts the hero's abilities that are active under this player's network id, so one that is
    // active for somebody else doesn't count.
    auto abilitiesInPlay = [&](Entity hero) {
        int count = 0;
        for (auto [ability, owner, active] :
             all.Each<const OwnerCharacterImmutableData, const ActiveAbilityData>())
            count += owner.Entity == hero && active.PlayerNetworkId == all.Get<NetworkData>(player).Id;
        return count;
    };
    // Checks both sides of a change: the one hero is controlled, alive and has his abilities, the
    // other has lost them and left no ragdoll. It also steps the match while it steers the hero,
    // so time passes with each call.
    auto expectInPlay = [&](Entity hero, Entity other) {
        EXPECT_EQ(all.Get<ControllableEntityData>(player).Entity, hero);
        EXPECT_TRUE(all.Has<ControlledHeroData>(hero));
        EXPECT_FALSE(all.Has<ControlledHeroData>(other));
        EXPECT_TRUE(HpDataUtils::IsAlive(all.Get<HpData>(hero)));
        EXPECT_GT(abilitiesInPlay(hero), 1) << "more than his weapon";
        EXPECT_EQ(abilitiesInPlay(other), 0);
        EXPECT_TRUE(all.IsDisabled(all.Get<RagdollEntityData>(other).Entity)) << "nobody lies about";
        glm::vec3 place = match.Position(hero);
        match.Steer(hero, place + glm::vec3(5, 0, 0), {0, 0, 0});
        match.Step(25);
        EXPECT_GT(match.Position(hero).x, place.x + 1) << "it obeys its player";
    };

    match.StepSeconds(1);
    // The first choice goes through the same request as a later change.
    ChangePlayerHeroRequestUtils::AddRequest(all, player, willow);
    match.StepSeconds(9.5f);
    expectInPlay(willow, shrike);
    Entity brambles = match.AbilityOf(willow, Packaged::Brambles);
    // The ability is used while she is still in play; the mine it leaves is needed after the
    // change.
    AbilityUtils::AddUseRequest(all, brambles, true);
    match.StepSeconds(1.5f);
    all.Remove<InvincibilityData>(willow);
    HpDataUtils::AddDamage(all, willow, heroes[2], {}, Damage(5000), ImpactSource::Projectile);
    match.StepSeconds(2);
    // She is dead by now, and the request decides who comes back in her place.
    ChangePlayerHeroRequestUtils::AddRequest(all, player, shrike);
    match.StepSeconds(3.5f);
    expectInPlay(shrike, willow);
    // What she has sown still works.
    Entity mine = all.Get<ConsumableEntitiesData>(brambles).Entities[0], victim = heroes[2];
    int hp = all.Get<HpData>(victim).Hp;
    // The victim is still whole apart from this protection, which would hide what the mine does to
    // him.
    all.Remove<InvincibilityData>(victim);
    QuarTransformAspect(all, victim).SetWorldPosition(match.Position(mine) + glm::vec3(0, 1, 0));
    match.StepSeconds(1);
    EXPECT_LT(all.Get<HpData>(victim).Hp, hp - 50);
    EXPECT_THAT(match.Log.Take(), IsEmpty());
}

TEST(Arena, BotsChooseTheirFirstHeroesOneAfterTheOther) {
    std::vector<int> heroes{Packaged::Kestrel, Packaged::Corona, Packaged::Wisp};
    ArenaMatch match({heroes, heroes, heroes, heroes}, true);
    // Collects the different numbers of heroes in play that were seen after any step, in ascending
    // order.
    std::set<std::size_t> counts;
    for (int step = 0; step < 50 * 10; step++) {
        match.Step();
        // A chosen hero may still wait for his spawn, so disabled ones count as well.
        counts.insert(match.All.Each<With<ControlledHeroData>, IncludeDisabled>().Count());
        if (step == 50) {
            EXPECT_THAT(counts, ElementsAre(0)) << "people choose first";
        }
    }
    // Were all four chosen at once, the set would hold only 0 and 4. Four different numbers need
    // at least two in between.
    EXPECT_GE(counts.size(), 4u);
}
