/*
 * Flattens the grab, capture, carry and throw settings of a telekinesis ability into one immutable
 * component. Beside it the entity gets default dynamic data and a buffer for targets with their
 * distances.
 */
#include "simulation/setup/authoring/telekinesis_ability_authoring.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(TelekinesisAbilityAuthoring);

void TelekinesisAbilityAuthoring::AddComponents(Baker& baker) {
    // The two filters treat an unset preset differently: the grab filter goes through the OrZero
    // conversion, the visibility filter through OrDefault. Swapping the calls would change what an
    // empty preset means. The curves are stored in sampled form.
    baker.Add(TelekinesisImmutableData{
        .TargetingRules = GrabConeSettings.TargetingRules,
        .GrabConeParameters = GrabConeSettings.ConeParameters,
        .GrabCollisionFilter = CollisionFilterUtils::ToCollisionFilterOrZero(GrabCollisionFilter),
        .GrabVisibilityFilter =
            CollisionFilterUtils::ToCollisionFilterOrDefault(GrabConeSettings.VisibilityFilterPreset),
        .GrabTargetsSortingMethod = GrabConeSettings.TargetsSortingMethod,
        .CaptureData = CaptureSettings,
        .CarryData = {.VerticalOffset = CarrySettings.VerticalOffset,
                      .SlowingFactorMassCurve = SampledAnimationCurve(CarrySettings.SlowingFactorMassCurve),
                      .GrabForce = CarrySettings.GrabForce,
                      .GrabForceMassMultCurve = SampledAnimationCurve(CarrySettings.GrabForceMassMultCurve),
                      .PullingVelocityLimit = CarrySettings.PullingVelocityLimit,
                      .AngularVelocityMultCurve =
                          SampledAnimationCurve(CarrySettings.AngularVelocityMultCurve),
                      .DisruptionDistance = CarrySettings.DisruptionDistance},
        .ThrowData = ThrowSettings});
    // Starts from default values, since nothing has been authored for the running state.
    baker.Add<TelekinesisDynamicData>();
    baker.AddBuffer<TargetWithDistance>();
}

} // namespace Quarvel::Gameplay::Core::Logic
