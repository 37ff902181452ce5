/*
 * Turns text with tags into a flat list of letters, each carrying its own colour, size, weight and
 * link. Parse walks the text once and offers bracketed pieces to TagReader, which keeps the open
 * tags in a stack and stamps them onto the letters added after them. A refused piece is added
 * letter by letter instead. The stack holds views into the parsed text, so a reader must not
 * outlive it.
 */
#include "engine/text/markup.h"

#include "engine/core/parse_number.h"
#include "engine/scenes/names.h"
#include "engine/text/utf8.h"

namespace Engine::Text {

namespace {

// The plain names win over the theme's, and FromHex is asked last. A theme value counts only when
// it is a JSON string.
std::optional<Color> ColorCalled(std::string_view name) {
    static constexpr std::pair<std::string_view, std::uint32_t> plain[] = {
        {"white", 0xFFFFFF}, {"black", 0},   {"red", 0xFF0000},
        {"green", 0x00FF00}, {"blue", 0xFF}, {"yellow", 0xFFFF00}};
    for (auto [known, rgb] : plain) {
        if (name == known) return Color::Hex(rgb);
    }
    if (std::optional<std::string> json = Theme::Find(name); json && json->starts_with('"'))
        return Color::Parse(json->substr(1, json->size() - 2));
    return Color::FromHex(name);
}

class TagReader {
public:
    explicit TagReader(Markup& markup) : _markup(markup) {}

    void Add(char32_t character, int icon = -1) {
        Letter letter{.Character = character, .Icon = icon};
        // From the outermost tag to the innermost, so that the inner colour or size wins.
        for (const Tag& tag : _open) {
            if (tag.Name == "b") letter.IsBold = true;
            if (tag.Name == "uppercase") letter.Character = ToUpper(character);
            if (tag.Name == "color") letter.Color = tag.Sets.Color;
            if (tag.Name == "size") letter.Size = tag.Sets.Size;
            if (tag.Name == "link") letter.Link = tag.Sets.Link;
        }
        _markup.Letters.push_back(letter);
    }

    /// What stands between the brackets. False when it is no tag.
    bool Take(std::string_view tag) {
        if (tag.starts_with('/')) return Close(tag.substr(1));
        std::string_view name = tag.substr(0, tag.find('='));
        std::string_view value = tag.substr(std::min(name.size() + 1, tag.size()));
        if (value.size() >= 2 && value.starts_with('"') && value.ends_with('"'))
            value = value.substr(1, value.size() - 2);
        if (tag == "lt") return Add(U'<'), true;
        if (name == "icon" && !value.empty()) return Add(U'\uFFFC', Remember(value)), true;
        if (name == "key") return AddKey(value);

        Letter sets;
        if (name == "color") sets.Color = ColorCalled(value);
        if (name == "size") sets.Size = SizeOf(value);
        if (name == "link" && !value.empty()) sets.Link = Remember(value);
        // The whole tag is compared, so b=1 is refused. A value that can't be read leaves its
        // field unset, and the tag is then shown as text.
        bool isTag = tag == "b" || tag == "uppercase" || sets.Color || sets.Size > 0 || sets.Link >= 0;
        if (isTag) _open.push_back({name, sets});
        return isTag;
    }

private:
    struct Tag {
        std::string_view Name;
        Letter Sets;
    };

    bool AddKey(std::string_view name) {
        const EnumName* key = DescribeEnum(KeyCode()).Find(name);
        if (!key) return false;
        for (char32_t character : Decode(KeyLabel(static_cast<KeyCode>(key->Value))))
            Add(character);
        return true;
    }
    static float SizeOf(std::string_view text) {
        float size = ParseNumber<float>(text).value_or(0);
        // 500 becomes 128; 0, -3 and what is no number give 0, which Take refuses.
        return size > 0 ? std::min(size, Markup::LargestSize) : 0;
    }
    int Remember(std::string_view name) {
        _markup.Names.emplace_back(name);
        return static_cast<int>(_markup.Names.size()) - 1;
    }
    bool Close(std::string_view name) {
        auto last =
            std::find_if(_open.rbegin(), _open.rend(), [&](const Tag& tag) { return tag.Name == name; });
        if (last == _open.rend()) return false;
        // Only the innermost tag of that name goes; those opened after it stay open. The base of a
        // reverse iterator lies one element further on, hence the next.
        _open.erase(std::next(last).base());
        return true;
    }

    Markup& _markup;
    std::vector<Tag> _open;
};

} // namespace

Markup Markup::Parse(std::string_view text, bool hasTags) {
    Markup markup;
    TagReader reader(markup);
    while (!text.empty()) {
        // The search stops at either bracket. If another opening one comes first, this one is
        // shown as a letter, and the later one still gets its chance as a tag.
        std::size_t end = hasTags && text.starts_with('<') ? text.find_first_of("<>", 1) : text.npos;
        if (end != text.npos && text[end] == '>' && reader.Take(text.substr(1, end - 1)))
            text.remove_prefix(end + 1);
        else
            reader.Add(TakeCharacter(text));
    }
    return markup;
}

std::string KeyTag(KeyCode key) {
    return key == KeyCode::None ? "" : fmt::format("<key={}>", EnumText(key));
}

} // namespace Engine::Text
