// What the systems share that carry out what the players ask for.
#pragma once

#include <ranges>
#include <span>

#include "foundation/contracts/logic_handler.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

class InputSystem : public QuarvelSystemBase, public IInputHandlerSystem {
public:
    void Init(ILogicInput* handler) final { _handler = handler; }

protected:
    /// Those of this step, in the order of their arrival.
    template<class Input>
    std::span<const Input> Inputs() const {
        if (!_handler) return {};
        return _handler->GetList<Input>();
    }
    /// Those that this player sent.
    template<class Input>
    auto InputsOf(const NetworkData& player) const {
        return Inputs<Input>() | std::views::filter([id = player.Id](const Input& input) {
                   return input.NetworkPlayerId == id;
               });
    }

private:
    ILogicInput* _handler = nullptr;
};

} // namespace Quarvel::Gameplay::Core::Logic
