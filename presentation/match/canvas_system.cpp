#include "presentation/match/canvas_system.h"

#include "engine/core/log.h"
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/ui/canvas.h"
#include "foundation/extensions/math_extensions.h"

namespace Quarvel {

using namespace Engine;
using enum DisplayOptions;

REGISTER_CONTENT(CanvasSystem);

namespace {

/// Along the way from the centre; gives the direction of the edge that it ends on.
std::optional<float> MoveToEdge(glm::vec2& point) {
    float slope = std::tan(std::atan2(point.y, point.x));
    std::optional<float> edge;
    if (std::abs(point.x) > 0.5f) {
        edge = point.x > 0 ? 0 : 180;
        point = glm::vec2(1, slope) * std::copysign(0.5f, point.x);
    }
    if (std::abs(point.y) > 0.5f) {
        edge = std::copysign(90.0f, point.y);
        point = glm::vec2(1 / slope, 1) * std::copysign(0.5f, point.y);
    }
    return edge;
}

} // namespace

ScreenPositionInfo PlaceOnScreen(glm::vec2 viewport, bool isBehindCamera, glm::vec2 offset,
                                 glm::vec2 elementSize, glm::vec2 screenSize, DisplayOptions options) {
    glm::vec2 point = viewport + offset / screenSize - 0.5f;
    ScreenPositionInfo info;
    info.Angle = std::atan2(point.y, point.x) * Math::RadiansToDegrees;
    info.IsOutOfView = isBehindCamera || std::abs(point.x) > 0.5f || std::abs(point.y) > 0.5f;

    if (info.IsOutOfView && HasAll(options, ShowOffScreen)) {
        std::optional<float> edge = MoveToEdge(point);
        if (edge && HasAll(options, ShowStrictAngle)) info.Angle = *edge;
        if (isBehindCamera) point = -point;
        if (isBehindCamera && info.Angle != 0) info.Angle = MathExtensions::Normalize180(info.Angle + 180);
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

void CanvasSystem::SetupHud(Ui::Rect& mainRoot, Ui::Rect& safeRoot) {
    _container = &mainRoot.Object();
    _safeContainer = &safeRoot.Object();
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
        if (element.Target && element.Target->IsActive()) Place(element);
    }
}

void CanvasSystem::Place(const Element& element) {
    const ICanvasTargetObject& target = *element.Target;
    Ui::Rect& rect = target.ElementRect();
    DisplayOptions options = target.Options();
    glm::vec3 position = target.TargetPosition();
    bool isBehind = glm::dot(_camera->Rotation() * Math::Forward, position - _camera->Position()) < 0;
    ScreenPositionInfo info =
        PlaceOnScreen(Camera()->WorldToViewportPoint(position), isBehind, target.TargetCanvasOffsetPosition(),
                      rect.Size(), Root(element.IsInSafeArea).Size(), options);

    bool isVisible = HasAll(options, info.IsOutOfView ? ShowOffScreen : ShowOnScreen);
    if (ICanvasStateObject* state = element.State) {
        if (HasAll(options, ShowAngle)) state->SetAngle(info.Angle);
        if (HasAll(options, ShowDistanceFromCameraTarget)) {
            std::optional<glm::vec3> followed = _cameraTarget ? _cameraTarget() : std::nullopt;
            state->SetDistanceFromCameraTarget(followed ? glm::distance(position, *followed)
                                                        : std::numeric_limits<float>::max());
        }
        state->SetOutOfView(info.IsOutOfView || info.WasClamped);
        state->SetVisible(isVisible);
    }
    if (isVisible || !element.State) rect.SetAnchoredPosition(info.ScreenPosition);
}

} // namespace Quarvel
