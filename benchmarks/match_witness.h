// Watches a match from outside, step by step. What it counts comes from the heroes and the point themselves,
// not from the match's log, so it can tell whether the result is right.
#pragma once

#include <array>
#include <numeric>
#include <set>

#include "engine/core/fields.h"
#include "engine/physics/body.h"
#include "engine/physics/physics_world.h"
#include "foundation/contracts/result_data.h"
#include "simulation/abilities/bot_judgement.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/basics/teams.h"
#include "simulation/bots/agent_data.h"
#include "simulation/bots/behaviour_data.h"
#include "simulation/bots/knowledge_data.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/navigation/path_data.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/battle_timer_data.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/player_data.h"
#include "simulation/shared/taunt_data.h"
#include "simulation/shared/wind_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// What bots do that no sensible player would, and how much of it there was to do.
struct BotConduct {
    int GoalsOutside = 0;   ///< ways asked for that lead out of the level
    int GemsVanished = 0;   ///< times somebody dropped gems by an ability of his own
    int GemsInBarriers = 0; ///< times somebody walked, jumped or rolled into a barrier with gems
    int GemsOutOfReach = 0; ///< that lay where nobody could take them, each counted once a second
    int Countdowns = 0;     ///< to a victory by gems
    int CountdownsLost = 0; ///< that came to nothing
    /// Of these, because a carrier fell who had come 3 m nearer to the enemy in his last four seconds, not
    /// counting what he ran before his team's countdown began.
    int CountdownsWasted = 0;
    int Taunts = 0;
    int TauntsInFights = 0;    ///< an enemy was near or in sight
    double SecondsAlive = 0;   ///< where there is a point, of the bots who have no human with them
    double SecondsAtPoint = 0; ///< of these
    double SecondsAtRest = 0;  ///< on a point that is theirs, with no enemy near or in sight for a second
    double WayAtRest = 0;      ///< that they ran meanwhile, in metres
    FIELDS(BotConduct, GoalsOutside, GemsVanished, GemsInBarriers, GemsOutOfReach, Countdowns, CountdownsLost,
           CountdownsWasted, Taunts, TauntsInFights, SecondsAlive, SecondsAtPoint, SecondsAtRest, WayAtRest);

    void Add(const BotConduct& other) {
        for (const Engine::Field& field : DescribeRecord().Fields) {
            if (field.Type == &Engine::TypeOf<int>)
                *static_cast<int*>(field.In(this)) += *static_cast<const int*>(field.In(&other));
            else
                *static_cast<double*>(field.In(this)) += *static_cast<const double*>(field.In(&other));
        }
    }
};

class MatchWitness {
public:
    explicit MatchWitness(Engine::World& world) : _world(world), _entities(world.Entities) {}

    int Captures = 0; ///< how often the point changed hands
    int Deaths = 0;
    /// Seconds in which a bot who could act stayed in one place, without those in which he chose to rest.
    float LongestStand = 0;
    std::string WhoStood;
    std::string WhoLostGems;     ///< by his own doing, and gems that nobody could take
    std::set<int> UsedAbilities; ///< all that were seen to cool down
    bool HasWindBlown = false;
    BotConduct Conduct;

    /// After each step.
    void Look() {
        auto* timer = _entities.FindSingleton<BattleTimerData>();
        bool wasRunning = std::exchange(_isRunning, timer && timer->Progress);
        if (!timer || !(wasRunning || _isRunning)) return; // the last step counts too
        for (auto [hero, owner, hp] :
             _entities.Each<const OwnerPlayerEntityData, const HpData, With<HeroImmutableData>>()) {
            Story& story = _stories[hero];
            bool isAlive = HpDataUtils::IsAlive(hp);
            if (std::exchange(story.IsAlive, isAlive) && !isAlive) SeeDeath(hero, hp);
            bool canAct =
                isAlive && !_entities.FindSingleton<FinishBattleData>() && CanAct(hero, owner.Entity);
            if (_entities.IsEnabled<BotPlayer>(owner.Entity))
                SeeStand(hero, story, QuarTransformAspect(_entities, hero).WorldPosition(), canAct);
        }
        SeeAbilities();
        SeeConduct();
        if (auto* wind = _entities.FindSingleton<WindModifierDynamicData>())
            HasWindBlown |= wind->WasFirstWave && wind->IsInWave && wind->Force != glm::vec3(0);
        for (auto [entity, point, contesters] :
             _entities.Each<const CapturePointData, const CapturePointContestersData>()) {
            bool isSame = std::exchange(_owner, point.OwnerTeam) == point.OwnerTeam;
            if (isSame || _owner == Team::Unknown) continue; // a new point has no owner
            Captures++;
            for (const ContesterInfo& contester : contesters.Contesters)
                DeedsOf(contester.Entity).Captures++;
        }
    }

