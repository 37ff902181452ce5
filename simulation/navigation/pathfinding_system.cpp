/*
 * Answers pending path requests: each is searched over the level's grid and nodes, and the outcome
 * goes onto the same agent as a fresh PathFollowData. That result also serves the next request,
 * since its start and its failure count decide at which node the new search begins. Without grid
 * or nodes, requests stay pending and the system turns itself off.
 */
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
            // Has to precede the Add below, as it reads the agent's previous result.
            int failedWays = CountFailedWays(agent, request);
            auto path = Pathfinding::GetPath(*grid, modifiers, *nodes, request, failedWays);
            request.Status = path ? PathfindingRequestStatus::Processed : PathfindingRequestStatus::Failed;
            PathFollowData result{.Target = request.Entity, .FailedWays = failedWays};
            if (path) {
                result.Start = request.Start;
                result.Goal = request.Goal;
                result.Path = *path;
                result.PathIsValid = true;
            }
            Entities().Add(agent, result);
        }
    }

    /// From where he is: he may hang between things where the grid sees a way.
    int CountFailedWays(Entity agent, const PathfindingRequest& request) const {
        constexpr float SamePlace = 0.5f; // metres
        auto* last = Entities().Find<PathFollowData>(agent);
        if (!last || last->Target != request.Entity || glm::distance(last->Start, request.Start) > SamePlace)
            return 0;
        // Once one has failed, others that end where they begin are no better.
        bool hasFailed = last->FailedWays > 0 || !last->PathIsValid;
        // A valid last path keeps 0 at 0. An invalid one gives 1, then each further request from
        // there adds one: 2, 3. FindNode wraps the count, so with 5 candidates 6 picks the second
        // nearest.
        return last->FailedWays + hasFailed;
    }

    void GiveUp(const char* reason) {
        Log::Error("{0}", reason);
        Enabled = false;
    }
};
REGISTER_SYSTEM(PathfindingSystem);

} // namespace Quarvel::Gameplay::Core::Logic
