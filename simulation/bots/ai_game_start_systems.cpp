/*
 * Gives agents their first times when the match starts: one until which their input is held back,
 * and one for their first taunt. Both are counted from the moment the hero spawns, not from the
 * start of the match, and each needs its settings in the level, without which nothing is added.
 */
#include "simulation/basics/ownership.h"
#include "simulation/bots/agent_data.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/game_start_system_base.h"
#include "simulation/shared/taunt_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class AIGameStartSystemBase : public GameStartSystemBase {
protected:
    /// When its hero comes into play, in seconds of the match.
    double SpawnTime(Entity agent) const {
        auto* respawn = Entities().Find<RespawnData>(Entities().Get<OwnerPlayerEntityData>(agent).Entity);
        return World().Time.ElapsedTime + (respawn ? respawn->Time : 0);
    }
};

/// Bots don't all start running in the same moment.
class GameStartAIInputDelayInitSystem : public AIGameStartSystemBase {
    void OnGameStart() override {
        auto* delay = Entities().FindSingleton<AIBlockInputInitData>();
        if (!delay) return;
        // Listed first, because adding a component changes what is being iterated. With a spawn at
        // 5 seconds and a delay of 0.2 to 0.8, the agent's input begins between 5.2 and 5.8.
        for (Entity agent : Entities().Each<With<AIAgentData, OwnerPlayerEntityData>>().ToList())
            Entities().Add(agent, AIBlockInputData{static_cast<float>(SpawnTime(agent)) +
                                                   Random::Range(delay->Min, delay->Max)});
    }
};
REGISTER_SYSTEM(GameStartAIInputDelayInitSystem);

/// Their first taunt comes some time after the start, too.
class AITautUsageGameStartSystem : public AIGameStartSystemBase {
    static constexpr std::uint32_t Seed = 0x98D96A9F;

    void OnGameStart() override {
        auto* found = Entities().FindSingleton<AITauntUsageData>();
        if (!found) return;
        // Copied before the loop, which puts the same component on every agent: from then on it is
        // no singleton, and the pointer may no longer hold.
        AITauntUsageData usage = *found;
        Random::Xorshift random(Seed);
        for (Entity agent :
             Entities().Each<With<OwnerPlayerEntityData, AIAgentData, AIImmutableData>>().ToList()) {
            const float rest = random.NextFloat(usage.MinUseTime, usage.MaxUseTime);
            Entities().Add(agent, AINextTimeTauntUseData{SpawnTime(agent) + rest});
            Entities().Add(agent, usage);
        }
    }
};
REGISTER_SYSTEM(AITautUsageGameStartSystem);

} // namespace Quarvel::Gameplay::Core::Logic