    /// In what the result differs; nothing when it is right.
    std::string Check(const ResultData& result) {
        std::string differences;
        for (const auto& player : result.PlayerResults) {
            Deeds said{player.Eliminations, player.Assists, player.Deaths};
            for (const auto& hero : player.HeroResultData) {
                said.FinalHits += hero.FinalHits;
                said.Captures += hero.ZoneCapture;
            }
            Deeds seen = _deeds[player.NetworkId];
            if (said != seen)
                differences += fmt::format("{0} has {1}, the result says {2}\n", player.Name, seen.ToString(),
                                           said.ToString());
        }
        return differences;
    }

private:
    // Metres
    static constexpr float StandRadius = 1;
    static constexpr float CloseBy = 8;
    static constexpr float LongApproach = 3; ///< to an enemy, within the steps that are remembered

    struct Deeds {
        int Eliminations = 0, Assists = 0, Deaths = 0, FinalHits = 0, Captures = 0;
        bool operator==(const Deeds&) const = default;
        std::string ToString() const {
            return fmt::format("{0} eliminations, {1} assists, {2} deaths, {3} final hits, {4} captures",
                               Eliminations, Assists, Deaths, FinalHits, Captures);
        }
    };
    struct Story {
        bool IsAlive = false;
        glm::vec3 Place{0};
        double Since = 0;           ///< when it came there
        double RestStart = FLT_MAX; ///< when he was left in peace on his own point
        glm::vec3 LastPlace{0};
        glm::vec3 Velocity{0};
        bool IsLying = false;
        double LastLeap = -100; ///< when an ability of his own moved him, as the next in seconds
        bool IsThrown = false;  ///< by somebody else
        double FlightEnd = 0;   ///< when he has his own way again
        int Gems = 0;
        /// In each of the last steps, by how much he came nearer to the nearest enemy by himself.
        std::array<float, 200> Approach{};
        std::size_t Step = 0;
    };
    struct Near {
        Entity Enemy;
        glm::vec3 Way{0};
        float Distance = FLT_MAX;
    };

    /// By the player, whichever hero he plays.
    Deeds& DeedsOf(Entity hero) {
        return _deeds[_entities.Get<NetworkData>(_entities.Get<OwnerPlayerEntityData>(hero).Entity).Id];
    }

    void SeeAbilities() {
        for (auto [ability, data, cooldown, owner] :
             _entities.Each<const AbilityImmutableData, const AbilityCooldownData,
                            const OwnerCharacterImmutableData>()) {
            float before = std::exchange(_cooldowns[ability], cooldown.RemainTime);
            if (cooldown.RemainTime > 0) UsedAbilities.insert(data.AbilityId);
            auto* judgement = _entities.Find<BotJudgement>(ability);
            bool isInUse = cooldown.RemainTime > before || _entities.Has<AbilityActivatedTag>(ability);
            if (isInUse && judgement && judgement->Reach > 0)
                _stories[owner.Entity].LastLeap = _world.Time.ElapsedTime;
        }
    }

    /// Nobody's legs change his way so suddenly. What happens soon after a leap of his own, he has done
    /// himself, unless somebody hits him.
    void SeePush(Entity hero, Story& story, const HpData& hp) {
        constexpr float MaxChange = 2.5f; // metres per second, within a step
        constexpr float FastestRun = 8;
        constexpr double AfterLeap = 1.5;
        constexpr double Recovery = 0.5;
        double now = _world.Time.ElapsedTime;
        glm::vec3 velocity = _entities.Get<PhysicsVelocity>(hero).Linear;
        glm::vec3 change = velocity - std::exchange(story.Velocity, velocity);
        bool isLying = _entities.Get<BodyStateData>(hero).CurrentState != EBodyState::Default;
        bool wasLying = std::exchange(story.IsLying, isLying);
        bool isFaster = glm::length(velocity) > glm::length(velocity - change);
        bool isPushed =
            (isLying && !wasLying) || (isFaster && glm::length(MathUtils::OnGround(change)) > MaxChange);
        if (isPushed) story.IsThrown = now - story.LastLeap > AfterLeap || IsHit(hero, hp);
        bool isFlying = now < story.FlightEnd && (isLying || glm::length(velocity) > FastestRun);
        if (isPushed || isFlying) story.FlightEnd = now + Recovery;
    }

