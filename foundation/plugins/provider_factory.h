// Makes the providers that the settings list, real or emulated, owns them, and hands them out by contract:
//
//     ProviderFactory plugins(settings, host);
//     co_await plugins.Build();
//     for (auto [plugin, provider] : plugins.Create<IAnalyticProvider>()) ...
#pragma once

#include "engine/core/type_name.h"
#include "foundation/plugins/plugin_factory.h"

namespace Quarvel {

class ProviderFactory {
public:
    /// A service that hasn't started after this many seconds has failed.
    static constexpr double InitTimeout = 10;

    ProviderFactory(PluginSettings settings, PluginHost host);
    ProviderFactory(const ProviderFactory&) = delete;
    ~ProviderFactory();

    /// Once. It never fails: a plug-in that can't be made or started is reported and left out. A lazy build
    /// starts nothing.
    Engine::Task<> Build(bool isLazyInit = false);
    /// For the end of the program: waits until the providers have sent what they hold, at most this long.
    Engine::Task<> Drain(double seconds);

    /// All providers of T's kind, in the order of the settings. Throws when those don't list the kind.
    template<class T>
    Engine::OrderedMap<PluginType, T*> Create() const {
        Engine::OrderedMap<PluginType, T*> providers;
        for (auto [plugin, provider] : _tables.at(T::Kind))
            providers[plugin] = static_cast<T*>(provider);
        return providers;
    }
    // Where the settings fall short of these two, that is reported and a new emulated provider stands in.
    template<class T>
    T& CreateSingle() {
        return static_cast<T&>(Single(T::Kind, Engine::TypeName<T>()));
    }
    template<class T>
    T& CreateConcrete(PluginType type) {
        return static_cast<T&>(Concrete(T::Kind, type, Engine::TypeName<T>()));
    }

private:
    using Table = Engine::OrderedMap<PluginType, IPluginProvider*>;

    void MakeProviders();
    IPluginProvider& MakeReal(ProviderType kind, PluginType type);
    IPluginProvider& MakeDummy(ProviderType kind, PluginType type);
    Engine::Task<> InitPlugin(PluginType type);
    IPluginProvider& Single(ProviderType kind, const std::string& contract);
    IPluginProvider& Concrete(ProviderType kind, PluginType type, const std::string& contract);

    PluginSettings _settings;
    PluginHost _host;
    Engine::OrderedMap<PluginType, std::unique_ptr<IPluginFactory>> _factories;
    std::vector<std::unique_ptr<IPluginProvider>> _providers;
    Engine::OrderedMap<ProviderType, Table> _tables;
};

} // namespace Quarvel
