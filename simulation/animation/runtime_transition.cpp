/*
 * Tests whether a transition's parameter conditions hold, tracks when its source clip passes the
 * exit time, and times the cross-fade once it has started. The condition object keeps references
 * to the authored data, the target clip and the shared parameters, so these must outlive it. Its
 * Update() has to run each frame for the exit time to be noticed, since it measures the clip's
 * advance between two calls. IsMet(), HasValidExitTime() and ClearTriggers() are separate steps
 * for the caller to combine. The active transition is plain state that Start() fills, Update()
 * advances and Reverse() mirrors.
 */
#include "simulation/animation/runtime_transition.h"

#include <fmt/format.h>

namespace Quarvel::Gameplay::Core::Logic {

namespace {

template<class T>
bool Compare(EAnimationParameterEquality equality, T value, T expected) {
    switch (equality) {
    case EAnimationParameterEquality::Equal:
        return value == expected;
    case EAnimationParameterEquality::NotEqual:
        return value != expected;
    case EAnimationParameterEquality::Greater:
        return value > expected;
    case EAnimationParameterEquality::Less:
        return value < expected;
    }
    // An equality type outside the four cases makes the condition fail, and with it the whole
    // transition.
    return false;
}

bool IsTrigger(const QuarvelAnimationTransitionCondition& condition) {
    return condition.ParameterType == EAnimationParameterType::Trigger;
}

} // namespace

// CyclesToExit() reads ImmutableData, which is declared before the timer and so is already bound
// when the timer is set. The exit time counts only with a source clip, which lets Update() use
// ClipFrom unchecked after its first test.
QuarvelAnimationRuntimeTransitionCondition::QuarvelAnimationRuntimeTransitionCondition(
    const QuarvelAnimationTransition& transition, const IQuarvelAnimationRuntimeClip* clipFrom,
    IQuarvelAnimationRuntimeClip& clipTo, QuarvelAnimationRuntimeParameters& parameters)
    : ImmutableData(transition), ClipFrom(clipFrom), ClipTo(clipTo),
      HasTriggers(std::any_of(transition.TransitionConditions.begin(), transition.TransitionConditions.end(),
                              IsTrigger)),
      _parameters(parameters), _exitTimeTimer(CyclesToExit()),
      _hasExitTimeCondition(transition.HasExitTime && clipFrom) {}

// An empty condition list is met at once. The exit time isn't looked at here, and triggers are
// only read, so asking has no side effects.
bool QuarvelAnimationRuntimeTransitionCondition::IsMet() const {
    auto holds = [&](const QuarvelAnimationTransitionCondition& condition) {
        int id = condition.Parameter;
        switch (condition.ParameterType) {
        case EAnimationParameterType::Trigger:
            return _parameters.IsTriggerSet(id);
        case EAnimationParameterType::Boolean:
            // Booleans ignore EqualityType: the authored value itself says which state is wanted.
            return _parameters.GetBool(id) == condition.ValueBool;
        case EAnimationParameterType::Integer:
            return Compare(condition.EqualityType, _parameters.GetInt(id), condition.ValueInt);
        case EAnimationParameterType::Float:
            return Compare(condition.EqualityType, _parameters.GetFloat(id), condition.ValueFloat);
        default:
            return true;
        }
    };
    return std::all_of(ImmutableData.TransitionConditions.begin(), ImmutableData.TransitionConditions.end(),
                       holds);
}

// The triggers live in the shared parameters, so a reset here is seen by every other condition
// that waits for the same trigger.
void QuarvelAnimationRuntimeTransitionCondition::ClearTriggers() {
    for (auto& condition : ImmutableData.TransitionConditions)
        if (IsTrigger(condition)) _parameters.ResetTrigger(condition.Parameter);
}

void QuarvelAnimationRuntimeTransitionCondition::Update() {
    if (!_hasExitTimeCondition) return;
    // A stopped source forgets its progress, so that its next run counts from the start of a
    // cycle.
    if (!ClipFrom->IsPlaying()) return ResetDynamicData();
    float now = ClipFrom->NormalizedTime();
    float before = std::exchange(_lastClipNormalizedTime, now);
    bool isNewCycle = now < before;
    // When the clip wraps, the rest of the old cycle is added to the start of the new one: from
    // 0.9 to 0.1 is 0.1 + (1 - 0.9) = 0.2 cycles.
    _exitTimeTimer -= isNewCycle ? now + (1 - before) : now - before;
    // With the exit at 0.75, a step from 0.7 to 0.8 takes the timer from 0.05 to -0.05 and sets
    // the flag. The step to 0.9 finds the exit already triggered and clears it.
    if (_exitTimeTimer <= 0) _hasValidExitTime = !std::exchange(_isExitTimeTriggered, true);
    if (isNewCycle) {
        _isExitTimeTriggered = false;
        // The clip is already partly into the new cycle: at 0.1, an exit at 0.75 is 0.65 cycles
        // away.
        _exitTimeTimer = CyclesToExit() - now;
    }
}

void QuarvelAnimationRuntimeTransitionCondition::ResetDynamicData() {
    _lastClipNormalizedTime = 0;
    _hasValidExitTime = false;
    _isExitTimeTriggered = false;
    _exitTimeTimer = CyclesToExit();
}

std::string QuarvelAnimationRuntimeTransitionCondition::ToString() const {
    return fmt::format("_hasTriggers: {0}\n _immutableData: {1}", HasTriggers, ImmutableData.ToString());
}

void QuarvelAnimationRuntimeActiveTransition::Start(IQuarvelAnimationRuntimeClip& from,
                                                    IQuarvelAnimationRuntimeClip& to,
                                                    const QuarvelAnimationTransition& transition) {
    // Unless fixed, the duration is a share of the source clip: 0.25 of a 2 second clip gives 0.5
    // seconds. The assignment below replaces the whole struct, so Timer and Ratio return to 0.
    float unit = transition.FixedDuration ? 1 : from.Duration();
    *this = {
        .ClipFrom = &from, .ClipTo = &to, .IsActive = true, .Duration = unit * transition.TransitionDuration};
}

// Progress is mirrored so that the fade turns round where it stands: 0.1 of 0.4 seconds, ratio
// 0.25, becomes 0.3 seconds, ratio 0.75.
void QuarvelAnimationRuntimeActiveTransition::Reverse() {
    std::swap(ClipFrom, ClipTo);
    Timer = Duration - Timer;
    Ratio = 1 - Ratio;
}

void QuarvelAnimationRuntimeActiveTransition::Update(float deltaTime) {
    Timer += deltaTime;
    // A transition without duration is complete at its first update, without a division by zero.
    // IsActive stays set when the ratio reaches 1; ending the transition is up to the caller.
    Ratio = Duration > 0 ? Timer / Duration : 1;
}

std::string QuarvelAnimationRuntimeActiveTransition::ToString() const {
    auto idOf = [](auto* clip) { return clip ? std::to_string(clip->Id()) : "NULL"; };
    return fmt::format("IsActive: {0}, Duration: {1}, Timer: {2}, Ratio: {3}, ClipFrom: {4}, ClipTo: {5}",
                       IsActive, Duration, Timer, Ratio, idOf(ClipFrom), idOf(ClipTo));
}

} // namespace Quarvel::Gameplay::Core::Logic
