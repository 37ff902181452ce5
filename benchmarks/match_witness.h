// Watches a match from outside, step by step. What it counts comes from the heroes and the point themselves,
// not from the match's log, so it can tell whether the result is right.
#pragma once

#include <set>

#include "foundation/contracts/result_data.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/bots/agent_data.h"
#include "simulation/bots/behaviour_data.h"
#include "simulation/bots/knowledge_data.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/battle_timer_data.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/wind_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class MatchWitness {
public:
    explicit MatchWitness(Engine::World& world) : _world(world), _entities(world.Entities) {}

    int Captures = 0; ///< how often the point changed hands
    int Deaths = 0;
    float LongestStand = 0; ///< seconds in which somebody who could act stayed in one place
    std::string WhoStood;
    std::set<int> UsedAbilities; ///< all that were seen to cool down
    bool HasWindBlown = false;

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
            SeeStand(hero, story, QuarTransformAspect(_entities, hero).WorldPosition(), canAct);
        }
        for (auto [ability, data, cooldown] :
             _entities.Each<const AbilityImmutableData, const AbilityCooldownData>()) {
            if (cooldown.RemainTime > 0) UsedAbilities.insert(data.AbilityId);
        }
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
    static constexpr float StandRadius = 1; ///< metres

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
        double Since = 0; ///< when it came there
    };

    /// By the player, whichever hero he plays.
    Deeds& DeedsOf(Entity hero) {
        return _deeds[_entities.Get<NetworkData>(_entities.Get<OwnerPlayerEntityData>(hero).Entity).Id];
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

    Engine::World& _world;
    EntityManager& _entities;
    std::unordered_map<Entity, Story> _stories; // by hero
    std::map<int, Deeds> _deeds;                // by the player's network id
    Team _owner = Team::Unknown;
    bool _isRunning = false;
};

} // namespace Quarvel::Gameplay::Core::Logic
