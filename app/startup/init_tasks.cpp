/*
 * Runs a table of start-up tasks as coroutines, either by their dependencies or strictly in
 * sequence. In the graph each task gets a completion signal, looked up by its name; a wrapper
 * awaits the signals of its dependencies, runs the handler and then completes or fails its own
 * signal. A failure thus travels to the dependants as an exception, and the caller ends by waiting
 * for the tasks that aren't optional.
 */
#include "app/startup/init_tasks.h"

#include "engine/core/log.h"
#include "foundation/logging/module_logs.h"

namespace Quarvel {

using namespace Engine;

namespace {

Task<> RunTask(InitTask task, Startup& startup) {
    InitializeUtility::Trace(fmt::format("Start task id = {0}", task.Name));
    co_await task.Handle(startup);
    InitializeUtility::Trace(fmt::format("Finish task id = {0}", task.Name));
}

Task<> RunAfter(std::vector<AnySignal> dependencies, InitTask task, Startup& startup, Signal<> completion) {
    std::exception_ptr failure;
    try {
        co_await WhenAllOf(dependencies);
        co_await RunTask(task, startup);
    } catch (const std::exception& exception) {
        // A dependant whose dependency has failed arrives here too, without its handler having
        // run.
        ClientHandlerUtility::Error(exception);
        failure = std::current_exception();
    }
    if (!failure) co_return completion.Complete();
    completion.Fail(failure);
    try {
        completion.ThrowIfFailed(); // it has been reported, also where nobody waits for it
    } catch (const std::exception&) {
    }
}

} // namespace

Task<> RunGraph(std::vector<InitTask> tasks, Startup& startup, TaskScope& scope) {
    std::map<std::string_view, std::pair<const InitTask*, Signal<>>> completions;
    // Names are entered first, so a task may depend on one further down the table; an unknown name
    // makes at() throw.
    for (const InitTask& task : tasks)
        completions[task.Name].first = &task;

    std::vector<AnySignal> needed;
    for (const InitTask& task : tasks) {
        std::vector<AnySignal> dependencies;
        for (std::string_view name : task.DependsOn) {
            const auto& [dependency, completion] = completions.at(name);
            // An optional dependency isn't waited for, so a dependant may start before it has
            // finished.
            if (!dependency->Optional) dependencies.push_back(completion);
        }
        Signal<> completion = completions[task.Name].second;
        if (!task.Optional) needed.push_back(completion);
        scope.Start(RunAfter(dependencies, task, startup, completion));
    }
    co_await WhenAllOf(needed);
}

Task<> RunInOrder(std::vector<InitTask> tasks, Startup& startup) {
    for (const InitTask& task : tasks) {
        Log::Plain("Start task id = {0}", task.Name);
        try {
            co_await RunTask(task, startup);
        } catch (const std::exception& exception) {
            ClientHandlerUtility::Error(exception);
            throw;
        }
    }
}

} // namespace Quarvel
