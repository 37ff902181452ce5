// What bots should know of an ability, and of a body on their maps.
#include "simulation/basics/entities.h"
#include "simulation/bots/ability_usage_data.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/navigation/influence_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class AIAbilityUsageAuthoring : public SceneComponent {
    float _abilityRange = 0;
    float _useChance = 1;
    bool _useAttackValuesForAbility = false;
    float _attackAngle = 60;
    float _minAttackRadius = 5; ///< below the weapon's range
    bool _forceAiUsage = false; ///< designers may ask for it, but bots always weigh the situation

    void Bake(Baker& baker) override {
        // A component that is switched off leaves the ability without AIAbilityUsageData, rather
        // than with default values.
        if (!IsEnabled()) return;
        // Designated initializers must follow the order in which AIAbilityUsageData declares its
        // fields, which is why the range comes last here though it is authored first.
        baker.Add(AIAbilityUsageData{.UseChance = _useChance,
                                     .UseAttackValuesForAbility = _useAttackValuesForAbility,
                                     .AttackAngle = _attackAngle,
                                     .MinAttackRadius = _minAttackRadius,
                                     .AbilityRange = _abilityRange});
    }

    FIELDS(AIAbilityUsageAuthoring, _abilityRange, _useChance, _useAttackValuesForAbility, _attackAngle,
           _minAttackRadius, _forceAiUsage);
};
REGISTER_CONTENT(AIAbilityUsageAuthoring);

class AIInfluenceAgentAuthoring : public BakedAuthoring {
    struct InfluenceSettings {
        InfluenceType Type = InfluenceType::Influence;
        float Radius = 0;
        // The type is qualified because the field has the same name and would otherwise hide it.
        Engine::Curve Curve;
        float Value = 0;
        FIELDS(InfluenceSettings, Type, Radius, Curve, Value);
    };
    std::vector<InfluenceSettings> _influenceSettings;

    void AddComponents(Baker& baker) override {
        // The buffer is there even when no influence is authored; it is then empty.
        auto& patterns = baker.AddBuffer<InfluencePatternInitData>();
        for (const InfluenceSettings& settings : _influenceSettings) {
            // One pattern for each authored entry, in the same order. Value isn't a part of the
            // pattern by itself but goes into the sampled curve, so the pattern consists of type,
            // radius and curve.
            patterns.push_back(
                {settings.Type, settings.Radius, SampledAnimationCurve(settings.Curve, settings.Value)});
        }
    }

    FIELDS(AIInfluenceAgentAuthoring, _influenceSettings);
};
REGISTER_CONTENT(AIInfluenceAgentAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
