// Frame, fixed-step and focus notifications for plain objects, which are no scene components; and the place
// where their routines run.
#pragma once

#include <algorithm>
#include <functional>
#include <vector>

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

/// Who registers during a pass is called from the next one on; who unregisters isn't called any more. What is
/// registered twice is called twice, and one Unregister removes one of the two.
class IEngineCallsProvider : public ICoroutineExecutor {
public:
    /// Called each frame until the subscription is dropped.
    [[nodiscard]] virtual Engine::Subscription Register(std::function<void()> callback) = 0;

    virtual void Register(IFixedUpdateListener& listener) = 0;
    virtual void Unregister(IFixedUpdateListener& listener) = 0;
    virtual void Register(IUpdateListener& listener) = 0;
    virtual void Unregister(IUpdateListener& listener) = 0;

    /// Keeps the routine running as long as the provider lives; the signal tells its end.
    virtual Engine::Signal<> StartCoroutine(Engine::Task<> routine) = 0;
    /// Whole milliseconds of real time.
    virtual Engine::Signal<> Shedule(float seconds) = 0;

    virtual void Register(IApplicationPauseListener& listener) = 0;
    virtual void Unregister(IApplicationPauseListener& listener) = 0;
};

/// Listeners in the order in which they came. They may come and go while they are called.
template<class Listener>
class ListenerList {
public:
    void Add(Listener& listener) { _listeners.push_back(&listener); }
    void Remove(Listener& listener) {
        auto found = std::find(_listeners.begin(), _listeners.end(), &listener);
        if (found != _listeners.end()) *found = nullptr;
    }
    template<class Call>
    void ForEach(Call&& call) {
        std::erase(_listeners, nullptr);
        for (size_t i = 0, count = _listeners.size(); i < count; i++)
            if (_listeners[i]) call(*_listeners[i]);
    }

private:
    std::vector<Listener*> _listeners;
};

class EngineCallsProvider : public IEngineCallsProvider {
public:
    /// A phone stops a program that loses the focus, and only there the pause listeners hear of it.
    explicit EngineCallsProvider(Engine::FrameLoop& loop = Engine::MainLoop(),
                                 bool pausesWithoutFocus = false);

    void Run(Engine::Task<> routine, std::function<void()> callback = {}) override;
    Engine::Subscription Register(std::function<void()> callback) override;
    void Register(IFixedUpdateListener& listener) override { _fixedListeners.Add(listener); }
    void Unregister(IFixedUpdateListener& listener) override { _fixedListeners.Remove(listener); }
    void Register(IUpdateListener& listener) override { _updateListeners.Add(listener); }
    void Unregister(IUpdateListener& listener) override { _updateListeners.Remove(listener); }
    Engine::Signal<> StartCoroutine(Engine::Task<> routine) override;
    Engine::Signal<> Shedule(float seconds) override;
    void Register(IApplicationPauseListener& listener) override { _applicationPauseListeners.Add(listener); }
    void Unregister(IApplicationPauseListener& listener) override {
        _applicationPauseListeners.Remove(listener);
    }

    void OnApplicationFocus(bool focus);

private:
    void Update();
    void FixedUpdate();

    Engine::FrameLoop& _loop;
    bool _pausesWithoutFocus;
    Engine::Event<> _updates;
    ListenerList<IUpdateListener> _updateListeners;
    ListenerList<IFixedUpdateListener> _fixedListeners;
    ListenerList<IApplicationPauseListener> _applicationPauseListeners;
    Engine::TaskScope _routines;
    Engine::Subscription _update, _fixedUpdate;
};

} // namespace Quarvel
