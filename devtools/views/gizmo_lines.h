// Lines in the world that show what the simulation reckons with.
#pragma once

#include "devtools/views/cone_views.h"
#include "engine/rendering/renderer.h"
#include "simulation/setup/authoring/grid_authoring.h"

namespace Quarvel {

/// Any number of them in one drawing, equally thin at every distance.
class GizmoLines final : public Engine::Renderer {
public:
    struct Line {
        glm::vec3 From, To;
        Engine::Color Color;
    };
    std::vector<Line> Lines;

    void AddCone(const IEllipticConeDebugView& view);
    /// The ways between the nodes, and a mark on each node that has none.
    void AddGrid(std::span<const Gameplay::Core::Logic::Grid::Node> nodes);

    Engine::Bounds WorldBounds() const override;
    Engine::PlacedMesh Place(const Engine::View& view) override;

private:
    std::string_view UsualMaterial() const override { return "Debug/GizmoMaterial"; }

    std::unique_ptr<Engine::Mesh> _mesh;
};

/// The bots' grid of a level, to be drawn.
class GridPresentation final : public Engine::SceneComponent {
public:
    Engine::Ref<Gameplay::Core::Logic::GridAuthoring> Config;
    glm::vec3 TestPosition{0};
    FIELDS(GridPresentation, FIELD_AS(Config, "_config"), TestPosition);

    std::span<const Gameplay::Core::Logic::Grid::Node> Nodes() const;
};

} // namespace Quarvel
