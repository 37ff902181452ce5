#include "simulation/physics/impact_reaction.h"

#include <ranges>

namespace Quarvel::Gameplay::Core::Logic {

PickList ImpactReactionMaterialData::GetImpactSourceDropdown() {
    using enum Quarvel::ImpactSource;
    PickList list;
    for (auto source : {None, Projectile, Explosion, Melee, Wind})
        list.emplace_back(EnumText(source), static_cast<int>(source));
    return list;
}

ImpactReactionMaterialData PhysicsMaterialUtils::GetImpactReactionMaterialData(const EntityManager& entities,
                                                                               Entity target,
                                                                               ImpactSource impactSource) {
    if (auto* reactions = entities.Find<Buffer<ImpactReactionMaterialData>>(target)) {
        for (const ImpactReactionMaterialData& reaction : *reactions | std::views::reverse) {
            if (reaction.ImpactSource == impactSource) return reaction;
        }
    }
    return {.ImpactSource = impactSource};
}

} // namespace Quarvel::Gameplay::Core::Logic
