/*
 * Keeps one yaw angle for the loaded object. A drag changes it, letting go starts a tween that
 * brings it back to 0 if _autoReturn is set, and Show writes it to the target, if there is one.
 */
#include "client/view_components/widgets/content_object_rotator.h"

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(ContentObjectRotator);

void ContentObjectRotator::OnIniting() {
    // Drops the earlier subscriptions first, so that a second OnIniting doesn't make a drag count
    // twice.
    Disposables.Dispose();
    Disposables += _touchRegion->onPointerDown.Subscribe([this] { _returning = {}; });
    Disposables += _touchRegion->onPointerUp.Subscribe([this] { StartReturn(); });
    Disposables += _touchRegion->onDrag.Subscribe([this](glm::vec2 delta) {
        if (_target) _yaw -= delta.x * _sensitivity;
        Show();
    });
}

void ContentObjectRotator::OnLoad(SceneObject& loaded) {
    _target = loaded.Find<IRotateObject>();
}

void ContentObjectRotator::StartReturn() {
    if (!_autoReturn) return;
    Timing timing{.Seconds = _timeToReturn, .Ease = Ease::Linear, .IsUnscaled = true};
    // The return takes the short way round: from a yaw of 350 it starts at -10, which looks the
    // same, and turns 10 degrees.
    _returning = Tween::Number(Math::DeltaAngle(0, _yaw), 0, timing, [this](float yaw) {
        _yaw = yaw;
        Show();
    });
}

void ContentObjectRotator::Return() {
    _returning = {};
    _yaw = 0;
}

void ContentObjectRotator::Show() {
    if (_target) _target->RotateTransform().LocalRotation = Math::FromEuler({0, _yaw, 0});
}

void ContentObjectRotator::Dispose() {
    BaseWidget::Dispose();
    _target = {};
}

} // namespace Quarvel
