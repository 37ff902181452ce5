/*
 * Holds parameter values that can be reached by id, by name or by enum member, through one map
 * whose entries point to the same stored value. The constructor fills it from the authored set;
 * after that no parameter is added or removed. Writes go through one function that checks
 * existence and type and counts real changes, which is how layers notice them. Reads go through
 * Find, and a missing parameter reads as a default one.
 */
#include "simulation/animation/runtime_parameters.h"

#include "engine/core/log.h"

namespace Quarvel::Gameplay::Core::Logic {

using namespace Engine;

namespace {

// The int comes last because `std::get` throws if the key holds something else.
std::string KeyText(const AnimationParameterKey& key) {
    if (auto* member = std::get_if<EAnimationParameter>(&key)) return EnumText(*member);
    if (auto* name = std::get_if<std::string_view>(&key)) return std::string(*name);
    return std::to_string(std::get<int>(key));
}

} // namespace

QuarvelAnimationRuntimeParameters::QuarvelAnimationRuntimeParameters(const QuarvelAnimationParameterSet* set)
    : _immutableData(set) {
    if (!set) return;
    for (std::size_t i = 0; i < set->Parameters.size(); i++) {
        auto& [id, type, name] = set->Parameters[i];
        // Skipped entries leave no gap, so the parameters after them no longer stand at the place
        // their id suggests. Find allows for that.
        if (type == EAnimationParameterType::None) {
            Log::Error("Parameter of {0} at {1} has {2} type", set->Name(), i, EnumText(type));
            continue;
        }
        if (name.empty()) {
            Log::Error("Parameter of {0} at {1} has empty name", set->Name(), i);
            continue;
        }
        ParameterData& parameter =
            _parameters.emplace_back(ParameterData{.Id = id, .Type = type, .Name = name});
        ParameterData*& ofId = _parametersByKey[id];
        // The later parameter takes over the id in the map. Looking up by place could give the
        // earlier one, so a single repeated id turns that shortcut off in Find.
        _hasTwins |= ofId != nullptr;
        ofId = &parameter;
        // The key views the stored name, not the authored one, so the stored name has to stay
        // unchanged and in place.
        _parametersByKey[std::string_view(parameter.Name)] = &parameter;
        // A name without an enum member is reported, but the parameter still works by id and by
        // name.
        if (auto member = AnimationParameterHelper::FindParameter(name))
            _parametersByKey[*member] = &parameter;
        else
            Log::Error("Can't parse parameter name: {0} {1} {2}", name, EnumText(type), id);
    }
}

// If the second of the ids 1, 2 and 3 was skipped, two parameters are left. Id 3 is beyond the end
// and is found in the map; id 2 leads to the place of id 3, fails the comparison and isn't in the
// map either.
const QuarvelAnimationRuntimeParameters::ParameterData*
QuarvelAnimationRuntimeParameters::Find(Key key) const {
    // Layers ask by id each step, and ids mostly are the places in the set, from 1.
    if (const int* id = std::get_if<int>(&key); id && !_hasTwins && *id > 0 && *id <= std::ssize(_parameters))
        if (const ParameterData& parameter = _parameters[*id - 1]; parameter.Id == *id) return &parameter;
    auto found = _parametersByKey.find(key);
    return found == _parametersByKey.end() ? nullptr : found->second;
}

const QuarvelAnimationRuntimeParameters::ParameterData&
QuarvelAnimationRuntimeParameters::Get(Key key) const {
    // Shared by all failed lookups, which is possible because it is const. Its type is None and
    // its values are false and 0.
    static const ParameterData missing;
    const ParameterData* parameter = Find(key);
    return parameter ? *parameter : missing;
}

// `value` picks the field to write. It has to be the one that belongs to `type`, which the setters
// below see to.
template<class T>
void QuarvelAnimationRuntimeParameters::Set(Key key, EAnimationParameterType type, T ParameterData::*value,
                                            T newValue) {
    auto found = _parametersByKey.find(key);
    if (found == _parametersByKey.end()) {
        Log::Error("Failed to set {0}: no parameter with \"{1}\" registered!", EnumText(type), KeyText(key));
        return;
    }
    ParameterData& parameter = *found->second;
    if (parameter.Type != type) {
        Log::Error("Failed to set {0}: parameter \"{1}\" type is {2}!", EnumText(type), KeyText(key),
                   EnumText(parameter.Type));
        return;
    }
    // Writing the same value again, such as setting a trigger that is still set, doesn't count and
    // causes no new check in the layers.
    if (parameter.*value == newValue) return;
    parameter.*value = newValue;
    _changesCount++;
}

void QuarvelAnimationRuntimeParameters::SetTrigger(Key key) {
    Set(key, EAnimationParameterType::Trigger, &ParameterData::ValueBool, true);
}
void QuarvelAnimationRuntimeParameters::ResetTrigger(Key key) {
    Set(key, EAnimationParameterType::Trigger, &ParameterData::ValueBool, false);
}
void QuarvelAnimationRuntimeParameters::SetBool(Key key, bool value) {
    Set(key, EAnimationParameterType::Boolean, &ParameterData::ValueBool, value);
}
void QuarvelAnimationRuntimeParameters::SetInt(Key key, int value) {
    Set(key, EAnimationParameterType::Integer, &ParameterData::ValueInt, value);
}
void QuarvelAnimationRuntimeParameters::SetFloat(Key key, float value) {
    Set(key, EAnimationParameterType::Float, &ParameterData::ValueFloat, value);
}

int QuarvelAnimationRuntimeParameters::GetParameterId(Key key) const {
    const ParameterData* parameter = Find(key);
    return parameter ? parameter->Id : QuarvelAnimationParameterSet::VALUE_NONE;
}

EAnimationParameter QuarvelAnimationRuntimeParameters::GetParameterName(int id) const {
    for (const ParameterData& parameter : _parameters) {
        if (parameter.Id != id) continue;
        auto member = AnimationParameterHelper::FindParameter(parameter.Name);
        // A member may belong to another parameter of the same name that came later, so it is
        // returned only if it leads back to this one.
        if (member && Find(*member) == &parameter) return *member;
    }
    return EAnimationParameter::None;
}

std::string QuarvelAnimationRuntimeParameters::GetName(int id) const {
    return _immutableData ? _immutableData->GetName(id) : "None";
}

} // namespace Quarvel::Gameplay::Core::Logic
