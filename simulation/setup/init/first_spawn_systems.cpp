/*
 * Starts the first spawn of a match from the respawn time on the level's entity. At game start
 * each player gets that time as a first-spawn delay, and the FirstHeroesSpawnDelay singleton is
 * given the same time; the last system then counts the singleton down and removes it.
 */
#include "simulation/basics/entity_names.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/game_start_system_base.h"
#include "simulation/heroes/change_hero.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

class GameStartRespawnSystem : public GameStartSystemBase {
    void OnGameStart() override {
        Entity level = Entities().Each<With<RespawnData, EnvironmentData>>().First();
        if (!level) return;
        float time = Entities().Get<RespawnData>(level).Time;
        for (Entity player : Entities().Each<With<PlayerData>>().ToList()) {
            Entities().Add(player, RespawnData{.Time = time, .FirstSpawn = true});
            Entities().SetEnabled<RespawnData>(player, true);
            TakeOnlyHero(player);
        }
    }

    /// Who has several must choose one.
    void TakeOnlyHero(Entity player) {
        std::vector<Entity> heroes;
        int id = NetworkDataUtils::TryGetNetworkId(Entities(), player);
        // Disabled heroes are included, so one that hasn't been enabled yet still counts as
        // available.
        for (auto [hero, data] : Entities().Each<const HeroImmutableData, IncludeDisabled>()) {
            if (data.PlayerNetworkId == id) heroes.push_back(hero);
        }
        if (heroes.empty())
            Log::Error("{0} no available heroes for spawn", EntityUtils::GetDebugName(Entities(), player));
        if (heroes.size() == 1) ChangePlayerHeroRequestUtils::AddRequest(Entities(), player, heroes.front());
    }
};
REGISTER_SYSTEM(GameStartRespawnSystem);

class FirstSpawnDelaySystemSystem : public GameStartSystemBase {
    void OnGameStart() override {
        auto* spawn = Entities().Find<RespawnData>(EnvironmentUtils::GetEnvironmentEntity(Entities()));
        auto* delay = Entities().FindSingleton<FirstHeroesSpawnDelay>();
        // Both must exist; without a respawn time the countdown isn't started and the singleton
        // stays as it was.
        if (spawn && delay) *delay = {true, spawn->Time};
    }
};
REGISTER_SYSTEM(FirstSpawnDelaySystemSystem);

class FirstSpawnActivationDelaySystem : public QuarvelSystemBase {
    void OnUpdate() override {
        Entity level = Entities().SingletonEntity<FirstHeroesSpawnDelay>();
        auto* delay = Entities().Find<FirstHeroesSpawnDelay>(level);
        if (!delay || !delay->IsDelayStarted) return;
        delay->DelayRemainingTime -= DeltaTime();
        // The time must fall below zero, not just reach it: 1.0 with steps of 0.5 runs through 0.5
        // and 0 and ends on the third update. A time of 0 ends on the first update with a positive
        // step.
        if (delay->DelayRemainingTime < 0) Entities().Remove<FirstHeroesSpawnDelay>(level);
    }
};
REGISTER_SYSTEM(FirstSpawnActivationDelaySystem);

} // namespace Quarvel::Gameplay::Core::Logic
