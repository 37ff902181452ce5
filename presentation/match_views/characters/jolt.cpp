/*
 * Throws a hero's body to the left or right of the picture when he is hit, and lets it swing back.
 * Hit only sets the target, the side and the timers; Apply, once a frame, moves the springs on and
 * then bends hips, spine and head, while StandingLegs holds the feet. Hits that follow each other
 * closely add up in _steady, and once that is long enough Apply also has Shield pose him.
 */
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
    constexpr float clearly = 0.4f, steady = 0.2f;
    // A hit within the beat is dropped whole: _since runs on, so that a beam which hits in every
    // frame still jerks him about every 0.08 seconds.
    if (_since < beat) return 0;
    _steady = _since < steady ? _steady + _since : 0;
    _way = way;
    const float aside = glm::dot(way, RightInPicture());
    // A hit from the side decides it. One along the view changes sides after a pause, but within a
    // salvo it keeps the side, so that the tilts add up.
    if (std::abs(aside) > clearly)
        _side = std::copysign(1.f, aside);
    else if (_since > salvo)
        _side = -_side;
    _since = 0;
    const float power = std::sqrt(share);
    // A share of 0.04 gives a power of 0.2 and throws him by 0.08 + 0.28 = 0.36 radians. If he
    // still leans 0.3 to that side, 0.12 more are added.
    _thrown = _side * (0.08f + 1.4f * power + 0.4f * std::max(_side * _tilt, 0.f));
    _held = glm::mix(0.04f, 0.08f, std::min(3 * power, 1.f));
    return power;
}

float Jolt::Side(const CharacterRuntimeInfo& body) const {
    return std::copysign(1.f, _side * glm::dot(body.BonesRoot->Rotation() * Math::Right, RightInPicture()));
}

/// In radians, about an axis seen from where he stands.
static void Turn(const CharacterRuntimeInfo& body, SkeletonSlot slot, float angle, const glm::vec3& axis) {
    const glm::quat stand = body.BonesRoot->Rotation();
    SceneObject& bone = *body.TryGetTransform(slot);
    // The turn is brought from his frame into the world and put before the bone's own, so the axis
    // doesn't depend on how the bone lies.
    bone.SetRotation(stand * glm::angleAxis(angle, axis) * glm::inverse(stand) * bone.Rotation());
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
    constexpr float surprised = 0.2f, over = 0.15f; // seconds
    // Hits 0.12 seconds apart bring _steady to 0, 0.12 and 0.24, so he begins to shield himself
    // with the third.
    const bool isInBeam = _steady > surprised && _since < over;
    _shielding = Math::Approach(_shielding, isInBeam ? 1.f : 0.f, isInBeam ? 14 : 9, deltaTime);
    for (float step; deltaTime > 0; deltaTime -= step) {
        // A long frame is cut into steps of at most 1/60 second, so that the springs don't leap:
        // one of 0.05 seconds takes three.
        step = std::min(deltaTime, longest);
        if (_held > 0) {
            _held -= step;
            _tilt = Math::Approach(_tilt, _thrown, 70, step);
            _tilting = 0;
        } else {
            Math::Swing(_tilt, _tilting, 0.f, 14.5f, 0.33f, step);
        }
        Math::Swing(_head, _nodding, _tilt, 30, 0.4f, step);
    }
    if (share * _shielding > 0.01f) Shield(body, share * _shielding);
    if (std::abs(_tilt) + std::abs(_head) < least) return;
    using enum SkeletonSlot;
    glm::vec3 aside = glm::inverse(body.BonesRoot->Rotation()) * RightInPicture();
    aside.y = 0;
    // A positive angle about this axis leans him towards the right of the picture.
    const glm::vec3 axis = glm::normalize(glm::cross(Math::Up, aside));
    share *= Farness(body.BonesRoot->Position()) * (1 - 0.5f * _shielding); // which leans him aside, too
    // Small tilts stay nearly as they are and large ones level off below 0.6 before the share:
    // 0.36 becomes 0.32.
    const float tilt = share * most * std::tanh(_tilt / most), head = share * most * std::tanh(_head / most);
    // It notes where the feet are, so it has to be made before the hips move, and Stand called
    // after.
    const StandingLegs legs(body);
    body.TryGetTransform(Pelvis)->LocalPosition += 0.6f * tilt * aside;
    Turn(body, Pelvis, 0.5f * tilt, axis);
    legs.Stand();
    Turn(body, Spine, 0.5f * tilt, axis);
    Turn(body, Head, head - 0.4f * tilt, axis);
}

void Jolt::Shield(const CharacterRuntimeInfo& body, float share) const {
    using enum SkeletonSlot;
    const SceneObject& root = *body.BonesRoot;
    const glm::vec3 away = glm::inverse(root.Rotation()) * _way;
    // A hit adds _since to _steady before it clears it, so their sum, and with it the shaking,
    // runs on without a jump.
    const float shakes = std::sin(70 * _steady + 70 * _since);
    // Who bends towards the eye is a lump, and who faces it may bend far.
    const Camera* eye = Camera::Main();
    const float faces =
        eye ? glm::smoothstep(0.f, 0.7f, glm::dot(eye->Object().Rotation() * Math::Forward, _way)) : 0;
    auto turn = [&](SkeletonSlot slot, const glm::vec3& axis) {
        const float angle = glm::length(axis);
        if (angle < 1e-4f) return; // it has no way
        Turn(body, slot, angle, axis / angle);
    };
    const glm::vec3 back = share * glm::cross(Math::Up, away);
    const StandingLegs legs(body);
    body.TryGetTransform(Pelvis)->LocalPosition +=
        share * (0.1f * away - 0.1f * Math::Up + (0.18f * faces + 0.03f * shakes) * Math::Right);
    turn(Pelvis, 0.06f * back - 0.15f * share * faces * Math::Forward);
    legs.Stand();
    turn(Spine, 0.1f * back + share * (0.04f - 0.25f * faces + 0.05f * shakes) * Math::Forward);
    turn(Head, share * (0.06f * shakes * Math::Forward + 0.3f * Math::Up));
    // The arm comes last, since both its shoulder and the face it covers have moved with the turns
    // above.
    const Limb arm = Arm(body, ShoulderLeft, ElbowLeft, HandLeft);
    const glm::vec3 face =
        BonePose::Of(*body.TryGetTransform(Head), root).Place + (0.25f + 0.3f * faces) * Math::Up;
    arm.ReachWithElbowOut(BonePose::Of(*arm.Upper.Parent(), root),
                          face - 0.6f * away + 0.05f * shakes * Math::Up, {}, share);
}

} // namespace Quarvel
