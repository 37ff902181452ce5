// Through these, the match, its views and the lobby talk about a character's model without knowing how it is
// made.
#pragma once

#include "engine/core/function_ref.h"
#include "engine/rendering/renderer.h"
#include "engine/scenes/scene_object.h"
#include "foundation/characters/bone_data.h"

namespace Quarvel {

/// Where a model is shown.
enum class CharacterStateType { Core, Ship, Meta }; // Core: in a match
ENUM_NAMES(CharacterStateType, Core, Ship, Meta);

/// What a shown model does.
enum class AnimationState { Idle, VictoryPose, Defeat, Intro };
ENUM_NAMES(AnimationState, Idle, VictoryPose, Defeat, Intro);

/// What a face says. The models have one of each under the head.
enum class Mood { Calm, Glad, Hurt };
ENUM_NAMES(Mood, Calm, Glad, Hurt);

struct BoneTransformData {
    SkeletonBoneData BoneData;
    Engine::SceneObject* Transform = nullptr;
};

using BoneTransforms = std::map<int, Engine::Ref<Engine::SceneObject>>; // by bone id
/// Clips move it from where the skeleton has it, and the model may have it elsewhere.
struct ModelBone {
    Engine::Ref<Engine::SceneObject> Object;
    glm::vec3 Shift{0}; ///< from the skeleton's place to the model's
};
using ModelBones = std::map<int, ModelBone>; // by bone id
using SlotTransforms = std::map<SkeletonSlot, Engine::Ref<Engine::SceneObject>>;

class BaseCharacterInfo;

/// One shown model: where its bones are, what hangs on them, and whether it can be seen.
class CharacterRuntimeInfo {
public:
    using Renderers = std::vector<Engine::Ref<Engine::Renderer>>;

    CharacterRuntimeInfo(bool isRagdoll, const BaseCharacterInfo& info, Renderers mainRenderers,
                         ModelBones bones, SlotTransforms slots);

    Engine::Ref<Engine::SceneObject> Transform; // the character's root, above the model
    Engine::Ref<Engine::SceneObject> BonesRoot;
    Engine::Ref<Engine::SceneObject> MainBone;
    bool IsRagdoll;
    bool IsKnockedOut = false; ///< and not only down

    /// Null when the model has no such bone or slot.
    Engine::SceneObject* TryGetTransform(int boneId) const;
    Engine::SceneObject* TryGetTransform(SkeletonSlot slot) const;
    /// Hangs an object into a slot; without the slot, into the character's root.
    void BindTransform(SkeletonSlot slot, Engine::SceneObject& root) const;

    /// The model's own, and those of what it carries.
    const Renderers& MainRenderers() const { return _mainRenderers; }
    const Renderers& OtherRenderers() const { return _renderers; }
    void EachRenderer(Engine::FunctionRef<void(Engine::Renderer&)> visit) const;
    void RegisterRenderers(const Renderers& renderers);
    void UnregisterRenderers(const Renderers& renderers);
    void SetRenderersEnabled(bool value) const;
    /// In this frame: each begins with what his blows say, and who says more of it later wins.
    void SetMood(Mood mood) const;
    /// By a running camera.
    bool IsSeen() const;

    // Both hide the model while they are set. They don't know of each other: clearing one shows it.
    bool IsInBlink() const { return _isInBlink; }
    bool IsInRollingBall() const { return _isInRollingBall; }
    void SetIsInBlink(bool value);
    void SetIsInRollingBall(bool value);

    /// Poses the bones that the model has, or moves them a share of the way there.
    void SetResult(std::span<const QuarvelAnimationBoneData> lastSimulationResult, float share = 1) const;

private:
    Renderers _mainRenderers;
    Renderers _renderers;
    ModelBones _bones;
    SlotTransforms _slots;
    bool _isInBlink = false;
    bool _isInRollingBall = false;
};

/// On a character's model.
class BaseCharacterInfo : public Engine::SceneComponent {
public:
    /// A temporary model has no bones for the match.
    virtual bool IsTemporaryModel() const = 0;
    /// Whether the match replicates the bone.
    virtual bool HasSyncBone(int boneId) const = 0;
    /// The bone that an object of the model stands for, or -1.
    virtual int GetBoneId(const Engine::SceneObject& bodyPart) const = 0;
    /// The replicated bones of the ragdoll, by their place on the wire.
    virtual std::map<int, int> RagdollSyncToBoneIdMap() const = 0;
    /// How the bones of a model that was built in other axes are turned. False: they aren't.
    virtual bool TryGetBoneAdjustments(glm::quat& main, std::map<int, glm::quat>& rotations) = 0;

    /// Null before Init.
    virtual CharacterRuntimeInfo* RuntimeInfo() = 0;
    virtual Engine::SceneObject* BonesRoot() const = 0;
    virtual Engine::SceneObject* MainBone() const = 0;
    /// The bones that the match simulates.
    virtual BoneTransforms CollectBoneTransforms() const = 0;

    virtual void Init(CharacterStateType type) = 0;
    virtual void SetStateForce(AnimationState state, std::optional<int> animationIndex = {}) = 0;
    virtual void SetRenderObject(Engine::MeshRenderer& objectRenderer, bool playFx) = 0;
    /// Does nothing when this state was set last.
    virtual void SetState(AnimationState state, std::optional<int> animationIndex = {}) = 0;
};

/// A component beside the BaseCharacterInfo that wants to know the shown model.
class BaseCharacterComponent : public Engine::SceneComponent {
public:
    virtual void Init(CharacterRuntimeInfo& info) = 0;
};

} // namespace Quarvel
