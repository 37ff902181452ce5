/*
 * Builds the tab of the player's commands: each row of the command table goes through
 * ADD_COMMAND_LINE, and the text of its argument list is cut into parameter names.
 */
#include "devtools/cheats/command_lines.h"

#include "devtools/cheats/cheat_tabs.h"
#include "meta/logic/client_meta_facade.h"

namespace Quarvel {

std::vector<OperationParameter> ParametersOf(std::string_view declaration) {
    std::vector<OperationParameter> parameters;
    for (std::size_t start = 0; start < declaration.size();) {
        std::size_t end = std::min(declaration.find(',', start), declaration.size());
        // The name follows the last space before the comma: in "int roadId, bool isPremium" the
        // comma is at 10 and the space at 3, so characters 4 to 9 give roadId. An empty
        // declaration gives no parameters.
        std::size_t name = declaration.rfind(' ', end) + 1;
        parameters.push_back({std::string(declaration.substr(name, end - name))});
        start = end + 1;
    }
    return parameters;
}

OperationList CommandCheats(DependencyManager& services) {
    // The macro below relies on the names `commands` and `tab`. The lines keep references to the
    // commands, so the facade must outlive them.
    const Meta::Commands& commands = services.Resolve<Meta::ClientMetaFacade>().Commands();
    OperationList tab;
    META_PLAYER_COMMANDS(ADD_COMMAND_LINE)
    return tab;
}

} // namespace Quarvel
