/*
 * Finds a body's reaction to one source of impact by walking its buffer backwards, so that the
 * search can stop at the first match it meets.
 */
#include "simulation/physics/impact_reaction.h"

#include <ranges>

namespace Quarvel::Gameplay::Core::Logic {

ImpactReactionMaterialData PhysicsMaterialUtils::GetImpactReactionMaterialData(const EntityManager& entities,
                                                                               Entity target,
                                                                               ImpactSource impactSource) {
    if (auto* reactions = entities.Find<Buffer<ImpactReactionMaterialData>>(target)) {
        for (const ImpactReactionMaterialData& reaction : *reactions | std::views::reverse) {
            if (reaction.ImpactSource == impactSource) return reaction;
        }
    }
    // Reached without a buffer and without a match alike. The multipliers stay at 1, so callers
    // can multiply without a check.
    return {.ImpactSource = impactSource};
}

} // namespace Quarvel::Gameplay::Core::Logic
