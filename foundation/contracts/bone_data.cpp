/*
 * Compares, blends and prints the local pose of one animation bone: its position, rotation and
 * single scale factor.
 */
#include "foundation/contracts/bone_data.h"

#include <glm/gtx/norm.hpp>
#include <glm/gtx/string_cast.hpp>

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"

namespace Quarvel {

using namespace Engine;

// Ids are not compared. The position is checked by squared distance, so 1e-8 allows the two points
// to lie 0.0001 apart.
bool QuarvelAnimationBoneData::IsValuesEqual(const QuarvelAnimationBoneData& other) const {
    return glm::distance2(LocalPosition, other.LocalPosition) <= 1e-8f &&
           Math::Angle(LocalRotation, other.LocalRotation) <= 0.001f &&
           std::abs(LocalScale - other.LocalScale) <= 1e-8f;
}

// The result keeps the Id of this bone, whatever the Id of the other.
QuarvelAnimationBoneData QuarvelAnimationBoneData::Lerp(const QuarvelAnimationBoneData& other,
                                                        float ratio) const {
    float clamped = Math::Clamp01(ratio);
    return {Id, glm::mix(LocalPosition, other.LocalPosition, clamped),
            Math::Nlerp(LocalRotation, other.LocalRotation, ratio),
            glm::mix(LocalScale, other.LocalScale, clamped)};
}

std::string QuarvelAnimationBoneData::ToString() const {
    return fmt::format("Id: {0}, LocalPosition: {1}, LocalRotation: {2}, LocalScale: {3}", Id,
                       glm::to_string(LocalPosition), glm::to_string(LocalRotation), LocalScale);
}

} // namespace Quarvel
