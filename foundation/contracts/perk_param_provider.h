// Tells the lobby what a perk does at a level.
#pragma once

#include "engine/core/ordered_map.h"
#include "foundation/contracts/perk_modifier_type.h"

namespace Quarvel {

class IPerkParamProvider {
public:
    virtual ~IPerkParamProvider() = default;
    /// Factors by the stat that they change, in the order in which the perk lists them.
    virtual Engine::OrderedMap<PerkModifierType, float> GetModifiers(int perkId, int slotLevel) const = 0;
};

} // namespace Quarvel
