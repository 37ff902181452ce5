// Frame, fixed-step and focus notifications for plain objects, which are no scene components; and the place
// where their routines run.
#pragma once

#include <functional>

#include "engine/core/platform.h"
#include "engine/tasks/task.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

class IUpdateListener {
public:
    virtual ~IUpdateListener() = default;
    virtual void Update() = 0;
};

class IFixedUpdateListener {
public:
    virtual ~IFixedUpdateListener() = default;
    virtual void FixedUpdate() = 0;
};

class IApplicationPauseListener {
public:
    virtual ~IApplicationPauseListener() = default;
    virtual void SetPauseApplication(bool paused) = 0;
};

class ICoroutineExecutor {
public:
    virtual ~ICoroutineExecutor() = default;
    /// Runs the routine to its end and then the callback, if there is one.
    virtual void Run(Engine::Task<> routine, std::function<void()> callback = {}) = 0;
};

/// Whoever registers is called until the subscription is dropped; during a pass, from the next one on. What
/// is registered twice is called twice.
class IEngineCallsProvider : public ICoroutineExecutor {
public:
    /// Called each frame, before the update listeners.
    [[nodiscard]] virtual Engine::Subscription Register(std::function<void()> callback) = 0;
    [[nodiscard]] virtual Engine::Subscription Register(IFixedUpdateListener& listener) = 0;
    [[nodiscard]] virtual Engine::Subscription Register(IUpdateListener& listener) = 0;
    [[nodiscard]] virtual Engine::Subscription Register(IApplicationPauseListener& listener) = 0;

    /// Keeps the routine running as long as the provider lives; the signal tells its end.
    virtual Engine::Signal<> StartCoroutine(Engine::Task<> routine) = 0;
    /// Whole milliseconds of real time.
    virtual Engine::Signal<> Shedule(float seconds) = 0;
};

class EngineCallsProvider : public IEngineCallsProvider {
public:
    explicit EngineCallsProvider(Engine::FrameLoop& loop = Engine::MainLoop(),
                                 Engine::Platform platform = Engine::RunningPlatform);

    void Run(Engine::Task<> routine, std::function<void()> callback = {}) override;
    [[nodiscard]] Engine::Subscription Register(std::function<void()> callback) override;
    [[nodiscard]] Engine::Subscription Register(IFixedUpdateListener& listener) override;
    [[nodiscard]] Engine::Subscription Register(IUpdateListener& listener) override;
    [[nodiscard]] Engine::Subscription Register(IApplicationPauseListener& listener) override;
    Engine::Signal<> StartCoroutine(Engine::Task<> routine) override;
    Engine::Signal<> Shedule(float seconds) override;

private:
    void Update();
    void OnApplicationFocus(bool focus);

    Engine::FrameLoop& _loop;
    Engine::Platform _platform;
    Engine::Event<> _updates, _updateListeners, _fixedListeners;
    Engine::Event<bool> _applicationPauseListeners;
    Engine::TaskScope _routines;
    Engine::Subscription _update, _fixedUpdate, _focus;
};

} // namespace Quarvel
