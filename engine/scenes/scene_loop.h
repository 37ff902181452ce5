// The inside of a frame: which components are called, and what is destroyed at its end.
#pragma once

#include "engine/scenes/scene.h"

namespace Engine {

class SceneLoop {
public:
    static SceneLoop& Get();

    void Enter(SceneComponent& component);
    /// Components that start running during the call join in the next one.
    void Call(void (SceneComponent::*callback)());
    void CallFixedUpdate() { Call(&SceneComponent::OnFixedUpdate); }
    void CallUpdate() { Call(&SceneComponent::OnUpdate); }
    void CallLateUpdate() { Call(&SceneComponent::OnLateUpdate); }

    void Doom(Referable& target) { _doomed.push_back(&target); }
    void EndFrame();

    std::vector<std::unique_ptr<Scene>> Scenes;
    Ref<Scene> Active;
    Scene Kept{"Kept"}; ///< for the objects that outlive the scenes

private:
    SceneLoop() { Kept.Open(); }
    void Start();
    void Remove(Referable& target);

    std::vector<Ref<SceneComponent>> _running;
    std::vector<Ref<SceneComponent>> _starting;
    std::vector<Ref<Referable>> _doomed;
};

} // namespace Engine
