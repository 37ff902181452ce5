/*
 * Turns the command lists into one constant table and lets callers look a command up by name. A
 * row holds the name, the group, the parameters as text and a function that runs the command. That
 * function passes the JSON arguments to Call, which decodes them by the types in the command's
 * signature and then calls the module's function. Arguments are matched by position, and an
 * argument that can't be decoded throws before the command has started.
 */
#include "meta/commands/dispatcher.h"

#include <cmath>

#include "meta/commands/command_table.h"

namespace Quarvel::Meta {

namespace {

using Engine::JsonText;

// The general case, which serves strings and flags, takes only what the JSON reader accepts for
// the type. The specialisations below are more lenient or stricter, and have to be declared before
// Call uses them.
template<class T>
T Decode(const JsonText& argument) {
    return Engine::Json::Read<T>(argument.Text);
}

/// Whatever can pass for a number does: null is 0, a half goes to its even neighbour, a text is parsed.
template<>
int Decode(const JsonText& argument) {
    const std::string& text = argument.Text;
    if (text == "true" || text == "false") return text == "true";
    if (text.starts_with('"')) // by the rules for the keys of a map
        return Engine::Json::Read<std::map<int, bool>>('{' + text + ":true}").begin()->first;
    // 2.5 becomes 2 and 3.5 becomes 4, under the default rounding mode.
    double number = std::nearbyint(Engine::Json::Read<double>(text));
    // Checked after rounding and before the cast, which would be undefined for a value outside
    // int. 2147483647.4 still passes, while 2147483647.5 rounds up to 2147483648 and throws.
    if (number < std::numeric_limits<int>::min() || number > std::numeric_limits<int>::max())
        throw std::out_of_range("The argument " + text + " doesn't fit 32 bits");
    return static_cast<int>(number);
}

// Goes through int, so the enum accepts the same spellings: 2, 2.0 and "2" give the same value.
template<>
MatchModifierType Decode(const JsonText& argument) {
    return static_cast<MatchModifierType>(Decode<int>(argument));
}

// Null is refused explicitly, unlike for int, where it counts as 0.
template<>
std::vector<int> Decode(const JsonText& argument) {
    if (argument.Text == "null") throw std::invalid_argument("The argument null is no array");
    return Engine::Json::Read<std::vector<int>>(argument.Text);
}

// Both coordinates must be present, and other members are ignored. Each is decoded as an int by
// the rules above, so an x of 1.5 and a y of "3" give 2 and 3.
template<>
VectorData Decode(const JsonText& argument) {
    auto members = Engine::Json::Read<std::map<std::string, JsonText>>(argument.Text);
    if (!members.contains("x") || !members.contains("y"))
        throw std::invalid_argument("The argument " + argument.Text + " is no position");
    return {Decode<int>(members["x"]), Decode<int>(members["y"])};
}

// The parameter types are deduced from the function itself, so a changed signature changes the
// decoding with it. Surplus arguments are ignored, and the command's result is dropped.
template<class Result, class... Parameters>
void Call(Result (*operation)(Mechanics&, Parameters...), Mechanics& meta, const Arguments& args) {
    if (args.size() < sizeof...(Parameters)) throw std::out_of_range("The command has too few arguments");
    [[maybe_unused]] auto next = args.begin();
    // The braces guarantee evaluation from left to right, which the stepping iterator depends on;
    // parentheses wouldn't. The decayed types make the tuple own its strings and lists, so
    // references to them stay valid during the call.
    std::tuple<std::decay_t<Parameters>...> decoded{Decode<std::decay_t<Parameters>>(*next++)...}; // in order
    std::apply([&](const auto&... values) { operation(meta, values...); }, decoded);
}

// The lambda captures nothing and so converts to a plain function pointer, which a constant table
// can hold. The trailing comma separates the rows.
#define ROW(Group, Module, Name, Parameters)                                                                 \
    {#Name, CommandGroup::Group, Parameters,                                                                 \
     [](Mechanics& meta, const Arguments& args) { Call(Module::Name, meta, args); }},
// The parameters are made into text here, before ROW sees them, so that their commas don't split
// them into further arguments. Without parameters the text is empty.
#define PLAYER(Module, Result, Name, ...) ROW(Player, Module, Name, #__VA_ARGS__)
#define REMOTE(Module, Result, Name, ...) ROW(Remote, Module, Name, #__VA_ARGS__)
#define CHEAT(Module, Result, Name, ...) ROW(Cheat, Module, Name, #__VA_ARGS__)
#define TECH(Module, Result, Name, ...) ROW(Tech, Module, Name, #__VA_ARGS__)

constexpr CommandInfo Table[] = {META_PLAYER_COMMANDS(PLAYER) META_REMOTE_COMMANDS(REMOTE)
                                     META_CHEAT_COMMANDS(CHEAT) META_TECH_COMMANDS(TECH)};

} // namespace

std::span<const CommandInfo> AllCommands() {
    return Table;
}

// Searches from the start for the exact name, including its case. The name alone is compared, not
// the module, so it has to be unique across the four lists. An unknown name gives null; a pointer
// that is found stays valid, since the table is constant.
const CommandInfo* FindCommand(std::string_view name) {
    const CommandInfo* found = std::ranges::find(Table, name, &CommandInfo::Name);
    return found == std::end(Table) ? nullptr : found;
}

} // namespace Quarvel::Meta
