// The parameters through which the game drives the animation of its characters. An animation controller
// declares its own by these names; what they do is authored in its transitions and blend trees.
#pragma once

#include "engine/core/fields.h"

namespace Quarvel {

enum class EAnimationParameter {
    None,
    ForwardSpeed,
    StrafeSpeed,
    TurnSpeed,
    AimVertical,
    AimHorizontal,
    IsAiming,
    IsGrounded,
    Fire,
    Melee,
    MeleeAlt,
    Standup,
    StandupState,
    Land,
    Hit,
    Ability1,
    Ability1Start,
    Ability1End,
    Ability2,
    AbilityUlt,
    Victory,
    Reset,
    AimWeight,
    PistolWeight,
    Ability1Loop,
    StandupLoop,
    IsFiring,
    IsDashing,
    IsRolling,
    AbilityUltInstance,
    Ability1Cancel,
    Taunt,
    TauntIndex,
    TauntCancel
};
ENUM_NAMES(EAnimationParameter, None, ForwardSpeed, StrafeSpeed, TurnSpeed, AimVertical, AimHorizontal,
           IsAiming, IsGrounded, Fire, Melee, MeleeAlt, Standup, StandupState, Land, Hit, Ability1,
           Ability1Start, Ability1End, Ability2, AbilityUlt, Victory, Reset, AimWeight, PistolWeight,
           Ability1Loop, StandupLoop, IsFiring, IsDashing, IsRolling, AbilityUltInstance, Ability1Cancel,
           Taunt, TauntIndex, TauntCancel);

enum class EAnimationParameterType { None, Trigger, Boolean, Integer, Float };
ENUM_NAMES(EAnimationParameterType, None, Trigger, Boolean, Integer, Float);

enum class EAnimationParameterEquality { Equal = 1, NotEqual, Greater, Less };
ENUM_NAMES(EAnimationParameterEquality, Equal, NotEqual, Greater, Less);

namespace AnimationParameterHelper {

/// None for None and for whatever isn't a parameter.
EAnimationParameterType GetParameterType(EAnimationParameter parameter);

/// The parameter whose name is spelt exactly so.
std::optional<EAnimationParameter> FindParameter(std::string_view name);

} // namespace AnimationParameterHelper

/// Only the value that fits the parameter's type counts.
struct AnimationParameterData {
    EAnimationParameter Name = EAnimationParameter::None;
    bool ValueBool = false;
    int ValueInt = 0;
    float ValueFloat = 0;
    FIELDS(AnimationParameterData, Name, ValueBool, ValueInt, ValueFloat);
};

struct AnimationParameterSettings {
    std::vector<AnimationParameterData> Parameters;
    FIELDS(AnimationParameterSettings, Parameters);
};

} // namespace Quarvel
