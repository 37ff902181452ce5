/*
 * Makes the debug panel from its asset, keeps it across scene loads and binds it in the container.
 * Scenes then hand it their cheat panel and replay list, which stay hidden until one of the
 * panel's actions shows them.
 */
#include "devtools/overlay/debug_controller.h"

#include "devtools/controls/own_services.h"
#include "devtools/overlay/exception_catcher.h"
#include "engine/scenes/assets.h"
#include "engine/scenes/scene.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(DebugController);

DebugController& DebugController::Load(DependencyManager& services, int priority, ExceptionCatcher& errors) {
    DebugController& controller = Instantiate(*Ref(Assets::Load<DebugController>("Debug/DebugPanel")));
    Scenes::KeepAcrossLoads(controller.Object());
    // The catcher goes in before the injection, so that a component asking for it in OnInject
    // finds it.
    controller._ownServices.AddInjectObject(errors);
    InjectWithOwnServices(controller._ownServices, controller.Object());
    services.AddSceneObject(controller.Object(), priority);
    services.OnDispose(priority, [&controller] { controller.Statistics.Dispose(); });
    return services.AddInjectObject(controller);
}

void DebugController::SetCurrentCheat(SceneObject* cheat) {
    _currentCheat = cheat;
    if (cheat) cheat->SetActive(false);
}

void DebugController::SetCurrentReplay(SceneObject* replay) {
    _replay = replay;
    SwitchReplay(false);
}

void DebugController::Show() {
    if (!_currentCheat) return;
    // An ICheatPanel toggles itself, so a second Show hides it again; a plain object is only
    // switched on.
    if (auto* panel = _currentCheat->Find<ICheatPanel>())
        panel->SwitchEnabled(true);
    else
        _currentCheat->SetActive(true);
}

void DebugController::SwitchReplay(bool active) {
    if (_replay) _replay->SetActive(active);
}

} // namespace Quarvel
