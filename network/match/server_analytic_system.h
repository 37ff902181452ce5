// The analytics of a dedicated server: while this lives, every event goes to every analytics plug-in, under
// the names that the enums give.
#pragma once

#include "foundation/plugins/provider_factory.h"

namespace Quarvel {

class ServerAnalyticSystem final : public IAnalyticSystem {
public:
    /// The factory is built, and outlives it.
    explicit ServerAnalyticSystem(const ProviderFactory& providerFactory);

    void SendEvent(const AnalyticEvent& event) override;

private:
    Engine::OrderedMap<PluginType, IAnalyticProvider*> _systems;
    Engine::Subscription _installed;
};

} // namespace Quarvel
