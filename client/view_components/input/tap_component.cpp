/*
 * Turns pointer events into clicks, passes taps on by id, and reports the press and release of
 * what is held. A button clicks on release, or at once on the press if
 * _executeClickWhenPointerDown is set; Click then runs the scene's calls, the listener and the
 * sound in that order. Buttons that lead on are listed from OnEnable to OnDisable, and
 * ClickLeading picks from that list.
 */
#include "client/view_components/input/tap_component.h"

#include "client/services/audio/audio_component.h"
#include "client/view_components/states/state_component.h"
#include "engine/core/log.h"
#include "engine/scenes/authoring.h"
#include "engine/ui/interface.h"

namespace Quarvel {

using namespace Engine;
using Ui::PointerEvent;

REGISTER_CONTENT_AS(InternalInputTapComponent, "Tap");
REGISTER_CONTENT_AS(InternalInputProviderComponent, "TapRelay");
REGISTER_CONTENT_AS(InternalInputHoldDownComponent, "HoldDown");

// ---- the button

namespace {

/// The running ones that lead on.
std::vector<InternalInputTapComponent*>& LeadingTaps() {
    static auto& taps = *new std::vector<InternalInputTapComponent*>; // outlives every scene
    return taps;
}

} // namespace

// Clicks a leading button only if exactly one is interactable and in reach; with two, neither is
// clicked.
void InternalInputTapComponent::ClickLeading() {
    Ui::Pointers& pointers = Ui::MainInterface().Pointers;
    std::vector<Ref<InternalInputTapComponent>> reached;
    for (InternalInputTapComponent* tap : LeadingTaps())
        if (tap->_interactable && pointers.IsInReach(tap->Object())) reached.emplace_back(tap);
    InternalInputTapComponent* leading = reached.size() == 1 ? reached.front().Get() : nullptr;
    // Whoever presses on and on, in a fight that is over, means no key that has come since.
    const bool counts =
        pointers.Row.Press(Ui::PressRow::Keyboard, leading ? &leading->Object() : nullptr, false);
    // The press is given to the row even when no button was found, so it is part of the row in
    // either case.
    if (leading && counts) leading->Click();
}

void InternalInputTapComponent::SetLongTapListener(std::function<void()>, int) {
    throw std::logic_error("The method or operation is not implemented.");
}

void InternalInputTapComponent::SetInteractable(bool interactable) {
    _interactable = interactable;
    SetState(interactable ? "Interactable" : "NonInteractable");
    // A mouse may still rest on it, and the hover look would otherwise stay.
    if (!interactable) SetState("HoverOff");
}

void InternalInputTapComponent::OnCreate() {
    // Only a button that starts switched off sets a state here.
    if (!_interactable) SetInteractable(false);
}

void InternalInputTapComponent::OnEnable() {
    InputTapComponent::OnEnable();
    if (_leadsOn) LeadingTaps().push_back(this);
    Settle();
}

void InternalInputTapComponent::OnDisable() {
    // Does nothing for a button that was never listed.
    std::erase(LeadingTaps(), this);
    Rest();
    InputTapComponent::OnDisable();
}

// Hands an event to the handlers of the same kind on another object, if that is active. The button
// skips itself, since it would otherwise call itself without end when it is among those found.
template<class Handler>
void InternalInputTapComponent::Bypass(void (Handler::*receive)(const PointerEvent&),
                                       const PointerEvent& event) {
    if (!_bypassObject || !_bypassObject->IsActive()) return;
    for (Handler* handler : _bypassObject->FindAll<Handler>()) {
        if (handler != this) (handler->*receive)(event);
    }
}

void InternalInputTapComponent::OnPointerEnter(const PointerEvent& event) {
    Pressable::OnPointerEnter(event);
    if (_interactable) Bypass(&Ui::IHoverHandler::OnPointerEnter, event);
}

void InternalInputTapComponent::OnPointerExit(const PointerEvent& event) {
    Pressable::OnPointerExit(event);
    // Passed on even when it is not interactable: it may have been switched off since the pointer
    // entered, and the other object has to hear that it left.
    Bypass(&Ui::IHoverHandler::OnPointerExit, event);
}

void InternalInputTapComponent::OnPointerDown(const PointerEvent& event) {
    if (event.IsDragging || !_interactable || !IsPrimary(event)) return;
    if (_executeClickWhenPointerDown) Click();
    // The click may have switched it off.
    if (IsRunning()) Press();
    Bypass(&Ui::IPressHandler::OnPointerDown, event);
}

void InternalInputTapComponent::OnPointerUp(const PointerEvent& event) {
    // Needs a press that was accepted and a pointer still over the button, so sliding off before
    // letting go cancels the click. This is tested before Release, which clears _pressed.
    if (!event.IsDragging && _entered && _pressed && !_executeClickWhenPointerDown) Click();
    Release();
    Bypass(&Ui::IPressHandler::OnPointerUp, event);
}

void InternalInputTapComponent::Click() {
    Clicked();
    Invoke(_onClick);
    // A copy, since it may set another listener.
    if (auto callback = _callback) Log::Guard(callback);
    if (_audioComponent) _audioComponent->Play();
}

// ---- the relay

void InternalInputProviderComponent::InvokeTapId(int id) {
    // Called through a copy, so it may be replaced while it runs; an empty one is passed over.
    if (auto callback = _tapCallback[id]) callback();
}

// ---- holding

void InternalInputHoldDownComponent::OnPointerDown(const PointerEvent&) {
    Invoke(_onPress);
    Press();
}

void InternalInputHoldDownComponent::OnPointerUp(const PointerEvent&) {
    // Reports one release for a press: if OnDisable has ended the hold already, the real release
    // that follows finds _pressed cleared.
    if (_pressed) Invoke(_onRelease);
    Release();
}

void InternalInputHoldDownComponent::OnDisable() {
    // A hold that is cut short still reports its release, so what _onPress began can end.
    if (_pressed) OnPointerUp({});
    BaseElement::OnDisable();
}

} // namespace Quarvel
