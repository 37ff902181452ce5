#include "simulation/navigation/nav_grid_builder.h"

#include "engine/physics/physics_world.h"
#include "engine/scenes/baker.h"
#include "simulation/basics/collider_utils.h"
#include "simulation/basics/math_utils.h"
#include "simulation/navigation/grid_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace NavGridBuilder {

namespace {

constexpr float Top = 100; ///< above everything
constexpr int SubSteps = 5;
/// The steepest way up, as height by length.
constexpr float MaxSlope = 1;
/// By how much heroes on their way steer past the next node.
constexpr float LookAhead = 1;

class Builder {
public:
    Builder(EntityManager& level, const GridData& grid, const Character& character)
        : _level(level), _grid(grid), _character(character) {
        _physics.Build(level);
    }

    Buffer<Pathfinding::Node> Build() {
        Buffer<Pathfinding::Node> nodes(static_cast<std::size_t>(_grid.MaxIndex));
        for (int i = 0; i < _grid.MaxIndex; i++) {
            glm::ivec2 place = GridDataUtils::IndexToGridPosition(i, _grid.GridSize.y);
            glm::vec2 onGround = _grid.WorldBoundsStartXZ + glm::vec2(place) * _grid.NodeDistance;
            std::optional<float> height = FindGround(onGround);
            nodes[i].Position = {onGround.x, height.value_or(Closed), onGround.y};
            if (height && (IsOnLedge(nodes[i].Position) || IsCarved(nodes[i].Position)))
                nodes[i].Position.y = Closed;
        }
        ConnectAll(nodes);
        CloseTops(nodes);
        ConnectAll(nodes);
        for (int i = 0; i < _grid.MaxIndex; i++)
            RemoveTraps(nodes, i);
        return nodes;
    }

private:
    /// The height of nodes that nobody enters. A hero whom one of them is nearest to begins his way at the
    /// nearest of its neighbours, so it leads to all of them.
    static constexpr float Closed = -1000;

    void ConnectAll(Buffer<Pathfinding::Node>& nodes) const {
        for (int i = 0; i < _grid.MaxIndex; i++)
            Connect(nodes, i);
    }

    /// No way leads from the top of a small thing, and yet heroes land there: they have to step down.
    void CloseTops(Buffer<Pathfinding::Node>& nodes) const {
        constexpr std::size_t LargestTop = 3; // nodes; also one that is only too close to a wall
        for (int i = 0; i < _grid.MaxIndex; i++) {
            std::vector<int> area{i};
            for (std::size_t next = 0; next < area.size() && area.size() <= LargestTop; next++) {
                for (const Pathfinding::Edge& edge : nodes[area[next]].Edges)
                    if (std::ranges::find(area, edge.Index) == area.end()) area.push_back(edge.Index);
            }
            if (area.size() <= LargestTop) nodes[i].Position.y = Closed;
        }
    }

    void Connect(Buffer<Pathfinding::Node>& nodes, int from) const {
        nodes[from].Edges.clear();
        glm::ivec2 place = GridDataUtils::IndexToGridPosition(from, _grid.GridSize.y);
        for (int x = -1; x <= 1; x++) {
            for (int y = -1; y <= 1; y++) {
                glm::ivec2 next = place + glm::ivec2(x, y);
                if (next == place || next != glm::clamp(next, glm::ivec2(0), _grid.GridSize - 1)) continue;
                int to = GridDataUtils::GridPositionToIndex(_grid, next);
                const glm::vec3& start = nodes[from].Position;
                const glm::vec3& end = nodes[to].Position;
                if (end.y == Closed) continue;
                if (start.y != Closed && !(HasGround(start, end) && HasRoom(start, end))) continue;
                float length = glm::distance(MathUtils::OnGround(start), MathUtils::OnGround(end));
                nodes[from].Edges.Add({length * WeightAt(end), to});
            }
        }
    }

