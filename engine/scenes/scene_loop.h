// The inside of a frame: which components are called, and what is destroyed at its end.
#pragma once

#include "engine/core/event.h"
#include "engine/scenes/scene.h"

namespace Engine {

class SceneLoop {
public:
    static SceneLoop& Get();

    void Enter(SceneComponent& component);
    /// It no longer runs.
    void Leave(const SceneComponent& component);
    /// Its updates aren't called until it wakes up, and then in its old turn.
    void Rest(const SceneComponent& component) { _rests.at(component.Self().Index) = true; }
    /// Whatever rests on the object or above it.
    void WakeUp(const SceneObject& object);
    void DestroyAtEndOfFrame(Referable& target) { _doomed.push_back(&target); }

    std::vector<std::unique_ptr<Scene>> Scenes;
    Ref<Scene> Active;
    Scene Kept{"Kept"}; ///< for the objects that outlive the scenes

private:
    SceneLoop();
    struct Member {
        Ref<SceneComponent> Component;
        std::uint32_t Number; ///< that of its handle
    };
    /// One of the callbacks of each frame, and who has it.
    struct Round {
        void (SceneComponent::*Callback)();
        std::vector<Member> Members{};
        bool HasLeavers = false;
    };

    void Start();
    /// Components that start running during the round join in the next one.
    void Call(std::size_t round);
    void EndFrame();
    void Remove(Referable& target);

    std::vector<Subscription> _phases;
    /// The nth goes with the nth bit of a component's rounds.
    std::array<Round, 3> _rounds{Round{&SceneComponent::OnFixedUpdate}, Round{&SceneComponent::OnUpdate},
                                 Round{&SceneComponent::OnLateUpdate}};
    /// By their numbers: of thousands that stand ready in a match, few have anything to do, and the others
    /// aren't even looked at.
    std::vector<char> _rests;
    std::vector<Ref<SceneComponent>> _starting;
    std::vector<Ref<Referable>> _doomed;
};

} // namespace Engine
