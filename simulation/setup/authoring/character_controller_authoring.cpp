/*
 * Bakes the movement settings of a hero into components. The two settings structs hold curves in
 * the form content edits, and their ToData methods sample these into the data that the simulation
 * reads. AddComponents joins both results with the plain numbers into one immutable component,
 * then adds the dynamic state, the tag and the movement block with their default values.
 */
#include "simulation/framework/baked_authoring.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

struct AccelerationSettings {
    float Acceleration = 0;
    Curve AccelerationFactorFromDot;
    float MaxAccelerationForce = 0;
    Curve MaxAccelerationForceFactorFromDot;
    Curve BackwardSpeedReductionFactorFormDot;
    float Drag = 0;
    FIELDS(AccelerationSettings, Acceleration, AccelerationFactorFromDot, MaxAccelerationForce,
           MaxAccelerationForceFactorFromDot, BackwardSpeedReductionFactorFormDot, Drag);

    // The values are matched by position, so their order has to follow the members of
    // MovementData. Two swapped floats, or two swapped curves, would still compile.
    MovementData ToData() const {
        return {Acceleration,
                SampledAnimationCurve(AccelerationFactorFromDot),
                MaxAccelerationForce,
                SampledAnimationCurve(MaxAccelerationForceFactorFromDot),
                SampledAnimationCurve(BackwardSpeedReductionFactorFormDot),
                Drag};
    }
};

struct SlopeMovementSettings {
    Curve SlopeMovementSpeedMultiplier;
    float SlopeSlideSpeed = 0;
    Curve SlopeAngleSlideSpeedMultiplier;
    FIELDS(SlopeMovementSettings, SlopeMovementSpeedMultiplier, SlopeSlideSpeed,
           SlopeAngleSlideSpeedMultiplier);

    // The switch is passed in because it is a field of the authoring component, not of these
    // settings. The curves are sampled even when it is off, so the baked data is complete in both
    // cases.
    SlopeMovementData ToData(bool isEnabled) const {
        return {isEnabled, SampledAnimationCurve(SlopeMovementSpeedMultiplier), SlopeSlideSpeed,
                SampledAnimationCurve(SlopeAngleSlideSpeedMultiplier)};
    }
};

} // namespace

/// A hero that walks.
class CharacterControllerAuthoring : public BakedAuthoring, public Authored {
public:
    AccelerationSettings GroundedMovementSettings;
    bool EnableSlopeMovementModifiers = false;
    // The type is written with its namespace because the member has the same name; unqualified,
    // the name would change its meaning inside the class, which C++ doesn't allow.
    Logic::SlopeMovementSettings SlopeMovementSettings;
    float AirMovementForce = 0;
    float AerialDrag = 0;
    float MaxXZVelocity = 15;
    float MaxYVelocity = 15;
    float RotationSpeed = 0;
    float RotationSmoothTime = 0.04f;
    float GravityPower = 0;
    FIELDS(CharacterControllerAuthoring, GroundedMovementSettings, EnableSlopeMovementModifiers,
           SlopeMovementSettings, AirMovementForce, AerialDrag, MaxXZVelocity, MaxYVelocity, RotationSpeed,
           RotationSmoothTime, GravityPower);

protected:
    void AddComponents(Baker& baker) override {
        // Again matched by position: the last seven values are plain floats, so a new or moved one
        // must be put in the same place here as in the component.
        baker.Add(CharacterMovementImmutableData{GroundedMovementSettings.ToData(),
                                                 SlopeMovementSettings.ToData(EnableSlopeMovementModifiers),
                                                 AirMovementForce, AerialDrag, MaxXZVelocity, MaxYVelocity,
                                                 RotationSpeed, RotationSmoothTime, GravityPower});
        baker.Add(CharacterMovementDynamicData{});
        baker.Add(CharacterTag{});
        baker.Add(MovementBlockData{});
    }
};
REGISTER_CONTENT(CharacterControllerAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
