/*
 * Advances one layer in a fixed order: weight, transition conditions, cross-fade, then the clips
 * that are shown. A condition that is met can start a fade from the current clip to its target,
 * turn a running fade round, or restart a clip over its own earlier run. After the first step,
 * conditions are weighed again only when a parameter has changed, an exit time has arrived or the
 * last check started a fade. The pose is computed on request, by mixing source and target by the
 * ratio of the fade. LateUpdate has to follow Update, since it clears the triggers of the
 * condition chosen there.
 */
#include "simulation/animation/runtime_layer.h"

#include <numeric>

#include "engine/core/log.h"
#include "engine/math/numbers.h"

namespace Quarvel::Gameplay::Core::Logic {

using namespace Engine;

// Keeps references to the authored layer and to the parameters, so both have to outlive it. The
// pose buffers take their size from `_affectedBones`, which therefore has to be declared before
// them.
QuarvelAnimationRuntimeLayer::QuarvelAnimationRuntimeLayer(const QuarvelAnimationLayer& layer,
                                                           const QuarvelAnimationSkeleton* skeleton,
                                                           QuarvelAnimationRuntimeParameters& parameters)
    : _layer(layer), _parameters(parameters), _affectedBones(skeleton, layer.AffectedBoneSet.Get()),
      _currentWeight(layer.WeightSettings.Weight), _selfTransitionPose(_affectedBones.Skeleton().size()),
      _lastSimulationResult(_affectedBones.Skeleton().size()), _lerpIndex(_affectedBones.Skeleton().size()) {
    std::iota(_lerpIndex.begin(), _lerpIndex.end(), 0);

    auto& weight = layer.WeightSettings;
    if (weight.ControlledByParameter && weight.Parameter != QuarvelAnimationParameterSet::VALUE_NONE) {
        _weightParameterId = weight.Parameter;
        // Starts at the parameter's present value, so that a smooth weight doesn't first travel
        // there from the authored one.
        _currentWeight = parameters.GetFloat(weight.Parameter);
    }
    if (weight.UseSmoothTransition) _weightUpdateSpeed = weight.SmoothTransitionSpeed;

    CreateRuntimeClipsAndConditions();
    // The default clip starts at full ratio, with no fade into it.
    if (_lastActiveClip) _lastActiveClip->Play();
}

void QuarvelAnimationRuntimeLayer::CreateRuntimeClipsAndConditions() {
    // The factory gives a dummy for what can't be played, so no entry is null and transitions to
    // such a clip still find their target.
    for (auto& clip : _layer.Clips)
        _clips.push_back(QuarvelAnimationRuntimeClipsFactory::Create(
            {clip.Id, clip.Clip.Get(), clip.PlaySpeed, IsAdditive(), clip.AdditiveReferencePose},
            {_parameters, _affectedBones}));
    _lastActiveClip = FindClip(_layer.DefaultClip);
    if (!_lastActiveClip) Log::Error("Layer {} has no default clip assigned!", _layer.Name());

    for (auto& transition : _layer.Transitions) {
        if (transition.IsMuted) continue;
        // A negative source means the transition may start from whichever clip is active. Its
        // condition gets a null `ClipFrom`, which ChooseBestCondition lets through for each clip.
        bool isFromAny = transition.From < 0;
        Clip* from = isFromAny ? nullptr : FindClip(transition.From);
        Clip* to = FindClip(transition.To);
        bool isFromValid = from || (isFromAny && !_clips.empty());
        if (isFromValid && to)
            _transitionConditions.emplace_back(transition, from, *to, _parameters);
        else
            Log::Error("Failed to create transition: clipFrom is {0}, clipTo is {1}",
                       isFromValid ? "VALID" : "INVALID", to ? "VALID" : "INVALID");
    }
    // A check adds each condition at most once, so the list never has to grow during play. The
    // pointers in it stay good because no condition is added after this point.
    _transitionsWaitingForExitTime.reserve(_transitionConditions.size());
}

/// The last one with the id.
IQuarvelAnimationRuntimeClip* QuarvelAnimationRuntimeLayer::FindClip(int id) const {
    auto found = std::find_if(_clips.rbegin(), _clips.rend(), [&](auto& clip) { return clip->Id() == id; });
    return found == _clips.rend() ? nullptr : found->get();
}

// A dummy shows the layers below, so fading from or to one is done by the layer's weight. With a
// weight of 0.8 and a ratio of 0.25, a fade from a dummy gives 0.2 and a fade to one gives 0.6.
float QuarvelAnimationRuntimeLayer::Weight() const {
    if (_transition.IsActive && _transition.ClipFrom->IsDummy()) return _transition.Ratio * _currentWeight;
    if (_transition.IsActive && _transition.ClipTo->IsDummy())
        return (1 - _transition.Ratio) * _currentWeight;
    return !_lastActiveClip || _lastActiveClip->IsDummy() ? 0 : _currentWeight;
}

void QuarvelAnimationRuntimeLayer::Update(float deltaTime) {
    PerformWeightUpdate(deltaTime);
    for (Condition& condition : _transitionConditions)
        condition.Update();
    // An exit time can arrive without any parameter changing, so it has to ask for the check
    // itself. The conditions are updated first, so that this sees their state for the current
    // step.
    for (Condition* waiting : _transitionsWaitingForExitTime)
        if (waiting->HasValidExitTime()) _isConditionsCheckRequired = true;
    TryPerformConditionsCheck();
    // Runs before the clips are updated: a source whose fade ends here is stopped and gets no
    // further time. A clip fading from itself is updated once, as the active clip, while its
    // earlier run is advanced in UpdateTransition.
    UpdateTransition(deltaTime);
    if (_lastActiveClip) _lastActiveClip->Update(deltaTime);
    if (_transition.IsActive && !_transition.IsTransitioningToSelf()) _transition.ClipFrom->Update(deltaTime);
}

void QuarvelAnimationRuntimeLayer::LateUpdate() {
    if (_lastSuitableCondition) _lastSuitableCondition->ClearTriggers();
    _lastSuitableCondition = nullptr;
}

void QuarvelAnimationRuntimeLayer::PerformWeightUpdate(float deltaTime) {
    if (_weightParameterId == QuarvelAnimationParameterSet::VALUE_NONE) return;
    float target = _parameters.GetFloat(_weightParameterId);
    // A speed of 2 and a step of 0.1 s let the weight move by 0.2 at most; without a speed it
    // takes the target at once.
    _currentWeight = _weightUpdateSpeed > 0
                         ? Math::MoveTowards(_currentWeight, target, _weightUpdateSpeed * deltaTime)
                         : target;
}

void QuarvelAnimationRuntimeLayer::TryPerformConditionsCheck() {
    unsigned changesCount = _parameters.ChangesCount();
    // The counter is only compared for equality, so it doesn't matter if it wraps around.
    if (!_isConditionsCheckRequired && _seenChangesCount == changesCount) return;
    _seenChangesCount = changesCount;
    _isConditionsCheckRequired = false;

    Condition* condition = ChooseBestCondition();
    if (!condition || !_lastActiveClip) return;
    Clip* to = &condition->ClipTo;
    // The source of a running fade counts as shown too. While A fades to B, a condition leading to
    // A restarts A if it allows transitions to self, and otherwise goes through the branch for a
    // different clip.
    bool isShown = to == _lastActiveClip || (_transition.IsActive && to == _transition.ClipFrom);
    if (condition->ImmutableData.CanTransitionToSelf && isShown) {
        ActivateTransitionToSelf(*condition);
        _isConditionsCheckRequired = true;
    } else if (to != _lastActiveClip) {
        ActivateTransitionToDifferentClip(*condition);
        _isConditionsCheckRequired = true;
    }
    _lastSuitableCondition = condition;
    _lastActiveClip = to;
    // Starts a clip that stood still at 0. One that is already playing, such as the source of a
    // fade that was turned round, keeps its time.
    to->Play();
}

/// The first that holds; one with triggers goes before those without.
QuarvelAnimationRuntimeTransitionCondition* QuarvelAnimationRuntimeLayer::ChooseBestCondition() {
    // If an untriggered condition, then two with triggers are met, the first of the two with
    // triggers wins. Conditions that are met but too early for their exit time are gathered for
    // Update to watch.
    _transitionsWaitingForExitTime.clear();
    bool isRestarting = _transition.IsActive && _transition.IsTransitioningToSelf();
    Condition* best = nullptr;
    for (Condition& condition : _transitionConditions) {
        if (condition.ClipFrom && condition.ClipFrom != _lastActiveClip) continue;
        // A restart asks for another check in the next step, where a condition that still holds
        // could restart the clip again and again. It has to wait until the fade is over.
        if (isRestarting && &condition.ClipTo == _transition.ClipTo) continue;
        if (!condition.IsMet()) continue;
        if (!condition.HasValidExitTime())
            _transitionsWaitingForExitTime.push_back(&condition);
        else if (!best || (condition.HasTriggers && !best->HasTriggers))
            best = &condition;
    }
    return best;
}

// At most two clips are mixed. When a third is wanted during a fade, the old source is dropped and
// the present target becomes the new source.
void QuarvelAnimationRuntimeLayer::ActivateTransitionToDifferentClip(const Condition& condition) {
    if (_transition.IsActive) {
        // A source that restarted itself before has been stopped, and can't be returned to.
        if (&condition.ClipTo == _transition.ClipFrom && condition.ClipTo.IsPlaying())
            return _transition.Reverse();
        _transition.ClipFrom->Stop();
        _transition.ClipTo->Rewind(1);
    }
    _transition.Start(*_lastActiveClip, condition.ClipTo, condition.ImmutableData);
}

void QuarvelAnimationRuntimeLayer::ActivateTransitionToSelf(const Condition& condition) {
    Clip& clip = condition.ClipTo;
    _transition.Start(clip, clip, condition.ImmutableData);
    // Has to be read before the reset below, as the clip has a single play time and the earlier
    // run goes on from this one.
    _selfTransitionClipPlayTime = clip.PlayTime();
    clip.SetPlayTime(0);
    for (Condition* waiting : _transitionsWaitingForExitTime)
        waiting->ResetDynamicData();
}

void QuarvelAnimationRuntimeLayer::UpdateTransition(float deltaTime) {
    if (!_transition.IsActive) return;
    _transition.Update(deltaTime);
    _transition.IsActive = _transition.Ratio < 1;
    // A clip that fades from itself must not be stopped at the end, since the source is also the
    // clip that stays active.
    if (_transition.IsTransitioningToSelf())
        _selfTransitionClipPlayTime += deltaTime;
    else if (!_transition.IsActive)
        _transition.ClipFrom->Stop();
}

Pose QuarvelAnimationRuntimeLayer::GetLastSimulationResult(Pose referencePose) {
    if (!_lastActiveClip) return _lastSimulationResult;
    if (!_transition.IsActive) return _lastActiveClip->GetLastSimulationResult(referencePose);
    Clip& clipTo = *_transition.ClipTo;
    Pose from;
    if (_transition.IsTransitioningToSelf()) {
        // One clip object has to give two poses. With the new run at 0.1 s and the earlier one at
        // 1.4 s, it is sampled at 1.4, the pose is copied because the next sampling overwrites it,
        // and the clip is put back to 0.1 for the target pose.
        float playTime = clipTo.PlayTime();
        clipTo.SetPlayTime(_selfTransitionClipPlayTime);
        Pose previousRun = clipTo.GetLastSimulationResult(referencePose);
        std::copy(previousRun.begin(), previousRun.end(), _selfTransitionPose.begin());
        clipTo.SetPlayTime(playTime);
        from = _selfTransitionPose;
    } else {
        from = _transition.ClipFrom->GetLastSimulationResult(referencePose);
    }
    QuarvelAnimationUtils::LerpSimilarBoneCollections(from, clipTo.GetLastSimulationResult(referencePose),
                                                      _transition.Ratio, _affectedBones,
                                                      _lastSimulationResult, _lerpIndex);
    return _lastSimulationResult;
}

} // namespace Quarvel::Gameplay::Core::Logic
