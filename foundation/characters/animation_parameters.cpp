/*
 * Tells which type of value a parameter takes and finds parameters by name, so that callers need
 * no table of their own.
 */
#include "foundation/characters/animation_parameters.h"

namespace Quarvel {

EAnimationParameterType AnimationParameterHelper::GetParameterType(EAnimationParameter parameter) {
    using enum EAnimationParameter;
    switch (parameter) {
    case ForwardSpeed:
    case StrafeSpeed:
    case TurnSpeed:
    case AimVertical:
    case AimHorizontal:
    case AimWeight:
    case PistolWeight:
        return EAnimationParameterType::Float;
    case IsAiming:
    case IsGrounded:
    case Ability1Loop:
    case IsFiring:
    case IsDashing:
    case IsRolling:
        return EAnimationParameterType::Boolean;
    case StandupState:
    case TauntIndex:
        return EAnimationParameterType::Integer;
    default:
        // Whatever has no case above counts as a trigger, such as Fire. A new member before
        // TauntCancel does so too until it gets a case; one after it gives None.
        return parameter > None && parameter <= TauntCancel ? EAnimationParameterType::Trigger
                                                            : EAnimationParameterType::None;
    }
}

// Compares the names one by one, case included. "None" finds the member None, not nullopt.
std::optional<EAnimationParameter> AnimationParameterHelper::FindParameter(std::string_view name) {
    for (auto& member : DescribeEnum(EAnimationParameter::None).Names)
        if (member.Name == name) return static_cast<EAnimationParameter>(member.Value);
    return std::nullopt;
}

} // namespace Quarvel