    /// A way begins at the node that is nearest to the hero. He himself may stand beside it, where a wall
    /// lies square to his first step: there he would stay, whatever new way he is given.
    void RemoveTraps(Buffer<Pathfinding::Node>& nodes, int from) const {
        if (nodes[from].Position.y == Closed) return;
        std::vector<glm::vec3> places = PlacesAround(nodes[from].Position);
        auto edges = nodes[from].Edges; // while they are judged, the node keeps them all
        edges.RemoveIf([&](const Pathfinding::Edge& edge) {
            return std::any_of(places.begin(), places.end(), [&](const glm::vec3& place) {
                return IsStoppedOnWay(nodes, place, from, edge.Index);
            });
        });
        if (!edges.empty()) nodes[from].Edges = edges; // any way out is better than none
    }

    /// Where heroes may stand for whom it is the nearest node.
    std::vector<glm::vec3> PlacesAround(const glm::vec3& node) const {
        std::vector<glm::vec3> places;
        constexpr int Steps = 2; // to each side
        float length = _grid.NodeDistance * 0.49f / Steps;
        for (int x = -Steps; x <= Steps; x++) {
            for (int z = -Steps; z <= Steps; z++) {
                glm::vec3 place = node + length * glm::vec3(x, 0, z);
                std::optional<float> ground = FindGround(MathUtils::OnGround(place));
                if (!ground) continue;
                place.y = *ground;
                if (place == node || (HasGround(node, place) && HasRoom(node, place)))
                    places.push_back(place);
            }
        }
        return places;
    }

    /// Wherever the way goes on from the next node: he looks ahead along it from where it is nearest to him.
    bool IsStoppedOnWay(const Buffer<Pathfinding::Node>& nodes, const glm::vec3& place, int from,
                        int next) const {
        const glm::vec3& corner = nodes[next].Position;
        if (IsStopped(place, corner)) return true;
        const auto& direct = nodes[from].Edges;
        const auto& onward = nodes[next].Edges;
        return std::any_of(onward.begin(), onward.end(), [&](const Pathfinding::Edge& edge) {
            auto isSame = [&](const Pathfinding::Edge& other) { return other.Index == edge.Index; };
            bool isDetour = edge.Index == from || std::any_of(direct.begin(), direct.end(), isSame);
            glm::vec3 way = nodes[edge.Index].Position - corner;
            float length = glm::length(way);
            float nearest = std::max(glm::dot(place - corner, way) / length, 0.0f);
            return !isDetour &&
                   IsStopped(place, corner + way * std::min((nearest + LookAhead) / length, 1.0f));
        });
    }

    /// Whether a hero who walks straight at the goal, and slides along what he meets, comes to a stand.
    bool IsStopped(glm::vec3 place, const glm::vec3& goal) const {
        constexpr float Step = 0.1f;
        for (float walked = 0; walked < 2 * _grid.NodeDistance; walked += Step) {
            std::optional<CastHit> wall = FindWall(place, goal);
            if (!wall || wall->Normal.y > 0.7f) return false; // nothing, or a slope
            glm::vec3 way = goal - place;
            place += way * wall->Fraction;
            glm::vec3 normal = glm::normalize(MathUtils::Flat(wall->Normal));
            way = glm::normalize(way);
            glm::vec3 along = way - normal * glm::dot(way, normal);
            if (glm::length(along) < Step) return true;
            place += normal * 0.05f; // or he would meet it again at once
            glm::vec3 next = place + glm::normalize(along) * Step;
            if (FindWall(place, next)) return true; // a corner
            place = next;
        }
        return true;
    }

    /// Heroes for whom this is the nearest node may stand below it, and can't step up.
    bool IsOnLedge(const glm::vec3& place) const {
        float distance = _grid.NodeDistance * 0.49f; // not on edges that lie halfway
        for (float x : {-distance, 0.0f, distance}) {
            for (float z : {-distance, 0.0f, distance}) {
                glm::vec3 beside = place + glm::vec3(x, 0, z);
                std::optional<float> ground = FindGround({beside.x, beside.z});
                if (ground && *ground < place.y && !HasGround(place, beside)) return true;
            }
        }
        return false;
    }

    bool IsLevel(Entity body) const {
        return !_level.Has<PhysicsVelocity>(body) && !_level.Has<GridBuildIgnoreTag>(body);
    }

