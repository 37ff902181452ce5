// Stands in the lobby and in every level, and brings the tools in where the settings ask for them.
#include "client/elements/base_element.h"
#include "devtools/overlay/debug_controller.h"
#include "devtools/replays/replay_core_widget.h"
#include "engine/input/input.h"
#include "engine/rendering/camera.h"
#include "engine/scenes/assets.h"
#include "engine/scenes/scene.h"
#include "foundation/settings/settings_container.h"
#include "network/match/match_dependency_storage.h"
#include "presentation/match/canvas_system.h"

namespace Quarvel {

using namespace Engine;

// Loads the cheat panels on injection and then watches two keys, O and P, in a level. OnInject
// does the setting up, and _cheat marks that it is done: while it is empty OnUpdate ignores both
// keys, so they have no effect when the settings switch cheats off.
class CheatWidget final : public SceneComponent, public Injectable {
public:
    enum class SceneType { Lobby, Level };
    friend ENUM_NAMES(SceneType, Lobby, Level);

private:
    void OnInject() override {
        auto* settings = TryUse<SettingsContainer>();
        SetEnabled(settings && settings->Cheats->EnableCheats && settings->Cheats->ShowCheatPanel);
        _controller = TryUse<DebugController>();
        // A further injection finds _cheat set and stops here, or a second set of panels would be
        // put into the scene.
        if (!IsEnabled() || _cheat) return;
        if (Type == SceneType::Lobby) {
            if (_controller) _controller->Object().SetActive(true); // P may have hidden it in a match
            _cheat = &Load("Debug/LobbyCheats");
            Load("Debug/ReplayPanel");
        } else if (Type == SceneType::Level) {
            _cheat = &Load("Debug/LevelCheats");
            Load("Debug/LevelGizmos");
            Object().Add<ReplayCoreWidget>().Init(TryUse<IReplayWriteStorage>(),
                                                  Use<MatchDependencyStorage>());
        } else {
            throw std::out_of_range("Type");
        }
    }

    SceneObject& Load(const char* path) {
        // The copy hangs at the top of the scene, not under this widget. Its services go in before
        // its widgets are initialised, so that the widgets can count on them.
        SceneObject& view = Instantiate(*Ref(Assets::Load<SceneObject>(path)), &Object().Scene()->Top);
        Services().SetInjectSceneObject(view);
        BaseWidgetUtility::InitWidgets(view);
        return view;
    }

    void OnUpdate() override {
        if (Type != SceneType::Level || !_cheat || MainInput().AreKeysTaken()) return;
        if (MainInput().WentDown(KeyCode::O)) ToggleOcclusion();
        DebugController* controller = _controller.Get();
        // The controller is optional: without one P does nothing, while O still works.
        if (controller == nullptr || !MainInput().WentDown(KeyCode::P)) return;
        controller->IsHudShown = !controller->IsHudShown;
        controller->Object().SetActive(controller->IsHudShown);
        // Inactive ones are searched too: the press before may have switched the HUD off, and this
        // one has to find it again to bring it back.
        if (auto* hud = dynamic_cast<SceneComponent*>(
                Object().Scene()->Top.FindInTree<ICanvasRoots>(Inactive::Include)))
            hud->Object().SetActive(controller->IsHudShown);
    }

    void ToggleOcclusion() {
        // The camera is looked for on the effect's own object; a scene without the effect, or an
        // effect without a camera beside it, is left as it is.
        auto* effect = Object().Scene()->Top.FindInTree<AmbientOcclusion>();
        auto* camera = effect ? effect->Object().Find<Camera>() : nullptr;
        if (camera) camera->HasDepthTexture = !camera->HasDepthTexture;
    }

    SceneType Type = SceneType::Lobby;
    FIELDS(CheatWidget, Type);

    Ref<DebugController> _controller; ///< at a reload it goes before the level does
    Ref<SceneObject> _cheat;
};
REGISTER_CONTENT(CheatWidget);

} // namespace Quarvel
