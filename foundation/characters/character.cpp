/*
 * Finds a model's objects by bone id or slot, and moves, hides and poses them through two maps and
 * two renderer lists. The maps and the main renderers are fixed at construction; only the list of
 * carried renderers changes later. Several methods are const although they change the scene, since
 * they alter the objects referred to and not this record.
 */
#include "foundation/characters/character.h"

#include "engine/math/rotation.h"

namespace Quarvel {

using namespace Engine;

CharacterRuntimeInfo::CharacterRuntimeInfo(bool isRagdoll, const BaseCharacterInfo& info,
                                           Renderers mainRenderers, ModelBones bones, SlotTransforms slots)
    : Transform(info.Object().Parent()), BonesRoot(info.BonesRoot()), MainBone(info.MainBone()),
      IsRagdoll(isRagdoll), _mainRenderers(std::move(mainRenderers)), _bones(std::move(bones)),
      _slots(std::move(slots)) {}

SceneObject* CharacterRuntimeInfo::TryGetTransform(int boneId) const {
    auto bone = _bones.find(boneId);
    return bone == _bones.end() ? nullptr : bone->second.Object.Get();
}

// None gives null even if the map has an entry for it.
SceneObject* CharacterRuntimeInfo::TryGetTransform(SkeletonSlot slot) const {
    auto found = _slots.find(slot);
    return slot == SkeletonSlot::None || found == _slots.end() ? nullptr : found->second.Get();
}

void CharacterRuntimeInfo::BindTransform(SkeletonSlot slot, SceneObject& root) const {
    SceneObject* parent = TryGetTransform(slot);
    root.MoveTo(parent ? *parent : *Transform, Keep::Local);
    root.LocalPosition = {0, 0, 0};
    // glm::quat takes w first, so this is no rotation. The object's scale is left as it was.
    root.LocalRotation = {1, 0, 0, 0};
}

// Each renderer is held once, however often it is registered. Nothing counts the calls: after two
// registrations, one UnregisterRenderers removes it.
void CharacterRuntimeInfo::RegisterRenderers(const Renderers& renderers) {
    for (auto& renderer : renderers)
        if (std::find(_renderers.begin(), _renderers.end(), renderer) == _renderers.end())
            _renderers.push_back(renderer);
}

void CharacterRuntimeInfo::UnregisterRenderers(const Renderers& renderers) {
    for (auto& renderer : renderers)
        std::erase(_renderers, renderer);
}

void CharacterRuntimeInfo::EachRenderer(FunctionRef<void(Renderer&)> visit) const {
    for (auto* renderers : {&_mainRenderers, &_renderers})
        for (auto& renderer : *renderers)
            if (renderer) visit(*renderer);
}

void CharacterRuntimeInfo::SetRenderersEnabled(bool value) const {
    EachRenderer([&](Renderer& renderer) { renderer.SetEnabled(value); });
}

void CharacterRuntimeInfo::SetMood(Mood mood) const {
    constexpr float hidden = 0.001f; // a scale of 0 would leave surfaces without a direction
    // Without a head no face is looked up and the call changes nothing. For Glad, Calm and Hurt
    // shrink to 0.001 and Glad goes to 1.
    const SceneObject* head = TryGetTransform(SkeletonSlot::Head);
    for (Mood each : {Mood::Calm, Mood::Glad, Mood::Hurt})
        if (SceneObject* face = head ? head->FindChild(EnumText(each)) : nullptr)
            face->LocalScale = glm::vec3(each == mood ? 1 : hidden);
}

// Carried renderers don't count, and a model without renderers of its own is never seen.
bool CharacterRuntimeInfo::IsSeen() const {
    return std::ranges::any_of(_mainRenderers, [](const auto& renderer) { return renderer->IsVisible(); });
}

// Acts on every call, without comparing with the stored flag, so repeating it also reaches
// renderers registered since.
void CharacterRuntimeInfo::SetIsInBlink(bool value) {
    SetRenderersEnabled(!value);
    _isInBlink = value;
}

void CharacterRuntimeInfo::SetIsInRollingBall(bool value) {
    SetRenderersEnabled(!value);
    _isInRollingBall = value;
}

void CharacterRuntimeInfo::SetResult(std::span<const QuarvelAnimationBoneData> lastSimulationResult,
                                     float share) const {
    // Poses are matched by id, so their order doesn't matter, and one whose bone is missing or has
    // no object is skipped.
    for (auto& pose : lastSimulationResult) {
        const auto found = _bones.find(pose.Id);
        if (found == _bones.end() || !found->second.Object) continue;
        SceneObject& bone = *found->second.Object;
        // Starts from where the bone is now, so repeated calls close in on the pose. From x 0 to
        // pose 2 with Shift 0.5 and share 0.25, the first call gives 0.625, the second 1.09375.
        bone.LocalPosition = glm::mix(bone.LocalPosition, pose.LocalPosition + found->second.Shift, share);
        // A full share takes the rotation as it is, independent of the old one.
        bone.LocalRotation =
            share < 1 ? Math::Nlerp(bone.LocalRotation, pose.LocalRotation, share) : pose.LocalRotation;
        bone.LocalScale = glm::mix(bone.LocalScale, glm::vec3(pose.LocalScale), share);
    }
}

} // namespace Quarvel
