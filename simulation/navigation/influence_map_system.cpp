/*
 * Keeps the influence patterns of a match in static members and answers questions about them
 * without an instance. InitializeInternal empties what is there, takes over the grid and its nodes
 * and registers the agents; the static queries depend on this having run. Each pattern becomes a
 * square of values sampled once from its curve, filed under entity and type, while its description
 * is also listed by type. Where a square lies on the grid is worked out anew in each query that
 * needs it.
 */
#include "simulation/navigation/influence_map_system.h"

#include "foundation/extensions/hash_utils.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/health.h"
#include "simulation/navigation/grid_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

std::string InfluenceKey::ToString() const {
    return fmt::format("{0}:{1} - {2}", Entity.Index, Entity.Version, EnumText(Type));
}

// Leaving out the version is allowed, because equal keys still get equal hashes. Keys that differ
// in the version alone collide and are told apart by the comparison.
std::size_t InfluenceKey::Hash::operator()(const InfluenceKey& key) const {
    return static_cast<std::size_t>(
        HashUtils::CombineHash(static_cast<std::int32_t>(key.Entity.Index), static_cast<int>(key.Type)));
}

// The old map has to go before agents are registered: a key left over from it would count as
// already registered, and the new pattern would be skipped in favour of the old values.
void InfluenceMapSystem::InitializeInternal() {
    Entity grid = Entities().SingletonEntity<GridData>();
    auto* nodes = Entities().Find<Buffer<Pathfinding::Node>>(grid);
    if (!nodes) {
        Enabled = false;
        return;
    }
    CleanupInternal(); // another world may have left its map
    _currentGridData = Entities().Get<GridData>(grid);
    // A view into the buffer of this world, not a copy. It may be used no longer than that buffer
    // lives, which is why cleanup resets it.
    _nodes = *nodes;
    for (auto [agent, patterns] : Entities().Each<const Buffer<InfluencePatternInitData>, IncludeDisabled>())
        RegisterInfluenceAgent(agent, TeamUtils::GetTeam(Entities(), agent), patterns, _currentGridData);
}

// From here on lists come back empty and TryGetPatternDescription returns false, while
// GetInfluenceValues throws. References that it handed out earlier are no longer valid.
void InfluenceMapSystem::CleanupInternal() {
    _patternsByType.clear();
    _patternValues.clear();
    _patternDescriptions.clear();
    _currentGridData = {};
    _nodes = {};
}

// The grid serves for its node distance alone. That has to match the current grid, because
// GetPatternSubgrid places the square there by the radius computed here.
void InfluenceMapSystem::RegisterInfluenceAgent(Entity entity, Team team,
                                                const Buffer<InfluencePatternInitData>& patterns,
                                                const GridData& grid) {
    for (const InfluencePatternInitData& pattern : patterns) {
        InfluenceKey key{entity, pattern.Type};
        if (_patternValues.contains(key)) {
            Log::Error("Pattern provider {0} already registered for {1} influence.", key.ToString(),
                       EnumText(pattern.Type));
            // Skips this pattern but goes on with the agent's others.
            continue;
        }
        auto description = CreatePatternDescription(entity, team, pattern, grid.NodeDistance);
        _patternValues[key] = CreatePatternValues(pattern, grid.NodeDistance);
        _patternDescriptions[key] = description;
        _patternsByType[pattern.Type].push_back(description);
    }
}

// Both the description and the values take their size from here, so they agree as long as they are
// given the same node distance. A reach of 10 m with nodes 1.5 m apart is 6.67, rounded to 7: a
// square of 15 by 15 nodes.
int InfluenceMapSystem::GetGridRadius(const InfluencePatternInitData& pattern, float nodeDistance) {
    return Math::RoundToInt(pattern.Dinstance / nodeDistance);
}

std::vector<float> InfluenceMapSystem::CreatePatternValues(const InfluencePatternInitData& pattern,
                                                           float nodeDistance) {
    int radius = GetGridRadius(pattern, nodeDistance);
    std::vector<float> values;
    // Values lie column by column along x, with z running fastest, to suit GridPositionToIndex.
    // With a radius of 7 there are 225 of them, and the middle one is at 7 + 15 * 7 = 112.
    for (int x = -radius; x <= radius; x++) {
        for (int z = -radius; z <= radius; z++) {
            float distance = glm::length(glm::vec2(x, z) * nodeDistance);
            // The curve is also asked beyond its reach: for 10 m and a radius of 7 nodes of 1.5 m,
            // the middle of an edge is at 1.05 and a corner at 1.48.
            values.push_back(pattern.FalloffCurve.Evaluate(distance / pattern.Dinstance));
        }
    }
    return values;
}

InfluencePatternDescription
InfluenceMapSystem::CreatePatternDescription(Entity entity, Team team,
                                             const InfluencePatternInitData& pattern, float nodeDistance) {
    return {entity, team, pattern.Type, GetGridRadius(pattern, nodeDistance)};
}

