// Whatever can be tapped. A template says what a button does, "Tap": "Close", or a view sets a listener.
#pragma once

#include "client/view_components/input/pressable.h"
#include "engine/scenes/call.h"

namespace Quarvel {

class AudioComponent;

class InputTapComponent : public BaseElement {
public:
    /// Takes the place of an earlier one. Only the relay tells ids apart.
    virtual void SetTapListener(std::function<void()> callback, int id = 0) = 0;
    virtual void SetLongTapListener(std::function<void()> callback, int id = 0) = 0;

    bool Interactable() const { return _interactable; }
    virtual void SetInteractable(bool interactable) { _interactable = interactable; }

protected:
    bool _interactable = true;
};

/// A button; "Tap" in content. Beside hover and press it sets "Interactable" and "NonInteractable".
class InternalInputTapComponent final : public InputTapComponent, public Pressable {
public:
    void SetTapListener(std::function<void()> callback, int = 0) override { _callback = std::move(callback); }
    /// Throws: a button has no long tap.
    void SetLongTapListener(std::function<void()> callback, int id = 0) override;
    void SetInteractable(bool interactable) override;
    /// For templates that don't know what they will stand in: the call's target is looked for only now.
    void CallAbove(const std::string& call) { Engine::Call::Parse(call, *this)(); }

    /// What a tap does, for a key that stands in for one.
    void Click();

    /// Enter and Space: clicks the one button that leads on, if a pointer could reach it and there is no
    /// other. Presses in a row count as those of a pointer do.
    static void ClickLeading();

    /// For onlookers, before anything else happens.
    Engine::Event<> Clicked;

    void OnPointerEnter(const Engine::Ui::PointerEvent& event) override;
    void OnPointerExit(const Engine::Ui::PointerEvent& event) override;
    void OnPointerDown(const Engine::Ui::PointerEvent& event) override;
    void OnPointerUp(const Engine::Ui::PointerEvent& event) override;

private:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    bool ShowsHover() const override { return _interactable && IsRunning(); }
    template<class Handler>
    void Bypass(void (Handler::*receive)(const Engine::Ui::PointerEvent&),
                const Engine::Ui::PointerEvent& event);

    std::vector<Engine::Call> _onClick;
    bool _executeClickWhenPointerDown = false;
    bool _leadsOn = false; ///< the kit's main keys do
    Engine::Ref<AudioComponent> _audioComponent;
    Engine::Ref<Engine::SceneObject> _bypassObject; ///< gets the pointer's events too
    std::function<void()> _callback;

    FIELDS(InternalInputTapComponent, _onClick, _executeClickWhenPointerDown, _state, _audioComponent,
           _interactable, _bypassObject, _leadsOn);
    ACTIONS(InternalInputTapComponent, SetInteractable, CallAbove);
};

/// Passes the taps of several buttons, whose templates call InvokeTapId, on to listeners by id.
class InternalInputProviderComponent final : public InputTapComponent {
public:
    void SetTapListener(std::function<void()> callback, int id = 0) override {
        _tapCallback[id] = std::move(callback);
    }
    /// Nothing ever calls it.
    void SetLongTapListener(std::function<void()>, int = 0) override {}

    void InvokeTap() { InvokeTapId(0); }
    void InvokeTapId(int id);
    ACTIONS(InternalInputProviderComponent, InvokeTap, InvokeTapId);

private:
    std::map<int, std::function<void()>> _tapCallback;
};

/// Acts while it is held.
class InternalInputHoldDownComponent final : public BaseElement, public Pressable {
public:
    void OnPointerDown(const Engine::Ui::PointerEvent& event) override;
    void OnPointerUp(const Engine::Ui::PointerEvent& event) override;

private:
    void OnDisable() override;

    std::vector<Engine::Call> _onPress, _onRelease;
    FIELDS(InternalInputHoldDownComponent, _onPress, _onRelease, _state);
};

} // namespace Quarvel
