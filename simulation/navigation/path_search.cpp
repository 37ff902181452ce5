#include "simulation/navigation/path_search.h"

#include <numbers>

#include "engine/random/random.h"
#include "simulation/basics/math_utils.h"
#include "simulation/navigation/grid_utils.h"
#include "simulation/navigation/min_heap.h"

namespace Quarvel::Gameplay::Core::Logic::Pathfinding {

namespace {

/// Who runs away looks at no more nodes than these: he needs no best of all places.
constexpr int MaxStepsAway = 300;
constexpr int HEAP_CAPACITY = 900;
constexpr float ShunnedFactor = 20;
/// Of a hero's middle above the ground that he stands on.
constexpr float HeroHeight = 1;

std::string Text(const glm::vec3& point) {
    return fmt::format("({}, {}, {})", point.x, point.y, point.z);
}

/// The nearest among the node under the point and those that it leads to: nobody enters a node within a wall.
/// The nearest ones can be left out.
int FindNode(const GridData& grid, const Buffer<Node>& nodes, glm::vec3 point, int leftOut = 0) {
    point.y -= HeroHeight;
    int under = GridDataUtils::GetNodeIndexFromWorldCoords(grid, point);
    if (under < 0 || under >= std::ssize(nodes)) return 0;
    auto distanceTo = [&](int node) {
        glm::vec3 way = nodes[node].Position - point;
        return glm::dot(way, way);
    };
    std::vector<int> near{under};
    for (const Edge& edge : nodes[under].Edges)
        near.push_back(edge.Index);
    std::ranges::stable_sort(near, {}, distanceTo);
    return near[leftOut % near.size()];
}

/// The nearest around the point: what lies on the edge of a platform may be above the ground beside it.
int FindGoal(const GridData& grid, const Buffer<Node>& nodes, const glm::vec3& point) {
    auto around = [&](int offset) {
        return glm::clamp(GridDataUtils::GetGridXYPos(grid, point) + offset, glm::ivec2(0),
                          grid.GridSize - 1);
    };
    std::vector<int> near = GridDataUtils::GetIndicesInRectangle(grid, around(-1), around(1));
    // The level may have grown since its nodes were laid.
    std::erase_if(near, [&](int node) { return node >= std::ssize(nodes); });
    return *std::ranges::min_element(near, {},
                                     [&](int node) { return glm::distance(nodes[node].Position, point); });
}

/// The length of the way over an empty grid, straight and diagonal.
float PathHeuristic(const glm::vec3& from, const glm::vec3& to) {
    constexpr float DiagonalGain = -0.58578646f;
    float x = std::abs(from.x - to.x);
    float z = std::abs(from.z - to.z);
    return x + z + DiagonalGain * std::min(x, z);
}

/// Bands of ground that somebody likes less run over the level, in a direction of his own.
class Taste {
public:
    explicit Taste(std::uint32_t seed) {
        if (seed == 0) return;
        constexpr float Circle = 2 * std::numbers::pi_v<float>;
        Random::Xorshift random(seed);
        float angle = random.NextFloat(0, Circle);
        _wave = glm::vec2(std::cos(angle), std::sin(angle)) * Circle / BandDistance;
        _phase = random.NextFloat(0, Circle);
        _strength = MaxDislike;
    }

    /// A factor of what it costs to go there.
    float GetCost(const glm::vec3& place) const {
        return 1 + _strength * (1 + std::sin(glm::dot(_wave, MathUtils::OnGround(place)) + _phase)) / 2;
    }

private:
    // Enough to choose another way of a level, if it isn't much longer.
    static constexpr float BandDistance = 20; // metres
    static constexpr float MaxDislike = 2;
    glm::vec2 _wave{0};
    float _phase = 0;
    float _strength = 0;
};

/// To what somebody carries.
enum class Danger {
    None,
    Slight, ///< he goes there if other ways are much longer
    Near,   ///< he could be pushed to where it is lost: entered only from another such node
    Certain ///< entered only by who is shut in
};

/// What it takes to enter a node.
struct Entry {
    float Cost = 1; ///< a factor of the edge's weight
    Pathfinding::Danger Danger = Danger::None;
};

std::vector<Entry> GetEntries(const GridModifiersData& modifiers, const Buffer<Node>& nodes,
                              const PathfindingRequest& request) {
    std::vector<Entry> entries(nodes.size());
    Taste taste(request.Taste);
    for (std::size_t i = 0; i < nodes.size(); i++)
        entries[i].Cost = taste.GetCost(nodes[i].Position);
    auto warn = [&](int node, Danger danger) {
        entries[node].Danger = std::max(entries[node].Danger, danger);
    };
    for (auto [node, modifier] : modifiers.Modifiers) {
        if (node < 0 || node >= std::ssize(nodes)) continue;
        entries[node].Cost *= modifier.Cost;
        if (modifier.HighestCost() <= request.ShunnedCost) continue;
        bool isClosed = modifier.CostWithGems >= NodeModData::Closed;
        warn(node, isClosed ? Danger::Certain : Danger::Slight);
        // Heroes cut corners and are pushed.
        for (const Edge& edge : nodes[node].Edges)
            warn(edge.Index, isClosed ? Danger::Near : Danger::Slight);
    }
    for (Entry& entry : entries)
        if (entry.Danger != Danger::None) entry.Cost *= ShunnedFactor;
    return entries;
}

/// One search, with what it has learnt of each node.
class Search {
public:
    Search(const GridModifiersData& modifiers, const Buffer<Node>& nodes, const PathfindingRequest& request,
           int start, int goal, const glm::vec3& goalPlace)
        : _nodes(nodes), _entries(GetEntries(modifiers, nodes, request)),
          _isFleeing(request.GoalType == GoalType::MoveAway), _start(start), _goal(goal),
          _goalPlace(MathUtils::OnGround(goalPlace)), _reached(nodes.size()), _open(HEAP_CAPACITY) {}

