#include "simulation/bots/pathfinding_request_helper.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Sends a bot on the way that its action asks for.
class AIActionPathfindingSystem : public QuarvelAISystemBase {
    void OnUpdate() override {
        for (auto [agent, settings, own, knowledge, follow, actions, result, data] :
             Entities()
                 .Each<const AIImmutableData, const AIBaseKnowledgeData, const AIExtendedKnowledgeData,
                       const PathFollowData, const Buffer<AIActionImmutableData>, AIResultInputData,
                       AIAgentData>()) {
            if (data.NextActionUseTimeout > 0 || data.CurrentActionId >= actions.size()) continue;
            const AIActionImmutableData& action = actions[data.CurrentActionId];
            data.NextActionUseTimeout = action.ActionTimeout;
            bool isSame = action.Id == data.PrevActionId;
            result.Stop = action.Type == ActionType::StopAndAttackEnemy ||
                          (Waits(action.Type, settings, own, knowledge) &&
                           IsPatient(data, action, follow.PathIsComplete));
            if (result.Stop || (isSame && own.HasPath)) continue;
            data.WaitEnd = 0;
            PathfindingRequest request = PathfindingRequestHelper::GetRequest(
                Entities(), _places, action.Type, settings.Team, own, knowledge);
            request.Taste = data.Taste;
            Entities().Add(agent, request);
        }
    }

    /// Who holds the point, or his team's gems, stands at his place and now and then takes another.
    bool Waits(ActionType action, const AIImmutableData& settings, const AIBaseKnowledgeData& own,
               const AIExtendedKnowledgeData& knowledge) const {
        return action == ActionType::StandIdle ||
               (action == ActionType::FallbackToSafetyGemMode &&
                PathfindingRequestHelper::HasReachedRefuge(Entities(), settings.Team, own, knowledge));
    }

    bool IsPatient(AIAgentData& data, const AIActionImmutableData& action, bool isWayDone) {
        double now = World().Time.ElapsedTime;
        glm::vec2 patience = action.Type == ActionType::StandIdle ? PatienceOnPoint : PatienceWithGems;
        // Another reason to wait where he does gives him no new patience.
        bool hasArrived = data.WaitEnd == 0 && (action.Id != data.PrevActionId || isWayDone);
        if (hasArrived) data.WaitEnd = now + _places.NextFloat(patience.x, patience.y);
        return now < data.WaitEnd;
    }

    // Seconds in one place, at least and at most
    static constexpr glm::vec2 PatienceOnPoint{6, 10};
    static constexpr glm::vec2 PatienceWithGems{2, 5}; ///< he is hunted

    /// One for all bots and all matches of the world: two of them never go to the same place.
    Random::Xorshift _places{0x57D4D609};
};
REGISTER_SYSTEM(AIActionPathfindingSystem);

} // namespace Quarvel::Gameplay::Core::Logic
