/*
 * Keeps an object's tasks in a component that is added with the first routine and clears them when
 * it is disabled.
 */
#include "engine/scenes/routines.h"

namespace Engine {

namespace {

class Routines : public SceneComponent {
public:
    TaskScope Tasks;

private:
    void OnDisable() override { Tasks.Clear(); }
};

} // namespace

void StartRoutine(SceneObject& object, Task<> routine) {
    // Elsewhere the component wouldn't run, so no OnDisable would come to clear the task.
    if (!object.Scene() || !object.IsActive()) return;
    auto* routines = object.Find<Routines>();
    (routines ? *routines : object.Add<Routines>()).Tasks.Start(std::move(routine));
}

void StopRoutines(SceneObject& object) {
    if (auto* routines = object.Find<Routines>()) routines->Tasks.Clear();
}

} // namespace Engine
