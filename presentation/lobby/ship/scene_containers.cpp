// What windows' models are bound to in the lobby's scene: the ship itself, a hero on his stand, and a room
// that is being furnished.
#include "client/gui/scene_container.h"
#include "client/gui/transition_service.h"
#include "client/gui/tutorial_service.h"
#include "client/services/content/content_service.h"
#include "engine/scenes/scene.h"
#include "engine/ui/rect.h"
#include "presentation/lobby/hero_display/hero_scene_model.h"
#include "presentation/lobby/ship/camera_controller.h"
#include "presentation/lobby/ship/room_title_view.h"
#include "presentation/lobby/ship/ship_item_view.h"
#include "presentation/lobby/ship/spawn_controller.h"
#include "presentation/models/quests_model.h"

namespace Quarvel {

using namespace Engine;

// Connects the lobby model to the ship's rooms, their titles, the camera and the heroes' places.
// The rooms get the model in OnBinding and the states follow it from OnShowing on; both collect
// their subscriptions in Disposables, which OnUnbinding empties.
class LobbySceneContainer final : public BaseSceneContainer<ILobbySceneModel> {
public:
    /// Offers the next career dialog, and finds a place for every hero who has none.
    void UpdateDialogs() {
        // Without free play nothing may be offered, so a dialog that still waits is withdrawn and
        // its speakers leave their places.
        if (!Use<TutorialService>().FreePlay().Peek()) return CallOffDialog();
        Model()->TryPrepareNextCareerDialog();
        // Comes after the preparation, so that idle heroes are spread only over rooms where no
        // speaker stands by then.
        _spawn->SpawnRemainingHeroes();
    }
    ACTIONS(LobbySceneContainer, UpdateDialogs);

private:
    void OnBinding() override {
        for (const Ref<ShipRoomComponent>& room : _container->Rooms()) {
            Disposables += room->SetModel(*Model());
            HangTitle(*room);
        }
        Disposables += Model()->OnChangeRoom.Subscribe(
            [this](std::optional<int> roomId, bool isAnimation, std::function<void()> callback) {
                Tasks.Start(ChangeRoom(roomId, isAnimation, std::move(callback)));
            });
    }

    void HangTitle(ShipRoomComponent& room) {
        ShipItemView& title = Use<ContentService>().Instantiate(*_roomTitle, &_canvas->Object());
        title.Object().Name = room.Object().Name;
        title.SetValue(room.Id());
        Ref(title.Object().Find<RoomTitleView>())->SetData(room);
        // ElementRect() dereferences this pointer, so it is set before the canvas gets the room as
        // a target.
        room.RectTransform = &Ui::Rect::Of(title.Object());
        Disposables += _canvas->Bind(room);
        Disposables += DestroyOnRelease(title.Object());
    }

    void OnShowing() override {
        Disposables += Model()->Where().Subscribe([this](const Whereabouts& where) {
            // The way to a room counts as being there: with Room empty and WayTo set the state is
            // already "Room", and "Ship" needs both to be empty.
            _state->SetValue(where.Room || where.WayTo ? "Room" : "Ship");
        });
        Disposables += _camera->IsPreStarting.Subscribe([this](bool isGliding) {
            if (!isGliding) Model()->FinishAnimationCamera();
            Model()->SetInputActive(!isGliding);
        });
        // If free play ends during a shown dialog, that dialog is left alone here. The
        // subscription to IsDialogShown below catches up: its next change leads through
        // UpdateOverview to UpdateDialogs, which calls the dialog off if the player is on deck.
        Disposables += Use<TutorialService>().FreePlay().Subscribe([this](bool isFree) {
            if (isFree)
                UpdateOverview();
            else if (!Use<TransitionService>().IsDialogShown.Peek())
                CallOffDialog();
        });
        Disposables +=
            Use<TransitionService>().IsDialogShown.SubscribeToChanges([this](bool) { UpdateOverview(); });
        // A career's next quest is handed out some frames after the lobby has opened, in the midst of a
        // command.
        Disposables += Use<QuestsModel>().OnChanged.Subscribe([this] { _hasNewQuests = true; });
    }

    void OnUpdate() override {
        // Several changes before one update cost a single pass. The flag is cleared before the
        // model is looked at, so a change noticed without a model is dropped.
        if (std::exchange(_hasNewQuests, false) && Model()) UpdateOverview();
    }

    bool OnUnbinding() override {
        Tasks.Clear();
        Disposables.Dispose();
        return true;
    }

    // Entering moves the camera first and changes the surroundings afterwards; leaving changes
    // them first and then moves back. The callback runs after the camera in both cases.
    Task<> ChangeRoom(std::optional<int> roomId, bool isAnimation, std::function<void()> callback) {
        if (roomId) {
            co_await _camera->MoveRoom(*roomId, isAnimation);
            _environmentState->SetValue(Use<ShipModel>().GetRoom(*roomId).Static.Type);
        } else {
            _environmentState->SetValue("AllRooms");
            UpdateOverview();
            co_await _camera->Back();
        }
        if (callback) callback();
    }

    void UpdateOverview() {
        if (Model()->Where().Peek().IsOnDeck()) UpdateDialogs();
    }

    void CallOffDialog() {
        // Order matters: the id is read while the dialog is still current, and the places are
        // emptied before the idle heroes are dealt out again.
        if (const auto& dialog = Model()->CurrentDialog.Peek()) _spawn->ResetDialog(dialog->Id);
        Model()->CurrentDialog.Set({});
        _spawn->SpawnRemainingHeroes();
    }

    Ref<SharedSceneContainer> _container;
    Ref<CameraController> _camera;
    Ref<StateComponent> _state, _environmentState;
    Ref<CanvasSystem> _canvas;
    Ref<ShipCharactersSpawnController> _spawn;
    Ref<ShipItemView> _roomTitle;
    bool _hasNewQuests = false;
    FIELDS(LobbySceneContainer, _container, _camera, _state, _environmentState, _canvas, _spawn, _roomTitle);
};
REGISTER_CONTENT(LobbySceneContainer);

class HeroSceneContainer final : public BaseSceneContainer<IHeroSceneModel> {
    void OnBinding() override {
        Disposables += Model()->HeroId.Subscribe([this](int heroId) {
            // An id of 0 is passed over, so the content keeps the hero it had.
            if (heroId != 0) _content->SetValue(heroId);
        });
    }

    bool OnUnbinding() override {
        Disposables.Dispose();
        if (_content) _content->Dispose();
        return true;
    }

    Ref<ContentComponent> _content;
    FIELDS(HeroSceneContainer, _content);
};
REGISTER_CONTENT(HeroSceneContainer);

class CustomizationSceneContainer final : public BaseSceneContainer<ICustomizationSceneModel> {
    void OnBinding() override {
        // Dropping this subscription also clears the room's pointer to the model, so it must not
        // outlive the binding.
        Disposables += Ref(_container->GetRoom(Model()->CurrentRoom))->SetModel(*Model());
    }

    bool OnUnbinding() override {
        Disposables.Dispose();
        return true;
    }

    Ref<SharedSceneContainer> _container;
    FIELDS(CustomizationSceneContainer, _container);
};
REGISTER_CONTENT(CustomizationSceneContainer);

} // namespace Quarvel
