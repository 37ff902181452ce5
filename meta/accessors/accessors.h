// The rules, and one accessor for each part of the state that has rules of its own. Each registers the kinds
// of nodes that it answers.
#pragma once

#include "meta/accessors/counters_accessor.h"
#include "meta/accessors/currencies_accessor.h"
#include "meta/accessors/friends_accessor.h"
#include "meta/accessors/heroes_accessor.h"
#include "meta/accessors/match_accessor.h"
#include "meta/accessors/player_accessor.h"
#include "meta/accessors/quest_accessor.h"
#include "meta/accessors/roads_accessor.h"
#include "meta/accessors/ship_accessor.h"
#include "meta/accessors/shop_accessor.h"

namespace Quarvel::Meta {

struct Accessors : Container {
    using Container::Container;

    CountersAccessor Counters{*this};
    CurrenciesAccessor Currencies{*this};
    FriendsAccessor Friends{*this};
    HeroesAccessor Heroes{*this};
    MatchAccessor Match{*this};
    PlayerAccessor Player{*this};
    QuestAccessor Quests{*this};
    RoadsAccessor Roads{*this};
    ShipAccessor Ship{*this};
    ShopAccessor Shop{*this};
};

} // namespace Quarvel::Meta
