/*
 * Keeps the play time of a motion and samples its pose only when asked. Setting a new time merely
 * marks the stored pose as outdated; the next request simulates it and stores the result. Clips
 * settle at construction which bones never move, write those once and sample just the rest. The
 * factory picks the running type by the authored one and falls back on a dummy, which repeats the
 * pose of the layers below or, in an additive layer, holds a neutral one. Running motions refer to
 * the authored data and to the layer's affected bones, so both have to outlive them.
 */
#include "simulation/animation/runtime_motions.h"

#include <numeric>

#include "engine/core/log.h"
#include "engine/core/type_name.h"
#include "simulation/animation/runtime_blend_trees.h"

namespace Quarvel::Gameplay::Core::Logic {

using namespace Engine;

// Without authored data, as for a dummy, the duration stays 0.
IQuarvelAnimationRuntimeClip::IQuarvelAnimationRuntimeClip(
    const QuarvelAnimationRuntimeClipInitializationParams& params, std::size_t bones)
    : _lastSimulationResult(bones), _id(params.Id), _playSpeed(params.PlaySpeed) {
    if (!params.ImmutableClipData) return;
    if (_playSpeed == 0) {
        Log::Error("Play speed of the {} clip is zero! Setting to 1", params.ImmutableClipData->Name());
        _playSpeed = 1;
    }
    // The sign of the speed doesn't affect the length: a clip of 2 s at a speed of -0.5 has a
    // cycle of 4 s. A speed of 0 would divide by zero, hence the replacement above.
    _duration = params.ImmutableClipData->Duration() / std::abs(_playSpeed);
}

// The play time isn't wrapped at the end of a cycle, so it is reduced here: 5 s into a cycle of 2
// s gives 0.5. A duration of 0 gives 0 instead of a division by zero.
float IQuarvelAnimationRuntimeClip::NormalizedTime() const {
    return _duration > 0 ? std::fmod(_playTime, _duration) / _duration : 0;
}

// Does nothing to a motion that is already playing, so calling it again never rewinds; a restart
// needs SetPlayTime(0).
void IQuarvelAnimationRuntimeClip::Play() {
    if (_isPlaying) return;
    _isPlaying = true;
    SetPlayTime(0);
}

void IQuarvelAnimationRuntimeClip::Stop() {
    if (!_isPlaying) return;
    _isPlaying = false;
    SetPlayTime(0);
}

void IQuarvelAnimationRuntimeClip::Update(float deltaTime) {
    if (_isPlaying) SetPlayTime(_playTime + deltaTime);
}

void IQuarvelAnimationRuntimeClip::SetPlayTime(float value) {
    // An unchanged time keeps the stored pose valid and saves a simulation.
    if (value == _playTime) return;
    _playTime = value;
    _isPlaytimeSimulated = false;
}

Pose IQuarvelAnimationRuntimeClip::GetLastSimulationResult(Pose referencePose) {
    // A dummy's pose depends on the layers below rather than on time, so it can't be reused. The
    // factor turns play time into the clip's own time: 1.5 s at double speed samples the clip at 3
    // s.
    if (!_isPlaytimeSimulated || IsDummy()) {
        Simulate(_playTime * _playSpeed, referencePose);
        _isPlaytimeSimulated = true;
    }
    return _lastSimulationResult;
}

// The binary search relies on `_lerpIndex` being ascending. `bone` is a place in the skeleton and
// isn't checked against its size; the pointer leads into this motion and lives no longer than it.
const QuarvelAnimationBoneData* IQuarvelAnimationRuntimeClip::GetConstantBoneData(int bone) const {
    bool moves = std::binary_search(_lerpIndex.begin(), _lerpIndex.end(), bone);
    return moves ? nullptr : &_lastSimulationResult[bone];
}

namespace {

using BonesData = std::vector<QuarvelAnimationBoneData>;

/// A clip without frames, or with frames that leave bones out, can't be sampled.
bool CanPlay(const QuarvelAnimationClip& clip, std::size_t bones) {
    if (clip.Frames.empty()) return false;
    for (auto& frame : clip.Frames) {
        // More bones than the skeleton has are accepted, as only the leading places are used.
        if (frame.BonesData.size() >= bones) continue;
        Log::Error("Clip {0} has a frame with {1} bones, but the skeleton has {2}", clip.Name(),
                   frame.BonesData.size(), bones);
        return false;
    }
    return true;
}

// Needs a clip that has passed CanPlay: the first frame and every bone of the skeleton are read
// without further checks.
class QuarvelAnimationRuntimeClip : public IQuarvelAnimationRuntimeClip {
public:
    QuarvelAnimationRuntimeClip(const QuarvelAnimationRuntimeClipInitializationParams& params,
                                const QuarvelAnimationClip& clip,
                                const QuarvelAnimationRuntimeAffectedBones& affectedBones)
        : IQuarvelAnimationRuntimeClip(params, affectedBones.Skeleton().size()), _clip(clip),
          _affectedBones(affectedBones), _frames(clip.Frames) {
        if (params.IsAdditive) {
            _additiveDeltas = AdditiveDeltas(params.ReferencePoseSettings);
            // The span only looks at `_additiveDeltas`, which must not be changed afterwards.
            _frames = _additiveDeltas;
        }
        // Places are added in rising order, as GetConstantBoneData needs. Constant bones get their
        // value here because Simulate is handed only the moving ones. For a clip of one frame that
        // list is empty.
        for (std::size_t k = 0; k < _lastSimulationResult.size(); k++) {
            if (IsBoneConstant(k))
                _lastSimulationResult[k] = _frames[0].BonesData[k];
            else
                _lerpIndex.push_back(static_cast<int>(k));
        }
    }

private:
    void Simulate(float time, Pose) override {
        QuarvelAnimationUtils::Simulate(_clip, _frames, time, _affectedBones, _lastSimulationResult,
                                        _lerpIndex);
    }

