// The part of a scene that describes entities: everything below an object with a SubScene is baked into the
// default world, in its next frame. The objects stay, as the authored side of what they have become.
#pragma once

#include "engine/ecs/system.h"
#include "engine/scenes/scene_component.h"

namespace Engine {

/// While it runs, the entities exist. They go with it at once, also while all systems are off.
class SubScene : public SceneComponent {
public:
    void Load(EntityManager& entities);
    bool IsLoaded() const { return static_cast<bool>(_scene); }

    void OnEnable() override;
    void OnDisable() override;

private:
    Entity _scene;
};

/// Bakes the sub-scenes that have come since its last update.
class SubSceneSystem : public System {
public:
    void OnUpdate() override;
};

} // namespace Engine
