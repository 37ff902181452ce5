// Abilities that reach out for other things show beams to them.
#pragma once

namespace Quarvel {

/// How fast beam and mark go from one target to the next, which may change with each step that a hero takes.
constexpr float AimGlides = 18;

/// The mark in the interface over what a hero would pull himself to.
class IAimMarker {
public:
    virtual ~IAimMarker() = default;
    /// 0 for nothing.
    virtual void SetTarget(int networkId) = 0;
};

} // namespace Quarvel
