/*
 * Reads the JSON files of entity content into one storage and turns that storage back into file
 * texts. Reading goes in passes: owners and their items file by file, then lists of parameters by
 * name, then what named entities inherit, and last a check that families have members. Writing
 * goes through parameters, perk groups, families and entities, and leaves out what an entity would
 * inherit anyway. EntityIdOf and EntityText translate between keys and ids for both directions.
 */
#include "design_data/storage/entity_files.h"

#include "engine/core/parse_number.h"

namespace Quarvel {

namespace {

using Engine::JsonText;

constexpr std::string_view ParamKind = "Param/", PerkGroupKind = "PerkGroup/";

/// A text that translators are told something about.
struct TextEntry {
    LocaleValues Values;
    Engine::OrderedMap<std::string, std::string> Meta;
    FIELDS(TextEntry, Values, Meta);
};

// Serves for one Read, which moves the finished storage out. While it reads, _owners leads from an
// id to its entity, and _file names the file at hand for the owners and items that come from it.
class Reader {
public:
    Reader(const std::filesystem::path& root, const EntityTypesStorage& types, const Design::NameTable& names)
        : _root(root), _types(types), _names(names) {}

    ScriptableContentStorage Read() {
        for (const std::string& file : AuthoredJson::FilesIn(_root, "Entities")) {
            _file = file;
            AuthoredJson::EachMember(_root / file, [&](const std::string& key, const JsonText& json) {
                ReadOwner(key, AuthoredJson::Read<JsonMembers>(json));
            });
        }
        for (const ParamList& list : _paramLists)
            AuthoredJson::At(list.Place, [&] { ResolveParams(list); });
        // Runs after all files are read, because Inherit only fills gaps: an item that a later
        // file gives the entity must already be there. Entity also creates the entries of those
        // that no file names.
        for (const Engine::EnumName& kind : DescribeEnum(EntityType{}).Names) {
            for (const auto& [name, id] : _names.Of(static_cast<EntityType>(kind.Value)))
                _content.Inherit(Entity(id), EntityText(id, _names));
        }
        for (const EntityContentData& family : _content.Families) {
            auto isMember = [&](const EntityContentData& entity) {
                return !StarOf(family.Name, EntityText(entity.EntityId, _names)).empty();
            };
            AuthoredJson::At(fmt::format("{0}, {1}", (_root / family.File).string(), family.Name), [&] {
                // Entities are complete only after the pass above, so a family without a member is
                // one whose pattern fits no name, such as a misspelt kind.
                if (std::ranges::none_of(_content.Entities, isMember))
                    throw std::runtime_error("no entity is called so");
            });
        }
        return std::move(_content);
    }

private:
    /// Resolved at the end, since a later file may hold the parameters.
    struct ParamList {
        std::string Place;
        // Stays valid while more owners are read, because only entities and families get here and
        // both live in deques, which don't move their elements when they grow at the end.
        // Parameters and groups live in vectors and would not be stable.
        EntityContentData& Owner;
        std::vector<std::string> Names;
    };

    void ReadOwner(const std::string& key, const JsonMembers& members) {
        // The pointers to a parameter or group lead into a vector and hold only until the next one
        // is added, so they must not outlive this call.
        auto* param = key.starts_with(ParamKind) ? &NewOwner(_content.Params.Values, key, members) : nullptr;
        auto* group =
            key.starts_with(PerkGroupKind) ? &NewOwner(_content.Params.PerkValues, key, members) : nullptr;
        bool isFamily = key.find('*') != key.npos;
        // A key with a star gets a new family each time it is read, with 0 for an id, while an
        // entity named by several files is one entry that gathers their members.
        EntityContentData& owner = param      ? *param
                                   : group    ? *group
                                   : isFamily ? _content.Families.emplace_back(0, key)
                                              : Entity(EntityIdOf(key, _names));
        // The first file to name an entity becomes its home; later files only add items, which
        // remember their own file.
        if (owner.File.empty()) owner.File = _file;
        for (const auto& member : members) {
            const auto& [name, json] = member;
            std::string place = fmt::format("{0}, {1}, {2}", (_root / _file).string(), key, name);
            AuthoredJson::At(place, [&] {
                // NewOwner has read the Id already; without this line it would be taken for the
                // name of a content item.
                if ((param || group) && name == "Id") return;
                if (param && name == "Type") {
                    param->Type = AuthoredJson::Read<MatchParamType>(json);
                } else if (group && name == "Perks") {
                    for (const std::string& perk : AuthoredJson::Read<std::vector<std::string>>(json))
                        group->Perks.push_back(EntityIdOf("Perk/" + perk, _names));
                } else if (!param && !group && name == "Params") {
                    _paramLists.push_back({place, owner, AuthoredJson::Read<std::vector<std::string>>(json)});
                } else {
                    ReadItem(owner, name, json);
                }
            });
        }
    }

