/*
 * Works out the new text of the files that must change. Both states are normalised, then each
 * section's old tree is walked with the old and new values side by side: what is the same is
 * copied from the old text, and what differs is patched part by part or written afresh. Files of
 * rules only have their names renewed, as the graphs of `now` aren't looked at. Trees and mentions
 * point into the texts that `before` was read from, so those must still be alive.
 */
#include "design_data/authoring/text/source_writer.h"

#include <cstring>

#include "design_data/authoring/normalise.h"
#include "design_data/records/collections.h"
#include "design_data/records/kinds.h"
#include "engine/json/json.h"

namespace Quarvel::Design {

using Engine::Field;
using Engine::Shape;
using Engine::Type;

namespace {

/// One member of an object, or one element of an array.
struct Entry {
    // Empty for an array's element and for a whole file's value, which then get no label.
    std::string Key;
    const Engine::Type* Type;
    const void* Value;
    std::optional<LinkKind> Names;
};

// Ids are compared as numbers, since this writer is given no names. A renamed entity thus leaves
// the links to it the same, and `Renamed` brings their text up to date.
bool IsSame(const Type& type, const void* a, const void* b) {
    return Engine::Json::Write(type, a, Engine::Json::Defaults::LeaveOut) ==
           Engine::Json::Write(type, b, Engine::Json::Defaults::LeaveOut);
}

/// Also of a record that holds only such records: normalising makes them again.
bool SaysNothing(const Type& type, const void* value) {
    if (type.Shape == Shape::Optional)
        return !Held(type, value) || SaysNothing(*type.Element, Held(type, value));
    if (type.Shape != Shape::Record) return IsReset(type, value);
    return std::ranges::all_of(type.Record().Fields,
                               [&](const Field& field) { return SaysNothing(*field.Type, field.In(value)); });
}

std::string KeyText(const NameTable& names, const Type& type, const void* key, std::optional<LinkKind> kind) {
    int number = 0;
    std::memcpy(&number, key, sizeof(number));
    std::string name = kind        ? names.NameOf(*kind, number)
                       : type.Enum ? std::string(type.Enum().Find(number))
                                   : "";
    // An id or an enum value for which no name is found is written as its number.
    return name.empty() ? std::to_string(number) : name;
}

std::vector<Entry> EntriesOf(const NameTable& names, const Type& type, const void* value,
                             std::optional<LinkKind> kind) {
    std::vector<Entry> entries;
    if (type.Shape == Shape::Record) {
        for (const Field& field : type.Record().Fields) {
            Entry entry{std::string(field.Key), field.Type, field.In(value), KindOfIds(type, value, field)};
            // "id" goes first wherever the record has it. The order is the same for the old and
            // the new value, which `RecordPieces` relies on.
            entries.insert(field.Key == "id" ? entries.begin() : entries.end(), entry);
        }
        return entries;
    }
    // A map's kind names its keys, so its elements get none; a list passes the kind on to each
    // element. The reader does the same.
    type.Each(value, [&](const void* key, const void* element) {
        if (key)
            entries.push_back({KeyText(names, *type.Key, key, kind), type.Element, element});
        else
            entries.push_back({"", type.Element, element, kind});
    });
    return entries;
}

class FileWriter {
public:
    // `old` is null for a section that has no file yet; then only `Fresh` may be called.
    FileWriter(const NameTable& names, const Vocabulary* old) : _names(names), _old(old) {
        if (old)
            for (const Mention& mention : old->Mentions)
                _mentions.emplace(mention.At.data(), mention);
    }

    /// A piece of the old file, with today's names.
    std::string Renamed(std::string_view span) const {
        std::string text;
        const char* done = span.data();
        // If the span is "Fire, Ice" and Fire is now Flame, the first round adds Flame and moves
        // `done` to the comma; the second adds the comma, the space and Ice, and the tail is
        // empty.
        for (auto entry = _mentions.lower_bound(done); entry != _mentions.lower_bound(span.end()); ++entry) {
            const Mention& mention = entry->second;
            std::string name = _names.NameOf(mention.Kind, mention.Id);
            // Text that would be kept but names something gone has no right name to take, so this
            // fails at that place.
            if (name.empty())
                _old->Fail(mention.At, fmt::format("the {0} {1} is still named here", KindText(mention.Kind),
                                                   mention.At));
            text.append(done, mention.At.data()).append(name);
            done = mention.At.end();
        }
        return text.append(done, span.end());
    }

