// Claiming the rewards of a road, level by level on each of its two tracks.
#pragma once

#include "meta/mechanics/delta_purposes_mechanic.h"
#include "meta/mechanics/reward_mechanic.h"

namespace Quarvel::Meta {

class RoadMechanic {
public:
    RoadMechanic(Accessors& meta, RewardMechanic& rewards, DeltaPurposesMechanic& purposes);

    /// None if there is nothing to claim, which is logged as an error unless the caller is merely trying.
    std::optional<RewardCommandResult> ClaimNextReward(int roadId, bool isPremium, bool optimistic);
    /// On both tracks; the context is the one in which the road says whether the premium one is open.
    RewardMechanic::Containers ClaimAll(int roadId, const ControllersContext& context = {});

    /// What roads have paid by themselves before they started again, until the client shows it.
    RewardMechanic::Containers Unclaimed;

private:
    RewardCommandResult Give(const Design::RewardDescription& reward, int roadId, bool isPremium);

    Accessors& _meta;
    RewardMechanic& _rewards;
    DeltaPurposesMechanic& _purposes;
};

} // namespace Quarvel::Meta
