// Bodies that don't touch others as the physics would have it.
#pragma once

#include "engine/core/fields.h"
#include "engine/core/flags.h"
#include "simulation/basics/teams.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Whom a consumable flies through.
struct IgnoreSettings {
    EEntityRelations IgnoringType = EEntityRelations::None;
    EGameplayEntityType AffectedEntities = EGameplayEntityType::Unknown;
    FIELDS(IgnoreSettings, IgnoringType, AffectedEntities);
};
struct IgnoreCollisionData {
    FixedList<IgnoreSettings, 63> Settings;
};

enum class JacobianModificationOptions {
    None = 0,
    ModifyOnlyDepenetration = 1,
    ModifyInertia = 2,
    ModifyOtherInertia = 4,
    Experimental_ApplyOnDoubleModified = 8
};
ENUM_NAMES(JacobianModificationOptions, None, ModifyOnlyDepenetration, ModifyInertia, ModifyOtherInertia,
           Experimental_ApplyOnDoubleModified);
ENUM_FLAGS(JacobianModificationOptions)

/// Lower factors make softer contacts.
struct JacobianModificationData {
    JacobianModificationOptions Options = JacobianModificationOptions::None;
    float EffectiveMassMultiplier = 0;
    float VelocityToReachMultiplier = 0;
    float InverseInertiaFactor = 0; ///< 0: contacts don't turn the body; 1: as ever
    FIELDS(JacobianModificationData, Options, EffectiveMassMultiplier, VelocityToReachMultiplier,
           InverseInertiaFactor);
};

} // namespace Quarvel::Gameplay::Core::Logic
