#include "engine/physics/body.h"
#include "simulation/combat/body_state.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// While its ragdoll lies on the ground, the hero's own body waits where it is.
class KnockedCharacterSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [entity, state, velocity] : Entities().Each<const BodyStateData, PhysicsVelocity>()) {
            if (state.CurrentState == EBodyState::Ragdoll && state.TargetState == EBodyState::None)
                velocity = {};
        }
    }
};
REGISTER_SYSTEM(KnockedCharacterSystem);

} // namespace Quarvel::Gameplay::Core::Logic
