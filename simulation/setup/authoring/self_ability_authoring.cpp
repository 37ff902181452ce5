// Abilities that move their own hero or change him.
#include "foundation/configs/player_configs.h"
#include "foundation/contracts/match_params.h"
#include "simulation/combat/health_data.h"
#include "simulation/hazards/collision_damage.h"
#include "simulation/movement/blink_data.h"
#include "simulation/movement/damage_self_data.h"
#include "simulation/movement/force_wave_data.h"
#include "simulation/movement/gravity_lift_data.h"
#include "simulation/movement/invincibility_ability_data.h"
#include "simulation/movement/invisible_ability_data.h"
#include "simulation/movement/jetpack_data.h"
#include "simulation/movement/jump_pad_data.h"
#include "simulation/movement/turn_to_ball_data.h"
#include "simulation/physics/physics_material.h"
#include "simulation/setup/authoring/baked_authoring.h"
#include "simulation/setup/authoring/component_authoring.h"
#include "simulation/setup/logic_config.h"
#include "simulation/setup/presets/collision_filter_preset.h"
#include "simulation/shared/hero_utils.h"
#include "simulation/shared/ragdoll_data.h"

namespace Quarvel::Gameplay::Core::Logic {

// Bakes the abilities with which a hero moves himself, heals, hides or becomes a ball. The
// movement abilities load plain numbers straight into _data, while curves and filter presets are
// kept in members of their own; AddComponents converts these into _data and then adds it, with a
// separate component where state changes in play. Two abilities also report a damage or healing
// range computed from the settings they hold. The ball is set up in two places: the ability bakes
// its settings, and a component on the ball itself prepares health and knockdown and links it to
// its hero.
class BlinkAbilityAuthoring : public AbilityAuthoring {
    BlinkAbilityImmutableData _data{.BlinkMaxHeight = 10};
    Ref<CollisionFilterPreset> _staticFilterPreset; ///< without one, everything is ground

    void AddComponents(Baker& baker) override {
        // Written into _data itself, but derived anew from the preset on each bake, so an earlier
        // result can't linger.
        _data.LayersFilter = CollisionFilterUtils::ToCollisionFilterOrDefault(_staticFilterPreset);
        baker.Add(_data);
        // The filter starts explicitly at Zero, not at the default that a missing preset gives
        // above.
        baker.Add(BlinkAbilityDynamicData{.CollisionFilter = CollisionFilter::Zero()});
    }

    FIELDS(BlinkAbilityAuthoring, FIELD_AS(_data.BlinkTime, "_blinkTime"),
           FIELD_AS(_data.BlinkDistance, "_blinkDistance"), FIELD_AS(_data.BlinkMaxHeight, "_blinkMaxHeight"),
           FIELD_AS(_data.ControlsLossDuration, "_controlsLossDuration"), _staticFilterPreset);
};
REGISTER_CONTENT(BlinkAbilityAuthoring);

class JetpackFlyAbilityAuthoring : public AbilityAuthoring {
    JetpackFlyImmutableData _data;
    Curve _jumpCurve;

    void AddComponents(Baker& baker) override {
        // The curve is no part of the saved fields of _data; it reaches the component only through
        // this line, which has to come before the data is added.
        _data.JumpCurve = SampledAnimationCurve(_jumpCurve);
        baker.Add(_data);
        // Flying and sliding share this state type, while their tuning is held in two different
        // ones. A change to the state affects both.
        baker.Add<JetpackDynamicData>();
    }

    FIELDS(JetpackFlyAbilityAuthoring, FIELD_AS(_data.JumpDirection, "_jumpDirection"),
           FIELD_AS(_data.JumpForce, "_jumpForce"), FIELD_AS(_data.JumpTime, "_jumpForceDuration"),
           FIELD_AS(_data.HorizontalForceDependsOnMovementVelocity,
                    "_horizontalForceDependsOnMovementVelocity"),
           _jumpCurve, FIELD_AS(_data.ControlsLossDuration, "_controlsLossDuration"));
};
REGISTER_CONTENT(JetpackFlyAbilityAuthoring);

class JetpackSlideAbilityAuthoring : public AbilityAuthoring {
    JetpackSlideImmutableData _data;
    Curve _slideCurve;

    void AddComponents(Baker& baker) override {
        // Sampled from its own member, as with the jump curve of the flying ability.
        _data.SlideCurve = SampledAnimationCurve(_slideCurve);
        baker.Add(_data);
        baker.Add<JetpackDynamicData>();
    }

    FIELDS(JetpackSlideAbilityAuthoring, FIELD_AS(_data.SlideForce, "_slideForce"),
           FIELD_AS(_data.SlideDuration, "_slideDuration"), _slideCurve,
           FIELD_AS(_data.StartSlideJump, "_startSlideJump"),
           FIELD_AS(_data.ControlsLossDuration, "_controlsLossDuration"));
};
REGISTER_CONTENT(JetpackSlideAbilityAuthoring);

class JumpPadAbilityAuthoring : public AbilityAuthoring {
    // Starting values for fields that a designer may leave alone; the members not named here keep
    // the defaults of the struct.
    JumpPadAbilityData _data{.MaximumDeployDistance = 10,
                             .IterativeDistanceIncrement = 1,
                             .UngroundTime = 0.3f,
                             .JumpPadColliderRadius = 1};
    Ref<CollisionFilterPreset> GroundFilterPreset; ///< without one, everything is ground

