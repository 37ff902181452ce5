// One slot that tasks take in the order in which they came.
#pragma once

#include <deque>

#include "engine/tasks/task.h"

namespace Engine {

class Semaphore {
    struct State {
        bool Taken = false;
        std::deque<Signal<>> Queue;
    };

public:
    /// Gives the slot to the next in line when it is destroyed.
    class Slot {
    public:
        explicit Slot(std::shared_ptr<State> state) : _state(std::move(state)) {}
        Slot(Slot&&) = default;
        Slot& operator=(Slot&&) = delete;
        ~Slot();

    private:
        std::shared_ptr<State> _state;
    };

    /// auto slot = co_await semaphore.Enter();
    Task<Slot> Enter() { return Enter(_state); }

private:
    static Task<Slot> Enter(std::shared_ptr<State> state);

    std::shared_ptr<State> _state = std::make_shared<State>();
};

} // namespace Engine
