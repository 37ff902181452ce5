// What all parts of one copy of the meta logic know about the side they run on, and about the time.
#pragma once

#include <cstdint>

namespace Quarvel::Meta {

struct LogicData {
    bool IsServer = false;
    bool IsEmulate = false;       // a scratch copy: its changes can be taken back, and are not journalled
    bool IsProgress = false;      // a command is running
    std::int64_t CurrentTime = 0; // Unix seconds: when the running command or query began
};

class ITimeProvider {
public:
    virtual ~ITimeProvider() = default;
    /// In Unix seconds.
    virtual std::int64_t TimeNow() const = 0;
};

} // namespace Quarvel::Meta
