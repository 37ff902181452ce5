/*
 * Moves each entity that has a speed and a direction by its share of the way for this step, in
 * world space and without normalising the direction, so that Side 1 and Forward 1 at speed 2 make
 * about 2.83 metres per second.
 */
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/physics/mover_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class MoveSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [mover, speed, direction] :
             Entities().Each<const SpeedData, const MoveData, With<LocalTransform, LocalToWorld>>()) {
            QuarTransformAspect transform(Entities(), mover);
            glm::vec3 way = glm::vec3(direction.Side, 0, direction.Forward) * speed.Speed * DeltaTime();
            transform.SetWorldPosition(transform.WorldPosition() + way);
        }
    }
};
REGISTER_SYSTEM(MoveSystem);

} // namespace Quarvel::Gameplay::Core::Logic
