/*
 * Lets a room follow either of two models through named states and turns a tap into a request to
 * open it. SetModel hands out a subscription that holds the inner ones and clears the model
 * pointer at release, so the methods that run later check that pointer. OnIniting must come first,
 * as it fetches the ShipRoomModel that Type(), RoomState() and MarkDialogIn read.
 * SharedSceneContainer gathers the rooms and finds them by id or type.
 */
#include "presentation/lobby/ship/ship_room.h"

#include "client/gui/gui_service.h"
#include "client/gui/transition_service.h"
#include "client/services/content/content_service.h"
#include "client/view_components/link_id_component.h"
#include "engine/core/log.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(ShipRoomComponent);
REGISTER_CONTENT(SharedSceneContainer);

int ShipRoomComponent::Id() const {
    return _id->EntityId();
}

void ShipRoomComponent::OnIniting() {
    _contextId.Set(Id());
    _room = &Use<ShipModel>().GetRoom(Id());
    Disposables += RoomState().Subscribe([this](ShipRoomState state) { _state->SetValue(state); });
}

Subscription ShipRoomComponent::SetModel(ILobbySceneModel& model) {
    _lobbyModel = &model;
    _state->SetValue("Lobby");
    Ref<ShipRoomComponent> self = this;
    std::array following{
        model.CurrentRoom.Subscribe([this](std::optional<int> open) {
            // For the room with id 3, an open room 3 gives "Enable" and "HeroesHidden"; another
            // one, or none, gives "Disable" and "HeroesShown".
            _state->SetValue(open == Id() ? "Enable" : "Disable");
            _state->SetValue(open == Id() ? "HeroesHidden" : "HeroesShown");
        }),
        MarkDialogIn(_state), Use<TransitionService>().IsDialogShown.Subscribe([this](bool isShown) {
            _state->SetValue(isShown || !_lobbyModel->CurrentRoom.Peek() ? "HeroesShown" : "HeroesHidden");
        })};
    // The lambda's copy of following keeps the three subscriptions alive as long as the returned
    // one. The room may be gone by then, hence the check of self.
    return OnRelease([self, following] {
        if (self) self->_lobbyModel = nullptr;
    });
}

Subscription ShipRoomComponent::MarkDialogIn(Ref<StateComponent> state) const {
    return _lobbyModel->CurrentDialog.Subscribe(
        [id = Id(), room = _room, lobby = _lobbyModel, state](const std::optional<ShowDialogInfo>& dialog) {
            // A room that isn't unlocked keeps its last state, without even a "NoDialog".
            if (room->RoomState.Peek() != ShipRoomState::Unlocked) return;
            bool waitsHere = dialog && dialog->RoomId == id && lobby->IsCurrentDialogClickable();
            TrySet(state, waitsHere ? "Dialog" : "NoDialog");
        });
}

void ShipRoomComponent::SelectRoom() {
    if (!_lobbyModel || _lobbyModel->CurrentRoom.Peek() == Id()) return;
    if (RoomState().Peek() == ShipRoomState::Disable) return;
    // Both run side by side: by default an unlocked room is asked for after 0.15, while the tap
    // shows for 0.5.
    Tasks.Start(ShowTap());
    Tasks.Start(Open());
}

Task<> ShipRoomComponent::ShowTap() {
    co_await _state->SetValueAsync("Tapped");
    co_await MainLoop().After(_tapAnimationLength);
    _state->SetValue("Untapped");
}

Task<> ShipRoomComponent::Open() {
    if (RoomState().Peek() == ShipRoomState::Locked) {
        _state->SetValue(ShipRoomState::Unlock);
    } else {
        // The block ends with this scope, before ShowRoom is called.
        Subscription lock = Use<GuiService>().Logic().BlockWhileKept(); // he is as good as on his way
        co_await MainLoop().After(_showRoomDelay);
    }
    // Looked at again, because the model may have been unbound during the wait.
    if (_lobbyModel) _lobbyModel->ShowRoom(Id());
}

// ---- furnishing

Subscription ShipRoomComponent::SetModel(ICustomizationSceneModel& model) {
    _customizationModel = &model;
    _state->SetValue("Customization");
    Subscription creating = model.OnNewObject.Subscribe([this](int itemId) { Create(itemId); });
    return OnRelease([self = Ref(this), creating] {
        if (self) self->_customizationModel = nullptr;
    });
}

void ShipRoomComponent::Create(int itemId) {
    SceneObject& item = Use<ContentService>().Instantiate(*_dynamicItemTemplate);
    Ref(item.Find<ShipCustomizeComponent>())->SetValue(itemId, this);
}

glm::ivec2 ShipRoomComponent::GetGridPosition(glm::vec2 position) const {
    Log::Plain("({0}, {1})", position.x, position.y);
    return {};
}

void ShipRoomComponent::Unselect(glm::ivec2 newPosition) {
    if (Selected && _customizationModel) _customizationModel->SetNewPosition(*Selected, newPosition);
    Selected.reset();
}

// ---- all rooms

void SharedSceneContainer::Init() {
    for (const Ref<ShipRoomComponent>& room : _rooms) {
        // Rooms are registered once per id, the later one replacing the earlier in its slot: ids
        // 1, 2, 1 leave the third room and the second.
        auto same = std::ranges::find(_registered, room->Id(), [](const auto& other) { return other->Id(); });
        if (same == _registered.end())
            _registered.push_back(room);
        else
            *same = room;
    }
}

ShipRoomComponent* SharedSceneContainer::GetRoom(int id) const {
    auto room = std::ranges::find(_rooms, id, [](const auto& each) { return each->Id(); });
    return room == _rooms.end() ? nullptr : room->Get();
}

ShipRoomComponent* SharedSceneContainer::GetRoom(RoomType type) const {
    // Type() needs a room that has been through OnIniting, whereas the search by id doesn't.
    auto room = std::ranges::find(_rooms, type, [](const auto& each) { return each->Type(); });
    return room == _rooms.end() ? nullptr : room->Get();
}

} // namespace Quarvel
