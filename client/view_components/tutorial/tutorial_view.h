// The tutorial's overlay: it dims the screen, frames the controls that a slide is about, and lets Delta
// speak.
#pragma once

#include "client/elements/bind_elements_service.h"
#include "client/view_components/states/signals.h"
#include "engine/ui/rect.h"

namespace Engine::Ui {
class Spotlight;
}

namespace Quarvel {

namespace Design {
struct ActiveControl;
struct TutorialSlide;
} // namespace Design

class ContentComponent;
class MessageCloudView;

/// A frame with a hole in the dimming, which follows a control. Its state is "Highlight" or "NoHighlight".
class TutorialElementView final : public Engine::SceneComponent {
public:
    void Follow(const IControlId& control, bool blockRaycast);
    void Clear() { _currentTransform = {}; }
    void SetData(bool selection);

    void SetCallback(std::function<void()> action) { _action = std::move(action); }
    void SetMissClick(std::function<void()> action) { _missClick = std::move(action); }
    void Click();

private:
    void OnLateUpdate() override;

    Engine::Ref<StateComponent> _state;
    Engine::Ref<Engine::Ui::Spotlight> _tutorialHighlight;
    std::function<void()> _action, _missClick;
    Engine::Ref<Engine::Ui::Rect> _currentTransform;
    FIELDS(TutorialElementView, _state, _tutorialHighlight);
    ACTIONS(TutorialElementView, Click);
};

/// It finds controls through the BindElementsService, and follows the slides' conditions through the
/// LogicObserverCreator. Slides must outlive their showing.
class TutorialView final : public Engine::SceneComponent, public Injectable, public ICustomSignalReceiver {
public:
    /// With `forceShow` the message begins at once; otherwise with one of the waits.
    void Enabled(const Design::TutorialSlide& slide, bool forceShow);
    /// Hides it, and lets go of all of the slide.
    void Disabled();
    /// Blocks the screen while a slide waits for its trigger.
    void Locked();
    void Unlocked();
    /// While something lies over the guide, it isn't seen.
    void SetCovered(bool isCovered);

    /// A control that doesn't turn up within five seconds is reported, and the wait ends.
    Engine::Task<> WaitClick(const Design::ActiveControl& activeControl);
    /// For a tap anywhere, once the message stands whole.
    Engine::Task<> WaitTap();
    void MissClick();

    /// "FingerCircleStart" and "FingerCircleStop".
    void CustomSignal(const std::string& signal) override;

private:
    void OnInject() override;
    void OnLateUpdate() override;
    void OnDisable() override;
    IControlId& SetControl(const Design::ActiveControl& activeControl);
    Engine::Task<> ShowMessage(bool tapToContinue);
    Engine::Task<> RestartFingerCircle();

    std::vector<Engine::Ref<TutorialElementView>> _elements;
    Engine::Ref<StateComponent> _state, _deltaState, _fingerState;
    Engine::Ref<ContentComponent> _content;
    Engine::Ref<MessageCloudView> _messageCloudView;
    Engine::Ref<Engine::SceneObject> _fingerViewRoot, _fingerCircleFX, _defaultRoot, _safeAreaRoot;

    const Design::TutorialSlide* _currentSlide = nullptr;
    std::set<int> _told; ///< slides whose text stands whole at once when they come again
    std::size_t _currentElementIndex = 0;
    bool _wait = false;
    bool _availableSkip = false;
    Engine::DisposableList _disposableList; ///< of the slide
    Engine::Task<> _message, _finger;

    FIELDS(TutorialView, _elements, _state, _content, _deltaState, _messageCloudView, _fingerViewRoot,
           _fingerState, _fingerCircleFX, _defaultRoot, _safeAreaRoot);
    ACTIONS(TutorialView, MissClick);
};

} // namespace Quarvel
