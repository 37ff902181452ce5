#include "simulation/abilities/telekinesis_data.h"
#include "simulation/setup/authoring/aim_cone_authoring.h"

namespace Quarvel::Gameplay::Core::Logic {

class TelekinesisAbilityAuthoring : public BakedAuthoring {
    struct CarryData {
        float VerticalOffset = 0;
        Curve SlowingFactorMassCurve;
        float GrabForce = 0;
        Curve GrabForceMassMultCurve;
        float PullingVelocityLimit = 0;
        Curve AngularVelocityMultCurve;
        float DisruptionDistance = 0;
        FIELDS(CarryData, VerticalOffset, SlowingFactorMassCurve, GrabForce, GrabForceMassMultCurve,
               PullingVelocityLimit, AngularVelocityMultCurve, DisruptionDistance);
    };

    Ref<CollisionFilterPreset> GrabCollisionFilter; ///< without one, nothing can be held
    AimConeSettings GrabConeSettings;
    TelekinesisCaptureData CaptureSettings;
    CarryData CarrySettings;
    TelekinesisThrowData ThrowSettings;

    void AddComponents(Baker& baker) override {
        baker.Add(TelekinesisImmutableData{
            .TargetingRules = GrabConeSettings.TargetingRules,
            .GrabConeParameters = GrabConeSettings.ConeParameters,
            .GrabCollisionFilter = CollisionFilterUtils::ToCollisionFilterOrZero(GrabCollisionFilter),
            .GrabVisibilityFilter =
                CollisionFilterUtils::ToCollisionFilterOrDefault(GrabConeSettings.VisibilityFilterPreset),
            .GrabTargetsSortingMethod = GrabConeSettings.TargetsSortingMethod,
            .CaptureData = CaptureSettings,
            .CarryData =
                {.VerticalOffset = CarrySettings.VerticalOffset,
                 .SlowingFactorMassCurve = SampledAnimationCurve(CarrySettings.SlowingFactorMassCurve),
                 .GrabForce = CarrySettings.GrabForce,
                 .GrabForceMassMultCurve = SampledAnimationCurve(CarrySettings.GrabForceMassMultCurve),
                 .PullingVelocityLimit = CarrySettings.PullingVelocityLimit,
                 .AngularVelocityMultCurve = SampledAnimationCurve(CarrySettings.AngularVelocityMultCurve),
                 .DisruptionDistance = CarrySettings.DisruptionDistance},
            .ThrowData = ThrowSettings});
        baker.Add<TelekinesisDynamicData>();
        baker.AddBuffer<TargetWithDistance>();
    }

    FIELDS(TelekinesisAbilityAuthoring, GrabCollisionFilter, GrabConeSettings, CaptureSettings, CarrySettings,
           ThrowSettings);
};
REGISTER_CONTENT(TelekinesisAbilityAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
