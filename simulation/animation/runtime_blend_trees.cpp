/*
 * Mixes the poses of child motions into one, by one parameter or by two. The shared base makes a
 * child for each entry and settles at construction which bones need mixing. A simulation with
 * several entries reads the parameters, chooses the entries that count and asks their children for
 * poses at the tree's own time. Child i belongs to entry i throughout, so the entries must keep
 * their order once the tree is built. An entry that counts alone is copied without mixing.
 */
#include "simulation/animation/runtime_blend_trees.h"

#include <glm/gtx/norm.hpp>

#include "engine/core/log.h"
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"

namespace Quarvel::Gameplay::Core::Logic {

using namespace Engine;

template<class Entry>
RuntimeBlendTree::RuntimeBlendTree(const QuarvelAnimationRuntimeClipInitializationParams& params,
                                   const QuarvelAnimationBlendTree& tree, const std::vector<Entry>& entries,
                                   std::vector<SmoothParameter> smoothParameters,
                                   const RuntimeMotionContext& context)
    : IQuarvelAnimationRuntimeClip(params, context.AffectedBones.Skeleton().size()),
      _parameters(context.Parameters), _affectedBones(context.AffectedBones),
      _smoothParameters(std::move(smoothParameters)), _useTransitionSmoothing(tree.UseTransitionSmoothing) {
    for (auto& entry : entries) {
        // The child takes over the tree's settings except for id, motion and play speed.
        auto child = params;
        child.Id = 0;
        child.ImmutableClipData = entry.Clip.Get();
        child.PlaySpeed = entry.PlaySpeed;
        _runtimeClips.push_back(QuarvelAnimationRuntimeClipsFactory::Create(child, context));
    }
    // Bones that all children hold constant at equal values are written once here and left out of
    // the mixing. A single child without a constant value for bone k, or with a different one,
    // puts k into _lerpIndex.
    for (int k = 0; k < static_cast<int>(_lastSimulationResult.size()); k++) {
        const QuarvelAnimationBoneData* previous = nullptr;
        bool isConstant = true;
        for (auto& child : _runtimeClips) {
            const QuarvelAnimationBoneData* bone = child->GetConstantBoneData(k);
            isConstant = isConstant && bone && (!previous || bone->IsValuesEqual(*previous));
            previous = bone;
        }
        if (isConstant)
            _lastSimulationResult[k] = *_runtimeClips[0]->GetConstantBoneData(k);
        else
            _lerpIndex.push_back(k);
    }
}

void RuntimeBlendTree::SetPlayTime(float value) {
    // The comparison needs the time set before, so it comes ahead of the base call.
    if (value < PlayTime()) { // it starts again, and so does the smoothing
        _previousSimulationTime = 0;
        for (auto& parameter : _smoothParameters)
            parameter.Value = 0;
    }
    IQuarvelAnimationRuntimeClip::SetPlayTime(value);
}

void RuntimeBlendTree::ReadParameters(float time) {
    float passed = std::abs(time - _previousSimulationTime); // a tree may play backwards
    _previousSimulationTime = time;
    for (auto& parameter : _smoothParameters) {
        float value = _parameters.GetFloat(parameter.Id);
        parameter.Value = _useTransitionSmoothing
                              ? Math::MoveTowards(parameter.Value, value, passed * parameter.MaxChangeSpeed)
                              : value;
    }
}

// The time must be set before the pose is asked for, or the child would answer for its earlier
// time.
Pose RuntimeBlendTree::ChildPose(std::size_t child, float time, Pose referencePose) {
    _runtimeClips[child]->SetPlayTime(time);
    return _runtimeClips[child]->GetLastSimulationResult(referencePose);
}

void RuntimeBlendTree::ShowChild(std::size_t child, float time, Pose referencePose) {
    Pose pose = ChildPose(child, time, referencePose);
    std::copy(pose.begin(), pose.end(), _lastSimulationResult.begin());
}

// ---- one parameter

namespace {

// Sorts the asset's own entries, not a copy, because Simulate later reads thresholds from the
// asset and uses the same index for the child. Entries with equal thresholds keep their authored
// order.
auto& SortedEntries(QuarvelAnimationBlendTree1D& tree) {
    std::stable_sort(tree.BlendlineEntries.begin(), tree.BlendlineEntries.end(),
                     [](auto& a, auto& b) { return a.ParameterValue < b.ParameterValue; });
    return tree.BlendlineEntries;
}

} // namespace

// The sort runs while the base's arguments are evaluated, so it is done before the base makes the
// children.
QuarvelAnimationRuntimeBlendTree1D::QuarvelAnimationRuntimeBlendTree1D(
    const QuarvelAnimationRuntimeClipInitializationParams& params, QuarvelAnimationBlendTree1D& tree,
    const RuntimeMotionContext& context)
    : RuntimeBlendTree(params, tree, SortedEntries(tree), {{tree.Parameter, tree.ParameterMaxChangeSpeed}},
                       context),
      _tree(tree) {}

// With thresholds 0, 2 and 6 and a value of 3, the loop stops at 6 and mixes the children of 2 and
// 6 by (3 - 2) / (6 - 2) = 0.25. Values outside the range show the nearest end entry alone.
void QuarvelAnimationRuntimeBlendTree1D::Simulate(float time, Pose referencePose) {
    auto& entries = _tree.BlendlineEntries;
    if (entries.size() == 1) return ShowChild(0, time, referencePose);
    ReadParameters(time);
    float x = _smoothParameters[0].Value;
    if (x < entries.front().ParameterValue) return ShowChild(0, time, referencePose);
    if (x > entries.back().ParameterValue) return ShowChild(entries.size() - 1, time, referencePose);
    for (std::size_t i = 0; i < entries.size(); i++) {
        float threshold = entries[i].ParameterValue;
        if (x == threshold) return ShowChild(i, time, referencePose);
        if (!(threshold > x)) continue;
        // i is at least 1 here, since a value below the first threshold has already returned. The
        // previous threshold is strictly below x, so the division has a positive divisor.
        float previous = entries[i - 1].ParameterValue;
        QuarvelAnimationUtils::LerpSimilarBoneCollections(
            ChildPose(i - 1, time, referencePose), ChildPose(i, time, referencePose),
            (x - previous) / (threshold - previous), _affectedBones, _lastSimulationResult, _lerpIndex);
        return;
    }
    // Reached when x compares with no threshold, as when it isn't a number; the previous pose
    // stays.
    Log::Error("BlendTree1D simulation failed: no valid entries found");
}

// ---- two parameters

namespace {

/// Signed, in radians.
float CalcAngle(glm::vec2 from, glm::vec2 to) {
    // Cross product over dot product: from (1, 0) to (0, 1) gives a quarter turn, and the other
    // way round its negative.
    return std::atan2(from.x * to.y - from.y * to.x, from.x * to.x + from.y * to.y);
}

// Compares the square, so lengths up to about 0.03 count as the origin.
bool IsAtOrigin(float length) {
    return length * length <= 0.001f;
}

} // namespace

QuarvelAnimationRuntimeBlendTree2D::QuarvelAnimationRuntimeBlendTree2D(
    const QuarvelAnimationRuntimeClipInitializationParams& params, const QuarvelAnimationBlendTree2D& tree,
    const RuntimeMotionContext& context)
    : RuntimeBlendTree(params, tree, tree.BlendlineEntries,
                       {{tree.Parameter1, tree.Parameter1MaxChangeSpeed},
                        {tree.Parameter2, tree.Parameter2MaxChangeSpeed}},
                       context),
      _tree(tree) {
    for (auto& entry : tree.BlendlineEntries) {
        glm::vec2 position(entry.Parameter1Value, entry.Parameter2Value);
        _entries.push_back({position, glm::length(position)});
    }
    // Fills a full table once, since entries don't move: Angles[j] of entry i is the signed angle
    // from i to j.
    for (Entry& entry : _entries)
        for (Entry& other : _entries)
            entry.Angles.push_back(CalcAngle(entry.Position, other.Position));
    // At most one element an entry is ever added, so simulating doesn't reallocate.
    _simulatedEntries.reserve(_entries.size());
    _tempSimulations.reserve(_entries.size());
}

void QuarvelAnimationRuntimeBlendTree2D::Simulate(float time, Pose referencePose) {
    if (_entries.size() == 1) return ShowChild(0, time, referencePose);
    ReadParameters(time);
    glm::vec2 input(_smoothParameters[0].Value, _smoothParameters[1].Value);
    CollectSimulatedEntries(input);
    if (_simulatedEntries.empty()) {
        Log::Error("BlendTree2D simulation error: failed to find suitable clip!\n param1: {0}, param2: {1}",
                   input.x, input.y);
        return;
    }
    if (_simulatedEntries.size() == 1)
        return ShowChild(_simulatedEntries[0].MotionIndex, time, referencePose);
    _tempSimulations.clear();
    // Poses are stored in the order of _simulatedEntries, because the mixing pairs pose e with
    // weight e.
    for (auto& entry : _simulatedEntries)
        _tempSimulations.push_back(ChildPose(entry.MotionIndex, time, referencePose));
    BonesLerpWeighted();
}

void QuarvelAnimationRuntimeBlendTree2D::CollectSimulatedEntries(glm::vec2 input) {
    // Nearly unchanged input keeps the entries and weights of the last calculation. The stored
    // input isn't updated on this path, so slow drift adds up until it triggers a new one.
    if (_lastParameterValues && glm::distance2(*_lastParameterValues, input) < 9.99999944e-11f) return;
    _lastParameterValues = input;
    float inputLength = glm::length(input);
    for (Entry& entry : _entries)
        entry.AngleToInput = CalcAngle(entry.Position, input);

    float sum = 0;
    for (std::size_t i = 0; i < _entries.size(); i++) {
        float weight = 1;
        auto standAgainst = [&](std::size_t j) {
            // In this order a weight that isn't a number changes nothing: two entries may stand at the
            // origin.
            if (j != i) weight = std::min(weight, WeightAgainst(i, j, inputLength));
            if (weight <= 0) _entries[i].Rival = j;
        };
        // The order affects only the speed: if the old rival still brings the weight to 0, the
        // loop below ends before its first step.
        standAgainst(_entries[i].Rival); // most lose to the same one as before
        for (std::size_t j = 0; j < _entries.size() && weight > 0; j++)
            standAgainst(j);
        _entries[i].Weight = weight;
        sum += weight;
    }
    // For example, four entries at distance 1 in four directions with the input at the origin:
    // each loses entirely to another, so each gets 1/4.
    if (sum == 0) {
        for (Entry& entry : _entries)
            entry.Weight = 1 / static_cast<float>(_entries.size());
        sum = 1;
    }

    _simulatedEntries.clear();
    float total = 0;
    for (std::size_t i = 0; i < _entries.size(); i++) {
        // Weights of 0.5 and 0.25 become 2/3 and 1/3.
        float weight = _entries[i].Weight / sum;
        if (!(weight > 0)) continue;
        _simulatedEntries.push_back({i, weight});
        total += weight;
    }
    if (std::abs(total - 1) > 0.0001f)
        Log::Error("BlendTree2D {0} added weight sum is {1}\n motionsAmount: {2}, hpSum: {3}", _tree.Name(),
                   total, _entries.size(), sum);
}

/// How much entry i counts when only entry j stands against it.
float QuarvelAnimationRuntimeBlendTree2D::WeightAgainst(std::size_t i, std::size_t j,
                                                        float inputLength) const {
    const Entry& entry = _entries[i];
    const Entry& other = _entries[j];
    // Distances are measured relative to the mean of both lengths, which puts them on a scale
    // comparable with the angles.
    float middle = (entry.Length + other.Length) / 2;
    glm::vec2 toOther((other.Length - entry.Length) / middle, entry.Angles[j]); // distance, angle
    glm::vec2 toInput((inputLength - entry.Length) / middle, entry.AngleToInput);
    if (IsAtOrigin(entry.Length)) { // the origin has no direction: only the distance counts
        // The angle still enters the divisor: the further the input turns away from the other
        // entry, the less that entry takes from this one.
        toOther.y = other.AngleToInput;
        toInput.y = 0;
    } else if (IsAtOrigin(other.Length)) {
        // Using the same angle for both makes the entry lose weight to the origin as the input
        // turns away from it.
        toOther.y = toInput.y;
    } else if (IsAtOrigin(inputLength)) {
        toInput.y = toOther.y;
    }
    // The share of the way to the other entry that the input has covered, taken from 1. For
    // entries at (1, 0) and (0, 1), an input halfway between their directions covers half the
    // angle, so each keeps 0.5.
    return glm::clamp(1 - glm::dot(toInput, toOther) / glm::dot(toOther, toOther), 0.0f, 1.0f);
}

void QuarvelAnimationRuntimeBlendTree2D::BonesLerpWeighted() {
    auto count = static_cast<float>(_simulatedEntries.size());
    for (int k : _lerpIndex) {
        glm::vec3 position(0), forward(0), up(0);
        float scale = 0;
        for (std::size_t e = 0; e < _simulatedEntries.size(); e++) {
            const QuarvelAnimationBoneData& bone = _tempSimulations[e][k];
            float weight = _simulatedEntries[e].Weight;
            position += weight * bone.LocalPosition;
            // Rotations are averaged through the directions they give, because a quaternion and
            // its negative mean the same rotation but would cancel out in a sum.
            forward += weight * (bone.LocalRotation * Math::Forward);
            up += weight * (bone.LocalRotation * Math::Up);
            scale += 1 + (bone.LocalScale - 1) * Math::Clamp01(weight);
        }
        _lastSimulationResult[k] = {_tempSimulations[0][k].Id, position, Math::LookRotation(forward, up),
                                    scale / count};
    }
}

} // namespace Quarvel::Gameplay::Core::Logic
