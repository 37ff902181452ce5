/*
 * Finds the character behind a body, and passes a character's state on to its ragdoll. Lookups go
 * from a part to its root and on to the root's master; state goes the other way, to each part in
 * the list.
 */
#include "simulation/combat/ragdoll_utils.h"

#include "simulation/basics/ownership.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

// Falls back to the body itself, so a character can be passed in as well as a part of its ragdoll.
Entity RagdollUtils::GetCharacter(const EntityManager& entities, Entity body) {
    auto* part = entities.Find<RagdollPartData>(body);
    auto* master = part ? entities.Find<MasterEntityData>(part->Root) : nullptr;
    return master ? master->Entity : body;
}

Entity RagdollUtils::GetPlayedCharacter(const EntityManager& entities, Entity body) {
    auto* owner = entities.Find<OwnerCharacterImmutableData>(body);
    // Something a hero controls is replaced by its owner first, and the owner is then resolved
    // like any other body.
    bool isActing = owner && entities.Has<HeroControllableEntityTag>(body);
    return GetCharacter(entities, isActing ? owner->Entity : body);
}

void RagdollUtils::SetIncapacitated(const EntityManager& entities, CommandBuffer& commands,
                                    const RagdollChildEntityData& parts, bool isIncapacitated) {
    for (const BodyPartData& part : parts) {
        if (isIncapacitated) {
            commands.Add<IncapacitatedTag>(part.Entity);
        } else if (entities.Has<IncapacitatedTag>(part.Entity)) {
            commands.Remove<IncapacitatedTag>(part.Entity);
        }
    }
}

void RagdollUtils::ActualizeHealth(EntityManager& entities, const RagdollChildEntityData& parts,
                                   bool actualizeActiveState) {
    for (const BodyPartData& part : parts) {
        auto& hp = entities.Get<HpData>(part.Entity);
        auto& master = entities.Get<MasterHpData>(part.Entity);
        // Copied whatever IsActive says. With actualizeActiveState the link then follows the new
        // health: 0 switches it off, more switches it on.
        HpDataUtils::CopyHealth(entities.Get<HpData>(master.MasterHpEntity), hp);
        if (actualizeActiveState) master.IsActive = HpDataUtils::IsAlive(hp);
    }
}

} // namespace Quarvel::Gameplay::Core::Logic
