#include "engine/tasks/semaphore.h"

namespace Engine {

Task<Semaphore::Slot> Semaphore::Enter(std::shared_ptr<State> state) {
    if (state->Taken) {
        Signal<> turn;
        state->Queue.push_back(turn);
        co_await turn;
    }
    state->Taken = true;
    co_return Slot(state);
}

Semaphore::Slot::~Slot() {
    if (!_state) return;
    while (!_state->Queue.empty()) {
        Signal<> turn = _state->Queue.front();
        _state->Queue.pop_front();
        // Who was dropped in the queue has left its turn without a waiter.
        if (turn.HasWaiters()) {
            turn.Complete();
            return;
        }
    }
    _state->Taken = false;
}

} // namespace Engine
