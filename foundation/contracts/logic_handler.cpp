#include "foundation/contracts/logic_handler.h"

namespace Quarvel {

// Here, so that the lists' code is made once.
ILogicInput::ILogicInput() = default;
ILogicInput::~ILogicInput() = default;

void ILogicInput::Clear() {
    [this]<class... Inputs>(Engine::TypeList<Inputs...>) {
        (GetList<Inputs>().clear(), ...);
    }(InputComponents());
}

} // namespace Quarvel
