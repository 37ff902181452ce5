/*
 * Keeps suspended coroutines in a ring per signal. Waiting joins it at the end, and finishing
 * resumes from the front. A coroutine destroyed while it waits takes itself out.
 */
#include "engine/tasks/signal.h"

#include "engine/core/log.h"

namespace Engine::Detail {

void Link::Leave() {
    // A link in no ring points at itself, so leaving twice changes nothing.
    Previous->Next = Next;
    Next->Previous = Previous;
    Previous = Next = this;
}

void Link::JoinBefore(Link& head) {
    Previous = head.Previous;
    Next = &head;
    Previous->Next = this;
    head.Previous = this;
}

void Coroutine::WaitFor(std::shared_ptr<SignalState> state, std::coroutine_handle<> self) {
    // Dropped while it ran: this is its first wait since, so the frame goes now.
    if (_dropped) return self.destroy();
    _running = false;
    _self = self;
    JoinBefore(state->Waiters);
    _waitsFor = std::move(state);
}

void Coroutine::Drop(std::coroutine_handle<> self) {
    if (_running)
        _dropped = true;
    else
        self.destroy();
}

void Coroutine::Finish(std::shared_ptr<SignalState> state, std::coroutine_handle<> self) {
    _running = false;
    // The state came by value and outlives the frame; no member may be touched after this.
    if (_dropped) self.destroy();
    state->Finish();
}

SignalState::~SignalState() {
    if (!Failure || Observed) return;
    try {
        std::rethrow_exception(Failure);
    } catch (const Cancelled&) {
    } catch (const std::exception& exception) {
        Log::Exception(exception);
    } catch (...) {
        Log::Error("A task failed with something that is no exception");
    }
}

void SignalState::Finish() {
    // A waiter may hold the last reference to this state and let go of it below.
    auto alive = shared_from_this();
    Done = true;
    // A resumed waiter may destroy any other: those leave the ring by themselves.
    Link due;
    if (Waiters.Next != &Waiters) {
        due.JoinBefore(Waiters);
        Waiters.Leave();
    }
    while (due.Next != &due) {
        auto& waiter = static_cast<Coroutine&>(*due.Next);
        waiter.Leave();
        waiter._waitsFor.reset();
        waiter._running = true;
        waiter._self.resume();
    }
}

void SignalState::Fail(std::exception_ptr failure) {
    if (Done) return;
    Failure = std::move(failure);
    Finish();
}

} // namespace Engine::Detail
