// Emulated adverts. Where the settings say so, the developer decides whether one loads, and whether it was
// watched.
#pragma once

#include "foundation/plugins/providers.h"
#include "foundation/settings/plugin_settings.h"

namespace Quarvel {

class DummyAdvertisingProvider final : public IAdvertisingProvider {
public:
    using Settings = DummyPluginSettings::AdvertisingSettings;

    DummyAdvertisingProvider(PluginType type, Settings settings)
        : IAdvertisingProvider(type), _settings(std::move(settings)) {}

    void InitItems(std::vector<std::string> ids) override { _loads.Start(Load(std::move(ids))); }
    std::unique_ptr<IAdRewardItem> GetReward(const std::string& id) override;

private:
    Engine::Task<> Load(std::vector<std::string> ids);

    Settings _settings;
    Engine::TaskScope _loads;
};

} // namespace Quarvel
