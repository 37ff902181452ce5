// What any ability may have besides its purpose.
#include "foundation/contracts/match_params.h"
#include "foundation/editor/editor_data_storage.h"
#include "simulation/abilities/ability_animation.h"
#include "simulation/abilities/switch_ability_data.h"
#include "simulation/physics/physics_material.h"
#include "simulation/setup/authoring/baked_authoring.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/hero_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

class AutomaticAbilityUseAuthoring : public AbilityAuthoring {
    float AutomaticUseTime = 0;

    void AddComponents(Baker& baker) override {
        baker.Add(AutomaticAbilityUseImmutableData{AutomaticUseTime});
        baker.Add<DurationData>();
    }

    FIELDS(AutomaticAbilityUseAuthoring, AutomaticUseTime);
};
REGISTER_CONTENT(AutomaticAbilityUseAuthoring);

class AbilityOwnerAnimationAuthoring : public AbilityAuthoring {
    AnimationParameterSettings _usageStartParameters;
    AnimationParameterSettings _usageEndParameters;
    AnimationParameterSettings _triggerParams;

    void AddComponents(Baker& baker) override {
        using AnimationParameterSettingsHelper::ToAnimationData;
        baker.Add(AbilityOwnerAnimationData{ToAnimationData(_usageStartParameters),
                                            ToAnimationData(_usageEndParameters),
                                            ToAnimationData(_triggerParams)});
    }

    FIELDS(AbilityOwnerAnimationAuthoring, _usageStartParameters, _usageEndParameters, _triggerParams);
};
REGISTER_CONTENT(AbilityOwnerAnimationAuthoring);

class SwitchAbilityAuthoring : public AbilityAuthoring {
public:
    struct AbilityPair {
        int FirstAbilityId = 0;
        int SecondAbilityId = 0;
        FIELDS(AbilityPair, FirstAbilityId, SecondAbilityId);

        static PickList GetAbilitiesDropdown() {
            return EditorDropdownHelper::GetEntityIdsDropdown(EntityType::Ability);
        }
    };

private:
    float SwitchDuration = 1;
    AnimationParameterSettings _animationSettings;
    std::vector<AbilityPair> _abilities;

    void AddComponents(Baker& baker) override {
        SwitchAbilityInitializationData data{
            SwitchDuration, {}, AnimationParameterSettingsHelper::ToAnimationData(_animationSettings)};
        for (const AbilityPair& pair : _abilities)
            data.AbilityIds.Add({pair.FirstAbilityId, pair.SecondAbilityId});
        baker.Add(data);
    }

    FIELDS(SwitchAbilityAuthoring, SwitchDuration, _animationSettings, _abilities);
};
REGISTER_CONTENT(SwitchAbilityAuthoring);

/// For the lobby: what the hero's collisions can do, from the lightest hit to the heaviest.
class CollisionDamageParamProvider : public SceneComponent, public IMatchAbilityParamProvider {
public:
    MatchParamType Type() const override { return MatchParamType::Damage; }
    std::pair<float, float> GetValue(const IMatchHeroParamProvider& hero, int level) const override {
        auto [leastByMass, mostByMass] = GetPositiveKeyRange(_generalDamagePreset->Settings.MassDamageCurve);
        auto [leastBySpeed, mostBySpeed] =
            GetPositiveKeyRange(_generalDamagePreset->Settings.VelocityMultCurve);
        float growth = hero.BaseDamagePerLevel() * static_cast<float>(level) + 1;
        auto rounded = [](float damage) { return static_cast<float>(HeroUtils::GetRoundedValue(damage)); };
        return {rounded(leastBySpeed * leastByMass * growth), rounded(mostBySpeed * mostByMass * growth)};
    }

private:
    Ref<CollisionDamagePreset> _generalDamagePreset;

    FIELDS(CollisionDamageParamProvider, _generalDamagePreset);
};
REGISTER_CONTENT(CollisionDamageParamProvider);

} // namespace Quarvel::Gameplay::Core::Logic
