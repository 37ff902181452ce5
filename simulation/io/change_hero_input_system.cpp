/*
 * Checks the wishes of players to change their hero and passes on those that are allowed. The
 * heroes taken in each team are collected once, then the inputs of each player are held against
 * them and against his own state.
 */
#include "simulation/basics/teams.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/heroes/change_hero.h"
#include "simulation/io/input_system.h"
#include "simulation/io/team_heroes.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A player whose hero is out of play may take another of his heroes, of a kind that none of his team has.
class ChangeHeroInputSystem : public InputSystem {
    void OnUpdate() override {
        if (Inputs<IChangeHeroInputComponent>().empty()) return;
        auto taken = GetTakenHeroes(Entities());
        for (auto [player, team, id, data] :
             Entities().Each<const TeamData, const NetworkData, const PlayerData>()) {
            for (const IChangeHeroInputComponent& input : InputsOf<IChangeHeroInputComponent>(id)) {
                Entity hero = NetworkDataUtils::TryGetNetworkEntity(Entities(), input.HeroNetworkId);
                // The order matters: IsHeroOf makes sure that the entity has hero data, which
                // HasKindOf then reads without a check.
                if (data.Active || !IsHeroOf(hero, id.Id) || HasKindOf(taken[team.Team], hero)) continue;
                ChangePlayerHeroRequestUtils::AddRequest(Entities(), player, input.HeroNetworkId);
                // Counts as taken at once. If two players of a team ask for the same kind in one
                // step, the first in the iteration gets it and the second is refused.
                taken[team.Team].push_back(hero);
            }
        }
    }

    bool IsHeroOf(Entity hero, int playerNetworkId) const {
        auto* data = Entities().Find<HeroImmutableData>(hero);
        return data && data->PlayerNetworkId == playerNetworkId;
    }
    bool HasKindOf(const std::vector<Entity>& heroes, Entity wanted) const {
        auto kind = [&](Entity hero) { return Entities().Get<HeroImmutableData>(hero).HeroId; };
        return std::ranges::any_of(heroes, [&](Entity hero) { return kind(hero) == kind(wanted); });
    }
};
REGISTER_SYSTEM(ChangeHeroInputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
