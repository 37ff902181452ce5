// Tells the lobby what a perk does at a level.
#pragma once

#include <map>

#include "foundation/contracts/perk_modifier_type.h"

namespace Quarvel {

class IPerkParamProvider {
public:
    virtual ~IPerkParamProvider() = default;
    /// Factors by the stat that they change.
    virtual std::map<PerkModifierType, float> GetModifiers(int perkId, int slotLevel) const = 0;
};

} // namespace Quarvel
