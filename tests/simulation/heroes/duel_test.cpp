// Heroes with bodies and ragdolls who die at all times, and must always come back whole.
#include "simulation/basics/teams.h"
#include "simulation/combat/match_log.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/player_data.h"
#include "tests/simulation/fixtures/hero_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

// Puts two players of opposing teams twenty units apart, so that one can be killed by the other
// again and again. The members build on one another in the order of their declaration: World must
// exist before All refers to its entities, and Victim before Player is read from it, so they can't
// be reordered freely.
struct Duel : testing::Test {
    HeroWorld World{{"TeleportationTagCleanupSystem", "AnimationRequestCleanupSystem"},
                    {"RespawnSystem"},
                    {"HpSystem", "MasterHpSystem", "CharacterDeactivationSystem"}};
    EntityManager& All = World.Entities;
    Entity Level = All.Create(EnvironmentData{}, Buffer<MatchLogInfoData>(), EliminationSettings{},
                              SpawnPointTimers{.RespawnTime = 1});
    Entity Floor = World.AddFloor();
    Entity Killer = AddPlayerWithHero(1, Team::Team1, {-10, HeroWorld::Height, 0});
    Entity Victim = AddPlayerWithHero(2, Team::Team2, {10, HeroWorld::Height, 0});
    Entity Player = All.Get<OwnerPlayerEntityData>(Victim).Entity;

    // Gives back the hero, not the player. The two are tied in both directions, by
    // OwnerPlayerEntityData on the hero and ControllableEntityData on the player. Players 1 and 2
    // get heroes 11 and 12, so the ids don't collide. The team's spawn point lies where the hero
    // starts, and ExpectWhole relies on that.
    Entity AddPlayerWithHero(int id, Team team, glm::vec3 place) {
        Entity player =
            All.Create(NetworkData{id}, TeamData{team}, PlayerData{.Active = true}, PlayerInputData{},
                       PlayerBattleStatsData{}, PlayerImmutableData{.LogEntity = All.Create()});
        Entity hero = World.AddHero(place);
        All.Add<CharacterTag>(hero);
        All.Add<EnabledStateTag>(hero);
        All.Add(hero, NetworkData{id + 10});
        All.Add(hero, TeamData{team});
        All.Add(hero, OwnerPlayerEntityData{player});
        All.Add(hero, HeroImmutableData{});
        All.Add(hero, HealthRegenerationData{.StartDelay = 100, .Timer = 100});
        All.Add(hero, BuffableHeroSpeedData{});
        All.Add(hero, TeleportationTag{});
        World.AddRagdoll(hero);
        All.Add(player, ControllableEntityData{.Entity = hero});
        All.Create(TeamData{team}, SpawnPointData{}, LocalTransform{place}, LocalToWorld{});
        return hero;
    }
    /// Once the ragdolls are put together, their parts can be hurt as well.
    void SetUp() override {
        // HpSystem rests for the first step because health made by then may not have a linked
        // change buffer until the loop below has called Init.
        World.FindSystem("HpSystem")->Enabled = false;
        World.Step();
        World.FindSystem("HpSystem")->Enabled = true;
        // Disabled entities are included because ragdoll parts are switched off while their hero
        // is on his feet.
        for (auto [entity, hp] : All.Each<const HpData, IncludeDisabled>()) {
            All.GetOrAdd<SceneTag>(entity);
            if (!hp.HealthChangeBuffer.IsLinked()) HpDataUtils::Init(All, entity);
        }
    }

    int Count(MatchLogType type) {
        int count = 0;
        for (const MatchLogInfoData& record : All.Get<Buffer<MatchLogInfoData>>(Level))
            count += record.LogType == type;
        return count;
    }
    int Spawns() { return All.Get<PlayerData>(Player).RespawnCounter; }
    void ExpectWhole() {
        EXPECT_EQ(All.Get<HpData>(Victim).Hp, 100);
        EXPECT_EQ(All.Get<BodyStateData>(Victim).CurrentState, EBodyState::Default);
        EXPECT_TRUE(All.Get<BodyStateData>(Victim).IsCapsuleEnabled);
        EXPECT_FALSE(All.Has<IncapacitatedTag>(Victim));
        EXPECT_FALSE(All.Has<AimIgnoreTag>(Victim));
        EXPECT_FALSE(All.IsDisabled(Victim));
        EXPECT_LT(glm::distance(World.Position(Victim), glm::vec3(10, HeroWorld::Height, 0)), 0.1f);
        auto& ragdoll = All.Get<RagdollEntityData>(Victim);
        for (const BodyPartData& part : All.Get<RagdollChildEntityData>(ragdoll.Entity))
            EXPECT_TRUE(All.IsDisabled(part.Entity));
    }
};

} // namespace

TEST_F(Duel, EveryKillIsOneDeathOneCreditAndOneSpawn) {
    World.StepSeconds(0.5f);
    int kills = 0;
    // Five respawn times and four down times make 20 kills of the same victim, so whatever one
    // life leaves behind is carried into the next.
    for (float respawnTime : {0.0f, 0.02f, 0.04f, 0.1f, 1.0f}) {
        All.Get<SpawnPointTimers>(Level).RespawnTime = respawnTime;
        // Standing, just knocked down, lying, getting up.
        for (float downTime : {0.0f, 0.02f, 0.3f, 0.6f}) {
            SCOPED_TRACE(testing::Message() << respawnTime << " s after " << downTime << " s");
            // The fall is asked for with 0.4 s: at 0.02 and 0.3 s he is still down, at 0.6 s that
            // time is over.
            if (downTime > 0) BodyStateUtils::TryFall(All, Victim, 0.4f);
            World.StepSeconds(downTime);
            // 100 is his full health, so a single hit has to bring him to exactly 0.
            HpDataUtils::AddDamage(All, Victim, Killer, {}, Damage(100), ImpactSource::Projectile);
            World.Step();
            kills++;
            EXPECT_EQ(All.Get<HpData>(Victim).Hp, 0);
            // The extra 1.5 s give him time to settle after the spawn, and would also reveal a
            // second one.
            World.StepSeconds(respawnTime + 1.5f);
            EXPECT_EQ(Spawns(), kills);
            ExpectWhole();
        }
    }
    EXPECT_EQ(Count(MatchLogType::Elimination), kills);
    EXPECT_EQ(Count(MatchLogType::FinishHit), kills);
}
