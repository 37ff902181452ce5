// What the player owns: currencies, heroes with their perks, and the ship.
#pragma once

#include "design_data/records/lobby.h"
#include "meta/state/counters_state.h"

namespace Quarvel::Meta {

struct CurrencyState : EntityData {
    StateValue<int> Amount;
    STATE_FIELDS(CurrencyState, Amount, Id, CounterCollection, CounterPoolCollection);
};

struct CurrenciesState : StateRecord {
    StateMap<CurrencyState> CurrencyCollection;
    STATE_FIELDS(CurrenciesState, CurrencyCollection);
};

struct PerkSlotState : StateRecord {
    StateValue<int> Level; // 0: locked
    StateList<int> AvailablePerkIds;
    StateValue<std::optional<int>> SelectedPerkId;
    STATE_FIELDS(PerkSlotState, Level, AvailablePerkIds, SelectedPerkId);
};

struct HeroState : EntityData {
    StateValue<int> Level;             // 0: locked
    StateMap<PerkSlotState> PerkSlots; // by ability slot
    STATE_FIELDS(HeroState, Level, PerkSlots, Id, CounterCollection, CounterPoolCollection);
};

struct HeroesState : StateRecord {
    StateMap<HeroState> HeroCollection;
    STATE_FIELDS(HeroesState, HeroCollection);
};

/// Where an item stands. It is replaced as a whole.
struct ShipItemActiveData : StateRecord {
    int RoomId = 0;
    VectorData Position;
    STATE_FIELDS(ShipItemActiveData, RoomId, Position);
};

struct ShipItemData : StateRecord {
    int Id = 0;
    StateValue<std::shared_ptr<ShipItemActiveData>, Journalled::Opaquely> Active; // null: not placed
    STATE_FIELDS(ShipItemData, Id, Active);
};

struct RoomData : EntityData {
    int Hack = 0; // carried along
    STATE_FIELDS(RoomData, Hack, Id, CounterCollection, CounterPoolCollection);
};

struct ShipState : StateRecord {
    StateMap<ShipItemData> CustomizeItems;
    StateMap<RoomData> Rooms;
    STATE_FIELDS(ShipState, CustomizeItems, Rooms);
};

// Compiled once, in state_maps.cpp.
extern template class StateMap<CurrencyState>;
extern template class StateMap<PerkSlotState>;
extern template class StateMap<HeroState>;
extern template class StateMap<ShipItemData>;
extern template class StateMap<RoomData>;

} // namespace Quarvel::Meta
