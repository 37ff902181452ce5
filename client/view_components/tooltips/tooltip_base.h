// An open tooltip: the root of the one template that all tooltips are made of. It is anchored at the lower
// left of a root canvas, and destroyed when it closes.
#pragma once

#include "client/elements/base_element.h"
#include "client/view_components/tooltips/placement_utility.h"
#include "engine/scenes/call.h"
#include "engine/ui/rect.h"

namespace Engine::Ui {
class Label;
}

namespace Quarvel {

class InputTapComponent;
class StateComponent;

enum class TooltipVisualType { Default, White };
ENUM_NAMES(TooltipVisualType, Default, White);

class TooltipBase final : public Engine::SceneComponent {
public:
    struct Setting {
        const Engine::Ui::Rect& Target;
        const UpdatePlacementData& Placement;
        TooltipVisualType VisualType;
    };

    void Init(std::function<void()> callbackClose) { _callbackClose = std::move(callbackClose); }
    /// A width of 0 leaves the label's own.
    void InitWithText(const std::string& text, int textWidth, const Setting& setting);
    /// The content is only borrowed: it is put aside, inactive, when the tooltip closes.
    void InitWithTemplate(Engine::SceneObject& content, const Setting& setting);
    void Close();
    ACTIONS(TooltipBase, Close);

    /// The one of the four that is shown.
    Engine::Ui::Rect* Tail() const { return _tail.Get(); }

private:
    void Show(const Setting& setting);
    void UpdatePlace(Place place);

    using RectRef = Engine::Ref<Engine::Ui::Rect>;
    Engine::Ref<StateComponent> _state;
    RectRef _tailTop, _tailLeft, _tailRight, _tailBottom;
    Engine::Ref<Engine::Ui::Label> _text;
    Engine::Ref<Engine::SceneObject> _textContainer;

    RectRef _tail;
    Engine::Ref<Engine::SceneObject> _templateObject, _templateHome;
    std::function<void()> _callbackClose;
    Engine::Subscription _escape;
    bool _isClosed = false;
    FIELDS(TooltipBase, _state, _tailTop, _tailLeft, _tailRight, _tailBottom, _text, _textContainer);
};

/// Keeps at most one tooltip with content open.
class TooltipLogic {
public:
    void Bind(Engine::SceneObject& tooltip);
    void UnbindCurrent();

private:
    Engine::Ref<TooltipBase> _currentTooltip;
};

/// In a tooltip's content: closes it at any key or touch, or at a tap on an area around it that calls Close.
class TooltipHideData final : public Engine::SceneComponent {
public:
    enum class Mode { Hide, HideOutside, NoHide };
    friend ENUM_NAMES(Mode, Hide, HideOutside, NoHide);

    void Init(std::function<void()> close);
    void Close();
    ACTIONS(TooltipHideData, Close);

private:
    void OnUpdate() override;

    Mode _mode = Mode::Hide;
    Engine::Ref<InputTapComponent> _outside;
    std::vector<Engine::Call> OnClose;
    std::function<void()> _close; ///< until it is called
    bool _isUpdate = false;
    FIELDS(TooltipHideData, _mode, _outside, OnClose);
};

/// The base of the component that fills a tooltip's content with a T.
template<class T>
class BaseTooltip : public BaseElement {
public:
    void Init(const T& data, std::function<void()> closeCallback) {
        Dispose();
        _closeCallback = std::move(closeCallback);
        OnData(data);
    }
    void Close() {
        if (auto close = _closeCallback) close();
    }

protected:
    virtual void OnData(const T& data) = 0;

private:
    std::function<void()> _closeCallback;
};

} // namespace Quarvel
