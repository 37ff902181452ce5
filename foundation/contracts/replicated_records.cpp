/*
 * Gives the replicated records their log texts and the equality that tells a changed value from a
 * repeated one. Stick axes and angles share one tolerance through IsNear, while a world effect
 * needs equal ids and a nearly equal position and rotation.
 */
#include "foundation/contracts/replicated_records.h"

#include <cmath>

#include <fmt/format.h>

namespace Quarvel {

namespace {
// Strictly less than 0.001 apart: 0.5 and 0.5004 are equal, 0.5 and 0.502 are not. NaN equals
// nothing, not even itself.
bool IsNear(float a, float b) {
    return std::abs(static_cast<double>(a) - b) < 0.001;
}
} // namespace

template<class T>
std::string AnimationParametersOutputData<T>::AnimationParameterData::ToString() const {
    if constexpr (std::is_same_v<T, bool>)
        return fmt::format("{0} : {1}", ParameterId, Value ? "True" : "False");
    return fmt::format("{0} : {1}", ParameterId, Value);
}

template<class T>
std::string AnimationParametersOutputData<T>::ToString() const {
    // A missing list leaves the text blank after the colon, an empty one prints 0.
    return "Parameters: " + (Parameters ? std::to_string(Parameters->size()) : "");
}

// The member bodies stand in this source file, so every T whose ToString is used elsewhere must be
// instantiated here, or the program does not link.
template struct AnimationParametersOutputData<bool>;
template struct AnimationParametersOutputData<int>;
template struct AnimationParametersOutputData<float>;

std::string BodyStateNetworkData::ToString() const {
    return fmt::format("CurrentState: {0}; FallDuration: {1}", Engine::EnumText(CurrentState), StateEndTimer);
}

bool MoveData::operator==(const MoveData& other) const {
    return IsNear(MovementX, other.MovementX) && IsNear(MovementY, other.MovementY);
}

std::string MoveData::ToString() const {
    return fmt::format("({0} : {1})", MovementX, MovementY);
}

bool RotateData::operator==(const RotateData& other) const {
    return IsNear(Angle, other.Angle);
}

std::string RotateData::ToString() const {
    return fmt::format("({0})", Angle);
}

bool PlayWorldEffectTriggerData::operator==(const PlayWorldEffectTriggerData& other) const {
    glm::vec3 way = Position - other.Position;
    // Comparing the squared distance saves the root; the limit is about 0.00001 in length. For
    // unit quaternions the dot product is the cosine of half the angle between them, so rotations
    // may differ by about 0.16 degrees.
    return Id == other.Id && Prefix == other.Prefix && glm::dot(way, way) < 9.9999994e-11f &&
           glm::dot(Rotation, other.Rotation) > 0.99999899f;
}

std::string ModifierCollection::ToString() const {
    return fmt::format("AimSectorHeight: {0}, AimSectorTruncationRate: {1}, AimSectorHorizontalAngle: {2}, "
                       "AimSectorVerticalAngle: {3}, DamageFraction: {4}, FireRate: {5}, CameraHeight: {6}",
                       AimSectorHeight, AimSectorTruncationRate, AimSectorHorizontalAngle,
                       AimSectorVerticalAngle, DamageFraction, FireRate, CameraHeight);
}

} // namespace Quarvel
