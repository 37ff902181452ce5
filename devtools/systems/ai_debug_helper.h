// Where a developer who looks into the bots keeps what his systems share. There is one at most in a process,
// as there is one simulation.
#pragma once

#include <optional>

#include "engine/core/log.h"

namespace Quarvel::Development::Core::Logic::Systems {

class AIDebugHelper {
public:
    static void Create() { Slot().emplace(); }
    static void Destroy() { Slot().reset(); }
    static bool IsCreated() { return Slot().has_value(); }
    /// Null, and an error in the log, while there is none.
    static AIDebugHelper* Instance() {
        if (!IsCreated()) Engine::Log::Error("AI Debug Helper not created!");
        return IsCreated() ? &*Slot() : nullptr;
    }

private:
    static std::optional<AIDebugHelper>& Slot() {
        static std::optional<AIDebugHelper> instance;
        return instance;
    }
};

} // namespace Quarvel::Development::Core::Logic::Systems
