// Perks change heroes and their abilities for a whole match: each effect multiplies one stat, before the
// first step.
#pragma once

#include <span>

#include "engine/ecs/command_buffer.h"
#include "foundation/contracts/start_data.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On a hero or an ability until the first step.
struct PerkInitData {
    FixedList<StartPerkData, 63> Perks;
};

namespace PerkUtils {

inline bool IsValid(PerkModifierType type) {
    return type != PerkModifierType::None;
}
inline bool IsHeroModifier(PerkModifierType type) {
    return type >= PerkModifierType::HeroHp && type <= PerkModifierType::HeroAirMovement;
}
inline bool IsAbilityModifier(PerkModifierType type) {
    return IsValid(type) && !IsHeroModifier(type);
}

/// Too many effects are refused as a whole.
void AddPerkInitData(CommandBuffer& commands, Entity entity, std::span<const StartPerkData> perks);
/// Effects on what the entity doesn't have mean nothing.
void ApplyPerksToEntity(EntityManager& entities, Entity entity, std::span<const StartPerkData> perks);

} // namespace PerkUtils

} // namespace Quarvel::Gameplay::Core::Logic
