#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Does nothing: a system to try the handing out of inputs with.
class TechnicalSystem : public QuarvelSystemBase, public IInputHandlerSystem {
public:
    void Init(ILogicInput* handler) override { _handler = handler; }

private:
    void OnUpdate() override {}

    [[maybe_unused]] ILogicInput* _handler = nullptr;
};
REGISTER_SYSTEM(TechnicalSystem);

} // namespace Quarvel::Gameplay::Core::Logic
