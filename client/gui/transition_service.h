// How the client gets from one state to the next (lobby, match), and where its one-shot sequences run: a
// scenario is a coroutine, which goes on when whoever started it has gone.
#pragma once

#include "client/elements/dependency_manager.h"
#include "client/gui/whereabouts.h"
#include "engine/reactive/property.h"

namespace Quarvel {

/// One state of the client. In a swap the next one prepares, the old one unloads, and then the next one
/// loads.
class BaseInitializer : public Injectable {
public:
    virtual Engine::Task<> PrepareLoad() = 0;
    virtual Engine::Task<> Load() = 0;
    virtual Engine::Task<> Unload() { co_return; }
};

class TransitionService {
public:
    explicit TransitionService(DependencyManager& services);

    /// Of the player. Whoever takes him elsewhere changes it.
    const Engine::Observable<Whereabouts>& Where() const { return _where; }
    void ChangeWhere(Engine::FunctionRef<void(Whereabouts&)> change) {
        Whereabouts where = _where.Peek();
        change(where);
        _where.Set(where);
    }
    /// While a story dialog plays.
    const Engine::Computed<bool> IsDialogShown{[this] { return _where.Get().IsTalking; }};

    /// Injects the initializer and makes it the current one. A swap may begin inside another. One that fails
    /// fails the signal and asks the player for a reload.
    Engine::Signal<> InitializeAsync(std::shared_ptr<BaseInitializer> next);

    /// Any number run side by side.
    template<class T>
    Engine::Signal<T> ExecuteAsync(Engine::Task<T> scenario) {
        Engine::Signal<T> result = scenario.Result();
        _running.Start(Keep(std::move(scenario)));
        return result;
    }

    /// Queued scenarios run one at a time: each frame, the first whose condition holds, or that has none.
    void PushWaitingScenario(std::function<Engine::Task<>()> scenario, std::function<bool()> condition = {});
    bool IsRunningScenario() const { return _queued && !_queued.Done(); }
    bool IsWaiting() const { return !_waiting.empty(); }

    /// Ends all that is running.
    void Dispose();

private:
    struct Waiting {
        std::function<Engine::Task<>()> Scenario;
        std::function<bool()> Condition;
    };

    template<class T>
    static Engine::Task<> Keep(Engine::Task<T> scenario) {
        Engine::Task<T> kept = std::move(scenario);
        co_await kept.Result().End();
    }
    Engine::Task<> Swap(std::shared_ptr<BaseInitializer> next);
    Engine::Task<> RunQueued();

    DependencyManager& _services;
    Engine::Property<Whereabouts> _where;
    std::shared_ptr<BaseInitializer> _current;
    std::vector<Waiting> _waiting;
    Engine::Task<> _queued;
    Engine::TaskScope _running;
    Engine::Subscription _poll;
};

} // namespace Quarvel
