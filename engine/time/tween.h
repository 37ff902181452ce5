// Moves a number from one value to another over some time, a step each frame.
#pragma once

#include "engine/tasks/task.h"

namespace Engine {

/// Hands every value on its way to `apply`, and the last one at the end. It stops when the task is dropped.
Task<> Tween(float from, float to, double seconds, std::function<void(float)> apply);

} // namespace Engine
