// Whatever the game's design data knows under a number: a hero, a perk, a quest.
#pragma once

#include "foundation/contracts/entity_type.h"

namespace Quarvel {

/// The fresh value is no entity.
struct IndexEntity {
    EntityType Kind = EntityType::None;
    int Id = 0;

    explicit operator bool() const { return Kind != EntityType::None; }
    bool operator==(const IndexEntity&) const = default;
};

} // namespace Quarvel