    template<class T>
    T& NewOwner(std::vector<T>& list, const std::string& key, const JsonMembers& members) {
        // The Id may stand anywhere among the members, so it is looked up before the others are
        // handled.
        auto entry = std::ranges::find(members, "Id", &JsonMembers::value_type::first);
        if (entry == members.end()) throw std::runtime_error("it needs an Id");
        T owner;
        owner.EntityId = AuthoredJson::Read<int>(entry->second);
        owner.Name = key.substr(key.find('/') + 1);
        // Parameters and groups share one range of ids with entities, since ContentId doesn't tell
        // them apart. The null entry reserves the id, so neither another of them nor an entity can
        // take it later.
        if (_names.KindOf(owner.EntityId) != EntityType::None ||
            !_owners.emplace(owner.EntityId, nullptr).second)
            throw std::runtime_error(fmt::format("the id {0} is taken", owner.EntityId));
        // Names need to be unique only within their list, as lists of parameters refer to them by
        // name.
        if (std::ranges::count(list, owner.Name, &T::Name)) throw std::runtime_error("the name is taken");
        return list.emplace_back(std::move(owner));
    }

    EntityContentData& Entity(int id) {
        // A new entry starts as null and is filled in at once. One that existed and is null was
        // reserved by NewOwner, which the check below tells apart.
        auto [entry, isNew] = _owners.try_emplace(id);
        if (isNew) {
            std::string name = _names.NameOf(_names.KindOf(id), id);
            // The address can be kept because the deque doesn't move its elements. An id without a
            // name is called by its number, so 70001 becomes "70001".
            entry->second = &_content.Entities.emplace_back(id, name.empty() ? std::to_string(id) : name);
        }
        if (!entry->second) throw std::runtime_error("the id belongs to a parameter or a group of perks");
        return *entry->second;
    }

    void ReadItem(EntityContentData& owner, const std::string& name, const JsonText& json) {
        auto [type, id] = _types.Resolve(name);
        // An item may be given once per owner, even across files; the first one read stays.
        // Inherited items don't collide here, since they are added after reading.
        if (const ContentItem* other = owner.Find(type, id))
            throw std::runtime_error(fmt::format("it stands in {0} already", other->File));
        ContentItem item{.ContentId = id, .File = _file};
        if (type != ContentType::Locale) {
            // Only texts are unpacked. Other values stay as the JSON that was read, so they are
            // written back without being interpreted.
            item.Value = json;
        } else if (json.Text.starts_with('{')) {
            // A text with notes for translators is an object with Values and Meta; one without is
            // the bare text or list, which the next branch reads.
            auto entry = AuthoredJson::Read<TextEntry>(json);
            item.Values = std::move(entry.Values);
            item.Meta = std::move(entry.Meta);
        } else {
            item.Values = AuthoredJson::Read<LocaleValues>(json);
        }
        owner.Items[type].push_back(std::move(item));
    }

    void ResolveParams(const ParamList& list) {
        for (const std::string& name : list.Names) {
            auto param = std::ranges::find(_content.Params.Values, name, &EntityContentData::Name);
            if (param == _content.Params.Values.end())
                throw std::runtime_error("there is no parameter " + name);
            // The ids keep the order of the names. An unknown name ends the list there, and those
            // before it stay.
            list.Owner.Params.push_back(param->EntityId);
        }
    }

    const std::filesystem::path& _root;
    const EntityTypesStorage& _types;
    const Design::NameTable& _names;
    std::string _file;
    ScriptableContentStorage _content;
    std::unordered_map<int, EntityContentData*> _owners; ///< null for what is no entity
    std::vector<ParamList> _paramLists;
};

// Gathers members by file and then by owner, so that an owner whose items come from several files
// appears in each of them. Nothing is laid out as text until Texts is called.
class Writer {
public:
    explicit Writer(const EntityTypesStorage& types) : _types(types) {}

    /// `own` is what the owner says besides its items. What it has `inherited` needs no words.
    void Add(const EntityContentData& owner, const std::string& key, const JsonMembers& own,
             const EntityContentData& inherited = {}) {
        // Used for owners that have no file yet: "Hero/Lynx" goes to Entities/Hero.json, and a key
        // that is a bare number to Entities/Others.json.
        std::string kind = key.find('/') == key.npos ? "Others" : key.substr(0, key.find('/'));
        std::string home = owner.File.empty() ? "Entities/" + kind + ".json" : owner.File;
        // This replaces the owner's whole entry in the file, so it has to come before its items
        // are added.
        if (!own.empty()) _files[home][key] = own;
        for (ContentType type : AllContentTypes) {
            for (const ContentItem& item : owner.Items[type]) {
                const ContentItem* shared = inherited.Find(type, item.ContentId);
                // The comparison includes the file. An entity that repeats its family's value in
                // another file therefore keeps its own item, and only a true copy is left out.
                if (shared && *shared == item) continue;
                // Looked up after the check above, since the lookup itself creates the file and
                // the entry, and an entity that only inherits would leave an empty one. An
                // inherited item that was changed is still written to the family's file, but under
                // the entity's key.
                JsonMembers& members = _files[item.File.empty() ? home : item.File][key];
                std::string name = _types.KeyText({type, item.ContentId});
                if (type != ContentType::Locale)
                    members.Add(name, item.Value);
                else if (item.Meta.empty())
                    members.Add(name, item.Values);
                else
                    members.Add(name, TextEntry{item.Values, item.Meta});
            }
        }
    }

