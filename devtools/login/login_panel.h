// Before a developer's client starts: how its account is kept, whether it begins anew, and which tools are
// on. Each choice goes into the settings at once, and is remembered for the next start.
#pragma once

#include "client/elements/dependency_manager.h"
#include "client/view_components/input/toggle_component.h"
#include "devtools/controls/combo_box.h"
#include "engine/preferences/preferences.h"
#include "foundation/settings/settings_container.h"

namespace Quarvel {

namespace Design {
struct StaticData;
}

/// Without a backend, with the emulated one, or with a real one. Each has its own stored account.
enum class SaveStateMode { Client, ClientValidate, Server };
ENUM_NAMES(SaveStateMode, Client, ClientValidate, Server);

/// Its template is "Debug/LoginPanel".
class LoginPanel final : public Engine::SceneComponent {
public:
    struct Context {
        SettingsContainer& Settings;
        Engine::Preferences& Preferences;
        const Design::StaticData& Static;
        std::function<void()> CleanStorage; ///< of the mode that the settings have by then
    };

    /// The callback runs when one of the start keys has done its work.
    void Init(Context context, std::function<void()> callback);

    void NewDevGame();
    void ContinueDevGame();
    void NewPlaytestGame();
    void ContinuePlaytestGame();
    ACTIONS(LoginPanel, NewDevGame, ContinueDevGame, NewPlaytestGame, ContinuePlaytestGame);

private:
    CheatSettings& Cheats() const { return *_context->Settings.Cheats; }
    MetaSettings& Meta() const { return *_context->Settings.Meta; }
    int Stored(const char* key, int fallback) const;
    void BindToggle(InputToggleComponent& toggle, const char* key, bool& setting);
    void BindList(ComboBox& list, PickList items, const char* key, int fallback,
                  std::function<void(int)> apply);
    void Store(const char* key, int value) const;
    void ApplyMode(SaveStateMode mode) const;
    void StartPlaytest();
    void Start();

    DependencyManager _ownServices;
    std::optional<Context> _context;
    std::function<void()> _callback;
    SaveStateMode _backendMode = SaveStateMode::Server; ///< the one that has a backend with these settings

    Engine::Ref<InputToggleComponent> _isTechEn, _enableCheats, _runStartCheat, _writeReplaysCheat,
        _localReplaysCheat;
    Engine::Ref<ComboBox> _tutorials, _gameMode, _playtestMode;
    FIELDS(LoginPanel, _isTechEn, _enableCheats, _runStartCheat, _writeReplaysCheat, _localReplaysCheat,
           _tutorials, _gameMode, _playtestMode);
};

} // namespace Quarvel
