/*
 * Builds on End(), which waits without observing a failure, to watch, race and join tasks.
 */
#include "engine/tasks/task.h"

namespace Engine {

namespace {

/// Forgets the task, and with it an unobserved failure, as soon as it has ended.
Task<> Watch(Task<> task) {
    // A parameter would live as long as the frame; a local dies when the body ends.
    Task<> watched = std::move(task);
    co_await watched.Result().End();
}

Task<> Relay(AnySignal source, Signal<size_t> first, size_t index) {
    co_await source.End();
    first.Complete(index);
}

} // namespace

void TaskScope::Start(Task<> task) {
    std::erase_if(_tasks, [](const Task<>& other) { return other.Done(); });
    _tasks.push_back(Watch(std::move(task)));
}

Task<> WhenAllOf(std::vector<AnySignal> signals) {
    for (const AnySignal& signal : signals)
        co_await signal.End();
    for (const AnySignal& signal : signals)
        signal.ThrowIfFailed();
}

Task<size_t> WhenAnyOf(std::vector<AnySignal> signals) {
    Signal<size_t> first;
    // Locals of this coroutine: relays still waiting are dropped with it, while their signals go
    // on. An empty list never completes.
    std::vector<Task<>> relays;
    for (size_t i = 0; i < signals.size(); i++)
        relays.push_back(Relay(signals[i], first, i));
    co_return co_await first;
}

} // namespace Engine
