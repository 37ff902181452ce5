// The start-up is a table of tasks, each of which makes some services once those that it needs are there.
#pragma once

#include <functional>
#include <span>
#include <string_view>

#include "engine/tasks/task.h"

namespace Quarvel {

struct Startup;

struct InitTask {
    std::string_view Name;
    std::function<Engine::Task<>(Startup&)> Handle;
    std::vector<std::string_view> DependsOn;
    bool Optional = false; ///< nobody waits for it, and its failure stops nothing
};

/// Starts all at once, in their order; each waits for those that it depends on. One that fails is reported
/// and fails its dependants, while the others run to their end. Then the first failure is thrown.
Engine::Task<> RunGraph(std::vector<InitTask> tasks, Startup& startup, Engine::TaskScope& scope);
/// One after the other, as far as the first failure.
Engine::Task<> RunInOrder(std::vector<InitTask> tasks, Startup& startup);

} // namespace Quarvel
