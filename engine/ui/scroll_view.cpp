/*
 * Moves the content's anchored position in answer to drags, the wheel and a scrollbar, measured in
 * the view's own space. Dragging places it at once, while the wheel leaves a distance in _wheelWay
 * that the late update spends together with speed and spring. WayBack judges the ends for all of
 * them. The bar keeps no position of its own: it reads the view's late in the frame and writes
 * through SetNormalizedPosition.
 */
#include "engine/ui/scroll_view.h"

#include "engine/math/numbers.h"
#include "engine/time/frame_loop.h"

namespace Engine::Ui {

REGISTER_CONTENT(ScrollView);
REGISTER_CONTENT(Scrollbar);

namespace {

constexpr float UnitsPerNotch = 120, WheelRate = 18, SpringTime = 0.1f, LeastHandleShare = 0.1f;

/// How far content follows that is pulled so far beyond its end: never by the whole view.
float Rubber(float pull, float viewSize) {
    // Starts at 0.55 of the pull and flattens: in a view of 400, a pull of 200 moves the content
    // by about 86.
    return std::copysign(viewSize * (1 - 1 / (std::abs(pull) * 0.55f / viewSize + 1)), pull);
}

} // namespace

Rect& ScrollView::GetContent() const {
    if (Content) return *Content;
    if (Object().Children().empty()) throw std::logic_error(Object().Path() + " has no content to scroll");
    return Rect::Of(*Object().Children().front());
}

Box ScrollView::ContentBox() const {
    const Rect& content = GetContent();
    Box view = GetRect().LocalBox(), onScreen = content.ScreenBox();
    Affine toScreen = GetRect().ToScreen();
    Box box = content.Parent() == &GetRect() ? content.LocalBox().Moved(content.Object().LocalPosition)
                                             : Box{toScreen.Back(onScreen.Min), toScreen.Back(onScreen.Max)};
    // Smaller content is padded according to its pivot, which leaves it no room to scroll: 100
    // high in a view of 400 with pivot 1, it gets all 300 below.
    glm::vec2 lack = glm::max(view.Size() - box.Size(), 0.f);
    return {box.Min - lack * content.Pivot(), box.Max + lack * (1.f - content.Pivot())};
}

glm::vec2 ScrollView::WayBack(glm::vec2 move) const {
    Box view = GetRect().LocalBox(), content = ContentBox().Moved(move);
    // Padded content is at least as large as the view, so only one end can gape on an axis. A view
    // from 0 to 400 with content from 30 to 630 gives -30.
    glm::vec2 way = (glm::min(view.Min - content.Min, 0.f) + glm::max(view.Max - content.Max, 0.f)) * Axes();
    // Rounding leftovers become 0, since the callers take anything else for being beyond an end.
    return glm::mix(way, glm::vec2(0), glm::lessThan(glm::abs(way), glm::vec2(0.001f)));
}

glm::vec2 ScrollView::NormalizedPosition() const {
    Box view = GetRect().LocalBox(), content = ContentBox();
    glm::vec2 hidden = content.Size() - view.Size(), position(0, 1);
    for (int axis : {X, Y}) {
        if (hidden[axis] > 0.01f) position[axis] = (view.Min[axis] - content.Min[axis]) / hidden[axis];
    }
    return position;
}

void ScrollView::SetNormalizedPosition(int axis, float position) {
    Rect::UpdateLayouts();
    Box view = GetRect().LocalBox(), content = ContentBox();
    glm::vec2 place = GetContent().AnchoredPosition();
    place[axis] += view.Min[axis] - position * (content.Size() - view.Size())[axis] - content.Min[axis];
    GetContent().SetAnchoredPosition(place);
    Velocity[axis] = _wheelWay[axis] = 0;
}

float ScrollView::VisibleShare(int axis) const {
    return Math::Clamp01(GetRect().Size()[axis] / ContentBox().Size()[axis]);
}

void ScrollView::StopMovement() {
    Velocity = _wheelWay = {};
}

void ScrollView::SurroundChildren(Surroundings& surroundings) const {
    surroundings.Clip =
        surroundings.Clip.Within(surroundings.ToScreen.Bounds(GetRect().LocalBox().Grown(ClipMargin)));
}

void ScrollView::OnDisable() {
    StopMovement();
    _drag.reset();
    Graphic::OnDisable();
}

// ---- pointers

void ScrollView::OnBeginDrag(const PointerEvent& event) {
    if (event.Button != PointerButton::Primary) return;
    _drag = {event.Id, GetRect().ScreenToLocal(event.Position), GetContent().AnchoredPosition()};
    DragBegan();
}

void ScrollView::OnDrag(const PointerEvent& event) {
    if (!_drag || _drag->Pointer != event.Id) return;
    // Measured from the start of the drag, not from the last event, or the rubber would shorten
    // what it has shortened already.
    glm::vec2 way = GetRect().ScreenToLocal(event.Position) - _drag->PointerStart;
    glm::vec2 place = _drag->ContentStart + way * Axes();
    // The whole overshoot is taken back, then an elastic view gives the rubber's part again: 200
    // too far in a view of 400 ends 86 beyond.
    glm::vec2 back = WayBack(place - GetContent().AnchoredPosition());
    for (int axis : {X, Y})
        place[axis] +=
            back[axis] - (IsElastic && back[axis] != 0 ? Rubber(back[axis], GetRect().Size()[axis]) : 0);
    GetContent().SetAnchoredPosition(place);
}

void ScrollView::OnEndDrag(const PointerEvent& event) {
    if (!_drag || _drag->Pointer != event.Id) return;
    _drag.reset();
    DragEnded();
}

void ScrollView::OnWheel(const PointerEvent& event) {
    // Most wheels turn one way only, and that serves whichever way the view goes.
    glm::vec2 notches(-event.Wheel.x + (Vertical ? 0 : event.Wheel.y), -event.Wheel.y);
    Velocity = {};
    _wheelWay += notches * Axes() * UnitsPerNotch;
    // What reaches beyond an end is cut off, or notches would pile up there: with 50 left to go,
    // one notch of 120 leaves 50.
    _wheelWay += WayBack(_wheelWay);
}

// ---- each frame

void ScrollView::Glide(float seconds) {
    // The exponential keeps the pace the same at any frame rate: at 60 a second, about 26% of the
    // rest goes each time. Less than one unit goes at once, as shares would never finish it.
    glm::vec2 move = _wheelWay * (glm::length(_wheelWay) < 1 ? 1 : 1 - std::exp(-WheelRate * seconds));
    _wheelWay -= move;
    glm::vec2 back = WayBack(move);
    for (int axis : {X, Y}) {
        // Inertia and spring share this speed, so a throw runs on past the end before it is pulled
        // back.
        float& speed = Velocity[axis];
        if (IsElastic && back[axis] != 0) {
            bool isThere = std::abs(back[axis]) < 0.1f && std::abs(speed) < 5;
            move[axis] +=
                isThere ? back[axis] : Math::SmoothDamp(0, back[axis], speed, SpringTime, INFINITY, seconds);
            if (isThere) speed = 0;
        } else {
            speed = HasInertia && std::abs(speed) > 1 ? speed * std::pow(Deceleration, seconds) : 0;
            move[axis] += speed * seconds * Axes()[axis];
        }
    }
    if (!IsElastic) move += WayBack(move);
    if (move != glm::vec2(0)) GetContent().SetAnchoredPosition(GetContent().AnchoredPosition() + move);
}

void ScrollView::OnLateUpdate() {
    const float seconds = RealFrameTime();
    if (seconds <= 0) return;
    Rect::UpdateLayouts();
    // Dragging only measures the speed, blended over several frames, so that letting go throws the
    // content on and one odd frame counts little.
    if (_drag)
        Velocity =
            glm::mix(Velocity, (ContentBox().Min - _lastBox.Min) / seconds, std::min(seconds * 10, 1.f));
    else
        Glide(seconds);
    if (Box box = ContentBox(); std::exchange(_lastBox, box) != box) ValueChanged(NormalizedPosition());
}

// ---- the bar

float Scrollbar::HandleShare() const {
    return std::max(View->VisibleShare(Axis()), LeastHandleShare);
}

void Scrollbar::OnLateUpdate() {
    if (!View || !Handle) return;
    int axis = Axis();
    float share = HandleShare();
    glm::vec2 min = Handle->AnchorMin(), max = Handle->AnchorMax();
    // An elastic view can give less than 0 or more than 1, yet the handle stays in its track.
    // Position 0.5 with share 0.25 spans 0.375 to 0.625.
    min[axis] = Math::Clamp01(View->NormalizedPosition()[axis]) * (1 - share);
    max[axis] = min[axis] + share;
    if (min != Handle->AnchorMin() || max != Handle->AnchorMax()) Handle->SetAnchors(min, max);
    Handle->Object().SetActive(share < 0.999f);
}

void Scrollbar::OnPointerDown(const PointerEvent& event) {
    if (!View || !Handle) return;
    bool isOnHandle = Handle->Contains(event.Position);
    // A gripped handle doesn't jump, while a press beside it brings its middle there at once.
    _grip = isOnHandle ? (event.Position - Handle->ScreenBox().Center())[Axis()] : 0;
    OnDrag(event);
}

void Scrollbar::OnDrag(const PointerEvent& event) {
    if (!View || HandleShare() >= 1) return;
    int axis = Axis();
    Box track = GetRect().ScreenBox();
    float middle = (event.Position[axis] - _grip - track.Min[axis]) / track.Size()[axis],
          share = HandleShare();
    // Undoes the sum in OnLateUpdate: a middle of 0.5 with share 0.25 gives 0.375 / 0.75 = 0.5. A
    // share of 1, which would divide by 0, has returned above.
    View->SetNormalizedPosition(axis, Math::Clamp01((middle - share / 2) / (1 - share)));
}

} // namespace Engine::Ui
