// How strongly friend and foe are felt at each node of the navigation grid.
//
// Who has patterns when the match begins is on the map until it ends. There is one map in a process, for the
// thread of the simulation only.
#pragma once

#include <span>
#include <unordered_map>

#include "simulation/framework/quarvel_system_base.h"
#include "simulation/navigation/grid_data.h"
#include "simulation/navigation/influence_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class InfluenceMapSystem : public QuarvelAISystemBase {
public:
    static void RegisterInfluenceAgent(Entity entity, Team team,
                                       const Buffer<InfluencePatternInitData>& patterns,
                                       const GridData& grid);

    static int GetGridRadius(const InfluencePatternInitData& pattern, float nodeDistance);
    /// Row after row, as the nodes of the grid.
    static std::vector<float> CreatePatternValues(const InfluencePatternInitData& pattern,
                                                  float nodeDistance);
    static InfluencePatternDescription CreatePatternDescription(Entity entity, Team team,
                                                                const InfluencePatternInitData& pattern,
                                                                float nodeDistance);

    static bool TryGetPatternDescription(Entity owner, InfluenceType type,
                                         InfluencePatternDescription& description);
    /// Throws when the pattern isn't on the map.
    static const std::vector<float>& GetInfluenceValues(const InfluencePatternDescription& description);
    /// The point counts from the corner of the pattern's square. There is no influence outside.
    static float GetInfluenceValue(Entity entity, InfluenceType type, glm::ivec2 point);

    static SubGrid GetPatternSubgrid(const InfluencePatternDescription& description,
                                     const glm::vec3& worldPosition);
    static SubGrid GetSubGrid(glm::ivec2 gridPosition, int radius);
    static bool CheckIntersection(const SubGrid& first, const SubGrid& second);

    // The patterns that reach into a part of the grid, without those of the dead, the disabled and the gone.
    static std::vector<InfluencePatternDescription>
    GetInfluenceList(const EntityManager& entities, InfluenceType type, const SubGrid& target);
    static std::vector<InfluencePatternDescription>
    GetInfluenceList(const EntityManager& entities, InfluenceType type, const glm::vec3& worldPosition,
                     const InfluencePatternDescription& target);
    static std::vector<InfluencePatternDescription>
    GetInfluenceList(const EntityManager& entities, std::span<const InfluenceType> types,
                     const glm::vec3& worldPosition, const InfluencePatternDescription& target);

    static bool IsOnGrid(glm::ivec2 gridPosition);
    /// Throws when the grid has no such node.
    static glm::vec3 GetWorldPosition(glm::ivec2 gridPosition);

private:
    void InitializeInternal() override;
    void CleanupInternal() override;
    void OnUpdate() override {}

    template<class T>
    using ByKey = std::unordered_map<InfluenceKey, T, InfluenceKey::Hash>;

    static inline std::unordered_map<InfluenceType, std::vector<InfluencePatternDescription>> _patternsByType;
    static inline ByKey<std::vector<float>> _patternValues;
    static inline ByKey<InfluencePatternDescription> _patternDescriptions;
    static inline GridData _currentGridData;
    static inline std::span<const Pathfinding::Node> _nodes;
};

} // namespace Quarvel::Gameplay::Core::Logic
