#include "simulation/framework/quarvel_system_base.h"
#include "simulation/navigation/path_search.h"

namespace Quarvel::Gameplay::Core::Logic {

class PathfindingSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        auto* grid = Entities().FindSingleton<GridData>();
        if (!grid) return GiveUp("GridData not found. Disable PathfindingSystem");
        auto* nodes = Entities().FindSingleton<Buffer<Pathfinding::Node>>();
        if (!nodes) return GiveUp("Node DynamicBuffer is not found. Disable PathfindingSystem");
        auto& modifiers = Entities().GetSingleton<GridModifiersData>();

        for (auto [agent, request] : Entities().Each<PathfindingRequest>()) {
            if (request.Status != PathfindingRequestStatus::Pending) continue;
            auto path = Pathfinding::GetPath(*grid, modifiers, *nodes, request);
            request.Status = path ? PathfindingRequestStatus::Processed : PathfindingRequestStatus::Failed;
            PathFollowData result{.Target = request.Entity};
            if (path) {
                result.Start = request.Start;
                result.Goal = request.Goal;
                result.Path = *path;
                result.PathIsValid = true;
            }
            Entities().Add(agent, result);
        }
    }

    void GiveUp(const char* reason) {
        Log::Error("{0}", reason);
        Enabled = false;
    }
};
REGISTER_SYSTEM(PathfindingSystem);

} // namespace Quarvel::Gameplay::Core::Logic
