#include "simulation/framework/core_logic_entry.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Closes the step: what it did goes to the players.
class EndCycleSystem : public QuarvelSystemBase, public IProcessHandlerSystem {
public:
    void Init(ILogicProcess* handler) override { _handler = handler; }

private:
    /// The first step of the match has come this far.
    void InitializeInternal() override {
        if (CoreLogicEntry* entry = CoreLogicEntry::Instance()) entry->Next();
    }

    void OnUpdate() override {
        if (_handler) _handler->EndCycle();
    }

    ILogicProcess* _handler = nullptr;
};
REGISTER_SYSTEM(EndCycleSystem);

} // namespace Quarvel::Gameplay::Core::Logic
