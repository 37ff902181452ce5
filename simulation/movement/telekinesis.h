// An ability that picks things up in a cone, carries them and throws them.
#pragma once

#include "foundation/characters/weapon.h"
#include "simulation/abilities/bot_judgement.h"
#include "simulation/abilities/telekinesis_data.h"
#include "simulation/combat/aim_cone_authoring.h"

namespace Quarvel::Gameplay::Core::Logic {

class TelekinesisAbilityAuthoring : public BakedAuthoring, public ITargetedAbility {
public:
    // The forces that keep a held object in place; both mass curves are evaluated at the mass of
    // the object.
    struct CarryData {
        // Raises the point the object is pulled to along the world's up axis, however the hero is
        // turned.
        float VerticalOffset = 0;
        Curve SlowingFactorMassCurve;
        float GrabForce = 0;
        Curve GrabForceMassMultCurve;
        // Caps the length of the whole force, drag included, before it is multiplied by the step's
        // time and the inverse mass.
        float PullingVelocityLimit = 0;
        // Evaluated at the remaining angle divided by 180, so half a turn is read at 1.
        Curve AngularVelocityMultCurve;
        // Zero or less turns the distance check off.
        float DisruptionDistance = 0;
        FIELDS(CarryData, VerticalOffset, SlowingFactorMassCurve, GrabForce, GrabForceMassMultCurve,
               PullingVelocityLimit, AngularVelocityMultCurve, DisruptionDistance);
    };

    Ref<CollisionFilterPreset> GrabCollisionFilter; ///< without one, nothing can be held
    AimConeSettings GrabConeSettings;
    TelekinesisCaptureData CaptureSettings;
    CarryData CarrySettings;
    TelekinesisThrowData ThrowSettings;
    FIELDS(TelekinesisAbilityAuthoring, GrabCollisionFilter, GrabConeSettings, CaptureSettings, CarrySettings,
           ThrowSettings);

protected:
    void AddComponents(Baker& baker) override;

private:
    static bool IsWorthUsing(const AbilityOccasion& now);
    static PriorityAbilityUseResult UseAgain(const AbilityOccasion& now);
};

} // namespace Quarvel::Gameplay::Core::Logic
