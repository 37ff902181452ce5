// What the views of a match need to know of an object that can be broken.
#pragma once

namespace Quarvel {

class IBreakableComponent {
public:
    virtual ~IBreakableComponent() = default;
    /// The players see no health of it.
    virtual bool HideBar() const = 0;
};

} // namespace Quarvel
