/*
 * Turns a command and its arguments into readable text, the arguments by unwrapping their raw JSON
 * rather than parsing it.
 */
#include "meta/engine/command_data.h"

#include <fmt/format.h>

namespace Quarvel::Meta {

std::string CommandData::ToString() const {
    return fmt::format("Time: {0}, CommandId: {1}, NameCommand: {2}, Args: {3}, StateHash: [{4}]", Time,
                       CommandId, NameCommand, JoinArguments(Args, ", "),
                       StateHash.empty() ? "not changed" : fmt::format("{}", fmt::join(StateHash, " ")));
}

std::string JoinArguments(std::span<const Engine::JsonText> args, std::string_view separator) {
    std::vector<std::string_view> texts;
    for (const Engine::JsonText& argument : args) {
        std::string_view text = argument.Text;
        // Only the outer quotes go; escapes within stay as written. Joined with ", ", the
        // arguments "abc", true and null give abc, True and an empty last place.
        if (text.size() >= 2 && text.starts_with('"'))
            text = text.substr(1, text.size() - 2);
        else if (text == "true")
            text = "True";
        else if (text == "false")
            text = "False";
        else if (text == "null")
            text = "";
        texts.push_back(text);
    }
    return fmt::format("{}", fmt::join(texts, separator));
}

} // namespace Quarvel::Meta
