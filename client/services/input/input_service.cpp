/*
 * Refreshes the player's input once a frame and passes it to the listeners for axes, buttons and
 * keys, then lets the gestures of the scene run. What rests while something lies over the match is
 * governed by two weak pointers: as long as someone keeps a handle from FreePointerWhileKept, they
 * have not expired. Gestures need CreateInputForScene first, since objects and listeners are
 * registered with the facade that it makes.
 */
#include "client/services/input/input_service.h"

#include "client/services/input/touch_controls.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/interface.h"
#include "foundation/settings/services_settings.h"

namespace Quarvel {

using namespace Engine;

// In the editor the settings choose between touch and mouse for turning; elsewhere the presence of
// a touch screen does.
InputService::InputService(ILocalStorageProvider& storage, const ServicesSettings& settings, bool isEditor)
    : _settings(settings), _data(storage, "", Defaults()),
      _isMatchRotateTouch(isEditor ? !settings.IsMouseInput : MainInput().HasTouchScreen()),
      _packagePlayer(std::make_shared<InputPlayer>(
          Ref(Assets::Load<InputManager>("InputManager"))->Players.at("PadPlayer"))),
      _device(MainInput().LastDevice()), _eachFrame(MainLoop().On(Phase::Update, [this] { Update(); })) {}

void InputService::Dispose() {
    // The frame callback goes first, as Update would ask for the pointer again.
    _eachFrame = {};
    ClearInputForScene();
    WantPointer(false);
}

void InputService::Update() {
    // Repeated each frame because the last handle on the pointer can be dropped without any call
    // to this service.
    WantPointer(_wantsPointer);
    _packagePlayer->Update();
    _device.Set(MainInput().LastDevice());
    _axisListeners();
    _buttonListeners();
    _keyListeners();
    // The copy keeps the facade alive to the end of its Update, even if a tap calls
    // ClearInputForScene.
    if (auto facade = _facade) facade->Update();
}

// ---- actions and keys

// While something over the match has the pointer, buttons and turning rest: what is pressed then is meant for
// it. Below a window walking rests too.

Subscription InputService::OnAxis(JoystickAxis axis, std::function<void(float)> listener) {
    // Captured by reference, so that expiry is looked up each frame and not just at subscription.
    // A resting axis still calls its listener, with 0, so that movement stops.
    const auto& rest = axis == JoystickAxis::Touch ? _pointerRelease : _rest;
    return _axisListeners.Subscribe([=, this, &rest] {
        listener(rest.expired() ? _packagePlayer->Axis(int(axis)) * MultiplierOf(axis) : 0);
    });
}

Subscription InputService::OnButton(InputButtonType button, std::function<void()> listener) {
    return _buttonListeners.Subscribe([=, this] {
        if (_pointerRelease.expired() && _packagePlayer->WentDown(int(button))) listener();
    });
}

Subscription InputService::OnKey(KeyCode key, std::function<void()> listener) {
    return _keyListeners.Subscribe([=, this] {
        // Unlike buttons, keys are heard even while the pointer is released.
        if (_packagePlayer->WentDown(key)) listener();
    });
}

float InputService::MultiplierOf(JoystickAxis axis) const {
    if (axis != JoystickAxis::Touch) return 1;
    // Sensitivity() is a percentage: with a mouse factor of 3, a value of 50 gives 1.5.
    return (_isMatchRotateTouch ? _settings.TouchSensitivity : _settings.MouseSensitivity) *
           float(Sensitivity()) / 100;
}

// ---- the controls on the screen

void InputService::RegisterTouch(TouchController& controller, TouchJoystick& joystick) {
    _joystick = &joystick;
    controller.DisableMouseInputWhenEnabled = _isMatchRotateTouch;
    Bind(controller);
    controller.ClearControlValues();
    UpdateJoystick();
}

void InputService::Bind(TouchController& controller) const {
    controller.Player = _packagePlayer;
}

void InputService::WantPointer(bool wanted) {
    _wantsPointer = wanted;
    // The wish is remembered even while a handle holds it back, and Update applies it once the
    // handle is gone.
    _packagePlayer->WantPointer(wanted && _pointerRelease.expired());
}

Subscription InputService::FreePointerWhileKept(Legs legs) {
    auto share = [](std::weak_ptr<const void>& kept) {
        Subscription shared = kept.lock();
        // The bool is a mere token whose lifetime counts. Later callers share the living one, so
        // with two windows open, closing the first does not take the pointer back.
        if (!shared) kept = shared = std::make_shared<bool>();
        return shared;
    };
    Subscription release = share(_pointerRelease);
    if (legs == Legs::Walk) return release;
    // The pair owns both tokens, so dropping the one handle lets go of the pointer and the walking
    // together.
    return std::make_shared<std::pair<Subscription, Subscription>>(release, share(_rest));
}

void InputService::SetFixJoystick(bool isFixed) {
    _data.Set(&Data::FixJoystick, isFixed);
    UpdateJoystick();
}

void InputService::UpdateJoystick() const {
    if (!_joystick) return;
    _joystick->MoveToTouchPosition = FixJoystick();
    _joystick->FollowTouchPosition = !FixJoystick();
}

void InputService::ClearInput() const {
    Ui::MainInterface().ClearInput();
}

// ---- gestures

void InputService::CreateInputForScene(Camera& camera) {
    _facade = std::make_shared<InputFacade>(camera, _settings);
}

void InputService::ClearInputForScene() {
    SetInputDisabled(true); // it may be in the middle of its frame
    _facade = {};
}

Subscription InputService::AddListener(ITouchListener& listener) {
    // Without a scene's facade nothing is registered and the handle is null.
    return _facade ? _facade->Register(listener) : nullptr;
}

Subscription InputService::AddObject(SceneComponent& object) {
    if (!_facade) return nullptr;
    // One object may have several roles, and the list holds a registration for each. An object
    // with none of them gets an empty list, not null.
    auto roles = std::make_shared<DisposableList>();
    if (auto* movable = dynamic_cast<IMovableObject*>(&object)) roles->Add(_facade->Register(*movable));
    if (auto* tap = dynamic_cast<ITapObject*>(&object)) roles->Add(_facade->Register(*tap));
    if (auto* longTap = dynamic_cast<ILongTapObject*>(&object)) roles->Add(_facade->Register(*longTap));
    return roles;
}

void InputService::SetInputDisabled(bool isDisabled) {
    if (_facade) _facade->SetInputDisable(isDisabled);
}

} // namespace Quarvel
