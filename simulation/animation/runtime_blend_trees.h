// Blend trees that are being played: each asks its child motions for their poses at its own time and mixes
// them.
#pragma once

#include "simulation/animation/runtime_motions.h"

namespace Quarvel::Gameplay::Core::Logic {

class RuntimeBlendTree : public IQuarvelAnimationRuntimeClip {
public:
    void SetPlayTime(float value) override;

protected:
    /// A parameter's value. A tree with smoothing follows the real one no faster than the speed allows.
    struct SmoothParameter {
        int Id;
        float MaxChangeSpeed; // a second
        float Value = 0;
    };

    template<class Entry>
    RuntimeBlendTree(const QuarvelAnimationRuntimeClipInitializationParams& params,
                     const QuarvelAnimationBlendTree& tree, const std::vector<Entry>& entries,
                     std::vector<SmoothParameter> smoothParameters, const RuntimeMotionContext& context);

    void ReadParameters(float time);
    Pose ChildPose(std::size_t child, float time, Pose referencePose);
    void ShowChild(std::size_t child, float time, Pose referencePose);

    const QuarvelAnimationRuntimeParameters& _parameters;
    const QuarvelAnimationRuntimeAffectedBones& _affectedBones;
    std::vector<std::unique_ptr<IQuarvelAnimationRuntimeClip>> _runtimeClips; // one an entry
    std::vector<SmoothParameter> _smoothParameters;

private:
    bool _useTransitionSmoothing;
    float _previousSimulationTime = 0;
};

/// Blends the two entries between whose thresholds the parameter lies.
class QuarvelAnimationRuntimeBlendTree1D : public RuntimeBlendTree {
public:
    /// Leaves the asset's entries in the order of their thresholds.
    QuarvelAnimationRuntimeBlendTree1D(const QuarvelAnimationRuntimeClipInitializationParams& params,
                                       QuarvelAnimationBlendTree1D& tree,
                                       const RuntimeMotionContext& context);

private:
    void Simulate(float time, Pose referencePose) override;

    const QuarvelAnimationBlendTree1D& _tree;
};

/// Weighs each entry by how near the two parameters are to it in direction and distance.
class QuarvelAnimationRuntimeBlendTree2D : public RuntimeBlendTree {
public:
    QuarvelAnimationRuntimeBlendTree2D(const QuarvelAnimationRuntimeClipInitializationParams& params,
                                       const QuarvelAnimationBlendTree2D& tree,
                                       const RuntimeMotionContext& context);

private:
    struct Entry {
        glm::vec2 Position;
        float Length;
        float AngleToInput = 0;
        float Weight = 0;
        std::size_t Rival = 0;          // against which it last had no weight
        std::vector<float> Angles = {}; // to the other entries
    };
    struct MotionIndexAndWeight {
        std::size_t MotionIndex;
        float Weight;
    };

    void Simulate(float time, Pose referencePose) override;
    void CollectSimulatedEntries(glm::vec2 input);
    float WeightAgainst(std::size_t i, std::size_t j, float inputLength) const;
    void BonesLerpWeighted();

    const QuarvelAnimationBlendTree2D& _tree;
    std::vector<Entry> _entries;
    std::vector<MotionIndexAndWeight> _simulatedEntries;
    std::vector<Pose> _tempSimulations; // of the simulated entries
    std::optional<glm::vec2> _lastParameterValues;
};

} // namespace Quarvel::Gameplay::Core::Logic
