/*
 * Moves the parameter references of an authored layer to another parameter set, and prints
 * conditions and transitions as text. A transition hands the set on to its conditions, and each of
 * them looks up its parameter there and takes over the type.
 */
#include "simulation/animation/layer.h"

#include <fmt/format.h>

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(QuarvelAnimationLayer);

// With a null set, or one that lacks the id, the type becomes None and the id is cleared, so
// assigning the old set again doesn't bring the reference back.
void QuarvelAnimationTransitionCondition::SetParameterSet(QuarvelAnimationParameterSet* set) {
    ParameterSet = set;
    auto* description = set ? set->Find(Parameter) : nullptr;
    ParameterType = description ? description->Type : EAnimationParameterType::None;
    if (!description) Parameter = QuarvelAnimationParameterSet::VALUE_NONE;
}

std::string QuarvelAnimationTransitionCondition::ToString() const {
    return fmt::format(
        "Id: {0}\n Type: {1}\n Condition: {2}\n ValueBool: {3}, ValueInt: {4}, ValueFloat: {5}", Parameter,
        Engine::EnumText(ParameterType), Engine::EnumText(EqualityType), ValueBool, ValueInt, ValueFloat);
}

void QuarvelAnimationTransition::SetParameterSet(QuarvelAnimationParameterSet* set) {
    ParameterSet = set;
    for (auto& condition : TransitionConditions)
        condition.SetParameterSet(set);
}

std::string QuarvelAnimationTransition::ToString() const {
    return fmt::format(
        "_parameterSet: {0}, _layer: {1}\n From: {2}, To: {3}, IsMuted: {4}, HasExitTime: {5}, "
        "ExitNormalizedTime: {6}\n FixedDuration: {7}, TransitionDuration: {8}",
        ParameterSet ? ParameterSet->Name() : "NULL", Layer ? Layer->Name() : "NULL", From, To, IsMuted,
        HasExitTime, ExitNormalizedTime, FixedDuration, TransitionDuration);
}

// Only the parameter reference can be lost here; the fixed weight and the smoothing settings stay.
void QuarvelAnimationLayerWeightSettings::SetParameterSet(QuarvelAnimationParameterSet* set) {
    ParameterSet = set;
    Parameter = QuarvelAnimationParameterSet::Keep(set, Parameter);
}

} // namespace Quarvel::Gameplay::Core::Logic