    FileTexts Texts() const {
        FileTexts texts;
        for (const auto& [file, owners] : _files) {
            JsonMembers members;
            for (const auto& [key, items] : owners)
                members.Add(key, items);
            texts[file] = AuthoredJson::LaidOut(members, 1);
        }
        return texts;
    }

private:
    const EntityTypesStorage& _types;
    std::map<std::string, Engine::OrderedMap<std::string, JsonMembers>> _files;
};

} // namespace

int EntityIdOf(std::string_view text, const Design::NameTable& names) {
    // A number is returned as it is, without asking the name table, so callers can name an id that
    // has no kind.
    if (auto number = Engine::ParseNumber<int>(text)) return *number;
    std::size_t slash = text.find('/');
    const Engine::EnumName* kind = DescribeEnum(EntityType{}).Find(text.substr(0, slash));
    // Without a slash the whole text was tried as a kind, so "Hero" alone would be found; the
    // second condition refuses it.
    if (!kind || slash == text.npos)
        throw std::runtime_error(
            fmt::format("there is no entity {0}; say its kind and its name, as in Hero/Lynx", text));
    auto type = static_cast<EntityType>(kind->Value);
    // An id of 0 means that the table has no such name.
    if (int id = names.IdOf(type, text.substr(slash + 1))) return id;
    throw std::runtime_error(names.Missing(type, text.substr(slash + 1)));
}

std::string EntityText(int id, const Design::NameTable& names) {
    // The result can be given to EntityIdOf again: an id with a kind becomes "Hero/Lynx", one
    // without stays a number.
    EntityType kind = names.KindOf(id);
    return kind == EntityType::None ? std::to_string(id)
                                    : Engine::EnumText(kind) + "/" + names.NameOf(kind, id);
}

ScriptableContentStorage EntityFiles::Read(const std::filesystem::path& root, const EntityTypesStorage& types,
                                           const Design::NameTable& names) {
    return Reader(root, types, names).Read();
}

FileTexts EntityFiles::Write(const ScriptableContentStorage& content, const EntityTypesStorage& types,
                             const Design::NameTable& names) {
    Writer writer(types);
    for (const auto& param : content.Params.Values) {
        JsonMembers own;
        own.Add("Id", param.EntityId);
        own.Add("Type", Engine::EnumText(param.Type));
        writer.Add(param, std::string(ParamKind) + param.Name, own);
    }
    for (const auto& group : content.Params.PerkValues) {
        std::vector<std::string> perks;
        for (int id : group.Perks)
            perks.push_back(names.NameOf(EntityType::Perk, id));
        JsonMembers own;
        own.Add("Id", group.EntityId);
        own.Add("Perks", perks);
        writer.Add(group, std::string(PerkGroupKind) + group.Name, own);
    }
    auto params = [&](const EntityContentData& owner) {
        std::vector<std::string> list;
        for (int id : owner.Params) {
            auto param = std::ranges::find(content.Params.Values, id, &EntityContentData::EntityId);
            // Ids that match no parameter are dropped, since the file can only name them. An empty
            // list adds no member, so Add makes no entry for its sake.
            if (param != content.Params.Values.end()) list.push_back(param->Name);
        }
        JsonMembers own;
        if (!list.empty()) own.Add("Params", list);
        return own;
    };
    for (const EntityContentData& family : content.Families)
        writer.Add(family, family.Name, params(family));
    for (const EntityContentData& entity : content.Entities) {
        std::string key = EntityText(entity.EntityId, names);
        // Filling an empty entity shows exactly what the families give this key, with $Each
        // replaced as in reading, so that Add can compare item by item.
        EntityContentData inherited;
        content.Inherit(inherited, key);
        // Parameters are written only where they differ from the inherited list, order included,
        // and then in full, because Inherit doesn't merge lists.
        writer.Add(entity, key, entity.Params == inherited.Params ? JsonMembers() : params(entity),
                   inherited);
    }
    return writer.Texts();
}

} // namespace Quarvel
