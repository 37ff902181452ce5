/*
 * Turns the plug-in settings into owned providers and looks them up by kind and plug-in. Build
 * first makes the providers, creating each vendor factory when it is first needed, then starts the
 * factories side by side and lastly calls Init on the providers. _providers owns the objects,
 * while _tables only points to them; a service that fails to start leaves the tables, but its
 * providers live on until the destructor. Single and Concrete read the tables and fall back to a
 * new emulated provider.
 */
#include "foundation/plugins/provider_factory.h"

#include <fmt/format.h>

#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "foundation/plugins/dummies/dummy_providers.h"

namespace Quarvel {

namespace {

using Engine::EnumText;

// A plug-in without a row here can only be emulated, since MakeReal throws for it.
constexpr std::pair<PluginType, MakePluginFactory*> Vendors[] = {
    {PluginType::Engine, MakeEngineFactory},         {PluginType::Amazon, MakeAmazonFactory},
    {PluginType::Vantrel, MakeVantrelFactory},       {PluginType::Amplitude, MakeAmplitudeFactory},
    {PluginType::AppsFlyer, MakeAppsFlyerFactory},   {PluginType::Facebook, MakeFacebookFactory},
    {PluginType::GooglePlay, MakeGooglePlayFactory}, {PluginType::Apple, MakeAppleFactory}};

/// False when the body has thrown, which is reported.
bool Try(PluginType type, Engine::FunctionRef<void()> body) {
    try {
        body();
        return true;
    } catch (const std::exception& exception) {
        PluginHandlerUtility::Error(exception, type);
        return false;
    }
}

} // namespace

ProviderFactory::ProviderFactory(PluginSettings settings, PluginHost host)
    : _settings(std::move(settings)), _host(std::move(host)) {}

ProviderFactory::~ProviderFactory() {
    // Newest first, and before the members go, so that each provider is destroyed while its
    // factory, the settings and the host still exist.
    while (!_providers.empty())
        _providers.pop_back();
}

Engine::Task<> ProviderFactory::Build(bool isLazyInit) {
    MakeProviders();
    if (isLazyInit) co_return;
    std::vector<Engine::Task<>> starts;
    // Calling InitPlugin already sets it running, so the time limits overlap: two services that
    // hang cost about 10 seconds together, not 20.
    for (const auto& [type, factory] : _factories)
        starts.push_back(InitPlugin(type));
    for (Engine::Task<>& start : starts)
        co_await start;
    for (const auto& provider : _providers)
        Try(provider->Plugin, [&] { provider->Init(); });
}

void ProviderFactory::MakeProviders() {
    // A later entry replaces an earlier one of its kind or plug-in, and takes its place in the order.
    Engine::OrderedMap<ProviderType, Engine::OrderedMap<PluginType, bool>> isEmulated;
    for (const auto& entry : _settings.Providers) {
        auto& plugins = isEmulated[entry.Provider] = {};
        for (const auto& plugin : entry.Plugins)
            plugins[plugin.Plugin] = _host.IsEditor ? plugin.IsDummyEditor : plugin.IsDummyDevice();
    }
    for (const auto& [kind, plugins] : isEmulated) {
        // Made before its providers, so a kind whose plug-ins all fail still has an empty table,
        // and Create returns an empty map rather than throwing.
        Table& table = _tables[kind];
        for (const auto& [type, isDummy] : plugins) {
            Try(type, [&] {
                IPluginProvider& provider = isDummy ? MakeDummy(kind, type) : MakeReal(kind, type);
                table[type] = &provider;
            });
        }
    }
}

IPluginProvider& ProviderFactory::MakeReal(ProviderType kind, PluginType type) {
    if (!_factories.contains(type)) {
        auto vendor = std::ranges::find(Vendors, type, [](const auto& row) { return row.first; });
        if (vendor == std::end(Vendors))
            throw std::out_of_range(fmt::format("Factory for {0} is not implemented", EnumText(type)));
        // The right side runs first; a maker that throws leaves no null entry for a later kind to
        // find.
        _factories[type] = vendor->second(_settings.Settings, _host);
    }
    // One factory serves each kind its plug-in is listed for. It stays even if it returns null
    // here, and Build still starts it.
    auto provider = _factories.at(type)->Create(kind);
    if (!provider)
        throw std::out_of_range(fmt::format("{0} has no provider for {1}", EnumText(type), EnumText(kind)));
    // Growth of the vector moves the pointers, not the providers, so the addresses in _tables stay
    // valid.
    return *_providers.emplace_back(std::move(provider));
}

IPluginProvider& ProviderFactory::MakeDummy(ProviderType kind, PluginType type) {
    return *_providers.emplace_back(MakeDummyProvider(kind, type, _settings.Dummy, _host));
}

Engine::Task<> ProviderFactory::InitPlugin(PluginType type) {
    try {
        Engine::Task<bool> start = _factories.at(type)->Init();
        if (!start.Done()) co_await Engine::WhenAny(start, Engine::MainLoop().AfterRealTime(InitTimeout));
        // Thrown to reach the handler below, which reports it; the plug-in then leaves the tables
        // like any other failed one.
        if (!start.Done()) throw std::runtime_error("The plugin hasn't started in time");
        bool isUp = co_await start;
        if (isUp) co_return;
    } catch (const std::exception& exception) {
        PluginHandlerUtility::Error(exception, type);
    }
    // The plug-in goes from each kind's table, even where its entry is an emulated one.
    for (auto& [kind, table] : _tables)
        table.erase(type);
}

Engine::Task<> ProviderFactory::Drain(double seconds) {
    // Made once outside the loop, so the limit covers the whole wait; with nothing unsent, no
    // frame passes.
    Engine::Signal<> end = Engine::MainLoop().AfterRealTime(seconds);
    while (!end.Done() && std::ranges::any_of(_providers, &IPluginProvider::HasUnsent))
        co_await Engine::MainLoop().NextFrame();
}

IPluginProvider& ProviderFactory::Single(ProviderType kind, const std::string& contract) {
    const Table& table = _tables.at(kind);
    if (table.size() == 1) return *table.begin()->second;
    std::string text =
        fmt::format("No single plugin for providerType = {0}. count plugins = {1}", contract, table.size());
    ErrorHandler::HandleError(ErrorHandler::Create(text), "");
    return MakeDummy(kind, PluginType::None);
}

IPluginProvider& ProviderFactory::Concrete(ProviderType kind, PluginType type, const std::string& contract) {
    if (_tables.contains(kind) && _tables.at(kind).contains(type)) return *_tables.at(kind).at(type);
    std::string text = fmt::format("No plugin type = {0} for providerType = {1}", EnumText(type), contract);
    ErrorHandler::HandleError(ErrorHandler::Create(text), "");
    return MakeDummy(kind, type);
}

} // namespace Quarvel
