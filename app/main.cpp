/*
 * Finds the command that the first word names and hands it the words behind. No words, or a dash
 * at the start of the first, mean the game itself. Commands tell failure by exceptions, which end
 * here as one line on the error stream: exit code 2 for words that were wrong, 1 for other errors.
 */
#include <algorithm>
#include <iostream>
#include <stdexcept>

#include "app/commands.h"

using namespace Quarvel;

namespace {

constexpr auto Help =
    R"(quarvel: two teams of heroes fight for a point, or for gems. ./play builds it and takes the same words.

  quarvel                      starts the game
      --data FOLDER            where progress and preferences are kept (~/.local/share/quarvel)
      --settings NAME          lays a folder of content/Settings over the settings: Online, Development
      --scene NAME             plays a level at once, or shows a tool: Arena, DialogEditor, Showcase
      --size 1280x720          of the window

  quarvel match                plays one match in this process
      --start FILE             its start record, one of content/Matches (Arena.json)
      --seed N                 makes it repeatable
      --fast                   as fast as the machine can
      --transport ROAD         how the players hear of it: local, loopback or udp
      --result FILE            writes the result, as JSON

  quarvel serve                is a dedicated server of one match
      -port N                  where players join (8080)
      --queue URL              the cloud queue that gets the result, too
      --start FILE, --result FILE

  quarvel join HOST:PORT       plays on a server, without pictures
      --player N               as which player of the start record (1); a bot makes room
      --start FILE             the same record as the server's

  Each takes -logFile FILE, too.
)";

int Run(std::vector<std::string> words) {
    const std::map<std::string, int (*)(const std::vector<std::string>&)> commands{
        {"match", MatchCommand}, {"serve", ServeCommand}, {"join", JoinCommand}};
    // --help and -h count wherever they stand, so "match --help" gets the help before MatchCommand
    // can refuse the option. A plain "help" counts as the first word alone, as it may be a value
    // elsewhere.
    bool wantsHelp = std::ranges::count(words, "--help") || std::ranges::count(words, "-h") ||
                     (!words.empty() && words[0] == "help");
    if (wantsHelp) {
        std::cout << Help;
        return 0;
    }
    // Has to come before the lookup, which needs a first word. The game gets its words uncut,
    // since its first one is already an option.
    if (words.empty() || words[0].starts_with("-")) return ClientCommand(words);
    auto command = commands.find(words[0]);
    if (command == commands.end()) throw std::invalid_argument("there is no command " + words[0]);
    // Cuts off the command's own name, which the command would otherwise find among its positional
    // words.
    return command->second({words.begin() + 1, words.end()});
}

} // namespace

int main(int count, char** words) {
    try {
        return Run({words + 1, words + count});
    } catch (const std::invalid_argument& error) {
        std::cerr << "quarvel: " << error.what() << "\nquarvel --help tells what it can do\n";
        return 2;
    } catch (const std::exception& error) {
        std::cerr << "quarvel: " << error.what() << "\n";
        return 1;
    }
}
