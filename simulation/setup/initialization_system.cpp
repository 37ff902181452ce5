#include "engine/ecs/world.h"
#include "simulation/framework/core_logic_entry.h"
#include "simulation/framework/entry_point.h"
#include "simulation/setup/logic_config_loader.h"

namespace Quarvel::Gameplay::Core {

using namespace Logic;

/// Makes the entities of a match as soon as its level is there. It works while the game's own systems are
/// still off, so it isn't one of them: that is why it stands outside their namespace.
class InitializationSystem : public System {
    void OnUpdate() override {
        CoreLogicEntry* entry = CoreLogicEntry::Instance();
        if (!entry || entry->State() == CoreLogicEntry::StateType::Wait) return;
        for (auto [entity, point] : Entities().Each<const EntryPointData>()) {
            Entities().Remove<EntryPointData>(entity);
            if (entry->AddEntryPoint()) CreateMatch(*entry);
        }
    }

    void CreateMatch(CoreLogicEntry& entry) {
        const LogicContainer& container = entry.Container();
        CommandBuffer& commands =
            World().GetSystem<BeginSimulationCommandBufferSystem>().CreateCommandBuffer();
        try {
            LogicConfigLoader loader(*container.PresentationLoader, *container.Loader, Entities(), commands);
            entry.Create(loader);
        } catch (const std::exception& reason) {
            Log::Exception(reason);
            entry.Fail(std::current_exception());
        }
    }
};
REGISTER_SYSTEM(InitializationSystem);

} // namespace Quarvel::Gameplay::Core
