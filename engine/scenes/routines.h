// Tasks that belong to a scene object: they end where they stand when it is deactivated or destroyed.
#pragma once

#include "engine/scenes/scene_object.h"
#include "engine/tasks/task.h"

namespace Engine {

/// On an object that isn't active in a scene, the task gets no further than its first wait.
void StartRoutine(SceneObject& object, Task<> routine);
void StopRoutines(SceneObject& object);

} // namespace Engine
