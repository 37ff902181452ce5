/*
 * Answers a request on a hero with a fresh list of the network ids of its active abilities. The
 * request is taken off and the result added through a command buffer, so neither changes the
 * heroes while the loop goes over them.
 */
#include "simulation/basics/ownership.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/hero_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Sums up for the players which abilities of a hero are in play, when that has changed.
class ActualizeCharacterAbilitiesSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [hero] :
             Entities()
                 .Each<With<HeroImmutableData, ActualizeCharacterAbilitiesRequest>, IncludeDisabled>()) {
            CommandBuffer& commands = CreateCommandBuffer();
            commands.Remove<ActualizeCharacterAbilitiesRequest>(hero);
            commands.Add(hero, CollectAbilities(hero));
        }
    }

    // Goes over the abilities of all heroes and keeps those of this one. Disabled abilities are
    // left out, though a disabled hero is still served.
    ActualizeCharacterAbilitiesOutputData CollectAbilities(Entity hero) {
        ActualizeCharacterAbilitiesOutputData result;
        for (auto [ability, data, network, owner] :
             Entities()
                 .Each<const AbilityImmutableData, const NetworkData, const OwnerCharacterImmutableData,
                       With<ActiveAbilityData>>()) {
            if (owner.Entity != hero) continue;
            // There is room for one weapon: of several, the last one met stays.
            if (data.IsWeapon)
                result.WeaponAbilityNetworkId = network.Id;
            else
                result.ActiveAbilityNetworkIds.Add(network.Id);
        }
        return result;
    }
};
REGISTER_SYSTEM(ActualizeCharacterAbilitiesSystem);

} // namespace Quarvel::Gameplay::Core::Logic