    void AddComponents(Baker& baker) override {
        _data.GroundFilter = CollisionFilterUtils::ToCollisionFilterOrDefault(GroundFilterPreset);
        baker.Add(_data);
    }

    FIELDS(JumpPadAbilityAuthoring, FIELD_AS(_data.Distance, "Distance"),
           FIELD_AS(_data.MaximumDeployDistance, "MaximumDeployDistance"),
           FIELD_AS(_data.IterativeDistanceIncrement, "IterativeDistanceIncrement"),
           FIELD_AS(_data.JumpForce, "JumpForce"), FIELD_AS(_data.UngroundTime, "UngroundTime"),
           GroundFilterPreset, FIELD_AS(_data.DeploymentTime, "DeploymentTime"),
           FIELD_AS(_data.Lifetime, "Lifetime"),
           FIELD_AS(_data.JumpControlsLossDuration, "_jumpControlsLossDuration"),
           FIELD_AS(_data.JumpPadColliderRadius, "_jumpPadColliderRadius"));
};
REGISTER_CONTENT(JumpPadAbilityAuthoring);

class GravityLiftAbilityAuthoring : public AbilityAuthoring {
    GravityLiftAbilityImmutableData _data;
    Curve _levitationForceHeightDependency;
    Curve _levitationVelocityLimitToHeightDependency;
    Ref<CollisionFilterPreset> _deploymentSurfacePreset; ///< without one, everything is ground

    void AddComponents(Baker& baker) override {
        // A reference, so the curves end up in the _data that is added below. With a copy they
        // would be lost.
        GravityLiftParametersData& elevation = _data.ElevationParameters;
        elevation.LevitationForceHeightDependency = SampledAnimationCurve(_levitationForceHeightDependency);
        elevation.LevitationVelocityLimitToHeightDependency =
            SampledAnimationCurve(_levitationVelocityLimitToHeightDependency);
        // Resolved from the preset at bake time; the saved fields hold the preset and not the
        // filter.
        _data.DeploymentSurfaceFilter =
            CollisionFilterUtils::ToCollisionFilterOrDefault(_deploymentSurfacePreset);
        baker.Add(_data);
    }

    FIELDS(GravityLiftAbilityAuthoring, FIELD_AS(_data.ElevationParameters.MaxHeight, "_maxHeight"),
           FIELD_AS(_data.ElevationParameters.AerialDragXZ, "_aerialDragXZ"),
           FIELD_AS(_data.ElevationParameters.LevitationForce, "_levitationForce"),
           FIELD_AS(_data.ElevationParameters.LevitationVelocityLimit, "_levitationVelocityLimit"),
           _levitationForceHeightDependency, _levitationVelocityLimitToHeightDependency,
           _deploymentSurfacePreset, FIELD_AS(_data.DeploymentTime, "_deploymentTime"),
           FIELD_AS(_data.Duration, "_duration"));
};
REGISTER_CONTENT(GravityLiftAbilityAuthoring);

class TurnToBallAbilityAuthoring : public BakedAuthoring, public IMatchAbilityParamProvider {
public:
    MatchParamType Type() const override { return MatchParamType::Damage; }
    /// From the lightest hit to the heaviest. Nothing without presets.
    std::pair<float, float> GetValue(const IMatchHeroParamProvider& hero, int level) const override {
        // Both presets serve only this calculation, so the ability can be baked without them. The
        // range is then reported as zero.
        if (!_generalDamagePreset || !_ballCustomPhysicsMaterialPreset) return {0, 0};
        const CollisionIncomingImpactSettings& impacts = _generalDamagePreset->Settings;
        const CustomPhysicsMaterialSettings& material = _ballCustomPhysicsMaterialPreset->Settings;
        // The impact curve is read at the mass of the ball, with the minimum damage as a floor: a
        // curve value of 30 with a minimum of 50 gives 50.
        float damage = std::max(impacts.MassDamageCurve.Evaluate(_abilitySettings.Mass),
                                static_cast<float>(impacts.MinCollisionDamage));
        // The product is evaluated before the multiplication, so this is damage times (base per
        // level times level, plus 1). With 0.1 per level at level 5 the factor is 1.5 and turns 50
        // into 75. At level 0 the damage stays as it is.
        damage *= hero.BaseDamagePerLevel() * static_cast<float>(level) + 1;
        // The multiplier of the material counts only if its switch is on; otherwise its value in
        // the preset has no effect.
        if (material.UseOutgoingCollisionDamageModifiers)
            damage *= material.OutgoingCollisionSettings.DamageMultiplier;
        // The two ends of the velocity curve scale the same damage: multipliers of 0.5 and 2 turn
        // 75 into 37.5 and 150. Rounding comes last, so that no rounding error is multiplied.
        auto [slow, fast] = GetPositiveKeyRange(impacts.VelocityMultCurve);
        return {static_cast<float>(HeroUtils::GetRoundedValue(slow * damage)),
                static_cast<float>(HeroUtils::GetRoundedValue(fast * damage))};
    }

private:
    TurnToBallAbilityImmutableData _abilitySettings;
    BallConsumableImmutableData _ballSettings;
    // For the lobby
    Ref<CollisionDamagePreset> _generalDamagePreset;
    Ref<CustomPhysicsMaterialPreset> _ballCustomPhysicsMaterialPreset;

