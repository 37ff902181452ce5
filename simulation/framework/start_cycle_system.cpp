#include "foundation/contracts/logic_handler.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Opens the step towards the players: from here on, their inputs are those of this step.
class StartCycleSystem : public QuarvelSystemBase, public IProcessHandlerSystem {
public:
    void Init(ILogicProcess* handler) override { _handler = handler; }

private:
    void InitializeInternal() override {
        AddMatchBuffer(Entities().Create(Buffer<SyncEnabledStateOutput>()));
        AddMatchBuffer(Entities().Create(Buffer<SyncTeleportationOutput>()));
    }

    void OnUpdate() override {
        if (_handler) _handler->StartCycle(DeltaTime());
    }

    ILogicProcess* _handler = nullptr;
};
REGISTER_SYSTEM(StartCycleSystem);

} // namespace Quarvel::Gameplay::Core::Logic
