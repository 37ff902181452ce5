/*
 * Keeps the feet planted in the world and moves the hips over them, so that a clip's pose answers
 * to how the body really moves. Apply runs once a frame: Follow gets velocity, turning and two
 * springs from the root's last place, Step decides where the feet are, and then hips and spine
 * change before legs.Stand fits the legs to them. Ankles and hips are in the root's frame, but a
 * Foot's Place is in the world.
 */
#include "presentation/match_views/characters/balance.h"

#include "engine/math/steering.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr float Standing = 1.5f;     // metres a second: who is faster runs, and his feet with him
constexpr float OnFloor = 0.14f;     // no ankle that stands is higher
constexpr float LowestAnkle = 0.06f; // or its sole would be in the floor

glm::quat Yaw(float degrees) {
    return glm::angleAxis(glm::radians(degrees), Math::Up);
}
float HeadingOf(const glm::quat& turn) {
    const glm::vec3 ahead = turn * Math::Forward;
    return glm::degrees(std::atan2(ahead.x, ahead.z));
}
/// However deep he bends his knees: seen from above, who squats is all head.
float Tall(float hips) {
    // Above 0.9 nothing changes, and below it the height only nears 0.8: 0.8 becomes 0.82, and 0.5
    // about 0.80.
    constexpr float bent = 0.9f, most = 0.1f; // metres
    return hips < bent ? bent - most * std::tanh((bent - hips) / most) : hips;
}
float Ease(float share) {
    return share * share * (3 - 2 * share);
}

} // namespace

void Balance::Apply(const CharacterRuntimeInfo& body, bool isGrounded, float deltaTime) {
    if (deltaTime <= 0) return;
    const SceneObject& root = *body.BonesRoot;
    const BonePose stand{root.Position(), root.Rotation()};
    Follow(stand, deltaTime);

    SceneObject& hips = *body.TryGetTransform(SkeletonSlot::Pelvis);
    StandingLegs legs(body);
    Spread(legs.Feet);
    // Step and the shift of weight below read the clip's ankles from legs.Feet, so the planted
    // ones may overwrite them only after both.
    Step(stand, legs.Feet, isGrounded, deltaTime);

    // The hips go half the way with the feet, and the back makes up for it.
    float twist = 0;
    for (const Foot& foot : _feet)
        twist += 0.25f * foot.Twist;
    SceneObject& spine = *body.TryGetTransform(SkeletonSlot::Spine);
    const glm::quat back = BonePose::Of(spine, root).Turn;
    hips.LocalRotation = Yaw(twist) * hips.LocalRotation;
    spine.LocalRotation = glm::inverse(hips.LocalRotation) * back;
    Lean(body);
    hips.LocalPosition += _aside + _height * Math::Up + _braced.Place;
    // This counts only while he is sunk. With _height at -0.05 and _giving at 1, the hips go 0.025
    // towards foot 1 and tilt by 0.1 radians, and the spine undoes the tilt.
    const float given = _giving * std::max(-_height, 0.f);
    const glm::quat upright = hips.LocalRotation * spine.LocalRotation;
    hips.LocalPosition.x += 0.5f * given;
    hips.LocalRotation = glm::angleAxis(-2 * given, Math::Forward) * hips.LocalRotation;
    spine.LocalRotation = glm::inverse(hips.LocalRotation) * upright;
    hips.LocalRotation = _braced.Turn * glm::angleAxis(1.5f * _height, Math::Right) * hips.LocalRotation;
    std::array<float, 2> lifted;
    for (int i = 0; i < 2; i++) {
        // The sine is 0 at both ends of a step and 1 halfway, where the hips go a fifth of the way
        // to the other foot.
        lifted[i] = std::sin(std::numbers::pi_v<float> * _feet[i].Done);
        const glm::vec3 toOther = legs.Feet[1 - i].Place - hips.LocalPosition; // it bears his weight
        hips.LocalPosition += 0.2f * lifted[i] * glm::vec3(toOther.x, 0, toOther.z);
    }
    hips.LocalPosition.y = glm::mix(hips.LocalPosition.y, Tall(hips.LocalPosition.y), _tall);
    const glm::vec3 floor = glm::inverse(stand.Turn) * _floor;
    const glm::quat slope = Math::FromToRotation(Math::Up, floor);
    float lowest = 0;
    for (int i = 0; i < 2; i++) {
        const Foot& foot = _feet[i];
        BonePose& ankle = legs.Feet[i];
        glm::vec3 place = glm::inverse(stand.Turn) * (foot.Place - stand.Place);
        // How high the sloping floor is under the foot, compared with the root. A normal of (-0.6,
        // 0.8, 0) and a foot at x 0.2 give 0.15. The normal must not be level, or this divides by
        // 0.
        const float rise = -(floor.x * place.x + floor.z * place.z) / floor.y;
        lowest = std::min(lowest, rise);
        place.y = std::max(ankle.Place.y, LowestAnkle) + 0.13f * lifted[i] + rise;
        ankle = {place, slope * Yaw(foot.Twist) * ankle.Turn};
    }
    hips.LocalPosition.y += 0.5f * lowest; // his knees do the rest
    legs.Stand();
}

