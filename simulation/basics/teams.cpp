/*
 * Reads and writes the team of an entity and tests two teams against a set of relation flags.
 */
#include "simulation/basics/teams.h"

#include "foundation/contracts/team_helper.h"

namespace Quarvel::Gameplay::Core::Logic {

Team TeamUtils::GetTeam(const EntityManager& entities, Entity entity) {
    auto* team = entities.Find<TeamData>(entity);
    return team ? team->Team : Team::Unknown;
}

void TeamUtils::SetTeam(EntityManager& entities, Entity entity, Team team) {
    entities.Get<TeamData>(entity).Team = team;
}

bool EntityRelationHelper::IsRelated(EEntityRelations relations, Team myTeam, Team otherTeam) {
    // Comes first so that this flag alone is enough for somebody without a team; otherwise the
    // ally test decides which flag counts. Self and Owner play no part here.
    if (HasAny(relations, EEntityRelations::TeamUnknown) && otherTeam == Team::Unknown) return true;
    bool isAlly = TeamHelper::IsAlly(myTeam, otherTeam);
    return HasAny(relations, isAlly ? EEntityRelations::TeamAlly : EEntityRelations::TeamEnemy);
}

} // namespace Quarvel::Gameplay::Core::Logic
