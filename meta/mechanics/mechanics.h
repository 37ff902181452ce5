// All that a command has at hand: the rules, the accessors, and the mechanics that several commands share.
#pragma once

#include "meta/mechanics/external_api.h"
#include "meta/mechanics/match_mechanic.h"
#include "meta/mechanics/road_mechanic.h"

namespace Quarvel::Meta {

struct Mechanics : Accessors {
    using Accessors::Accessors;

    CosmeticsMechanic Cosmetics{*this};
    DeltaPurposesMechanic Purposes{*this};
    MatchMechanic MatchResults{*this, Purposes};
    RewardMechanic Rewards{*this, Cosmetics};
    RoadMechanic RoadRewards{*this, Rewards, Purposes};
    IExternalAPI* Api = nullptr; // only a server has one
};

} // namespace Quarvel::Meta
