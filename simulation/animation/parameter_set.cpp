#include "simulation/animation/parameter_set.h"

#include <fmt/format.h>

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(QuarvelAnimationParameterSet);

const QuarvelAnimationParameterSet::AnimationParameterDescription*
QuarvelAnimationParameterSet::Find(int id) const {
    for (auto& parameter : Parameters)
        if (parameter.Id == id) return &parameter;
    return nullptr;
}

std::string QuarvelAnimationParameterSet::GetName(int id) const {
    auto* parameter = Find(id);
    return parameter ? parameter->Name : "None";
}

int QuarvelAnimationParameterSet::GetId(std::string_view name) const {
    for (auto& parameter : Parameters)
        if (parameter.Name == name) return parameter.Id;
    return VALUE_NONE;
}

int QuarvelAnimationParameterSet::Keep(const QuarvelAnimationParameterSet* set, int id) {
    return set && set->Contains(id) ? id : VALUE_NONE;
}

std::string ParameterTransitionTime(float changeSpeed) {
    return fmt::format("0 to 1 in {0} seconds", changeSpeed > 0 ? 1 / changeSpeed : 0);
}

namespace {

template<class Condition>
PickList Choices(const QuarvelAnimationParameterSet* set, Condition isOffered) {
    PickList choices{{"None", QuarvelAnimationParameterSet::VALUE_NONE}};
    if (!set) return choices;
    for (auto& parameter : set->Parameters)
        if (isOffered(parameter)) choices.emplace_back(parameter.Name, parameter.Id);
    return choices;
}

} // namespace

PickList QuarvelAnimationParameterSet::ParametersDropdown(const QuarvelAnimationParameterSet* set) {
    return Choices(set, [](auto&) { return true; });
}

PickList QuarvelAnimationParameterSet::FloatParametersDropdown(const QuarvelAnimationParameterSet* set) {
    return Choices(set, [](auto& parameter) { return parameter.Type == EAnimationParameterType::Float; });
}

} // namespace Quarvel::Gameplay::Core::Logic
