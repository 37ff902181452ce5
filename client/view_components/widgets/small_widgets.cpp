/*
 * Holds small components that work on their own object and share nothing with each other. Some fit
 * a camera or a rectangle when they are set up, the others rumble the pad, run a clip or switch
 * the object off.
 */
#include "client/view_components/widgets/small_widgets.h"

#include "client/services/application/application_service.h"
#include "engine/input/input.h"
#include "engine/motion/clip_player.h"
#include "engine/rendering/camera.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/rect.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(CameraWidget);
REGISTER_CONTENT(RectTransformAspectSaver);
REGISTER_CONTENT(RectTransformScreenAdjuster);
REGISTER_CONTENT(HapticComponent);
REGISTER_CONTENT(AnimationStarter);
REGISTER_CONTENT(DisableOnFinish);

void CameraWidget::InitWidget() {
    Camera& camera = *Ref(Object().Find<Camera>());
    glm::vec2 pixels = camera.Pixels();
    // A factor of 30 with a picture of 1920 by 1080 gives about 53.3.
    camera.FieldOfView = pixels.x / pixels.y * _fovFactor;
}

void RectTransformAspectSaver::Adjust() {
    Ui::Rect& rect = Ui::Rect::Of(Object());
    float ratio = _referenceSize.x / _referenceSize.y;
    // The kept side's SizeDelta is written back unchanged. With a reference of 200 by 100 and a
    // width of 300, the height becomes 150.
    if (_targetAxis == Axis::Horizontal)
        rect.SetSizeDelta({rect.SizeDelta().x, rect.Size().x / ratio});
    else
        rect.SetSizeDelta({rect.Size().y * ratio, rect.SizeDelta().y});
}

void RectTransformScreenAdjuster::Adjust() {
    Ui::Rect& rect = Ui::Rect::Of(Object());
    glm::vec2 own = rect.Size(), root = rect.Root().Size();
    // An empty rectangle has no proportions to keep, and would divide by 0 below.
    if (own.x <= 0 || own.y <= 0) return;
    // The larger ratio covers both sides: 1000 by 1000 under a root of 1920 by 1080 grows 1.92
    // times, to 1920 by 1920. It never shrinks.
    const float growth = std::max(root.x / own.x, root.y / own.y);
    if (growth > 1) rect.SetSizeDelta(own * growth);
}

void HapticComponent::Rumble(float strength, float seconds) const {
    auto* application = TryUse<ApplicationService>();
    const bool isWanted = application && application->Vibration();
    if (isWanted && MainInput().LastDevice() == Device::GamePad) MainInput().Rumble(strength, seconds);
}

void HapticComponent::Nope() {
    Tasks.Start(Thrice());
}

// Starts three short pulses a tenth of a second apart, in real time, so the game's clock doesn't
// stretch them.
Task<> HapticComponent::Thrice() const {
    for (int i = 0; i < 3; i++) {
        Rumble(0.6f, 0.05f);
        co_await MainLoop().AfterRealTime(0.1);
    }
}

void AnimationStarter::Play() {
    Ref(Object().Find<ClipPlayer>())->Play();
}

void AnimationStarter::OnDisable() {
    if (auto* animation = Object().Find<ClipPlayer>()) animation->Stop();
}

void DisableOnFinish::OnUpdate() {
    _timer += MainLoop().Clock.DeltaTime;
    if (_timer > LifeTime) Object().SetActive(false);
}

} // namespace Quarvel
