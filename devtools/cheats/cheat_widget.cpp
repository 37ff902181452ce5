// Stands in the lobby and in every level, and brings the tools in where the settings ask for them.
#include "client/elements/base_element.h"
#include "devtools/overlay/debug_controller.h"
#include "devtools/replays/replay_write_processor.h"
#include "engine/input/input.h"
#include "engine/scenes/assets.h"
#include "engine/scenes/scene.h"
#include "foundation/settings/settings_container.h"
#include "network/match/match_dependency_storage.h"
#include "presentation/match/canvas_system.h"

namespace Quarvel {

using namespace Engine;

class CheatWidget final : public SceneComponent, public Injectable {
public:
    enum class SceneType { Lobby, Level };
    friend ENUM_NAMES(SceneType, Lobby, Level);

private:
    void OnInject() override {
        auto* settings = TryUse<SettingsContainer>();
        SetEnabled(settings && settings->Cheats->EnableCheats && settings->Cheats->ShowCheatPanel);
        if (!IsEnabled() || _cheat) return;
        if (Type == SceneType::Lobby) {
            _cheat = &Load("Debug/LobbyCheats");
            Load("Debug/ReplayPanel");
        } else if (Type == SceneType::Level) {
            _cheat = &Load("Debug/LevelCheats");
            Load("Debug/LevelGizmos");
            // The match comes later, and is told of before it connects.
            if (settings->Cheats->WriteReplays)
                _matches = Use<MatchDependencyStorage>().MatchProcessor().Subscribe(
                    [this](const auto& match) { Record(match.get()); });
        } else {
            throw std::out_of_range("Type");
        }
    }

    SceneObject& Load(const char* path) {
        SceneObject& view = Instantiate(*Ref(Assets::Load<SceneObject>(path)), &Object().Scene()->Top);
        Services().SetInjectSceneObject(view);
        BaseWidgetUtility::InitWidgets(view);
        return view;
    }

    void Record(MatchPresentationProcessor* match) {
        _processor.reset();
        if (match == nullptr) return;
        const IMatchMetaProvider& meta = *Use<MatchDependencyStorage>().CurrentMeta();
        // Within one process nothing of the match goes into packets.
        if (meta.Type() != ConnectType::Replay && !meta.StartData().IsLocal)
            _processor.emplace(match->Connection().TransportConnection(), meta, Use<IReplayWriteStorage>());
    }

    void OnUpdate() override {
        if (Type != SceneType::Level || !_cheat || MainInput().AreKeysTaken()) return;
        auto* controller = TryUse<DebugController>();
        if (controller == nullptr || !MainInput().WentDown(KeyCode::P)) return;
        controller->IsHudShown = !controller->IsHudShown;
        controller->Object().SetActive(controller->IsHudShown);
        if (auto* hud = dynamic_cast<SceneComponent*>(
                Object().Scene()->Top.FindInTree<ICanvasRoots>(Inactive::Include)))
            hud->Object().SetActive(controller->IsHudShown);
    }

    void OnDestroy() override {
        _matches.reset();
        _processor.reset();
    }

    SceneType Type = SceneType::Lobby;
    FIELDS(CheatWidget, Type);

    Ref<SceneObject> _cheat;
    Subscription _matches;
    std::optional<ReplayWriteProcessor> _processor;
};
REGISTER_CONTENT(CheatWidget);

} // namespace Quarvel
