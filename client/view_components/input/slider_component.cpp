/*
 * Turns drags and clicks along a path into a value within a range, and moves the handle, the fill
 * and the labels to match. MoveTo makes a share of the path from a point, SetNormalizedValue makes
 * a value from the share, and Set limits it, draws it and tells the listeners. A drag counts only
 * after OnPointerDown has found the press on the handle.
 */
#include "client/view_components/input/slider_component.h"

#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/math/numbers.h"
#include "engine/text/format.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(InputSliderComponent);

namespace {
constexpr float ClickTolerance = 10; // pixels
}

void InputSliderComponent::SetListener(int value, std::function<void(float)> callback) {
    // Set before the callback is stored and without sending, so neither an earlier listener nor
    // the scene's calls hear of it.
    Set(static_cast<float>(value), false);
    _valueChangedCallback = std::move(callback);
}

float InputSliderComponent::Value() const {
    return _wholeNumbers ? std::nearbyint(_value) : _value;
}

void InputSliderComponent::Set(float input, bool sendCallback) {
    float value = Math::Clamp(input, _minValue, _maxValue);
    // By default halves go to the even number: 2.5 becomes 2, and 3.5 becomes 4.
    if (_wholeNumbers) value = std::nearbyint(value);
    // With whole numbers and a value of 3, an input of 3.4 ends here, with nothing drawn or sent.
    if (std::exchange(_value, value) == value) return;
    UpdateVisuals();
    if (!sendCallback) return;
    // A copy, since the listener may set another one while it runs.
    if (auto callback = _valueChangedCallback) callback(value);
    Invoke(_onValueChanged, Json::Write(value));
}

float InputSliderComponent::NormalizedValue() const {
    float range = _maxValue - _minValue;
    // The smallest range that is divided by: for 0 to 100 it is 0.0001. The second term keeps it
    // above zero when both ends are 0, so that an empty range gives 0 and no division by zero.
    float least = std::max(1e-6f * std::max(std::abs(_minValue), std::abs(_maxValue)),
                           8 * std::numeric_limits<float>::denorm_min());
    return std::abs(range) < least ? 0 : Math::Clamp01((Value() - _minValue) / range);
}

void InputSliderComponent::SetNormalizedValue(float share) {
    Set(_minValue + Math::Clamp01(share) * (_maxValue - _minValue));
}

void InputSliderComponent::UpdateVisuals() {
    float share = NormalizedValue();
    // Moves an element along the path only; its vertical anchors stay.
    auto anchor = [](Ui::Rect& rect, float from, float to) {
        rect.SetAnchors({from, rect.AnchorMin().y}, {to, rect.AnchorMax().y});
    };
    for (const RectRef& follower : {_handleTransform, _handleHelperTransform}) {
        if (!follower || !_handleTransform) continue;
        anchor(*follower, share, share);
        follower->SetAnchoredPosition({0, follower->AnchoredPosition().y});
    }
    if (Ui::Rect* fill = _fillTransform.Get()) {
        anchor(*fill, 0, share);
        fill->SetOffsets({0, fill->OffsetMin().y}, {0, fill->OffsetMax().y});
    }
    for (const Ref<LocaleComponent>& label : _valueLabels)
        label->SetValue(Text::ToText(Value()));
}

void InputSliderComponent::InitWidget() {
    // Set draws only when the value changes, so the starting value has to be drawn here.
    UpdateVisuals();
    SetState("HelperOff");
}

void InputSliderComponent::OnPointerEnter(const Ui::PointerEvent& event) {
    Pressable::OnPointerEnter(event);
    if (_pressed) SetState("HelperShow");
}

void InputSliderComponent::OnPointerExit(const Ui::PointerEvent& event) {
    Pressable::OnPointerExit(event);
    if (_pressed) SetState("HelperHide");
}

void InputSliderComponent::OnPointerDown(const Ui::PointerEvent& event) {
    if (!IsPrimary(event) || !_handleTransform || !_handleTransform->Contains(event.PressPosition)) return;
    const Ui::Rect& path = *_handlePathTransform;
    // Keeps the handle from jumping to the pointer: grabbed at 43 with its middle at 40, it has an
    // offset of 3, which MoveTo takes off again.
    _cursorOffset =
        path.ScreenToLocal(event.PressPosition).x - path.ScreenToLocal(_handleTransform->ToScreen().Origin).x;
    Press();
    SetState("HelperShow");
}

void InputSliderComponent::OnDrag(const Ui::PointerEvent& event) {
    if (_pressed && IsPrimary(event)) MoveTo(event.Position, _cursorOffset);
}

void InputSliderComponent::OnPointerClick(const Ui::PointerEvent& event) {
    // Judged by where the press began, so letting go of the handle doesn't count as a click on the
    // path.
    bool isOnHandle = _handleTransform && _handleTransform->Contains(event.PressPosition);
    bool hasMoved = glm::distance(event.Position, event.PressPosition) > ClickTolerance;
    if (IsPrimary(event) && !isOnHandle && !hasMoved) MoveTo(event.Position, 0);
}

void InputSliderComponent::MoveTo(glm::vec2 point, float offset) {
    const Ui::Rect& path = *_handlePathTransform;
    // On a path from -100 to 100, a point at 50 with no offset gives (50 + 100) / 200 = 0.75.
    // Points beyond the ends are limited by SetNormalizedValue.
    SetNormalizedValue((path.ScreenToLocal(point).x - path.LocalBox().Min.x - offset) / path.Size().x);
}

void InputSliderComponent::OnPointerUp(const Ui::PointerEvent&) {
    Release();
    SetState("HelperHide");
}

void InputSliderComponent::OnEnable() {
    BaseElement::OnEnable();
    Settle();
}

void InputSliderComponent::OnDisable() {
    // Ends the hold, or _pressed would stay set and a later drag would move the handle without a
    // press.
    if (_pressed) OnPointerUp({});
    BaseElement::OnDisable();
}

} // namespace Quarvel
