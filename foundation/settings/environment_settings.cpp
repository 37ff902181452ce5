/*
 * Lays one environment's values over settings records that are already loaded. The client side
 * patches a whole container, the server side one record per call. An assignment that runs replaces
 * what the target held, even with an empty or default value.
 */
#include "foundation/settings/environment_settings.h"

#include "foundation/settings/settings_container.h"

namespace Quarvel {

void ClientEnvironmentSettings::Patch(SettingsContainer& container) const {
    if (container.Version) container.Version->Environment = Environment;
    if (container.Meta) container.Meta->Address = MetaServerUrl;
    if (container.Plugin) container.Plugin->Settings.Amazon.Common.Credentials = Credentials;
    if (container.Cheats) {
        container.Cheats->ShowLoginPanel = ShowLoginPanel;
        container.Cheats->EnableCheats = EnableCheats;
    }
}

// Returns itself, so that both server patches can be chained.
const ServerEnvironmentSettings& ServerEnvironmentSettings::PatchPlugin(PluginSettings& settings) const {
    settings.Settings.Amazon.Common.Credentials = Credentials;
    return *this;
}

const ServerEnvironmentSettings& ServerEnvironmentSettings::PatchServer(ServerMatchSettings& settings) const {
    settings.Credentials = Credentials;
    settings.IsEnableCheats = IsEnableCheats;
    return *this;
}

} // namespace Quarvel
