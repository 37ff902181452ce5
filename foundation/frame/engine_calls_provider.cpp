/*
 * Passes the frame loop's phases and the input's focus changes on to registered callbacks and
 * listeners, and runs routines in a task scope. The constructor subscribes once to each source; a
 * registration then adds a subscriber to one of the provider's own events, and the subscription it
 * returns ends it. Plain callbacks and fixed-step listeners are called under a guard, the others
 * directly.
 */
#include "foundation/frame/engine_calls_provider.h"

#include "engine/core/log.h"
#include "engine/input/input.h"
#include "engine/math/numbers.h"

namespace Quarvel {

using namespace Engine;

namespace {

// Both arguments come by value, so the coroutine owns them while it is suspended; references would
// dangle once Run has returned.
Task<> RunThenCall(Task<> routine, std::function<void()> callback) {
    co_await routine;
    if (callback) callback();
}

} // namespace

EngineCallsProvider::EngineCallsProvider(FrameLoop& loop, Platform platform)
    : _loop(loop), _platform(platform), _update(loop.On(Phase::Update, [this] { Update(); })),
      _fixedUpdate(loop.On(Phase::FixedStep, [this] { _fixedListeners(); })),
      _focus(MainInput().FocusChanged.Subscribe([this](bool focus) { OnApplicationFocus(focus); })) {}

void EngineCallsProvider::Run(Task<> routine, std::function<void()> callback) {
    StartCoroutine(RunThenCall(std::move(routine), std::move(callback)));
}

Subscription EngineCallsProvider::Register(std::function<void()> callback) {
    // Calling an empty function throws, so nothing is registered and the caller gets an empty
    // subscription.
    if (!callback) return nullptr;
    return _updates.Subscribe([callback = std::move(callback)] { Log::Guard(callback); });
}

// The listener is held by reference: it must outlive its subscription.
Subscription EngineCallsProvider::Register(IFixedUpdateListener& listener) {
    return _fixedListeners.Subscribe([&listener] { Log::Guard([&] { listener.FixedUpdate(); }); });
}

Subscription EngineCallsProvider::Register(IUpdateListener& listener) {
    return _updateListeners.Subscribe([&listener] { listener.Update(); });
}

Subscription EngineCallsProvider::Register(IApplicationPauseListener& listener) {
    return _applicationPauseListeners.Subscribe(
        [&listener](bool paused) { listener.SetPauseApplication(paused); });
}

Signal<> EngineCallsProvider::StartCoroutine(Task<> routine) {
    // Taken before the move, because afterwards the routine belongs to the scope.
    Signal<> end = routine.Result();
    _routines.Start(std::move(routine));
    return end;
}

Signal<> EngineCallsProvider::Shedule(float seconds) {
    // Dividing by 1000.0 keeps the fraction: 0.25 seconds become 250 and then 0.25 again, where an
    // integer division would give 0.
    return _loop.AfterRealTime(Math::ToInt(seconds * 1000) / 1000.0);
}

void EngineCallsProvider::Update() {
    _updates();
    // Unlike everybody else, a listener that throws ends the pass; the loop logs it.
    _updateListeners();
}

void EngineCallsProvider::OnApplicationFocus(bool focus) {
    Log::Plain("Application pause {0}", focus ? "True" : "False");
    // A phone stops a program that loses the focus.
    if (_platform == Platform::Android || _platform == Platform::IOS) _applicationPauseListeners(!focus);
}

} // namespace Quarvel
