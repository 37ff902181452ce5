// How strongly friend and foe are felt at each node of the navigation grid.
//
// Who has patterns when the match begins is on the map until it ends.
#pragma once

#include <span>
#include <unordered_map>

#include "simulation/navigation/grid_data.h"
#include "simulation/navigation/influence_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A singleton, on the entity of the grid.
class InfluenceMap {
public:
    /// The nodes must outlive the map.
    InfluenceMap(const GridData& grid, std::span<const Pathfinding::Node> nodes)
        : _grid(grid), _nodes(nodes) {}

    void RegisterInfluenceAgent(Entity entity, Team team, const Buffer<InfluencePatternInitData>& patterns);

    bool TryGetPatternDescription(Entity owner, InfluenceType type,
                                  InfluencePatternDescription& description) const;
    /// Row after row, as the nodes of the grid. Throws when the pattern isn't on the map.
    const std::vector<float>& GetInfluenceValues(const InfluencePatternDescription& description) const;
    /// The point counts from the corner of the pattern's square. There is no influence outside.
    float GetInfluenceValue(Entity entity, InfluenceType type, glm::ivec2 point) const;

    SubGrid GetPatternSubgrid(const InfluencePatternDescription& description,
                              const glm::vec3& worldPosition) const;

    // The patterns that reach into a part of the grid, without those of the dead, the disabled and the gone.
    std::vector<InfluencePatternDescription>
    GetInfluenceList(const EntityManager& entities, InfluenceType type, const SubGrid& target) const;
    std::vector<InfluencePatternDescription>
    GetInfluenceList(const EntityManager& entities, InfluenceType type, const glm::vec3& worldPosition,
                     const InfluencePatternDescription& target) const;
    std::vector<InfluencePatternDescription>
    GetInfluenceList(const EntityManager& entities, std::span<const InfluenceType> types,
                     const glm::vec3& worldPosition, const InfluencePatternDescription& target) const;

    bool IsOnGrid(glm::ivec2 gridPosition) const;
    /// Throws when the grid has no such node.
    glm::vec3 GetWorldPosition(glm::ivec2 gridPosition) const;

private:
    template<class T>
    using ByKey = std::unordered_map<InfluenceKey, T, InfluenceKey::Hash>;

    std::unordered_map<InfluenceType, std::vector<InfluencePatternDescription>> _patternsByType;
    ByKey<std::vector<float>> _patternValues;
    ByKey<InfluencePatternDescription> _patternDescriptions;
    GridData _grid;
    std::span<const Pathfinding::Node> _nodes;
};

} // namespace Quarvel::Gameplay::Core::Logic
