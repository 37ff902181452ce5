/*
 * Flattens the typed parameter lists of an event into one map with snake-case keys and hands it to
 * the providers in turn.
 */
#include "network/match/server_analytic_system.h"

#include "engine/core/log.h"

namespace Quarvel {

namespace {

std::string SnakeName(auto value) {
    return Engine::SnakeCase(Engine::EnumText(value));
}

AnalyticValues RawEvent(const AnalyticEvent::Params& params) {
    AnalyticValues values;
    // The lists share one map, so a key that occurs in two of them keeps the later value.
    auto add = [&](const auto& list, auto convert) {
        for (const auto& [key, value] : list)
            values[SnakeName(key)] = convert(value);
    };
    add(params.ParamsBool, std::identity());
    add(params.ParamsFloat, std::identity());
    add(params.ParamsInt, std::identity());
    add(params.ParamsObject, WithEnumAsName);
    add(params.ParamsEntity, ToText);

    std::vector<std::string> sources;
    std::ranges::transform(params.SourcesConcat, std::back_inserter(sources), ToText);
    // Sources "a" and "b" become "a_b". Without sources the key is still there, with an empty
    // text.
    values[SnakeName(AnalyticDynamicParamObject::SourceConcat)] = fmt::format("{0}", fmt::join(sources, "_"));
    return values;
}

} // namespace

// Installed after the providers are created, so the first event already finds them.
ServerAnalyticSystem::ServerAnalyticSystem(const ProviderFactory& providerFactory)
    : _systems(providerFactory.Create<IAnalyticProvider>()),
      _installed(AnalyticHandler::SetAnalyticSystem(*this)) {}

void ServerAnalyticSystem::SendEvent(const AnalyticEvent& event) {
    Engine::Log::Guard([&] {
        AnalyticValues values = RawEvent(*event.Lists);
        for (auto [plugin, provider] : _systems)
            provider->SendEvent(SnakeName(event.Type), values);
    });
}

} // namespace Quarvel
