/*
 * Once a frame, turns the world points of bound targets into positions on a canvas and hands the
 * results on for spreading. Place projects a target, moves it to the edge or into the safe area
 * where its options ask for it, leads it around covers and tells the target how it stands. What it
 * leaves in the CanvasElement (body, marker flag, detour) is read later in the frame by
 * KeepBarsApart and SpreadMarkers, and partly by the next frame. A camera and a container have to
 * be set before anything is placed; until then, bound elements wait.
 */
#include "presentation/match/canvas_system.h"

#include "engine/core/log.h"
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/ui/canvas.h"

namespace Quarvel {

using namespace Engine;
using enum DisplayOptions;

REGISTER_CONTENT(CanvasSystem);

namespace {

constexpr float AroundCovers = 14; // or a marker would seem to be a part of what it stands beside

/// In degrees; 0 is to the right, 90 up.
float AngleOf(glm::vec2 way) {
    return std::atan2(way.y, way.x) * Math::RadiansToDegrees;
}

/// Along the way from the centre; gives the direction of the edge that it ends on.
float MoveToEdge(glm::vec2& point) {
    // Both coordinates shrink or grow by one factor, so the direction is kept: (0.2, 1.0) becomes
    // (0.1, 0.5) and gives 90. The tiny lower bound keeps a point in the very centre from dividing
    // by zero.
    const glm::vec2 far = glm::abs(point);
    point *= 0.5f / std::max({far.x, far.y, 1e-6f});
    return far.y > far.x ? std::copysign(90.0f, point.y) : point.x > 0 ? 0.0f : 180.0f;
}

/// The shortest way out of what covers it that doesn't lead off the canvas, nor away from its edge. It leaves
/// the side that it was led to before only for a clearly shorter way.
glm::vec2 WayOutOf(const Ui::Box& cover, const Ui::Box& element, const Ui::Box& canvas, glm::vec2 before) {
    // In units of the canvas. It is a discount on the side taken in the last frame, so that a
    // marker doesn't flip between two ways of nearly equal length. With ways of -80 and 60 and a
    // `before` to the left, the costs are 20 and 60, and it stays left.
    constexpr float clearly = 60;
    if (element.Within(cover).IsEmpty()) return {};
    // How much is left between the element and the nearer edge on either axis; less than 1 counts
    // as being at that edge.
    const glm::vec2 room = (canvas.Size() - element.Size()) / 2.0f - glm::abs(element.Center());
    const glm::bvec2 isAtEdge = glm::lessThan(room, glm::vec2(1));
    // Doubles as the sign that no way was found; the result is then zero, and the element stays
    // covered.
    glm::vec2 shortest = canvas.Size();
    float least = glm::length(shortest);
    for (int axis : {0, 1}) {
        const int other = 1 - axis;
        // Close to a corner it stays at the other edge that it was led to.
        const bool isInCorner = isAtEdge[axis] && room[other] < (before[axis] != 0 ? clearly : 1);
        // Moving along this axis would take it off its edge. In a corner that is allowed, because
        // the element then slides onto the other edge instead.
        if (isAtEdge[axis] && !isInCorner) continue;
        for (float length : {cover.Min[axis] - element.Max[axis], cover.Max[axis] - element.Min[axis]}) {
            glm::vec2 way(0);
            way[axis] = length;
            if (isInCorner) way[other] = std::copysign(room[other], element.Center()[other]);
            const float cost = std::abs(length) - (length * before[axis] > 0 ? clearly : 0);
            // The test is of the element's centre, so part of it may still stick out of the
            // canvas.
            if (cost >= least || !canvas.Contains(element.Center() + way)) continue;
            shortest = way;
            least = cost;
        }
    }
    return shortest == canvas.Size() ? glm::vec2(0) : shortest;
}

/// Where something else lies on a canvas.
Ui::Box PlaceOn(const Ui::Rect& canvas, SceneObject& part) {
    // The two hierarchies have the screen in common: the part's box is taken there and then
    // brought back into the canvas's own units.
    const Ui::Affine toScreen = canvas.ToScreen();
    const Ui::Box box = Ui::Rect::Of(part).ScreenBox();
    return {toScreen.Back(box.Min), toScreen.Back(box.Max)};
}

bool IsSeen(SceneObject& part) {
    if (!part.IsActive()) return false;
    // The part's own group counts as well as those above it: one with an alpha of zero hides
    // whatever is below it, though that is still active.
    for (SceneObject* above = &part; above; above = above->Parent())
        if (const auto* group = above->Find<Ui::CanvasGroup>(); group && group->Alpha <= 0) return false;
    return true;
}

/// Off what covers the canvas there. `before` is the detour of the last frame.
glm::vec2 GoAround(const Boxes& covers, const Ui::Box& canvas, glm::vec2 elementSize, glm::vec2 before,
                   glm::vec2 point) {
    // One pass in the order of the covers, with the point moved by one being tested against the
    // next.
    for (const Ui::Box& cover : covers)
        point += WayOutOf(cover, Ui::Box::Around(point, elementSize), canvas, before);
    return point;
}

/// What a body covers that reaches from one height to the other. `width` is a share of its height.
Ui::Box BodyBetween(glm::vec2 end, float height, float width) {
    // Negative where the end lies above the height, hence the absolute size below. From -100 to 20
    // with a width of 0.4, the box is 120 high, 48 wide and centred at -40.
    const float length = height - end.y;
    return Ui::Box::Around(end + glm::vec2(0, length / 2), glm::abs(glm::vec2(width * length, length)));
}

} // namespace

ScreenPositionInfo PlaceOnScreen(glm::vec2 viewport, bool isBehindCamera, glm::vec2 offset,
                                 glm::vec2 elementSize, glm::vec2 screenSize, DisplayOptions options) {
    // From here on the point is a share of the screen, from -0.5 to 0.5 while in view. The offset
    // and the size are divided by the screen's size to match, and the last step turns the result
    // back into units.
    glm::vec2 point = viewport - 0.5f;
    if (isBehindCamera) point = -point; // the camera mirrors what is behind it
    point += offset / screenSize;
    ScreenPositionInfo info;
    info.Angle = AngleOf(point);
    info.IsOutOfView = isBehindCamera || std::abs(point.x) > 0.5f || std::abs(point.y) > 0.5f;

    if (info.IsOutOfView && HasAll(options, ShowOffScreen)) {
        // The angle above was taken before this move, so it still points to the real place unless
        // the strict option replaces it with that of the edge.
        const float edge = MoveToEdge(point);
        if (HasAll(options, ShowStrictAngle)) info.Angle = edge;
    }
    if (HasAll(options, FullyOnScreen)) {
        // An element 200 wide on a screen of 1000 may have its centre up to 0.4 from the middle.
        // For one larger than the screen this is negative, which the comparison below copes with,
        // while std::clamp requires ordered bounds.
        glm::vec2 most = 0.5f - elementSize / screenSize / 2.0f;
        for (int axis : {0, 1}) {
            float inside = point[axis] < -most[axis] ? -most[axis] : std::min(point[axis], most[axis]);
            info.WasClamped |= std::exchange(point[axis], inside) != inside;
        }
    }
    info.ScreenPosition = point * screenSize;
    return info;
}

void CanvasSystem::SetCamera(Engine::Camera* camera, std::function<std::optional<glm::vec3>()> cameraTarget) {
    _camera = camera ? &camera->Object() : nullptr;
    _cameraTarget = std::move(cameraTarget);
}

Camera* CanvasSystem::Camera() const {
    return _camera ? _camera->Find<Engine::Camera>() : nullptr;
}

// Elements bound earlier only lose their target here and are erased in the next update. Clearing
// `_isInited` makes new ones wait for that update before they get their parent.
void CanvasSystem::SetupHud(Ui::Rect& mainRoot, Ui::Rect& safeRoot, std::vector<Ref<SceneObject>> covers,
                            std::vector<Ref<SceneObject>> ceilings, std::vector<Ref<SceneObject>> keys) {
    _container = &mainRoot.Object();
    _safeContainer = &safeRoot.Object();
    _covers = std::move(covers);
    _ceilings = std::move(ceilings);
    _keys = std::move(keys);
    for (const auto& element : _elements)
        element->Target = nullptr;
    _isInited = false;
}

Ui::Rect& CanvasSystem::Root(bool isInSafeArea) {
    // A stand-alone canvas is made so that callers get a valid root even before SetupHud; without
    // a safe container, the main one serves for both.
    if (!_container) {
        Log::Error("Canvas is null");
        _container = &Object().AddChild("Canvas").Add<Ui::Canvas>().Object();
    }
    return Ui::Rect::Of(*(isInSafeArea && _safeContainer ? _safeContainer : _container));
}

Subscription CanvasSystem::Bind(ICanvasTargetObject& target, bool isInSafeArea) {
    // A second binding of the same target gets an empty subscription, and the first stays in
    // force.
    if (std::ranges::count(_elements, &target, &CanvasElement::Target)) {
        Log::Error("{0} {1} is already added", "ICanvasTargetObject", target.ElementRect().Object().Name);
        return nullptr;
    }
    auto element = _elements.emplace_back(
        new CanvasElement{&target, dynamic_cast<ICanvasStateObject*>(&target), isInSafeArea});
    if (_isInited) Adopt(*element);
    // The subscription shares ownership of the element, so it can be released after the list has
    // dropped it. It doesn't touch the list, so a target may unbind itself in the middle of an
    // update.
    return OnRelease([element] { element->Target = nullptr; });
}

void CanvasSystem::Adopt(CanvasElement& element) {
    element.IsPlaced = true;
    SceneObject& object = element.Target->ElementRect().Object();
    object.MoveTo(Root(element.IsInSafeArea).Object(), Keep::Local);
    object.SetAsFirstSibling();
}

glm::vec2 CanvasSystem::WorldToCanvas(const glm::vec3& position) {
    return Camera() ? ViewportPointToCanvas(Camera()->WorldToViewportPoint(position)) : glm::vec2();
}

glm::vec2 CanvasSystem::ViewportPointToCanvas(glm::vec2 point) {
    return Root(false).Size() * (point - 0.5f);
}

void CanvasSystem::OnLateUpdate() {
    if (!IsCustom) CustomLateUpdate();
}

void CanvasSystem::CustomLateUpdate() {
    if (!_container || !Camera()) return;
    _isInited = true;
    std::erase_if(_elements, [](const auto& element) { return element->Target == nullptr; });
    // Taken before anything is placed, so the player's own bar and body count where they were in
    // the last frame.
    const Boxes covers = Covers();
    // Calls to the targets may bind others and make the list grow; an index outlasts that, and the
    // elements themselves don't move. The target is tested again because it may have been unbound
    // since the erasing above.
    for (std::size_t i = 0; i < _elements.size(); i++) {
        CanvasElement& element = *_elements[i];
        if (element.Target && !element.IsPlaced) Adopt(element);
        element.IsMarker = false;
        if (element.Target && element.Target->IsActive()) Place(element, covers);
    }
    // Bars are kept apart in the units of the main root, markers in those of the safe one, so the
    // boxes passed along have to be measured on the matching root.
    KeepBarsApart(_elements, Seen(_ceilings, false), Seen(_keys, false));
    SpreadMarkers(_elements, covers, Root(true).Size());
}

Boxes CanvasSystem::InterfaceCovers() {
    Boxes covers = Seen(_covers, true);
    for (Ui::Box& cover : covers)
        cover = cover.Grown(AroundCovers);
    return covers;
}

Boxes CanvasSystem::Covers() {
    Boxes covers = InterfaceCovers();
    for (const auto& element : _elements) {
        if (!element->Target || !element->Target->IsOwn() || !element->Target->KeepsApart()) continue;
        Ui::Box& cover = covers.emplace_back(
            PlaceOn(Root(true), element->Target->ElementRect().Object()).Grown(AroundCovers));
        // Reaches down to the lower edge, so that no marker is led to a spot beneath the hero.
        cover.Min = {cover.Min.x - element->Target->Overhang(), Root(true).Size().y / -2};
        cover.Max.y = std::max(cover.Max.y, element->Body.Max.y);
    }
    return covers;
}

Boxes CanvasSystem::Seen(const std::vector<Ref<SceneObject>>& parts, bool isInSafeArea) {
    Boxes boxes;
    for (const auto& part : parts) {
        const Ui::Box box = part && IsSeen(*part) ? PlaceOn(Root(isInSafeArea), *part) : Ui::Box();
        if (!box.IsEmpty()) boxes.push_back(box);
    }
    return boxes;
}

/// What has its place on the whole canvas is a child of a part of it.
void CanvasSystem::MoveIntoSafeArea(CanvasElement& element, ScreenPositionInfo& info) {
    // The safe area in units of the main canvas. If its centre is at x = 50, a point at 100 there
    // becomes 50 here; the limits are then applied again, since this area may be smaller.
    const Ui::Box area = PlaceOn(Root(false), Root(true).Object());
    element.Origin = area.Center();
    info.ScreenPosition -= element.Origin;
    if (!HasAll(element.Target->Options(), FullyOnScreen)) return;
    const glm::vec2 most = (area.Size() - element.Target->ElementRect().Size()) / 2.0f;
    const glm::vec2 inside = glm::clamp(info.ScreenPosition, -most, most);
    info.WasClamped |= std::exchange(info.ScreenPosition, inside) != inside;
}

bool CanvasSystem::HasMarker(int player) const {
    // During an update, elements earlier in the list answer for this frame and later ones for the
    // last.
    return std::ranges::any_of(_elements, [&](const auto& element) {
        return element->Target && element->IsMarker && element->Target->Owner() == player;
    });
}

void CanvasSystem::Place(CanvasElement& element, const Boxes& covers) {
    const ICanvasTargetObject& target = *element.Target;
    Ui::Rect& rect = target.ElementRect();
    DisplayOptions options = target.Options();
    glm::vec3 position = target.TargetPosition();
    // PlaceOnScreen has to be told this, as a projected point alone doesn't show on which side of
    // the camera it was.
    bool isBehind = glm::dot(_camera->Rotation() * Math::Forward, position - _camera->Position()) < 0;
    ScreenPositionInfo info =
        PlaceOnScreen(Camera()->WorldToViewportPoint(position), isBehind, target.TargetCanvasOffsetPosition(),
                      rect.Size(), Root(false).Size(), options);
    if (element.IsInSafeArea) MoveIntoSafeArea(element, info);
    if (target.IsOwn() && !isBehind) { // it stays whole where the camera is too close for his feet
        constexpr float sign = 12;     // of who is stunned, below it
        // With a canvas 1080 high and a bar of 40, it goes no lower than -488.
        const float lowest = rect.Size().y + sign - Root(false).Size().y / 2;
        info.ScreenPosition.y = std::max(info.ScreenPosition.y, lowest);
        info.IsOutOfView = false;
    }
    if (target.BodyHeight() > 0) {
        constexpr float leastOfHero = 24; // or a bar at the lower edge would be nobody's
        info.IsOutOfView |= info.ScreenPosition.y - leastOfHero < Root(false).Size().y / -2;
        // A close foe out of the picture who has no marker is then treated as in view, so his bar
        // is shown under ShowOnScreen, while its state still hears that he is out.
        element.IsOut = info.IsOutOfView && !isBehind && target.IsCloseFoe() && !HasMarker(target.Owner());
        info.IsOutOfView &= !element.IsOut;
    }

    const glm::vec2 uncovered = info.ScreenPosition;
    const bool isInPlace = !info.IsOutOfView && !HasAll(options, ShowCovered);
    if (element.IsInSafeArea && HasAll(options, FullyOnScreen) && !isInPlace)
        info.ScreenPosition =
            GoAround(covers, Ui::Box::Around({}, Root(true).Size()), rect.Size(), element.Detour, uncovered);
    // Has to follow GoAround, which reads the value of the last frame. It is zero where no way
    // around was taken, so an old side isn't favoured later.
    element.Detour = info.ScreenPosition - uncovered;
    // Whom the player's own hero hides is in view nevertheless.
    if (HasAll(options, ShowCovered) && !info.IsOutOfView &&
        std::ranges::any_of(InterfaceCovers(),
                            [&](const Ui::Box& cover) { return cover.Contains(uncovered); })) {
        info.IsOutOfView = true;
        // From where the marker was led back to its real place: moved up by 80, it points down, at
        // -90.
        info.Angle = AngleOf(-element.Detour);
    }

    element.Body = {};
    if (const float height = target.BodyHeight(); height != 0 && !isBehind)
        element.Body = BodyBetween(WorldToCanvas(position - height * (_camera->Rotation() * Math::Up)),
                                   info.ScreenPosition.y, target.BodyWidth() / std::abs(height));

    // The mark of a place that is in view points to nothing beyond the edge.
    element.IsAtEdge = info.IsOutOfView || (info.WasClamped && !target.IsOfPlace());
    bool isVisible = HasAll(options, info.IsOutOfView ? ShowOffScreen : ShowOnScreen);
    if (ICanvasStateObject* state = element.State) {
        if (HasAll(options, ShowAngle)) state->SetAngle(info.Angle);
        if (HasAll(options, ShowDistanceFromCameraTarget)) {
            std::optional<glm::vec3> followed = _cameraTarget ? _cameraTarget() : std::nullopt;
            // With nobody to follow, it counts as farthest away.
            element.Distance =
                followed ? glm::distance(position, *followed) : std::numeric_limits<float>::max();
            state->SetDistanceFromCameraTarget(element.Distance);
        }
        state->SetOutOfView(element.IsAtEdge || element.IsOut);
        state->SetVisible(isVisible);
    }
    // A hidden element with a state keeps its old position; one without a state can't be told to
    // hide, so it is moved regardless.
    if (isVisible || !element.State) rect.SetAnchoredPosition(info.ScreenPosition);
    element.IsMarker = isVisible && HasAll(options, FullyOnScreen);
}

} // namespace Quarvel
