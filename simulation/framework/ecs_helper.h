// Switches the systems of the world on and off between and for the matches.
//
// Game systems run only during a match. All others, the engine's own, run from the moment in which its level
// is loaded; between matches nothing does.
#pragma once

#include "engine/ecs/world.h"
#include "foundation/configs/core_entry.h"

namespace Quarvel::Gameplay::Core::Logic::EcsHelper {

/// For a new world: everything is off.
void Create(Engine::World& world);
/// The level may load.
void Init(Engine::World& world, const CoreLogicInitData& data);
/// The match may begin. Systems get what they ask for of the handler.
void Enable(Engine::World& world, MatchHandler& handler, bool enableCheats);
/// Systems clean up when the world is next updated, or when the next match is prepared.
void Disable(Engine::World& world);
/// Destroys all that the players knew of.
void Clear(Engine::World& world);

} // namespace Quarvel::Gameplay::Core::Logic::EcsHelper
