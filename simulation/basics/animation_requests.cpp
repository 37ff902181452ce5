/*
 * Turns wishes about animation parameters into entries of the buffers on a character. Settings
 * become AnimationData through ToAnimationData, Apply passes its entries to the setter of their
 * type, and the setters end in Request, which appends to the buffer of the matching request type.
 * Nothing is animated here: the entries wait for whoever reads the buffers.
 */
#include "simulation/basics/animation_requests.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

template<class TRequest, class T>
void Request(EntityManager& entities, Entity character, EAnimationParameter parameter, T value) {
    // Without the buffer the request is dropped and nothing is logged. Appending keeps the order
    // of the calls, which decides between two requests for one parameter.
    if (auto* requests = entities.Find<Buffer<TRequest>>(character))
        requests->push_back({{parameter, value}});
}

} // namespace

void QuarvelAnimationParameterUtils::SetTrigger(EntityManager& entities, Entity character,
                                                EAnimationParameter parameter) {
    Request<AnimationTriggerParameterChangeRequest>(entities, character, parameter, true);
}

// Shares its buffer with SetTrigger and differs only in the value, so the later of the two calls
// wins.
void QuarvelAnimationParameterUtils::ResetTrigger(EntityManager& entities, Entity character,
                                                  EAnimationParameter parameter) {
    Request<AnimationTriggerParameterChangeRequest>(entities, character, parameter, false);
}

void QuarvelAnimationParameterUtils::SetBool(EntityManager& entities, Entity character,
                                             EAnimationParameter parameter, bool value) {
    Request<AnimationBoolParameterChangeRequest>(entities, character, parameter, value);
}

void QuarvelAnimationParameterUtils::SetInt(EntityManager& entities, Entity character,
                                            EAnimationParameter parameter, int value) {
    Request<AnimationIntParameterChangeRequest>(entities, character, parameter, value);
}

void QuarvelAnimationParameterUtils::SetFloat(EntityManager& entities, Entity character,
                                              EAnimationParameter parameter, float value) {
    Request<AnimationFloatParameterChangeRequest>(entities, character, parameter, value);
}

void AnimationDataUtils::Apply(EntityManager& entities, const AnimationData& data, Entity character) {
    using namespace QuarvelAnimationParameterUtils;
    // The stored value isn't read, so even a false entry sets its trigger; only ResetTrigger
    // resets one.
    for (const auto& [name, value] : data.TriggerParams)
        SetTrigger(entities, character, name);
    for (const auto& [name, value] : data.BoolParams)
        SetBool(entities, character, name, value);
    for (const auto& [name, value] : data.IntParams)
        SetInt(entities, character, name, value);
    for (const auto& [name, value] : data.FloatParams)
        SetFloat(entities, character, name, value);
}

AnimationData AnimationParameterSettingsHelper::ToAnimationData(const AnimationParameterSettings& settings) {
    // Each list has room for 7 entries, so the settings may hold at most 7 parameters of one type.
    AnimationData data;
    for (const AnimationParameterData& parameter : settings.Parameters) {
        // The name decides the type, and only the value field of that type is read: an integer
        // parameter with ValueInt 3 and ValueBool true puts 3 into IntParams. There is no default,
        // so a new type is dropped silently until it gets a case here.
        switch (AnimationParameterHelper::GetParameterType(parameter.Name)) {
        case EAnimationParameterType::None:
            break;
        case EAnimationParameterType::Trigger:
            data.TriggerParams.Add({parameter.Name, true});
            break;
        case EAnimationParameterType::Boolean:
            data.BoolParams.Add({parameter.Name, parameter.ValueBool});
            break;
        case EAnimationParameterType::Integer:
            data.IntParams.Add({parameter.Name, parameter.ValueInt});
            break;
        case EAnimationParameterType::Float:
            data.FloatParams.Add({parameter.Name, parameter.ValueFloat});
            break;
        }
    }
    return data;
}

} // namespace Quarvel::Gameplay::Core::Logic
