/*
 * At the start of the game, gives bot agents that have an owning player a time of their own: now,
 * plus the owner's respawn time if he has one, plus a random delay between the limits in the
 * singleton. Without that singleton nothing is added.
 */
#include "simulation/basics/ownership.h"
#include "simulation/bots/agent_data.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/game_start_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Bots don't all start running in the same moment.
class GameStartAIInputDelayInitSystem : public GameStartSystemBase {
    void OnGameStart() override {
        auto* delay = Entities().FindSingleton<AIBlockInputInitData>();
        if (!delay) return;
        // Copied into a list first, because adding a component inside the loop changes what the
        // query runs over.
        for (Entity agent : Entities().Each<With<AIAgentData, OwnerPlayerEntityData>>().ToList()) {
            auto* respawn = Entities().Find<RespawnData>(Entities().Get<OwnerPlayerEntityData>(agent).Entity);
            double spawnTime = World().Time.ElapsedTime + (respawn ? respawn->Time : 0);
            Entities().Add(agent, AIBlockInputData{static_cast<float>(spawnTime) +
                                                   Random::Range(delay->Min, delay->Max)});
        }
    }
};
REGISTER_SYSTEM(GameStartAIInputDelayInitSystem);

} // namespace Quarvel::Gameplay::Core::Logic
