/*
 * Turns a preset's categories and group into a filter for the physics, where both helpers treat an
 * existing preset alike and differ only over a missing one.
 */
#include "simulation/physics/collision_filter_preset.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(CollisionFilterPreset);

CollisionFilter CollisionFilterPreset::CollisionFilterSettings::ToCollisionFilter() const {
    return {static_cast<std::uint32_t>(BelongsTo), static_cast<std::uint32_t>(CollidesWith), GroupIndex};
}

// A preset left at its field defaults is not a missing one: it still gives a filter of Nothing
// here.
CollisionFilter CollisionFilterUtils::ToCollisionFilterOrDefault(const Ref<CollisionFilterPreset>& preset) {
    return preset ? preset->Settings.ToCollisionFilter() : CollisionFilter();
}

CollisionFilter CollisionFilterUtils::ToCollisionFilterOrZero(const Ref<CollisionFilterPreset>& preset) {
    return preset ? preset->Settings.ToCollisionFilter() : CollisionFilter::Zero();
}

} // namespace Quarvel::Gameplay::Core::Logic
