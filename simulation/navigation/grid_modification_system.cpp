/*
 * Finds which grid nodes lie under bodies that change their cost. The result is a map from node
 * index to modifier, held by a GridModifiersData on the same entity as GridData: it is added at
 * initialization, emptied and refilled in each update, and removed at cleanup. Without a grid the
 * system logs an error and switches itself off.
 */
#include "simulation/basics/math_utils.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/navigation/grid_utils.h"
#include "simulation/navigation/path_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Bodies that change the grid may move, so what they change is found anew in each step.
class GridModificationSystem : public QuarvelSystemBase {
    void InitializeInternal() override {
        if (Entity grid = Entities().SingletonEntity<GridData>()) {
            Entities().Add<GridModifiersData>(grid);
        } else {
            GiveUp();
        }
    }
    void CleanupInternal() override {
        Entities().Remove<GridModifiersData>(Entities().SingletonEntity<GridData>());
    }

    void OnUpdate() override {
        Entity entity = Entities().SingletonEntity<GridData>();
        if (!entity) return GiveUp();
        const auto& grid = Entities().Get<GridData>(entity);
        auto& modifiers = Entities().Get<GridModifiersData>(entity).Modifiers;
        // Emptied before the bodies are gone through, so a node that a body has left loses its
        // modifier.
        modifiers.clear();
        for (auto [body, collider, transform, modifier] :
             Entities().Each<const PhysicsCollider, const LocalTransform, const GridCostModifierData>()) {
            BoundingBox box =
                MathUtils::TransformAabb(collider.Bounds(), transform.Position, transform.Rotation);
            for (int node :
                 GridDataUtils::GetIndicesInRectangle(grid, GridDataUtils::GetGridXYPos(grid, box.Min),
                                                      GridDataUtils::GetGridXYPos(grid, box.Max))) {
                // try_emplace leaves an existing entry as it is, so the first body on a node sets
                // the modifier and later ones are merged into it: costs of 2 and 3 give 6.
                auto [place, isNew] = modifiers.try_emplace(node, modifier.Modifier);
                if (!isNew) place->second = GridDataUtils::Combine(place->second, modifier.Modifier);
            }
        }
    }

    void GiveUp() {
        Log::Error("No GridData found. Disabling GridModificationSystem");
        Enabled = false;
    }
};
REGISTER_SYSTEM(GridModificationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
