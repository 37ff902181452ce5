// The rectangle of an object of the interface, and the base of the components that stand on one.
//
// A rectangle's local space has its pivot at the origin; the world is the screen, in pixels from the lower
// left. The rectangle keeps its object's LocalPosition, and goes along when somebody else sets that. Scale
// and rotation are the object's. Anchors act at once; layout is done late in the frame, where something
// changed.
#pragma once

#include "engine/scenes/authoring.h"
#include "engine/scenes/scene_object.h"
#include "engine/ui/box.h"
#include "engine/ui/placement.h"

namespace Engine::Ui {

class Control;

class Rect final : public SceneComponent {
public:
    /// The object's own. One that has none gets one that fills its parent.
    static Rect& Of(SceneObject& object);

    // As it is set. New anchors or a new pivot move it, since the other values stay.

    glm::vec2 AnchorMin() const { return Values().AnchorMin; }
    glm::vec2 AnchorMax() const { return Values().AnchorMax; }
    glm::vec2 Pivot() const { return Values().Pivot; }
    glm::vec2 SizeDelta() const { return Values().SizeDelta; }
    glm::vec2 AnchoredPosition() const;
    glm::vec3 AnchoredPosition3D() const { return {AnchoredPosition(), Object().LocalPosition.z}; }
    glm::vec2 OffsetMin() const { return AnchoredPosition() - SizeDelta() * Pivot(); }
    glm::vec2 OffsetMax() const { return OffsetMin() + SizeDelta(); }
    const Placement& Values() const { return _place.Values; }

    void SetAnchors(glm::vec2 min, glm::vec2 max);
    void SetAnchorMin(glm::vec2 min) { SetAnchors(min, AnchorMax()); }
    void SetAnchorMax(glm::vec2 max) { SetAnchors(AnchorMin(), max); }
    void SetPivot(glm::vec2 pivot);
    void SetSizeDelta(glm::vec2 size);
    void SetAnchoredPosition(glm::vec2 position);
    void SetAnchoredPosition3D(glm::vec3 position);
    void SetOffsets(glm::vec2 min, glm::vec2 max);
    /// With the present anchors. From now on neither layout nor content decides this side.
    void SetSize(int axis, float size);
    /// As content says it: Place("left 24 w 200").
    void Place(const std::string& line);
    void SetValues(const Placement& values);
    /// Added to wherever it stands, and unknown to anchors and layout: for motion.
    glm::vec2 Shift() const { return _shift; }
    void SetShift(glm::vec2 shift);

    // As it comes out

    glm::vec2 Size() const;
    /// In its local space.
    Box LocalBox() const;
    Affine ToScreen() const;
    Box ScreenBox() const { return ToScreen().Bounds(LocalBox()); }
    /// Lower left, upper left, upper right, lower right.
    std::array<glm::vec2, 4> WorldCorners() const;
    glm::vec2 ScreenToLocal(glm::vec2 point) const { return ToScreen().Back(point); }
    bool Contains(glm::vec2 screenPoint) const { return LocalBox().Contains(ScreenToLocal(screenPoint)); }

    // The tree. Objects without a rectangle are looked through; they mustn't be moved.

    Rect* Parent() const;
    /// The topmost above, or itself.
    Rect& Root();
    /// Those that are active, in their order.
    const std::vector<Rect*>& Children() const;
    /// Those of this object that are running.
    const std::vector<Control*>& Controls() const { return _controls; }

    // Layout

    /// Now rather than late in the frame: this rectangle and all below.
    void RebuildLayout();
    /// Everything that has changed. The frame does it by itself.
    static void UpdateLayouts();
    /// What it holds wants another size or order.
    void MarkContentChanged();
    /// What its text or layout would like, within its limits; nothing when it has neither. Heights go by the
    /// present width.
    std::optional<float> Measure(int axis) const;
    /// For layouts: the distance from the parent's left or top edge, and the size.
    void Drive(int axis, float inset, float size);

    /// For canvases.
    bool IsHidden = false;
    /// For a canvas without a parent: covers the screen, with so many pixels a unit.
    void CoverScreen(glm::vec2 pixels, float scale);

    ACTIONS(Rect, Place);

private:
    friend class Control;

    void OnEnable() override { Link(); }
    void OnDisable() override;
    void OnMoved() override;

    Placement& Change();
    void Link();
    void LeaveParent();
    void MarkChildrenChanged();
    /// Brings size and LocalPosition up to date, and those of the children.
    void Settle() const;
    void SettleAndMark();
    bool IsDriven() const;
    void Arrange(int axis, bool isDriven);

    mutable AuthoredPlacement _place;
    glm::vec2 _shift{0};
    Ref<Rect> _parent; ///< while it runs
    std::vector<Control*> _controls;
    Control* _layout = nullptr;
    std::optional<glm::vec2> _screen;
    mutable std::vector<Rect*> _children;
    mutable bool _areChildrenStale = true;

    mutable Box _box;
    struct Written {
        glm::vec2 LocalPosition, AnchorPoint;
    };
    mutable std::optional<Written> _written; ///< tells whether somebody has moved the object since
    bool _isDirty = false;
    struct Measured {
        std::uint64_t Pass = 0;
        std::optional<float> Size;
    };
    mutable Measured _measured;

    FIELDS(Rect, FIELD_AS(_place, "Place"), FIELD_AS(_place.Values, "Values"), FIELD_AS(_shift, "Shift"));
};

struct Surroundings;

class Control : public SceneComponent, public INeedsCompanion {
public:
    Rect& GetRect() const;
    const ContentType& Companion() const final;

    /// The size that it would like.
    virtual std::optional<float> Measure(int /*axis*/) { return std::nullopt; }
    /// Layouts place the children of their rectangle: first all widths, then all heights.
    virtual bool IsLayout() const { return false; }
    virtual void Arrange(int /*axis*/) {}
    /// Changes what holds for this object and all below, or for those below only.
    virtual void Surround(Surroundings& /*surroundings*/) const {}
    virtual void SurroundChildren(Surroundings& /*surroundings*/) const {}
    /// For whoever has set fields through their table.
    virtual void OnFieldsWritten() {}
    /// Spares the walk over all controls a cast.
    virtual bool IsGraphic() const { return false; }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    mutable Ref<Rect> _rect;
};

/// Counts up whenever something has appeared, gone or moved.
std::uint64_t ChangeCount();

} // namespace Engine::Ui
