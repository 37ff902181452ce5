// Asks the players' views for effects. They hear of it in the next step, in the order of the requests.
#pragma once

#include "engine/ecs/command_buffer.h"
#include "simulation/shared/effect_data.h"

namespace Quarvel::Gameplay::Core::Logic::EffectDataUtils {

/// At a place of its own.
inline void PlayWorldEffect(CommandBuffer& commands, Entity entity, const PlayWorldEffectData& effect) {
    commands.Append(entity, effect);
    commands.Add<EffectNetworkTrigger>(entity);
}
inline void PlayLocalEffect(CommandBuffer& commands, Entity entity, const PlayEffectData& effect) {
    commands.Append(entity, effect);
    commands.Add<EffectNetworkTrigger>(entity);
}
inline void StopEffect(CommandBuffer& commands, Entity entity, const StopEffectData& effect) {
    commands.Append(entity, effect);
    commands.Add<EffectNetworkTrigger>(entity);
}

} // namespace Quarvel::Gameplay::Core::Logic::EffectDataUtils
