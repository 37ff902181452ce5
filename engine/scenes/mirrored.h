#pragma once

namespace Engine {

/// A component with a left and a right of its own, which change places in a mirrored template.
class IMirrored {
public:
    virtual void Mirror() = 0;

protected:
    ~IMirrored() = default;
};

} // namespace Engine
