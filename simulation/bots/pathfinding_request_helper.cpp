/*
 * Turns the action a bot has chosen into a pathfinding request: where from, where to, whether
 * towards or away, and with how many waypoints. GetRequest lets FindGoal pick the goal, often with
 * chance, then pulls it into the level and, for a hero with gems, out of the barriers. The
 * knowledge has to be up to date for the action, since most goals are read straight from it.
 * HasReachedRefuge judges by the same distances that place the refuges before a barrier, so these
 * constants belong together. TryGetSafetPosition10M works separately, on the influence map.
 */
#include "simulation/bots/pathfinding_request_helper.h"

#include <limits>
#include <numbers>
#include <stdexcept>

#include "engine/random/random.h"
#include "foundation/contracts/team_helper.h"
#include "simulation/basics/collider_utils.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/basics/teams.h"
#include "simulation/bots/objective_knowledge.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/navigation/grid_utils.h"
#include "simulation/navigation/influence_map.h"
#include "simulation/shared/gem_data.h"

namespace Quarvel::Gameplay::Core::Logic::PathfindingRequestHelper {

namespace {

using MathUtils::OnGround;

constexpr float SafetyRadius = 3; ///< around the place where the team comes back to life
// Refuges are placed between these two distances from the barrier and then shifted by up to
// SafetyRadius, so HasReachedRefuge accepts 6 to 15 metres.
constexpr float MinBarrierDistance = 9;
constexpr float MaxBarrierDistance = 12;
constexpr float PursuitDistance = 16;  ///< from where on an enemy is a danger to who carries gems
constexpr int RefugesToChooseFrom = 5; ///< the one farthest from the enemy, or from where he waits
constexpr int MaxRefugesDrawn = 25;    ///< in a corner most are where he stands already
constexpr float NextRefuge = 2;        ///< at least
constexpr float PostRadius = 0.6f;     ///< of the point's, where somebody stands who holds it
constexpr float FightRadius = 0.85f;   ///< of the point's, to which somebody keeps who fights there
constexpr float BarrierMargin = 2;     ///< heroes overshoot, and are pushed

// An offset on the rim, not within the circle, and level, so it can be added to a position without
// changing the height.
glm::vec3 RandomOnCircle(Random::Xorshift& random, float radius) {
    float angle = 2 * std::numbers::pi_v<float> * random.NextFloat();
    return {radius * std::cos(angle), 0, radius * std::sin(angle)};
}

/// A place within the weapon's range, on the bot's own side of the enemy or past him.
glm::vec3 GetAttackPosition(Random::Xorshift& random, const AIBaseKnowledgeData& own,
                            const glm::vec3& enemy) {
    const WeaponParams& weapon = own.CurrentWeapon;
    // Only the size of the radius counts here; its sign decides on the side at the end. With -4
    // and a range of 10 the distance lies between 4 and 10.
    float distance = random.NextFloat(std::abs(weapon.AttackWithMoveRadius), weapon.WeaponRange);
    // The angle spans both sides: 90 degrees allow up to 45 to the left or right.
    float halfAngle = weapon.AttackWithMoveAngle * Math::DegreesToRadians * 0.5f;
    float angle = random.NextFloat(-halfAngle, halfAngle);
    // Points from the enemy to the bot, so an angle of 0 keeps the bot on the line between them.
    glm::vec3 way = MathUtils::Normalize(own.Position - enemy);
    // Turned about the vertical axis; the height is left alone.
    glm::vec3 turned(way.x * std::cos(angle) + way.z * std::sin(angle), way.y,
                     -way.x * std::sin(angle) + way.z * std::cos(angle));
    // A negative radius mirrors the place to the far side of the enemy. At exactly 0 the sign is 0
    // too, and the goal is the enemy's own place.
    return enemy + glm::sign(weapon.AttackWithMoveRadius) * distance * turned;
}

/// Who fights on the point holds it meanwhile.
glm::vec3 KeepOnPoint(const ObjectiveInfo& point, const glm::vec3& hero, const glm::vec3& goal) {
    auto away = [&](const glm::vec3& place) {
        return glm::distance(OnGround(place), OnGround(point.Position));
    };
    float inside = FightRadius * point.Radius;
    // The goal is corrected only for a hero who stands on a valid point already; one who is still
    // outside may fight where he likes.
    if (!point.IsValid || away(hero) > point.Radius || away(goal) <= inside) return goal;
    // Drawn towards the centre in its own direction: with a radius of 10 the limit is 8.5, so a
    // goal 17 metres out is halved. The test above rules out a division by zero.
    return point.Position + (goal - point.Position) * (inside / away(goal));
}

// Gives the first spawn point of the team, or an empty entity, for which callers have to check.
Entity FindBase(EntityManager& entities, Team team) {
    for (auto [base, baseTeam] : entities.Each<const TeamData, With<SpawnPointData, LocalToWorld>>()) {
        if (baseTeam.Team == team) return base;
    }
    return {};
}

/// The nearest point of the gem barriers on the way home.
std::optional<glm::vec3> FindBarrier(EntityManager& entities, const glm::vec3& from, Team team) {
    Entity base = FindBase(entities, team);
    // Without a base the middle of the world, at 0, serves as home.
    glm::vec2 home = base ? OnGround(QuarTransformAspect(entities, base).WorldPosition()) : glm::vec2(0);
    std::optional<glm::vec3> nearest;
    float best = FLT_MAX;
    for (Entity barrier : entities.Each<With<GemBarrierTag, PhysicsCollider>>().ToList()) {
        glm::vec3 point = ColliderUtils::GetClosestPointOnColliderAABB(entities, barrier, from);
        glm::vec2 way = OnGround(point) - OnGround(from);
        // A negative product means that the barrier lies behind him when he faces home. One
        // exactly to the side still counts.
        if (glm::dot(home - OnGround(from), way) < 0 || glm::dot(way, way) >= best) continue;
        best = glm::dot(way, way);
        nearest = point;
    }
    return nearest;
}

/// Before the barrier: behind it gems are lost.
glm::vec3 GetPositionAtBarrier(Random::Xorshift& random, const glm::vec3& barrier, const glm::vec3& hero) {
    float distance = random.NextFloat(MinBarrierDistance, MaxBarrierDistance);
    glm::vec3 aside = RandomOnCircle(random, 1);
    // The second draw scales the unit circle, so the shift may be anything up to 3 metres instead
    // of always the full length.
    aside *= SafetyRadius * random.NextFloat();
    return barrier + distance * MathUtils::Normalize(hero - barrier) + aside;
}

/// Chance may choose a place beyond the walls.
glm::vec3 KeepInLevel(EntityManager& entities, glm::vec3 goal) {
    auto* grid = entities.FindSingleton<GridData>();
    if (!grid) return goal;
    // In these pairs y holds the world's z, which is why it goes back into z below. The height
    // isn't limited.
    glm::vec2 inside = glm::clamp(OnGround(goal), grid->WorldBoundsStartXZ, grid->WorldBoundsEndXZ);
    return {inside.x, goal.y, inside.y};
}

/// The nearest place to wait at with gems, which isn't on or beside a springboard. A way to one within a
/// wall, or too close to it to be entered, may end where it begins.
glm::vec3 FindGround(EntityManager& entities, const glm::vec3& goal) {
    auto* nodes = entities.FindSingleton<Buffer<Pathfinding::Node>>();
    auto* modifiers = entities.FindSingleton<GridModifiersData>();
    if (!nodes) return goal;
    auto isDear = [&](int place) { return modifiers && ObjectiveKnowledge::IsDear(*modifiers, place); };
    // The neighbours are tested too, since a hero who is pushed or overshoots would land on them.
    auto isSafe = [&](int place) {
        return !isDear(place) &&
               std::ranges::none_of((*nodes)[place].Edges, isDear, &Pathfinding::Edge::Index);
    };
    // A node lists the ways out of it, not those into it. So it asks whether a neighbour it leads
    // to also leads back, which spares a search through the whole grid for each node.
    auto canEnter = [&](int place) {
        return std::ranges::any_of((*nodes)[place].Edges, [&](const Pathfinding::Edge& out) {
            const auto& back = (*nodes)[out.Index].Edges;
            return std::ranges::find(back, place, &Pathfinding::Edge::Index) != back.end();
        });
    };
    glm::vec3 ground = goal;
    float best = FLT_MAX;
    // Goes through all nodes of the grid, and FallbackToSafetyGemMode calls this up to 25 times
    // for one request, so work added here weighs heavily.
    for (int place = 0; place < std::ssize(*nodes); place++) {
        const glm::vec3& position = (*nodes)[place].Position;
        float distance = glm::distance(position, goal);
        // The cheap distance test comes first, so the edges are examined only for nodes that would
        // be nearer than the best so far.
        if (distance >= best || !canEnter(place) || !isSafe(place)) continue;
        ground = {position.x, goal.y, position.z};
        best = distance;
    }
    // If no node qualifies, this is still the goal as it came in.
    return ground;
}

/// Who carries gems waits before the barrier for those whom he wants behind it.
glm::vec3 KeepOutOfBarriers(EntityManager& entities, Random::Xorshift& random, const glm::vec3& goal,
                            const glm::vec3& hero) {
    for (Entity barrier : entities.Each<With<GemBarrierTag, PhysicsCollider>>().ToList()) {
        glm::vec3 nearest = ColliderUtils::GetClosestPointOnColliderAABB(entities, barrier, goal);
        // The new place is measured from the barrier's point nearest to the hero, not to the goal,
        // so that he stays on his own side. The first barrier that is too near decides.
        if (glm::distance(OnGround(nearest), OnGround(goal)) < BarrierMargin)
            return GetPositionAtBarrier(
                random, ColliderUtils::GetClosestPointOnColliderAABB(entities, barrier, hero), hero);
    }
    return goal;
}

PathfindingRequest FindGoal(EntityManager& entities, Random::Xorshift& random, ActionType action, Team team,
                            const AIBaseKnowledgeData& own, const AIExtendedKnowledgeData& knowledge) {
    Entity hero = own.CharacterEntity;
    auto request = [&](const glm::vec3& goal, int waypoints, GoalType type = GoalType::MoveTowards) {
        return PathfindingRequest{QuarTransformAspect(entities, hero).WorldPosition(),
                                  goal,
                                  type,
                                  waypoints,
                                  PathfindingRequestStatus::Pending,
                                  hero};
    };
    auto fallBack = [&] {
        // The goal is a place on a circle of 3 metres around the spawn point, so that bots of a
        // team don't all head for the same spot.
        Entity base = FindBase(entities, team);
        // The rest of the request keeps its defaults; no start, hero or waypoints are filled in.
        if (!base) return PathfindingRequest{.Status = PathfindingRequestStatus::Pending};
        return request(
            QuarTransformAspect(entities, base).WorldPosition() + RandomOnCircle(random, SafetyRadius), 7);
    };

    const ObjectiveInfo& point = knowledge.Objective;
    auto objective = [&] { return point.Position + RandomOnCircle(random, point.Radius); };
    /// Nobody may be there to go to.
    auto placeOf = [&](const AICharacterData& character) {
        // A character without an entity has FLT_MAX as his position, which must not become a goal.
        // The objective takes his place.
        return character.Entity ? character.Position : objective();
    };

    using enum ActionType;
    switch (action) {
    case MoveToSelectedEnemy:
        // Taken without the check that placeOf makes, so this action needs a selected enemy.
        return request(knowledge.SelectedTarget.Position, 3);
    case AttackSelectedEnemyWithMove:
        return request(KeepOnPoint(point, own.Position,
                                   GetAttackPosition(random, own, knowledge.SelectedTarget.Position)),
                       3);
    case FallbackToSafety:
        return fallBack();
    case MoveToObjectivePosition:
        return request(objective(), 7);
    case StandIdle: { // on the other side, and not behind cover: there he would see nobody come
        glm::vec3 way = RandomOnCircle(random, PostRadius * point.Radius);
        // With the point at 0, the bot at x = 5 and an offset of x = 2, the product is 10, so the
        // goal becomes x = -2. A product of 0 or less keeps the offset as it is.
        bool isNear = glm::dot(way, own.Position - point.Position) > 0;
        return request(isNear ? point.Position - way : point.Position + way, 3);
    }
    case MoveToPoi:
        return request(knowledge.PoiInfo.ClosestPoiPosition, 5);
    case MoveToGemPosition:
        return request(knowledge.GemMode.GemPosition, 7);
    case MoveToClosestEnemyWithRequiredGems:
        return request(placeOf(knowledge.ClosestEnemyWithRequiredGems), 7);
    case MoveToClosestAllyGemMode:
        return request(placeOf(knowledge.ClosestAlly), 7);
    case FallbackToSafetyGemMode: {
        // Without gems there is nothing to lose behind the barrier, so he may go all the way to
        // the base.
        if (knowledge.GemMode.CharacterGemCount == 0) return fallBack();
        glm::vec3 from = QuarTransformAspect(entities, hero).WorldPosition();
        auto barrier = FindBarrier(entities, from, team);
        if (!barrier) return fallBack();
        const AICharacterData& enemy = knowledge.SelectedTarget;
        // On the run he wants to get far from the enemy. Once he waits at a refuge, or has no
        // enemy, his present place is shunned instead, which keeps him moving from refuge to
        // refuge.
        bool isThere = !enemy.Entity || HasReachedRefuge(entities, team, own, knowledge);
        const glm::vec3& shunned = isThere ? from : enemy.Position;
        // His own place stands for "none found yet". If no draw succeeds, it remains the goal and
        // he stays where he is.
        glm::vec3 refuge = from;
        // Ends after 5 usable places or 25 draws. A place that is too near uses up a draw but
        // isn't counted as found, so the loop ends even in a tight corner.
        for (int drawn = 0, found = 0; drawn < MaxRefugesDrawn && found < RefugesToChooseFrom; drawn++) {
            glm::vec3 other = FindGround(entities, GetPositionAtBarrier(random, *barrier, from));
            if (glm::distance(OnGround(other), OnGround(from)) < NextRefuge) continue;
            found++;
            // The first usable place replaces the stand-by without a comparison; later ones have
            // to be farther from what is shunned.
            if (refuge == from || glm::distance(other, shunned) > glm::distance(refuge, shunned))
                refuge = other;
        }
        // The enemy is close and has the shorter way to the refuge, so going there would mean
        // running into him. If the refuge is the hero's own place, its distance is 0 and this
        // can't be true.
        bool isCutOff = enemy.Distance < PursuitDistance &&
                        glm::distance(enemy.Position, refuge) < glm::distance(from, refuge);
        // For MoveAway the goal is what he flees from, not where he ends up.
        return isCutOff ? request(enemy.Position, 5, GoalType::MoveAway) : request(refuge, 5);
    }
    case RunAwayFromLaser:
        return request(knowledge.LaserInfo.Position, 5, GoalType::MoveAway);
    // He stands still for this one, so it reaches the exception like any unknown value. Callers
    // mustn't ask for a path for it.
    case StopAndAttackEnemy:
        break;
    }
    throw std::out_of_range(fmt::format("action {0} has no goal", EnumText(action)));
}

} // namespace

PathfindingRequest GetRequest(EntityManager& entities, Random::Xorshift& random, ActionType action, Team team,
                              const AIBaseKnowledgeData& own, const AIExtendedKnowledgeData& knowledge) {
    PathfindingRequest request = FindGoal(entities, random, action, team, own, knowledge);
    // Comes before the barrier test, since clamping moves the goal and may bring it near a
    // barrier.
    request.Goal = KeepInLevel(entities, request.Goal);
    if (knowledge.GemMode.CharacterGemCount > 0) {
        // Limited once more, because the place before the barrier is drawn by chance and may lie
        // outside the level again.
        request.Goal =
            KeepInLevel(entities, KeepOutOfBarriers(entities, random, request.Goal, request.Start));
        // The same limit by which IsDear judges, so that the way avoids the ground on which no
        // goal is chosen.
        request.ShunnedCost = ObjectiveKnowledge::MaxGemNodeCost;
    }
    return request;
}

bool HasReachedRefuge(EntityManager& entities, Team team, const AIBaseKnowledgeData& own,
                      const AIExtendedKnowledgeData& knowledge) {
    const AICharacterData& enemy = knowledge.SelectedTarget;
    // The enemy has to be 24 metres away, half as much again as where pursuit begins. The gap
    // keeps a bot from switching back and forth at the limit.
    if (knowledge.GemMode.CharacterGemCount == 0 || (enemy.Entity && enemy.Distance < 1.5f * PursuitDistance))
        return false;
    auto barrier = FindBarrier(entities, own.Position, team);
    if (!barrier) return false;
    float distance = glm::distance(OnGround(*barrier), OnGround(own.Position));
    // 9 - 3 and 12 + 3: the whole band of 6 to 15 metres into which GetPositionAtBarrier may put
    // him.
    return distance > MinBarrierDistance - SafetyRadius && distance < MaxBarrierDistance + SafetyRadius;
}

bool TryGetSafetPosition10M(EntityManager& entities, Random::Xorshift& random, Entity character,
                            glm::vec3& safePosition) {
    // Cleared first, so that a caller who gets false finds zero and not an old place.
    safePosition = {};
    auto* map = entities.FindSingleton<InfluenceMap>();
    InfluencePatternDescription own;
    if (!map || !entities.Exists(character) ||
        !map->TryGetPatternDescription(character, InfluenceType::Radius10, own))
        return false;
    glm::vec3 position = QuarTransformAspect(entities, character).WorldPosition();
    Team team = TeamUtils::GetTeam(entities, character);
    SubGrid area = map->GetPatternSubgrid(own, position);

    struct Neighbour {
        InfluencePatternDescription Pattern;
        glm::ivec2 Offset; ///< from a cell of the area to one of the pattern
    };
    std::vector<Neighbour> neighbours;
    for (const auto& pattern : map->GetInfluenceList(entities, InfluenceType::Influence, position, own)) {
        // His own influence would make the place where he stands look safe.
        if (pattern.Entity == character) continue;
        glm::vec3 place = QuarTransformAspect(entities, pattern.Entity).WorldPosition();
        // For an area that begins at (10, 10) and a pattern at (7, 12) the offset is (3, -2), so
        // the area's cell (1, 4) is the pattern's (4, 2).
        neighbours.push_back({pattern, area.Min - map->GetPatternSubgrid(pattern, place).Min});
    }
    auto getSafety = [&](glm::ivec2 cell) {
        float sum = 0;
        for (const auto& [pattern, offset] : neighbours) {
            float value = map->GetInfluenceValue(pattern.Entity, pattern.Type, cell + offset);
            if (TeamHelper::IsAlly(team, pattern.Team)) sum += value;
            if (TeamHelper::IsEnemy(team, pattern.Team)) sum -= value;
        }
        // Weighted with his own pattern, so the same surplus of allies counts by the value that
        // the pattern has at that cell.
        return sum * map->GetInfluenceValue(character, own.Type, cell);
    };

    // Of equally safe places the first one wins, so the search begins anywhere.
    int count = static_cast<int>(map->GetInfluenceValues(own).size());
    int start = random.NextInt(0, count);
    // Safety is below 0 where enemies prevail, so the search has to begin at the lowest number,
    // not at 0.
    float best = std::numeric_limits<float>::lowest();
    bool isFound = false;
    for (int i = 0; i < count; i++) {
        // The remainder wraps the index round, so each cell is visited once wherever the search
        // begins. A radius of 2 makes rows of 5 cells.
        glm::ivec2 cell = GridDataUtils::IndexToGridPosition((start + i) % count, 2 * own.Radius + 1);
        if (!map->IsOnGrid(area.Min + cell)) continue;
        float safety = getSafety(cell);
        // If all cells give 0, nobody's influence reaches the area and no place is better than
        // another. A negative value does count: the least dangerous place is still an answer.
        if (safety != 0) isFound = true;
        if (safety > best) {
            best = safety;
            safePosition = map->GetWorldPosition(area.Min + cell);
        }
    }
    if (!isFound) safePosition = {};
    return isFound;
}

} // namespace Quarvel::Gameplay::Core::Logic::PathfindingRequestHelper
