// Bodies that take more or less of one kind of impact than others do.
#pragma once

#include "foundation/contracts/match_result_log.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// An element of a buffer on the body.
struct ImpactReactionMaterialData {
    Quarvel::ImpactSource ImpactSource = Quarvel::ImpactSource::None;
    float DamageMultiplier = 1;
    float LinearForceMultiplier = 1;
    float VelocityTransferForceMultiplier = 1;
    FIELDS(ImpactReactionMaterialData, ImpactSource, DamageMultiplier, LinearForceMultiplier,
           VelocityTransferForceMultiplier);
};

namespace PhysicsMaterialUtils {

/// The last element for this source decides; without one, the body is like others.
ImpactReactionMaterialData GetImpactReactionMaterialData(const EntityManager& entities, Entity target,
                                                         ImpactSource impactSource);

} // namespace PhysicsMaterialUtils

} // namespace Quarvel::Gameplay::Core::Logic
