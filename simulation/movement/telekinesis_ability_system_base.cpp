/*
 * Finds the point by which telekinesis holds an object, and ends a use by releasing the object,
 * starting the cooldown and marking the use request as ended.
 */
#include "simulation/movement/telekinesis_ability_system_base.h"

#include "simulation/basics/quar_transform_aspect.h"

namespace Quarvel::Gameplay::Core::Logic {

glm::vec3 TelekinesisAbilitySystemBase::GetGrabCenter(Entity object) const {
    // CenterOfMass is given in the object's own axes, so it is turned before it is added to the
    // position.
    QuarTransformAspect place(Entities(), object);
    return place.WorldPosition() + place.WorldRotation() * Entities().Get<PhysicsMass>(object).CenterOfMass;
}

void TelekinesisAbilitySystemBase::StopAbilityUsage(Entity ability, TelekinesisDynamicData& state,
                                                    AbilityCooldownData& cooldown, float cooldownTime) {
    CommandBuffer& commands = CreateCommandBuffer();
    // The exchange empties the state at once and hands the old object to the command.
    commands.Remove<ControlledByTelekinesisTag>(std::exchange(state.TargetEntity, {}));
    StartCooldown(cooldown, cooldownTime);
    commands.Remove<AbilityActivatedTag>(ability);
    // A request that is already there only changes its phase, so its other fields are kept.
    if (auto* request = Entities().Find<AbilityUseRequest>(ability))
        request->Phase = EAbilityUsagePhase::End;
    else
        commands.Add(ability, AbilityUseRequest{true, EAbilityUsagePhase::End});
}

} // namespace Quarvel::Gameplay::Core::Logic