    /// What lies under a roof isn't found.
    std::optional<float> FindGround(glm::vec2 place) const {
        auto hits = _physics.CastAll({.From = {place.x, Top, place.y},
                                      .To = {place.x, -Top, place.y},
                                      .TriggerParts = Triggers::Ignored});
        for (const CastHit& hit : hits) {
            if (IsLevel(hit.Entity)) return hit.Position.y;
        }
        return {};
    }

    /// No step between the two is too high.
    bool HasGround(const glm::vec3& from, const glm::vec3& to) const {
        float length = glm::distance(MathUtils::OnGround(from), MathUtils::OnGround(to)) / SubSteps;
        float height = from.y;
        for (int i = 1; i <= SubSteps; i++) {
            glm::vec3 place = glm::mix(from, to, static_cast<float>(i) / SubSteps);
            std::optional<float> ground = FindGround(MathUtils::OnGround(place));
            if (!ground || std::abs(*ground - height) > length * MaxSlope + _character.StepOffset)
                return false;
            height = *ground;
        }
        return true;
    }

    bool HasRoom(const glm::vec3& from, const glm::vec3& to) const { return !FindWall(from, to); }

    /// What the legs or the head meet first. The legs keep off the ground, which may be uneven.
    std::optional<CastHit> FindWall(const glm::vec3& from, const glm::vec3& to) const {
        float radius = _character.Radius;
        std::optional<CastHit> first;
        for (float height : {2 * radius, _character.Height - radius}) {
            glm::vec3 up(0, height, 0);
            auto hits = _physics.CastAll(
                {.From = from + up, .To = to + up, .TriggerParts = Triggers::Ignored, .Radius = radius});
            auto wall = std::find_if(hits.begin(), hits.end(),
                                     [&](const CastHit& hit) { return IsLevel(hit.Entity); });
            if (wall != hits.end() && (!first || wall->Fraction < first->Fraction)) first = *wall;
        }
        return first;
    }

    bool IsIn(Entity body, const glm::vec3& place) const {
        glm::vec3 nearest = ColliderUtils::GetClosestPointOnColliderAABB(_level, body, place);
        return glm::distance(nearest, place) < 0.01f;
    }
    bool IsCarved(const glm::vec3& place) const {
        for (Entity body : _level.Each<With<GridCarveTag, PhysicsCollider>>().ToList()) {
            if (IsIn(body, place)) return true;
        }
        return false;
    }
    float WeightAt(const glm::vec3& place) const {
        float factor = 1;
        for (auto [body, area] : _level.Each<const GridEdgeWeightMul, With<PhysicsCollider>>()) {
            if (IsIn(body, place)) factor *= area.Factor;
        }
        return factor;
    }

    EntityManager& _level;
    const GridData& _grid;
    const Character& _character;
    PhysicsWorld _physics;
};

} // namespace

Buffer<Pathfinding::Node> Build(EntityManager& level, const GridData& grid, const Character& character) {
    return Builder(level, grid, character).Build();
}

} // namespace NavGridBuilder

/// Bots don't go into these bodies. A trigger will do.
class Carve : public SceneComponent {
    bool _children = true; ///< those below the object too

    void Bake(Baker& baker) override {
        if (!_children) return baker.Add<GridCarveTag>();
        for (const SceneObject* object : Object().Tree(Inactive::Skip))
            baker.Entities.Add<GridCarveTag>(baker.GetEntity(object));
    }

    FIELDS(Carve, _children);
};
REGISTER_CONTENT(Carve);

class EdgeWeightMulArea : public SceneComponent {
    float weightMul = 1;

    void Bake(Baker& baker) override { baker.Add(GridEdgeWeightMul{weightMul}); }

    FIELDS(EdgeWeightMulArea, weightMul);
};
REGISTER_CONTENT(EdgeWeightMulArea);

class AIGridBuildIgnore : public SceneComponent {
    void Bake(Baker& baker) override { baker.Add<GridBuildIgnoreTag>(); }
};
REGISTER_CONTENT(AIGridBuildIgnore);

} // namespace Quarvel::Gameplay::Core::Logic
