#include "simulation/basics/controls.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/change_hero.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Gives players who aren't in play the hero they asked for; it comes with their next spawn.
class ChangePlayerHeroSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [player, data, request] :
             Entities().Each<const PlayerData, const ChangePlayerHeroRequestData>()) {
            if (!data.Active) ChangeHero(player, request.HeroNetworkId);
            ChangePlayerHeroRequestUtils::CompleteRequest(Entities(), player);
        }
    }

    void ChangeHero(Entity player, int heroNetworkId) {
        Entity hero = NetworkDataUtils::TryGetNetworkEntity(Entities(), heroNetworkId);
        if (!hero) {
            Log::Error("Character change request failed: no character with networkId {0} found",
                       heroNetworkId);
            return;
        }
        auto* controls = Entities().Find<ControllableEntityData>(player);
        Entity previous = controls ? controls->Entity : Entity();
        ControllableUtils::ReleaseControls(Entities(), player);
        // A player without a hero would never spawn again.
        if (!ControllableUtils::Posess(Entities(), player, hero) && previous)
            ControllableUtils::Posess(Entities(), player, previous);
    }
};
REGISTER_SYSTEM(ChangePlayerHeroSystem);

} // namespace Quarvel::Gameplay::Core::Logic
