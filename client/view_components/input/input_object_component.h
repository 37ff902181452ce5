// Something in a scene that can be tapped: an object with a collider.
#pragma once

#include "client/services/input/gestures.h"
#include "client/view_components/input/tap_component.h"

namespace Quarvel {

/// It takes taps whether it is interactable or not.
class InternalInputObjectComponent final : public InputTapComponent,
                                           public IBaseWidget,
                                           public ITapObject,
                                           public ILongTapObject {
public:
    // There is one listener for each kind of tap: a new one replaces the last, and an empty one
    // removes it. The number is ignored.
    void SetTapListener(std::function<void()> callback, int = 0) override {
        _tapCallback = std::move(callback);
    }
    void SetLongTapListener(std::function<void()> callback, int = 0) override {
        _longTapCallback = std::move(callback);
    }

    int Order() const override { return 0; }
    void InitWidget() override;
    void Dispose() override;

    int GetSortingOrder() const override { return _sortingOrder; }
    // Never null, since without a separate object it falls back on the one that holds this
    // component.
    Engine::SceneObject* GetSceneObjectInstance() const override {
        return _raycastObject ? _raycastObject.Get() : &Object();
    }
    void Tap() override { Answer(_tap, _tapCallback); }
    void LongTap() override { Answer(_longTap, _longTapCallback); }

private:
    // The callback is taken by value, so a listener may set another one while it runs without
    // destroying itself. The calls are only referred to.
    static void Answer(const std::vector<Engine::Call>& calls, std::function<void()> callback);

    std::vector<Engine::Call> _tap, _longTap;
    Engine::Ref<Engine::SceneObject> _raycastObject; ///< with the collider; else its own
    int _sortingOrder = 0;
    std::function<void()> _tapCallback, _longTapCallback;
    // Held from InitWidget until Dispose; a second InitWidget replaces it.
    Engine::Subscription _registration;
    FIELDS(InternalInputObjectComponent, _tap, _longTap, _raycastObject, _sortingOrder);
};

} // namespace Quarvel
