/*
 * Spreads a sudden change of pose over the next frames. Apply compares the pose that the bones
 * have been given with that of the last call, and Follow turns the difference into an offset, for
 * each bone's turn and for the place of the hips, which is then added to the pose. The bones must
 * be posed afresh before each call, or the offset would count as movement.
 */
#include "presentation/match_views/characters/inertia.h"

#include "engine/math/rotation.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr float TurningPower = 30000, MovingPower = 150; // degrees and metres a second, gained in a second
constexpr float Quickness = 30;                          // he is there in a tenth of a second

/// About an axis, as long as the angle in radians.
glm::vec3 Between(const glm::quat& from, const glm::quat& to) {
    glm::quat turn = to * glm::inverse(from);
    // A quaternion and its negative are the same turn; with w at 0 or above it is the one of at
    // most 180 degrees.
    if (turn.w < 0) turn = -turn;
    const glm::vec3 axis(turn.x, turn.y, turn.z);
    const float sine = glm::length(axis);
    return sine < 1e-5f ? glm::vec3(0) : 2 * std::atan2(sine, turn.w) / sine * axis;
}

glm::quat Turned(const glm::vec3& axis) {
    const float angle = glm::length(axis);
    return angle < 1e-5f ? Math::Identity : glm::angleAxis(angle, axis / angle);
}

} // namespace

void Inertia::Way::Follow(const glm::vec3& moved, float power, float deltaTime) {
    const glm::vec3 speed = moved / deltaTime, change = speed - Speed;
    const float most = power * deltaTime, hard = glm::length(change);
    // He stops at once, as a foot on the floor does.
    const bool isSlower = glm::length(speed) <= glm::length(Speed);
    // A jump of 1 metre in a frame of 1/60 second asks for a speed of 60; from rest it gets 150 /
    // 60 = 2.5, and Off becomes -0.96 metres.
    Speed = isSlower || hard <= most ? speed : Speed + most / hard * change;
    Off += deltaTime * (Speed - speed);

    const float left = std::exp(-Quickness * deltaTime);
    // The exact step of a critically damped spring, so Off fades alike at any frame rate. Both
    // lines below need pull from the old Off and Back.
    const glm::vec3 pull = Back + Quickness * Off;
    Off = left * (Off + deltaTime * pull);
    Back = left * (Back - Quickness * deltaTime * pull);
}

void Inertia::Apply(const CharacterRuntimeInfo& body, float deltaTime) {
    if (deltaTime <= 0) return;
    const bool isKnown = std::exchange(_isKnown, true);
    for (int i = 0; i < Count; i++) {
        Bone& bone = _bones[i];
        SceneObject& object = *body.TryGetTransform(static_cast<SkeletonSlot>(First + i));
        // What is kept is the pose without its offset; the first call has nothing to compare it
        // with and only keeps it.
        const glm::quat before = std::exchange(bone.Turn, object.LocalRotation);
        if (!isKnown) continue;
        bone.Turning.Follow(Between(before, bone.Turn), glm::radians(TurningPower), deltaTime);
        object.LocalRotation = Turned(bone.Turning.Off) * bone.Turn;
    }
    SceneObject& hips = *body.TryGetTransform(SkeletonSlot::Pelvis);
    const glm::vec3 before = std::exchange(_hips, hips.LocalPosition);
    if (!isKnown) return;
    _moving.Follow(_hips - before, MovingPower, deltaTime);
    hips.LocalPosition = _hips + _moving.Off;
}

} // namespace Quarvel
