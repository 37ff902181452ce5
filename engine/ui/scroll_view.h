// A window onto content that is larger. It clips what is below it, and is worked by dragging and by the
// wheel.
#pragma once

#include "engine/ui/graphic.h"
#include "engine/ui/pointers.h"

namespace Engine::Ui {

/// Switching it off and on again stops the content.
class ScrollView final : public Graphic, public IDragHandler, public IWheelHandler {
public:
    bool Horizontal = false, Vertical = true;
    Ref<Rect> Content; ///< else the first child
    bool HasInertia = true;
    bool IsElastic = true;       ///< it can be pulled beyond its ends
    float Deceleration = 0.135f; ///< what is left of the speed after a second
    float ClipMargin = 0;        ///< more room on all sides, for shadows and badges
    FIELDS(ScrollView, Horizontal, Vertical, Content, HasInertia, IsElastic, Deceleration, ClipMargin);

    Rect& GetContent() const;
    /// From 0 to 1 within the ends; 1 is the right, and the top.
    glm::vec2 NormalizedPosition() const;
    void SetNormalizedPosition(int axis, float position);
    /// How much of the content is seen, from 0 to 1.
    float VisibleShare(int axis) const;

    glm::vec2 Velocity{0}; ///< in units a second
    void StopMovement();
    bool IsDragging() const { return _drag.has_value(); }

    /// Late in each frame in which the content has moved or changed its size; gives the normalized position.
    Event<glm::vec2> ValueChanged;
    Event<> DragBegan, DragEnded;

    void SurroundChildren(Surroundings& surroundings) const override;
    void OnPotentialDrag(const PointerEvent&) override { StopMovement(); }
    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent& event) override;
    void OnWheel(const PointerEvent& event) override;

private:
    struct Drag {
        int Pointer;
        glm::vec2 PointerStart, ContentStart;
    };

    void OnLateUpdate() override;
    void OnDisable() override;
    glm::vec2 Axes() const { return {Horizontal, Vertical}; }
    /// In the view's space. Content that is smaller counts as filling the view.
    Box ContentBox() const;
    /// The way back within the ends, were the content moved so far.
    glm::vec2 WayBack(glm::vec2 move) const;
    void Glide(float seconds);

    std::optional<Drag> _drag;
    glm::vec2 _wheelWay{0}; ///< still to go
    Box _lastBox;
};

/// Shows where a view stands by moving its handle within its own rectangle, which can be dragged too. The
/// handle is hidden while everything fits.
class Scrollbar final : public Graphic, public IPressHandler, public IDragHandler {
public:
    Ref<ScrollView> View;
    Ref<Rect> Handle;
    FIELDS(Scrollbar, View, Handle);

    bool WaitsForThreshold() const override { return false; }
    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;

private:
    void OnLateUpdate() override;
    int Axis() const { return View->Vertical ? Y : X; }
    float HandleShare() const;

    float _grip = 0; ///< from the handle's middle
};

} // namespace Engine::Ui
