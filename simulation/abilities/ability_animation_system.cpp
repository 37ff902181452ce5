/*
 * Turns the use requests of abilities into animations of the heroes that own them. The data lies
 * on the ability, but it is applied to the owner. A request in a phase other than Start or End
 * changes nothing.
 */
#include "simulation/abilities/ability_animation.h"
#include "simulation/basics/ownership.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/ability_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Heroes show that they use an ability.
class AbilityAnimationSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        // All three components are needed, so an ability without animation data is passed over.
        for (auto [ability, request, animation, owner] :
             Entities()
                 .Each<const AbilityUseRequest, const AbilityOwnerAnimationData,
                       const OwnerCharacterImmutableData>()) {
            if (request.Phase == EAbilityUsagePhase::Start)
                AnimationDataUtils::Apply(Entities(), animation.UsageStartAnimationData, owner.Entity);
            if (request.Phase == EAbilityUsagePhase::End)
                AnimationDataUtils::Apply(Entities(), animation.UsageEndAnimationData, owner.Entity);
        }
    }
};
REGISTER_SYSTEM(AbilityAnimationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
