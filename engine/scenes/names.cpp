/*
 * Puts values in place of the names that begin with a dollar sign in a JSON text. ReplaceNames
 * goes from one quoted text to the next and hands each to ReplaceInText, or to MembersOf when it
 * is the value of a "Style" key; both get their values from TakeValue. That looks in the given
 * values first, then in the theme. The theme's own entries go through ReplaceNames as they are
 * read, so these functions call each other in a circle.
 */
#include "engine/scenes/names.h"

#include <fmt/format.h>

#include "engine/core/text_files.h"
#include "engine/scenes/assets.h"

namespace Engine {

namespace {

bool StartsName(std::string_view text) {
    return text.size() > 1 && text[0] == '$' && text[1] >= 'A' && text[1] <= 'Z';
}

std::string_view TakeWord(std::string_view& text) {
    auto end = std::find_if(text.begin(), text.end(), [](unsigned char c) { return !std::isalnum(c); });
    std::string_view word(text.begin(), end);
    text.remove_prefix(word.size());
    return word;
}

/// Of the present content folder. An entry may use those before it.
const NamedValues& ThemeValues() {
    static auto& byFolder = *new std::map<std::filesystem::path, NamedValues>;
    // Entered in the map before the file is read: ReplaceNames below comes back here, finds the
    // folder known and sees the entries done so far.
    auto [known, isNew] = byFolder.try_emplace(Assets::Root());
    NamedValues& values = known->second;
    if (!isNew) return values;
    auto text = ReadText(Assets::Root() / "Theme.json");
    if (!text) return values;
    for (const auto& [name, value] : Json::Read<NamedValues>(*text)) {
        // A name that refers to itself or to a later entry isn't in values yet, so it throws as
        // unknown.
        std::string replaced = ReplaceNames(value.Text);
        values[name].Text = std::move(replaced);
    }
    return values;
}

/// Takes "$Name.Member" from the front of the text and gives its value.
std::string TakeValue(std::string_view& text, const NamedValues& given) {
    text.remove_prefix(1);
    std::string name(TakeWord(text));
    const NamedValues& values = given.contains(name) ? given : ThemeValues();
    if (!values.contains(name)) throw std::runtime_error("nothing is named $" + name);
    std::string value = values.at(name).Text;
    // A dot counts as a step only while the value is an object: with Sun as {"Top":3}, "$Sun.Top"
    // gives 3, while the dot after a plain "$Ink." stays in the text.
    while (value.starts_with('{') && text.starts_with('.')) {
        text.remove_prefix(1);
        std::string member(TakeWord(text));
        auto members = Json::Read<NamedValues>(value);
        if (!members.contains(member)) throw std::runtime_error(fmt::format("${0} has no {1}", name, member));
        value = members.at(member).Text;
    }
    return value;
}

/// A text that is one name becomes its value, of whatever kind; names within a longer text become words.
std::string ReplaceInText(std::string_view text, const NamedValues& given) {
    std::string result = "\"";
    while (!text.empty()) {
        if (!StartsName(text)) {
            result += text.front();
            text.remove_prefix(1);
            continue;
        }
        std::string value = TakeValue(text, given);
        // Nothing stands before or after the name, so the value replaces the quotes too: "$Size"
        // becomes 4, but "$Size px" becomes "4 px".
        if (result.size() == 1 && text.empty()) return value;
        result += value.starts_with('"') ? value.substr(1, value.size() - 2) : value;
    }
    return result + '"';
}

/// The members of the objects that "$Key $Sun" names, but for those that are objects themselves.
std::string MembersOf(std::string_view names, const NamedValues& given) {
    std::string members;
    while (StartsName(names)) {
        for (const auto& [key, value] : Json::Read<NamedValues>(TakeValue(names, given))) {
            if (value.Text.starts_with('{')) continue;
            members += fmt::format("{0}\"{1}\":{2}", members.empty() ? "" : ",", key, value.Text);
        }
        if (names.starts_with(' ')) names.remove_prefix(1);
    }
    if (!names.empty() || members.empty()) throw std::runtime_error("a style names objects with members");
    return members;
}

} // namespace

std::string ReplaceNames(std::string_view json, const NamedValues& given) {
    if (json.find('$') == json.npos) return std::string(json);
    std::string result;
    std::size_t styleKey = result.npos; // where the last text stands in the result, if it was "Style"
    for (std::size_t start; (start = json.find('"')) != json.npos;) {
        std::size_t end = start + 1;
        // A backslash takes the next character with it, so an escaped quote doesn't end the text.
        while (end < json.size() && json[end] != '"')
            end += json[end] == '\\' ? 2 : 1;
        if (end >= json.size()) break; // whoever reads the text reports that
        std::string_view before = json.substr(0, start), text = json.substr(start + 1, end - start - 1);
        json.remove_prefix(end + 1);

        // Between the key and this text stand a colon and white space, so it is the value of
        // "Style" and not, say, the next text of an array.
        bool isStyle = styleKey != result.npos && before.find(':') != before.npos &&
                       before.find_first_not_of(": \t\r\n") == before.npos && StartsName(text);
        if (isStyle) {
            // Cuts the key off again; the colon in before was never added. {"Style":"$Key","X":1}
            // becomes the members of Key and then X, within the same braces.
            result.resize(std::exchange(styleKey, result.npos));
            result += MembersOf(text, given);
            continue;
        }
        result += before;
        styleKey = text == "Style" ? result.size() : result.npos;
        result += ReplaceInText(text, given);
    }
    return result += json;
}

std::optional<std::string> Theme::Find(std::string_view name) {
    const NamedValues& values = ThemeValues();
    auto value = values.find(std::string(name));
    return value == values.end() ? std::nullopt : std::optional(value->second.Text);
}

} // namespace Engine
