/*
 * Works out where rectangles lie and how large they are, from the parent's box and their own
 * Placement. Setters of the placement go through Change, which takes in what others did to
 * LocalPosition, and then through Settle, which writes box and position and goes on to the
 * children. What may alter a layout is queued by MarkContentChanged; UpdateLayouts empties the
 * queue, and Arrange goes down the tree, widths before heights, asking Measure what the content
 * wants. Controls sign on and off with their rectangle. Queue, pass number and running flag are
 * shared by all rectangles.
 */
#include "engine/ui/rect.h"

#include "engine/core/log.h"

namespace Engine::Ui {

REGISTER_CONTENT(Rect);

namespace {

struct LayoutWork {
    std::vector<Ref<Rect>> Dirty;
    std::uint64_t Pass = 0; ///< what was measured holds for one pass over one axis
    bool IsRunning = false;
    std::uint64_t Changes = 0;
};

// Never destroyed, so that what goes while the program ends can still count and mark.
LayoutWork& Work() {
    static LayoutWork& work = *new LayoutWork;
    return work;
}

} // namespace

std::uint64_t ChangeCount() {
    return Work().Changes;
}

Rect& Rect::Of(SceneObject& object) {
    Rect* rect = object.Find<Rect>();
    return rect ? *rect : object.Add<Rect>();
}

// ---- as it is set

glm::vec2 Rect::AnchoredPosition() const {
    glm::vec2 position = Object().LocalPosition;
    // A LocalPosition other than the one Settle noted was set by somebody else, and counts from
    // the noted anchor point.
    bool isMoved = _written && position != _written->LocalPosition;
    return isMoved ? position - _written->AnchorPoint : Values().Position;
}

// Comes before any value is altered, with Settle to follow. It stores a move from outside and
// drops the note; otherwise Settle would read that move again and overwrite a new Position.
Placement& Rect::Change() {
    _place.Values.Position = AnchoredPosition();
    _written.reset();
    return _place.Values;
}

void Rect::SetAnchors(glm::vec2 min, glm::vec2 max) {
    Placement& place = Change();
    place.AnchorMin = min;
    place.AnchorMax = max;
    for (int axis : {X, Y}) {
        if (place.Sizing[axis] != Sizing::Fit)
            place.Sizing[axis] = min[axis] == max[axis] ? Sizing::Fixed : Sizing::Free;
    }
    SettleAndMark();
}

void Rect::SetPivot(glm::vec2 pivot) {
    Change().Pivot = pivot;
    SettleAndMark();
}

void Rect::SetSizeDelta(glm::vec2 size) {
    if (size == SizeDelta()) return;
    Change().SizeDelta = size;
    SettleAndMark();
}

void Rect::SetAnchoredPosition(glm::vec2 position) {
    Change().Position = position;
    Settle();
}

void Rect::SetAnchoredPosition3D(glm::vec3 position) {
    Object().LocalPosition.z = position.z;
    SetAnchoredPosition(position);
}

void Rect::SetOffsets(glm::vec2 min, glm::vec2 max) {
    Change().SetOffsets(min, max);
    SettleAndMark();
}

void Rect::SetSize(int axis, float size) {
    // Works with any anchors: in a parent 200 wide, anchors 0 and 1 with a SizeDelta of -20 give
    // 180. Asked for 150, growth is -30 and SizeDelta becomes -50.
    float growth = size - Size()[axis];
    if (growth == 0 && Values().Sizing[axis] == Sizing::Fixed) return;
    Change().SizeDelta[axis] += growth;
    Change().Sizing[axis] = Sizing::Fixed;
    SettleAndMark();
}

void Rect::Place(const std::string& line) {
    Change().Apply(line);
    SettleAndMark();
}

void Rect::SetValues(const Placement& values) {
    Change() = values;
    SettleAndMark();
}

void Rect::SetShift(glm::vec2 shift) {
    Change();
    _shift = shift;
    Settle();
}

void Rect::CoverScreen(glm::vec2 pixels, float scale) {
    if (_screen == pixels / scale && Object().LocalScale.x == scale) return;
    // Kept in units: 1920 pixels at a scale of 2 are 960, which LocalScale turns back into pixels.
    _screen = pixels / scale;
    Object().LocalScale = glm::vec3(scale);
    Settle();
}

// ---- as it comes out

void Rect::Settle() const {
    Work().Changes++;
    Placement& place = _place.Values;
    SceneObject& object = Object();
    Box box;
    glm::vec2 position;
    if (_screen) {
        box = Box::Around({}, *_screen);
        position = box.Max * object.LocalScale.x;
        _written.reset();
    } else {
        const Rect* parent = Parent();
        Box outer = parent ? parent->LocalBox() : Box{};
        // On one axis: an outer box from -100 to 100, anchors 0 and 1, pivot 0.5 and SizeDelta -20
        // give room 200, size 180, an anchor point at 0 and a box from -90 to 90.
        glm::vec2 min = outer.Min + outer.Size() * place.AnchorMin,
                  room = outer.Size() * (place.AnchorMax - place.AnchorMin);
        glm::vec2 size = room + place.SizeDelta, anchorPoint = min + room * place.Pivot + _shift;
        // Must be read before _written is renewed, since it compares with the old note.
        place.Position = AnchoredPosition();
        box = {-size * place.Pivot, size - size * place.Pivot};
        position = anchorPoint + place.Position;
        if (object.Scene()) _written = {position, anchorPoint};
    }
    object.LocalPosition = {position, object.LocalPosition.z};

    // Stored before the children settle, because they read it through LocalBox. They depend on
    // nothing else here, so an equal box ends the walk; a mere move carries them along.
    Box before = std::exchange(_box, box);
    if (before == box || !IsRunning()) return;
    for (Rect* child : Children())
        child->Settle();
    if (before.Size() != box.Size()) const_cast<Rect*>(this)->MarkContentChanged();
}

void Rect::SettleAndMark() {
    Settle();
    MarkContentChanged();
    // MarkContentChanged doesn't climb from a rectangle that is loose or Fixed on both sides, yet
    // the layout beside it may have to move the others.
    if (_parent && _parent->_layout) _parent->MarkContentChanged();
}

glm::vec2 Rect::Size() const {
    return LocalBox().Size();
}

Box Rect::LocalBox() const {
    // Nobody tells a rectangle that doesn't run of its parent's changes.
    if (!IsRunning()) Settle();
    return _box;
}

Affine Rect::ToScreen() const {
    if (!IsRunning()) Settle();
    // A canvas lies on the screen, wherever the object that carries it stands in the world.
    const Rect* top = this;
    while (const Rect* parent = top->Parent())
        top = parent;
    const SceneObject* carrier = top->Object().Parent();
    const glm::mat4 toWorld = Object().WorldMatrix();
    return Affine::Of(carrier ? glm::inverse(carrier->WorldMatrix()) * toWorld : toWorld);
}

std::array<glm::vec2, 4> Rect::WorldCorners() const {
    Affine toScreen = ToScreen();
    auto [min, max] = LocalBox();
    return {toScreen(min), toScreen({min.x, max.y}), toScreen(max), toScreen({max.x, min.y})};
}

// ---- the tree

Rect* Rect::Parent() const {
    if (Rect* parent = _parent.Get()) return parent;
    const SceneObject* above = Object().Parent();
    return above ? above->FindInParents<Rect>() : nullptr;
}

Rect& Rect::Root() {
    Rect* parent = Parent();
    return parent ? parent->Root() : *this;
}

const std::vector<Rect*>& Rect::Children() const {
    if (!std::exchange(_areChildrenStale, false)) return _children;
    _children.clear();
    auto gather = [&](auto& self, const SceneObject& object) -> void {
        for (const auto& child : object.Children()) {
            if (!child->IsActiveSelf()) continue;
            Rect* rect = child->Find<Rect>();
            // Only objects without a rectangle are looked through. What lies below a rectangle
            // that doesn't run isn't listed.
            if (rect == nullptr) self(self, *child);
            if (rect == nullptr || !rect->IsRunning()) continue;
            // Whoever is listed here must say so when it leaves.
            if (rect->_parent && rect->_parent.Get() != this) rect->_parent->_areChildrenStale = true;
            rect->_parent = const_cast<Rect*>(this);
            _children.push_back(rect);
        }
    };
    gather(gather, Object());
    return _children;
}

void Rect::MarkChildrenChanged() {
    Work().Changes++;
    _areChildrenStale = true;
    if (_layout) MarkContentChanged();
}

void Rect::LeaveParent() {
    if (Rect* parent = std::exchange(_parent, {}).Get()) parent->MarkChildrenChanged();
}

void Rect::Link() {
    // First, because Parent() returns the remembered parent as long as there is one, and would not
    // search the tree anew.
    LeaveParent();
    _parent = Parent();
    _areChildrenStale = true;
    if (_parent) _parent->MarkChildrenChanged();
    Settle();
    MarkContentChanged();
}

void Rect::OnDisable() {
    _areChildrenStale = true;
    LeaveParent();
}

void Rect::OnMoved() {
    LeaveParent();
    if (_screen && Parent()) {
        _screen.reset();
        Object().LocalScale = glm::vec3(1);
    }
    // A move that kept the place in the world has changed LocalPosition, which now counts from new anchors.
    if (_written && glm::vec2(Object().LocalPosition) != _written->LocalPosition) {
        // The same anchor point as in Settle, but in the new parent. With LocalPosition 30,
        // anchors at 0 and an outer box starting at -100, the anchored position becomes 130.
        Box outer = Parent() ? Parent()->LocalBox() : Box{};
        _written->AnchorPoint =
            outer.Min + outer.Size() * glm::mix(AnchorMin(), AnchorMax(), Pivot()) + _shift;
    }
    IsRunning() ? Link() : Settle();
}

// ---- layout

bool Rect::IsDriven() const {
    return _parent && _parent->_layout && !Values().IsLoose;
}

void Rect::MarkContentChanged() {
    if (Work().IsRunning || !IsRunning()) return;
    auto [width, height] = Values().Sizing;
    // The parent's layout decides such a side, so the mark climbs to the first rectangle that
    // isn't driven or has both sides Fixed.
    if (IsDriven() && (width != Sizing::Fixed || height != Sizing::Fixed))
        return _parent->MarkContentChanged();
    bool hasWork = _layout || width == Sizing::Fit || height == Sizing::Fit;
    if (hasWork && !std::exchange(_isDirty, true)) Work().Dirty.push_back(this);
}

void Rect::UpdateLayouts() {
    // The list is taken out first: marks made meanwhile go into a new one and wait for the next
    // call. An entry may have gone, or been arranged along with one above it.
    for (const Ref<Rect>& rect : std::exchange(Work().Dirty, {})) {
        if (rect && rect->_isDirty) rect->RebuildLayout();
    }
}

void Rect::RebuildLayout() {
    _isDirty = false;
    LayoutWork& work = Work();
    if (!IsRunning() || work.IsRunning) return;
    glm::vec2 before = Size();
    work.IsRunning = true;
    Log::Guard([&] {
        for (int axis : {X, Y}) {
            // A new number makes the sizes measured for the other axis invalid. Widths come first,
            // since heights depend on them.
            work.Pass++;
            Arrange(axis, false);
        }
    });
    work.IsRunning = false;
    if (IsDriven() && Size() != before) _parent->MarkContentChanged();
}

void Rect::Arrange(int axis, bool isDriven) {
    _isDirty = false;
    if (!isDriven && Values().Sizing[axis] == Sizing::Fit) {
        // Size before layout, since the layout divides what is there. Without anything to measure,
        // the side shrinks or grows to MinSize.
        Change().SizeDelta[axis] += Measure(axis).value_or(Values().MinSize[axis]) - _box.Size()[axis];
        Settle();
    }
    if (_layout) _layout->Arrange(axis);
    // Driven children keep the size that the layout has just given them instead of fitting
    // themselves.
    for (Rect* child : Children())
        child->Arrange(axis, _layout && !child->Values().IsLoose);
}

std::optional<float> Rect::Measure(int axis) const {
    const LayoutWork& work = Work();
    if (work.IsRunning && _measured.Pass == work.Pass) return _measured.Size;
    std::optional<float> size;
    for (Control* control : _controls)
        size = std::max(size, control->Measure(axis));
    // An empty optional is less than any value, so the largest wish wins. MinSize is applied last
    // and beats a smaller MaxSize: a wish of 60 with limits 50 and 40 gives 50.
    if (size) size = std::max(std::min(*size, Values().MaxSize[axis]), Values().MinSize[axis]);
    _measured = {work.Pass, size};
    return size;
}

void Rect::Drive(int axis, float inset, float size) {
    Placement& place = Change();
    // Sizing stays as it is, unlike in SetAnchors, so that later changes of content still reach
    // the parent. Heights count down from the top: inset 10, size 40 and pivot 0.5 put the pivot
    // at -30 and the upper edge at -10.
    place.AnchorMin[axis] = place.AnchorMax[axis] = axis == X ? 0 : 1;
    place.SizeDelta[axis] = size;
    place.Position[axis] = axis == X ? inset + size * place.Pivot.x : -inset - size * (1 - place.Pivot.y);
    Settle();
}

// ---- controls

Rect& Control::GetRect() const {
    if (Rect* rect = _rect.Get()) return *rect;
    return *(_rect = &Rect::Of(Object()));
}

const ContentType& Control::Companion() const {
    return ContentTypeOf<Rect>();
}

void Control::OnEnable() {
    Rect& rect = GetRect();
    rect._controls.push_back(this);
    // Of several layouts, the one enabled last arranges. It must be set before the mark, which
    // looks at it.
    if (IsLayout()) rect._layout = this;
    rect.MarkContentChanged();
    Work().Changes++;
}

void Control::OnDisable() {
    if (!_rect) return;
    std::erase(_rect->_controls, this);
    if (_rect->_layout == this) _rect->_layout = nullptr;
    _rect->MarkContentChanged();
    Work().Changes++;
}

} // namespace Engine::Ui
