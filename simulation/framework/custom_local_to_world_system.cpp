/*
 * Recomputes the world matrix of tagged entities from their transforms, in each update.
 */
#include "engine/ecs/transform.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

class CustomLocalToWorldSystem : public QuarvelSystemBase {
    // Without a tagged entity there is no update at all.
    void OnCreate() override { RequireForUpdate<With<CustomLocalToWorldComputationTag>>(); }

    void OnUpdate() override {
        // Tagged entities without a LocalTransform are passed over.
        for (auto [entity, matrix] :
             Entities().Each<LocalToWorld, With<LocalTransform, CustomLocalToWorldComputationTag>>())
            matrix.Value = Transforms::ComputeWorldMatrix(Entities(), entity);
    }
};
REGISTER_SYSTEM(CustomLocalToWorldSystem);

} // namespace Quarvel::Gameplay::Core::Logic
