// One outside service: its factory starts it, and makes its real providers. Each stands in a file of its own
// in vendors/.
#pragma once

#include "foundation/plugins/plugin_host.h"
#include "foundation/plugins/providers.h"
#include "foundation/settings/plugin_settings.h"

namespace Quarvel {

class IPluginFactory {
public:
    virtual ~IPluginFactory() = default;
    /// Whether the service can be used.
    virtual Engine::Task<bool> Init() = 0;
    /// Null for a kind that the service doesn't serve. Providers are made before Init, and go before their
    /// factory.
    virtual std::unique_ptr<IPluginProvider> Create(ProviderType provider) = 0;
};

/// Settings and host outlive what is made of them.
using MakePluginFactory = std::unique_ptr<IPluginFactory>(const RemotePluginSettings&, const PluginHost&);
MakePluginFactory MakeEngineFactory, MakeAmazonFactory, MakeVantrelFactory, MakeAmplitudeFactory,
    MakeAppsFlyerFactory, MakeFacebookFactory, MakeGooglePlayFactory, MakeAppleFactory;

// What all services write to the log.

/// The end of Init for a service that can't be had here.
bool Unavailable(PluginType plugin, std::string_view reason);
/// Runs the body between the lines "WHAT. StartProcess" and "WHAT. FinishProcess".
void Traced(PluginType plugin, const std::string& what, Engine::FunctionRef<void()> body);

} // namespace Quarvel
