/*
 * Sends the effects that were asked for on an entity: to play one, to play one at a place in the
 * world, or to stop one. EffectNetworkTrigger marks the entities that are looked at; their buffers
 * are converted entry by entry and then emptied. Without the marker, filled buffers just wait.
 */
#include "simulation/framework/output_system.h"
#include "simulation/shared/effect_data.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

PlayEffectTriggerData ToTrigger(const PlayEffectData& effect) {
    return {effect.Id, effect.Prefix};
}
PlayWorldEffectTriggerData ToTrigger(const PlayWorldEffectData& effect) {
    return {effect.BaseData.Id, effect.BaseData.Prefix, effect.Position, effect.Rotation};
}
StopEffectTriggerData ToTrigger(const StopEffectData& effect) {
    return {effect.Id, effect.Prefix};
}

} // namespace

class EffectOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [entity] : Entities().Each<With<EffectNetworkTrigger, NetworkData>>()) {
            Send<IPlayEffectOutputComponent, PlayEffectData>(entity);
            Send<IPlayWorldEffectOutputComponent, PlayWorldEffectData>(entity);
            Send<IStopEffectOutputComponent, StopEffectData>(entity);
            // At once: effects that are asked for in this step come after it, and bring their own trigger.
            Entities().Remove<EffectNetworkTrigger>(entity);
        }
    }

    // The overload of ToTrigger follows from the effect type, so a new kind needs an overload and
    // a call of its own. An entity may lack any of the buffers.
    template<class Component, class Effect>
    void Send(Entity entity) {
        auto* effects = Entities().Find<Buffer<Effect>>(entity);
        if (!effects) return;
        for (const Effect& effect : *effects)
            Output<Component>(entity).template Set<"EffectTrigger">(ToTrigger(effect));
        effects->clear();
    }
};
REGISTER_SYSTEM(EffectOutputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
