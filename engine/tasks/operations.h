// For a service whose operations go on whether or not the caller stays: it starts each in its own scope and
// hands out the signal of its end.
#pragma once

#include "engine/tasks/task.h"

namespace Engine {

namespace Detail {

template<class T>
Task<> Hold(Task<T> task) {
    co_await task;
}

} // namespace Detail

/// A failure is logged, and thrown to whoever waits.
template<class T>
Signal<T> StartIn(TaskScope& scope, Task<T> task) {
    Signal<T> end = task.Result();
    scope.Start(Detail::Hold(std::move(task)));
    return end;
}

} // namespace Engine
