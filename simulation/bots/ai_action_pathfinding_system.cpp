#include "simulation/bots/pathfinding_request_helper.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Sends a bot on the way that its action asks for.
class AIActionPathfindingSystem : public QuarvelAISystemBase {
    void OnUpdate() override {
        for (auto [agent, settings, own, knowledge, actions, result, data] :
             Entities()
                 .Each<const AIImmutableData, const AIBaseKnowledgeData, const AIExtendedKnowledgeData,
                       const Buffer<AIActionImmutableData>, AIResultInputData, AIAgentData>()) {
            if (data.NextActionUseTimeout > 0 || data.CurrentActionId >= actions.size()) continue;
            const AIActionImmutableData& action = actions[data.CurrentActionId];
            data.NextActionUseTimeout = action.ActionTimeout;
            result.Stop =
                action.Type == ActionType::StopAndAttackEnemy || action.Type == ActionType::StandIdle ||
                (action.Type == ActionType::FallbackToSafetyGemMode &&
                 PathfindingRequestHelper::HasReachedRefuge(Entities(), settings.Team, own, knowledge) &&
                 _places.NextFloat() < Patience);
            if (result.Stop || (action.Id == data.PrevActionId && own.HasPath)) continue;
            PathfindingRequest request = PathfindingRequestHelper::GetRequest(
                Entities(), _places, action.Type, settings.Team, own, knowledge);
            request.Taste = data.Taste;
            Entities().Add(agent, request);
        }
    }

    static constexpr float Patience = 0.5f; ///< of who waits with gems: else he takes another place

    /// One for all bots and all matches of the world: two of them never go to the same place.
    Random::Xorshift _places{0x57D4D609};
};
REGISTER_SYSTEM(AIActionPathfindingSystem);

} // namespace Quarvel::Gameplay::Core::Logic
