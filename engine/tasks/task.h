// Asynchronous work on the main thread: a coroutine that returns Task<T> and waits with co_await for signals,
// frames, times and other tasks. It starts when it is called.
//
//     Task<Level> Load(std::string path) {          // parameters by value: references would dangle
//         Text text = co_await Read(path);
//         co_await MainLoop().NextFrame();          // a routine is a task that does this in a loop
//         co_return Parse(text);
//     }
//
// The task object owns the coroutine: dropping it ends the work where it stands and destroys its locals. Keep
// it as a member, or start it in a TaskScope, and nothing resumes after its owner has gone.
//
// Two traps. A lambda that is a coroutine must not capture: its captures die with the lambda. And g++ 12
// destroys twice what a lambda or a record in braces holds if it is made inside a co_await expression; name
// it before:
//     std::function<int()> count = [text] { return text.size(); };
//     co_await Run(count);
#pragma once

#include <vector>

#include "engine/tasks/signal.h"

namespace Engine {

namespace Detail {

template<class T>
struct PromiseResult {
    std::shared_ptr<Outcome<T>> Result = std::make_shared<Outcome<T>>();

    template<class Value = T>
    void return_value(Value&& value) {
        Result->Value.emplace(std::forward<Value>(value));
    }
};

template<>
struct PromiseResult<void> {
    std::shared_ptr<Outcome<void>> Result = std::make_shared<Outcome<void>>();

    void return_void() {}
};

} // namespace Detail

/// co_await on a temporary (or moved) task hands its result over; on a named one it copies, as often as
/// asked. A failure that nobody awaited is logged.
template<class T = void>
class [[nodiscard]] Task {
public:
    struct promise_type : Detail::Coroutine, Detail::PromiseResult<T> {
        struct Final {
            bool await_ready() const noexcept { return false; }
            void await_suspend(std::coroutine_handle<promise_type> self) const noexcept {
                self.promise().Finish(self.promise().Result, self);
            }
            void await_resume() const noexcept {}
        };

        Task get_return_object() { return Task(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_never initial_suspend() const noexcept { return {}; }
        Final final_suspend() const noexcept { return {}; }
        void unhandled_exception() { this->Result->Failure = std::current_exception(); }
    };

    Task() = default;
    Task(Task&& other) noexcept : _coroutine(std::exchange(other._coroutine, {})) {}
    Task& operator=(Task&& other) noexcept {
        std::swap(_coroutine, other._coroutine);
        other.Drop();
        return *this;
    }
    ~Task() { Drop(); }

    void Drop() {
        if (auto coroutine = std::exchange(_coroutine, {})) coroutine.promise().Drop(coroutine);
    }

    explicit operator bool() const { return static_cast<bool>(_coroutine); }
    bool Done() const { return _coroutine.promise().Result->Done; }
    /// Stays pending for ever when the task is dropped.
    Signal<T> Result() const { return Signal<T>(_coroutine.promise().Result); }
    operator AnySignal() const { return Result(); }

    Detail::AwaitValue<T, false> operator co_await() const& { return {{_coroutine.promise().Result.get()}}; }
    Detail::AwaitValue<T, true> operator co_await() && { return {{_coroutine.promise().Result.get()}}; }

private:
    explicit Task(std::coroutine_handle<promise_type> coroutine) : _coroutine(coroutine) {}

    std::coroutine_handle<promise_type> _coroutine;
};

/// Runs tasks that nobody waits for, as long as their owner lives. Their failures are logged at once.
class TaskScope {
public:
    void Start(Task<> task);
    /// Ends all where they stand; the one that calls this runs on to its next wait.
    void Clear() { auto ended = std::exchange(_tasks, {}); }

private:
    std::vector<Task<>> _tasks;
};

Task<> WhenAllOf(std::vector<AnySignal> signals);
Task<size_t> WhenAnyOf(std::vector<AnySignal> signals);

/// Waits for the end of each, then throws the first failure in the order given.
template<class... Signals>
Task<> WhenAll(const Signals&... signals) {
    return WhenAllOf({AnySignal(signals)...});
}

/// The index of the first to end; the others go on. With a delay among them it is a time-out.
template<class... Signals>
Task<size_t> WhenAny(const Signals&... signals) {
    return WhenAnyOf({AnySignal(signals)...});
}

} // namespace Engine
