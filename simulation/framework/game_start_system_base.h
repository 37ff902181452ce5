// A match is made before its players are there. What happens when they may play is a system of its own.
#pragma once

#include "foundation/contracts/logic_handler.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

class GameStartSystemBase : public QuarvelSystemBase, public IProcessHandlerSystem {
public:
    void Init(ILogicProcess* handler) final { _handler = handler; }

protected:
    /// In the first step of the running match.
    virtual void OnGameStart() = 0;

private:
    void OnUpdate() final {
        if (!_handler || !_handler->Running()) return;
        OnGameStart();
        Enabled = false;
    }

    ILogicProcess* _handler = nullptr; ///< null between matches
};

} // namespace Quarvel::Gameplay::Core::Logic
