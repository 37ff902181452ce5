/*
 * Puts followers where their targets are, by copying world position and rotation; scale is left
 * alone. Each pair is handled on its own through Follow.
 */
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

class PairedTransformSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [entity, pairing] : Entities().Each<const TransformPairingData>())
            Follow(entity, pairing.TargetToFollow);
        // These followers are moved even while disabled, so they are already in place when they
        // are enabled again.
        for (auto [entity, pairing] : Entities().Each<const TransformAlwaysPairingData, IncludeDisabled>())
            Follow(entity, pairing.TargetToFollow);
    }

    void Follow(Entity entity, Entity target) {
        auto from = QuarTransformAspect::Find(Entities(), target);
        auto to = QuarTransformAspect::Find(Entities(), entity);
        // The follower then keeps its last place.
        if (!from || !to) return; // the target may be gone by now
        to->SetWorldPosition(from->WorldPosition());
        to->SetWorldRotation(from->WorldRotation());
    }
};
REGISTER_SYSTEM(PairedTransformSystem);

} // namespace Quarvel::Gameplay::Core::Logic
