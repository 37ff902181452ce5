/*
 * Works out which texts, definitions and entities have vanished or changed their names between two
 * snapshots, and follows that through the JSON files and the C++ sources. FollowNames feeds a
 * NameSearch the JSON files, which come back with new entity names filled in, and then the code,
 * which is searched but not rewritten. What can't be followed gathers in the search as places.
 * These are asked for last, because a template in one file may complete a name that stands in
 * another. One such place makes the whole call throw.
 */
#include "design_data/editor/name_uses.h"

#include "design_data/authoring/text/json_tree.h"
#include "design_data/storage/entity_files.h"
#include "engine/core/text_files.h"

namespace Quarvel {

namespace {

namespace fs = std::filesystem;
using Design::JsonTree;
using Design::SourceText;

bool IsWordCharacter(char c) {
    return std::isalnum(static_cast<unsigned char>(c)) || c == '_';
}

class NameSearch {
public:
    NameSearch(const ContentNames& before, const ContentNames& now) {
        std::ranges::set_difference(before.Texts, now.Texts, std::inserter(_texts, _texts.end()));
        // A renamed definition counts as gone, since its uses aren't rewritten. The part up to the
        // first slash is cut off: "Icon/Small" is kept as "Small". A name without a slash stays
        // whole, as npos + 1 wraps to 0.
        for (const auto& [id, name] : before.Definitions)
            if (auto kept = now.Definitions.find(id); kept == now.Definitions.end() || kept->second != name)
                _definitions.insert(name.substr(name.find('/') + 1));
        // A definition may live on while a kind of entity loses its slot for it. If an entity had
        // filled that slot, the name counts as gone as well. The slot's definition must be in the
        // same snapshot, or at() throws.
        for (const auto& [slot, isFilled] : before.Slots)
            if (const std::string& name = before.Definitions.at({std::get<1>(slot), std::get<2>(slot)});
                isFilled && !now.Slots.contains(slot))
                _definitions.insert(name.substr(name.find('/') + 1));
        for (const auto& [id, name] : before.Entities)
            if (auto kept = now.Entities.find(id); kept == now.Entities.end() || kept->second != name)
                _entities[name] = kept == now.Entities.end() ? "" : kept->second;
    }

    bool HasNothing() const { return _texts.empty() && _definitions.empty() && _entities.empty(); }

    /// The file with the entities' new names.
    std::string ReadContent(const std::string& name, const std::string& text) {
        SourceText file{name, text};
        _file = &file;
        _renamed.clear();
        Visit(Design::ParseJsonTree(file), "");
        std::string now = text;
        // The views point into text, so subtracting its start gives an offset. Replacing from the
        // last to the first keeps the earlier offsets right when the new names differ in length.
        // This needs Visit to collect them in the order of the file.
        for (auto at = _renamed.rbegin(); at != _renamed.rend(); ++at)
            now.replace(at->data() - text.data(), at->size(), _entities.at(std::string(*at)));
        return now;
    }

    // Renamed entities are reported here too, not just those that are gone: for "Hero/Lynx" the
    // code is searched for IdOf("Hero/Lynx"), and it isn't rewritten.
    void ReadCode(const std::string& name, const std::string& text) {
        SourceText file{name, text};
        auto find = [&](std::string_view kind, const std::string& gone, const std::string& written) {
            for (std::size_t at = 0; (at = text.find(written, at)) != text.npos; at++)
                Report(file, std::string_view(text).substr(at), kind, gone);
        };
        for (const std::string& key : _texts)
            find("text", key, '"' + key + '"');
        for (const std::string& definition : _definitions)
            find("definition", definition, ", \"" + definition + "\")"); // as PrefixOf is asked
        for (const auto& entity : _entities)
            find("entity", entity.first, "IdOf(\"" + entity.first + "\")");
    }

    /// All places where a name that is gone stands, one a line.
    std::string Places() {
        // Where "ShipRoom/$Room" was read, _kindsOfParts has "ShipRoom/" under "Room". A part with
        // the key "Room" and the name "Friends" then makes "ShipRoom/Friends", which is reported
        // if that entity was renamed or removed. This adds to _places, so a second call would list
        // these places twice.
        for (const Part& part : _parts)
            if (auto kinds = _kindsOfParts.find(part.Key); kinds != _kindsOfParts.end())
                for (const std::string& kind : kinds->second)
                    if (_entities.contains(kind + part.Name))
                        _places.push_back(part.Place + kind + part.Name);
        return fmt::to_string(fmt::join(_places, "\n"));
    }

private:
    /// A template may put an entity's name together: "ShipRoom/$Room". Whoever uses it says "Room":
    /// "Friends".
    struct Part {
        std::string Place, Key, Name;
    };

