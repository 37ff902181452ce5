#include "presentation/match_views/characters/thrown.h"

#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"

namespace Quarvel {

using namespace Engine;

static glm::quat Eye() {
    const Camera* eye = Camera::Main();
    return eye ? eye->Object().Rotation() : Math::Identity;
}

bool FacesEye(const glm::quat& hips) {
    return glm::dot(hips * Math::Forward, Eye() * Math::Forward) < 0;
}

glm::quat Thrown(bool facesEye, float tilt) {
    return Eye() * Math::FromEuler({0, 0, -tilt}) * Math::FromEuler({0, facesEye ? 180.f : 0, 0});
}

glm::quat Flat(const glm::quat& hips) {
    const glm::vec3 front = hips * Math::Forward, up = hips * Math::Up;
    const float side = front.y < 0 ? -1.f : 1.f;
    const glm::vec3 level = glm::vec3(1, 0, 1) * (up - side * up.y * front);
    return glm::length(level) > 0.01f ? Math::LookRotation(side * Math::Up, level) : hips;
}

float LiesAt(float height) {
    return 1 - glm::smoothstep(0.25f, 0.85f, height);
}

float AcrossPicture(const glm::quat& lying) {
    constexpr float aslant = 30; // that much is left
    const glm::vec3 head = glm::inverse(Eye()) * (lying * Math::Up);
    const float away =
        glm::degrees(std::atan(head.z / std::copysign(std::max(std::abs(head.x), 1e-3f), head.x)));
    return std::abs(away) < aslant ? 0 : away - std::copysign(aslant, away);
}

void Sprawl(const CharacterRuntimeInfo& body, float side, float lies, float seconds, float share) {
    using enum SkeletonSlot;
    const float flies = 1 - lies, rows = 22 * flies * std::sin(15 * seconds),
                rolls = 10 * lies * std::sin(4 * seconds);
    const float left = side < 0 ? 72 : 122, right = side < 0 ? 116 : 72; // the lower arm is clear of his head
    for (const auto& [slot, degrees] : {std::pair<SkeletonSlot, glm::vec3>(Spine, {-4, 0, 0}),
                                        {Chest, {-6, 0, 0}},
                                        {Neck, {0, 0, 0}},
                                        {Head, {0, rolls, rolls}},
                                        {ShoulderLeft, {0, 0, rows - left}},
                                        {ShoulderRight, {0, 0, rows + right}},
                                        {ElbowLeft, {-5, 0, -20}},
                                        {ElbowRight, {-5, 0, 15}},
                                        {ThighLeft, {-12 * flies, 0, -32 - rows}},
                                        {ThighRight, {12 * flies, 0, 38 - rows}},
                                        {ShinLeft, {12, 0, 0}},
                                        {ShinRight, {16, 0, 0}}}) {
        SceneObject& bone = *body.TryGetTransform(slot);
        bone.LocalRotation = Math::Slerp(bone.LocalRotation, Math::FromEuler(degrees), share);
    }
}

} // namespace Quarvel
