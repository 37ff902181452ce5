/*
 * Fills in what a bot knows of the match around it. Update picks the branch by game mode: gems
 * with their barriers, spawner and scores, or else the capture point if there is one; after that
 * it adds laser and pickups when the level has match modifiers. The results go straight into the
 * caller's knowledge, where fields that a branch doesn't touch keep their former values. Distances
 * start from the position in the bot's base knowledge, so that has to be up to date first. IsDear
 * also serves the choice of goals, so both sides agree on which ground is too costly.
 */
#include "simulation/bots/objective_knowledge.h"

#include <limits>

#include "engine/physics/collider.h"
#include "foundation/contracts/team_helper.h"
#include "simulation/basics/collider_utils.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/basics/teams.h"
#include "simulation/hazards/laser_data.h"
#include "simulation/modes/capsule_data.h"
#include "simulation/modes/capture_point_utils.h"
#include "simulation/modes/game_mode.h"
#include "simulation/modes/gem_grab_score_utils.h"
#include "simulation/navigation/grid_utils.h"
#include "simulation/navigation/path_data.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/match_modifier_data.h"

namespace Quarvel::Gameplay::Core::Logic::ObjectiveKnowledge {

namespace {

// Stands for "none found" in the distances to gem and laser; UpdateNearestGem compares with it
// afterwards to tell whether there was a gem.
constexpr float Infinity = std::numeric_limits<float>::infinity();

glm::vec3 PositionOf(const EntityManager& entities, Entity entity) {
    return QuarTransformAspect(entities, entity).WorldPosition();
}
float SquaredDistanceOnGround(const glm::vec3& a, const glm::vec3& b) {
    glm::vec2 way = MathUtils::OnGround(a - b);
    return glm::dot(way, way);
}

void UpdateCapturePoint(const EntityManager& entities, Entity point, const AIBaseKnowledgeData& own,
                        Team team, ObjectiveInfo& objective) {
    auto* contesters = entities.Find<CapturePointContestersData>(point);
    // Set before the early return, so a point without contester data is reported as invalid while
    // the other fields stay as they were.
    objective.IsValid = contesters != nullptr;
    if (!contesters) return;
    // Counted afresh in each call. Whoever isn't an ally counts as an enemy here.
    objective.AlliesCount = objective.EnemyCount = 0;
    for (const ContesterInfo& contester : contesters->Contesters)
        (TeamHelper::IsAlly(contester.Team, team) ? objective.AlliesCount : objective.EnemyCount)++;
    objective.IsUnderControl = entities.Get<CapturePointData>(point).OwnerTeam == team;
    objective.IsUnderAttack = CapturePointUtils::IsEnemyTeamOnCapturePoint(*contesters, team);
    objective.Position = PositionOf(entities, point);
    objective.Distance = glm::distance(own.Position, objective.Position);
    if (auto* collider = entities.Find<PhysicsCollider>(point)) {
        BoundingBox box = collider->Bounds();
        // Half of the shorter side, so that a circle of this radius stays within the box on the
        // ground: a box of 10 by 6 metres gives 3.
        objective.Radius = Math::Min(box.Max.x - box.Min.x, box.Max.z - box.Min.z) / 2;
    }
}

/// A gem that has just appeared isn't noticed yet, nor one that flies to a hero.
void UpdateNearestGem(EntityManager& entities, const AIBaseKnowledgeData& own, float invisibilityTime,
                      GemModeInfo& mode) {
    auto* grid = entities.FindSingleton<GridData>();
    auto* modifiers = entities.FindSingleton<GridModifiersData>();
    // Without a grid or its modifiers no place counts as dear, and gems are then chosen by
    // distance alone.
    auto isDear = [&](const glm::vec3& position) {
        return grid && modifiers &&
               IsDear(*modifiers, GridDataUtils::GetNodeIndexFromWorldCoords(*grid, position));
    };
    mode.GemPosition = {};
    mode.GemDistance = Infinity;
    for (auto [gem, data] : entities.Each<const GemData>()) {
        // An attracted gem already has its hero. The lifetime is compared with the limit from the
        // mode's rules, so a limit of 0 lets gems through at once.
        if (data.AttractionHeroTarget || data.LifeTime < invisibilityTime) continue;
        glm::vec3 position = PositionOf(entities, gem);
        float distance = glm::distance(own.Position, position);
        // The distance is tested first, which spares the grid lookup for gems that couldn't win
        // anyway. Of two equally near gems the first one stays.
        if (distance >= mode.GemDistance || isDear(position)) continue;
        mode.GemPosition = position;
        mode.GemDistance = distance;
    }
    mode.HasGemsOnGround = mode.GemDistance != Infinity;
}

void UpdateGems(EntityManager& entities, const AIBaseKnowledgeData& own, Team team,
                const GemGrabModeDynamicData& state, AIExtendedKnowledgeData& knowledge) {
    GemModeInfo& mode = knowledge.GemMode;
    auto* rules = entities.FindSingleton<GemGrabModeStaticData>();
    UpdateNearestGem(entities, own, rules ? rules->GemInvisibilityTimeForBots : 0, mode);

    // Stays this large when the level has no barriers, so that a comparison with a limit reads as
    // "far away".
    mode.DistanceToClosestBarrier = FLT_MAX;
    for (Entity barrier : entities.Each<With<GemBarrierTag, PhysicsCollider>>().ToList()) {
        glm::vec3 nearest = ColliderUtils::GetClosestPointOnColliderAABB(entities, barrier, own.Position);
        mode.DistanceToClosestBarrier =
            std::min(mode.DistanceToClosestBarrier, SquaredDistanceOnGround(nearest, own.Position));
    }
    // In this mode the objective is the gem spawner. Position and radius are replaced, but IsValid
    // isn't, and code that asks for a capture point relies on that flag.
    if (Entity spawner = entities.SingletonEntity<GemSpawnerStaticData>()) {
        knowledge.Objective.Position = PositionOf(entities, spawner);
        knowledge.Objective.Radius = entities.Get<GemSpawnerStaticData>(spawner).MaxSpawnRadius;
    }
    if (auto* gems = entities.Find<Buffer<CharacterGem>>(own.CharacterEntity))
        mode.CharacterGemCount = static_cast<int>(gems->size());
    int enemyScore = GemGrabScoreUtils::GetTeamScore(state, TeamHelper::GetEnemyTeam(team));
    // An equal score is no lead: at 7 to 7 this is false however many gems the hero carries.
    mode.GuardsLead = GemGrabScoreUtils::GetTeamScore(state, team) > enemyScore &&
                      CarriesManyGems(entities, own.CharacterEntity);
    mode.IsAllyOvertime = state.LastDominatingTeam == team;
    // Unknown has to be excluded, or both teams would see an enemy overtime before anyone has
    // dominated.
    mode.IsEnemyOvertime = state.LastDominatingTeam != Team::Unknown && state.LastDominatingTeam != team;
}

void UpdateLaser(EntityManager& entities, const AIBaseKnowledgeData& own, LaserInfo& info) {
    Entity laser = entities.SingletonEntity<LaserData>();
    // Reset before the laser is looked for, so that a laser that has gone doesn't leave its old
    // place behind.
    info = {.Distance = Infinity};
    if (!laser) return;
    glm::vec3 position = PositionOf(entities, laser);
    info = {true, std::sqrt(SquaredDistanceOnGround(position, own.Position)), position};
}

template<class Pickup>
void UpdatePickups(EntityManager& entities, const AIBaseKnowledgeData& own, MatchModifierType type,
                   PoiInfo& info) {
    // The type is set even if nothing is ready yet. The position is then a mere filler, so
    // IsActive has to be read before it.
    info = {.ModifierType = type, .ClosestPoiPosition = glm::vec3(999)};
    float nearest = FLT_MAX;
    for (auto [pickup, duration] : entities.Each<const DurationData, With<Pickup>>()) {
        // Time left means that the pickup isn't ready; it counts from 0 on.
        if (duration.RemainingDuration > 0) continue;
        glm::vec3 way = PositionOf(entities, pickup) - own.Position;
        // Squares are compared and the root is taken once at the end: a way of 3 and 4 metres
        // gives 25 here and 5 as the distance.
        if (glm::dot(way, way) >= nearest) continue;
        nearest = glm::dot(way, way);
        info.IsActive = true;
        info.ClosestPoiPosition = own.Position + way;
    }
    // With nothing ready this is the root of FLT_MAX, about 1.8e19, which is still far beyond any
    // level.
    info.DistanceToClosestPoi = std::sqrt(nearest);
}

void UpdateModifier(EntityManager& entities, const AIBaseKnowledgeData& own,
                    AIExtendedKnowledgeData& knowledge) {
    UpdateLaser(entities, own, knowledge.LaserInfo);
    PoiInfo& pickups = knowledge.PoiInfo;
    // Tells which kind the level has by its entities, ready or not. If both kinds existed, the med
    // kits would hide the charges.
    if (!entities.Each<With<MedKitData>>().IsEmpty()) {
        UpdatePickups<MedKitData>(entities, own, MatchModifierType::MedKits, pickups);
    } else if (!entities.Each<With<UltimateChargeData>>().IsEmpty()) {
        UpdatePickups<UltimateChargeData>(entities, own, MatchModifierType::UltimateCharges, pickups);
    } else {
        // Clears type and IsActive as well, so that pickups of an earlier step aren't sought any
        // longer.
        pickups = {};
    }
}

} // namespace

// A node without an entry has no extra cost. A highest cost of exactly 5 is still allowed, as the
// comparison is strict.
bool IsDear(const GridModifiersData& modifiers, int node) {
    auto found = modifiers.Modifiers.find(node);
    return found != modifiers.Modifiers.end() && found->second.HighestCost() > MaxGemNodeCost;
}

bool CarriesManyGems(EntityManager& entities, Entity hero) {
    auto* rules = entities.FindSingleton<GemGrabModeStaticData>();
    auto* state = entities.FindSingleton<GemGrabModeDynamicData>();
    auto* gems = entities.Find<Buffer<CharacterGem>>(hero);
    // The hero needs a minimum number of gems and, below, a minimum share of his team's score.
    // Outside the gem mode the data is missing and the answer is no.
    if (!rules || !state || !gems || std::ssize(*gems) < rules->MinEnemyGemsToTarget) return false;
    int score = GemGrabScoreUtils::GetTeamScore(*state, TeamUtils::GetTeam(entities, hero));
    // Both are converted first, since whole numbers would cut the share down: 4 gems of 10 are
    // 0.4, not 0.
    return static_cast<float>(gems->size()) / static_cast<float>(score) >= rules->MinEnemyGemsPercentToTarget;
}

void Update(EntityManager& entities, const AIBaseKnowledgeData& own, Team team,
            AIExtendedKnowledgeData& knowledge) {
    knowledge.GemMode.IsGemMode = FindGameMode(entities) == GameModeType::GemGrab;
    if (knowledge.GemMode.IsGemMode) {
        UpdateGems(entities, own, team, entities.GetSingleton<GemGrabModeDynamicData>(), knowledge);
    } else if (Entity point = entities.SingletonEntity<CapturePointData>()) {
        // The capture point has no gems to fetch, so a flag left from elsewhere is cleared.
        knowledge.GemMode.HasGemsOnGround = false;
        UpdateCapturePoint(entities, point, own, team, knowledge.Objective);
    }
    // Independent of the mode, hence after both branches. Without the singleton, laser and pickup
    // facts aren't touched.
    if (entities.SingletonEntity<CommonMatchModifiersData>()) UpdateModifier(entities, own, knowledge);
}

} // namespace Quarvel::Gameplay::Core::Logic::ObjectiveKnowledge
