// The widgets that lead into the ship's rooms.
#include "client/view_components/link_id_component.h"
#include "client/view_components/lists/container_component.h"
#include "client/view_components/states/state_component.h"
#include "presentation/lobby/navigation/lobby_scene_model.h"
#include "presentation/models/ship_model.h"

namespace Quarvel {

using namespace Engine;

/// Opens its room, even while a dialog waits in there.
class RoomButtonWidget : public BaseWidget {
public:
    void OnClick() {
        if (auto* lobby = FindLobby(Services()))
            lobby->ShowRoom(_roomLink->EntityId(), {.IsAnimation = _isAnimation, .ShowForce = true});
    }

protected:
    bool _isAnimation = true;

private:
    Ref<LinkIdComponent> _roomLink;
    FIELDS(RoomButtonWidget, _roomLink);
    ACTIONS(RoomButtonWidget, OnClick);
};

class QuestsButtonWidget final : public RoomButtonWidget {};
REGISTER_CONTENT(QuestsButtonWidget);

/// Tells of a box that is to be had, and goes there at once.
class RedBoxNoticeWidget final : public RoomButtonWidget {
public:
    RedBoxNoticeWidget() { _isAnimation = false; }
};
REGISTER_CONTENT(RedBoxNoticeWidget);

/// Its tabs stand in the template and name their rooms themselves. With one room there is nowhere to go.
class RoomNavigationPanelWidget final : public BaseWidget {
    void OnIniting() override {
        auto& ship = Use<ShipModel>();
        _container->SetData(ship.AllRooms(), [&ship](int, ItemView& tab) {
            const ShipRoomModel& room = ship.GetRoom(tab.GetItemComponent<LinkIdComponent>().EntityId());
            tab.DisposableData += Following(
                [&] {
                    return room.RoomState.Get() == ShipRoomState::Unlocked &&
                           ship.UnlockedRoomsCount.Get() > 1;
                },
                [&](bool isOpen) {
                    tab.GetItemComponent<StateComponent>().PlayState(isOpen ? "Enabled" : "Disabled");
                });
        });
    }

    Ref<ContainerComponent> _container;
    FIELDS(RoomNavigationPanelWidget, _container);
};
REGISTER_CONTENT(RoomNavigationPanelWidget);

} // namespace Quarvel
