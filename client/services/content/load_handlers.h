// For those who want to hear of an object that a content element has made.
#pragma once

#include "engine/scenes/scene_object.h"

namespace Quarvel {

class ILoadObjectHandler {
public:
    /// It is injected by then.
    virtual void OnLoad(Engine::SceneObject& loaded) = 0;

protected:
    ~ILoadObjectHandler() = default;
};

} // namespace Quarvel
