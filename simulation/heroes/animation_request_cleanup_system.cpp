/*
 * Empties the animation request buffers of each character, so it has to run after the systems that
 * read them; otherwise their requests would be lost.
 */
#include "simulation/basics/animation_requests.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Requests live for one step.
class AnimationRequestCleanupSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        // A character is visited only if it has all four buffers; IncludeDisabled keeps requests
        // from piling up on disabled ones.
        for (auto [character, triggers, bools, ints, floats] :
             Entities()
                 .Each<Buffer<AnimationTriggerParameterChangeRequest>,
                       Buffer<AnimationBoolParameterChangeRequest>,
                       Buffer<AnimationIntParameterChangeRequest>,
                       Buffer<AnimationFloatParameterChangeRequest>, IncludeDisabled>()) {
            triggers.clear();
            bools.clear();
            ints.clear();
            floats.clear();
        }
    }
};
REGISTER_SYSTEM(AnimationRequestCleanupSystem);

} // namespace Quarvel::Gameplay::Core::Logic