    /// By somebody else, just now.
    bool IsHit(Entity hero, const HpData& hp) const {
        constexpr double JustNow = 0.2;
        return std::ranges::any_of(HpDataUtils::GetDamageHistoryBuffer(_entities, hp), [&](const auto& hit) {
            return hit.DamageData.DamageDealerEntity != hero &&
                   hit.TimeStamp > _world.Time.ElapsedTime - JustNow;
        });
    }

    void SeeDeath(Entity victim, const HpData& hp) {
        Deaths++;
        DeedsOf(victim).Deaths++;
        auto* killerData = _entities.Find<KillerData>(victim);
        Entity killer = killerData ? killerData->Killer : Entity();
        std::unordered_map<Entity, float> damage;
        float total = 0;
        for (auto& [hit, time] : HpDataUtils::GetDamageHistoryBuffer(_entities, hp)) {
            damage[hit.DamageDealerEntity] += static_cast<float>(hit.Damage.Value());
            total += static_cast<float>(hit.Damage.Value());
        }
        float threshold = _entities.FindSingleton<EliminationSettings>()->TotalDamagePercentThreshold;
        for (auto [dealer, amount] : damage) {
            if (!_entities.Has<HeroImmutableData>(dealer)) continue;
            if (dealer == killer)
                DeedsOf(dealer).FinalHits++;
            else if (amount / total >= threshold)
                DeedsOf(dealer).Assists++;
            else
                continue;
            DeedsOf(dealer).Eliminations++;
        }
    }

    bool CanAct(Entity hero, Entity player) const {
        auto* block = _entities.Find<MovementBlockData>(hero);
        return _entities.Get<PlayerData>(player).Active && !(block && block->Timer > 0) &&
               _entities.Get<BodyStateData>(hero).CurrentState == EBodyState::Default;
    }

    void SeeStand(Entity hero, Story& story, const glm::vec3& place, bool canAct) {
        double now = _world.Time.ElapsedTime;
        if (!canAct || glm::distance(place, story.Place) > StandRadius) {
            story.Place = place;
            story.Since = now;
        }
        auto* wish = _entities.Find<AIResultInputData>(AgentOf(hero));
        if (now > story.RestStart && wish && wish->Stop) story.Since += _world.Time.DeltaTime;
        if (now - story.Since <= LongestStand) return;
        LongestStand = static_cast<float>(now - story.Since);
        WhoStood = fmt::format("hero {0} stood for {1:.1f} s at {2:.1f} {3:.1f} {4:.1f}",
                               _entities.Get<HeroImmutableData>(hero).HeroId, LongestStand, place.x, place.y,
                               place.z);
        for (auto [agent, own, knowledge, data, actions] :
             _entities.Each<const AIBaseKnowledgeData, const AIExtendedKnowledgeData, const AIAgentData,
                            const Buffer<AIActionImmutableData>, AnyEnabledState>()) {
            if (own.CharacterEntity != hero || data.CurrentActionId >= actions.size()) continue;
            WhoStood += fmt::format(": {0}, with an eye on {1}", EnumText(actions[data.CurrentActionId].Type),
                                    EntityUtils::GetDebugName(_entities, knowledge.SelectedTarget.Entity));
        }
    }

    /// Of a living bot.
    Entity AgentOf(Entity hero) const {
        for (auto [agent, own] : _entities.Each<const AIBaseKnowledgeData, With<AIResultInputData>>())
            if (own.CharacterEntity == hero) return agent;
        return {};
    }

    /// Who lives, as seen from his place.
    std::vector<Near> FindEnemies(Entity hero, const glm::vec3& place) const {
        std::vector<Near> enemies;
        Team team = TeamUtils::GetTeam(_entities, hero);
        for (auto [other, otherTeam, hp] :
             _entities.Each<const TeamData, const HpData, With<HeroImmutableData>>()) {
            if (otherTeam.Team == team || !HpDataUtils::IsAlive(hp)) continue;
            glm::vec3 way = QuarTransformAspect(_entities, other).WorldPosition() - place;
            enemies.push_back({other, way, glm::length(way)});
        }
        return enemies;
    }

