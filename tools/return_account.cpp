// Goes back to the account that the backend has refused last, once it would accept it again, and each further
// time to the one before. The client must not run on that folder:
//
//     build/play/tools_return_account ~/.local/share/quarvel
#include <iostream>

#include "engine/preferences/preferences.h"
#include "foundation/settings/settings_container.h"
#include "foundation/storage/player_prefs_storage.h"
#include "network/backend/auth_storage.h"

using namespace Quarvel;

int main(int count, char** words) {
    if (count != 2) return std::cerr << "Which data folder?\n", 2;
    const std::filesystem::path folder = words[1];
    const MetaSettings settings = SettingsContainer::Load("Online").Meta.value();
    Engine::Preferences preferences(folder / "Preferences");
    PlayerPrefsStorage storage(preferences, JsonSerializator(Engine::Json::Defaults::Write),
                               settings.AuthStoragePrefix());
    AuthStorage auth(storage, settings, Engine::SecretBox::WithKeyIn(folder));
    if (!auth.ReturnToRefused() || !preferences.Flush())
        return std::cerr << "No refused account is kept in " << folder << '\n', 1;
    std::cout << "The next start signs in as " << *auth.GetPlayerId() << '\n';
}
