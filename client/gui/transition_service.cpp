/*
 * Moves the client between states and runs its scenarios. Scenarios given to ExecuteAsync run side
 * by side, a swap of states being one of them, while pushed ones wait in a queue that is polled
 * each frame and run one after another. The two kinds don't wait for each other.
 */
#include "client/gui/transition_service.h"

#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"

namespace Quarvel {

using namespace Engine;

TransitionService::TransitionService(DependencyManager& services) : _services(services) {
    _poll = MainLoop().On(Phase::Update, [this] {
        if (IsWaiting() && !IsRunningScenario()) _queued = RunQueued();
    });
}

Signal<> TransitionService::InitializeAsync(std::shared_ptr<BaseInitializer> next) {
    return ExecuteAsync(Swap(std::move(next)));
}

Task<> TransitionService::Swap(std::shared_ptr<BaseInitializer> next) {
    ChangeWhere([](Whereabouts& where) { where.IsAboard = where.HasArrived = false; });
    // _current stays null during the swap. A swap that begins inside therefore doesn't unload the
    // previous state a second time, and the outer one can tell at the end whether the inner one
    // has set its own.
    std::shared_ptr<BaseInitializer> previous = std::exchange(_current, nullptr);
    try {
        _services.SetInject(*next);
        co_await next->PrepareLoad();
        if (previous) co_await previous->Unload();
        co_await next->Load();
    } catch (const std::exception& exception) {
        ClientHandlerUtility::Error(exception.what(), ErrorReason::ReloadRequired, ClientLogType::Initialize);
        throw;
    }
    // A swap that began inside this one has the last word.
    if (!_current) _current = next;
}

void TransitionService::PushWaitingScenario(std::function<Task<>()> scenario,
                                            std::function<bool()> condition) {
    _waiting.push_back({std::move(scenario), std::move(condition)});
}

Task<> TransitionService::RunQueued() {
    auto isReady = [](const Waiting& entry) { return !entry.Condition || entry.Condition(); };
    for (auto ready = _waiting.end(); (ready = std::ranges::find_if(_waiting, isReady)) != _waiting.end();) {
        // Taken out and erased before it runs, because a scenario may push others and so
        // invalidate the iterator. The local copy also keeps a lambda's captures alive until its
        // coroutine has ended.
        std::function<Task<>()> scenario = std::move(ready->Scenario);
        _waiting.erase(ready);
        Task<> running = scenario();
        co_await running.Result().End();
    }
}

void TransitionService::Dispose() {
    // Polling ends first, so that no queued scenario is started during the disposal.
    _poll.reset();
    _queued.Drop();
    _running.Clear();
    _current = nullptr;
}

} // namespace Quarvel
