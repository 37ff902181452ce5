// Missiles fly at a target, rockets straight ahead. Both abilities launch a consumable from each of their
// slots.
#include "simulation/abilities/ability_system_base.h"
#include "simulation/abilities/missile_launch.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/health.h"
#include "simulation/combat/hero_tags.h"
#include "simulation/combat/target_selection.h"
#include "simulation/framework/gameplay_tags.h"
#include "simulation/framework/ownership.h"
#include "simulation/physics/explosion_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class MissileTargetSelectionSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        TargetSelectionUtils::Select(
            Entities(),
            Entities()
                .Each<With<Buffer<TargetWithDistance>, OwnerCharacterImmutableData, AbilityUseRequest,
                           ActiveAbilityData, BasicMissileAbilityTag, MissileLaunchImmutableData>>(),
            Entities().Each<With<AimTargetData, HpData, AbilityTargetTag>, Without<AimIgnoreTag>>(),
            {FilterOptions::CheckLineOfSight});
    }
};
REGISTER_SYSTEM(MissileTargetSelectionSystem);

/// Launches a volley whenever an ability with these components is used.
template<class... TAbility>
class VolleyAbilitySystem : public AbilitySystemBase {
    void OnUpdate() final {
        for (auto [ability, settings, launch, use, cooldown, pool] :
             Entities()
                 .template Each<const AbilityImmutableData, const MissileLaunchImmutableData,
                                AbilityUseRequest, AbilityCooldownData, ConsumableEntitiesData,
                                With<ActiveAbilityData, TAbility...>>()) {
            use.Phase = EAbilityUsagePhase::Start;
            StartCooldown(cooldown, settings.Cooldown);
            int slots = static_cast<int>(launch.LaunchParams.size());
            MissileLaunchRequest volley =
                MissileLaunchUtils::CreateLaunchRequest(0, slots, launch, true, pool);
            Prepare(ability, volley);
            CreateCommandBuffer().Add(ability, volley);
        }
    }

    virtual void Prepare(Entity ability, const MissileLaunchRequest& volley) = 0;
};

class MissileAbilitySystem : public VolleyAbilitySystem<BasicMissileAbilityTag, Buffer<TargetWithDistance>> {
    void Prepare(Entity ability, const MissileLaunchRequest&) override {
        if (!Entities().Has<AimConeData>(ability)) return;
        auto& candidates = Entities().Get<Buffer<TargetWithDistance>>(ability);
        auto best = std::ranges::find_if(candidates, [this](auto& found) { return CanAimAt(found.Target); });
        Entities().Get<MissileAimTargetData>(ability).Target =
            best == candidates.end() ? Entity() : best->Target;
    }

    bool CanAimAt(Entity target) {
        auto* hp = Entities().Find<HpData>(target);
        return hp && HpDataUtils::IsAlive(*hp) && !Entities().Has<InvisibleTag>(target);
    }
};
REGISTER_SYSTEM(MissileAbilitySystem);

class RocketLauncherAbilitySystem
    : public VolleyAbilitySystem<RocketLauncherAbilityTag, ExplosionFromCharacterData> {
    /// A rocket that is still flying leaves play first.
    void Prepare(Entity, const MissileLaunchRequest& volley) override {
        for (const MissileLaunchRequest::Entry& entry : volley.LaunchData)
            SetEntityEnabled(entry.LaunchEntity, false);
    }
};
REGISTER_SYSTEM(RocketLauncherAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