    /// The frames as they differ from the reference pose.
    std::vector<QuarvelAnimationFrameData>
    AdditiveDeltas(const QuarvelAnimationLayerClip::ReferencePoseSettings& settings) const {
        // Without a usable reference clip the first frame is the reference, and its own position
        // and rotation deltas come to nothing.
        BonesData reference = _clip.Frames[0].BonesData;
        if (settings.Clip && CanPlay(*settings.Clip, _lastSimulationResult.size())) {
            // All bones are asked for, since the reference has to be complete and `_lerpIndex`
            // isn't filled yet.
            std::vector<int> allBones(_lastSimulationResult.size());
            std::iota(allBones.begin(), allBones.end(), 0);
            QuarvelAnimationUtils::Simulate(*settings.Clip, settings.Clip->Frames, settings.Time,
                                            _affectedBones, reference, allBones);
        }
        std::vector<QuarvelAnimationFrameData> deltas = _clip.Frames;
        // A position of 0.5 against a reference of 0.2 leaves 0.3. The inverse stands on the left,
        // so reference times delta gives back the frame's rotation: 50 degrees against 30 about
        // the same axis leave 20.
        for (auto& frame : deltas) {
            for (std::size_t k = 0; k < _lastSimulationResult.size(); k++) {
                auto& bone = frame.BonesData[k];
                bone.LocalPosition -= reference[k].LocalPosition;
                bone.LocalRotation = glm::inverse(reference[k].LocalRotation) * bone.LocalRotation;
                bone.LocalScale *= reference[k].LocalScale;
            }
        }
        return deltas;
    }

    // Compares each frame with the one before, so a bone that moves and comes back still counts as
    // moving.
    bool IsBoneConstant(std::size_t k) const {
        for (std::size_t i = 1; i < _frames.size(); i++)
            if (!_frames[i].BonesData[k].IsValuesEqual(_frames[i - 1].BonesData[k])) return false;
        return true;
    }

    const QuarvelAnimationClip& _clip;
    const QuarvelAnimationRuntimeAffectedBones& _affectedBones;
    std::vector<QuarvelAnimationFrameData> _additiveDeltas;
    std::span<const QuarvelAnimationFrameData> _frames;
};

class QuarvelAnimationRuntimeDummyClip : public IQuarvelAnimationRuntimeClip {
public:
    QuarvelAnimationRuntimeDummyClip(int id, bool isAdditive, std::span<const SkeletonBoneData> skeleton)
        : IQuarvelAnimationRuntimeClip({.Id = id}, skeleton.size()), _isAdditive(isAdditive) {
        for (std::size_t k = 0; k < skeleton.size(); k++) {
            // No offset, no rotation and a scale of 1. Simulate leaves this as it is for an
            // additive dummy.
            if (isAdditive) _lastSimulationResult[k] = {skeleton[k].Id, {}, {1, 0, 0, 0}, 1};
            // Lists every bone as moving, so that GetConstantBoneData never offers a pose that
            // changes with the layers below.
            _lerpIndex.push_back(static_cast<int>(k));
        }
    }

    bool IsDummy() const override { return true; }
    // Time means nothing to a dummy, so its play time stays 0.
    void SetPlayTime(float) override {}

private:
    // The reference pose may not have more bones than the skeleton, or the copy would run past the
    // buffer.
    void Simulate(float, Pose referencePose) override {
        if (!_isAdditive)
            std::copy(referencePose.begin(), referencePose.end(), _lastSimulationResult.begin());
    }

    bool _isAdditive;
};

} // namespace

// Tries the known types in turn; a clip or tree that is recognised but can't be played leaves the
// chain and reaches the dummy at the end. The dummy keeps the id, so that the layer can still find
// it.
std::unique_ptr<IQuarvelAnimationRuntimeClip>
QuarvelAnimationRuntimeClipsFactory::Create(const QuarvelAnimationRuntimeClipInitializationParams& params,
                                            const RuntimeMotionContext& context) {
    auto skeleton = context.AffectedBones.Skeleton();
    QuarvelAnimationAbstractClip* motion = params.ImmutableClipData;
    if (!motion) {
        Log::Warning("Failed to create runtime clip ({0}): immutable data is NULL", params.Id);
    } else if (auto* clip = dynamic_cast<QuarvelAnimationClip*>(motion)) {
        if (CanPlay(*clip, skeleton.size()))
            return std::make_unique<QuarvelAnimationRuntimeClip>(params, *clip, context.AffectedBones);
    } else if (auto* tree1D = dynamic_cast<QuarvelAnimationBlendTree1D*>(motion)) {
        if (!tree1D->BlendlineEntries.empty())
            return std::make_unique<QuarvelAnimationRuntimeBlendTree1D>(params, *tree1D, context);
    } else if (auto* tree2D = dynamic_cast<QuarvelAnimationBlendTree2D*>(motion)) {
        if (!tree2D->BlendlineEntries.empty())
            return std::make_unique<QuarvelAnimationRuntimeBlendTree2D>(params, *tree2D, context);
    } else {
        Log::Plain("Failed to create runtime clip: {0} type is not supported", TypeName(typeid(*motion)));
    }
    return std::make_unique<QuarvelAnimationRuntimeDummyClip>(params.Id, params.IsAdditive, skeleton);
}

} // namespace Quarvel::Gameplay::Core::Logic
