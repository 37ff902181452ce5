// What the simulation and the character views know of a running animation: parameters go in, bone poses come
// out.
#pragma once

#include <memory>
#include <span>
#include <variant>

#include "engine/scenes/assets.h"
#include "foundation/characters/animation_parameters.h"
#include "foundation/characters/bone_data.h"

namespace Quarvel {

/// A parameter is found by its member, by its authored name or by its id in the parameter set.
using AnimationParameterKey = std::variant<EAnimationParameter, std::string_view, int>;

/// The running animation of one character.
class IAnimationRuntimeController {
public:
    virtual ~IAnimationRuntimeController() = default;

    using Param = std::pair<EAnimationParameter, EAnimationParameterType>;
    /// All parameters in the order of the parameter set.
    virtual std::span<const Param> ListParams() const = 0;
    virtual bool HasParameter(EAnimationParameter parameter) const = 0;
    /// -1 when the controller has no such parameter.
    virtual int GetParameterId(EAnimationParameter parameter) const = 0;

    // On the wire a parameter goes by its network index: its place among those of its type. -1 means none.
    virtual int GetMax(EAnimationParameterType type) const = 0;
    virtual int GetNetworkIndex(EAnimationParameterType type, int parameterId) const = 0;
    virtual int GetParameterId(EAnimationParameterType type, int networkIndex) const = 0;

    // A parameter that is missing or of another type is reported and nothing changes.
    virtual void SetTrigger(AnimationParameterKey key) = 0;
    virtual void ResetTrigger(AnimationParameterKey key) = 0;
    virtual void SetBool(AnimationParameterKey key, bool value) = 0;
    virtual void SetInt(AnimationParameterKey key, int value) = 0;
    virtual void SetFloat(AnimationParameterKey key, float value) = 0;

    /// The first layer, by which he walks, may go at another pace.
    virtual void Update(float deltaTime, float pace = 1) = 0;
    /// The pose after the last update, a record for each bone in the skeleton's order. It is composed when it
    /// is asked for and lives until the next update.
    virtual std::span<const QuarvelAnimationBoneData> LastSimulationResult() = 0;
    /// How much a layer shows just now. 0 when there is no such layer.
    virtual float LayerWeight(std::string_view name) const = 0;
};

/// An authored controller. Every character gets a running one of its own.
struct BaseAnimationController : Engine::Asset {
    virtual std::unique_ptr<IAnimationRuntimeController> Create() = 0;
};

/// On the template of a character that is animated.
class IAnimatedCharacter {
public:
    virtual ~IAnimatedCharacter() = default;
    /// May be null.
    virtual BaseAnimationController* Controller() const = 0;
};

} // namespace Quarvel
