/*
 * Resolves the ability ids of a switch ability into entities, so that later code needn't search
 * for them. For each pair of ids it looks through the abilities of the same hero, keeps the pairs
 * it could complete, and then swaps the initialization data for the immutable and dynamic data.
 * Abilities must have their owners by then, since both the outer query and the search depend on
 * OwnerCharacterImmutableData.
 */
#include "simulation/abilities/switch_ability_data.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/ownership.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/ability_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Finds the abilities that an ability exchanges among those of the same hero.
class SwitchAbilityInitializationSystem : public QuarvelInitializationSystemBase {
    using Pair = SwitchAbilityImmutableData::AbilityEntityPair;

    void Initialize() override {
        for (auto [ability, data, owner] :
             Entities().Each<const SwitchAbilityInitializationData, const OwnerCharacterImmutableData>()) {
            SwitchAbilityImmutableData immutable{.SwitchDuration = data.SwitchDuration,
                                                 .AnimationData = data.AnimationData};
            for (const auto& ids : data.AbilityIds) {
                Pair pair = FindAbilities(owner.Entity, ids.FirstAbilityId, ids.SecondAbilityId);
                // The second place is filled only after the first, so this one check proves the
                // pair complete. An incomplete pair is logged and left out, while the others are
                // still taken.
                if (pair.SecondAbility) {
                    immutable.AbilityEntities.Add(pair);
                    continue;
                }
                Log::Error("Switch abilities initialization error: wrong ability entities retrieved\n first: "
                           "{0}\n second: {1}",
                           EntityUtils::GetDebugName(Entities(), pair.FirstAbility),
                           EntityUtils::GetDebugName(Entities(), pair.SecondAbility));
            }
            Entities().Add(ability, immutable);
            Entities().Add<SwitchAbilityDynamicData>(ability);
            Entities().Remove<SwitchAbilityInitializationData>(ability);
        }
    }

    /// In the order of their creation, whichever id each has.
    Pair FindAbilities(Entity owner, int firstId, int secondId) {
        Pair pair;
        for (auto [ability, data, abilityOwner] :
             Entities()
                 .Each<const AbilityImmutableData, const OwnerCharacterImmutableData, IncludeDisabled>()) {
            // Either id fits either place. For ids 5 and 9, if the ability with 9 comes first in
            // the query, it becomes FirstAbility and the one with 5 SecondAbility.
            if (abilityOwner.Entity != owner || (data.AbilityId != firstId && data.AbilityId != secondId))
                continue;
            if (pair.FirstAbility) {
                pair.SecondAbility = ability;
                break;
            }
            pair.FirstAbility = ability;
        }
        return pair;
    }
};
REGISTER_SYSTEM(SwitchAbilityInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
