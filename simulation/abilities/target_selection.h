// Finds out for every ability that aims who is in its cone and can be seen from there. Each kind of ability
// has a system for this, which is one call:
//
//     TargetSelectionUtils::Select(Entities(), Entities().Each<With<...>>(), Entities().Each<With<...>>(),
//                                  {FilterOptions::CheckLineOfSight});
#pragma once

#include "engine/core/flags.h"
#include "simulation/combat/aim_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On one entity while targets are selected at all.
struct TargetSelectionJobData {};

enum class FilterOptions {
    None = 0,
    IgnoreDisabledEntities = 1,
    IgnoreIncapacitated = 2,
    CheckLineOfSight = 4,
    IgnoreInvisible = 8,
    RespectAimIgnoreTag = 16,
    IgnoreFriendlyControllable = 32,
    OnlyMovable = 64 ///< nothing that was thrown, stands firm or is held by somebody
};
ENUM_FLAGS(FilterOptions)

struct TargetSelectionSettings {
    FilterOptions Filter = FilterOptions::None;
    glm::vec3 PositionOffset{0}; ///< of the cone's apex, in the hero's frame
    bool IsGrab = false;         ///< telekinesis looks for something to grab: its own cone counts
};

namespace TargetSelectionUtils {

/// Writes into each ability's buffer of TargetWithDistance which of the targets it may aim at, the best
/// first.
void Select(EntityManager& entities, const std::vector<Entity>& abilities, const std::vector<Entity>& targets,
            const TargetSelectionSettings& settings);

/// The same for what two queries find.
void Select(EntityManager& entities, const QueryPassBase& abilities, const QueryPassBase& targets,
            const TargetSelectionSettings& settings);

} // namespace TargetSelectionUtils

} // namespace Quarvel::Gameplay::Core::Logic
