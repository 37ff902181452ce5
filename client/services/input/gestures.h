// Taps, long taps, drags, swipes and pinches on a scene, made of what fingers and mouse do beside the
// interface. The mouse is one finger.
#pragma once

#include <span>

#include "engine/input/input.h"
#include "engine/rendering/camera.h"
#include "engine/scenes/scene_object.h"
#include "engine/tasks/task.h"

namespace Quarvel {

struct ServicesSettings;

enum class DirectionType { Left = -1, None, Right };

class ITapObject {
public:
    /// Of several under the pointer, the highest is tapped; of equal ones the nearest.
    virtual int GetSortingOrder() const = 0;
    /// The one with the collider.
    virtual Engine::SceneObject* GetSceneObjectInstance() const = 0;
    virtual void Tap() = 0;

protected:
    ~ITapObject() = default;
};

class ILongTapObject {
public:
    virtual Engine::SceneObject* GetSceneObjectInstance() const = 0;
    virtual void LongTap() = 0;

protected:
    ~ILongTapObject() = default;
};

class IMovableObject {
public:
    /// A press on that side of the screen, or a swipe there; None at the release.
    virtual void Move(DirectionType direction) = 0;
    /// A drag, in pixels.
    virtual void Move(glm::vec2 delta) = 0;

protected:
    ~IMovableObject() = default;
};

/// The positions are those of all fingers that are down.
class ITouchListener {
public:
    using Positions = std::span<const glm::vec2>;
    virtual void TouchesBegan(int /*index*/, Positions) {}
    virtual void TouchesMoved(Positions) {}
    virtual void TouchesEnded(int /*index*/, Positions) {}
    virtual void Scroll(float /*delta*/, glm::vec2 /*position*/) {}

protected:
    ~ITouchListener() = default;
};

/// The gestures of one scene. Whoever calls Update holds it meanwhile: a tap may end the scene.
class InputFacade {
public:
    InputFacade(Engine::Camera& camera, const ServicesSettings& settings);

    [[nodiscard]] Engine::Subscription Register(ITapObject& object) { return _taps.Add(object); }
    [[nodiscard]] Engine::Subscription Register(ILongTapObject& object) { return _longTaps.Add(object); }
    [[nodiscard]] Engine::Subscription Register(IMovableObject& object) { return _movables.Add(object); }
    [[nodiscard]] Engine::Subscription Register(ITouchListener& listener) { return _listeners.Add(listener); }
    void SetInputDisable(bool isDisabled) { _disableInput = isDisabled; }

    /// Once a frame.
    void Update();

private:
    template<class T>
    struct Registry {
        Engine::Event<Engine::FunctionRef<void(T&)>> ForEach;
        Engine::Subscription Add(T& member) {
            return ForEach.Subscribe([&member](auto visit) { visit(member); });
        }
    };

    void UpdateMouse();
    void HandleEvent(Engine::TouchPhase phase, glm::vec2 position);
    void HandleScroll(glm::vec2 position, float delta);
    void HandleTouch(std::span<const Engine::Touch> touches);
    void Down(glm::vec2 position);
    void Move(glm::vec2 position);
    void Hold(glm::vec2 position);
    void Up();
    void MoveAll(DirectionType direction);
    void FindHits(glm::vec2 position);
    Engine::Task<> WaitForLongTouch();
    /// The registered object that is the first of the hits, or null.
    template<class T>
    T* Topmost(const Registry<T>& registry) const;

    Engine::Ref<Engine::Camera> _camera;
    float _longTouchTime, _swipeThreshold, _motionScreenBoard, _pixelSensitivity;
    Registry<ITapObject> _taps;
    Registry<ILongTapObject> _longTaps;
    Registry<IMovableObject> _movables;
    Registry<ITouchListener> _listeners;

    std::vector<Engine::Ref<Engine::SceneObject>> _hits; ///< at the press, the topmost first
    glm::vec2 _downPosition{0}, _currentPosition{0};
    bool _down = false, _isMove = false, _checkSwipe = false;
    bool _isTapOverUI = false;
    bool _disableInput = false;
    Engine::Task<> _longTouch;
};

} // namespace Quarvel
