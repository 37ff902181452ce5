/*
 * Completes abilities and weapons with data derived from components they already have. One system
 * gives abilities that carry a speed, aim speed or attack range buff two buffers, for targets and
 * for their disposal; the other copies a collision filter from the aim cone to the aim logic.
 */
#include "simulation/combat/aim_data.h"
#include "simulation/combat/buff_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/ability_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// An ability with buffs can be told whom to give them to.
class AbilityBuffInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (Entity ability : Entities().Each<With<AbilityImmutableData>, IncludeDisabled>().ToList()) {
            // One kind of buff is enough, and an ability with several still gets a single pair of
            // buffers.
            if (!HasAny<HeroSpeedBuffImmutableData, HeroAimSpeedBuffImmutableData,
                        AttackRangeBuffImmutableData>(ability))
                continue;
            Entities().Add<Buffer<AbilityBuffTargetData>>(ability);
            Entities().Add<Buffer<AbilityBuffTargetDisposeData>>(ability);
        }
    }

    template<class... Ts>
    bool HasAny(Entity entity) const {
        return (Entities().Has<Ts>(entity) || ...);
    }
};
REGISTER_SYSTEM(AbilityBuffInitializationSystem);

/// What hides a target hides it from the shots too.
class WeaponAbilityInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [weapon, cone, logic] : Entities().Each<const AimConeData, AimLogicData>())
            logic.TargetCheckCollisionFilter = cone.RaycastCollisionFilter;
    }
};
REGISTER_SYSTEM(WeaponAbilityInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
