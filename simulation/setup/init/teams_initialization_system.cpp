/*
 * Gives a team to every entity that has none yet by following its links upwards until one of them
 * leads to a team. An ability, for example, asks its hero, who asks the player. If no link leads
 * anywhere the entity still gets TeamData, with Team::Unknown. The links must be in place before
 * this runs.
 */
#include "engine/ecs/transform.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Everything gets the team of whom it belongs to.
class TeamsInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (Entity entity : Entities().All()) {
            // A team that was set earlier is kept.
            if (Entities().Has<TeamData>(entity)) continue;
            std::vector<Entity> visited;
            Entities().Add(entity, TeamData{FindTeam(entity, visited)});
        }
    }

    Team FindTeam(Entity entity, std::vector<Entity>& visited) const {
        // Links that lead back to an entity already asked would recurse without end. This branch
        // answers Unknown instead, and the caller goes on to its next link.
        if (std::find(visited.begin(), visited.end(), entity) != visited.end()) {
            std::vector<std::string> names;
            for (Entity earlier : visited)
                names.push_back(NameOf(earlier));
            Log::Error("Cycle in parent/owner relationship. The {0} is already in {1}", NameOf(entity),
                       fmt::join(names, ", "));
            return Team::Unknown;
        }
        visited.push_back(entity);
        if (!entity) return Team::Unknown;
        if (Team team = TeamUtils::GetTeam(Entities(), entity); team != Team::Unknown) return team;

        Team team = Team::Unknown;
        // The member pointer also tells which component to look for. Once a team is known, the
        // remaining calls do nothing, so the order below is the order of precedence.
        auto ask = [&]<class T>(Entity T::*link) {
            auto* data = Entities().Find<T>(entity);
            if (data && data->*link && team == Team::Unknown) team = FindTeam(data->*link, visited);
        };
        ask(&OwnerPlayerEntityData::Entity);
        ask(&OwnerCharacterImmutableData::Entity);
        ask(&MasterEntityData::Entity);
        ask(&ExplosionSourceEntityData::Entity);
        ask(&RagdollPartData::Root);
        ask(&Parent::Value);
        return team;
    }

    std::string NameOf(Entity entity) const { return EntityUtils::GetDebugName(Entities(), entity); }
};
REGISTER_SYSTEM(TeamsInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