    void Visit(const JsonTree& value, std::string_view key) {
        for (const JsonTree& child : value.Children) {
            // Elements of a list have no key of their own and take the list's: "Room": ["Friends"]
            // is read like "Room": "Friends".
            std::string_view childKey = child.Key.empty() ? key : child.Key;
            if (key == "Content" && _definitions.contains(std::string(child.Key)))
                Report(*_file, child.Key, "definition", child.Key);
            if (child.IsText())
                ReadText(child.Inside(), childKey);
            else
                Visit(child, childKey);
        }
    }

    void ReadText(std::string_view text, std::string_view key) {
        // Cuts the text into words, so that a text's key is also found inside a longer string:
        // "{Lobby_Title}!" gives Lobby_Title between empty words.
        for (std::size_t end = 0, start = 0; start < text.size(); start = end + 1) {
            for (end = start; end < text.size() && IsWordCharacter(text[end]);)
                end++;
            if (std::string word(text.substr(start, end - start)); _texts.contains(word))
                Report(*_file, text, "text", word);
        }
        std::string whole(text);
        if (key != "Name" && _definitions.contains(whole)) Report(*_file, text, "definition", whole);
        if (auto entity = _entities.find(whole); entity != _entities.end()) {
            if (entity->second.empty())
                Report(*_file, text, "entity", whole);
            else
                _renamed.push_back(text);
        }
        if (auto part = whole.find("/$"); part != whole.npos)
            _kindsOfParts[whole.substr(part + 2)].insert(whole.substr(0, part + 1));
        // The string may be the last part of an entity's name, but that depends on templates that
        // may be read later. The place is written out now, because the file is gone when Places
        // decides.
        for (const auto& entity : _entities)
            if (entity.first.ends_with("/" + whole))
                _parts.push_back({_file->Place(text) + ": it names the entity ", std::string(key), whole});
    }

    void Report(const SourceText& file, std::string_view at, std::string_view kind, std::string_view name) {
        _places.push_back(fmt::format("{0}: it names the {1} {2}", file.Place(at), kind, name));
    }

    std::set<std::string> _texts, _definitions;
    std::map<std::string, std::string> _entities; ///< to their new names, empty for those that are gone
    const SourceText* _file = nullptr;
    std::vector<std::string_view> _renamed;
    std::vector<Part> _parts;
    std::map<std::string, std::set<std::string>> _kindsOfParts;
    std::vector<std::string> _places;
};

} // namespace

ContentNames::ContentNames(const ContentCatalog& catalog, const Design::NameTable& names) {
    for (const auto& text : catalog.Locales.Items)
        Texts.insert(text.first);
    for (ContentType type : AllContentTypes)
        for (const ContentDefinition& definition : catalog.Types.Definitions[type])
            Definitions[{type, definition.Type}] = catalog.Types.KeyText({type, definition.Type});
    for (const Engine::EnumName& kind : DescribeEnum(EntityType{}).Names)
        for (const auto& entity : names.Of(static_cast<EntityType>(kind.Value)))
            Entities[entity.second] = EntityText(entity.second, names);
    // Slots start as unfilled, and the entities' items then mark theirs. An item without a
    // declared slot is passed over.
    for (const EntityCollectionsData& collection : catalog.Types.Collections)
        for (ContentType type : AllContentTypes)
            for (const ContentSlot& slot : collection.Slots[type])
                Slots[{collection.Type, type, slot.Type}] = false;
    for (const EntityContentData& entity : catalog.Content.Entities)
        for (ContentType type : AllContentTypes)
            for (const ContentItem& item : entity.Items[type])
                if (auto slot = Slots.find({names.KindOf(entity.EntityId), type, item.ContentId});
                    slot != Slots.end())
                    slot->second = true;
}

FileTexts FollowNames(const fs::path& root, const FileTexts& own, const ContentNames& before,
                      const ContentNames& now) {
    NameSearch search(before, now);
    if (search.HasNothing()) return {};
    FileTexts changed;
    for (const std::string& file : AuthoredJson::FilesIn(root, "")) {
        if (own.contains(file) || file == "static_data.json") continue;
        std::string text = AuthoredJson::ReadFile(root / file);
        if (std::string renamed = search.ReadContent(file, text); renamed != text) changed[file] = renamed;
    }
    const fs::path checkout = root.parent_path();
    // Without a CMakeLists.txt beside the root there is no source tree to search. Otherwise the
    // folders next to the root are read, except for build and tests.
    if (fs::exists(checkout / "CMakeLists.txt"))
        for (const fs::path& folder : fs::directory_iterator(checkout))
            if (fs::is_directory(folder) && folder != root && folder.filename() != "build" &&
                folder.filename() != "tests")
                for (const fs::path& file : fs::recursive_directory_iterator(folder))
                    if (file.extension() == ".cpp" || file.extension() == ".h")
                        search.ReadCode(file.lexically_relative(checkout), AuthoredJson::ReadFile(file));
    if (std::string places = search.Places(); !places.empty())
        throw std::runtime_error("Nothing is changed, since these would no longer find what they name:\n" +
                                 places);
    return changed;
}

} // namespace Quarvel
