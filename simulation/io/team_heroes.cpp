#include "simulation/io/team_heroes.h"

#include "simulation/framework/controls.h"
#include "simulation/framework/match_entities.h"
#include "simulation/framework/teams.h"
#include "simulation/setup/hero_data.h"
#include "simulation/setup/level_data.h"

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
