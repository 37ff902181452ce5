/*
 * Builds the influence map of a match and answers questions about it. At initialization the system
 * makes an InfluenceMap from the grid, registers the patterns of the agents and puts the finished
 * map on the grid's entity. Registration samples each falloff curve once into a square of values;
 * where that square lies is worked out at the time of a query, from the entity's position then.
 * Callers usually get descriptions from a list or a lookup first and pass them on to read values.
 */
#include "simulation/navigation/influence_map.h"

#include "foundation/extensions/hash_utils.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/health.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/navigation/grid_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

std::string InfluenceKey::ToString() const {
    return fmt::format("{0}:{1} - {2}", Entity.Index, Entity.Version, EnumText(Type));
}

// The version is left out of the hash, but equality compares it. Two entities that used the same
// index one after the other share a bucket and still are different keys.
std::size_t InfluenceKey::Hash::operator()(const InfluenceKey& key) const {
    return static_cast<std::size_t>(
        HashUtils::CombineHash(static_cast<std::int32_t>(key.Entity.Index), static_cast<int>(key.Type)));
}

namespace {

// Rounded to whole nodes: 5 m with nodes 1.5 m apart is 3.33, so the radius is 3 and the square is
// 7 nodes wide.
int GetGridRadius(const InfluencePatternInitData& pattern, float nodeDistance) {
    return Math::RoundToInt(pattern.Dinstance / nodeDistance);
}

std::vector<float> CreatePatternValues(const InfluencePatternInitData& pattern, float nodeDistance) {
    int radius = GetGridRadius(pattern, nodeDistance);
    std::vector<float> values;
    // x is the outer loop and z the inner one, so that a value's place is z + rows * x, as
    // GridPositionToIndex counts. A change of this order would turn the patterns on their side.
    for (int x = -radius; x <= radius; x++) {
        for (int z = -radius; z <= radius; z++) {
            float distance = glm::length(glm::vec2(x, z) * nodeDistance);
            // The share goes above 1 in the corners: with a radius of 3, nodes 1.5 m apart and a
            // reach of 5 m, the corner is 6.36 m away and the curve is asked for 1.27. The reach
            // divides here, so it must not be zero.
            values.push_back(pattern.FalloffCurve.Evaluate(distance / pattern.Dinstance));
        }
    }
    return values;
}

SubGrid GetSubGrid(glm::ivec2 gridPosition, int radius) {
    return {gridPosition - radius, gridPosition + radius};
}

// Corners are included, so squares that share a single row or column of nodes do meet: 0 to 3
// meets 3 to 5, but not 4 to 5.
bool CheckIntersection(const SubGrid& first, const SubGrid& second) {
    return first.Max.x >= second.Min.x && second.Max.x >= first.Min.x && first.Max.y >= second.Min.y &&
           second.Max.y >= first.Min.y;
}

} // namespace

void InfluenceMap::RegisterInfluenceAgent(Entity entity, Team team,
                                          const Buffer<InfluencePatternInitData>& patterns) {
    for (const InfluencePatternInitData& pattern : patterns) {
        InfluenceKey key{entity, pattern.Type};
        // The first pattern of a type wins. A second one would replace the values under the key
        // but stand in the list by type twice.
        if (_patternValues.contains(key)) {
            Log::Error("Pattern provider {0} already registered for {1} influence.", key.ToString(),
                       EnumText(pattern.Type));
            continue;
        }
        InfluencePatternDescription description{entity, team, pattern.Type,
                                                GetGridRadius(pattern, _grid.NodeDistance)};
        // The three containers are filled together; GetInfluenceValue relies on a description
        // being there wherever there are values.
        _patternValues[key] = CreatePatternValues(pattern, _grid.NodeDistance);
        _patternDescriptions[key] = description;
        _patternsByType[pattern.Type].push_back(description);
    }
}

bool InfluenceMap::TryGetPatternDescription(Entity owner, InfluenceType type,
                                            InfluencePatternDescription& description) const {
    auto found = _patternDescriptions.find({owner, type});
    if (found == _patternDescriptions.end()) return false;
    description = found->second;
    return true;
}

// Looks at the entity and the type alone; the team and the radius in the description play no part.
const std::vector<float>&
InfluenceMap::GetInfluenceValues(const InfluencePatternDescription& description) const {
    return _patternValues.at({description.Entity, description.Type});
}

