// Players with their heroes on a level without content, for whichever systems a test runs.
#pragma once

#include "engine/ecs/transform.h"
#include "engine/physics/body.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/change_hero.h"
#include "simulation/combat/health.h"
#include "simulation/combat/hero_tags.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/controls.h"
#include "simulation/framework/match_log.h"
#include "simulation/framework/ownership.h"
#include "simulation/framework/teams.h"
#include "simulation/setup/level_data.h"
#include "simulation/setup/player_data.h"
#include "tests/simulation/test_world.h"

namespace Quarvel::Gameplay::Core::Logic {

// Builds the entities a combat test needs: a level that holds the match log and settings, players,
// heroes tied to them, plain objects with health, and spawn points. The level exists as soon as
// the struct does, before a test steps the world. A hero is an entity of its own that names its
// player in OwnerPlayerEntityData, and it is controlled only once ControllableUtils::Posess has
// joined the two. A test deals damage with Hit, runs the systems with Step, and reads the outcome
// from Hp and Log.
struct SmallMatch : TestWorld {
    // Must stay ahead of Scene and Level: members are initialised in this order, and both are
    // created through it.
    EntityManager& All = Entities;
    Entity Scene = All.Create();
    Entity Level = All.Create(EnvironmentData{}, Buffer<MatchLogInfoData>{}, EliminationSettings{},
                              SpawnPointTimers{.SpawnPointBusyTime = 1, .RespawnTime = 0.1f});

    SmallMatch(std::initializer_list<Engine::Place> systems = {}) : TestWorld(systems) {}

    Entity AddPlayer(Team team) {
        Entity log = All.Create(Buffer<MatchLogInfoData>{});
        Entity player = All.Create(NetworkData{++_lastId}, TeamData{team}, PlayerData{.Active = true},
                                   ControllableEntityData{}, PlayerInputData{}, PlayerBattleStatsData{},
                                   PlayerImmutableData{.LogEntity = log}, ChangePlayerHeroRequestData{});
        // The component stays on the player but is switched off, so a new player has no active
        // request to change heroes.
        All.SetEnabled<ChangePlayerHeroRequestData>(player, false);
        return player;
    }

    /// In play, but not controlled by anybody.
    Entity AddHero(Entity player, int hp = 100) {
        // The team is copied from the player at this moment, so the player needs its TeamData
        // first, and changing it later doesn't change the hero's.
        Entity hero = All.Create(
            NetworkData{++_lastId}, TeamData{All.Get<TeamData>(player).Team}, OwnerPlayerEntityData{player},
            HeroImmutableData{.HeroId = _lastId}, CharacterTag{}, ActiveHeroTag{}, EnabledStateTag{},
            HpData{.Hp = hp, .MaxHp = hp}, HealthRegenerationData{.StartDelay = 1000, .Timer = 1000},
            BuffableHeroSpeedData{}, BodyStateData{}, TeleportationTag{}, LocalTransform{}, LocalToWorld{},
            PhysicsVelocity{}, PhysicsCollider(CapsuleShape{}), SceneTag{Scene});
        HpDataUtils::Init(All, hero);
        return hero;
    }
    Entity AddPlayerWithHero(Team team, int hp = 100) {
        Entity player = AddPlayer(team);
        Entity hero = AddHero(player, hp);
        ControllableUtils::Posess(All, player, hero);
        return hero;
    }
    Entity PlayerOf(Entity hero) { return All.Get<OwnerPlayerEntityData>(hero).Entity; }

    /// Something that can be hurt and is no hero.
    Entity AddObject(int hp = 100) {
        // It gets no NetworkData, so Log shows it as 0.
        Entity object = All.Create(HpData{.Hp = hp, .MaxHp = hp}, SceneTag{Scene});
        HpDataUtils::Init(All, object);
        return object;
    }
    Entity AddSpawnPoint(Team team, glm::vec3 position, float yaw = 0) {
        LocalTransform place{position, 1, Math::FromEuler({0, yaw, 0})};
        return All.Create(TeamData{team}, SpawnPointData{}, place, LocalToWorld{});
    }

    void Hit(Entity victim, Entity dealer, int damage, Entity ability = {}) {
        // The source is fixed to Projectile; a test of another source has to call AddDamage
        // itself.
        HpDataUtils::AddDamage(All, victim, dealer, ability, Damage(damage), ImpactSource::Projectile);
    }
    HpData& Hp(Entity entity) { return All.Get<HpData>(entity); }

    /// The records of one kind on the level, as "owner target value count".
    std::vector<std::array<int, 4>> Log(MatchLogType type) {
        std::vector<std::array<int, 4>> lines;
        // An entity without NetworkData becomes 0, which can't be mistaken for a real id here,
        // since those start at 1.
        auto id = [&](Entity entity) {
            auto* data = All.Find<NetworkData>(entity);
            return data ? data->Id : 0;
        };
        // Reads the level's buffer alone; the log entity that AddPlayer makes for each player is
        // separate.
        for (const MatchLogInfoData& record : All.Get<Buffer<MatchLogInfoData>>(Level)) {
            if (record.LogType == type)
                lines.push_back({id(record.Owner), id(record.Target), record.Value, record.Count});
        }
        return lines;
    }

private:
    // Players and heroes draw from the same counter: two calls of AddPlayerWithHero give player 1
    // with hero 2, then player 3 with hero 4.
    int _lastId = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
