// Abilities that move other bodies by force.
#include "simulation/combat/aim_data.h"
#include "simulation/movement/kinetic_attractor_data.h"
#include "simulation/movement/kinetic_pull_data.h"
#include "simulation/movement/kinetic_saturation_data.h"
#include "simulation/setup/authoring/baked_authoring.h"
#include "simulation/setup/authoring/component_authoring.h"
#include "simulation/setup/presets/collision_filter_preset.h"

#include "foundation/characters/weapon.h"

namespace Quarvel::Gameplay::Core::Logic {

// Bakes the tuning of abilities that push and pull other bodies into components. Each
// AddComponents takes a copy of the authored data, corrects or derives single values in that copy
// and adds it to the baker, followed by default-constructed components for the state that changes
// in play. The authored members thus stay as they were loaded. Pull and saturation both add
// KineticSaturationDynamicData, so code that reads this state can meet it on either ability. The
// marker at the end goes on the charge, not on an ability.
class KineticAttractorAbilityAuthoring : public AbilityAuthoring {
    KineticAttractorAbilityImmutableData _data;

    void AddComponents(Baker& baker) override {
        KineticAttractorAbilityImmutableData data = _data;
        // The negated comparison catches zero, negative numbers and NaN alike: 0 and -2 become 1,
        // while 0.5 stays as it is. Written as "<= 0" it would let NaN through.
        if (!(data.DistanceDampeningFactor > 0)) data.DistanceDampeningFactor = 1;
        baker.Add(data);
        baker.Add<KineticAttractorAbilityDynamicData>();
        baker.AddBuffer<TargetWithDistance>();
    }

    // The quoted names are the keys in the saved content. A member of the data can be renamed
    // freely, but a changed key no longer matches what was saved.
    FIELDS(KineticAttractorAbilityAuthoring, FIELD_AS(_data.Distance, "_distance"),
           FIELD_AS(_data.SpacingMultiplier, "_spacingMultiplier"), FIELD_AS(_data.Time, "_time"),
           FIELD_AS(_data.Force, "_force"), FIELD_AS(_data.Radius, "_attractorRadius"),
           FIELD_AS(_data.StopDistance, "_stopDistance"), FIELD_AS(_data.VerticalOffset, "_verticalOffset"),
           FIELD_AS(_data.DistanceDampeningFactor, "_distanceDampeningFactor"),
           FIELD_AS(_data.UseRelativePosition, "_useRelativeAttractorPosition"),
           FIELD_AS(_data.Maxtargets, "_maxTargetCount"));
};
REGISTER_CONTENT(KineticAttractorAbilityAuthoring);

class KineticPullAbilityAuthoring : public AbilityAuthoring, public ITargetedAbility {
    KineticPullImmutableData _data;
    Curve _forceCurve;
    float _throwAngle = 30; ///< degrees, 0 to 89
    Curve _throwVelocityFromMassCurve;
    AnimationParameterSettings _endAbilitySettings;
    AnimationParameterSettings _cancelAbilitySettings;

    void AddComponents(Baker& baker) override {
        using AnimationParameterSettingsHelper::ToAnimationData;
        // The derived values below go into this copy, so each bake starts again from the authored
        // numbers.
        KineticPullImmutableData data = _data;
        // The minimum can't outlast the pull itself: a minimum of 3 with a pull duration of 2 is
        // baked as 2.
        data.MinimumDuration = std::min(data.MinimumDuration, data.PullDuration);
        // The angle is authored in degrees and baked in radians: the default 30 becomes about
        // 0.52.
        data.TrowAngle = _throwAngle * Math::DegreesToRadians;
        // Both curves are authored as Curve and baked in sampled form, so an edit to a curve shows
        // only after a new bake.
        data.ForceCurve = SampledAnimationCurve(_forceCurve);
        data.MassToVelocityCurve = SampledAnimationCurve(_throwVelocityFromMassCurve);
        data.EndAbilityAnimation = ToAnimationData(_endAbilitySettings);
        data.CancelAbilityAnimation = ToAnimationData(_cancelAbilitySettings);
        baker.Add(data);
        baker.Add<KineticPullDynamicData>();
        baker.Add<KineticSaturationDynamicData>();
        baker.AddBuffer<TargetWithDistance>();
    }

    // The angle, the curves and the two animations are listed as members of this class, not of
    // _data, because AddComponents converts them first. A new setting that needs converting takes
    // a member, an entry here and a line there.
    FIELDS(KineticPullAbilityAuthoring, FIELD_AS(_data.ControlsForce, "_controlsForce"),
           FIELD_AS(_data.PullForce, "_pullForce"), FIELD_AS(_data.StopDistance, "_stopDistance"),
           FIELD_AS(_data.PullDuration, "_pullDuration"),
           FIELD_AS(_data.MinimumDuration, "_minimumPullDuration"),
           FIELD_AS(_data.MaxPullVelocity, "_maxPullVelocity"),
           FIELD_AS(_data.BlockMovement, "_blockMovement"), FIELD_AS(_data.IgnoreGravity, "_ignoreGravity"),
           _forceCurve, FIELD_AS(_data.ApplyForceCurveToVelocity, "_applyForceCurveToVelocity"),
           FIELD_AS(_data.RatioMode, "_ratioMode"), FIELD_AS(_data.ThrowMode, "_throwMode"),
           FIELD_AS(_data.ThrowVelocity, "_throwVelocity"),
           FIELD_AS(_data.AngularVelocityLimit, "_angularVelocityLimit"),
           FIELD_AS(_data.ThrowPointRatio, "_throwPointPositionRatio"),
           FIELD_AS(_data.ThrowForce, "_throwForce"), _throwAngle, _throwVelocityFromMassCurve,
           _endAbilitySettings, _cancelAbilitySettings);
};
REGISTER_CONTENT(KineticPullAbilityAuthoring);

class KineticSaturationAbilityAuthoring : public BakedAuthoring, public ITargetedAbility {
    KineticSaturationAbilityData _saturationData;
    Ref<CollisionFilterPreset> _grabVisibilityFilter; ///< the cone has its own
    Ref<CollisionFilterPreset> _grabCollisionFilter;  ///< the ability can't do without

    void AddComponents(Baker& baker) override {
        KineticSaturationAbilityData data = _saturationData;
        // Replaces whatever filter was loaded as part of _saturationData; the preset alone decides
        // what can be grabbed.
        data.GrabCollisionFilter = _grabCollisionFilter->Settings.ToCollisionFilter();
        baker.Add(data);
        baker.Add<KineticSaturationDynamicData>();
    }

    FIELDS(KineticSaturationAbilityAuthoring, _saturationData, _grabVisibilityFilter, _grabCollisionFilter);
};
REGISTER_CONTENT(KineticSaturationAbilityAuthoring);

/// On the charge. The ability fills it in.
class KineticSaturationConsumableAuthoring
    : public MarkerAuthoring<Placement::Dynamic, KineticSaturationConsumableData> {};
REGISTER_CONTENT(KineticSaturationConsumableAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
