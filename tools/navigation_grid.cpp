// Lays the navigation grid over a level and writes it into the template that the level has it from. Run it
// when bodies of the level have changed:
//
//     build/play/tools_navigation_grid Arena Levels/ToyBoxGrid
#include <filesystem>
#include <fstream>

#include "engine/json/json.h"
#include "engine/scenes/scene.h"
#include "engine/scenes/sub_scene.h"
#include "simulation/navigation/nav_grid_builder.h"
#include "simulation/setup/authoring/grid_authoring.h"

using namespace Engine;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

/// Two digits are enough, and keep the file short.
float Round(float value) {
    // 1.237 becomes 123.7, then 124, then 1.24.
    return std::round(value * 100) / 100;
}

// Keeps the order of the nodes, because edges name their target by its index in this list.
std::vector<Grid::Node> ToAuthored(const Buffer<Pathfinding::Node>& nodes) {
    std::vector<Grid::Node> authored(nodes.size());
    for (std::size_t i = 0; i < nodes.size(); i++) {
        const glm::vec3& position = nodes[i].Position;
        authored[i].position = {Round(position.x), Round(position.y), Round(position.z)};
        authored[i].NodeIndex = static_cast<int>(i);
        // A node without edges is kept and marked, since leaving it out would shift the indices of
        // those after it.
        authored[i].isIsolated = nodes[i].Edges.empty();
        for (const Pathfinding::Edge& edge : nodes[i].Edges)
            authored[i].edges.push_back({edge.Index, Round(edge.Weight)});
    }
    return authored;
}

} // namespace

int main(int count, char** words) {
    // Wrong usage returns 2, and a scene without a grid returns 1. Neither touches the template.
    if (count != 3) {
        fmt::print(stderr, "usage: {} SCENE TEMPLATE\n", words[0]);
        return 2;
    }
    Scene& scene = Scenes::Load(words[1]);
    auto* grid = scene.Top.FindInTree<GridAuthoring>();
    if (!grid) {
        fmt::print(stderr, "{} has no GridAuthoring\n", words[1]);
        return 1;
    }
    // All sub scenes go into one entity manager, so the builder sees the bodies of the whole level
    // at once. They must be loaded before the GridData singleton is asked for below.
    EntityManager level;
    for (SubScene* part : scene.Top.FindAllInTree<SubScene>())
        part->Load(level);
    // The size of the character comes from the scene's own grid component, so a change there takes
    // effect when the tool runs again.
    NavGridBuilder::Character character{grid->CharacterRadius, grid->CharacterHeight,
                                        grid->CharacterStepOffset};
    grid->Nodes = ToAuthored(NavGridBuilder::Build(level, level.GetSingleton<GridData>(), character));

    const ContentType& type = grid->TypeInfo();
    // The path is relative to the working directory: Levels/ToyBoxGrid becomes
    // content/Levels/ToyBoxGrid.json.
    std::filesystem::path file = std::filesystem::path("content") / (words[2] + std::string(".json"));
    // The file is replaced as a whole and holds the GridAuthoring component alone, so anything
    // else added to that template by hand is lost. Doubled braces are how fmt writes a single one.
    std::ofstream(file) << fmt::format(
        "{{\"Components\": {{\"GridAuthoring\": {}}}}}\n",
        Json::Write(*type.Fields, type.FieldsIn(*grid), Json::Defaults::LeaveOut));
    fmt::print("{}: {} nodes\n", file.string(), grid->Nodes.size());
}
