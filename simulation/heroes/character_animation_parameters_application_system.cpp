/*
 * Passes the parameter requests gathered for active heroes to their animation controllers. When a
 * reset is asked for, the buffers are first refilled with one request for each typed parameter of
 * the controller, and then applied like ordinary requests. Readers that come later therefore find
 * the reset in the same buffers. It must run before the buffers are emptied for the step.
 */
#include "simulation/animation/runtime_storage.h"
#include "simulation/combat/health_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/character_animation.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Hands the requests of the step to the animations. They stay in the buffers, for the players' views.
class CharacterAnimationParametersApplicationSystem : public QuarvelSystemBase {
    // References to the hero's own buffers, so a reset rewrites what later readers see, not a
    // copy. Valid only within one turn of the loop.
    struct Requests {
        Buffer<AnimationTriggerParameterChangeRequest>& Triggers;
        Buffer<AnimationBoolParameterChangeRequest>& Bools;
        Buffer<AnimationIntParameterChangeRequest>& Ints;
        Buffer<AnimationFloatParameterChangeRequest>& Floats;
    };

    void OnUpdate() override {
        for (auto [hero, settings, state, animation, triggers, bools, ints, floats] :
             Entities()
                 .Each<
                     const AnimationImmutableData, AnimationDynamicData, const QuarvelAnimationRuntimeStorage,
                     Buffer<AnimationTriggerParameterChangeRequest>,
                     Buffer<AnimationBoolParameterChangeRequest>, Buffer<AnimationIntParameterChangeRequest>,
                     Buffer<AnimationFloatParameterChangeRequest>, With<ActiveHeroTag>, IncludeDisabled>()) {
            Requests requests{triggers, bools, ints, floats};
            // The exchange lowers the flag while reading it, so one request causes one reset. The
            // reset comes before ApplyParameters, so the defaults reach the controller in this
            // same update.
            if (std::exchange(state.IsResetRequested, false))
                ProcessAnimationReset(requests, *animation.Controller, settings.DefaultAnimationParameters);
            ApplyParameters(requests, *animation.Controller);
        }
    }

    /// Every parameter is asked to be as it was at the start, and nothing else is.
    static void ProcessAnimationReset(Requests& requests, const IAnimationRuntimeController& animation,
                                      const AnimationData& defaults) {
        requests.Triggers.clear();
        requests.Bools.clear();
        requests.Ints.clear();
        requests.Floats.clear();
        // The controller's list decides what is reset, not the defaults: a default whose name the
        // controller doesn't list is ignored.
        for (auto [name, type] : animation.ListParams()) {
            switch (type) {
            case EAnimationParameterType::None:
                break;
            case EAnimationParameterType::Trigger:
                Reset(requests.Triggers, name, defaults.TriggerParams);
                break;
            case EAnimationParameterType::Boolean:
                Reset(requests.Bools, name, defaults.BoolParams);
                break;
            case EAnimationParameterType::Integer:
                Reset(requests.Ints, name, defaults.IntParams);
                break;
            case EAnimationParameterType::Float:
                Reset(requests.Floats, name, defaults.FloatParams);
                break;
            }
        }
    }

    template<class TRequests, class TDefaults>
    static void Reset(TRequests& requests, EAnimationParameter name, const TDefaults& defaults) {
        auto found = std::find_if(defaults.begin(), defaults.end(),
                                  [&](const auto& parameter) { return parameter.Name == name; });
        // A request is added even when no default has this name; its Value then stays as the new
        // element was initialized. If the controller lists floats A and B and the defaults hold
        // only A = 1, the buffer gets A with 1 and B with that initial value.
        requests.emplace_back().Name = name;
        if (found != defaults.end()) requests.back().Value = found->Value;
    }

    static void ApplyParameters(const Requests& requests, IAnimationRuntimeController& animation) {
        // Requests are applied in buffer order, so of two for the same bool, int or float the
        // later one wins.
        for (const auto& [name, value] : requests.Triggers) {
            // A false value takes back a trigger that was set earlier and not yet used.
            if (value)
                animation.SetTrigger(name);
            else
                animation.ResetTrigger(name);
        }
        for (const auto& [name, value] : requests.Bools)
            animation.SetBool(name, value);
        for (const auto& [name, value] : requests.Ints)
            animation.SetInt(name, value);
        for (const auto& [name, value] : requests.Floats)
            animation.SetFloat(name, value);
    }
};
REGISTER_SYSTEM(CharacterAnimationParametersApplicationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
