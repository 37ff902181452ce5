/*
 * Collects the controlled heroes by team for as long as the level demands different ones. The map
 * has a key only for a team with at least one such hero, so a caller must expect a team to be
 * absent.
 */
#include "simulation/io/team_heroes.h"

#include "simulation/basics/controls.h"
#include "simulation/basics/teams.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

std::map<Team, std::vector<Entity>> GetTakenHeroes(EntityManager& entities) {
    std::map<Team, std::vector<Entity>> heroes;
    Entity level = EnvironmentUtils::GetEnvironmentEntity(entities);
    if (!level || entities.Has<NoUseUniqueTeamHeroesTag>(level)) return heroes;
    for (auto [hero, team] :
         entities.Each<const TeamData, With<NetworkData, ControlledHeroData, HeroImmutableData>,
                       IncludeDisabled>())
        heroes[team.Team].push_back(hero);
    return heroes;
}

} // namespace Quarvel::Gameplay::Core::Logic