    void AddComponents(Baker& baker) override {
        // The multiplier is overridden in a copy, since _abilitySettings is loaded as a whole and
        // may bring another value.
        TurnToBallAbilityImmutableData settings = _abilitySettings;
        settings.CollisionDamageMult = 1; // only perks change it
        baker.Add(settings);
        // The ability carries the settings of the ball in a container, as a component type
        // distinct from the settings themselves.
        baker.Add(ComponentDataContainer<BallConsumableImmutableData>{_ballSettings});
        baker.Add(TurnToBallAbilityDynamicData{.HeroCollisionFilter = CollisionFilter::Zero()});
    }

    FIELDS(TurnToBallAbilityAuthoring, _abilitySettings, _ballSettings, _generalDamagePreset,
           _ballCustomPhysicsMaterialPreset);
};
REGISTER_CONTENT(TurnToBallAbilityAuthoring);

/// On the ball. The ability fills in its health and how it knocks others down.
class BallConsumableAuthoring : public BaseLogicAuthoring {
    void Bake(Baker& baker) override {
        // A disabled component bakes nothing, not even a placement.
        if (!IsEnabled()) return;
        baker.Use(Placement::Dynamic);
        baker.Add<HpData>();
        baker.Add<ForceCollisionKnockdownData>();
    }
    void Init(const NewEntity& ball) override {
        // The config has to be on the same object as this component, because it knows which hero
        // the ball belongs to.
        auto* config = Object().Find<BaseLogicConfig<ConsumableConfig::InitData>>();
        // Fails with the path of the object, so that a wrongly assembled ball is noticed when it
        // is created and not later as a ball without a hero.
        if (!config) throw std::logic_error(Object().Path() + " has no ConsumableLogicConfig");
        // The link holds the network id of the hero, not a reference to his entity.
        ball.Add(LinkToTargetData{config->Data().HeroNetworkId});
    }
};
REGISTER_CONTENT(BallConsumableAuthoring);

class InvincibilityAbilityAuthoring : public BakedAuthoring {
    InvincibilityAbilityData _data{.AddedHpPercent = 0.3f};

    void AddComponents(Baker& baker) override { baker.Add(_data); }

    // The key "_fulInvincibility" must keep its spelling, since it has to match the saved content;
    // the member can be named independently of it.
    FIELDS(InvincibilityAbilityAuthoring, FIELD_AS(_data.InvincibilityTime, "_invincibilityTime"),
           FIELD_AS(_data.AddedHpPercent, "_addHpPercent"),
           FIELD_AS(_data.FullInvincibility, "_fulInvincibility"));
};
REGISTER_CONTENT(InvincibilityAbilityAuthoring);

class InvisibleAbilityAuthoring : public AbilityAuthoring {
    InvisibleAbilityImmutableData _data;

    void AddComponents(Baker& baker) override {
        baker.Add(_data);
        // Holds what changes while the ability is in use, apart from the authored switch in _data.
        baker.Add<InvisibleAbilityDynamicData>();
    }

    FIELDS(InvisibleAbilityAuthoring, FIELD_AS(_data.DeactivateByTakingDamage, "_deactivateByTakingDamage"));
};
REGISTER_CONTENT(InvisibleAbilityAuthoring);

class ForceWaveAbilityAuthoring : public BakedAuthoring, public IMatchAbilityParamProvider {
public:
    MatchParamType Type() const override { return MatchParamType::Heal; }
    std::pair<float, float> GetValue(const IMatchHeroParamProvider& hero, int level) const override {
        // Healing is derived from the hero's damage at this level, though the type reported is
        // Heal: a damage of 200 with a multiplier of 0.25 heals 50.
        float healing = hero.GetValue(MatchParamType::Damage, level) * _selfHealMultiplier;
        auto rounded = static_cast<float>(HeroUtils::GetRoundedValue(healing));
        // Healing doesn't vary, so both ends of the range are the same.
        return {rounded, rounded};
    }

private:
    float _selfHealMultiplier = 0;

    void AddComponents(Baker& baker) override {
        // Bakes the same multiplier that GetValue uses, so the number shown and the component
        // can't drift apart.
        baker.Add(ForceWaveAbilityImmutableData{_selfHealMultiplier});
    }

    FIELDS(ForceWaveAbilityAuthoring, _selfHealMultiplier);
};
REGISTER_CONTENT(ForceWaveAbilityAuthoring);

class DamageSelfAbilityAuthoring : public MarkerAuthoring<Placement::None, DamageSelfAbilityData> {};
REGISTER_CONTENT(DamageSelfAbilityAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
