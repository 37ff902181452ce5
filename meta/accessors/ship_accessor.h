// The rooms of the player's ship, and the items that stand in them.
#pragma once

#include "meta/rules/container.h"

namespace Quarvel::Meta {

class ShipAccessor final : public KeyedEntityAccessor<RoomData> {
public:
    explicit ShipAccessor(Container& rules);

    /// Gives every room of the design its entry.
    void FirstSession();
    /// Any cell is accepted.
    void SetItemInPosition(int itemId, int roomId, VectorData position);
    void RemoveItemInRoom(int itemId) { EnsureItem(itemId).Active.Set(nullptr); }

    EntityData* TryCreateStateData(int roomId, int) override;

private:
    ShipItemData& EnsureItem(int itemId);

    Container& _rules;
};

} // namespace Quarvel::Meta
