/*
 * Searches the declared parameters in order, by id or by name, and the first match wins.
 */
#include "simulation/animation/parameter_set.h"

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

// Names are compared exactly, case included, and an unknown one gives VALUE_NONE.
int QuarvelAnimationParameterSet::GetId(std::string_view name) const {
    for (auto& parameter : Parameters)
        if (parameter.Name == name) return parameter.Id;
    return VALUE_NONE;
}

int QuarvelAnimationParameterSet::Keep(const QuarvelAnimationParameterSet* set, int id) {
    // The null check has to come first; without a set, no reference is kept.
    return set && set->Contains(id) ? id : VALUE_NONE;
}

} // namespace Quarvel::Gameplay::Core::Logic
