#include "presentation/match_views/characters/rising.h"

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/math/steering.h"

namespace Quarvel {

using namespace Engine;

FormerPose::FormerPose(const CharacterRuntimeInfo& body, const glm::vec3& place)
    : _hips{body.MainBone->Position() - place, body.MainBone->Rotation()} {
    for (int slot = 1; slot < Count; slot++)
        _turns[slot] = body.TryGetTransform(SkeletonSlot(slot))->LocalRotation;
    _held = BonePose::Of(*body.TryGetTransform(SkeletonSlot::ItemRight));
}

void FormerPose::Hold(const CharacterRuntimeInfo& body, const glm::vec3& place, float share) const {
    if (share <= 0) return;
    for (int slot = 1; slot < Count; slot++) {
        SceneObject& bone = *body.TryGetTransform(SkeletonSlot(slot));
        if (&bone != body.MainBone.Get())
            bone.LocalRotation = Math::Slerp(bone.LocalRotation, _turns[slot], share);
    }
    SceneObject &hips = *body.MainBone, &item = *body.TryGetTransform(SkeletonSlot::ItemRight);
    item.LocalPosition = glm::mix(item.LocalPosition, _held.Place, share);
    item.LocalRotation = Math::Slerp(item.LocalRotation, _held.Turn, share);
    hips.SetPosition(glm::mix(hips.Position(), place + _hips.Place, share));
    hips.SetRotation(Math::Slerp(hips.Rotation(), _hips.Turn, share));
}

Rising::Rising(const CharacterRuntimeInfo& lying, const glm::vec3& place)
    : _seconds(0), _place(place), _lay(lying, place) {
    const glm::quat turn = lying.MainBone->Rotation();
    const glm::vec3 right = turn * Math::Right, up = turn * Math::Up, front = turn * Math::Forward;
    constexpr float upright = 0.5f, aside = 0.75f;
    if (up.y > upright)
        _way = Sitting;
    else if (std::abs(right.y) > aside)
        _way = right.y > 0 ? OnLeft : OnRight;
    else
        _way = front.y > 0 ? FaceUp : FaceDown;
    const glm::vec3 ahead = _way == Sitting ? front : _way == FaceDown ? up : -up;
    _heading = glm::degrees(std::atan2(ahead.x, ahead.z));
}

void Rising::Follow(const glm::vec3& place, float deltaTime) {
    _seconds += deltaTime;
    _place = Math::Approach(_place, place, 9, deltaTime);
}

glm::quat Rising::Facing(const glm::quat& wanted) const {
    constexpr float begins = 0.3f, ends = 0.95f; // seconds
    const float turn = Math::DeltaAngle(_heading, Math::ToEuler(wanted).y);
    return Math::FromEuler({0, _heading + turn * glm::smoothstep(begins, ends, _seconds), 0});
}

void Rising::Apply(const CharacterRuntimeInfo& body) const {
    constexpr float leaves = 0.4f; // seconds
    _lay.Hold(body, _place, 1 - glm::smoothstep(0.f, leaves, _seconds));
}

} // namespace Quarvel
