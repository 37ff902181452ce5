/*
 * Compares, blends and prints bone poses, and packs each into nine floats and back. Save and Load
 * share one fixed order of those floats, so a change to one needs the same change in the other,
 * and forms written earlier keep the old order. All values stay local to the parent bone.
 */
#include "foundation/characters/bone_data.h"

#include <fmt/format.h>
#include <glm/gtx/norm.hpp>
#include <glm/gtx/string_cast.hpp>

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"

namespace Quarvel {

using namespace Engine;

bool QuarvelAnimationBoneData::IsValuesEqual(const QuarvelAnimationBoneData& other) const {
    // distance2 is squared, so 1e-8 lets positions lie 0.0001 apart.
    return glm::distance2(LocalPosition, other.LocalPosition) <= 1e-8f &&
           Math::Angle(LocalRotation, other.LocalRotation) <= 0.001f &&
           std::abs(LocalScale - other.LocalScale) <= 1e-8f;
}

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

using BoneForm = Engine::WrittenAs<Quarvel::QuarvelAnimationBoneData>;

BoneForm::Form BoneForm::Save(const Quarvel::QuarvelAnimationBoneData& bone) {
    const glm::vec3& p = bone.LocalPosition;
    const glm::quat& r = bone.LocalRotation;
    // As a float the id is exact up to 16777216.
    return {static_cast<float>(bone.Id), p.x, p.y, p.z, r.x, r.y, r.z, r.w, bone.LocalScale};
}

void BoneForm::Load(const Form& form, Quarvel::QuarvelAnimationBoneData& bone) {
    // The glm::quat constructor takes w first, while the form holds x, y, z, w in 4 to 7, so
    // form[7] leads.
    bone = {Engine::Math::ToInt(form[0]),
            {form[1], form[2], form[3]},
            {form[7], form[4], form[5], form[6]},
            form[8]};
}
