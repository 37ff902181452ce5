/*
 * Turns the ability inputs of a step into use requests. An input names its ability by network id,
 * which is resolved to an entity and checked before a request is added and the use is noted in the
 * match log. An input that fails a check is dropped, and the loop goes on with the next one.
 */
#include "engine/time/frame_loop.h"
#include "foundation/logging/repeats.h"
#include "simulation/abilities/ability_utils.h"
#include "simulation/basics/controls.h"
#include "simulation/basics/entity_names.h"
#include "simulation/combat/match_log.h"
#include "simulation/io/input_system.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Players use the abilities of their heroes.
class AbilityInputSystem : public InputSystem {
    void OnUpdate() override {
        for (const IChangeAbilityInputComponent& input : Inputs<IChangeAbilityInputComponent>()) {
            Entity ability = FindAbility(input.AbilityNetworkId);
            if (!ability || !AbilityUtils::CanAbilityBeUsed(Entities(), ability)) continue;
            // The id comes with the input, so it may name somebody else's ability; without this
            // comparison a player could use it.
            if (Entities().Get<ActiveAbilityData>(ability).PlayerNetworkId != input.NetworkPlayerId) continue;
            AbilityUtils::AddUseRequest(Entities(), ability, true);
            LogUse(ability, input.NetworkPlayerId);
        }
    }

    Entity FindAbility(int networkId) {
        Entity entity = NetworkDataUtils::TryGetNetworkEntity(Entities(), networkId);
        if (entity && Entities().Has<AbilityImmutableData>(entity)) return entity;
        // Each kind of failure has its own counter, and a line is written only if that counter
        // answers true for the current time.
        if ((entity ? _others : _missing).Count(MainLoop().Clock.Time))
            Log::Plain("Can't activate ability with {0} networkId: {1}", networkId,
                       entity ? "entity " + EntityUtils::GetDebugName(Entities(), entity) + " is not ability"
                              : "no entity found");
        return {};
    }

    void LogUse(Entity ability, int playerNetworkId) {
        Entity player = NetworkDataUtils::TryGetNetworkEntity(Entities(), playerNetworkId);
        Entity level = EnvironmentUtils::GetEnvironmentEntity(Entities());
        // The request has been added by now, so a missing player or level costs the log entry but
        // not the use.
        if (!player || !level) return;
        Entity hero = Entities().Get<ControllableEntityData>(player).Entity;
        MatchLogInfoUtils::AddUseAbility(Entities(), level, hero, ability);
    }

    Repeats _missing, _others; ///< that somebody has asked for
};
REGISTER_SYSTEM(AbilityInputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
