// The commands of the program, with the words behind them. Each gives the exit code, and throws what its user
// did wrong.
#pragma once

#include "app/arguments.h"

namespace Quarvel {

/// Is the game. Where no window can be opened, it plays a match of bots as text.
int ClientCommand(const std::vector<std::string>& words);
/// Plays one match in this process.
int MatchCommand(const std::vector<std::string>& words);
/// Is the dedicated server of one match.
int ServeCommand(const std::vector<std::string>& words);
/// Plays on the server of another process.
int JoinCommand(const std::vector<std::string>& words);

} // namespace Quarvel
