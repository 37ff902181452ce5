// A one-shot signal: coroutines wait for it, and whoever completes it resumes them at once, inside the call.
//
// Copies share one outcome, so a late callback may hold one and complete it long after everybody has left.
// Signals belong to the main thread; other threads post to it (engine/time/frame_loop.h).
#pragma once

#include <concepts>
#include <coroutine>
#include <exception>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>
#include <variant>

namespace Engine {

/// Thrown to the waiters of a signal that was given up. Nobody logs it.
struct Cancelled : std::exception {
    const char* what() const noexcept override { return "cancelled"; }
};

namespace Detail {

struct SignalState;

/// A place in a ring of suspended coroutines, or the ring's head. What is destroyed leaves its ring.
struct Link {
    Link* Previous = this;
    Link* Next = this;

    Link() = default;
    Link(const Link&) = delete;
    ~Link() { Leave(); }
    void Leave();
    void JoinBefore(Link& head);
};

/// What every coroutine has in common. It waits for one thing at a time, so its place in the ring is kept
/// here: that leaves nothing to destroy in the awaiters, where g++ 12 makes mistakes.
class Coroutine : private Link {
public:
    void WaitFor(std::shared_ptr<SignalState> state, std::coroutine_handle<> self);
    /// Frees the frame, at once or, if it is being executed, as soon as it suspends or ends.
    void Drop(std::coroutine_handle<> self);

protected:
    /// At the end: completes the outcome. The frame may be gone afterwards.
    void Finish(std::shared_ptr<SignalState> state, std::coroutine_handle<> self);

private:
    friend SignalState;

    std::shared_ptr<SignalState> _waitsFor;
    std::coroutine_handle<> _self;
    bool _running = true;
    bool _dropped = false;
};

struct SignalState : std::enable_shared_from_this<SignalState> {
    bool Done = false;
    bool Observed = false;
    std::exception_ptr Failure;
    Link Waiters;

    SignalState() = default;
    virtual ~SignalState();
    /// Resumes the waiters in the order in which they came.
    void Finish();
    void Fail(std::exception_ptr failure);
    void Observe() {
        Observed = true;
        if (Failure) std::rethrow_exception(Failure);
    }
};

template<class T>
struct Outcome : SignalState {
    std::optional<std::conditional_t<std::is_void_v<T>, std::monostate, T>> Value;
};

struct AwaitEnd {
    SignalState* State;

    bool await_ready() const { return State->Done; }
    template<std::derived_from<Coroutine> Promise>
    void await_suspend(std::coroutine_handle<Promise> waiter) const {
        waiter.promise().WaitFor(State->shared_from_this(), waiter);
    }
    void await_resume() const {}
};

template<class T, bool Take>
struct AwaitValue : AwaitEnd {
    T await_resume() const {
        State->Observe();
        if constexpr (!std::is_void_v<T>) {
            auto& value = *static_cast<Outcome<T>*>(State)->Value;
            if constexpr (Take)
                return std::move(value);
            else
                return value;
        }
    }
};

} // namespace Detail

/// A signal or a task of any type, to wait for its end.
class AnySignal {
public:
    bool Done() const { return _state->Done; }
    bool HasWaiters() const { return _state->Waiters.Next != &_state->Waiters; }
    /// co_await signal.End() comes back however it ended, and throws nothing.
    Detail::AwaitEnd End() const { return {_state.get()}; }
    void ThrowIfFailed() const { _state->Observe(); }

protected:
    explicit AnySignal(std::shared_ptr<Detail::SignalState> state) : _state(std::move(state)) {}

    std::shared_ptr<Detail::SignalState> _state;
};

/// co_await gives each waiter a copy of the value, or throws the failure. Only the first completion counts.
template<class T = void>
class Signal : public AnySignal {
public:
    Signal() : AnySignal(std::make_shared<Detail::Outcome<T>>()) {}
    explicit Signal(std::shared_ptr<Detail::Outcome<T>> state) : AnySignal(std::move(state)) {}
    /// For whoever has nothing to wait for.
    template<class... Values>
    static Signal Completed(Values&&... value) {
        Signal signal;
        signal.Complete(std::forward<Values>(value)...);
        return signal;
    }

    template<class... Values>
    void Complete(Values&&... value) const {
        if (Done()) return;
        static_cast<Detail::Outcome<T>&>(*_state).Value.emplace(std::forward<Values>(value)...);
        _state->Finish();
    }
    void Fail(std::exception_ptr failure) const { _state->Fail(std::move(failure)); }
    void Cancel() const { Fail(std::make_exception_ptr(Cancelled())); }

    Detail::AwaitValue<T, false> operator co_await() const { return {{_state.get()}}; }
};

} // namespace Engine
