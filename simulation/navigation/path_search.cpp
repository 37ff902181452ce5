#include "simulation/navigation/path_search.h"

#include "simulation/navigation/grid_utils.h"
#include "simulation/navigation/min_heap.h"

namespace Quarvel::Gameplay::Core::Logic::Pathfinding {

namespace {

constexpr float MAX_SEARCH_DISTANCE = 15;
constexpr int MAX_ITERATIONS = 300;
constexpr int HEAP_CAPACITY = 900;
constexpr float ShunnedFactor = 20;
/// Of a hero's middle above the ground that he stands on.
constexpr float HeroHeight = 1;

std::string Text(const glm::vec3& point) {
    return fmt::format("({}, {}, {})", point.x, point.y, point.z);
}

/// The nearest among the node under the point and those that it leads to.
int FindStartIndex(const GridData& grid, const Buffer<Node>& nodes, glm::vec3 start) {
    start.y -= HeroHeight;
    int under = GridDataUtils::GetNodeIndexFromWorldCoords(grid, start);
    if (under < 0 || under >= std::ssize(nodes)) return 0;
    auto distanceTo = [&](int node) {
        glm::vec3 way = nodes[node].Position - start;
        return glm::dot(way, way);
    };
    int nearest = under;
    for (const Edge& edge : nodes[under].Edges) {
        if (distanceTo(edge.Index) < distanceTo(nearest)) nearest = edge.Index;
    }
    return nearest;
}

glm::vec3 GetClampedGoalPosition(const PathfindingRequest& request, float maxDistance) {
    glm::vec3 way = request.Goal - request.Start;
    float distance = glm::length(way);
    return distance > maxDistance ? request.Start + way * maxDistance / distance : request.Goal;
}

/// The length of the way over an empty grid, straight and diagonal.
float PathHeuristic(const glm::vec3& from, const glm::vec3& to) {
    constexpr float DiagonalGain = -0.58578646f;
    float x = std::abs(from.x - to.x);
    float z = std::abs(from.z - to.z);
    return x + z + DiagonalGain * std::min(x, z);
}

float GetCost(const GridModifiersData& modifiers, int node) {
    auto found = modifiers.Modifiers.find(node);
    return found != modifiers.Modifiers.end() ? found->second.Cost : 1;
}

/// One search, with what it has learnt of each node.
class Search {
public:
    Search(const GridModifiersData& modifiers, const Buffer<Node>& nodes, const PathfindingRequest& request,
           int start, int goal)
        : _modifiers(modifiers), _nodes(nodes),
          _direction(request.GoalType == GoalType::MoveTowards ? 1.0f : -1.0f),
          _shunnedCost(request.ShunnedCost), _start(start), _goal(goal), _reached(nodes.size()),
          _open(HEAP_CAPACITY) {}

    /// The node to go to: the goal, or when the search gets too long, the best one so far.
    std::optional<int> Run() {
        float toGoal = PathHeuristic(_nodes[_start].Position, _nodes[_goal].Position);
        _open.Push({_start, _direction * toGoal, toGoal});
        MinHeapNode best = {_start, 0, toGoal};
        for (int left = MAX_ITERATIONS; _open.HasNext(); left--) {
            MinHeapNode node = _open.Pop();
            if (_direction * node.DistanceToGoal < _direction * best.DistanceToGoal) best = node;
            if (left == 0) return best.Index;
            bool isFleeing = _direction < 0; // from the goal, though he may stand on it
            if (node.Index == _goal && !isFleeing) return _goal;
            Expand(node.Index);
        }
        return {};
    }

    /// Without the start.
    std::vector<glm::vec3> ConstructPath(int target) const {
        std::vector<glm::vec3> path{_nodes[target].Position};
        for (int node = _reached[target].From; node != None && node != _start; node = _reached[node].From)
            path.push_back(_nodes[node].Position);
        std::reverse(path.begin(), path.end());
        return path;
    }

private:
    static constexpr int None = -1;
    struct Reached {
        bool IsKnown = false;
        float Cost = 0;
        int From = None;
    };

    void Expand(int from) {
        float costSoFar = _reached[from].Cost;
        for (const Edge& edge : _nodes[from].Edges) {
            float cost = CalculateCost(edge.Index) * edge.Weight + costSoFar;
            Reached& target = _reached[edge.Index];
            if (target.IsKnown && cost > target.Cost) continue;
            // Where steps cost nothing, a way back is as good as any: it must not close a circle.
            if (cost > costSoFar || !IsOnWayTo(edge.Index, from)) target.From = from;
            target.IsKnown = true;
            target.Cost = cost;
            float toGoal = PathHeuristic(_nodes[edge.Index].Position, _nodes[_goal].Position);
            _open.Push({edge.Index, cost + _direction * toGoal, toGoal});
        }
    }

    /// Heroes cut corners and are pushed, so who shuns a node keeps off those beside it, too.
    float CalculateCost(int node) const {
        float cost = GetCost(_modifiers, node);
        if (std::isinf(_shunnedCost)) return cost;
        auto isShunned = [&](const Edge& edge) { return GetCost(_modifiers, edge.Index) > _shunnedCost; };
        const auto& edges = _nodes[node].Edges;
        return cost * (std::any_of(edges.begin(), edges.end(), isShunned) ? ShunnedFactor : 1);
    }

    bool IsOnWayTo(int node, int target) const {
        for (int at = target; at != None; at = at == _start ? None : _reached[at].From) {
            if (at == node) return true;
        }
        return false;
    }

    const GridModifiersData& _modifiers;
    const Buffer<Node>& _nodes;
    float _direction;
    float _shunnedCost;
    int _start;
    int _goal;
    std::vector<Reached> _reached;
    MinHeap _open;
};

Waypoints GetWaypoints(const std::vector<glm::vec3>& path, int capacity) {
    Waypoints waypoints;
    int count = std::min({static_cast<int>(path.size()), capacity, PathFollowData::MaxWaypoints});
    for (int i = 0; i < count; i++)
        waypoints.Add(path[i]);
    return waypoints;
}

} // namespace

std::optional<Waypoints> GetPath(const GridData& grid, const GridModifiersData& modifiers,
                                 const Buffer<Node>& nodes, const PathfindingRequest& request) {
    if (!std::isfinite(glm::length(request.Goal))) return {};
    int start = FindStartIndex(grid, nodes, request.Start);
    int goal = GridDataUtils::GetNodeIndexFromWorldCoords(
        grid, GetClampedGoalPosition(request, MAX_SEARCH_DISTANCE));
    if (std::max(start, goal) >= std::ssize(nodes)) {
        Log::Error("Node index is out of range. Buffer:{0}, start:{1}-{2}, goal:{3}-{4}", nodes.size(),
                   Text(request.Start), start, Text(request.Goal), goal);
        return {};
    }
    if (start == goal && request.GoalType == GoalType::MoveTowards) return Waypoints{request.Goal};

    Search search(modifiers, nodes, request, start, goal);
    std::optional<int> target = search.Run();
    if (!target) return {};
    return GetWaypoints(search.ConstructPath(*target), request.MaxWaypointsCount);
}

} // namespace Quarvel::Gameplay::Core::Logic::Pathfinding
