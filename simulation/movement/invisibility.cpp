/*
 * Takes InvisibleTag off a hero once none of his other abilities still hides him.
 */
#include "simulation/movement/invisibility.h"

#include "simulation/movement/blink.h"
#include "simulation/movement/invisible_ability.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

void InvisibilityUtils::Reveal(const EntityManager& entities, CommandBuffer& commands, Entity hero,
                               Entity ability) {
    auto hides = [&](Entity other) {
        // A blink is judged by its IsActive alone, other abilities by their tags.
        if (auto* blink = entities.Find<BlinkAbilityDynamicData>(other)) return blink->IsActive;
        return entities.Has<InvisibleAbilityDynamicData>(other) && entities.Has<AbilityActivatedTag>(other);
    };
    if (auto* all = entities.Find<CharacterAbilitiesCollectionData>(hero)) {
        for (Entity other : all->Abilities) {
            // The caller is skipped because its own AbilityActivatedTag may still be on:
            // Deactivate removes that only after this call.
            if (other != ability && hides(other)) return;
        }
    }
    commands.Remove<InvisibleTag>(hero);
}

} // namespace Quarvel::Gameplay::Core::Logic
