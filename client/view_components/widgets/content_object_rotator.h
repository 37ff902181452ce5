// Lets the player turn a loaded object, such as a hero on show, by dragging over it.
#pragma once

#include "client/elements/base_element.h"
#include "client/services/content/load_handlers.h"
#include "client/view_components/input/touch_region.h"
#include "engine/motion/tween.h"

namespace Quarvel {

class IRotateObject {
public:
    virtual Engine::SceneObject& RotateTransform() = 0;

protected:
    ~IRotateObject() = default;
};

class ContentObjectRotator final : public BaseWidget, public ILoadObjectHandler {
public:
    void OnLoad(Engine::SceneObject& loaded) override;
    /// It faces forward again, at once.
    void Return();
    ACTIONS(ContentObjectRotator, Return);
    void Dispose() override;

private:
    void OnIniting() override;
    void OnUpdating() override { Show(); }
    void StartReturn();
    void Show();

    Engine::Ref<InputTouchRegion> _touchRegion;
    float _sensitivity = 0.25f; ///< degrees a pixel
    bool _autoReturn = false;   ///< when it is let go
    float _timeToReturn = 0.2f;

    Engine::Ref<IRotateObject> _target;
    float _yaw = 0;
    Engine::Tween _returning;

    FIELDS(ContentObjectRotator, _touchRegion, _sensitivity, _autoReturn, _timeToReturn);
};

} // namespace Quarvel
