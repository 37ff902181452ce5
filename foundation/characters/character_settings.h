// How a hero's animation meets the game: speeds, angles and times that belong together with its clips.
#pragma once

#include "engine/math/curve.h"
#include "engine/scenes/assets.h"
#include "foundation/characters/animation_parameters.h"
#include "foundation/settings/authored.h"

namespace Quarvel {

/// The distance that the run animation covers in a second.
struct MovementSpeedSettings {
    float Forward = 5;
    float Backward = 5;
    float Strafe = 5;
    float Turn = 180; // on the spot, in degrees
    FIELDS(MovementSpeedSettings, Forward, Backward, Strafe, Turn);
};

/// The aim parameter reaches its largest value at the largest angle.
struct AimAngleData {
    float MaxAngle = 0; // in degrees
    float ParameterMaxValue = 0;
    FIELDS(AimAngleData, MaxAngle, ParameterMaxValue);
};

struct AimAngleSettings {
    AimAngleData Horizontal{30, 1};
    AimAngleData Vertical{80, 2};
    glm::vec3 AimStartPointOffset{0};
    FIELDS(AimAngleSettings, Horizontal, Vertical, AimStartPointOffset);
};

struct QuarvelAnimationGameplaySettingsPreset : Engine::Asset, Authored {
    /// Values of the parameter StandupState.
    struct StandupSettings {
        int FaceUpState = 2;
        int FaceDownState = 1;
        FIELDS(StandupSettings, FaceUpState, FaceDownState);
    };

    MovementSpeedSettings MovementSpeed;
    AimAngleSettings AimAngles;
    StandupSettings Standup;
    float GroundingVerticalVelocityTreshold = -5; // who lands faster plays the landing
    float HitAnimationCooldown = 0.5f;            // in seconds
    AnimationParameterSettings DefaultAnimationParameters;
    FIELDS(QuarvelAnimationGameplaySettingsPreset, FIELD_AS(MovementSpeed, "_movementSpeedSettings"),
           FIELD_AS(AimAngles, "_aimAngleSettings"), FIELD_AS(Standup, "_standupSettings"),
           GroundingVerticalVelocityTreshold, HitAnimationCooldown, DefaultAnimationParameters);
};

/// How a view follows a heading that jumps.
struct SmoothRotationConfig : Engine::Asset {
    float DirectionSmoothTime = 0.02f;
    float DirectionMaxSpeed = 10000;
    FIELDS(SmoothRotationConfig, DirectionSmoothTime, DirectionMaxSpeed);
};

/// The steps of standing up, in seconds from its start.
struct StandupSettings {
    float LerpToAnimationPoseDuration = 0;
    Engine::Curve LerpToAnimationPoseCurve;
    float AnimationStartDelay = 0;
    float CapsuleEnableDelay = 0;
    float ControlsRestorationDelay = 0; // works from CapsuleEnableDelay on
    float VelocityTransferMultiplier = 0;
    FIELDS(StandupSettings, LerpToAnimationPoseDuration, LerpToAnimationPoseCurve, AnimationStartDelay,
           CapsuleEnableDelay, ControlsRestorationDelay, VelocityTransferMultiplier);

    float TotalStandupTime() const {
        return std::max(
            {LerpToAnimationPoseDuration, AnimationStartDelay, CapsuleEnableDelay, ControlsRestorationDelay});
    }
};

/// On a hero's template.
class IBodyStateComponent {
public:
    virtual ~IBodyStateComponent() = default;
    virtual const StandupSettings& StandupParameters() const = 0;
};

/// How a kind of weapon looks.
struct IWeaponVisualSettings {
    virtual ~IWeaponVisualSettings() = default;
};
struct DefaultWeaponVisualSettings : IWeaponVisualSettings {};
struct BulletWeaponVisualSettings : IWeaponVisualSettings {};
struct MeleeWeaponVisualSettings : IWeaponVisualSettings {};

/// Between no damage and full damage.
struct LaserWeaponVisualSettings : IWeaponVisualSettings {
    glm::vec4 DefaultColor{0};
    glm::vec4 MaxDamageColor{0};
    float DefaultScale = 0;
    float MaxDamageScale = 0;
    FIELDS(LaserWeaponVisualSettings, DefaultColor, MaxDamageColor, DefaultScale, MaxDamageScale);
};

} // namespace Quarvel
