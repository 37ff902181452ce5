/*
 * Carries changes of animation parameters from the simulation to the output. At the start, four
 * maps for each character, one per parameter type, are sized by its controller. Every update then
 * goes through the four request buffers of a hero and writes each value to the slot that the
 * controller names for its parameter. The buffers are only read here, not emptied.
 */
#include "simulation/animation/runtime_storage.h"
#include "simulation/basics/entity_names.h"
#include "simulation/combat/health_data.h"
#include "simulation/framework/output_system.h"
#include "simulation/heroes/character_animation.h"

namespace Quarvel::Gameplay::Core::Logic {

/// What was asked of a hero's animation in this step, the views ask of theirs.
class CharacterAnimationOutputSystem : public OutputSystem {
    using Type = EAnimationParameterType;

    // Has to come before the first update, which writes into these maps by index. Disabled
    // characters are included, so their maps have a size when they are enabled later.
    void InitializeInternal() override {
        for (auto [character, animation] :
             Entities().Each<const QuarvelAnimationRuntimeStorage, With<NetworkData>, IncludeDisabled>()) {
            const IAnimationRuntimeController& controller = *animation.Controller;
            auto& output = Output<IAnimationParametersOutputComponent>(character);
            output.Get<"TriggerParameters">().SetCount(controller.GetMax(Type::Trigger));
            output.Get<"IntParameters">().SetCount(controller.GetMax(Type::Integer));
            output.Get<"BoolParameters">().SetCount(controller.GetMax(Type::Boolean));
            output.Get<"FloatParameters">().SetCount(controller.GetMax(Type::Float));
        }
    }

    // All four buffers are required: a hero who lacks one of them sends none of the others either.
    void OnUpdate() override {
        for (auto [hero, animation, triggers, bools, ints, floats] :
             Entities()
                 .Each<const QuarvelAnimationRuntimeStorage,
                       const Buffer<AnimationTriggerParameterChangeRequest>,
                       const Buffer<AnimationBoolParameterChangeRequest>,
                       const Buffer<AnimationIntParameterChangeRequest>,
                       const Buffer<AnimationFloatParameterChangeRequest>,
                       With<NetworkData, SyncAnimationParametersTag, ActiveHeroTag, EnabledStateTag>,
                       IncludeDisabled>()) {
            const IAnimationRuntimeController& controller = *animation.Controller;
            auto& output = Output<IAnimationParametersOutputComponent>(hero);
            // One function serves all types, but type and map must be passed as a matching pair,
            // since an index is looked up for one type. The hero is copied by name because not
            // every compiler lets a plain reference capture take a structured binding.
            auto send = [&, hero = hero](const auto& requests, Type type, std::string_view typeName,
                                         auto& map) {
                for (const auto& [name, value] : requests) {
                    // The name leads to a parameter id, and that to a slot. Slot 0 is valid; a
                    // negative one means there is none, which is logged, and the remaining
                    // requests are still sent.
                    int index = controller.GetNetworkIndex(type, controller.GetParameterId(name));
                    if (index >= 0)
                        map.SetValue(index, value);
                    else
                        Log::Error("Failed to retrieve parameter id for {0} {1}\n entity: {2}", typeName,
                                   EnumText(name), EntityUtils::GetDebugName(Entities(), hero));
                }
            };
            send(triggers, Type::Trigger, "trigger", output.Get<"TriggerParameters">());
            send(bools, Type::Boolean, "bool", output.Get<"BoolParameters">());
            send(ints, Type::Integer, "int", output.Get<"IntParameters">());
            send(floats, Type::Float, "float", output.Get<"FloatParameters">());
        }
    }
};
REGISTER_SYSTEM(CharacterAnimationOutputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
