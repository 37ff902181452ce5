// What a room shows beside its heroes: its shutter, the squad's lamps, and the frame by which the tutorial
// points at it.
#include "client/services/input/input_service.h"
#include "client/view_components/link_id_component.h"
#include "client/view_components/tutorial/control_id.h"
#include "engine/motion/animator.h"
#include "engine/ui/rect.h"
#include "network/social/social_service.h"
#include "presentation/lobby/friends/social_widget_model.h"
#include "presentation/lobby/ship/ship_room.h"

namespace Quarvel {

using namespace Engine;

/// "Locked" stands for any room that isn't open; "Unlock" is its opening.
class ShipRoomVisualComponent final : public BaseElement, public IBaseWidget {
public:
    // A room that is open at the start goes straight to its final look and needs no subscription.
    // One that opens later plays "Unlock" instead; its other changes keep the locked look.
    void InitWidget() override {
        const auto& state = Use<ShipModel>().GetRoom(_id->EntityId()).RoomState;
        if (state.Peek() == ShipRoomState::Unlocked) return Show("Unlocked");
        Show("Locked");
        Disposables += state.SubscribeToChanges([this](ShipRoomState now) {
            if (now == ShipRoomState::Unlocked) Show("Unlock");
        });
    }

    void SetInputDisabled(bool value) { Use<InputService>().SetInputDisabled(value); }
    ACTIONS(ShipRoomVisualComponent, SetInputDisabled);

private:
    // The state component and the animator get the same word, so each look has to exist under that
    // name in both.
    void Show(const char* look) {
        _state->SetValue(look);
        _animator->SetTrigger(look);
    }

    Ref<Animator> _animator;
    Ref<LinkIdComponent> _id;
    Ref<StateComponent> _state;
    FIELDS(ShipRoomVisualComponent, _animator, _id, _state);
};
REGISTER_CONTENT(ShipRoomVisualComponent);

// Shows the squad's size and who in it is ready, while the room is unlocked. The lamps'
// subscriptions have a list of their own, because they are renewed with each squad.
class FriendsRoomVisualComponent final : public BaseElement, public IBaseWidget {
public:
    void InitWidget() override {
        Disposables += Use<SocialWidgetModel>().SquadState.Subscribe([this](SquadSizeState size) {
            // Tested at each change, not once, because the room may open while the widget stands.
            if (IsUnlocked()) _state->SetValue(size);
        });
        Disposables += Use<SocialService>().Squad().CurrentSquad().Subscribe(
            [this](const SquadUsers& squad) { ShowSquad(squad); });
    }

    void Dispose() override {
        BaseElement::Dispose();
        _squadDisposables.Dispose();
    }

private:
    bool IsUnlocked() const {
        return Use<ShipModel>().GetRoom(_id->EntityId()).RoomState.Peek() == ShipRoomState::Unlocked;
    }

    void ShowSquad(const SquadUsers& squad) {
        // Slots go by position, so without this a member who has left would go on switching the
        // lamp of whoever took the place.
        _squadDisposables.Dispose();
        // Five users and three slots give three lamps; with two users the third slot is left as it
        // was.
        for (std::size_t i = 0; IsUnlocked() && i < std::min(squad.size(), _slotStates.size()); i++) {
            _squadDisposables += squad[i]->IsReady.Subscribe(
                [slot = _slotStates[i]](bool isReady) { slot->SetValue(isReady ? "Ready" : "NotReady"); });
        }
    }

    Ref<StateComponent> _state;
    Ref<LinkIdComponent> _id;
    std::vector<Ref<StateComponent>> _slotStates;
    DisposableList _squadDisposables;
    FIELDS(FriendsRoomVisualComponent, _state, _id, _slotStates);
};
REGISTER_CONTENT(FriendsRoomVisualComponent);

/// Gives a control in the world a rectangle on the screen, which covers the region between four points.
class ControlIdRectTransformBinder final : public BaseElement, public ICanvasTargetObject {
public:
    Ui::Rect& ElementRect() const override { return *_rect; }
    // Left and right give x alone; top and bottom give y and z. With left at x 2 and right at 6,
    // the middle is at 4.
    glm::vec3 TargetPosition() const override {
        glm::vec3 middle = (_transformTop->Position() + _transformBottom->Position()) / 2.0f;
        return {(_transformLeft->Position().x + _transformRight->Position().x) / 2, middle.y, middle.z};
    }

private:
    void OnIniting() override {
        // Made before Bind, which is handed this object, whose ElementRect dereferences it.
        _rect = &Ui::Rect::Of(_canvas->Object().AddChild("Region"));
        _rect->Place("size 0");
        Disposables += _canvas->Bind(*this);
        _obj->BindRectTransform(_rect->Object());
    }

    void OnUpdating() override {
        // Measured along the world's x and y alone, so depth between the points doesn't count, and
        // right has to lie at the greater x.
        glm::vec2 size{(_transformRight->Position().x - _transformLeft->Position().x) * _factorScaler,
                       _transformTop->Position().y - _transformBottom->Position().y};
        // Dividing by the distance follows the perspective as the camera moves. With the default
        // factors, a region 2 wide and 1 high gets 10 by 5 at distance 10, and half that at 20.
        _rect->SetSizeDelta(_factor * size / glm::distance(_cameraObject->Position(), TargetPosition()));
    }

    Ref<ControlId> _obj;
    Ref<CanvasSystem> _canvas;
    Ref<SceneObject> _cameraObject, _transformLeft, _transformRight, _transformTop, _transformBottom;
    float _factor = 50;      ///< the units that a metre covers at a metre's distance
    float _factorScaler = 1; ///< of the width only
    Ref<Ui::Rect> _rect;
    FIELDS(ControlIdRectTransformBinder, _obj, _canvas, _cameraObject, _transformLeft, _transformRight,
           _transformTop, _transformBottom, _factor, _factorScaler);
};
REGISTER_CONTENT(ControlIdRectTransformBinder);

} // namespace Quarvel
