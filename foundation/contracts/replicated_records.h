// The small records that replicated fields and inputs carry in place of a single number. Two values that are
// equal here are not worth sending twice.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include <glm/gtc/quaternion.hpp>
#include <glm/vec3.hpp>

#include "foundation/contracts/match_states.h"

namespace Quarvel {

struct AbilityStackOutputData {
    int StackCount = 0;
    int StackCooldownEndTime = 0; // match time in ms at which the next charge is back
    bool operator==(const AbilityStackOutputData&) const = default;
};

struct AbilityCooldownOutputData {
    int CooldownEndTime = 0; // match time in ms
    bool operator==(const AbilityCooldownOutputData&) const = default;
};

/// Animation parameters by id, of bool, int or float. No list is not the same as an empty one.
template<class T>
struct AnimationParametersOutputData {
    struct AnimationParameterData {
        int ParameterId = 0;
        T Value{};
        bool operator==(const AnimationParameterData&) const = default;
        std::string ToString() const;
    };
    std::optional<std::vector<AnimationParameterData>> Parameters;
    bool operator==(const AnimationParametersOutputData&) const = default;
    std::string ToString() const;
};
using AnimationBoolParametersOutputData = AnimationParametersOutputData<bool>;
using AnimationIntParametersOutputData = AnimationParametersOutputData<int>;
using AnimationFloatParametersOutputData = AnimationParametersOutputData<float>;

struct BodyStateNetworkData {
    EBodyState CurrentState = EBodyState::None;
    float StateEndTimer = 0;
    bool operator==(const BodyStateNetworkData&) const = default;
    std::string ToString() const;
};

/// The stick's axes, each -1 to 1. MovementX is the vertical one.
struct MoveData {
    float MovementX = 0;
    float MovementY = 0;
    bool operator==(const MoveData& other) const; // less than 0.001 apart is equal
    std::string ToString() const;
};

struct RotateData {
    float Angle = 0; // in degrees
    bool operator==(const RotateData& other) const; // as above
    std::string ToString() const;
};

/// The effect to play, named by its content id and prefix.
struct PlayEffectTriggerData {
    int Id = 0;
    int Prefix = 0;
    bool operator==(const PlayEffectTriggerData&) const = default;
};

struct StopEffectTriggerData {
    int Id = 0;
    int Prefix = 0;
    bool operator==(const StopEffectTriggerData&) const = default;
};

struct PlayWorldEffectTriggerData {
    int Id = 0;
    int Prefix = 0;
    glm::vec3 Position{0, 0, 0};
    glm::quat Rotation{1, 0, 0, 0};
    /// A rotation and its negation are different here.
    bool operator==(const PlayWorldEffectTriggerData& other) const;
};

struct ShotParams {
    glm::vec3 To{0, 0, 0}; // the point that the shot reached
    bool IsCharacterHit = false;
};

/// What a weapon's modifiers multiply, for the development read-out.
struct ModifierCollection {
    float AimSectorHeight = 0;
    float AimSectorTruncationRate = 0;
    float AimSectorHorizontalAngle = 0;
    float AimSectorVerticalAngle = 0;
    float DamageFraction = 0;
    float FireRate = 0;
    float CameraHeight = 0;
    static const ModifierCollection Default; // changes nothing
    bool operator==(const ModifierCollection&) const = default;
    std::string ToString() const;
};
inline constexpr ModifierCollection ModifierCollection::Default{1, 1, 1, 1, 1, 1, 1};

} // namespace Quarvel
