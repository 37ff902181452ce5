// A handle that is dragged along a path, or comes to a click there. While it is held the slider also sets
// "HelperShow", then "HelperHide", for a bubble that follows the handle.
#pragma once

#include "client/view_components/input/pressable.h"
#include "engine/scenes/call.h"
#include "engine/ui/rect.h"

namespace Quarvel {

class LocaleComponent;

class InputSliderComponent final : public BaseElement,
                                   public IBaseWidget,
                                   public Pressable,
                                   public Engine::Ui::IDragHandler {
public:
    /// The listener isn't told of this value.
    void SetListener(int value, std::function<void(float)> callback);
    float Value() const;
    void Set(float input, bool sendCallback = true);
    float NormalizedValue() const;
    void SetNormalizedValue(float share);
    bool Interactable = true; ///< only kept

    void InitWidget() override;
    void OnPointerEnter(const Engine::Ui::PointerEvent& event) override;
    void OnPointerExit(const Engine::Ui::PointerEvent& event) override;
    void OnPointerDown(const Engine::Ui::PointerEvent& event) override;
    void OnPointerUp(const Engine::Ui::PointerEvent& event) override;
    void OnPointerClick(const Engine::Ui::PointerEvent& event) override;
    bool WaitsForThreshold() const override { return false; }
    void OnDrag(const Engine::Ui::PointerEvent& event) override;

private:
    void OnEnable() override;
    void OnDisable() override;
    void UpdateVisuals();
    /// The offset is from the handle's middle to the point.
    void MoveTo(glm::vec2 point, float offset);

    using RectRef = Engine::Ref<Engine::Ui::Rect>;
    std::vector<Engine::Call> _onValueChanged;
    RectRef _handlePathTransform; ///< from the minimum at its left edge to the maximum at its right
    RectRef _handleTransform, _handleHelperTransform, _fillTransform;
    std::vector<Engine::Ref<LocaleComponent>> _valueLabels;
    float _minValue = 0, _maxValue = 1;
    bool _wholeNumbers = false;

    float _value = 0;
    float _cursorOffset = 0; ///< where the handle was grabbed, along the path
    std::function<void(float)> _valueChangedCallback;

    FIELDS(InputSliderComponent, _onValueChanged, _state, _fillTransform, _handlePathTransform,
           _handleTransform, _handleHelperTransform, _valueLabels, _minValue, _maxValue, _wholeNumbers);
};

} // namespace Quarvel
