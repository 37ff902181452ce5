/*
 * Derives which rooms of the ship are open and where its items stand. ShipModel builds one model
 * for every room and item of the design; a room's state then follows two conditions, and an item
 * follows its entry in the player's state. The number of unlocked rooms is computed from the room
 * states.
 */
#include "presentation/models/ship_model.h"

namespace Quarvel {

namespace {

std::function<ShipRoomState()> StateOf(const Design::ShipRoom& room, const SharedModelsHelper& helper) {
    auto context = ControllersContext::Of(EntityType::ShipRoom, room.Id);
    return [isLocked =
                helper.Reactive.GetReactiveCondition(helper.Static.ShipStatic.Settings->RoomLocked, context),
            isAvailable = helper.Reactive.GetReactiveCondition(room.Available, context)] {
        // Availability goes first, so a room that is both unavailable and locked is Disable, not
        // Locked.
        if (!isAvailable->Get()) return ShipRoomState::Disable;
        return isLocked->Get() ? ShipRoomState::Locked : ShipRoomState::Unlocked;
    };
}

} // namespace

ShipRoomModel::ShipRoomModel(int id, const SharedModelsHelper& helper)
    : Static(helper.Static.ShipStatic.RoomCollection.at(id)), RoomState(StateOf(Static, helper)) {}

// Removes one occurrence, so an id added twice is still there after the first call; an id that
// isn't there is ignored.
void ShipRoomModel::RemoveDynamicObject(int id) {
    if (auto found = std::ranges::find(_dynamicObjects, id); found != _dynamicObjects.end())
        _dynamicObjects.erase(found);
}

ShipItemModel::ShipItemModel(int id, const SharedModelsHelper& helper)
    : Static(helper.Static.ShipStatic.CustomizeItemCollection.at(id)) {
    _placement = Following(
        [&helper, id]() -> std::optional<VectorData> {
            const auto& item = helper.State.ShipState->CustomizeItems.GetProperty(id).Get();
            if (!item || !item->Active.Shown().Get()) return std::nullopt;
            return item->Active.Shown().Get()->Position;
        },
        [this](std::optional<VectorData> position) {
            // Position is set before Active, so whoever reacts to Active finds the new place. With
            // no placement it keeps its old value.
            Position = position.value_or(Position);
            Active.Set(position.has_value());
        });
}

int ShipModel::IdOf(RoomType type) const {
    for (const ShipRoomModel* room : _rooms.All())
        if (room->Static.Type == type) return room->Static.Id;
    throw std::out_of_range("the ship has no room " + Engine::EnumText(type));
}

ShipModel::ShipModel(const SharedModelsHelper& helper)
    : UnlockedRoomsCount([this] {
          return static_cast<int>(
              std::ranges::count(_rooms.All(), ShipRoomState::Unlocked,
                                 [](const ShipRoomModel* room) { return room->RoomState.Get(); }));
      }) {
    for (const auto& entry : helper.Static.ShipStatic.RoomCollection)
        _rooms.Add(entry.first, entry.first, helper);
    for (const auto& entry : helper.Static.ShipStatic.CustomizeItemCollection)
        _items.Add(entry.first, entry.first, helper);
}

} // namespace Quarvel
