/*
 * Builds the client's settings in layers. Each record is read from its asset, then the overlay's
 * file is read over it, and at the end the environment settings are patched in. For the fields
 * that Patch writes, the environment therefore wins even over the overlay.
 */
#include "foundation/settings/settings_container.h"

#include "engine/scenes/assets.h"

namespace Quarvel {

namespace {

template<class T>
std::optional<T> ReadSettings(const std::string& path, const std::string& overlay) {
    std::optional<T> settings = Engine::Assets::Read<T>("Settings/" + path);
    // An overlay changes a record but can't supply one whose base asset is absent. Its folder is
    // flat: with the overlay "Dev", "Match/SharedMatchSettings" is sought as
    // "Settings/Dev/SharedMatchSettings". For a path without a slash, rfind gives npos, and adding
    // 1 wraps to 0, so the whole name is kept.
    if (settings && !overlay.empty())
        Engine::Assets::Read("Settings/" + overlay + "/" + path.substr(path.rfind('/') + 1),
                             Engine::TypeOf<T>, &*settings);
    return settings;
}

} // namespace

SettingsContainer SettingsContainer::Load(const std::string& overlay) {
    if (!overlay.empty() && !std::filesystem::is_directory(Engine::Assets::Root() / "Settings" / overlay))
        throw std::invalid_argument("there are no settings called " + overlay);
    SettingsContainer container{
        .Version = ReadSettings<VersionSettings>("VersionSettings", overlay),
        .MatchShared = ReadSettings<SharedMatchSettings>("Match/SharedMatchSettings", overlay),
        .MatchClient = ReadSettings<ClientMatchSettings>("Match/ClientMatchSettings", overlay),
        .MatchServer = ReadSettings<ServerMatchSettings>("Match/ServerMatchSettings", overlay),
        .Meta = ReadSettings<MetaSettings>("Meta/MetaSettings", overlay),
        .Log = ReadSettings<HandlerSettings>("Client/HandlerSettings", overlay),
        .Plugin = ReadSettings<PluginSettings>("Client/PluginSettings", overlay),
        .Services = ReadSettings<ServicesSettings>("Client/ServicesSettings", overlay),
        .Cheats = ReadSettings<CheatSettings>("Debug/CheatSettings", overlay),
        .Emulate = ReadSettings<EmulateSettings>("Debug/EmulateSettings", overlay),
    };
    // Has to follow the filling of the container, because Patch skips empty records.
    if (auto environment = ReadSettings<ClientEnvironmentSettings>("Client/EnvironmentSettings", overlay))
        environment->Patch(container);
    return container;
}

} // namespace Quarvel
