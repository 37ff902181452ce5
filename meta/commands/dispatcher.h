// Commands by name, with their arguments as JSON: how the server replays them, and how tools list them.
#pragma once

#include "meta/engine/command_data.h"

namespace Quarvel::Meta {

struct Mechanics;

enum class CommandGroup { Player, Remote, Cheat, Tech };

struct CommandInfo {
    std::string_view Name;
    CommandGroup Group;
    std::string_view Parameters; // as declared: "int roadId, bool isPremium"
    /// Throws for arguments that are too few or of the wrong kind; further ones are ignored.
    void (*Run)(Mechanics& meta, const Arguments& args);
};

std::span<const CommandInfo> AllCommands();
/// Null for a name that no command has.
const CommandInfo* FindCommand(std::string_view name);

} // namespace Quarvel::Meta
