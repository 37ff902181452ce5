// Perks change heroes and their abilities for a whole match: each effect changes one stat, before the first
// step. What it does to a component is registered in the .cpp that the component belongs to:
//
//     PERK_SCALES(BlinkDistance, BlinkAbilityImmutableData, BlinkDistance);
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

struct PerkEffect {
    PerkModifierType Type;
    void (*Apply)(const EntityManager& entities, Entity entity, float value);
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

bool AddEffect(const PerkEffect& effect);
/// Too many effects are refused as a whole.
void AddPerkInitData(CommandBuffer& commands, Entity entity, std::span<const StartPerkData> perks);
/// Effects on what the entity doesn't have mean nothing.
void ApplyPerksToEntity(const EntityManager& entities, Entity entity, std::span<const StartPerkData> perks);

} // namespace PerkUtils

/// An effect of the PerkModifierType of that name on a component: Change says what becomes of it, by the
/// value.
#define PERK_CHANGES(Type, Component, Change)                                                                \
    [[maybe_unused]] static const bool Component##Type##IsRegistered = PerkUtils::AddEffect(                 \
        {PerkModifierType::Type, [](const EntityManager& entities, Entity entity, float value) {             \
             if (auto* it = entities.Find<Component>(entity)) Change;                                        \
         }})
#define PERK_SCALES(Type, Component, Stat) PERK_CHANGES(Type, Component, it->Stat *= value)

} // namespace Quarvel::Gameplay::Core::Logic