// When nothing is found, the caller's description keeps what it held.
bool InfluenceMapSystem::TryGetPatternDescription(Entity owner, InfluenceType type,
                                                  InfluencePatternDescription& description) {
    auto found = _patternDescriptions.find({owner, type});
    if (found == _patternDescriptions.end()) return false;
    description = found->second;
    return true;
}

const std::vector<float>&
InfluenceMapSystem::GetInfluenceValues(const InfluencePatternDescription& description) {
    return _patternValues.at({description.Entity, description.Type});
}

// An unknown pattern is logged and counts as no influence, unlike in GetInfluenceValues, which
// throws. To get the point for a grid node, subtract the Min of the pattern's subgrid from it.
float InfluenceMapSystem::GetInfluenceValue(Entity entity, InfluenceType type, glm::ivec2 point) {
    InfluenceKey key{entity, type};
    auto found = _patternValues.find(key);
    if (found == _patternValues.end()) {
        Log::Error("Pattern provider {0} is not present at collection.", key.ToString());
        return 0;
    }
    int rows = 2 * _patternDescriptions.at(key).Radius + 1;
    // Both coordinates must lie within the square. With 15 rows, (0, 17) would otherwise read the
    // value of (1, 2).
    if (glm::clamp(point, 0, rows - 1) != point) return 0;
    return found->second[GridDataUtils::GridPositionToIndex(point, rows)];
}

SubGrid InfluenceMapSystem::GetPatternSubgrid(const InfluencePatternDescription& description,
                                              const glm::vec3& worldPosition) {
    return GetSubGrid(GridDataUtils::GetGridXYPos(_currentGridData, worldPosition), description.Radius);
}

SubGrid InfluenceMapSystem::GetSubGrid(glm::ivec2 gridPosition, int radius) {
    // Not cut off at the edge of the grid: around (20, 3) a radius of 7 gives rows -4 to 10.
    // Cutting it would shift Min, and offsets from it would no longer fit the pattern's values.
    return {gridPosition - radius, gridPosition + radius};
}

// Two rectangles meet when they overlap on both axes; equal borders count, as the corners belong
// to them.
bool InfluenceMapSystem::CheckIntersection(const SubGrid& first, const SubGrid& second) {
    return first.Max.x >= second.Min.x && second.Max.x >= first.Min.x && first.Max.y >= second.Min.y &&
           second.Max.y >= first.Min.y;
}

std::vector<InfluencePatternDescription> InfluenceMapSystem::GetInfluenceList(const EntityManager& entities,
                                                                              InfluenceType type,
                                                                              const SubGrid& target) {
    std::vector<InfluencePatternDescription> list;
    // A type that nobody has registered is no error and gives an empty list.
    auto patterns = _patternsByType.find(type);
    if (patterns == _patternsByType.end()) return list;
    for (const InfluencePatternDescription& pattern : patterns->second) {
        // The list by type isn't changed when an entity dies, is disabled or vanishes, so its
        // state is asked in each query. One that was disabled at registration shows up here once
        // it is enabled.
        if (!entities.Exists(pattern.Entity) || entities.IsDisabled(pattern.Entity) ||
            HpDataUtils::IsDead(entities, pattern.Entity))
            continue;
        glm::vec3 position = QuarTransformAspect(entities, pattern.Entity).WorldPosition();
        if (CheckIntersection(GetPatternSubgrid(pattern, position), target)) list.push_back(pattern);
    }
    return list;
}

std::vector<InfluencePatternDescription>
InfluenceMapSystem::GetInfluenceList(const EntityManager& entities, InfluenceType type,
                                     const glm::vec3& worldPosition,
                                     const InfluencePatternDescription& target) {
    // Only the target's radius is used, together with the position given, so the same pattern can
    // be tried at several places.
    return GetInfluenceList(entities, type, GetPatternSubgrid(target, worldPosition));
}

std::vector<InfluencePatternDescription>
InfluenceMapSystem::GetInfluenceList(const EntityManager& entities, std::span<const InfluenceType> types,
                                     const glm::vec3& worldPosition,
                                     const InfluencePatternDescription& target) {
    std::vector<InfluencePatternDescription> list;
    for (InfluenceType type : types) {
        auto more = GetInfluenceList(entities, type, worldPosition, target);
        // Results are put one after another in the order of the types, without removing an entity
        // that is found under several.
        list.insert(list.end(), more.begin(), more.end());
    }
    return list;
}

bool InfluenceMapSystem::IsOnGrid(glm::ivec2 gridPosition) {
    // A position is on the grid if clamping leaves it unchanged on both axes; the last node is at
    // the size less one.
    return glm::clamp(gridPosition, glm::ivec2(0), _currentGridData.GridSize - 1) == gridPosition;
}

glm::vec3 InfluenceMapSystem::GetWorldPosition(glm::ivec2 gridPosition) {
    // Checked by coordinates before the index is made, since a wrong row can still give an index
    // within the nodes.
    if (!IsOnGrid(gridPosition)) throw std::out_of_range("the navigation grid has no such node");
    return _nodes[GridDataUtils::GridPositionToIndex(_currentGridData, gridPosition)].Position;
}

REGISTER_SYSTEM(InfluenceMapSystem);

} // namespace Quarvel::Gameplay::Core::Logic
