#include "simulation/abilities/ability_timers.h"
#include "simulation/abilities/ability_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/health.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// The component stays for the rest of the step in which its time is over.
template<class T>
class CountdownSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [entity, data] : Entities().template Each<T>()) {
            data.Timer -= DeltaTime();
            if (data.Timer <= 0) CreateCommandBuffer().template Remove<T>(entity);
        }
    }
};

class ActiveTimerSystem : public CountdownSystem<ActiveTimerData> {};
REGISTER_SYSTEM(ActiveTimerSystem);

class DelayedActivationSystem : public CountdownSystem<DelayedActivationData> {};
REGISTER_SYSTEM(DelayedActivationSystem);

/// Uses abilities that nobody has to press, as soon as they can be used. It never happens when their hero
/// dies or they go out of play first.
class AutomaticAbilityUseSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [ability, data, owner] :
             Entities()
                 .Each<AutomaticAbilityUseActiveData, const OwnerCharacterImmutableData,
                       With<AbilityCooldownData, AbilityImmutableData>>()) {
            CommandBuffer& commands = CreateCommandBuffer();
            if (Entities().Has<ActiveAbilityData>(ability) &&
                HpDataUtils::IsAlive(Entities(), owner.Entity)) {
                data.Timer -= DeltaTime();
                if (data.Timer >= 0 || !TryUse(commands, data.AbilityNetworkId)) continue;
            }
            commands.Remove<AutomaticAbilityUseActiveData>(ability);
        }
    }

    bool TryUse(CommandBuffer& commands, int networkId) {
        Entity ability = NetworkDataUtils::TryGetNetworkEntity(Entities(), networkId);
        if (!ability || !AbilityUtils::CanAbilityBeUsed(Entities(), ability)) return false;
        AbilityUtils::AddUseRequest(commands, ability, false);
        return true;
    }
};
REGISTER_SYSTEM(AutomaticAbilityUseSystem);

} // namespace Quarvel::Gameplay::Core::Logic
