// How the match stands: points, gems, and the dangers of the level.
#include "simulation/basics/ownership.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/framework/output_system.h"
#include "simulation/hazards/explosive_data.h"
#include "simulation/hazards/laser_data.h"
#include "simulation/shared/battle_timer_data.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/wind_data.h"

namespace Quarvel::Gameplay::Core::Logic {

// Each capture point shows its state just as it stands, with nothing worked out here.
// CapturePointScoreData is on every point that the loop visits, while FlashPointScoreData is on
// some only and is looked up apart.
class CapturePointOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [point, score, data] :
             Entities()
                 .Each<const CapturePointScoreData, const CapturePointOutputData, With<NetworkData>>()) {
            auto& output = Output<ICapturepointOutputComponent>(point);
            output.Set<"IsPointActive">(data.IsPointActive);
            output.Set<"OwnerTeam">(data.OwnerTeam);
            output.Set<"CapturingTeam">(data.CapturingTeam);
            output.Set<"Progress">(data.Progress);
            output.Set<"Team1ContestersAmount">(data.Team1ContestersAmount);
            output.Set<"Team2ContestersAmount">(data.Team2ContestersAmount);
            output.Set<"Team1CaptureScore">(score.Team1Score);
            output.Set<"Team2CaptureScore">(score.Team2Score);
            output.Set<"IsOvertimeActive">(data.IsOvertimeActive);
            output.Set<"OvertimeProgress">(data.OvertimeProgress);
            // Find gives null for a point without FlashPointScoreData. IsMultiPoints is set in
            // both cases, but the counts of captured points can be read only when the component is
            // there, so the loop goes on to the next point before them.
            auto* points = Entities().Find<FlashPointScoreData>(point);
            output.Set<"IsMultiPoints">(points != nullptr);
            if (!points) continue;
            output.Set<"Team1CapturedPoints">(points->Team1CapturedPoints);
            output.Set<"Team2CapturedPoints">(points->Team2CapturedPoints);
        }
    }
};
REGISTER_SYSTEM(CapturePointOutputSystem);

/// Once the match is decided, the score stands still.
class GemGrabModeOutputSystem : public OutputSystem {
    void OnUpdate() override {
        auto* mode = Entities().FindSingleton<GemGrabModeDynamicData>();
        auto* rules = Entities().FindSingleton<GemGrabModeStaticData>();
        // All that follows reads both singletons. With FinishBattleData in the world the method
        // leaves before the first Set, and that is what keeps the last score and gem progress on
        // show.
        if (!mode || !rules || Entities().SingletonEntity<FinishBattleData>()) return;
        // The values come from singletons but are shown on the spawners, so if there are several
        // spawners they all show the same.
        for (auto [spawner] : Entities().Each<With<NetworkData, GemSpawnerStaticData>>()) {
            auto& output = Output<IGemGrabModeOutputComponent>(spawner);
            // Only the presence of FirstHeroesSpawnDelay counts here, not what it holds: as long
            // as it exists, the spawn shows as not activated.
            output.Set<"SpawnActivated">(!Entities().SingletonEntity<FirstHeroesSpawnDelay>());
            output.Set<"DominatingTeam">(mode->LastDominatingTeam);
            output.Set<"Team1Score">(mode->Team1Score);
            output.Set<"Team2Score">(mode->Team2Score);
            output.Set<"TimeToWin">(mode->ElapsedTimeToWin);
            output.Set<"NewGemProgress">(GetNewGemProgress(*mode, *rules));
        }
    }

    /// 0 when no gem is left, and else a little at least.
    static float GetNewGemProgress(const GemGrabModeDynamicData& mode, const GemGrabModeStaticData& rules) {
        // This has to come before the clamp, which can't give less than 0.01. With 30 entries in
        // AllGems the progress is 0 from the 30th spawned gem on. The cast keeps the comparison
        // between signed numbers.
        if (mode.SpawnedCount >= static_cast<int>(rules.AllGems.size())) return 0;
        // The first gem has a waiting time of its own. From the second on, the regular period is
        // the measure.
        float period = mode.SpawnedCount > 0 ? rules.GemSpawnPeriod : rules.FirstGemSpawnTime;
        // With a period of 8, a time of 2 gives 0.25, a time of 0 gives 0.01 and a time of 9 gives
        // 1. The lower bound lets a view tell a gem that has just begun to form from none to come.
        return std::clamp(mode.TimeFromLastSpawn / period, 0.01f, 1.0f);
    }
};
REGISTER_SYSTEM(GemGrabModeOutputSystem);

