#include "simulation/navigation/nav_grid_builder.h"

#include "engine/physics/physics_world.h"
#include "engine/scenes/baker.h"
#include "simulation/basics/collider_utils.h"
#include "simulation/navigation/grid_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace NavGridBuilder {

namespace {

constexpr float Top = 100; ///< above everything
constexpr int SubSteps = 5;
/// The steepest way up, as height by length.
constexpr float MaxSlope = 1;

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
        for (int i = 0; i < _grid.MaxIndex; i++)
            Connect(nodes, i);
        return nodes;
    }

private:
    /// The height of nodes that nobody enters. A hero whom one of them is nearest to begins his way at the
    /// nearest of its neighbours, so it leads to all of them.
    static constexpr float Closed = -1000;

    void Connect(Buffer<Pathfinding::Node>& nodes, int from) const {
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
                float length = glm::distance(glm::vec2(start.x, start.z), glm::vec2(end.x, end.z));
                nodes[from].Edges.Add({length * WeightAt(end), to});
            }
        }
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
        float length = glm::distance(glm::vec2(from.x, from.z), glm::vec2(to.x, to.z)) / SubSteps;
        float height = from.y;
        for (int i = 1; i <= SubSteps; i++) {
            glm::vec3 place = glm::mix(from, to, static_cast<float>(i) / SubSteps);
            std::optional<float> ground = FindGround({place.x, place.z});
            if (!ground || std::abs(*ground - height) > length * MaxSlope + _character.StepOffset)
                return false;
            height = *ground;
        }
        return true;
    }

    /// Neither the legs nor the head meet anything. The legs keep off the ground, which may be uneven.
    bool HasRoom(const glm::vec3& from, const glm::vec3& to) const {
        float radius = _character.Radius;
        for (float height : {2 * radius, _character.Height - radius}) {
            glm::vec3 up(0, height, 0);
            auto hits = _physics.CastAll(
                {.From = from + up, .To = to + up, .TriggerParts = Triggers::Ignored, .Radius = radius});
            if (std::any_of(hits.begin(), hits.end(),
                            [&](const CastHit& hit) { return IsLevel(hit.Entity); }))
                return false;
        }
        return true;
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
