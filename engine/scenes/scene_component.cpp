/*
 * Works out from the switches and the tree whether a component should run, and makes the callbacks
 * that lead there: OnCreate once, then OnEnable and OnDisable in turn. Stop ends this for good,
 * with OnDestroy last.
 */
#include "engine/scenes/scene_component.h"

#include "engine/core/log.h"
#include "engine/scenes/scene_loop.h"

namespace Engine {

void SceneComponent::SetEnabled(bool enabled) {
    _isEnabled = enabled;
    Refresh();
}

void SceneComponent::Refresh() {
    auto isAlive = [&] { return !_isDestroyed && _object->Scene() && _object->IsActive(); };
    if (!_isCreated && isAlive()) {
        // Set before the callback, which may come back here through SetEnabled and must not create
        // it twice.
        _isCreated = true;
        Log::Guard([&] { OnCreate(); });
    }
    // OnCreate may have switched something off.
    bool shouldRun = _isEnabled && isAlive();
    if (shouldRun == _isRunning) return;
    _isRunning = shouldRun;
    _isRunning ? SceneLoop::Get().Enter(*this) : SceneLoop::Get().Leave(*this);
    Log::Guard([&] { _isRunning ? OnEnable() : OnDisable(); });
}

void SceneComponent::Stop() {
    if (std::exchange(_isRunning, false)) {
        SceneLoop::Get().Leave(*this);
        Log::Guard([&] { OnDisable(); });
    }
    if (!std::exchange(_isDestroyed, true) && _isCreated) Log::Guard([&] { OnDestroy(); });
}

} // namespace Engine