    /// The node to go to: the goal, or if no way leads there, the nearest to it. For who flees, the farthest.
    int Run() {
        Reach(_start, None, 0);
        int best = _start;
        float direction = _isFleeing ? -1 : 1;
        for (int steps = 0; _open.HasNext() && !(_isFleeing && steps == MaxStepsAway);) {
            MinHeapNode node = _open.Pop();
            if (!std::exchange(_reached[node.Index].IsOpen, false)) continue; // a better way led here
            steps++;
            if (node.Index == _goal && !_isFleeing) return _goal; // who flees may stand on it
            if (_entries[best].Danger == Danger::Certain ||
                direction * GetMiss(node.Index) < direction * GetMiss(best))
                best = node.Index;
            const Danger most = GetMostDanger(node.Index);
            for (const Edge& edge : _nodes[node.Index].Edges) {
                const Entry& next = _entries[edge.Index];
                if (next.Danger <= most)
                    Reach(edge.Index, node.Index, _reached[node.Index].Cost + next.Cost * edge.Weight);
            }
        }
        return best;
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
        float Cost = std::numeric_limits<float>::infinity();
        int From = None;
        bool IsOpen = false; ///< not yet looked at since this way to it was found
    };

    /// That he goes into from there. Who was thrown into or beside a barrier may have no better way out.
    Danger GetMostDanger(int node) const {
        Danger least = Danger::Certain;
        for (const Edge& edge : _nodes[node].Edges)
            least = std::min(least, _entries[edge.Index].Danger);
        return std::max(least, std::clamp(_entries[node].Danger, Danger::Slight, Danger::Near));
    }

    float DistanceToGoal(int node) const {
        return PathHeuristic(_nodes[node].Position, _nodes[_goal].Position);
    }

    /// Of the goal, by who ends up there. On the ledge above it or behind a wall he can't touch it either. He
    /// may have to, since from a niche between things the only way out can lead too far away.
    float GetMiss(int node) const {
        constexpr float BehindWall = 3, TooFar = 6;
        constexpr float ArmsLength = 1.9f; // for a gem
        const glm::vec3& place = _nodes[node].Position;
        const auto& beside = _nodes[_goal].Edges;
        bool isBeside = node == _goal || std::ranges::find(beside, node, &Edge::Index) != beside.end();
        bool isInReach = glm::distance(MathUtils::OnGround(place), _goalPlace) < ArmsLength;
        return DistanceToGoal(node) + std::abs(place.y - _nodes[_goal].Position.y) +
               (isBeside ? 0 : BehindWall) + (isInReach ? 0 : TooFar);
    }

    void Reach(int node, int from, float cost) {
        if (!(cost < _reached[node].Cost)) return;
        _reached[node] = {cost, from, true};
        float toGoal = DistanceToGoal(node);
        _open.Push({node, cost + (_isFleeing ? -toGoal : toGoal), toGoal});
    }

    const Buffer<Node>& _nodes;
    std::vector<Entry> _entries;
    bool _isFleeing;
    int _start;
    int _goal;
    glm::vec2 _goalPlace; ///< the goal itself, beside its node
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
                                 const Buffer<Node>& nodes, const PathfindingRequest& request,
                                 int failedWays) {
    if (!std::isfinite(glm::length(request.Goal))) return {};
    int start = FindNode(grid, nodes, request.Start, failedWays);
    int underGoal = GridDataUtils::GetNodeIndexFromWorldCoords(grid, request.Goal);
    if (std::max(start, underGoal) >= std::ssize(nodes)) {
        Log::Error("Node index is out of range. Buffer:{0}, start:{1}-{2}, goal:{3}-{4}", nodes.size(),
                   Text(request.Start), start, Text(request.Goal), underGoal);
        return {};
    }
    if (start == underGoal && request.GoalType == GoalType::MoveTowards) return Waypoints{request.Goal};

    const glm::vec3 goal = request.Goal - glm::vec3(0, HeroHeight, 0);
    Search search(modifiers, nodes, request, start, FindGoal(grid, nodes, goal), goal);
    return GetWaypoints(search.ConstructPath(search.Run()), request.MaxWaypointsCount);
}

} // namespace Quarvel::Gameplay::Core::Logic::Pathfinding
