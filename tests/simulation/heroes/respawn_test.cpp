/*
 * Checks the way from death to spawn: who may return, when, at which place and in what condition,
 * and when a player may swap his hero. The tests bring about a death with Kill, or skip it with
 * Wait, then step a small match and read the components that the systems left behind. Steps are
 * counted closely, since a spawn that comes too early, too late or twice is an error here.
 * Refusals are checked through the log as well as through the unchanged state.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "simulation/combat/explosion_data.h"
#include "simulation/combat/invincibility.h"
#include "simulation/physics/default_collision_filter.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/match_entities.h"
#include "simulation/shared/ragdoll_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/small_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

struct RespawnTest : testing::Test {
    SmallMatch Match{"RespawnSystem", "ChangePlayerHeroSystem",     "SpawnPointSystem", "SafeZoneSystem",
                     "HpSystem",      "CharacterDeactivationSystem"};
    EntityManager& All = Match.All;
    Entity Hero = Match.AddPlayerWithHero(Team::Team1);
    Entity Player = Match.PlayerOf(Hero);

    int Spawns() { return All.Get<PlayerData>(Player).RespawnCounter; }
    // The damage of 1000 is far above a health of 100, and the hit names no attacker. The step
    // taken here counts towards the respawn time, so callers begin one step after the hit.
    void Kill() {
        Match.Hit(Hero, {}, 1000);
        Match.Step();
    }
    // Makes the player due for a spawn at the next step without killing his hero. A finished spawn
    // switches RespawnData off, hence the explicit switching on when this is called again. With no
    // spawn point given, one is searched for.
    void Wait(Entity spawnPoint = {}) {
        All.Add(Player, RespawnData{.SpawnPointEntity = spawnPoint});
        All.SetEnabled<RespawnData>(Player, true);
    }
    glm::vec3 Place() { return All.Get<LocalTransform>(Hero).Position; }
};

} // namespace

TEST_F(RespawnTest, HeroComesBackWhole) {
    // The other team's place comes first in order, so taking the first place found would put the
    // hero at x = 50.
    Match.AddSpawnPoint(Team::Team2, {50, 0, 0});
    Match.AddSpawnPoint(Team::Team1, {3, 1, -4}, 270);
    All.Add(Hero, DefaultCollisionFilterData{{1, 2, 3}});
    // The collider collides with nothing until the spawn copies the default filter {1, 2, 3} back
    // into it.
    All.Get<PhysicsCollider>(Hero).Filter = CollisionFilter::Zero();
    Kill();
    // These leftovers are added after the hit, so that the spawn itself has to clear them.
    All.Add<IncapacitatedTag>(Hero);
    All.Add<AimIgnoreTag>(Hero);
    All.Get<BodyStateData>(Hero).CurrentState = EBodyState::Ragdoll;
    All.Get<PhysicsVelocity>(Hero).Linear.x = 5;
    // Together with the step in Kill this makes five steps without a spawn; two more have to bring
    // it.
    Match.Step(4);
    EXPECT_EQ(Spawns(), 0);
    EXPECT_EQ(Match.Hp(Hero).Hp, 0);
    Match.Step(2);
    EXPECT_EQ(Spawns(), 1);
    EXPECT_EQ(Match.Hp(Hero).Hp, 100);
    EXPECT_EQ(Place(), glm::vec3(3, 1, -4));
    EXPECT_EQ(All.Get<PhysicsVelocity>(Hero).Linear.x, 0);
    EXPECT_EQ(All.Get<PhysicsCollider>(Hero).Filter, (CollisionFilter{1, 2, 3}));
    // The spawn asks for a standing body through TargetState, so that is what is compared, not the
    // CurrentState set above.
    EXPECT_EQ(All.Get<BodyStateData>(Hero).TargetState, EBodyState::Default);
    EXPECT_FALSE(All.Has<IncapacitatedTag>(Hero));
    EXPECT_FALSE(All.Has<AimIgnoreTag>(Hero));
    EXPECT_TRUE(All.IsEnabled<ActiveHeroTag>(Hero));
    EXPECT_TRUE(All.Get<PlayerData>(Player).Active);
    EXPECT_FALSE(All.IsEnabled<RespawnData>(Player));
    EXPECT_TRUE(All.IsEnabled<SyncRespawnData>(Player));
    // The 270 degrees of the spawn point must reach the synced data, the player's input and the
    // hero's copy of that input, or they would disagree about where he faces.
    EXPECT_NEAR(All.Get<SyncRespawnData>(Player).RespawnRotation, 270, 1e-3);
    EXPECT_NEAR(All.Get<PlayerInputData>(Player).Rotation, 270, 1e-3);
    EXPECT_NEAR(All.Get<ControlledHeroData>(Hero).InputData.Rotation, 270, 1e-3);
    // RespawnData is off by now, so further steps mustn't spawn him again.
    Match.Step(20);
    EXPECT_EQ(Spawns(), 1);
}

TEST_F(RespawnTest, WhoComesBackAtOnceDoesntFallAnyMore) {
    Match.AddSpawnPoint(Team::Team1, {});
    // Without any waiting time, the fall asked for at death and the spawn are just one step apart.
    // The spawn has to replace the pending Ragdoll target, or the revived hero would still drop.
    All.Get<SpawnPointTimers>(Match.Level).RespawnTime = 0;
    Kill();
    EXPECT_EQ(All.Get<BodyStateData>(Hero).TargetState, EBodyState::Ragdoll);
    Match.Step();
    EXPECT_EQ(Match.Hp(Hero).Hp, 100);
    EXPECT_EQ(All.Get<BodyStateData>(Hero).TargetState, EBodyState::Default);
}

TEST_F(RespawnTest, FreePlacesComeFirst) {
    // The x of each place is its name in this test: the hero's x tells which of the four was
    // chosen.
    Entity busy = Match.AddSpawnPoint(Team::Team1, {1, 0, 0});
    Entity occupied = Match.AddSpawnPoint(Team::Team1, {2, 0, 0});
    Entity blocked = Match.AddSpawnPoint(Team::Team1, {3, 0, 0});
    Entity free = Match.AddSpawnPoint(Team::Team1, {4, 0, 0});
    All.Add<BlockFindSpawnPointTag>(blocked);
    Entity other = Match.AddPlayerWithHero(Team::Team2);
    // Ten units of height don't count, and the horizontal distance of 0.9 is too little, so the
    // place at x = 2 is taken.
    All.Get<LocalTransform>(other).Position = {2, 10, 0.9f};
    // Ten rounds make it unlikely that a choice left to chance passes. Using a place starts its
    // timer, so both timers are set anew in each round.
    for (int i = 0; i < 10; i++) {
        All.Get<SpawnPointData>(busy).ReadyTimer = 1;
        All.Get<SpawnPointData>(free).ReadyTimer = 0;
        Wait();
        Match.Step();
        ASSERT_EQ(Place().x, 4);
        // Moved away, the hero can't pass the next round merely by having stayed where he was.
        All.Get<LocalTransform>(Hero).Position.x = 100;
    }
    EXPECT_NEAR(All.Get<SpawnPointData>(free).ReadyTimer, 0.98, 1e-6);
    Match.Step(60);
    EXPECT_LE(All.Get<SpawnPointData>(free).ReadyTimer, 0);

    All.Get<LocalTransform>(other).Position = {2, 10, 1}; // two radii are enough
    // Now x = 1 isn't ready and x = 3 is blocked, while the other hero is a full unit away from x
    // = 2, which leaves that one.
    All.Destroy(free);
    All.Get<SpawnPointData>(busy).ReadyTimer = 1;
    Wait();
    Match.Step();
    EXPECT_EQ(Place().x, 2);

    // With nothing better left, a place that isn't ready is still used: x = 1 wins over the
    // blocked x = 3.
    All.Destroy(occupied);
    Wait();
    Match.Step();
    EXPECT_EQ(Place().x, 1);
    // The tag keeps a place out of the search but doesn't stop a spawn point that is named
    // directly. The name is cleared by the spawn, so it holds for one spawn.
    Wait(blocked);
    Match.Step();
    EXPECT_EQ(Place().x, 3);
    EXPECT_FALSE(All.Get<RespawnData>(Player).SpawnPointEntity);
}

// A single Wait serves the whole test. Each obstacle leaves the request standing, and the spawn
// follows as soon as the last one is gone.
TEST_F(RespawnTest, WaitsUntilItIsPossible) {
    LogLines lines;
    Wait();
    Match.Step();
    EXPECT_THAT(lines.Take(), ElementsAre(HasSubstr("No spawn point found for ")));
    Match.AddSpawnPoint(Team::Team1, {});
    All.Add<BlockRespawnTag>(Player);
    // These five steps are silent: the next Take finds just the line about the hero, so a blocked
    // respawn isn't logged.
    Match.Step(5);
    EXPECT_EQ(Spawns(), 0);
    All.Remove<BlockRespawnTag>(Player);
    Entity notAHero = All.Create();
    // The real hero is kept aside while the player controls an entity without hero components, and
    // is put back below.
    Entity hero = std::exchange(All.Get<ControllableEntityData>(Player).Entity, notAHero);
    Match.Step();
    EXPECT_THAT(lines.Take(), ElementsAre(HasSubstr(" is not a hero!")));
    All.Get<ControllableEntityData>(Player).Entity = hero;
    Match.Step();
    EXPECT_EQ(Spawns(), 1);
    EXPECT_THAT(lines.Take(), IsEmpty());
}

TEST_F(RespawnTest, HeroIsChangedOnlyBetweenDeathAndSpawn) {
    struct Things {
        Entity Hero, Ability, Explosion, RagdollPart;
    };
    // Gives a hero a worn-out set of belongings: a ragdoll part with IncapacitatedTag, an ability
    // on cooldown with half its charge and without its 3 stacks, and an explosion. A spawn has to
    // put the part and the ability right.
    auto things = [&](Entity hero) {
        Entity part = Match.AddObject();
        All.Add<EnabledStateTag>(part);
        All.Add<IncapacitatedTag>(part);
        All.Add(part, MasterHpData{true, hero});
        All.Add(hero,
                RagdollEntityData{All.Create(RagdollChildEntityData{{.Entity = part}}, EnabledStateTag{})});
        Entity ability =
            All.Create(AbilityImmutableData{.IsActiveOnRespawn = true}, OwnerCharacterImmutableData{hero},
                       AbilityCooldownData{.RemainTime = 9}, UltimateAbilityDynamicData{0.5f},
                       StackImmutableData{3}, StackDynamicData{1, 4}, EnabledStateTag{});
        Entity explosion =
            All.Create(ExplosionImmutableData{}, OwnerCharacterImmutableData{hero}, EnabledStateTag{});
        return Things{hero, ability, explosion, part};
    };
    Match.AddSpawnPoint(Team::Team1, {});
    Things first = things(Hero);
    Things second = things(Match.AddHero(Player));
    auto isOn = [&](Entity entity) { return All.IsEnabled<EnabledStateTag>(entity); };
    auto charge = [&](const Things& hero) {
        return All.Get<UltimateAbilityDynamicData>(hero.Ability).ChargeProgress;
    };
    NetworkDataUtils::CacheNetworkEntities(All, {first.Hero, second.Hero});
    // The first hero counts as the last one spawned. His return therefore keeps the charge of 0.5,
    // while the change to the second hero starts it at 0.
    All.Get<PlayerData>(Player).LastSpawnedEntity = Hero;

    // A request made while the hero lives is dropped, not saved up: after the next death it is
    // still the first hero who returns.
    ChangePlayerHeroRequestUtils::AddRequest(All, Player, second.Hero);
    Match.Step();
    EXPECT_EQ(All.Get<ControllableEntityData>(Player).Entity, Hero);
    EXPECT_FALSE(All.IsEnabled<ChangePlayerHeroRequestData>(Player));

    Kill();
    Match.Step(6);
    EXPECT_EQ(charge(first), 0.5f);
    EXPECT_EQ(All.Get<StackDynamicData>(first.Ability).CurrentStackCount, 3);
    EXPECT_EQ(All.Get<AbilityCooldownData>(first.Ability).RemainTime, 0);
    EXPECT_EQ(All.Get<ActiveAbilityData>(first.Ability).PlayerNetworkId, All.Get<NetworkData>(Player).Id);
    EXPECT_FALSE(All.Has<IncapacitatedTag>(first.RagdollPart));
    EXPECT_TRUE(isOn(first.RagdollPart));

    Kill();
    // This time the request falls between the death and the spawn, so it is granted.
    ChangePlayerHeroRequestUtils::AddRequest(All, Player, second.Hero);
    Match.Step(6);
    EXPECT_EQ(All.Get<PlayerData>(Player).LastSpawnedEntity, second.Hero);
    EXPECT_EQ(charge(second), 0);
    for (Entity entity : {first.Ability, first.RagdollPart})
        EXPECT_FALSE(isOn(entity));
    // The first hero's explosion stays on, unlike his ability and ragdoll part: what he has
    // already set off isn't taken back by the change.
    for (Entity entity : {second.Ability, second.Explosion, second.RagdollPart, first.Explosion})
        EXPECT_TRUE(isOn(entity));
    auto& used = All.Get<PlayerBattleStatsData>(Player).UsedHeroEntities;
    EXPECT_THAT(std::vector(used.begin(), used.end()), ElementsAre(first.Hero, second.Hero));
}

TEST_F(RespawnTest, RefusedChangeLeavesThePlayerHisHero) {
    Entity taken = Match.AddPlayerWithHero(Team::Team1);
    NetworkDataUtils::CacheNetworkEntities(All, {Hero, taken});
    // An inactive player may change heroes, so the refusals below are due to the ids alone.
    All.Get<PlayerData>(Player).Active = false;
    LogLines lines;
    // One id belongs to another player's hero and the other to nobody. Either way the request is
    // used up, the old hero stays under control and one line is logged.
    for (int id : {All.Get<NetworkData>(taken).Id, 12345}) {
        ChangePlayerHeroRequestUtils::AddRequest(All, Player, id);
        Match.Step();
        EXPECT_EQ(All.Get<ControllableEntityData>(Player).Entity, Hero);
        EXPECT_TRUE(All.Has<ControlledHeroData>(Hero));
        EXPECT_FALSE(All.IsEnabled<ChangePlayerHeroRequestData>(Player));
    }
    EXPECT_THAT(lines.Take(), ElementsAre(HasSubstr("already posessed by player with"),
                                          "Character change request failed: no character with networkId "
                                          "12345 found"));
}

TEST_F(RespawnTest, SafeZonesProtectTheLiving) {
    Entity shielded = Match.AddObject(), shortly = Match.AddObject(), steady = Match.AddObject(),
           dead = Match.AddObject(0);
    // The zone grants 3. A longer time of 5 is kept and a shorter one of 1 is raised to 3, but
    // where the first flag is false even the 5 gives way to 3.
    All.Add(shielded, InvincibilityData{true, true, 5});
    All.Add(shortly, InvincibilityData{true, true, 1});
    All.Add(steady, InvincibilityData{false, true, 5});
    All.Create(SafeZoneData{3},
               Buffer<DetectionTriggerStimulus>{{Hero}, {shielded}, {shortly}, {steady}, {dead}});
    Match.Step();
    for (auto [entity, time] : {std::pair(Hero, 3), {shielded, 5}, {shortly, 3}, {steady, 3}}) {
        EXPECT_TRUE(All.Get<InvincibilityData>(entity).NoDamage);
        EXPECT_EQ(All.Get<InvincibilityData>(entity).Time, time);
    }
    EXPECT_FALSE(All.Has<InvincibilityData>(dead));
}
