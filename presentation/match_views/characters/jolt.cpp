#include "presentation/match_views/characters/jolt.h"

#include "engine/math/steering.h"
#include "engine/rendering/camera.h"
#include "presentation/match_views/characters/limb.h"

namespace Quarvel {

using namespace Engine;

static glm::vec3 RightInPicture() {
    const Camera* eye = Camera::Main();
    return eye ? eye->Object().Rotation() * Math::Right : Math::Right;
}

float Jolt::Hit(const glm::vec3& way, float share) {
    constexpr float beat = 0.08f, salvo = 0.45f; // seconds: a beam hits him more often
    constexpr float clearly = 0.4f;
    if (_since < beat) return 0;
    const float aside = glm::dot(way, RightInPicture());
    if (std::abs(aside) > clearly)
        _side = std::copysign(1.f, aside);
    else if (_since > salvo)
        _side = -_side;
    _since = 0;
    const float power = std::sqrt(share);
    _tilting += _side * (24 * power + 40 * share);
    return power;
}

float Jolt::Side(const CharacterRuntimeInfo& body) const {
    return std::copysign(_side, _side * glm::dot(body.BonesRoot->Rotation() * Math::Right, RightInPicture()));
}

/// Who is farther away, and so smaller in the picture, is thrown further.
static float Farness(const glm::vec3& place) {
    constexpr float usual = 14, least = 0.7f, most = 1.35f; // metres, and shares
    const Camera* eye = Camera::Main();
    return eye ? glm::clamp(glm::distance(eye->Object().Position(), place) / usual, least, most) : 1;
}

void Jolt::Apply(const CharacterRuntimeInfo& body, float share, float deltaTime) {
    constexpr float most = 0.6f, least = 0.002f, longest = 1 / 60.f;
    _since += deltaTime;
    for (float step; deltaTime > 0; deltaTime -= step) {
        step = std::min(deltaTime, longest);
        Math::Swing(_tilt, _tilting, 0.f, 14.5f, 0.33f, step);
        Math::Swing(_head, _nodding, _tilt, 30, 0.4f, step);
    }
    if (std::abs(_tilt) + std::abs(_head) < least) return;
    using enum SkeletonSlot;
    const glm::quat stand = body.BonesRoot->Rotation();
    glm::vec3 aside = glm::inverse(stand) * RightInPicture();
    aside.y = 0;
    const glm::vec3 axis = glm::normalize(glm::cross(Math::Up, aside));
    share *= Farness(body.BonesRoot->Position());
    const float tilt = share * most * std::tanh(_tilt / most), head = share * most * std::tanh(_head / most);
    auto turn = [&](SkeletonSlot slot, float angle) {
        SceneObject& bone = *body.TryGetTransform(slot);
        bone.SetRotation(stand * glm::angleAxis(angle, axis) * glm::inverse(stand) * bone.Rotation());
    };
    const StandingLegs legs(body);
    body.TryGetTransform(Pelvis)->LocalPosition += 0.6f * tilt * aside;
    turn(Pelvis, 0.5f * tilt);
    legs.Stand();
    turn(Spine, 0.5f * tilt);
    turn(Head, head - 0.4f * tilt);
}

} // namespace Quarvel
