/*
 * Log lines shared by the plug-in factories: a warning for a service that is off, and a pair of
 * traces around a step.
 */
#include "foundation/plugins/plugin_factory.h"

#include <fmt/format.h>

#include "foundation/logging/module_logs.h"

namespace Quarvel {

bool Unavailable(PluginType plugin, std::string_view reason) {
    PluginHandlerUtility::Warning(fmt::format("The plugin is switched off: {0}", reason), plugin);
    return false;
}

void Traced(PluginType plugin, const std::string& what, Engine::FunctionRef<void()> body) {
    PluginHandlerUtility::Trace(what + ". StartProcess", plugin);
    // If the body throws, the FinishProcess line is left out.
    body();
    PluginHandlerUtility::Trace(what + ". FinishProcess", plugin);
}

} // namespace Quarvel
