// Abilities that reach out for other things show beams to them.
#pragma once

namespace Quarvel {

/// The mark in the interface over what a hero would pull himself to.
class IAimMarker {
public:
    virtual ~IAimMarker() = default;
    /// 0 for nothing.
    virtual void SetTarget(int networkId) = 0;
};

} // namespace Quarvel
