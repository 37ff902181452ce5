/*
 * Keeps an entry for each room of the ship and, in a map of its own, one for each item, whose
 * active data tells where it stands.
 */
#include "meta/accessors/ship_accessor.h"

namespace Quarvel::Meta {

ShipAccessor::ShipAccessor(Container& rules)
    : KeyedEntityAccessor(rules.State.ShipState->Rooms), _rules(rules) {
    rules.Entities.Register(EntityType::ShipRoom, *this);
}

void ShipAccessor::FirstSession() {
    for (const auto& entry : _rules.Static.ShipStatic.RoomCollection)
        TryCreateStateData(entry.first, 0);
}

EntityData* ShipAccessor::TryCreateStateData(int roomId, int) {
    EnsureEntry(_entries, roomId);
    return nullptr;
}

ShipItemData& ShipAccessor::EnsureItem(int itemId) {
    return EnsureEntry(_rules.State.ShipState->CustomizeItems, itemId);
}

void ShipAccessor::SetItemInPosition(int itemId, int roomId, VectorData position) {
    // Looked up only for its throw, so that an unknown room is refused before the item changes.
    _rules.Static.ShipStatic.RoomCollection.at(roomId);
    // An item has one active place, so setting it takes the item out of its former room.
    EnsureItem(itemId).Active.Set(
        std::make_shared<ShipItemActiveData>(ShipItemActiveData{.RoomId = roomId, .Position = position}));
}

} // namespace Quarvel::Meta
