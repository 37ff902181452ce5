// Two teams on a small level with real physics and one capture point, from its activation to the result of
// the match. Nobody falls: heroes stay where they are put.
#pragma once

#include <gmock/gmock.h>

#include "engine/ecs/world.h"
#include "engine/physics/physics_systems.h"
#include "engine/time/frame_loop.h"
#include "foundation/contracts/logic_handler.h"
#include "foundation/contracts/result_data.h"
#include "simulation/combat/health_data.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/match_log.h"
#include "simulation/framework/ownership.h"
#include "simulation/framework/teams.h"
#include "simulation/modes/battle_timer_data.h"
#include "simulation/modes/capture_point_data.h"
#include "simulation/modes/match_result_data.h"
#include "simulation/modes/mvp_settings.h"
#include "simulation/setup/hero_data.h"
#include "simulation/setup/level_data.h"
#include "simulation/setup/player_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Writes down what the players are told of the match log, and the result.
struct MatchListener : ILogicOutput,
                       ISyncOutputObject,
                       IMatchLogOutputComponent,
                       ILogicFinishHandler<ResultData> {
    std::vector<std::pair<int, MatchResultLog>> Told; ///< with the network id of the log
    std::vector<ResultData> Results;

    // The listener plays all the parts in the chain itself: GetSync notes the id and returns the
    // listener, as does GetOutput, and Set then pairs the log with the id noted last. Set
    // therefore relies on GetSync having been called for the same object just before.
    ISyncOutputObject& GetSync(int networkId) override {
        _networkId = networkId;
        return *this;
    }
    ISyncOutputComponent& GetOutput(int) override { return *this; }
    void Set(Field<"Data">, const MatchResultLog& log) override { Told.emplace_back(_networkId, log); }
    void SetResult(const ResultData& result) override { Results.push_back(result); }

private:
    int _networkId = 0;
};

// Unlike a world that trims the match's order, this one spells out its systems by hand, and they
// are listed in the order in which they are to run.
class PointMatch : public Engine::World {
    // Has to stay above Level. Members are initialised in the order of their declaration, and
    // Level already draws its id from here; declared later, the counter would be set back to 0 and
    // ids would repeat.
    int _lastId = 0;

public:
    /// No sum of these is ever rounded.
    static constexpr float StepTime = 1.0f / 64;

    EntityManager& All = Entities;
    MatchListener Listener;
    // The match has 120 seconds to run, and the finish timeout of 0.5 is 32 steps. As the first to
    // ask, the level gets network id 1.
    Entity Level = All.Create(EnvironmentData{}, NetworkData{NextId()}, Buffer<MatchLogInfoData>{},
                              BattleTimerData{.Progress = true, .TimeRemain = 120, .MatchTime = 120},
                              BattleFinishTimeoutImmutableData{0.5f});

    PointMatch()
        : World("test",
                {Engine::Physics::Order,
                 {"Quarvel.Gameplay.Core.Logic",
                  {{"FixedStepGroup",
                    {"PhysicsGroup", "CapturePointActivationDelaySystem", "CapturePointActivationSystem",
                     "CapturePointContestersSystem", "CapturePointContestTimeLoggingSystem",
                     "CapturePointSystem", "CapturePointOvertimeSystem", "CapturePointScoreSystem",
                     "CapturePointFinishSystem", "FinishBattleSystem", "BattleTimerSystem",
                     "HeroLifetimeLogSystem", "MatchLogOutputSystem"}}}}}) {
        // The group's fixed step equals the time that Step passes to Update, so the two advance
        // together.
        GetSystem<FixedStepGroup>().Step = StepTime;
        Listen();
    }

    /// A new match begins.
    void Listen() {
        // Told and Results are not cleared here, so after a second call they still hold what the
        // earlier match reported.
        GetSystem<IOutputHandlerSystem>().Init(&Listener);
        GetSystem<IFinishHandlerSystem>().Init(&Listener);
    }

    void Step(int count = 1) {
        for (int i = 0; i < count; i++) {
            // The clock belongs to the main loop and not to this world, so it has to be moved by
            // hand, by the same amount and ahead of the update that may read it.
            Engine::MainLoop().Clock.Advance(StepTime);
            Update(StepTime);
        }
    }
    // Rounds to the nearest whole step: 0.5 seconds are 32 steps, 0.01 is one, and 0.005 is none
    // at all.
    void StepSeconds(float seconds) { Step(static_cast<int>(std::lround(seconds / StepTime))); }

    /// Eight metres wide, in the middle of the world.
    Entity AddPoint(CapturePointData data, CapturePointActivationDynamicData activation = {true}) {
        // The sensor reports who is inside without holding anyone back. Around the origin the box
        // reaches 4 metres along x and z and 2 up and down; the score ticks every fourth step.
        PhysicsMaterial sensor{.Response = CollisionResponse::RaiseTriggerEvents};
        return All.Create(LocalTransform{}, LocalToWorld{},
                          PhysicsCollider(BoxShape{.Size = {8, 4, 8}}, {}, sensor), data, activation,
                          CapturePointContestersData{}, CapturePointScoreData{.TickDuration = 4 * StepTime},
                          CapturePointOutputData{}, CapturePointOvertimeData{});
    }

    Entity AddPlayer(Team team, const char* account) {
        // The player's log is an entity with a network id of its own, and that id, not the
        // player's, is what tells the logs apart in Told.
        Entity log = All.Create(NetworkData{NextId()}, Buffer<MatchLogInfoData>{});
        return All.Create(NetworkData{NextId()}, TeamData{team}, PlayerData{}, PlayerBattleStatsData{},
                          PlayerImmutableData{.MetaId = account, .LogEntity = log});
    }
    /// In play, at the edge of the world.
    Entity AddHero(Entity player, int heroId = 0) {
        PhysicsCollider capsule{CapsuleShape{}};
        // An id is spent on the place alone: if it is 5, the hero stands at x = 150 and gets
        // network id 6. With two ids used for each hero, neighbours are at least 20 metres apart
        // and far from the point.
        float x = 100 + 10 * static_cast<float>(NextId());
        Entity hero =
            All.Create(LocalTransform{{x, 0, 0}}, LocalToWorld{}, capsule, PhysicsVelocity{},
                       NetworkData{NextId()}, OwnerPlayerEntityData{player},
                       TeamData{All.Get<TeamData>(player).Team}, HeroImmutableData{.HeroId = heroId},
                       HpData{.Hp = 100, .MaxHp = 100}, HeroBattleStatsData{.Id = heroId});
        // No system here brings heroes into play, so the player's record of the heroes used is
        // kept by hand.
        auto& stats = All.Get<PlayerBattleStatsData>(player);
        stats.LastUsedHeroId = heroId;
        stats.UsedHeroEntities.Add(hero);
        return hero;
    }
    // Sets the transform directly, with no movement in between; a hero enters or leaves the point
    // when the next Step runs physics.
    void Place(Entity entity, glm::vec3 position) { All.Get<LocalTransform>(entity).Position = position; }

    // Counts up before returning, so ids begin at 1, and the listener's initial 0 belongs to no
    // entity.
    int NextId() { return ++_lastId; }
};

} // namespace Quarvel::Gameplay::Core::Logic
