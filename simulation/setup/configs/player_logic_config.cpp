/*
 * Sets up a player entity together with a second entity for its match log. Bake adds empty input,
 * control and statistics data; Init adds identity, team and first hero from the match data, and
 * registers the player's ids with the storage.
 */
#include "foundation/configs/player_configs.h"
#include "simulation/basics/controls.h"
#include "simulation/basics/entity_creation.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/match_log.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/logic_config.h"
#include "simulation/heroes/change_hero.h"
#include "simulation/shared/player_data.h"

namespace Quarvel::Gameplay::Core::Logic {

using EntityCreationUtils::AddSwitchedOff;

class PlayerLogicConfig : public BaseLogicConfig<PlayerConfig::InitData> {
    void Bake(Baker& baker) override {
        BaseLogicConfig::Bake(baker);
        baker.Add<PlayerData>();
        baker.Add<PlayerInputData>();
        baker.Add<ControllableEntityData>();
        baker.Add<PlayerBattleStatsData>();
        // Present from the start but off, as no change of hero has been requested yet.
        AddSwitchedOff<ChangePlayerHeroRequestData>(baker.Entities, baker.Self());
    }

    bool Init(const PlayerConfig::InitData& data, const NewEntity& player,
              ILogicComponentStorage& storage) override {
        CommandBuffer& commands = *player.Buffer;
        const StartPlayerData& start = data.Player;
        // Every player gets the component, and its enabled state tells bots from people. It has to
        // be added before that state can be set.
        player.Add<BotPlayer>();
        commands.SetEnabled<BotPlayer>(player.Entity, start.IsBot);
        AddSwitchedOff<SyncRespawnData>(commands, player.Entity);
        player.Add(FirstSpawnHeroData{start.FirstPeekHeroId});
        storage.BindPlayerId(start.PlayerMatchId, data.NetworkId);

        // The log is created before PlayerImmutableData, which keeps a reference to it, and has a
        // network id of its own.
        Entity log = EntityCreationUtils::CreateEntity(player.Scene(), commands);
        commands.Add(log, NetworkData{data.PlayerLogNetworkId});
        MatchLogInfoUtils::Init(commands, log);

        player.Add(PlayerImmutableData{start.PlayerMatchId, start.PlayerId, log});
        player.Add(NetworkData{data.NetworkId});
        player.Add(TeamData{start.Team});
        // A match id of 3 gives Player_3.
        player.Add(EntityNameInitializationData{fmt::format("Player_{0}", start.PlayerMatchId)});
        player.Add(EntityTypeData{EGameplayEntityType::Player});
        return true;
    }
};
REGISTER_CONTENT(PlayerLogicConfig);

} // namespace Quarvel::Gameplay::Core::Logic
