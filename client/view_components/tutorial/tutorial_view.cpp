/*
 * Shows one tutorial slide at a time: frames over its controls, a finger, a message, and the wait
 * for the player. Enabled sets the slide up, WaitClick or WaitTap then waits for the player, and
 * Disabled undoes it all. The waits poll once a frame for a flag that callbacks clear.
 * _availableSkip decides whether a tap beside the controls counts, and stays false while
 * ShowMessage is telling the text. What was subscribed for a slide is gathered in _disposableList,
 * and running messages and the finger's loop are dropped in OnDisable.
 */
#include "client/view_components/tutorial/tutorial_view.h"

#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/tutorial/message_cloud_view.h"
#include "design_data/records/tutorials.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/interface.h"
#include "engine/ui/spotlight.h"
#include "meta/logic/logic_observer_creator.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(TutorialElementView);
REGISTER_CONTENT(TutorialView);

namespace {

// In seconds. WaitClick looks for a missing control for 5; the finger's circle first starts after
// 0.7 and then again every 1.4.
constexpr double ControlPatience = 5, FingerDelay = 0.7;

// An entity's id goes before the plain value. No context at all matches a ControlId in whichever
// context it stands.
std::optional<int> ContextOf(const Design::ActiveControl& control) {
    if (!control.Context || control.Context->Type == TutorialContextType::None) return std::nullopt;
    return control.Context->Entity ? control.Context->Entity->EntityId : control.Context->Value;
}

/// Controls come and go with their windows; the service's placeholder isn't one that can be referred to.
Subscription ClearsCallbacksOf(IControlId& control) {
    if (!dynamic_cast<Referable*>(&control)) return {};
    // On release this clears all the callbacks of the control, not just those added for one slide.
    return OnRelease([control = Ref(&control)] {
        if (control) control->ClearCallbacks();
    });
}

} // namespace

// ---- a frame

void TutorialElementView::Follow(const IControlId& control, bool blockRaycast) {
    _currentTransform = control.RTransform().Find<Ui::Rect>();
    _tutorialHighlight->IsCircle = control.IsCircle();
    _tutorialHighlight->BlocksPointers = blockRaycast;
    // A control without a rectangle has nothing to frame, so the frame is hidden.
    Object().SetActive(static_cast<bool>(_currentTransform));
    // Placed at once, so it isn't seen for a frame where the previous control was.
    OnLateUpdate();
}

void TutorialElementView::OnLateUpdate() {
    if (!_currentTransform) return;
    Ui::Rect& rect = Ui::Rect::Of(Object());
    Ui::Box box = _currentTransform->ScreenBox();
    // The box is in screen units and the size in the parent's. At a scale of 2, a control 200 wide
    // on the screen gets a frame of 100.
    rect.SetSizeDelta(box.Size() / rect.Parent()->ToScreen().Scale());
    Object().SetPosition({box.Center(), 0});
}

void TutorialElementView::SetData(bool selection) {
    TrySet(_state, selection ? "Highlight" : "NoHighlight");
}

void TutorialElementView::Click() {
    if (_action) _action();
    if (_missClick) _missClick();
}

// ---- slides

void TutorialView::OnInject() {
    for (const Ref<TutorialElementView>& element : _elements) {
        element->Object().SetActive(false);
        element->SetMissClick([this] { MissClick(); });
    }
}

void TutorialView::Enabled(const Design::TutorialSlide& slide, bool forceShow) {
    // The slide is kept by address, and the callbacks set up below refer into it, so it must stay
    // alive until Disabled.
    _currentSlide = &slide;
    Object().SetActive(true);
    for (const Design::ActiveControl& control : slide.ActiveControls)
        SetControl(control);
    if (slide.ClearInput) Ui::MainInterface().ClearInput();
    if (_content) _content->SetValue(slide.Id);
    _state->SetValue(slide.ScreenState.empty() ? "Idle" : slide.ScreenState);
    for (const Design::ConditionState& state : slide.ConditionStates) {
        auto holds = Use<Meta::LogicObserverCreator>().GetReactiveCondition(state.Condition);
        _disposableList += holds->Subscribe([this, &state](bool value) {
            if (value) _state->SetValue(state.ScreenState);
        });
        // The condition is kept along with its subscription, and Disabled disposes of both.
        _disposableList += holds;
    }
    // Not awaited, but kept in _message so that OnDisable can drop it.
    if (forceShow) _message = ShowMessage(false);
}

// Gives the control the next free frame and listens for its click. With two frames, a third
// control is still returned and has its callbacks cleared later, but gets no frame and no callback
// here.
IControlId& TutorialView::SetControl(const Design::ActiveControl& activeControl) {
    IControlId& control = Use<BindElementsService>().Get(activeControl.ControlId, ContextOf(activeControl));
    _disposableList += ClearsCallbacksOf(control);
    if (_currentElementIndex >= _elements.size()) return control;

    TutorialElementView& element = *_elements[_currentElementIndex++];
    control.AddCallback([this, &element, &activeControl] {
        if (activeControl.DisableHighlightOnAction) {
            element.SetData(false);
            TrySet(_fingerState, "Hide");
        }
        // A click on a blocked control counts like one beside it, and so only once the message has
        // been told. On an open control it ends the wait at once.
        if (activeControl.BlockRaycast)
            MissClick();
        else
            _wait = false; // it has worked, so the player has gone on
    });
    SceneObject& parent = control.UseSafeArea() ? *_safeAreaRoot : *_defaultRoot;
    element.Object().MoveTo(parent);
    _fingerViewRoot->MoveTo(parent, Keep::Local);
    _fingerViewRoot->SetAsFirstSibling();
    element.Follow(control, activeControl.BlockRaycast);
    element.SetData(activeControl.IsHighLight);
    return control;
}

