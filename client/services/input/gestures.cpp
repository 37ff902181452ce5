/*
 * Turns the touches or the mouse of a frame into calls on registered objects. A single finger runs
 * through HandleEvent to Down, Move, Hold and Up, while HandleTouch passes the fingers on to the
 * listeners. Down notes whether the press is over the interface and which objects lie under it;
 * the later steps and the long touch rely on those notes.
 */
#include "client/services/input/gestures.h"

#include <cmath>

#include <glm/gtx/norm.hpp>

#include "engine/graphics/screen.h"
#include "engine/rendering/picking.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/interface.h"
#include "foundation/settings/services_settings.h"

namespace Quarvel {

using namespace Engine;

namespace {

// Climbs to the root, so that HandleScroll can tell whether two objects hang in the same tree.
const SceneObject& TopOf(const SceneObject& object) {
    return object.Parent() ? TopOf(*object.Parent()) : object;
}

} // namespace

InputFacade::InputFacade(Camera& camera, const ServicesSettings& settings)
    : _camera(&camera), _longTouchTime(settings.LongTouchTime), _swipeThreshold(settings.SwipeThreshold),
      _motionScreenBoard(settings.MotionScreenBoard), _pixelSensitivity(settings.PixelSensitivity) {}

void InputFacade::Update() {
    const std::vector<Touch>& touches = MainInput().Touches();
    if (touches.empty()) return UpdateMouse();
    if (touches.size() == 1)
        HandleEvent(touches[0].Phase, touches[0].Position);
    else
        _isMove = true, _longTouch = {}; // a pinch is no tap
    // This comes after HandleEvent because HandleTouch reads _isTapOverUI, which Down has to set
    // for a new press first.
    HandleTouch(touches);
}

void InputFacade::UpdateMouse() {
    const Input& input = MainInput();
    glm::vec2 position = input.MousePosition();
    // It stays empty while the button is neither held nor changing, and then the wheel alone is
    // handled. A release without focus counts as cancelled, so that it makes no tap.
    std::optional<TouchPhase> phase;
    if (input.WentDown(KeyCode::MouseLeft))
        phase = TouchPhase::Began;
    else if (input.WentUp(KeyCode::MouseLeft))
        phase = input.HasFocus() ? TouchPhase::Ended : TouchPhase::Canceled;
    else if (input.IsHeld(KeyCode::MouseLeft))
        phase = input.MouseDelta() == glm::vec2(0) ? TouchPhase::Stationary : TouchPhase::Moved;

    if (phase) HandleEvent(*phase, position);
    if (input.Wheel() != glm::vec2(0)) HandleScroll(position, input.Wheel().y);
    if (phase) HandleTouch(std::array{Touch{0, *phase, position}});
}

// ---- one finger

void InputFacade::HandleEvent(TouchPhase phase, glm::vec2 position) {
    if (_disableInput) {
        _down = false; // its release may come later, and would end another press
        _longTouch = {};
        return;
    }
    switch (phase) {
    case TouchPhase::Began:
        return Down(position);
    case TouchPhase::Moved:
        return Move(position);
    case TouchPhase::Stationary:
        return Hold(position);
    case TouchPhase::Canceled:
        // Marked as moved, the press ends without a tap, but Up still drops the long touch and
        // sends None.
        _isMove = true;
        [[fallthrough]];
    case TouchPhase::Ended:
        return Up();
    }
}

void InputFacade::Down(glm::vec2 position) {
    _longTouch = {};
    _down = true;
    _isMove = false;
    _currentPosition = _downPosition = position;
    _isTapOverUI =
        Ui::MainInterface().ObjectAt(position) || Ui::MainInterface().Pointers.Row.IsLastPressIgnored();
    if (_isTapOverUI) return;

    // With a board of 0.1 and a screen 1000 wide, a press beyond 900 means Right and one before
    // 100 means Left.
    float x = position.x / MainScreen().Size().x;
    if (x > 1 - _motionScreenBoard)
        MoveAll(DirectionType::Right);
    else if (x < _motionScreenBoard)
        MoveAll(DirectionType::Left);

    FindHits(position);
    // A press on an object may become a long tap, one on empty ground a swipe, never both.
    _checkSwipe = _hits.empty();
    if (!_hits.empty()) _longTouch = WaitForLongTouch();
}

void InputFacade::Move(glm::vec2 position) {
    if (_isTapOverUI) return;
    glm::vec2 delta = position - std::exchange(_currentPosition, position);
    // length2 is the squared length: a sensitivity of 25 lets steps of up to 5 pixels pass as no
    // movement. What counts is the step since the last position, not the way from the press.
    if (glm::length2(delta) > _pixelSensitivity) _isMove = true;
    if (_down) _movables.ForEach([&](IMovableObject& movable) { movable.Move(delta); });
}

void InputFacade::Hold(glm::vec2 position) {
    // A swipe is recognised when the finger rests, not at its release, and is sent again on each
    // further resting frame. With a threshold of 0.2 and a width of 1000, resting 250 pixels left
    // of the press gives Left.
    float way = position.x - _downPosition.x;
    if (_isTapOverUI || !_checkSwipe || std::abs(way) < _swipeThreshold * MainScreen().Size().x) return;
    MoveAll(way < 0 ? DirectionType::Left : DirectionType::Right);
}

void InputFacade::Up() {
    // Without its press, which came while the input was off, the hits are those of an earlier one.
    bool isTap = std::exchange(_down, false) && !_isMove;
    _longTouch = {};
    if (_isTapOverUI) return;
    if (ITapObject* tapped = isTap ? Topmost(_taps) : nullptr) tapped->Tap();
    // This goes out after moves and cancelled presses too, so that a direction given by Down or
    // Hold comes to an end.
    MoveAll(DirectionType::None);
    _checkSwipe = false;
}

void InputFacade::MoveAll(DirectionType direction) {
    _movables.ForEach([&](IMovableObject& movable) { movable.Move(direction); });
}

void InputFacade::FindHits(glm::vec2 position) {
    _hits.clear();
    if (!_camera) return;
    for (const PickHit& hit :
         PickAll(_camera->ScreenPointToRay(position), _camera->Far, _camera->SeenLayers()))
        _hits.push_back(&hit.Collider->Object());
    // Higher orders come first, and the stable sort keeps the picking order among equals. Objects
    // that are not registered for taps count as the maximum: orders 1, 5 and none become none, 5,
    // 1. They do not block a tap, since Topmost passes over hits that its registry lacks.
    std::ranges::stable_sort(_hits, std::greater(), [this](const Ref<SceneObject>& hit) {
        std::optional<int> order;
        _taps.ForEach([&](ITapObject& tap) {
            if (!order && tap.GetSceneObjectInstance() == hit.Get()) order = tap.GetSortingOrder();
        });
        return order.value_or(std::numeric_limits<int>::max());
    });
}

template<class T>
T* InputFacade::Topmost(const Registry<T>& registry) const {
    T* topmost = nullptr;
    for (const Ref<SceneObject>& hit : _hits) {
        // ForEach cannot be left early, so the test for null keeps the first match. The hits date
        // from the press and may have been destroyed since, hence the test of the reference.
        registry.ForEach([&](T& object) {
            if (!topmost && hit && object.GetSceneObjectInstance() == hit.Get()) topmost = &object;
        });
    }
    return topmost;
}

Task<> InputFacade::WaitForLongTouch() {
    co_await MainLoop().AfterRealTime(_longTouchTime);
    // This is reached unless a release, a new press, a second finger or an event with the input
    // off has emptied _longTouch before.
    if (ILongTapObject* held = Topmost(_longTaps)) held->LongTap();
}

// ---- all fingers, and the wheel

void InputFacade::HandleScroll(glm::vec2 position, float delta) {
    const SceneObject* over = Ui::MainInterface().ObjectAt(position);
    _isTapOverUI = over != nullptr;
    // A sign that hangs in the scene itself has no use for the wheel.
    const bool isTaken = over && !(_camera && &TopOf(*over) == &TopOf(_camera->Object()));
    if (isTaken || _disableInput) return;
    _listeners.ForEach([&](ITouchListener& listener) { listener.Scroll(delta, position); });
}

void InputFacade::HandleTouch(std::span<const Touch> touches) {
    if (_disableInput || _isTapOverUI) return;
    std::vector<glm::vec2> positions;
    int began = 0, ended = 0;
    for (const Touch& touch : touches) {
        began += touch.Phase == TouchPhase::Began;
        ended += touch.Phase == TouchPhase::Ended;
        if (!touch.IsOver()) positions.push_back(touch.Position);
    }
    // These are the fingers that were down already, and new ones are numbered after them: with one
    // held and two new, positions has 3 entries, moving is 1 and the new indices are 1 and 2. When
    // one of two fingers lifts, its index is 1 while positions has a single entry, so a listener
    // must not look it up there.
    int moving = int(positions.size()) - began;
    for (int i = 0; i < began; i++)
        _listeners.ForEach([&](ITouchListener& listener) { listener.TouchesBegan(moving + i, positions); });
    for (int i = 0; i < ended; i++)
        _listeners.ForEach([&](ITouchListener& listener) { listener.TouchesEnded(moving + i, positions); });
    if (!positions.empty())
        _listeners.ForEach([&](ITouchListener& listener) { listener.TouchesMoved(positions); });
}

} // namespace Quarvel
