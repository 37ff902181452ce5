// Missiles fly at a target, rockets straight ahead. Both abilities launch a consumable from each of their
// slots.
#include "simulation/abilities/ability_system_base.h"
#include "simulation/abilities/launch_target_selection.h"
#include "simulation/abilities/missile_launch.h"
#include "simulation/framework/gameplay_tags.h"
#include "simulation/physics/explosion_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Launches a volley whenever an ability with these components is used.
template<class... TAbility>
class VolleyAbilitySystem : public AbilitySystemBase {
    void OnUpdate() final {
        for (auto [ability, settings, launch, use, cooldown, pool] :
             Entities()
                 .template Each<const AbilityImmutableData, const MissileLaunchImmutableData,
                                AbilityUseRequest, AbilityCooldownData, ConsumableEntitiesData,
                                With<ActiveAbilityData, TAbility...>>()) {
            // Until now the phase is None, and the systems that mark the hero or block its actions
            // pass over the request.
            use.Phase = EAbilityUsagePhase::Start;
            StartCooldown(cooldown, settings.Cooldown);
            // One consumable for each slot, or fewer with a small pool: 4 slots and 3 consumables
            // launch 3.
            int slots = static_cast<int>(launch.LaunchParams.size());
            MissileLaunchRequest volley =
                MissileLaunchUtils::CreateLaunchRequest(0, slots, launch, true, pool);
            // The request is put on only after this, and through a buffer, so what Prepare sets is
            // in place when the volley is launched.
            Prepare(ability, volley);
            CreateCommandBuffer().Add(ability, volley);
        }
    }

    virtual void Prepare(Entity ability, const MissileLaunchRequest& volley) = 0;
};

// Has to have run before MissileAbilitySystem reads the candidates, or that would aim by those of
// an earlier use.
class MissileTargetSelectionSystem : public LaunchTargetSelectionSystem<BasicMissileAbilityTag> {};
REGISTER_SYSTEM(MissileTargetSelectionSystem);

// The buffer is among the components because AimAtBestTarget reads it from the ability.
class MissileAbilitySystem : public VolleyAbilitySystem<BasicMissileAbilityTag, Buffer<TargetWithDistance>> {
    void Prepare(Entity ability, const MissileLaunchRequest&) override {
        MissileLaunchUtils::AimAtBestTarget(Entities(), ability);
    }
};
REGISTER_SYSTEM(MissileAbilitySystem);

class RocketLauncherAbilitySystem
    : public VolleyAbilitySystem<RocketLauncherAbilityTag, ExplosionFromCharacterData> {
    /// A rocket that is still flying leaves play first.
    void Prepare(Entity, const MissileLaunchRequest& volley) override {
        // The pool goes round, so a consumable whose turn has come may still be in flight from an
        // earlier volley.
        for (const MissileLaunchRequest::Entry& entry : volley.LaunchData)
            SetEntityEnabled(entry.LaunchEntity, false);
    }
};
REGISTER_SYSTEM(RocketLauncherAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