/// How many gems each hero carries, and who has most in the team that is winning.
class CharacterGemsOutputSystem : public OutputSystem {
    void OnUpdate() override {
        auto* mode = Entities().FindSingleton<GemGrabModeDynamicData>();
        if (!mode) return;
        // Found once before both loops, so that a hero and what acts for him get the same mark.
        // When nobody is found the entity stays empty and no hero equals it.
        Entity richest = FindRichest(mode->LastDominatingTeam);
        for (auto [hero, gems] : Entities().Each<const Buffer<CharacterGem>, With<NetworkData>>())
            Show(hero, gems, hero == richest);
        // What acts for a hero looks as if it had his gems.
        for (auto [entity, owner] :
             Entities()
                 .Each<const OwnerCharacterImmutableData, With<NetworkData, HeroControllableEntityTag>>()) {
            // An owner without a gem buffer is passed over, and the output of what acts for him
            // stays untouched.
            if (auto* gems = Entities().Find<Buffer<CharacterGem>>(owner.Entity))
                Show(entity, *gems, owner.Entity == richest);
        }
    }

    /// The first of several; nobody when the team has no gems.
    Entity FindRichest(Team team) {
        Entity richest;
        std::size_t most = 0;
        for (auto [hero, gems, data] : Entities().Each<const Buffer<CharacterGem>, const TeamData>()) {
            // The comparison is strict and starts from 0, so a hero without gems never counts and
            // a tie stays with the one visited first: of 3, 5 and 5 gems the second hero wins.
            if (data.Team != team || gems.size() <= most) continue;
            richest = hero;
            most = gems.size();
        }
        return richest;
    }
    // Both loops show through here, so a hero and what acts for him can't differ in what they put
    // out.
    void Show(Entity entity, const Buffer<CharacterGem>& gems, bool isRichest) {
        auto& output = Output<ICharacterGemsOutputComponent>(entity);
        output.Set<"Gems">(static_cast<int>(gems.size()));
        output.Set<"IsMaxGemsOwnerInDominatingTeam">(isRichest);
    }
};
REGISTER_SYSTEM(CharacterGemsOutputSystem);

/// A barrel belongs to the team of whoever has set it off.
class ExplosiveBarrelOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [barrel, data] : Entities().Each<const ExplosionBarrelDynamicData, With<NetworkData>>()) {
            auto* owner = Entities().Find<ForceExplosionOwner>(barrel);
            // The team is looked up anew in each step and not kept on the barrel. Until a
            // ForceExplosionOwner is there, the barrel shows Team::Unknown.
            Team team = owner ? TeamUtils::GetTeam(Entities(), owner->Owner) : Team::Unknown;
            Output<ITeamOutputComponent>(barrel).Set<"CurrentTeam">(team);
            auto& output = Output<IExplosionBarrelOutputComponent>(barrel);
            output.Set<"IsExploding">(data.NeedToExplode);
            output.Set<"CanExplode">(data.CanExplode);
        }
    }
};
REGISTER_SYSTEM(ExplosiveBarrelOutputSystem);

// One pair of singletons holds the state of the laser, and every networked entity with LaserData
// shows that same state. If either of the two is missing, nothing is put out.
class LaserOutputSystem : public OutputSystem {
    void OnUpdate() override {
        auto* laser = Entities().FindSingleton<LaserDynamicData>();
        auto* settings = Entities().FindSingleton<LaserStaticData>();
        if (!laser || !settings) return;
        for (auto [entity] : Entities().Each<With<LaserData, NetworkData>>()) {
            auto& output = Output<ILaserOutputComponent>(entity);
            // Counts up while the remaining time counts down: of a duration of 10 with 2.5 left,
            // 0.75 is shown. Nothing is clamped, so the result stays between 0 and 1 only while
            // the remaining time lies between 0 and the duration.
            output.Set<"Progress">(1 - laser->RemainingTime / settings->Duration);
            output.Set<"SurfaceNormal">(laser->SurfaceNormal);
            Output<IDurationOutputComponent>(entity).Set<"RemainingDuration">(laser->RemainingTime);
        }
    }
};
REGISTER_SYSTEM(LaserOutputSystem);

class WindOutputSystem : public OutputSystem {
    /// What travels: views only look where it blows.
    static constexpr float MaxForce = 30;

    void OnUpdate() override {
        for (auto [entity, wind] : Entities().Each<const WindModifierDynamicData, With<NetworkData>>()) {
            auto& output = Output<IWindOutputComponent>(entity);
            // Shortens the force to MaxForce and keeps its direction. A length of 60 gives the
            // divisor 2 and so a length of 30; a length of 15 gives 0.5, which is raised to 1 and
            // changes nothing. As the divisor is at least 1, no wind at all needs no case of its
            // own. The wind itself keeps its full force, since only the output is cut.
            output.Set<"Force">(wind.Force / std::max(glm::length(wind.Force) / MaxForce, 1.0f));
            output.Set<"RemainingTime">(wind.RemainingTime);
            output.Set<"IsInWave">(wind.IsInWave);
        }
    }
};
REGISTER_SYSTEM(WindOutputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
