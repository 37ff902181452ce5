// Whose side an entity is on, and whom it may aim at.
#pragma once

#include "engine/core/fields.h"
#include "engine/core/flags.h"
#include "foundation/contracts/match_types.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct TeamData {
    Quarvel::Team Team = Quarvel::Team::Unknown;
};

/// How another entity stands to one's own.
enum class EEntityRelations { None = 0, Self = 1, Owner = 2, TeamUnknown = 8, TeamAlly = 16, TeamEnemy = 32 };
ENUM_NAMES(EEntityRelations, None, Self, Owner, TeamUnknown, TeamAlly, TeamEnemy);
ENUM_FLAGS(EEntityRelations)

struct TargetingRulesData {
    EEntityRelations ValidTargets = EEntityRelations::None;
    FIELDS(TargetingRulesData, ValidTargets);
};

/// What an entity is in the game.
enum class EGameplayEntityType {
    Unknown = 0,
    Player = 1,
    Unit = 2,
    Ability = 8,
    Consumable = 16,
    Explosion = 32
};
ENUM_NAMES(EGameplayEntityType, Unknown, Player, Unit, Ability, Consumable, Explosion);
ENUM_FLAGS(EGameplayEntityType)

struct EntityTypeData {
    EGameplayEntityType Value = EGameplayEntityType::Unknown;
};

namespace TeamUtils {

/// Unknown for an entity that has no team.
Team GetTeam(const EntityManager& entities, Entity entity);
/// The entity must be one that can have a team.
void SetTeam(EntityManager& entities, Entity entity, Team team);

} // namespace TeamUtils

namespace EntityRelationHelper {

/// Somebody without a team is an enemy too.
bool IsRelated(EEntityRelations relations, Team myTeam, Team otherTeam);

} // namespace EntityRelationHelper

namespace TeamTargetingUtils {

inline bool ShouldTarget(const TargetingRulesData& rules, Team myTeam, Team otherTeam) {
    return EntityRelationHelper::IsRelated(rules.ValidTargets, myTeam, otherTeam);
}
inline bool ShouldTargetSelf(const TargetingRulesData& rules) {
    return HasAny(rules.ValidTargets, EEntityRelations::Self);
}
inline bool ShouldTargetOwner(const TargetingRulesData& rules) {
    return HasAny(rules.ValidTargets, EEntityRelations::Owner);
}

} // namespace TeamTargetingUtils

} // namespace Quarvel::Gameplay::Core::Logic
