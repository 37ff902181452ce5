// What all of a match's entities get, once they are linked.
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/effect_data.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/match_entities.h"
#include "simulation/shared/player_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class NetworkEntitiesInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        NetworkDataUtils::CacheNetworkEntities(
            Entities(), Entities().Each<With<NetworkData>, IncludeDisabled>().ToList());
    }
};
REGISTER_SYSTEM(NetworkEntitiesInitializationSystem);

/// Everything that the players know of can ask them for effects.
class EffectsInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [entity, network] : Entities().Each<const NetworkData, IncludeDisabled>()) {
            Entities().GetOrAdd<Buffer<StopEffectData>>(entity);
            Entities().GetOrAdd<Buffer<PlayEffectData>>(entity);
            Entities().GetOrAdd<Buffer<PlayWorldEffectData>>(entity);
        }
    }
};
REGISTER_SYSTEM(EffectsInitializationSystem);

/// Bots keep the respawn time of the level.
class PlayerRespawnTimeOverrideInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        auto* time = Entities().FindSingleton<PlayerRespawnTimeOverride>();
        if (!time) return;
        for (auto [player, data] : Entities().Each<const PlayerData, Without<BotPlayer>>())
            Entities().Add(player, *time);
    }
};
REGISTER_SYSTEM(PlayerRespawnTimeOverrideInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
