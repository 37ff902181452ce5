// The end of a request to use an ability.
#include "simulation/abilities/ability_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Heroes that have used an ability are marked for the next step.
class AbilityUsageCharacterMarkerSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [ability, request, owner, network] :
             Entities()
                 .Each<const AbilityUseRequest, const OwnerCharacterImmutableData, const NetworkData>()) {
            if (request.Phase == EAbilityUsagePhase::None) continue;
            CreateCommandBuffer().Add(owner.Entity,
                                      CharacterAbilityUsageMarker{network.Id, ability, request});
        }
    }
};
REGISTER_SYSTEM(AbilityUsageCharacterMarkerSystem);

class AbilityUsageCleanupSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        // Through a buffer: what was requested of them in this step is gone with it.
        CommandBuffer& commands = CreateCommandBuffer();
        for (auto [ability] : Entities().Each<With<AbilityUseRequest>, IncludeDisabled>())
            commands.Remove<AbilityUseRequest>(ability);
        for (auto [hero] : Entities().Each<With<CharacterAbilityUsageMarker>, IncludeDisabled>())
            commands.Remove<CharacterAbilityUsageMarker>(hero);
    }
};
REGISTER_SYSTEM(AbilityUsageCleanupSystem);

} // namespace Quarvel::Gameplay::Core::Logic
