// Decides when an authored transition may be taken, and keeps a cross-fade between two motions.
#pragma once

#include "simulation/animation/runtime_motions.h"

namespace Quarvel::Gameplay::Core::Logic {

class QuarvelAnimationRuntimeTransitionCondition {
public:
    /// Without a source the transition may start from any clip, and never waits for an exit time.
    QuarvelAnimationRuntimeTransitionCondition(const QuarvelAnimationTransition& transition,
                                               const IQuarvelAnimationRuntimeClip* clipFrom,
                                               IQuarvelAnimationRuntimeClip& clipTo,
                                               QuarvelAnimationRuntimeParameters& parameters);

    const QuarvelAnimationTransition& ImmutableData;
    const IQuarvelAnimationRuntimeClip* const ClipFrom;
    IQuarvelAnimationRuntimeClip& ClipTo;
    const bool HasTriggers;

    /// Whether all parameter conditions hold.
    bool IsMet() const;
    void ClearTriggers();

    // The exit time is a point in the source's cycle. It is valid in the update in which the source passes
    // it.
    bool HasValidExitTime() const { return !_hasExitTimeCondition || _hasValidExitTime; }
    void Update();
    void ResetDynamicData();

    std::string ToString() const;

private:
    float CyclesToExit() const { return std::min(ImmutableData.ExitNormalizedTime, 1.0f); }

    QuarvelAnimationRuntimeParameters& _parameters;
    float _lastClipNormalizedTime = 0;
    float _exitTimeTimer; // in cycles
    bool _hasValidExitTime = false;
    bool _isExitTimeTriggered = false; // in the current cycle
    bool _hasExitTimeCondition;
};

struct QuarvelAnimationRuntimeActiveTransition {
    IQuarvelAnimationRuntimeClip* ClipFrom = nullptr;
    IQuarvelAnimationRuntimeClip* ClipTo = nullptr;
    bool IsActive = false;
    float Duration = 0;
    float Timer = 0;
    float Ratio = 0;

    void Start(IQuarvelAnimationRuntimeClip& from, IQuarvelAnimationRuntimeClip& to,
               const QuarvelAnimationTransition& transition);
    void Reverse();
    void Update(float deltaTime);
    bool IsTransitioningToSelf() const { return ClipFrom == ClipTo; }
    std::string ToString() const;
};

} // namespace Quarvel::Gameplay::Core::Logic
