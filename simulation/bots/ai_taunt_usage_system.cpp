#include "simulation/basics/ownership.h"
#include "simulation/bots/agent_data.h"
#include "simulation/bots/knowledge_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/player_data.h"
#include "simulation/shared/taunt_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Where the level wants them to, bots taunt now and then.
class AITauntUsageSystem : public QuarvelAISystemBase {
    /// By slot.
    enum Sign { WellPlayed, TooEasy, Oops, ComeOn, ThankYou };

    void OnUpdate() override {
        CommandBuffer& commands = CreateCommandBuffer();
        double now = World().Time.ElapsedTime;
        // The result is switched off while the hero is dead.
        for (auto [agent, owner, usage, own, knowledge] :
             Entities()
                 .Each<const OwnerPlayerEntityData, const AITauntUsageData, const AIBaseKnowledgeData,
                       const AIExtendedKnowledgeData, With<AIAgentData, AIResultInputData>>()) {
            if (IsThreat(knowledge.SelectedTarget) || IsThreat(knowledge.PotentialTarget)) continue;
            auto* next = Entities().Find<AINextTimeTauntUseData>(agent);
            if (!IsEntityEnabled(agent) || (next && next->Time > now)) continue;
            if (!Entities().IsEnabled<BotPlayer>(owner.Entity)) continue;
            std::optional<Sign> sign = ChooseSign(own, knowledge);
            if (!sign) continue;
            commands.Add(agent,
                         AINextTimeTauntUseData{now + _random.NextFloat(usage.MinUseTime, usage.MaxUseTime)});
            commands.Add(owner.Entity, TauntRequestData{*sign});
        }
    }

    /// Who could shoot at him before the sign is gone.
    static bool IsThreat(const AICharacterData& enemy) {
        constexpr float Near = 16; // metres
        return enemy.Entity && (enemy.IsVisible || enemy.Distance < Near);
    }

    /// None when there is nothing to say: he waits for his moment.
    static std::optional<Sign> ChooseSign(const AIBaseKnowledgeData& own,
                                          const AIExtendedKnowledgeData& knowledge) {
        constexpr float Near = 8; // metres
        // Hurt, or at home again
        if (own.HealthPercent < 0.5f || knowledge.DistanceToAllyBase < Near) return Oops;
        bool isAhead = knowledge.Objective.IsUnderControl || knowledge.GemMode.IsAllyOvertime;
        bool hasWonFight = knowledge.AllyTeamCount > knowledge.EnemyTeamCount;
        if (isAhead && hasWonFight) return TooEasy;
        if (knowledge.ClosestAlly.Distance < Near) return ThankYou;
        if (isAhead) return ComeOn;
        return hasWonFight ? std::optional(WellPlayed) : std::nullopt;
    }
};
REGISTER_SYSTEM(AITauntUsageSystem);

} // namespace Quarvel::Gameplay::Core::Logic
