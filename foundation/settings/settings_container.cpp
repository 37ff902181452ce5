#include "foundation/settings/settings_container.h"

#include "engine/scenes/assets.h"

namespace Quarvel {

SettingsContainer SettingsContainer::Load() {
    namespace Assets = Engine::Assets;
    SettingsContainer container{
        .Version = Assets::Read<VersionSettings>("Settings/VersionSettings"),
        .MatchShared = Assets::Read<SharedMatchSettings>("Settings/Match/SharedMatchSettings"),
        .MatchClient = Assets::Read<ClientMatchSettings>("Settings/Match/ClientMatchSettings"),
        .MatchServer = Assets::Read<ServerMatchSettings>("Settings/Match/ServerMatchSettings"),
        .Meta = Assets::Read<MetaSettings>("Settings/Meta/MetaSettings"),
        .Log = Assets::Read<HandlerSettings>("Settings/Client/HandlerSettings"),
        .Plugin = Assets::Read<PluginSettings>("Settings/Client/PluginSettings"),
        .Services = Assets::Read<ServicesSettings>("Settings/Client/ServicesSettings"),
        .Cheats = Assets::Read<CheatSettings>("Settings/Debug/CheatSettings"),
        .Emulate = Assets::Read<EmulateSettings>("Settings/Debug/EmulateSettings"),
    };
    if (auto environment = Assets::Read<ClientEnvironmentSettings>("Settings/Client/EnvironmentSettings"))
        environment->Patch(container);
    return container;
}

} // namespace Quarvel
