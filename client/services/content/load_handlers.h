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

/// On the root of such an object: it is told which entity it stands for.
class IContentIdListener {
public:
    virtual void SetContentId(int id) = 0;

protected:
    ~IContentIdListener() = default;
};

} // namespace Quarvel
