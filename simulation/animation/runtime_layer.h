// One layer of a running animation controller: plays one motion at a time and cross-fades to the next when a
// transition's conditions hold.
#pragma once

#include "simulation/animation/runtime_transition.h"

namespace Quarvel::Gameplay::Core::Logic {

class QuarvelAnimationRuntimeLayer {
public:
    QuarvelAnimationRuntimeLayer(const QuarvelAnimationLayer& layer, const QuarvelAnimationSkeleton* skeleton,
                                 QuarvelAnimationRuntimeParameters& parameters);
    QuarvelAnimationRuntimeLayer(const QuarvelAnimationRuntimeLayer&) = delete;

    std::string Name() const { return _layer.Name(); }
    bool IsAdditive() const { return _layer.LayerType == EAnimationLayerType::Additive; }
    bool IsAffected(int boneId) const { return _affectedBones.IsAffected(boneId); }
    /// 0 while there is nothing to show.
    float Weight() const;

    void Update(float deltaTime);
    /// Consumes the triggers of the transition that the update took. All layers update before any does this,
    /// so that one trigger can start transitions in several.
    void LateUpdate();
    /// Overwritten by the next call. `referencePose` is the pose of the layers below.
    Pose GetLastSimulationResult(Pose referencePose);

private:
    using Condition = QuarvelAnimationRuntimeTransitionCondition;
    using Clip = IQuarvelAnimationRuntimeClip;

    void CreateRuntimeClipsAndConditions();
    Clip* FindClip(int id) const;
    void PerformWeightUpdate(float deltaTime);
    void TryPerformConditionsCheck();
    Condition* ChooseBestCondition();
    void ActivateTransitionToDifferentClip(const Condition& condition);
    void ActivateTransitionToSelf(const Condition& condition);
    void UpdateTransition(float deltaTime);

    const QuarvelAnimationLayer& _layer;
    QuarvelAnimationRuntimeParameters& _parameters;
    QuarvelAnimationRuntimeAffectedBones _affectedBones;
    std::vector<std::unique_ptr<Clip>> _clips;
    std::vector<Condition> _transitionConditions; // the earlier has priority

    Clip* _lastActiveClip = nullptr; // the target while a cross-fade runs
    QuarvelAnimationRuntimeActiveTransition _transition;
    std::vector<Condition*> _transitionsWaitingForExitTime;
    Condition* _lastSuitableCondition = nullptr;
    bool _isConditionsCheckRequired = true;
    unsigned _seenChangesCount = 0;

    int _weightParameterId = QuarvelAnimationParameterSet::VALUE_NONE;
    float _weightUpdateSpeed = 0; // 0: at once
    float _currentWeight;

    // A transition to self fades from the clip's previous run, which goes on.
    float _selfTransitionClipPlayTime = 0;
    std::vector<QuarvelAnimationBoneData> _selfTransitionPose;
    std::vector<QuarvelAnimationBoneData> _lastSimulationResult;
    std::vector<int> _lerpIndex; // all bones
};

} // namespace Quarvel::Gameplay::Core::Logic
