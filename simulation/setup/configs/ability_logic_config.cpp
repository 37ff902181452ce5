/*
 * Sets up an ability entity in two steps. Bake adds what doesn't depend on the match: an active
 * cooldown, a switched-off enabled tag, restrictions and a trigger buffer. Init adds the ids from
 * the match data, and the cooldown, stacks and ultimate charge from the AbilityConfig on the same
 * object. Both steps ask whether the object is a weapon.
 */
#include "foundation/characters/weapon.h"
#include "foundation/configs/player_configs.h"
#include "simulation/basics/entity_creation.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/teams.h"
#include "simulation/framework/logic_config.h"
#include "simulation/shared/ability_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class AbilityLogicConfig : public BaseLogicConfig<AbilityConfig::InitData> {
    struct ActionsBlockSettings {
        bool IsEnabled = true;
        AbilityBlockSettings ActivationBlockSettings{0.5f, 0.5f, 0.5f};
        AbilityBlockSettings DeactivationBlockSettings;
        FIELDS(ActionsBlockSettings, IsEnabled, ActivationBlockSettings, DeactivationBlockSettings);
    };

    AbilityExecutionParams _abilityExecutionParams;
    bool _isChanged = false; ///< something else than a respawn puts it into play
    // Makes a difference only when _isChanged is set.
    bool _respawnActive = false;
    ActionsBlockSettings _actionsBlockSettings;

    // Decided by what else is on the object, so adding or removing a weapon authoring component
    // changes both Bake and Init.
    bool IsWeapon() const { return Object().Find<IWeaponAuthoring>(); }

    void Bake(Baker& baker) override {
        BaseLogicConfig::Bake(baker);
        baker.Add(AbilityCooldownData{.IsActive = true});
        EntityCreationUtils::AddSwitchedOff<EnabledStateTag>(baker.Entities, baker.Self());
        baker.Add<AbilityUsageRestrictionData>();
        baker.AddBuffer<AbilityUsageTrigger>();
        // Weapons go without SyncAbilityData.
        if (!IsWeapon()) baker.Add<SyncAbilityData>();
    }

    bool Init(const AbilityConfig::InitData& data, const NewEntity& ability,
              ILogicComponentStorage&) override {
        auto* config = Object().Find<AbilityConfig>();
        // Bound by position: both block settings have the same type, so swapping these fields in
        // the struct would still compile and would exchange activation and deactivation.
        const auto& [isEnabled, activation, deactivation] = _actionsBlockSettings;
        ability.Add(NetworkData{data.NetworkId});
        // The fifth value is true with the default flags, false when only _isChanged is set, and
        // true again when _respawnActive is set too.
        ability.Add(AbilityImmutableData{data.HeroNetworkId,
                                         data.AbilityId,
                                         config->GetCooldown(),
                                         IsWeapon(),
                                         !_isChanged || _respawnActive,
                                         {isEnabled, activation, deactivation},
                                         _abilityExecutionParams});
        // A count of 0 leaves out both stack components; a count of 1 already adds them. This test
        // and the one for ultimates are independent, so an ability can have both sets.
        if (config->GetStackCount() >= 1) {
            ability.Add(StackImmutableData{config->GetStackCount(), config->GetStackCooldown()});
            ability.Add(StackDynamicData{config->GetStartStackCount(), 0});
        }
        if (config->UltimateAbility()) {
            // Authored in percent.
            ability.Add(UltimateAbilityImmutableData{config->ChargePerSecond() / 100,
                                                     config->ChargePerDamage() / 100,
                                                     config->ChargeAvailableWhileCooldown()});
            ability.Add<UltimateAbilityDynamicData>();
        }
        ability.Add(EntityUtils::InitialName(Object().Name));
        ability.Add(EntityTypeData{EGameplayEntityType::Ability});
        return true;
    }

    FIELDS(AbilityLogicConfig, _abilityExecutionParams, _isChanged, _respawnActive, _actionsBlockSettings);
};
REGISTER_CONTENT(AbilityLogicConfig);

} // namespace Quarvel::Gameplay::Core::Logic