/// Who stands has more than a shoe between his feet.
void Balance::Spread(std::span<BonePose, 2> feet) const {
    constexpr float apart = 0.46f; // metres
    const float running = Math::Clamp01(glm::length(_velocity) / Standing);
    const float missing = std::max(apart - (feet[1].Place.x - feet[0].Place.x), 0.f);
    for (int i = 0; i < 2; i++)
        feet[i].Place.x += (i - 0.5f) * _tall * (1 - running) * missing;
}

void Balance::Push(glm::vec3 blow) {
    // It changes the speed of _momentum, against the blow, and not its value. As _momentum falls
    // behind, Lean tilts him the way the blow goes.
    _pull -= 120.f * blow;
}

/// How he moves, and what his weight makes of it.
void Balance::Follow(const BonePose& stand, float deltaTime) {
    const float heading = HeadingOf(stand.Turn);
    // So long a way in one frame is a jump and not a speed. Reset clears _isKnown, so he begins
    // anew at this place, with no velocity from it.
    if (_isKnown && glm::distance(stand.Place, _place) > FarthestStep) Reset();
    if (!std::exchange(_isKnown, true)) {
        _place = stand.Place;
        _heading = heading;
        for (Foot& foot : _feet)
            foot.Done = -1; // not put down yet
    }
    const glm::vec3 moved = stand.Place - std::exchange(_place, stand.Place);
    const float turned = Math::DeltaAngle(std::exchange(_heading, heading), heading);
    _velocity = Math::Approach(_velocity, glm::vec3(moved.x, 0, moved.z) / deltaTime, 30, deltaTime);
    _turning = Math::Approach(_turning, turned / deltaTime, 15, deltaTime);
    _calm = glm::length(_velocity) < 0.3f && std::abs(_turning) < 20 ? _calm + deltaTime : 0;

    deltaTime = std::min(deltaTime, 0.05f); // or a long frame would throw him over
    Math::Swing(_momentum, _pull, _velocity, 8, 0.45f, deltaTime);
    Math::Swing(_height, _rise, 0.f, 13, 0.25f, deltaTime); // by his knees
}

void Balance::Lean(const CharacterRuntimeInfo& body) const {
    // As he speeds up, his velocity is ahead of _momentum and he leans forward. As he brakes it is
    // the other way round, and he leans back.
    const glm::vec3 change = glm::inverse(Yaw(_heading)) * (_velocity - _momentum);
    const float amount = glm::length(change);
    if (amount < 0.05f) return;
    // About 0.06 radians for a metre a second, but at most 0.42: a change of 5 gives 0.26.
    const float angle = 0.42f * std::tanh(amount * 0.06f / 0.42f);
    const glm::vec3 axis = glm::cross(Math::Up, change / amount);
    SceneObject &hips = *body.TryGetTransform(SkeletonSlot::Pelvis),
                &head = *body.TryGetTransform(SkeletonSlot::Head),
                &arm = *body.TryGetTransform(SkeletonSlot::ShoulderRight);
    const glm::quat headBefore = head.Rotation(), armBefore = arm.Rotation();
    const glm::quat tilt = glm::angleAxis(angle, axis);
    const glm::vec3 place = tilt * hips.LocalPosition;
    hips.LocalPosition += 0.6f * (place - hips.LocalPosition) - glm::vec3(0, 0.1f * angle, 0);
    hips.LocalRotation = tilt * hips.LocalRotation;
    head.SetRotation(Math::Slerp(head.Rotation(), headBefore, 0.7f));
    arm.SetRotation(armBefore);
}

