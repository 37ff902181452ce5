// The inside of a frame: which components are called, and what is destroyed at its end.
#pragma once

#include "engine/core/event.h"
#include "engine/scenes/scene.h"

namespace Engine {

class SceneLoop {
public:
    static SceneLoop& Get();

    void Enter(SceneComponent& component);
    void DestroyAtEndOfFrame(Referable& target) { _doomed.push_back(&target); }

    std::vector<std::unique_ptr<Scene>> Scenes;
    Ref<Scene> Active;
    Scene Kept{"Kept"}; ///< for the objects that outlive the scenes

private:
    SceneLoop();
    void Start();
    /// Components that start running during the call join in the next one.
    void Call(void (SceneComponent::*callback)());
    void EndFrame();
    void Remove(Referable& target);

    std::vector<Subscription> _phases;
    std::vector<Ref<SceneComponent>> _running;
    std::vector<Ref<SceneComponent>> _starting;
    std::vector<Ref<Referable>> _doomed;
};

} // namespace Engine
