/*
 * Runs the layers of an authored controller and lays their poses over each other. Update advances
 * the layers and marks the pose as outdated; the pose itself is put together when
 * LastSimulationResult asks for it. The constructor also groups parameter ids by type, and the
 * position in such a group serves as the network index.
 */
#include "simulation/animation/runtime_controller.h"

#include "engine/core/log.h"
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"

namespace Quarvel::Gameplay::Core::Logic {

using namespace Engine;

namespace {

void ReportUnknownParameters(const QuarvelAnimationParameterSet& set) {
    // Gathers all findings first, so that one message lists them together; parameters without a
    // name are passed over.
    std::string report;
    for (auto& parameter : set.Parameters)
        if (!parameter.Name.empty() && !AnimationParameterHelper::FindParameter(parameter.Name))
            report += "\n - parameter " + parameter.Name + " has no enum association";
    if (!report.empty()) Log::Error("Animation controller is running in test mode!{}", report);
}

} // namespace

QuarvelAnimationRuntimeController::QuarvelAnimationRuntimeController(
    const QuarvelAnimationController& controller)
    : _parameters(controller.ParameterSet.Get()) {
    auto* skeleton = controller.Skeleton.Get();
    if (!skeleton) Log::Error("Animation controller {} has no skeleton assigned!", controller.Name());
    // Without a skeleton the pose has no bones, but construction goes on.
    _lastSimulationResult.resize(skeleton ? skeleton->Bones.size() : 0);

    if (auto* set = controller.ParameterSet.Get()) {
        ReportUnknownParameters(*set);
        for (auto& parameter : set->Parameters) {
            _listParams.emplace_back(_parameters.GetParameterName(parameter.Id), parameter.Type);
            // Ids 3 and 7 of one type get the indices 0 and 1, even if a parameter of another type
            // stands between them. An index therefore carries over only between controllers whose
            // sets list that type in the same order.
            _idsByType.at(static_cast<std::size_t>(parameter.Type)).push_back(parameter.Id);
        }
    }
    // Muted and empty layers are left out, so the first layer kept here is the one treated as the
    // base.
    for (auto& layer : controller.Layers)
        if (layer && !layer->IsMuted)
            _layers.push_back(std::make_unique<QuarvelAnimationRuntimeLayer>(*layer, skeleton, _parameters));
}

int QuarvelAnimationRuntimeController::GetNetworkIndex(EAnimationParameterType type, int parameterId) const {
    const Ids& ids = IdsOf(type);
    auto found = std::find(ids.begin(), ids.end(), parameterId);
    return found == ids.end() ? -1 : static_cast<int>(found - ids.begin());
}

int QuarvelAnimationRuntimeController::GetParameterId(EAnimationParameterType type, int networkIndex) const {
    // An index outside the range gives -1, the same answer as for an unknown id in the opposite
    // direction.
    return networkIndex >= 0 && networkIndex < GetMax(type) ? IdsOf(type)[networkIndex] : -1;
}

// The pace scales the base layer alone: at a pace of 1.5 and a step of 0.02 the base advances by
// 0.03, the others by 0.02. All layers finish Update before the first LateUpdate runs.
void QuarvelAnimationRuntimeController::Update(float deltaTime, float pace) {
    for (auto& layer : _layers)
        layer->Update(layer == _layers[0] ? pace * deltaTime : deltaTime);
    for (auto& layer : _layers)
        layer->LateUpdate();
    _isSimulationRequired = true;
}

Pose QuarvelAnimationRuntimeController::LastSimulationResult() {
    if (!_isSimulationRequired || _layers.empty()) return _lastSimulationResult;
    Pose base = _layers[0]->GetLastSimulationResult(_lastSimulationResult);
    // A lone layer's pose is handed out directly, without a copy into the controller's own buffer.
    if (_layers.size() == 1) return base;
    // Compose changes this buffer in place, so the base must be copied in before the other layers,
    // which then go on from the lowest to the highest.
    std::copy(base.begin(), base.end(), _lastSimulationResult.begin());
    for (std::size_t i = 1; i < _layers.size(); i++)
        Compose(*_layers[i]);
    _isSimulationRequired = false;
    return _lastSimulationResult;
}

// Gives 0 for an unknown name, and also for a muted layer, since none is built for it. Among equal
// names the first counts.
float QuarvelAnimationRuntimeController::LayerWeight(std::string_view name) const {
    auto found = std::ranges::find(_layers, name, [](const auto& layer) { return layer->Name(); });
    return found == _layers.end() ? 0 : (*found)->Weight();
}

/// Lays a layer's pose over what lies below it.
void QuarvelAnimationRuntimeController::Compose(QuarvelAnimationRuntimeLayer& layer) {
    float weight = layer.Weight();
    // Leaves before the layer's pose is asked for, so a layer without weight costs no simulation
    // here.
    if (weight <= 0) return;
    Pose pose = layer.GetLastSimulationResult(_lastSimulationResult);
    for (std::size_t k = 0; k < pose.size(); k++) {
        const QuarvelAnimationBoneData& bone = pose[k];
        QuarvelAnimationBoneData& below = _lastSimulationResult[k];
        if (!layer.IsAffected(bone.Id)) continue;
        if (layer.IsAdditive()) {
            below.LocalPosition += weight * bone.LocalPosition;
            // The weight shortens the turn before it is applied in the bone's own frame: a 40
            // degree offset at weight 0.5 adds 20 degrees.
            below.LocalRotation =
                below.LocalRotation * Math::Slerp(Math::Identity, bone.LocalRotation, weight);
            below.LocalScale = glm::mix(below.LocalScale, bone.LocalScale, Math::Clamp01(weight));
        } else {
            // At full weight the bone replaces the one below outright, with no interpolation.
            below = weight < 1 ? below.Lerp(bone, weight) : bone;
        }
    }
}

} // namespace Quarvel::Gameplay::Core::Logic
