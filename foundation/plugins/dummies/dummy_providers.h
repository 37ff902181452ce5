// The emulated providers, which stand in for outside services during development: they answer from their
// settings, and write to the log or to files.
#pragma once

#include "foundation/plugins/plugin_host.h"
#include "foundation/plugins/providers.h"
#include "foundation/settings/plugin_settings.h"

namespace Quarvel {

/// It answers `type` as its plug-in. Settings and host outlive it. Throws for a kind that doesn't exist.
std::unique_ptr<IPluginProvider> MakeDummyProvider(ProviderType kind, PluginType type,
                                                   const DummyPluginSettings& settings,
                                                   const PluginHost& host);

} // namespace Quarvel
