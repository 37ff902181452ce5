#include "presentation/match/canvas_system.h"

#include "engine/core/log.h"
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/canvas.h"

namespace Quarvel {

using namespace Engine;
using enum DisplayOptions;

REGISTER_CONTENT(CanvasSystem);

namespace {

/// In degrees; 0 is to the right, 90 up.
float AngleOf(glm::vec2 way) {
    return std::atan2(way.y, way.x) * Math::RadiansToDegrees;
}

/// Along the way from the centre; gives the direction of the edge that it ends on.
float MoveToEdge(glm::vec2& point) {
    const glm::vec2 far = glm::abs(point);
    point *= 0.5f / std::max({far.x, far.y, 1e-6f});
    return far.y > far.x ? std::copysign(90.0f, point.y) : point.x > 0 ? 0.0f : 180.0f;
}

/// The shorter way out of what covers a corner, towards the centre.
void MoveOutOf(const Ui::Box& corner, const Ui::Box& element, glm::vec2& point) {
    if (element.Within(corner).IsEmpty()) return;
    glm::vec2 way;
    for (int axis : {0, 1})
        way[axis] = corner.Center()[axis] > 0 ? corner.Min[axis] - element.Max[axis]
                                              : corner.Max[axis] - element.Min[axis];
    const int shorter = std::abs(way.x) < std::abs(way.y) ? 0 : 1;
    point[shorter] += way[shorter];
}

constexpr float BodyWidth = 0.4f; ///< as a share of its height

/// In this frame, so that nothing jumps when two meet.
float ShareOfShift() {
    constexpr float speed = 9;
    return 1 - std::exp(-speed * FrameTime());
}

} // namespace

ScreenPositionInfo PlaceOnScreen(glm::vec2 viewport, bool isBehindCamera, glm::vec2 offset,
                                 glm::vec2 elementSize, glm::vec2 screenSize, DisplayOptions options) {
    glm::vec2 point = viewport - 0.5f;
    if (isBehindCamera) point = -point; // the camera mirrors what is behind it
    point += offset / screenSize;
    ScreenPositionInfo info;
    info.Angle = AngleOf(point);
    info.IsOutOfView = isBehindCamera || std::abs(point.x) > 0.5f || std::abs(point.y) > 0.5f;

    if (info.IsOutOfView && HasAll(options, ShowOffScreen)) {
        const float edge = MoveToEdge(point);
        if (HasAll(options, ShowStrictAngle)) info.Angle = edge;
    }
    if (HasAll(options, FullyOnScreen)) {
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

void CanvasSystem::SetupHud(Ui::Rect& mainRoot, Ui::Rect& safeRoot, std::vector<Ref<SceneObject>> corners,
                            Ref<SceneObject> topRow) {
    _container = &mainRoot.Object();
    _safeContainer = &safeRoot.Object();
    _corners = std::move(corners);
    _topRow = std::move(topRow);
    for (const auto& element : _elements)
        element->Target = nullptr;
    _isInited = false;
}

Ui::Rect& CanvasSystem::Root(bool isInSafeArea) {
    if (!_container) {
        Log::Error("Canvas is null");
        _container = &Object().AddChild("Canvas").Add<Ui::Canvas>().Object();
    }
    return Ui::Rect::Of(*(isInSafeArea && _safeContainer ? _safeContainer : _container));
}

Subscription CanvasSystem::Bind(ICanvasTargetObject& target, bool isInSafeArea) {
    if (std::ranges::count(_elements, &target, &Element::Target)) {
        Log::Error("{0} {1} is already added", "ICanvasTargetObject", target.ElementRect().Object().Name);
        return nullptr;
    }
    auto element = _elements.emplace_back(
        new Element{&target, dynamic_cast<ICanvasStateObject*>(&target), isInSafeArea});
    if (_isInited) Adopt(*element);
    return OnRelease([element] { element->Target = nullptr; });
}

void CanvasSystem::Adopt(Element& element) {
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
    for (std::size_t i = 0; i < _elements.size(); i++) {
        Element& element = *_elements[i];
        if (element.Target && !element.IsPlaced) Adopt(element);
        element.IsAtEdge = false;
        if (element.Target && element.Target->IsActive()) Place(element);
    }
    KeepApart();
    SpreadAlongEdges();
}

void CanvasSystem::KeepApart() {
    struct Bar {
        Element* Owner;
        Ui::Box Box;
        float Shift = 0;
    };
    std::vector<Bar> all;
    for (const auto& element : _elements) {
        if (!element->Target || !element->Target->KeepsApart()) continue;
        const Ui::Rect& rect = element->Target->ElementRect();
        // What is level with the eye has no place on the screen.
        if (!std::isfinite(rect.AnchoredPosition().y)) continue;
        all.push_back({element.get(),
                       Ui::Box::Around(rect.AnchoredPosition(), rect.Size() * element->Target->Scale())});
    }
    for (const Bar& bar : all) {
        // Who has company keeps it until he is clearly alone.
        const Ui::Box company = bar.Box.Grown(bar.Owner->IsCrowded ? 48 : 24);
        bar.Owner->IsCrowded = std::ranges::any_of(all, [&](const Bar& other) {
            return &other != &bar && !other.Owner->Target->IsOwn() && !company.Within(other.Box).IsEmpty();
        });
        if (bar.Owner->State) bar.Owner->State->SetCrowded(bar.Owner->IsCrowded);
    }
    for (Bar& bar : all)
        bar.Box.Max.y += bar.Owner->Target->Headroom();

    /// Moves a bar on, up or down, until it meets none of those before it.
    auto moveOff = [&](std::size_t i, bool isUp) {
        Bar& bar = all[i];
        for (std::size_t before = 0; before < i; before++) {
            const Ui::Box& other = all[before].Box;
            const float way = isUp ? other.Max.y - bar.Box.Min.y : other.Min.y - bar.Box.Max.y;
            if ((isUp ? way <= 0 : way >= 0) || bar.Box.Within(other).IsEmpty()) continue;
            bar.Box = bar.Box.Moved({0, way});
            bar.Shift += way;
            before = -1; // there it may meet another
        }
    };
    Element* aimedAt = nullptr;
    for (const Bar& bar : all) {
        if (!bar.Owner->Target->IsAimedAt()) continue;
        if (!aimedAt || bar.Owner->Distance < aimedAt->Distance) aimedAt = bar.Owner;
    }
    // From below to above, as in the last frame but for those who have clearly passed each other.
    constexpr float clearly = 12;
    std::ranges::stable_sort(all, {}, [](const Bar& bar) { return bar.Owner->Rank; });
    for (std::size_t i = 1; i < all.size(); i++)
        for (std::size_t k = i; k > 0 && all[k].Box.Min.y + clearly < all[k - 1].Box.Min.y; k--)
            std::swap(all[k], all[k - 1]);
    for (std::size_t i = 0; i < all.size(); i++)
        all[i].Owner->Rank = i;
    // His own has its place, then whom he aims at.
    std::ranges::stable_sort(all, {}, [&](const Bar& bar) {
        return bar.Owner->Target->IsOwn() ? 0 : bar.Owner == aimedAt ? 1 : 2;
    });
    for (std::size_t i = 0; i < all.size(); i++)
        moveOff(i, true);

    if (_topRow) {
        const Ui::Affine toScreen = Root(false).ToScreen();
        std::vector<Ui::Box> ceilings;
        for (const auto& part : _topRow->Children()) {
            const Ui::Box box = Ui::Rect::Of(*part).ScreenBox();
            if (part->IsActive()) ceilings.push_back({toScreen.Back(box.Min), toScreen.Back(box.Max)});
        }
        std::ranges::sort(all, std::greater(), [](const Bar& bar) { return bar.Box.Max.y; });
        for (std::size_t i = 0; i < all.size(); i++) {
            float way = 0;
            for (const Ui::Box& ceiling : ceilings)
                if (ceiling.Min.x < all[i].Box.Max.x && all[i].Box.Min.x < ceiling.Max.x)
                    way = std::min(way, ceiling.Min.y - all[i].Box.Max.y);
            all[i].Box = all[i].Box.Moved({0, way});
            all[i].Shift += way;
            moveOff(i, false);
        }
    }
    const float share = ShareOfShift();
    for (const Bar& bar : all) {
        bar.Owner->Shift.y += (bar.Shift - bar.Owner->Shift.y) * share;
        Ui::Rect& rect = bar.Owner->Target->ElementRect();
        rect.SetAnchoredPosition(rect.AnchoredPosition() + bar.Owner->Shift);
    }
    for (const auto& element : _elements) {
        if (!element->Target || !element->State || element->Target->IsOwn()) continue;
        const Ui::Rect& rect = element->Target->ElementRect();
        const Ui::Box box = Ui::Box::Around(rect.AnchoredPosition(), rect.Size());
        auto isOver = [&](const Ui::Box& other) { return !other.Within(box).IsEmpty(); };
        const bool isOverTarget = aimedAt && aimedAt != element.get() && isOver(aimedAt->Body);
        const bool isBar = element->Target->KeepsApart();
        element->State->SetCovering(isOverTarget || (!isBar && std::ranges::any_of(all, isOver, &Bar::Box)));
    }
}

void CanvasSystem::SpreadAlongEdges() {
    struct Marker {
        Element* Owner;
        int Along; ///< the axis
        Ui::Box Box;
    };
    std::vector<Marker> markers;
    const glm::vec2 half = Root(true).Size() / 2.0f;
    for (const auto& element : _elements) {
        if (!element->Target || !element->IsAtEdge) continue;
        const Ui::Rect& rect = element->Target->ElementRect();
        const glm::vec2 room = half - glm::abs(rect.AnchoredPosition()) - rect.Size() / 2.0f;
        markers.push_back({element.get(), room.x < room.y ? 1 : 0,
                           Ui::Box::Around(rect.AnchoredPosition(), rect.Size()).Grown(-10)});
    }
    // The outer ones stay, so that nobody is pushed off the screen.
    std::ranges::sort(markers, std::greater(),
                      [](const Marker& marker) { return std::abs(marker.Box.Center()[marker.Along]); });
    for (std::size_t i = 0; i < markers.size(); i++) {
        auto& [element, along, box] = markers[i];
        glm::vec2 shift(0);
        for (std::size_t outer = 0; outer < i; outer++) {
            const Ui::Box& other = markers[outer].Box;
            if (box.Moved(shift).Within(other).IsEmpty()) continue;
            shift[along] = box.Center()[along] < 0 ? other.Max[along] - box.Min[along]
                                                   : other.Min[along] - box.Max[along];
        }
        element->Shift += (shift - element->Shift) * ShareOfShift();
        box = box.Moved(shift);
        Ui::Rect& rect = element->Target->ElementRect();
        rect.SetAnchoredPosition(rect.AnchoredPosition() + element->Shift);
    }
}

void CanvasSystem::Place(Element& element) {
    const ICanvasTargetObject& target = *element.Target;
    Ui::Rect& rect = target.ElementRect();
    DisplayOptions options = target.Options();
    glm::vec3 position = target.TargetPosition();
    bool isBehind = glm::dot(_camera->Rotation() * Math::Forward, position - _camera->Position()) < 0;
    ScreenPositionInfo info =
        PlaceOnScreen(Camera()->WorldToViewportPoint(position), isBehind, target.TargetCanvasOffsetPosition(),
                      rect.Size(), Root(element.IsInSafeArea).Size(), options);

    for (const auto& covered : _corners) {
        if (!covered || !element.IsInSafeArea || !HasAll(options, FullyOnScreen)) continue;
        const Ui::Affine toScreen = Root(true).ToScreen();
        const Ui::Box onScreen = Ui::Rect::Of(*covered).ScreenBox();
        const Ui::Box corner{toScreen.Back(onScreen.Min), toScreen.Back(onScreen.Max)};
        const glm::vec2 point = info.ScreenPosition;
        MoveOutOf(corner, Ui::Box::Around(point, rect.Size()), info.ScreenPosition);
        if (!info.IsOutOfView && HasAll(options, ShowCovered) && corner.Contains(point)) {
            info.IsOutOfView = true;
            info.Angle = AngleOf(point - info.ScreenPosition);
        }
    }

    element.Body = {};
    if (const float height = target.BodyHeight(); height > 0 && !isBehind) {
        const glm::vec2 feet = WorldToCanvas(position - glm::vec3(0, height, 0));
        const float length = info.ScreenPosition.y - feet.y;
        element.Body = Ui::Box::Around(feet + glm::vec2(0, length / 2), {BodyWidth * length, length});
    }

    bool isVisible = HasAll(options, info.IsOutOfView ? ShowOffScreen : ShowOnScreen);
    if (ICanvasStateObject* state = element.State) {
        if (HasAll(options, ShowAngle)) state->SetAngle(info.Angle);
        if (HasAll(options, ShowDistanceFromCameraTarget)) {
            std::optional<glm::vec3> followed = _cameraTarget ? _cameraTarget() : std::nullopt;
            element.Distance =
                followed ? glm::distance(position, *followed) : std::numeric_limits<float>::max();
            state->SetDistanceFromCameraTarget(element.Distance);
        }
        state->SetOutOfView(info.IsOutOfView || info.WasClamped);
        state->SetVisible(isVisible);
    }
    if (isVisible || !element.State) rect.SetAnchoredPosition(info.ScreenPosition);
    element.IsAtEdge = isVisible && info.IsOutOfView && HasAll(options, FullyOnScreen);
}

} // namespace Quarvel
