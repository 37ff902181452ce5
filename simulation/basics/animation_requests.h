// Nobody drives a character's animation directly. Whoever wants something of it adds requests to the buffers
// of the character; the animation systems heed them in the same step, and the players' views get them too.
//
//     QuarvelAnimationParameterUtils::SetTrigger(entities, hero, EAnimationParameter::Melee);
#pragma once

#include "foundation/characters/animation_parameters.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

template<class T>
struct AnimationParameterValue {
    EAnimationParameter Name = EAnimationParameter::None;
    T Value{};
};

// Elements of buffers on an animated character. Triggers go first, then bools, ints and floats; of two
// requests for one parameter the later counts.

struct AnimationTriggerParameterChangeRequest : AnimationParameterValue<bool> {
}; ///< false resets the trigger
struct AnimationBoolParameterChangeRequest : AnimationParameterValue<bool> {};
struct AnimationIntParameterChangeRequest : AnimationParameterValue<int> {};
struct AnimationFloatParameterChangeRequest : AnimationParameterValue<float> {};

using AnimationBoolParameter = AnimationParameterValue<bool>;
using AnimationIntParameter = AnimationParameterValue<int>;
using AnimationFloatParameter = AnimationParameterValue<float>;

/// A set of parameters that a component can carry.
struct AnimationData {
    static constexpr int Capacity = 7;
    FixedList<AnimationBoolParameter, Capacity> TriggerParams; ///< all are set, whatever their value
    FixedList<AnimationBoolParameter, Capacity> BoolParams;
    FixedList<AnimationIntParameter, Capacity> IntParams;
    FixedList<AnimationFloatParameter, Capacity> FloatParams;
};

// A character without the buffer is left alone by all of these.

namespace QuarvelAnimationParameterUtils {

void SetTrigger(EntityManager& entities, Entity character, EAnimationParameter parameter);
void ResetTrigger(EntityManager& entities, Entity character, EAnimationParameter parameter);
void SetBool(EntityManager& entities, Entity character, EAnimationParameter parameter, bool value);
void SetInt(EntityManager& entities, Entity character, EAnimationParameter parameter, int value);
void SetFloat(EntityManager& entities, Entity character, EAnimationParameter parameter, float value);

} // namespace QuarvelAnimationParameterUtils

namespace AnimationDataUtils {

/// Requests all parameters of the set.
void Apply(EntityManager& entities, const AnimationData& data, Entity character);

} // namespace AnimationDataUtils

namespace AnimationParameterSettingsHelper {

AnimationData ToAnimationData(const AnimationParameterSettings& settings);

} // namespace AnimationParameterSettingsHelper

} // namespace Quarvel::Gameplay::Core::Logic
