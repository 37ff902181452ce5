// Where every file of the simulation begins: the engine's entities, maths and log by their plain names, and
// the components that any entity of a match may have.
#pragma once

#include "engine/core/fixed_list.h"
#include "engine/core/fixed_string.h"
#include "engine/core/log.h"
#include "engine/ecs/entity_manager.h"
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"

namespace Quarvel::Gameplay::Core::Logic {

using namespace Engine;

/// Names an entity for the players and for the other side of the wire, which know it by nothing else.
struct NetworkData {
    static constexpr int NO_NETWORK_ID = 0;
    int Id = NO_NETWORK_ID;
};

/// The game's own switch of an entity. Queries heed it from the next step on, when the entity is disabled for
/// good; until then ask QuarvelSystemBase::IsEntityEnabled. An entity without the tag counts as enabled.
struct EnabledStateTag {
    static constexpr bool Enableable = true;
};
/// The players are told when the entity is switched.
struct SyncEnabledStateTag {};
/// They are told where it is.
struct SyncPositionTag {};
struct SyncRotationTag {};
/// One switch to tell; a singleton buffer.
struct SyncEnabledStateOutput {
    bool Data = false;
    int NetworkId = NetworkData::NO_NETWORK_ID;
};

/// Switched on for the rest of the step in which the entity jumped, so that nobody blends its way there.
struct TeleportationTag {
    static constexpr bool Enableable = true;
};
/// One jump to tell; a singleton buffer.
struct SyncTeleportationOutput {
    int Id = NetworkData::NO_NETWORK_ID;
};

/// A component that means nothing to its own entity: others get it from there.
template<class T>
struct ComponentDataContainer {
    T Data;
};

/// A stretch of time that is running out, in seconds.
struct DurationData {
    float TotalDuration = 0;
    float RemainingDuration = 0;
};

/// The entity is moved to where its target is, each step while it is enabled.
struct TransformPairingData {
    Entity TargetToFollow;
};
/// The same, also while it is disabled.
struct TransformAlwaysPairingData {
    Entity TargetToFollow;
};
/// The entity's world matrix is needed in the next step already, not just once a frame.
struct CustomLocalToWorldComputationTag {};

} // namespace Quarvel::Gameplay::Core::Logic
