/*
 * Sets a character's model up for display and answers questions about its bones. Init comes first
 * for display: it builds the runtime info, picks the state for the given type, lets it dress the
 * model and then initialises the components. Until a state has been found, SetStateForce and
 * SetRenderObject do nothing. The bone queries work on the model and the stored bone records and
 * don't need Init.
 */
#include "simulation/animation/character_info.h"

#include "engine/core/log.h"
#include "engine/math/rotation.h"
#include "engine/motion/tween.h"
#include "engine/scenes/scene.h"

namespace Quarvel::Gameplay::Core::Logic {

using namespace Engine;

REGISTER_CONTENT(QuarvelCharacterInfo);

// ---- how it looks

void CharacterStateData::SetData(const CharacterRuntimeInfo& runtimeInfo, Animator* animator,
                                 SpringManager* springManager) const {
    if (animator) {
        // An empty name leaves the old controller in place; the animator is only disabled.
        if (!Controller.empty()) animator->Controller = Controller;
        animator->SetEnabled(!Controller.empty());
    }
    if (springManager) springManager->SetState(StateType);
    for (const BoneInfo& bone : BonesList) {
        SceneObject* slot = runtimeInfo.TryGetTransform(bone.Slot);
        if (!slot) continue;
        SceneObject& part = Instantiate(*bone.Template, slot);
        part.LocalPosition = bone.LocalPosition;
        part.LocalRotation = bone.LocalRotation;
    }
    for (auto& renderer : runtimeInfo.MainRenderers())
        ApplyToon(*renderer);
}

void CharacterStateData::ApplyToon(Renderer& renderer) const {
    const Material* shared = renderer.SharedMaterial();
    // The shared material is just read here, so a renderer whose keyword already fits isn't
    // touched through OwnMaterial. Without a shared material there is nothing to compare and the
    // keyword is set in any case.
    if (!shared || shared->HasKeyword("_TOON_ON") != IsToon)
        renderer.OwnMaterial().SetKeyword("_TOON_ON", IsToon);
}

// The power runs linearly from its present value to FresnelPower and back: from 0 with a
// FresnelPower of 3 it climbs to 3 in FillDuration and falls to 0 in DiscardDuration. The old
// colour returns only after that.
Task<> CharacterStateData::ShowFresnel(Ref<Renderer> renderer) const {
    const Color oldColor = renderer->OwnMaterial().GetColor("_FresnelColor");
    const float oldPower = renderer->OwnMaterial().GetFloat("_FresnelPower");
    renderer->OwnMaterial().SetColor("_FresnelColor", FresnelColor);
    // Holds its own reference and tests it on each call, since the renderer may be gone before the
    // tween ends.
    const std::function<void(float)> setPower = [renderer](float value) {
        if (renderer) renderer->OwnMaterial().SetFloat("_FresnelPower", value);
    };
    Tween flash =
        Sequence()
            .Then(Tween::Number(oldPower, FresnelPower, {FillDuration, 0, Ease::Linear}, setPower))
            .Then(Tween::Number(FresnelPower, oldPower, {DiscardDuration, 0, Ease::Linear}, setPower))
            .Play();
    co_await flash.Ended();
    if (renderer) renderer->OwnMaterial().SetColor("_FresnelColor", oldColor);
}

void QuarvelCharacterInfo::Init(CharacterStateType type) {
    MakeRuntimeInfo();
    auto state =
        std::find_if(States.begin(), States.end(), [&](auto& data) { return data.StateType == type; });
    // Points into States, so that vector must not be resized or reordered while the state is in
    // use.
    _currentState = state == States.end() ? nullptr : &*state;
    if (_currentState)
        _currentState->SetData(*_runtimeInfo, Animator.Get(), SpringManager.Get());
    else
        Log::Error("{0} has no state for {1}", Object().Path(), EnumText(type));
    // Done without a matching state, too, so the components get their runtime info either way.
    for (BaseCharacterComponent* component : Object().FindAll<BaseCharacterComponent>())
        component->Init(*_runtimeInfo);
}

void QuarvelCharacterInfo::SetState(AnimationState state, std::optional<int> animationIndex) {
    // The index is part of the comparison: VictoryPose without an index and then with 0 triggers
    // the animation twice, though both play index 0.
    if (_lastSetState != std::pair(state, animationIndex)) SetStateForce(state, animationIndex);
}

void QuarvelCharacterInfo::SetStateForce(AnimationState state, std::optional<int> animationIndex) {
    // _lastSetState stays as it was, so SetState will try the same request again once Init has
    // found a state.
    if (!_currentState) return;
    switch (state) {
    case AnimationState::Idle:
        Animator->Triggers.push_back("Reset");
        break;
    case AnimationState::VictoryPose:
        Animator->Triggers.push_back("Victory");
        Animator->Integers["VictoryIndex"] = animationIndex.value_or(0);
        break;
    case AnimationState::Defeat:
        Animator->Triggers.push_back("Defeat");
        break;
    case AnimationState::Intro:
        Animator->Triggers.push_back("Intro");
        break;
    default:
        // Thrown before _lastSetState and the mood change, so a state that isn't handled leaves
        // both alone.
        throw std::out_of_range("state");
    }
    _lastSetState = std::pair(state, animationIndex);
    _runtimeInfo->SetMood(state == AnimationState::VictoryPose ? Mood::Glad
                          : state == AnimationState::Defeat    ? Mood::Hurt
                                                               : Mood::Calm);
}

void QuarvelCharacterInfo::SetRenderObject(MeshRenderer& objectRenderer, bool playFx) {
    if (!_currentState) return;
    _currentState->ApplyToon(objectRenderer);
    if (playFx && _currentState->DoFresnel) _flashes.Start(_currentState->ShowFresnel(&objectRenderer));
}

// Transforms are kept once they hold bones, because their offsets have to be measured before
// anything poses the model. The runtime info is built anew on each call, which destroys the
// previous one; Init therefore passes the new one to the components.
void QuarvelCharacterInfo::MakeRuntimeInfo() {
    // Not yet, for a model that hasn't come to life: while a match is set up, or out of sight.
    if (_cached.Bones.empty()) _cached = CharacterModel->GetCachedTransforms();
    _runtimeInfo.emplace(IsRagdoll, *this, CharacterModel->MainRenderers, _cached.Bones, _cached.Slots);
}

// ---- its bones

bool QuarvelCharacterInfo::HasSyncBone(int boneId) const {
    // The first record for the bone decides; a bone without a record counts as not replicated.
    for (auto& bone : ServerBones.ServerBoneUsageData)
        if (bone.Bone == boneId) return bone.IsSyncable;
    return false;
}

int QuarvelCharacterInfo::GetBoneId(const SceneObject& bodyPart) const {
    auto* bone = CharacterModel->Skeleton->FindApproximately(bodyPart.Name);
    return bone ? bone->Id : QuarvelAnimationSkeleton::NONE;
}

bool QuarvelCharacterInfo::TryGetBoneAdjustments(glm::quat& main, std::map<int, glm::quat>& rotations) {
    // The search below goes through the cached bones; without them no adjustment would find its
    // bone.
    if (_cached.Bones.empty()) MakeRuntimeInfo();
    main = Math::Identity;
    rotations.clear();
    const CharacterBoneTransformAdjustment& adjustments = CharacterModel->BoneTransformAdjustments;
    if (!adjustments.IsActive) return false;
    main = Math::FromEuler(adjustments.MainBoneRotationAdjustment);
    for (auto& adjustment : adjustments.BoneAdjustments) {
        auto bone = std::find_if(_cached.Bones.begin(), _cached.Bones.end(),
                                 [&](auto& entry) { return entry.second.Object == adjustment.Transform; });
        // An adjustment whose object isn't among the cached bones is left out, so the result may
        // have fewer entries than the settings.
        if (bone != _cached.Bones.end()) rotations[bone->first] = Math::FromEuler(adjustment.Rotation);
    }
    return true;
}

BoneTransforms QuarvelCharacterInfo::CollectBoneTransforms() const {
    BoneTransforms transforms;
    auto map = CharacterModel->GenerateBoneToTransformMap(true);
    // Without usage records every bone found in the model is taken. With them only the enabled
    // ones are, and one that has no object is reported and left out.
    if (ServerBones.ServerBoneUsageData.empty())
        for (auto& [id, bone] : map)
            transforms[id] = bone.Transform;
    for (auto& bone : ServerBones.ServerBoneUsageData) {
        if (!bone.IsEnabled) continue;
        if (auto found = map.find(bone.Bone); found != map.end())
            transforms[bone.Bone] = found->second.Transform;
        else
            Log::Error("[{0}] Specific bone ({1}) has no entry in skeleton!", Object().Name, bone.Bone);
    }
    return transforms;
}

// Needed again after the skeleton or a list of names has changed, since the queries read the
// derived records and not the names.
void QuarvelCharacterInfo::ActualizeBones() {
    ServerBones.FillServerBoneUsageData(CharacterModel.Get());
    RagdollBones.FillRagdollBoneData(CharacterModel.Get());
}

} // namespace Quarvel::Gameplay::Core::Logic