    /// `indent` is that of the line in which the value begins.
    std::string Fresh(const Entry& entry, const std::string& indent) const {
        const Type& type = *entry.Type;
        if (type.Shape == Shape::Optional) {
            const void* held = Held(type, entry.Value);
            return held ? Fresh({"", type.Element, held, entry.Names}, indent) : "null";
        }
        if (type.Shape == Shape::Enum || (type.Shape == Shape::Integer && entry.Names)) {
            std::string text = KeyText(_names, type, entry.Value, entry.Names);
            // In ASCII the digits and the minus sign don't come after '9' but letters do, so 12
            // and -1 stay bare while Fire gets quotes.
            return text[0] > '9' ? fmt::format("\"{0}\"", text) : text;
        }
        if (type.Shape != Shape::Record && !type.Each) return Engine::Json::Write(type, entry.Value);

        std::vector<std::string> parts;
        // Only a record's members may be left out. An element that says nothing still counts in a
        // list, and in a map its key matters.
        for (const Entry& part : EntriesOf(_names, type, entry.Value, entry.Names))
            if (type.Shape != Shape::Record || !SaysNothing(*part.Type, part.Value))
                parts.push_back(Labelled(part.Key, Fresh(part, indent + "  ")));
        std::string inside = fmt::to_string(fmt::join(parts, ", "));
        // With an indent of 4, 86 characters stay on one line and 87 are split. The brackets and
        // the label aren't counted.
        if (inside.size() + indent.size() > 90)
            inside = fmt::format("\n{0}  {1}\n{0}", indent, fmt::join(parts, ",\n  " + indent));
        return type.Shape == Shape::List ? "[" + inside + "]" : "{" + inside + "}";
    }

    std::string Patched(const JsonTree& json, const void* before, const Entry& now,
                        const std::string& indent) const {
        const Type& type = *now.Type;
        if (IsSame(type, before, now.Value)) return Renamed(json.Span);
        // An optional has no brackets of its own in the file, so the same tree serves for the held
        // value.
        if (type.Shape == Shape::Optional && Held(type, before) && Held(type, now.Value))
            return Patched(json, Held(type, before), {"", type.Element, Held(type, now.Value), now.Names},
                           indent);
        // Without children there are no parts to patch: it is a scalar, an empty pair of brackets
        // or a record's short text. An optional that comes this far has a value on one side at
        // most, and flags are written anew as a whole.
        if (json.Children.empty() || type.Shape == Shape::Optional || type.Shape == Shape::Enum)
            return Fresh(now, indent);

        std::vector<Entry> old = EntriesOf(_old->Names, type, before, now.Names);
        std::vector<Entry> entries = EntriesOf(_names, type, now.Value, now.Names);
        std::vector<Piece> pieces = type.Shape == Shape::Record ? RecordPieces(json, old, entries)
                                                                : ElementPieces(json, old, entries);
        return Joined(json, pieces, indent);
    }

    struct Piece {
        Entry Now;
        const JsonTree* Was = nullptr;
        const void* Before = nullptr;
    };

    std::string Joined(const JsonTree& json, const std::vector<Piece>& pieces,
                       const std::string& indent) const {
        std::string_view newLead = json.NewLead();
        // A lead of a line break and four spaces gives an inner indent of four spaces; without the
        // break, the parts keep the outer indent.
        std::string inner = newLead.front() == '\n' ? std::string(newLead.substr(1)) : indent;
        std::vector<JsonPiece> texts;
        for (const Piece& piece : pieces) {
            std::string value =
                piece.Before ? Patched(*piece.Was, piece.Before, piece.Now, inner) : Fresh(piece.Now, inner);
            texts.emplace_back(piece.Was, Labelled(piece.Now.Key, value));
        }
        return JoinPieces(json, texts);
    }

private:
    static std::string Labelled(const std::string& key, const std::string& value) {
        return key.empty() ? value : fmt::format("\"{0}\": {1}", key, value);
    }

    /// The keys keep their order; new ones come last.
    static std::vector<Piece> RecordPieces(const JsonTree& json, const std::vector<Entry>& old,
                                           const std::vector<Entry>& entries) {
        std::vector<Piece> pieces;
        for (const JsonTree& member : json.Children) {
            // One index serves both lists, as they come from the same type. Each key in the file
            // must be a field.
            std::size_t i = std::ranges::find(entries, member.Key, &Entry::Key) - entries.begin();
            // A default written out in the file stays while it is unchanged: 0 that is still 0 is
            // kept, but a member that went from 5 to 0 is dropped.
            if (!SaysNothing(*entries[i].Type, entries[i].Value) ||
                IsSame(*entries[i].Type, old[i].Value, entries[i].Value))
                pieces.push_back({entries[i], &member, old[i].Value});
        }
        for (const Entry& entry : entries)
            if (!json.Member(entry.Key) && !SaysNothing(*entry.Type, entry.Value)) pieces.push_back({entry});
        return pieces;
    }

