// Systems that wait for a developer to switch them on, or to write into them.
#include "engine/input/input.h"
#include "simulation/bots/agent_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/navigation/path_data.h"

namespace Quarvel::Development::Core::Logic::Systems {

using namespace Gameplay::Core::Logic;

/// A right click asks for a way between two random places. It switches itself off whenever it starts.
class RandomPathRequestsSystem : public QuarvelSystemBase {
    void InitializeInternal() override { Enabled = false; }

    void OnUpdate() override {
        if (!MainInput().WentUp(KeyCode::MouseRight)) return;
        for (auto [agent, data] : Entities().Each<const AIAgentData>()) {
            const glm::ivec3 start = Draw(), goal = Draw();
            CreateCommandBuffer().Add(agent, PathfindingRequest{.Start = start,
                                                                .Goal = goal,
                                                                .Status = PathfindingRequestStatus::Pending});
            Log::Plain("Create path request. Start: {0}, Goal: {1}", Text(start), Text(goal));
            break;
        }
    }

    glm::ivec3 Draw() { return {_rnd.NextInt(-50, 50), _rnd.NextInt(0, 0), _rnd.NextInt(-50, 50)}; }
    static std::string Text(glm::ivec3 at) { return fmt::format("({0}, {1}, {2})", at.x, at.y, at.z); }

    Random::Xorshift _rnd{1851936439};
};
REGISTER_SYSTEM(RandomPathRequestsSystem);

class DevKeyActionsSystem : public QuarvelSystemBase {
    void OnUpdate() override {}
};
REGISTER_SYSTEM(DevKeyActionsSystem);

class ModifiersDebugOutputSystem : public QuarvelOutputSystemBase {
    void OnUpdate() override {}
};
REGISTER_SYSTEM(ModifiersDebugOutputSystem);

} // namespace Quarvel::Development::Core::Logic::Systems
