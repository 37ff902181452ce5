// Handlers for the objects that a content element makes of templates.
#pragma once

#include "client/elements/base_element.h"
#include "client/services/content/load_handlers.h"
#include "engine/reactive/property.h"

namespace Quarvel {

/// Lets a view follow a component of whichever object was loaded last.
class LoadedObjectComponent final : public BaseElement, public ILoadObjectHandler {
public:
    /// Only the one that was asked for last follows later loads, until the element is disposed.
    template<class T>
    std::shared_ptr<const Engine::Observable<Engine::Ref<T>>> Get() {
        auto property = std::make_shared<Engine::Property<Engine::Ref<T>>>();
        _current = [property](Engine::SceneObject& loaded) { property->Set(loaded.Find<T>()); };
        if (_currentObject) _current(*_currentObject);
        return property;
    }

    void OnLoad(Engine::SceneObject& loaded) override;
    void Dispose() override;

private:
    std::function<void(Engine::SceneObject&)> _current;
    Engine::Ref<Engine::SceneObject> _currentObject;
};

/// Rounds the corners of the loaded object's image, if it has one.
class ContentRoundedCornersInstaller final : public BaseElement, public ILoadObjectHandler {
public:
    void OnLoad(Engine::SceneObject& loaded) override;

private:
    struct RoundedAngles {
        float TopLeft = 0, TopRight = 0, BottomLeft = 0, BottomRight = 0;
        FIELDS(RoundedAngles, TopLeft, TopRight, BottomLeft, BottomRight);
    };

    bool _overrideCorners = false;
    RoundedAngles _cornerAngles;
    FIELDS(ContentRoundedCornersInstaller, _overrideCorners, _cornerAngles);
};

/// Keeps a loaded effect switched off until it is shown.
class ContentVFXHandler final : public Engine::SceneComponent, public ILoadObjectHandler {
public:
    void OnLoad(Engine::SceneObject& loaded) override;
    /// From its beginning.
    void Show();
    ACTIONS(ContentVFXHandler, Show);

private:
    Engine::Ref<Engine::SceneObject> _target;
};

} // namespace Quarvel
