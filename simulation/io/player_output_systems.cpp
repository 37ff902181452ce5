/*
 * Shows the state of players, their respawns and taunts, and reports what has jumped. The player's
 * state is put out anew in each step, while the rest are events that are used up once shown: the
 * connected players are taken out of their set, SyncRespawnData is disabled, the taunt request is
 * removed and the list of jumps is cleared.
 */
#include <set>

#include "simulation/basics/controls.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/output_system.h"
#include "simulation/shared/player_data.h"
#include "simulation/shared/taunt_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Whether a player is in play, and else how long he waits.
class PlayerOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [player, data] : Entities().Each<const PlayerData, With<NetworkData>>()) {
            auto& output = Output<IPlayerOutputComponent>(player);
            auto* respawn = Entities().Find<RespawnData>(player);
            // Active goes before everything else, so a player in play shows as live even if he has
            // RespawnData.
            if (data.Active) {
                output.Set<"State">(PlayerState::Live);
            } else if (respawn) {
                output.Set<"State">(respawn->FirstSpawn ? PlayerState::FirstSpawn : PlayerState::Respawn);
                // The time may have run below 0 before the player is back in play, and 0 is shown
                // then.
                output.Set<"RespawnTime">(Math::ToInt(Math::Max(respawn->Time, 0)));
            } else {
                output.Set<"State">(PlayerState::Wait);
            }
            output.Set<"IsNearObjective">(data.IsNearObjective);
        }
    }
};
REGISTER_SYSTEM(PlayerOutputSystem);

/// Which way a player faces after a spawn, and when he comes back to a match that he is in.
class RespawnOutputSystem : public OutputSystem, public IConnectHandlerSystem {
public:
    void SetStatus(int playerId, bool connected) override {
        // Only connecting matters, and the set makes several connections of one player before the
        // next step count once.
        if (connected) _statusPlayers.insert(playerId);
    }

private:
    void OnUpdate() override {
        // Takes the set and leaves an empty one. An id that fits no player below is dropped and
        // not kept for later.
        auto connected = std::exchange(_statusPlayers, {});
        for (auto [player, wanted, data] : Entities()
                                               .Each<const PlayerInputData, const PlayerImmutableData,
                                                     With<RespawnData, NetworkData>, AnyEnabledState>()) {
            // Only for those who aren't waiting for a respawn: their RespawnData is there but
            // disabled. They get the rotation that they want now, so that they come back facing
            // the way they did.
            if (connected.contains(data.MatchId) && !Entities().IsEnabled<RespawnData>(player))
                Output<IRespawnOutputComponent>(player).Set<"RespawnRotation">(wanted.Rotation);
        }
        // Runs after the loop above, so the rotation of a real spawn wins if both apply to a
        // player.
        for (auto [player, spawn] : Entities().Each<const SyncRespawnData, With<NetworkData>>()) {
            auto& output = Output<IRespawnOutputComponent>(player);
            output.Set<"RespawnRotation">(spawn.RespawnRotation);
            output.Set<"RespawnCounter">(spawn.RespawnCounter);
            // Shows each spawn once. The component stays on the player and has to be enabled again
            // for the next one.
            Entities().SetEnabled<SyncRespawnData>(player, false);
        }
    }

    std::set<int> _statusPlayers; ///< who has connected since the last step, by the ids of their connections
};
REGISTER_SYSTEM(RespawnOutputSystem);

class TauntOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [player, taunt] :
             Entities().Each<const TauntRequestData, With<NetworkData, PlayerData>>()) {
            Output<ITauntOutputComponent>(player).Set<"TauntId">(taunt.Id);
            Entities().Remove<TauntRequestData>(player);
        }
    }
};
REGISTER_SYSTEM(TauntOutputSystem);

/// Views must not blend the way of what has jumped.
class TeleportationOutputSystem : public QuarvelSystemBase, public ITeleportHandlerSystem {
public:
    void Init(ILogicTeleport* handler) override { _teleportHandler = handler; }

private:
    void OnUpdate() override {
        // Jumps reach this list in two ways: put there beforehand, or added below for entities
        // with TeleportationTag. The tag isn't removed here, so an entity is reported in each step
        // in which it has it.
        auto& jumps = Entities().GetSingleton<Buffer<SyncTeleportationOutput>>();
        for (auto [entity, id] :
             Entities().Each<const NetworkData, With<TeleportationTag>, IncludeDisabled>())
            jumps.push_back({id.Id});
        for (const SyncTeleportationOutput& jump : jumps)
            _teleportHandler->Teleportation(jump.Id);
        jumps.clear();
    }

    ILogicTeleport* _teleportHandler = nullptr;
};
REGISTER_SYSTEM(TeleportationOutputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
