/*
 * Lets a developer choose the settings of a start, and then starts the client. Init binds each
 * toggle and list to a setting and a stored preference: the remembered value is applied at once,
 * and later choices are applied and stored by the same function. The four start actions mark the
 * run as playtest or not, clean the storage if the game is to be new, and end in Start, which
 * hides the panel and runs the callback once.
 */
#include "devtools/login/login_panel.h"

#include <charconv>

#include "design_data/records/static_data.h"
#include "devtools/controls/own_services.h"
#include "engine/core/log.h"
#include "foundation/storage/player_prefs_storage.h"
#include "network/social/social_service.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr const char* GameModeKey = "GameMode";

} // namespace

REGISTER_CONTENT(LoginPanel);

void LoginPanel::Init(Context context, std::function<void()> callback) {
    InjectWithOwnServices(_ownServices, Object());
    _context.emplace(std::move(context));
    _callback = std::move(callback);
    // Has to be read before the game mode list is bound, because binding applies the remembered
    // mode, and ApplyMode overwrites this flag.
    if (Meta().EmulateValidateCommands) _backendMode = SaveStateMode::ClientValidate;

    BindToggle(*_isTechEn, "IsTechEn", _context->Settings.Services->IsTechEn);
    BindToggle(*_enableCheats, "IsCheats", Cheats().ShowCheatPanel);
    BindToggle(*_runStartCheat, "IsRunStartCheat", Cheats().RunStartCheat);
    BindToggle(*_writeReplaysCheat, "WriteReplays", Cheats().WriteReplays);
    BindToggle(*_localReplaysCheat, "LocalReplays", Cheats().LocalReplays);

    PickList blocks{{"None", -1}};
    // Numbers the blocks from 0 behind "None" at -1, so three blocks give -1, 0, 1, 2 and last is
    // 2. With no blocks last stays -1.
    for (const auto& block : _context->Static.CheatStatic.Settings->SkipTutorialData)
        blocks.emplace_back(block.Name, blocks.back().second + 1);
    const int last = blocks.back().second;
    // Without a stored choice the last block is taken, so the whole tutorial is skipped. The limit
    // in the callback is for a number remembered from a longer list: 5 becomes 2 if last is 2.
    BindList(*_tutorials, blocks, "TutorialSkip", last,
             [this, last](int block) { Cheats().LastTutorialBlockToSkip = std::min(block, last); });
    BindList(*_gameMode, PickListOf(TypeOf<SaveStateMode>.Enum()), GameModeKey,
             static_cast<int>(_backendMode), [this](int mode) { ApplyMode(SaveStateMode(mode)); });
    BindList(*_playtestMode, PickListOf(TypeOf<PlaytestMode>.Enum()), "PlaytestMode",
             static_cast<int>(Cheats().PlaytestMode),
             [this](int mode) { Cheats().PlaytestMode = PlaytestMode(mode); });
}

int LoginPanel::Stored(const char* key, int fallback) const {
    const std::string text = _context->Preferences.Get(key).value_or("");
    // On empty, unreadable or too large text from_chars leaves its target alone, so the fallback
    // is what gets returned.
    std::from_chars(text.data(), text.data() + text.size(), fallback);
    return fallback;
}

void LoginPanel::Store(const char* key, int value) const {
    _context->Preferences.Set(key, std::to_string(value));
    _context->Preferences.Flush();
}

void LoginPanel::BindToggle(InputToggleComponent& toggle, const char* key, bool& setting) {
    // The assignment inside the call sets the setting and yields the value to store, as 1 or 0.
    // The setting is held by reference and the key as a pointer, so both must outlive the
    // listener.
    auto set = [this, key, &setting](bool value) { Store(key, setting = value); };
    set(Stored(key, setting) == 1);
    toggle.SetListener(setting, set);
}

void LoginPanel::BindList(ComboBox& list, PickList items, const char* key, int fallback,
                          std::function<void(int)> apply) {
    auto set = [this, key, apply](int value) {
        apply(value);
        Store(key, value);
    };
    // The fallback counts until something is stored, and the set that follows stores it, so later
    // starts read it back even if the developer never touches the list.
    const int value = Stored(key, fallback);
    set(value);
    list.SetItems(std::move(items), value, set);
}

void LoginPanel::ApplyMode(SaveStateMode mode) const {
    // Client turns both flags off, ClientValidate turns both on, and Server turns on IsSyncMeta
    // alone. A stored number outside the enum leaves the flags as they are.
    if (mode >= SaveStateMode::Client && mode <= SaveStateMode::Server) {
        Meta().IsSyncMeta = mode != SaveStateMode::Client;
        Meta().EmulateValidateCommands = mode == SaveStateMode::ClientValidate;
    }
    Meta().Mode = EnumText(mode);
}

void LoginPanel::NewDevGame() {
    Log::Plain("Starting New Dev Game. Mode={0}", Meta().Mode);
    Cheats().IsPlaytest = false;
    // The mode list has already applied its choice, so this cleans the account of the mode shown
    // in the panel.
    _context->CleanStorage();
    Start();
}

void LoginPanel::ContinueDevGame() {
    Log::Plain("Continuing Dev Game. Mode={0}", Meta().Mode);
    Cheats().IsPlaytest = false;
    Start();
}

void LoginPanel::StartPlaytest() {
    Cheats().IsPlaytest = true;
    // A playtest runs on _backendMode, which is ClientValidate or Server, whatever the mode list
    // says. Storing it as well makes the list show it at the next start.
    ApplyMode(_backendMode);
    Store(GameModeKey, static_cast<int>(_backendMode));
}

void LoginPanel::NewPlaytestGame() {
    Log::Plain("Starting New Playtest Game. Mode={0}", EnumText(Cheats().PlaytestMode));
    // Has to come before the cleaning and the prefix below, because both go by the mode that is
    // set here.
    StartPlaytest();
    Cheats().IsShowName = true;
    _context->CleanStorage();
    PlayerPrefsStorage auth(_context->Preferences, JsonSerializator(Json::Defaults::LeaveOut),
                            Meta().AuthStoragePrefix());
    SocialService::SaveDefaultData(auth, false); // a tester's platform account stays out of it
    Start();
}

void LoginPanel::ContinuePlaytestGame() {
    Log::Plain("Continuing Playtest Game. Mode={0}", EnumText(Cheats().PlaytestMode));
    StartPlaytest();
    Start();
}

void LoginPanel::Start() {
    Object().SetActive(false); // a second click must not clean what the client has begun to use
    // The callback is moved out before it runs, so a second call of Start does nothing, and the
    // function stays alive even if it destroys this panel.
    if (auto callback = std::exchange(_callback, nullptr)) callback();
}

} // namespace Quarvel