// Done tells what a foot does: below 0 it has yet to be put down, from 0 to 1 it is on its way,
// and at 1 it stands or follows the clip. At most one step begins in a frame.
void Balance::Step(const BonePose& stand, std::span<const BonePose, 2> ankles, bool isGrounded,
                   float deltaTime) {
    const float speed = glm::length(_velocity);
    const float limit = _calm > 0.25f ? 0.3f : 1; // at last he puts his feet right
    // Who brakes puts a foot ahead.
    const glm::vec3 brake = 0.04f * (_momentum - _velocity);
    const int front = glm::dot(_feet[1].Place - _feet[0].Place, brake) > 0;
    std::array<float, 2> behind{};
    for (int i = 0; i < 2; i++) {
        Foot& foot = _feet[i];
        const glm::vec3 rest = stand.Place + stand.Turn * ankles[i].Place;
        const glm::vec3 braced = rest + stand.Turn * _aside + (i == front ? 1 : -0.3f) * brake;
        const bool isRunning = !isGrounded || speed > Standing, hovers = ankles[i].Place.y > OnFloor;
        const bool isFree = isRunning || hovers;
        if (isFree || foot.Done < 0) {
            const float rate = foot.Done < 0 ? INFINITY : isRunning ? 20 : 6;
            // Off is still that of the last frame, so a foot set free starts from where it was and
            // drifts to the clip's without a jump. An infinite rate puts it there at once.
            foot.Place = Math::Approach(rest + foot.Off, braced, rate, deltaTime);
            foot.Heading = _heading + Math::Approach(foot.Twist, 0.f, rate, deltaTime);
            foot.Done = 1;
        } else if (foot.Done < 1) {
            // Turning at 200 degrees a second shortens a step from 0.24 to 0.16 seconds, and aims
            // it 20 degrees ahead.
            const float hurry = 0.0004f * std::abs(_turning) + 0.3f * glm::length(_aside);
            const float seconds = std::max(0.24f - hurry, 0.13f);
            const float ahead = glm::clamp(0.1f * _turning, -30.f, 30.f);
            foot.Done = std::min(foot.Done + deltaTime / seconds, 1.f);
            const glm::vec3 goal = stand.Place + Yaw(ahead) * (braced - stand.Place);
            foot.Place = glm::mix(foot.From, goal, Ease(foot.Done));
            foot.Heading =
                foot.FromHeading + Ease(foot.Done) * Math::DeltaAngle(foot.FromHeading, _heading + ahead);
        }
        foot.Off = foot.Place - rest;
        foot.Twist = Math::DeltaAngle(_heading, foot.Heading);
        // It is 1 at 0.16 metres or 35 degrees, and the two add up: 0.08 metres and 17.5 degrees
        // are enough for a step. A foot that is free or on its way stays at 0.
        if (foot.Done == 1 && !isFree)
            behind[i] =
                glm::distance(glm::vec2(foot.Place.x, foot.Place.z), glm::vec2(braced.x, braced.z)) / 0.16f +
                std::abs(foot.Twist) / 35;
    }
    const int next = behind[1] > behind[0];
    // The other foot must be 0.6 through its own step, so two steps overlap only at their ends.
    if (behind[next] < limit || _feet[1 - next].Done < 0.6f) return;
    _feet[next].From = _feet[next].Place;
    _feet[next].FromHeading = _feet[next].Heading;
    _feet[next].Done = 0;
}

} // namespace Quarvel
