/*
 * Blends a body from the pose in which it was last shown into the clips that raise it. A Rising
 * keeps a snapshot of that pose, picks the way up from how the body lies, and then runs on one
 * clock, which Follow advances and the turning, blending and pressing of hands read. While he
 * falls that clock stands still, so the snapshot holds in full with the sprawl laid over it, until
 * Land or Unfold takes a new snapshot.
 */
#include "presentation/match_views/characters/rising.h"

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/math/steering.h"
#include "presentation/match_views/characters/weapon_aim.h"

namespace Quarvel {

using namespace Engine;

// The hips are kept in world axes relative to the place, and the other bones by their local turns,
// so the whole pose moves along with the place.
FormerPose::FormerPose(const CharacterRuntimeInfo& body, const glm::vec3& place)
    : _hips{body.MainBone->Position() - place, body.MainBone->Rotation()} {
    for (int slot = 1; slot < Count; slot++)
        _turns[slot] = body.TryGetTransform(SkeletonSlot(slot))->LocalRotation;
    _held = BonePose::Of(*body.TryGetTransform(SkeletonSlot::ItemRight));
}

void FormerPose::Hold(const CharacterRuntimeInfo& body, const glm::vec3& place, float share,
                      float above) const {
    // Nothing is drawn back now, whatever the share above. Apply relies on this: its share above
    // runs out first, at 0.26 s against 0.42 s.
    if (share <= 0) return;
    for (int slot = 1; slot < Count; slot++) {
        SceneObject& bone = *body.TryGetTransform(SkeletonSlot(slot));
        // The main bone gets its turn in world axes below; blending it here too would count it
        // twice.
        if (&bone != body.MainBone.Get())
            bone.LocalRotation = Math::Slerp(bone.LocalRotation, _turns[slot],
                                             SkeletonSlot(slot) < SkeletonSlot::ThighLeft ? above : share);
    }
    SceneObject &hips = *body.MainBone, &item = *body.TryGetTransform(SkeletonSlot::ItemRight);
    item.LocalPosition = glm::mix(item.LocalPosition, _held.Place, above);
    item.LocalRotation = Math::Slerp(item.LocalRotation, _held.Turn, above);
    hips.SetPosition(glm::mix(hips.Position(), place + _hips.Place, share));
    hips.SetRotation(Math::Slerp(hips.Rotation(), _hips.Turn, share));
}

Rising::Rising(const CharacterRuntimeInfo& lying, const glm::vec3& place, std::optional<Sprawl> falls)
    : _seconds(0), _falls(falls), _sprawl(falls.value_or(Sprawl())), _place(place), _start(place),
      _lay(lying, place) {
    const SceneObject &hips = *lying.MainBone, &head = *lying.TryGetTransform(SkeletonSlot::Head);
    // Hips and chest may face different ways in a bent body, so their fronts are added up.
    const glm::vec3 front = hips.Rotation() * Math::Forward + head.Parent()->Rotation() * Math::Forward,
                    up = glm::normalize(head.Position() - hips.Position());
    constexpr float upright = 0.5f;
    // The line from hips to head rises by more than 30 degrees.
    const bool sits = up.y > upright;
    _way = sits ? Sitting : front.y > 0 ? FaceUp : FaceDown;
    // Who lies on his face gets up towards his head, and who lies on his back towards his feet. On
    // his back with the head along +z he thus has a heading of 180 degrees.
    const glm::vec3 ahead = sits ? front : _way == FaceDown ? up : -up;
    _heading = glm::degrees(std::atan2(ahead.x, ahead.z));
}

void Rising::KnockDown() {
    if (_falls)
        _staysDown = true;
    else
        *this = {};
}

void Rising::Land(const CharacterRuntimeInfo& lying, const glm::vec3& place) {
    constexpr float stunned = 0.13f, haste = 0.8f;
    const float fallen = _fallen;
    // The new snapshot reads the bones, so they must first have the pose of the fall.
    Apply(lying); // so far the other body may have been shown
    *this = {lying, place};
    // Below 0 the snapshot holds in full and Pace stops the clips.
    _seconds = -stunned;
    // After half a second of falling the pace is 1.4, and he is up (0.13 + 1.2) / 1.4 = 0.95 s
    // after he landed. It is 1.8 at most.
    _pace = 1 + haste * std::min(fallen, 1.f);
}

void Rising::Unfold(const CharacterRuntimeInfo& falling) {
    // This has to come before the flag is cleared, or the sprawl would be missing from the
    // snapshot. The clock is still at 0, so at double pace he takes 0.6 s.
    Apply(falling);
    _lay = {falling, _place};
    _falls = false;
    _unfolds = true;
    _pace = 2;
}

void Rising::Follow(const glm::vec3& place, float height, float deltaTime) {
    (_falls ? _fallen : _seconds) += _pace * deltaTime;
    const glm::vec3 before = _place;
    // The rate grows as time runs out: with 0.1 s left it is 30. The lower limit also keeps it
    // finite once the clock is past the end.
    const float left = std::max(Lasts - _seconds, 0.001f); // who runs by then has caught up
    _place = Math::Approach(_place, place, std::max(_falls || _unfolds ? 25.f : 9.f, 3 / left), deltaTime);
    _sprawl.Lies = Math::Approach(_sprawl.Lies, LiesAt(height), 20, deltaTime);
    _sprawl.Seconds += deltaTime;
    if (deltaTime > 0) _sprawl.Speed = (_place - before) / deltaTime;
    constexpr float slow = 0.5f; // metres a second
    // A single faster frame starts this count again.
    _still = glm::distance(before, _place) < slow * deltaTime ? _still + deltaTime : 0;
}

glm::quat Rising::Facing(const glm::quat& wanted) {
    constexpr float begins = 0.2f, ends = 0.95f; // seconds
    // Who looks round meanwhile goes on in the same sense, or he would flip over as he passes half a turn.
    _turn += Math::DeltaAngle(_heading + _turn, Math::ToEuler(wanted).y);
    return Math::FromEuler({0, _heading + _turn * glm::smoothstep(begins, ends, _seconds), 0});
}

void Rising::Apply(const CharacterRuntimeInfo& body) const {
    constexpr float looks = 0.26f, leaves = 0.42f; // seconds
    _lay.Hold(body, _place, 1 - glm::smoothstep(0.08f, leaves, _seconds),
              1 - glm::smoothstep(0.f, looks, _seconds));
    if (_falls) Fall(body);
}

void Rising::Fall(const CharacterRuntimeInfo& body) const {
    SceneObject& hips = *body.MainBone;
    hips.SetRotation(Math::Slerp(hips.Rotation(), Flat(hips.Rotation()), _sprawl.Lies));
    _sprawl.Apply(body, 1);
}

void Rising::PushOff(const CharacterRuntimeInfo& body, bool isHeavy) const {
    using enum SkeletonSlot;
    constexpr float mitt = 0.1f, aside = 0.44f, broader = 0.7f; // metres
    const Limb left = Arm(body, ShoulderLeft, ElbowLeft, HandLeft),
               right = Arm(body, ShoulderRight, ElbowRight, HandRight);
    // Long upper arms set the hand further out: an elbow 0.3 m from the shoulder gives 0.65 m.
    const float out = aside + broader * std::abs(left.Lower.LocalPosition.x), ahead = _way == FaceUp ? -0.24f
                                                                                      : _way == Sitting
                                                                                          ? 0.1f
                                                                                          : 0.36f;
    Press(left, {-out, mitt, ahead}, Math::FromEuler({-75, _heading - 30, 0}));
    if (!isHeavy) return;
    LeanOnWeapon(body, Press(right, {out - 0.1f, HeightToLean(body), 0.25f}));
}

float Rising::Press(const Limb& arm, const glm::vec3& place, std::optional<glm::quat> turn) const {
    constexpr float begins = 0.06f, rests = 0.2f, leaves = 0.76f, isFree = 1; // seconds
    const float length = glm::length(arm.Lower.LocalPosition) + glm::length(arm.End.LocalPosition);
    constexpr float near = 0.3f; // metres; what goes further is the floor
    // The hand stays where it was pressed while he shifts by up to 0.3 m, and goes along with the
    // rest: after 0.5 m it has moved 0.2 m.
    const glm::vec3 moved = _place - _start,
                    along = moved * std::max(1 - near / std::max(glm::length(moved), near), 0.f);
    const glm::vec3 goal = _start + along + Math::FromEuler({0, _heading, 0}) * place;
    // The shoulder's height above the hand's place in lengths of the arm. Above 1 the hand can't
    // get there, and from 1.25 to 1.6 it lets go, even if its time isn't over.
    const float high = (arm.Upper.Position().y - goal.y) / length;
    const float share =
        glm::smoothstep(begins, rests, _seconds) *
        (1 - std::max(glm::smoothstep(1.25f, 1.6f, high), glm::smoothstep(leaves, isFree, _seconds)));
    const SceneObject& shoulder = *arm.Upper.Parent();
    arm.ReachWithElbowOut({shoulder.Position(), shoulder.Rotation()}, goal, turn, share);
    return share;
}

} // namespace Quarvel
