// Which bodies and queries may meet: 32 layers to belong to, 32 to collide with, and a group that overrides
// them.
#pragma once

#include <cstdint>

namespace Engine {

struct CollisionFilter {
    std::uint32_t BelongsTo = 0xFFFFFFFF;
    std::uint32_t CollidesWith = 0xFFFFFFFF;
    std::int32_t GroupIndex = 0; ///< two equal ones decide alone: positive accepts, negative refuses

    bool operator==(const CollisionFilter&) const = default;

    /// Belongs to nothing and collides with nothing.
    static constexpr CollisionFilter Zero() { return {0, 0, 0}; }

    constexpr bool Accepts(const CollisionFilter& other) const {
        if (GroupIndex != 0 && GroupIndex == other.GroupIndex) return GroupIndex > 0;
        return (BelongsTo & other.CollidesWith) != 0 && (other.BelongsTo & CollidesWith) != 0;
    }
};

} // namespace Engine
