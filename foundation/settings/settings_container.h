// All settings of the client, loaded once at its start.
#pragma once

#include <optional>

#include "foundation/logging/handler_settings.h"
#include "foundation/settings/development_settings.h"
#include "foundation/settings/environment_settings.h"
#include "foundation/settings/match_settings.h"
#include "foundation/settings/meta_settings.h"
#include "foundation/settings/plugin_settings.h"
#include "foundation/settings/services_settings.h"

namespace Quarvel {

/// A record whose asset a build comes without is empty.
struct SettingsContainer {
    std::optional<VersionSettings> Version;
    std::optional<SharedMatchSettings> MatchShared;
    std::optional<ClientMatchSettings> MatchClient;
    std::optional<ServerMatchSettings> MatchServer;
    std::optional<MetaSettings> Meta;
    std::optional<HandlerSettings> Log;
    std::optional<PluginSettings> Plugin;
    std::optional<ServicesSettings> Services;
    std::optional<CheatSettings> Cheats;
    std::optional<EmulateSettings> Emulate;

    /// The assets, changed as the client's environment asks. The overlay is a folder of content/Settings
    /// whose files have the last word over those of the same name.
    static SettingsContainer Load(const std::string& overlay = {});
};

} // namespace Quarvel
