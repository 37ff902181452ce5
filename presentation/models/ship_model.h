// Which rooms of the ship are open, and where its items stand.
#pragma once

#include "presentation/models/shared_models_helper.h"

namespace Quarvel {

/// Locked is a room that opens on a tap; Unlock is the views' own, while it does.
enum class ShipRoomState { Locked = 30, Unlock, Unlocked, Disable };
ENUM_NAMES(ShipRoomState, Locked, Unlock, Unlocked, Disable);

class ShipRoomModel {
public:
    ShipRoomModel(int id, const SharedModelsHelper& helper);

    const Design::ShipPoint& GetHeroPoint(int index) const { return Static.Points.at(index); }
    /// What the views have put into it; an id may come twice.
    const std::vector<int>& DynamicObjects() const { return _dynamicObjects; }
    void AddDynamicObject(int id) { _dynamicObjects.push_back(id); }
    void RemoveDynamicObject(int id);

    const Design::ShipRoom& Static;
    const Engine::Computed<ShipRoomState> RoomState;

private:
    std::vector<int> _dynamicObjects;
};

class ShipItemModel {
public:
    ShipItemModel(int id, const SharedModelsHelper& helper);

    const Design::ShipItem& Static;
    VectorData Position; // where it stands, or last stood
    Engine::Property<bool> Active;

private:
    Engine::Subscription _placement;
};

class ShipModel {
public:
    explicit ShipModel(const SharedModelsHelper& helper);

    std::vector<int> AllRooms() const { return _rooms.Ids(); }
    std::vector<int> InventoryItems() const { return _items.Ids(); }
    /// Of the first room of that type. Throws when there is none.
    int IdOf(RoomType type) const;
    /// These two throw for an unknown id.
    ShipRoomModel& GetRoom(int id) { return _rooms.At(id); }
    ShipItemModel& GetItem(int id) { return _items.At(id); }

    const Engine::Computed<int> UnlockedRoomsCount;

private:
    ModelTable<ShipRoomModel> _rooms;
    ModelTable<ShipItemModel> _items;
};

} // namespace Quarvel
