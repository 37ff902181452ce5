// A character's model as the match, its views and the lobby use it: its bones, and how it looks in each of
// them.
#pragma once

#include "engine/motion/animator.h"
#include "engine/tasks/task.h"
#include "simulation/animation/character_bones.h"
#include "simulation/animation/spring_bones.h"

namespace Quarvel::Gameplay::Core::Logic {

/// How a model looks and moves where it is shown.
struct CharacterStateData {
    /// Something that hangs in a slot of the skeleton.
    struct BoneInfo {
        Engine::Ref<Engine::SceneObject> Template;
        SkeletonSlot Slot = SkeletonSlot::None;
        glm::vec3 LocalPosition{0};
        glm::quat LocalRotation{1, 0, 0, 0};
        FIELDS(BoneInfo, Template, Slot, LocalPosition, LocalRotation);
    };

    CharacterStateType StateType = CharacterStateType::Core;
    std::string Controller; // of the animator; none switches it off
    bool IsToon = false;
    std::vector<BoneInfo> BonesList;
    // New parts of the model flash.
    bool DoFresnel = false;
    glm::vec4 FresnelColor{0};
    float FresnelPower = 0;
    float FillDuration = 0; // in seconds
    float DiscardDuration = 0;
    FIELDS(CharacterStateData, StateType, Controller, IsToon, BonesList, DoFresnel, FresnelColor,
           FresnelPower, FillDuration, DiscardDuration);

    void SetData(const CharacterRuntimeInfo& runtimeInfo, Engine::Animator* animator,
                 SpringManager* springManager) const;
    void ApplyToon(Engine::Renderer& renderer) const;
    Engine::Task<> ShowFresnel(Engine::Ref<Engine::Renderer> renderer) const;
};

class QuarvelCharacterInfo : public BaseCharacterInfo {
public:
    Engine::Ref<Character3DModelInfo> CharacterModel;
    CharacterServerBonesData ServerBones;
    CharacterRagdollBonesData RagdollBones;
    std::vector<CharacterStateData> States;
    Engine::Ref<Engine::Animator> Animator;
    Engine::Ref<Logic::SpringManager> SpringManager;
    bool IsRagdoll = false;
    FIELDS(QuarvelCharacterInfo, CharacterModel, ServerBones, RagdollBones, States, Animator, SpringManager,
           IsRagdoll);

    bool IsTemporaryModel() const override { return CharacterModel->IsTemporaryModel; }
    bool HasSyncBone(int boneId) const override;
    int GetBoneId(const Engine::SceneObject& bodyPart) const override;
    std::map<int, int> RagdollSyncToBoneIdMap() const override { return RagdollBones.SyncToBoneIdMap(); }
    bool TryGetBoneAdjustments(glm::quat& main, std::map<int, glm::quat>& rotations) override;
    CharacterRuntimeInfo* RuntimeInfo() override { return _runtimeInfo ? &*_runtimeInfo : nullptr; }
    Engine::SceneObject* BonesRoot() const override { return CharacterModel->BonesRoot.Get(); }
    Engine::SceneObject* MainBone() const override { return CharacterModel->MainBone.Get(); }
    BoneTransforms CollectBoneTransforms() const override;

    void Init(CharacterStateType type) override;
    void SetStateForce(AnimationState state, std::optional<int> animationIndex = {}) override;
    void SetRenderObject(Engine::MeshRenderer& objectRenderer, bool playFx) override;
    void SetState(AnimationState state, std::optional<int> animationIndex = {}) override;

    /// For editors: derives both lists of bones from the model.
    void ActualizeBones();

private:
    void OnCreate() override { _cached = CharacterModel->GetCachedTransforms(); }
    void MakeRuntimeInfo();

    Character3DModelInfo::CachedTransforms _cached;
    std::optional<CharacterRuntimeInfo> _runtimeInfo;
    const CharacterStateData* _currentState = nullptr;
    std::optional<std::pair<AnimationState, std::optional<int>>> _lastSetState;
    Engine::TaskScope _flashes;
};

} // namespace Quarvel::Gameplay::Core::Logic
