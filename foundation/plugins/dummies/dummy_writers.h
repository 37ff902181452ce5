// The emulated providers that keep what they are handed in files, in the editor only. They write once a
// second, and when they go.
#pragma once

#include <mutex>

#include "foundation/plugins/plugin_host.h"
#include "foundation/plugins/providers.h"
#include "foundation/settings/plugin_settings.h"

namespace Quarvel {

/// Logs events; those of the plug-in that the settings name are summed up into the rows of tables instead.
class DummyAnalyticProvider final : public IAnalyticProvider {
public:
    using Settings = DummyPluginSettings::AnalyticSettings;

    DummyAnalyticProvider(PluginType type, Settings settings, const PluginHost& host);
    ~DummyAnalyticProvider() override { Flush(); }

    void SendEvent(const std::string& eventId, const AnalyticValues& statParam) override;
    void SetUserProperty(const std::string& propertyId, const AnalyticObject& value) override;

private:
    void AddToRow(const AnalyticValues& values);
    void Flush();

    Settings _settings;
    std::filesystem::path _folder;
    Engine::OrderedMap<std::string, AnalyticValues> _rows;
    AnalyticValues _userProperties;
    Engine::Task<> _writer;
};

/// Keeps the "message" of each record as a line of this run's file.
class DummySenderProvider final : public ISenderProvider {
public:
    DummySenderProvider(PluginType type, const DummyPluginSettings::SenderSettings& settings,
                        const PluginHost& host);
    ~DummySenderProvider() override { Flush(); }

    void Send(AnalyticValues message) override;

private:
    void Flush();

    std::filesystem::path _file; ///< empty outside the editor
    bool _hasFailed = false;
    std::mutex _lock;
    std::string _pending;
    Engine::Task<> _writer;
};

} // namespace Quarvel
