// What the systems share that show the match to the players.
//
// They set every value in every step: only what has changed travels. Triggers are different: each call is an
// event of its own, so whatever asked for it must be gone afterwards.
#pragma once

#include "foundation/contracts/logic_handler.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

class OutputSystem : public QuarvelOutputSystemBase {
protected:
    template<class Component>
    Component& Output(int networkId) const {
        return Handler()->GetSync(networkId).GetOutput<Component>();
    }
    /// Of an entity that the players know.
    template<class Component>
    Component& Output(Entity entity) const {
        return Output<Component>(Entities().Get<NetworkData>(entity).Id);
    }

    /// What the players see in the place of a target: a ragdoll is the hero that it stands for.
    int TargetNetworkId(Entity target) const {
        auto* link = Entities().Find<LinkToTargetData>(target);
        return link ? link->NetworkId : NetworkDataUtils::TryGetNetworkId(Entities(), target);
    }
    /// Nothing, not an empty list, when there are no targets.
    template<class Targets>
    std::optional<std::vector<int>> TargetNetworkIds(const Targets& targets, std::size_t limit) const {
        if (targets.empty() || limit == 0) return std::nullopt;
        std::vector<int> ids;
        for (std::size_t i = 0; i < std::min(targets.size(), limit); i++)
            ids.push_back(TargetNetworkId(targets[i]));
        return ids;
    }
};

} // namespace Quarvel::Gameplay::Core::Logic
