#include "simulation/basics/controls.h"
#include "simulation/basics/ownership.h"
#include "simulation/bots/agent_data.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/player_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Says when a bot decides anew, and lets it play for players who have lost their connection.
class AIManagmentAgentSystem : public QuarvelAISystemBase, public IConnectHandlerSystem {
public:
    void SetStatus(int playerId, bool connected) override {
        for (Entity agent : Entities().Each<With<AIAgentData>, IncludeDisabled, AnyEnabledState>().ToList()) {
            auto* owner = Entities().Find<OwnerPlayerEntityData>(agent);
            auto* player = owner ? Entities().Find<PlayerImmutableData>(owner->Entity) : nullptr;
            if (!player || player->MatchId != playerId) continue;
            SetEntityEnabled(agent, !connected);
            Entities().SetEnabled<BotPlayer>(owner->Entity, !connected);
            auto* input = Entities().Find<PlayerInputData>(owner->Entity);
            if (!connected && input) input->Active = true;
            // A client sends only changes, so a stick at rest would never end the bot's last run.
            if (connected && input) input->Movement = glm::vec2(0);
        }
    }

private:
    void OnUpdate() override {
        for (auto [agent, owner, own, data] :
             Entities().Each<const OwnerPlayerEntityData, const AIBaseKnowledgeData, AIAgentData>()) {
            bool isAlive = IsAlive(owner.Entity, own);
            bool wasAlive = Entities().IsEnabled<AIResultInputData>(agent);
            Entities().SetEnabled<AIResultInputData>(agent, isAlive);
            if (!isAlive) continue;
            if (!wasAlive || data.Taste == 0) data.Taste = Random::Range(1, INT32_MAX);
            data.NextAbilityUseTimeout -= DeltaTime();
            data.NextActionUseTimeout = own.HasPath ? data.NextActionUseTimeout - DeltaTime() : 0;
            bool isDecisionDue = data.NextActionUseTimeout <= 0 || data.NextAbilityUseTimeout <= 0;
            Entities().SetEnabled<AIExtendedKnowledgeData>(agent, isDecisionDue);
        }
    }

    /// While its player waits to come back, a bot still remembers the health that its hero had.
    bool IsAlive(Entity player, const AIBaseKnowledgeData& own) const {
        return own.HealthPercent > 0 && !Entities().IsEnabled<RespawnData>(player);
    }

    void CleanupInternal() override {
        for (Entity settings : Entities().Each<With<AiGlobalMatchSettings>, IncludeDisabled>().ToList())
            Entities().Destroy(settings);
    }
};
REGISTER_SYSTEM(AIManagmentAgentSystem);

} // namespace Quarvel::Gameplay::Core::Logic
