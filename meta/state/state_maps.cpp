// The maps of the account document. Each is much code, which every file that adds an entry would compile
// anew.
#include "meta/state/state_data.h"

namespace Quarvel::Meta {

template class StateMap<int>;
template class StateMap<CounterState>;
template class StateMap<CounterPoolData>;
template class StateMap<LimitState>;
template class StateMap<SocialNetworkState>;
template class StateMap<CurrencyState>;
template class StateMap<PerkSlotState>;
template class StateMap<HeroState>;
template class StateMap<ShipItemData>;
template class StateMap<RoomData>;
template class StateMap<GameModePriorities>;
template class StateMap<QuestData>;
template class StateMap<QuestContainer>;
template class StateMap<RoadState>;
template class StateMap<ProductState>;
template class StateMap<ProductCategoryState>;

} // namespace Quarvel::Meta