float InfluenceMap::GetInfluenceValue(Entity entity, InfluenceType type, glm::ivec2 point) const {
    InfluenceKey key{entity, type};
    auto found = _patternValues.find(key);
    if (found == _patternValues.end()) {
        Log::Error("Pattern provider {0} is not present at collection.", key.ToString());
        return 0;
    }
    int rows = 2 * _patternDescriptions.at(key).Radius + 1;
    // Without this check a point past the last row would read from the next column: with 7 rows,
    // (1, 8) gives 15, which is the place of (2, 1).
    if (glm::clamp(point, 0, rows - 1) != point) return 0;
    return found->second[GridDataUtils::GridPositionToIndex(point, rows)];
}

SubGrid InfluenceMap::GetPatternSubgrid(const InfluencePatternDescription& description,
                                        const glm::vec3& worldPosition) const {
    return GetSubGrid(GridDataUtils::GetGridXYPos(_grid, worldPosition), description.Radius);
}

std::vector<InfluencePatternDescription> InfluenceMap::GetInfluenceList(const EntityManager& entities,
                                                                        InfluenceType type,
                                                                        const SubGrid& target) const {
    std::vector<InfluencePatternDescription> list;
    auto patterns = _patternsByType.find(type);
    if (patterns == _patternsByType.end()) return list;
    for (const InfluencePatternDescription& pattern : patterns->second) {
        // Patterns stay registered when their entity dies or goes away, so they are sorted out
        // here. Existence is tested first, as the other questions are about an entity that is
        // there.
        if (!entities.Exists(pattern.Entity) || entities.IsDisabled(pattern.Entity) ||
            HpDataUtils::IsDead(entities, pattern.Entity))
            continue;
        glm::vec3 position = QuarTransformAspect(entities, pattern.Entity).WorldPosition();
        // Squares are compared, not values, so a listed pattern may still have hardly any
        // influence on the target.
        if (CheckIntersection(GetPatternSubgrid(pattern, position), target)) list.push_back(pattern);
    }
    return list;
}

std::vector<InfluencePatternDescription>
InfluenceMap::GetInfluenceList(const EntityManager& entities, InfluenceType type,
                               const glm::vec3& worldPosition,
                               const InfluencePatternDescription& target) const {
    // The target's square is laid around the given position, which need not be where its entity
    // stands. This lets a caller ask about a place before going there.
    return GetInfluenceList(entities, type, GetPatternSubgrid(target, worldPosition));
}

std::vector<InfluencePatternDescription>
InfluenceMap::GetInfluenceList(const EntityManager& entities, std::span<const InfluenceType> types,
                               const glm::vec3& worldPosition,
                               const InfluencePatternDescription& target) const {
    std::vector<InfluencePatternDescription> list;
    for (InfluenceType type : types) {
        // An entity appears once for each of the types under which it is found, and a type given
        // twice yields its patterns twice.
        auto more = GetInfluenceList(entities, type, worldPosition, target);
        list.insert(list.end(), more.begin(), more.end());
    }
    return list;
}

bool InfluenceMap::IsOnGrid(glm::ivec2 gridPosition) const {
    return glm::clamp(gridPosition, glm::ivec2(0), _grid.GridSize - 1) == gridPosition;
}

glm::vec3 InfluenceMap::GetWorldPosition(glm::ivec2 gridPosition) const {
    // The index alone can't tell: a row past the end would give a node of the next column.
    if (!IsOnGrid(gridPosition)) throw std::out_of_range("the navigation grid has no such node");
    return _nodes[GridDataUtils::GridPositionToIndex(_grid, gridPosition)].Position;
}

/// Makes the map of the match.
class InfluenceMapSystem : public QuarvelAISystemBase {
    void InitializeInternal() override {
        Entity grid = Entities().SingletonEntity<GridData>();
        auto* nodes = Entities().Find<Buffer<Pathfinding::Node>>(grid);
        if (!nodes) {
            Enabled = false;
            return;
        }
        // The map copies the grid's data but merely views the nodes, which stay in their buffer.
        InfluenceMap map(Entities().Get<GridData>(grid), *nodes);
        // Disabled agents are registered too, since nothing is added later. GetInfluenceList
        // passes over them until they are enabled.
        for (auto [agent, patterns] :
             Entities().Each<const Buffer<InfluencePatternInitData>, IncludeDisabled>())
            map.RegisterInfluenceAgent(agent, TeamUtils::GetTeam(Entities(), agent), patterns);
        Entities().Add(grid, std::move(map));
    }
    void CleanupInternal() override {
        Entities().Remove<InfluenceMap>(Entities().SingletonEntity<InfluenceMap>());
    }
    // Nothing to do in a step: the values don't change, and positions are read when a list is
    // asked for.
    void OnUpdate() override {}
};
REGISTER_SYSTEM(InfluenceMapSystem);

} // namespace Quarvel::Gameplay::Core::Logic