    Near FindNearestEnemy(Entity hero, const glm::vec3& place) const {
        const std::vector<Near> enemies = FindEnemies(hero, place);
        auto nearest = std::ranges::min_element(enemies, {}, &Near::Distance);
        return nearest == enemies.end() ? Near() : *nearest;
    }

    bool IsInSight(Entity hero, const glm::vec3& place) const {
        constexpr float FarthestShot = 25;
        const auto& physics = *_entities.GetSingleton<PhysicsWorldSingleton>();
        auto* settings = _entities.Find<AIImmutableData>(AgentOf(hero));
        if (!settings) return false;
        auto isHero = [&](auto& hit) { return _entities.Has<HeroImmutableData>(hit.Entity); };
        for (const Near& enemy : FindEnemies(hero, place)) {
            if (_entities.Has<InvisibleTag>(enemy.Enemy) || enemy.Distance > FarthestShot) continue;
            auto hits = physics.CastAll(
                {.From = place, .To = place + enemy.Way, .Filter = settings->AimCollisionFilter});
            if (!hits.empty() && std::ranges::all_of(hits, isHero)) return true;
        }
        return false;
    }

    bool HasHuman(Team team) const {
        for (auto [player, playerTeam] :
             _entities.Each<const TeamData, With<PlayerData>, Without<BotPlayer>>())
            if (playerTeam.Team == team) return true;
        return false;
    }

    void SeeConduct() {
        if (_entities.FindSingleton<FinishBattleData>()) return;
        const auto* grid = _entities.FindSingleton<GridData>();
        for (auto [agent, request] : _entities.Each<const PathfindingRequest>()) {
            if (request.Status != PathfindingRequestStatus::Pending) continue;
            glm::vec2 goal = MathUtils::OnGround(request.Goal);
            Conduct.GoalsOutside +=
                glm::clamp(goal, grid->WorldBoundsStartXZ, grid->WorldBoundsEndXZ) != goal;
        }
        bool isWasted = false;
        for (auto [hero, owner, hp] :
             _entities.Each<const OwnerPlayerEntityData, const HpData, With<HeroImmutableData>>())
            isWasted |= SeeBot(hero, owner.Entity, hp);
        if (auto* gems = _entities.FindSingleton<GemGrabModeDynamicData>())
            SeeCountdown(gems->LastDominatingTeam, isWasted);
        if (_steps++ % 50 == 0) SeeLooseGems();
    }

    void SeeLooseGems() {
        constexpr float RestSpeed = 0.1f; // metres per second
        for (auto [gem, velocity] : _entities.Each<const PhysicsVelocity, With<GemData>>()) {
            glm::vec3 place = QuarTransformAspect(_entities, gem).WorldPosition();
            if (glm::length(velocity.Linear) > RestSpeed || (!IsInWall(place) && IsNearFloor(place)))
                continue;
            Conduct.GemsOutOfReach++;
            WhoLostGems += fmt::format("a gem lay out of reach at {0:.1f} {1:.1f} {2:.1f} at {3:.1f} s\n",
                                       place.x, place.y, place.z, _world.Time.ElapsedTime);
        }
    }

    bool IsInWall(const glm::vec3& place) const {
        auto parts = _entities.GetSingleton<PhysicsWorldSingleton>()->OverlapSphere(place, 0.01f, {},
                                                                                    Triggers::Ignored);
        return std::ranges::any_of(parts, [&](const auto& part) {
            return part.Distance < 0 && !_entities.Has<PhysicsVelocity>(part.Entity);
        });
    }

    /// Whether somebody who stands around a node of the grid would touch a gem there.
    bool IsNearFloor(const glm::vec3& place) const {
        constexpr float HeadRoom = 1.65f, Reach = 1.95f; // of a hero's middle, and from there
        Entity grid = _entities.SingletonEntity<GridData>();
        float around = _entities.Get<GridData>(grid).NodeDistance / 2;
        auto isInReach = [&](const Pathfinding::Node& node) {
            glm::vec3 body = glm::clamp(place, node.Position - glm::vec3(around, 0, around),
                                        node.Position + glm::vec3(around, HeadRoom, around));
            return glm::distance(body, place) < Reach;
        };
        return std::ranges::any_of(_entities.Get<Buffer<Pathfinding::Node>>(grid), isInReach);
    }