void TutorialView::OnLateUpdate() {
    // The index counts the frames in use, so the finger follows the last one given out.
    if (_currentElementIndex > 0)
        _fingerViewRoot->SetPosition(_elements[_currentElementIndex - 1]->Object().Position());
}

void TutorialView::Disabled() {
    Object().SetActive(false);
    _state->PlayState("Idle");
    _state->SetValue("NoWait");
    TrySet(_fingerState, "Hide");
    // Clears the controls' callbacks, which refer to this view, its frames and the slide.
    _disposableList.Dispose();
    for (const Ref<TutorialElementView>& element : _elements) {
        element->Clear();
        element->Object().SetActive(false);
    }
    _currentSlide = nullptr;
    // The next slide starts again with the first frame. What _told holds is kept, so a slide that
    // comes back is known.
    _currentElementIndex = 0;
}

void TutorialView::Locked() {
    Object().SetActive(true);
    _state->SetValue("Delay");
}

void TutorialView::Unlocked() {
    Object().SetActive(false);
    _state->SetValue("Idle");
}

void TutorialView::SetCovered(bool isCovered) {
    _state->SetValue(isCovered ? "Covered" : "Uncovered");
}

void TutorialView::OnDisable() {
    // Both coroutines use this view's members, so they mustn't go on once it is disabled.
    _message.Drop();
    _finger.Drop();
}

// ---- waiting

Task<> TutorialView::WaitClick(const Design::ActiveControl& activeControl) {
    auto& storage = Use<BindElementsService>();
    // The view can go away during a wait, so this is checked after each one before a member is
    // touched.
    Ref<TutorialView> self = this;
    _state->SetValue("Wait");
    double giveUpAt = MainLoop().Clock.RealTime + ControlPatience;
    while (!storage.TryGet(activeControl.ControlId, ContextOf(activeControl))) {
        // A control that hasn't appeared in time is given up, so the tutorial doesn't stand still
        // for ever.
        if (MainLoop().Clock.RealTime >= giveUpAt) {
            storage.Get(activeControl.ControlId, ContextOf(activeControl)); // says what is missing
            _state->SetValue("NoWait");
            co_return;
        }
        co_await MainLoop().NextFrame();
        if (!self) co_return;
    }

    IControlId& control = SetControl(activeControl);
    // Released when this coroutine ends, so the callbacks are gone from the control as soon as its
    // click is dealt with.
    Subscription clearing = ClearsCallbacksOf(control);
    // Shared with the callback, which the control may still hold when this coroutine's own
    // variables are gone.
    auto wait = std::make_shared<bool>(true);
    control.AddCallback([wait] { *wait = false; });
    if (activeControl.IsHighLight) TrySet(_fingerState, "Show");
    // Runs beside the wait below, so a click on the control can end it before the text is typed
    // out.
    _message = ShowMessage(false);
    // A control that has gone with its window will never be clicked.
    while (self && *wait && storage.TryGet(activeControl.ControlId, ContextOf(activeControl)))
        co_await MainLoop().NextFrame();
}

Task<> TutorialView::WaitTap() {
    Ref<TutorialView> self = this;
    // Raised before the message starts. MissClick lowers it, as does a click on a control that
    // isn't blocked.
    _wait = true;
    _state->SetValue("Wait");
    Ui::MainInterface().Pointers.Row.GoOnInFront();
    _message = ShowMessage(true);
    while (self && _wait)
        co_await MainLoop().NextFrame();
}

void TutorialView::MissClick() {
    if (_availableSkip) _wait = false;
}

Task<> TutorialView::ShowMessage(bool tapToContinue) {
    if (_currentSlide == nullptr) co_return;
    const Design::TutorialSlide& slide = *_currentSlide;
    _availableSkip = false;
    _state->SetValue(slide.ShowFade ? "Fade" : "NoFade");
    _state->SetValue(slide.ShowDelta ? "DeltaEnabled" : "DeltaDisabled");
    if (slide.ShowDelta) {
        // True only the first time this view tells the slide. If the slide asks for the animation,
        // the cloud then appears and Show gets newText false. The second time there is no
        // animation, newText is true, and the text is completed by SkipText instead of being
        // typed.
        const bool isNew = _told.insert(slide.Id).second;
        const bool appears = slide.UseDeltaAppearAnimation && isNew;
        _messageCloudView->Hide();
        if (appears) co_await _deltaState->SetValueAsync("Appear");
        _deltaState->SetValue("Idle");
        // Held rather than awaited at once, so that SkipText can be called before the wait for its
        // end.
        Task<> telling = _messageCloudView->Show(slide.Id, tapToContinue, !appears);
        if (!isNew) _messageCloudView->SkipText();
        co_await telling;
    }
    // Reached only when the text stands whole, and from then on MissClick can end a wait.
    _availableSkip = true;
}

// ---- the finger

void TutorialView::CustomSignal(const std::string& signal) {
    if (signal == "FingerCircleStart") _finger = RestartFingerCircle();
    if (signal != "FingerCircleStop") return;
    // The loop has no end of its own: it stops here or in OnDisable.
    _finger.Drop();
    _fingerCircleFX->SetActive(false);
}

Task<> TutorialView::RestartFingerCircle() {
    // Each time is reckoned from the one planned before, at 0.7, 2.1 and 3.5 after the start, so
    // late frames don't add up.
    for (double next = MainLoop().Clock.Time + FingerDelay;; next += 2 * FingerDelay) {
        co_await MainLoop().After(next - MainLoop().Clock.Time);
        // Switched off and on again, since setting an active object active wouldn't restart the
        // effect.
        _fingerCircleFX->SetActive(false);
        _fingerCircleFX->SetActive(true);
    }
}

} // namespace Quarvel