    /// Of a list or a map, whose old elements stand in the order of the file.
    std::vector<Piece> ElementPieces(const JsonTree& json, const std::vector<Entry>& old,
                                     const std::vector<Entry>& entries) const {
        // Normalising may have emptied the old list.
        std::size_t known = old.size() == json.Children.size() ? old.size() : 0;
        std::vector<bool> isTaken(known);
        std::vector<Piece> pieces;
        for (const Entry& entry : entries) {
            auto isIt = [&](std::size_t i) {
                // If A is now called B and a new A was added, the new A mustn't take over the old
                // text: `IsRenamed` refuses it, and B finds that text through `NameNow`.
                if (json.IsObject())
                    return entry.Key == old[i].Key ? !IsRenamed(json.Children[i])
                                                   : entry.Key == NameNow(json.Children[i]);
                // Lists of equal length are matched by place, so a changed element is patched
                // where it stands. Otherwise equal values are matched: [1, 2, 3] becoming [1, 3]
                // keeps the texts of 1 and 3.
                return known == entries.size() ? i == pieces.size()
                                               : IsSame(*entry.Type, old[i].Value, entry.Value);
            };
            Piece piece{entry};
            for (std::size_t i = 0; i < known && !piece.Was; i++) {
                if (isTaken[i] || !isIt(i)) continue;
                // Keeps two equal elements from both taking the same old text.
                isTaken[i] = true;
                piece = {entry, &json.Children[i], old[i].Value};
            }
            pieces.push_back(piece);
        }
        return pieces;
    }

    /// Empty for the key of an entity that is gone.
    std::string NameNow(const JsonTree& member) const {
        auto mention = _mentions.find(member.Key.data());
        return mention == _mentions.end() ? std::string(member.Key)
                                          : _names.NameOf(mention->second.Kind, mention->second.Id);
    }
    bool IsRenamed(const JsonTree& member) const {
        return _mentions.contains(member.Key.data()) && NameNow(member) != member.Key;
    }

    const NameTable& _names;
    const Vocabulary* _old;
    std::map<const char*, Mention> _mentions;
};

// The lists are written as a whole, not patched, so when they change, comments between their
// entries are lost.
std::string DropdownsText(const NameTable& names) {
    Engine::OrderedMap<std::string, NameIds> lists;
    for (DropdownType kind : Dropdowns)
        lists[Engine::SnakeCase(Engine::EnumText(kind))] = names.Of(kind);
    return Engine::Json::Indented(Engine::Json::Write(lists));
}

/// The comments before and after a file's tree stay.
std::string Around(const SourceReader::File* file, const std::string& tree) {
    if (!file) return tree + "\n";
    std::string_view text = file->Words.File.Text, span = file->Tree.Span;
    return std::string(text.data(), span.data()) + tree + std::string(span.end(), text.end());
}

} // namespace

SourceFiles ChangedFiles(const SourceReader& before, const Source& now) {
    // Normalising changes the data, so it works on copies.
    StaticData oldData = before.Result.Data, data = now.Data;
    Normalise(oldData);
    Normalise(data);

    SourceFiles texts;
    std::map<std::string_view, const SourceReader::File*> files;
    for (const SourceReader::File& file : before.Files) {
        files[file.Words.File.Name] = &file;
        bool holdsRules = !file.Section || IsGraphSection(*file.Section);
        // This takes in the dropdowns' file too, which has no section; its text is replaced below
        // if the lists changed.
        if (holdsRules)
            texts[file.Words.File.Name] = FileWriter(now.Names, &file.Words).Renamed(file.Words.File.Text);
    }
    // The lookup adds a null for a missing file, which `Around` and the search below both allow
    // for.
    if (std::string lists = DropdownsText(now.Names); lists != DropdownsText(before.Result.Names))
        texts[DropdownsFile] = Around(files[DropdownsFile], lists);

    for (const Field& section : StaticData::DescribeRecord().Fields) {
        if (IsGraphSection(section)) continue;
        std::string name = FileOfSection(section);
        const SourceReader::File* file = files.contains(name) ? files.at(name) : nullptr;
        FileWriter writer(now.Names, file ? &file->Words : nullptr);
        Entry entry{"", section.Type, section.In(&data)};
        if (file)
            texts[name] = Around(file, writer.Patched(file->Tree, section.In(&oldData), entry, ""));
        else if (!SaysNothing(*section.Type, entry.Value))
            texts[name] = Around(file, writer.Fresh(entry, ""));
    }
    // Each old file has a text by now. Those that came out the same are dropped, so only changed
    // and new files are left.
    for (const SourceReader::File& file : before.Files)
        if (texts[file.Words.File.Name] == file.Words.File.Text) texts.erase(file.Words.File.Name);
    return texts;
}

} // namespace Quarvel::Design