    /// Whether it has cost its team the countdown, by gems that it carried into the enemy.
    bool SeeBot(Entity hero, Entity player, const HpData& hp) {
        constexpr float MaxStep = 1; // metres
        Story& story = _stories[hero];
        glm::vec3 place = QuarTransformAspect(_entities, hero).WorldPosition();
        glm::vec3 step = place - std::exchange(story.LastPlace, place);
        if (glm::length(step) > MaxStep) step = glm::vec3(0); // it was put there
        Near enemy = FindNearestEnemy(hero, place);
        bool isAhead = TeamUtils::GetTeam(_entities, hero) == _leader;
        story.Approach[story.Step++ % story.Approach.size()] =
            isAhead && enemy.Enemy && enemy.Distance > 0 ? glm::dot(step, enemy.Way) / enemy.Distance : 0;
        if (!_entities.IsEnabled<BotPlayer>(player)) return false;

        SeePush(hero, story, hp);
        bool isAlive = HpDataUtils::IsAlive(hp);
        bool hasLostGems = SeeGems(hero, story, isAlive);
        if (isAlive && _entities.Get<PlayerData>(player).Active) {
            if (_entities.Has<TauntRequestData>(player)) {
                Conduct.Taunts++;
                Conduct.TauntsInFights += enemy.Distance < CloseBy || IsInSight(hero, place);
            }
            SeeAtPoint(hero, story, place, glm::length(step), enemy.Distance);
        }
        return hasLostGems && !isAlive && TeamUtils::GetTeam(_entities, hero) == _leader &&
               std::accumulate(story.Approach.begin(), story.Approach.end(), 0.0f) > LongApproach;
    }

    bool SeeGems(Entity hero, Story& story, bool isAlive) {
        auto* carried = _entities.Find<Buffer<CharacterGem>>(hero);
        int gems = carried ? static_cast<int>(carried->size()) : 0;
        int before = std::exchange(story.Gems, gems);
        bool hasLostGems = before > gems;
        if (hasLostGems && isAlive) {
            bool isThrown = story.IsThrown && _world.Time.ElapsedTime < story.FlightEnd;
            bool isInvisible = _entities.Has<InvisibleTag>(hero);
            Conduct.GemsVanished += isInvisible;
            Conduct.GemsInBarriers += !isInvisible && !isThrown;
            if (isInvisible || !isThrown)
                WhoLostGems += fmt::format("hero {0} dropped {1} gems at {2:.1f} s{3}\n",
                                           _entities.Get<HeroImmutableData>(hero).HeroId, before - gems,
                                           _world.Time.ElapsedTime, isInvisible ? ", invisible" : "");
        }
        return hasLostGems;
    }

    void SeeAtPoint(Entity hero, Story& story, const glm::vec3& place, float step, float enemyDistance) {
        constexpr float PointRadius = 4; // metres
        double restStart = std::exchange(story.RestStart, FLT_MAX);
        Team team = TeamUtils::GetTeam(_entities, hero);
        Entity point = _entities.SingletonEntity<CapturePointData>();
        if (!point) return;
        float delta = _world.Time.DeltaTime;
        bool isThere =
            glm::distance(place, QuarTransformAspect(_entities, point).WorldPosition()) < PointRadius;
        if (!HasHuman(team)) {
            Conduct.SecondsAlive += delta;
            if (isThere) Conduct.SecondsAtPoint += delta;
        }
        if (!isThere || _entities.Get<CapturePointData>(point).OwnerTeam != team ||
            enemyDistance < 2 * CloseBy || IsInSight(hero, place))
            return;
        story.RestStart = std::min(restStart, _world.Time.ElapsedTime + 1);
        if (_world.Time.ElapsedTime < story.RestStart) return;
        Conduct.SecondsAtRest += delta;
        Conduct.WayAtRest += step;
    }

    void SeeCountdown(Team team, bool isWasted) {
        Team before = std::exchange(_leader, team);
        if (before == team) return;
        Conduct.Countdowns += team != Team::Unknown;
        if (before == Team::Unknown) return;
        Conduct.CountdownsLost++;
        Conduct.CountdownsWasted += isWasted;
    }

    Engine::World& _world;
    EntityManager& _entities;
    std::unordered_map<Entity, Story> _stories; // by hero
    std::unordered_map<Entity, float> _cooldowns;
    std::map<int, Deeds> _deeds; // by the player's network id
    Team _owner = Team::Unknown;
    Team _leader = Team::Unknown; // whose countdown runs
    int _steps = 0;
    bool _isRunning = false;
};

} // namespace Quarvel::Gameplay::Core::Logic
