// The running animation of one character: advances the layers of a controller and lays their poses over each
// other.
#pragma once

#include "simulation/animation/controller.h"
#include "simulation/animation/runtime_layer.h"

namespace Quarvel::Gameplay::Core::Logic {

// Passes parameter reads and writes to one shared parameter object, whose values the layers look
// at as they are updated. Besides its key, a parameter can be addressed by its type and its
// network index within that type. Copying is ruled out, as a copy's layers would have to refer to
// parameters of their own.
class QuarvelAnimationRuntimeController : public IAnimationRuntimeController {
public:
    explicit QuarvelAnimationRuntimeController(const QuarvelAnimationController& controller);
    QuarvelAnimationRuntimeController(const QuarvelAnimationRuntimeController&) = delete;

    std::span<const Param> ListParams() const override { return _listParams; }
    bool HasParameter(EAnimationParameter parameter) const override {
        return _parameters.HasParameter(parameter);
    }
    int GetParameterId(EAnimationParameter parameter) const override {
        return _parameters.GetParameterId(parameter);
    }

    // One past the highest network index of the type: with three floats the indices are 0, 1 and
    // 2.
    int GetMax(EAnimationParameterType type) const override { return static_cast<int>(IdsOf(type).size()); }
    int GetNetworkIndex(EAnimationParameterType type, int parameterId) const override;
    int GetParameterId(EAnimationParameterType type, int networkIndex) const override;

    void SetTrigger(AnimationParameterKey key) override { _parameters.SetTrigger(key); }
    void ResetTrigger(AnimationParameterKey key) override { _parameters.ResetTrigger(key); }
    void SetBool(AnimationParameterKey key, bool value) override { _parameters.SetBool(key, value); }
    void SetInt(AnimationParameterKey key, int value) override { _parameters.SetInt(key, value); }
    void SetFloat(AnimationParameterKey key, float value) override { _parameters.SetFloat(key, value); }

    void Update(float deltaTime, float pace = 1) override;
    Pose LastSimulationResult() override;
    float LayerWeight(std::string_view name) const override;

private:
    using Ids = std::vector<int>;
    // The enum's value is the index, so it has to lie between 0 and 4; `at` throws for anything
    // else.
    const Ids& IdsOf(EAnimationParameterType type) const {
        return _idsByType.at(static_cast<std::size_t>(type));
    }

    void Compose(QuarvelAnimationRuntimeLayer& layer);

    // Has to stay above `_layers`: members are destroyed from last to first, and a layer keeps a
    // reference to its parameters.
    QuarvelAnimationRuntimeParameters _parameters;
    // Held by pointer because a layer can't be copied or moved, and its clips refer to the
    // affected bones inside it.
    std::vector<std::unique_ptr<QuarvelAnimationRuntimeLayer>> _layers;
    std::vector<Param> _listParams;
    std::array<Ids, 5> _idsByType; // a parameter's place here is its network index
    std::vector<QuarvelAnimationBoneData> _lastSimulationResult;
    bool _isSimulationRequired = true;
};

} // namespace Quarvel::Gameplay::Core::Logic
