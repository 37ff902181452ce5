// What any ability may have besides its purpose.
#include "foundation/contracts/match_params.h"
#include "simulation/abilities/ability_animation.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/physics/physics_material.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/hero_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

class AutomaticAbilityUseAuthoring : public AbilityAuthoring {
    float AutomaticUseTime = 0;

    void AddComponents(Baker& baker) override {
        // The authored time goes into the immutable part, while DurationData starts with its
        // defaults.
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
        // The three are matched by position, so they must stay in the order of the fields of
        // AbilityOwnerAnimationData.
        baker.Add(AbilityOwnerAnimationData{ToAnimationData(_usageStartParameters),
                                            ToAnimationData(_usageEndParameters),
                                            ToAnimationData(_triggerParams)});
    }

    FIELDS(AbilityOwnerAnimationAuthoring, _usageStartParameters, _usageEndParameters, _triggerParams);
};
REGISTER_CONTENT(AbilityOwnerAnimationAuthoring);

/// For the lobby: what the hero's collisions can do, from the lightest hit to the heaviest.
class CollisionDamageParamProvider : public SceneComponent, public IMatchAbilityParamProvider {
public:
    MatchParamType Type() const override { return MatchParamType::Damage; }
    // Pairs the least positive keys of both curves for the low end and the greatest for the high
    // end. Keys alone are read, so what a curve does between them has no influence, nor do
    // MinCollisionDamage and ImpulseMultCurve. A curve without a positive key gives 0 and brings
    // both ends to 0 before rounding.
    std::pair<float, float> GetValue(const IMatchHeroParamProvider& hero, int level) const override {
        auto [leastByMass, mostByMass] = GetPositiveKeyRange(_generalDamagePreset->Settings.MassDamageCurve);
        auto [leastBySpeed, mostBySpeed] =
            GetPositiveKeyRange(_generalDamagePreset->Settings.VelocityMultCurve);
        // Growth is linear in the level: 0.1 per level at level 5 gives 1.5, and level 0 leaves
        // the damage as it is.
        float growth = hero.BaseDamagePerLevel() * static_cast<float>(level) + 1;
        auto rounded = [](float damage) { return static_cast<float>(HeroUtils::GetRoundedValue(damage)); };
        // Rounding comes last, on the whole product: a mass key of 20, a speed key of 0.5 and a
        // growth of 1.5 make 15.
        return {rounded(leastBySpeed * leastByMass * growth), rounded(mostBySpeed * mostByMass * growth)};
    }

private:
    Ref<CollisionDamagePreset> _generalDamagePreset;

    FIELDS(CollisionDamageParamProvider, _generalDamagePreset);
};
REGISTER_CONTENT(CollisionDamageParamProvider);

} // namespace Quarvel::Gameplay::Core::Logic
