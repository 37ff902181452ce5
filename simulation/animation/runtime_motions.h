// Motions that are being played: the running counterparts of the authored clips and blend trees.
#pragma once

#include "simulation/animation/layer.h"
#include "simulation/animation/runtime_parameters.h"
#include "simulation/animation/sampling.h"

namespace Quarvel::Gameplay::Core::Logic {

struct QuarvelAnimationRuntimeClipInitializationParams {
    int Id = 0;
    QuarvelAnimationAbstractClip* ImmutableClipData = nullptr;
    float PlaySpeed = 1;
    bool IsAdditive = false;
    QuarvelAnimationLayerClip::ReferencePoseSettings ReferencePoseSettings;
};

/// What a motion shares with the layer that plays it.
struct RuntimeMotionContext {
    const QuarvelAnimationRuntimeParameters& Parameters;
    const QuarvelAnimationRuntimeAffectedBones& AffectedBones;
};

/// Keeps the time for every kind of motion, and the pose until that time changes.
class IQuarvelAnimationRuntimeClip {
public:
    virtual ~IQuarvelAnimationRuntimeClip() = default;

    int Id() const { return _id; }
    float Duration() const { return _duration; }
    float PlayTime() const { return _playTime; }
    /// The position in the current cycle, from 0 to below 1.
    float NormalizedTime() const;
    bool IsPlaying() const { return _isPlaying; }
    /// A dummy has no motion of its own: it shows the layers below.
    virtual bool IsDummy() const { return false; }

    void Play();
    void Stop();
    void Rewind(float normalizedTime) { SetPlayTime(_duration * normalizedTime); }
    void Update(float deltaTime);
    virtual void SetPlayTime(float value);

    /// Overwritten by the next call. `referencePose` is the pose of the layers below.
    Pose GetLastSimulationResult(Pose referencePose);
    /// The pose of a bone that never moves in this motion, null for the others.
    const QuarvelAnimationBoneData* GetConstantBoneData(int bone) const;

protected:
    IQuarvelAnimationRuntimeClip(const QuarvelAnimationRuntimeClipInitializationParams& params,
                                 std::size_t bones);

    /// Writes the pose at a time into `_lastSimulationResult`.
    virtual void Simulate(float time, Pose referencePose) = 0;

    std::vector<QuarvelAnimationBoneData> _lastSimulationResult;
    std::vector<int> _lerpIndex; // the places of the bones that move, ascending

private:
    int _id;
    float _playSpeed;
    float _duration = 0; // of a cycle at the play speed
    float _playTime = 0;
    bool _isPlaying = false;
    bool _isPlaytimeSimulated = false;
};

namespace QuarvelAnimationRuntimeClipsFactory {

/// Whatever can't be played becomes a dummy.
std::unique_ptr<IQuarvelAnimationRuntimeClip>
Create(const QuarvelAnimationRuntimeClipInitializationParams& params, const RuntimeMotionContext& context);

} // namespace QuarvelAnimationRuntimeClipsFactory

} // namespace Quarvel::Gameplay::Core::Logic
