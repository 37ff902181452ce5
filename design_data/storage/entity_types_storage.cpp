/*
 * Loads the definitions and the slots of each collection from one JSON file, and turns them back
 * into JSON text. Read hands each top-level member to the code for its key; slots name
 * definitions, so Definitions has to be filled before Collections is read. Resolve turns such a
 * name into a kind and an id, and KeyText does the reverse when Write runs. Members that are
 * settings are parsed for use, but their JSON is also kept in _settings, and it is this kept text
 * that Write puts back.
 */
#include "design_data/storage/entity_types_storage.h"

#include "design_data/authoring/names.h"
#include "engine/core/log.h"

namespace Quarvel {

namespace {

using Engine::EnumText;
using Engine::JsonText;

/// The long forms. The short ones are the id alone, and the name alone, with "?" for an additional slot.
struct DefinitionEntry {
    int Id = 0;
    JsonText Default;
    FIELDS(DefinitionEntry, Id, Default);
};
struct SlotEntry {
    std::string Name;
    JsonText Default;
    GridlyMetaType ViewId = GridlyMetaType::Entities;
    FIELDS(SlotEntry, Name, Default, ViewId);
};

} // namespace

void EntityTypesStorage::Read(const std::filesystem::path& root) {
    using AuthoredJson::Read;
    // A missing file is no mistake here: the storage stays as it was and nothing is reported.
    if (!std::filesystem::exists(root / File)) return;
    std::string place = (root / File).string();
    AuthoredJson::EachMember(root / File, [&](const std::string& key, const JsonText& json) {
        if (key == "Definitions") {
            for (const auto& [type, members] : Read<std::map<ContentType, JsonMembers>>(json))
                ReadDefinitions(type, members, place);
        } else if (key == "Collections") {
            for (const auto& [type, slots] :
                 Read<Engine::OrderedMap<EntityType, std::vector<JsonText>>>(json))
                ReadSlots(type, slots, place);
        } else if (key == "Orders") {
            Orders = Read<decltype(Orders)>(json);
        } else {
            if (key == "DefaultValues")
                DefaultValues = Read<decltype(DefaultValues)>(json);
            else if (key == "Localization")
                Localization = Read<LocalizationSyncSettings>(json);
            else if (key == "PostSaveProcessData")
                PostSaveProcessData = Read<PostSaveProcess>(json);
            else
                throw std::runtime_error("it is unknown");
            // A key that is unknown, or a value whose parsing throws, never gets this far, so
            // _settings holds just the members that were understood, in the order they were
            // handled.
            _settings.emplace_back(key, json);
        }
    });
}

void EntityTypesStorage::ReadDefinitions(ContentType type, const JsonMembers& members,
                                         const std::string& place) {
    for (const auto& member : members) {
        AuthoredJson::At(place + ", " + member.first, [&] {
            const auto& [name, json] = member;
            // The first character picks the form: 7 gives the id 7 with an empty Default, while an
            // object such as {"Id": 7, "Default": ...} fills both fields. This relies on Text
            // starting with the value itself, with no space before it.
            auto entry = json.Text.starts_with('{') ? AuthoredJson::Read<DefinitionEntry>(json)
                                                    : DefinitionEntry{AuthoredJson::Read<int>(json)};
            // Names and ids must each be unique within a kind, since FindDefinition returns the
            // first match and a second one could not be reached. Two kinds may share a name or an
            // id.
            if (FindDefinition(type, name)) throw std::runtime_error("it is defined twice");
            if (const auto* other = FindDefinition(type, entry.Id))
                throw std::runtime_error(
                    fmt::format("the id {0} belongs to {1} already", entry.Id, other->Name));
            Definitions[type].push_back({entry.Id, name, entry.Default});
        });
    }
}

void EntityTypesStorage::ReadSlots(EntityType type, const std::vector<JsonText>& slots,
                                   const std::string& place) {
    // Added before its slots are read, so a kind of entity with an empty list still has a
    // collection, and is written again. The reference holds because nothing else is added to
    // Collections during the loop.
    EntityCollectionsData& collection = Collections.emplace_back(type);
    for (const JsonText& json : slots) {
        AuthoredJson::At(place + ", " + EnumText(type), [&] {
            auto entry = json.Text.starts_with('{') ? AuthoredJson::Read<SlotEntry>(json)
                                                    : SlotEntry{AuthoredJson::Read<std::string>(json)};
            bool isAdditional = entry.Name.ends_with('?');
            // The flag counts as 1 or 0 in the length: "Icon?" has five characters and keeps four,
            // "Icon" keeps all of its four.
            Key key = Resolve(entry.Name.substr(0, entry.Name.size() - isAdditional));
            // Compares what the name resolves to and not its spelling, so "Icon" and "Icon?" in
            // one list are the same slot twice.
            if (collection.Find(key.Type, key.Id)) throw std::runtime_error(entry.Name + " is listed twice");
            // Slots are grouped by kind. The order within a kind is kept, but how slots of
            // different kinds were mixed in the file is lost.
            collection.Slots[key.Type].push_back({key.Id, entry.Default, isAdditional, entry.ViewId});
        });
    }
}

// Definitions are added ahead of Collections, so that a reader going through the members in order
// can resolve the slots. The text goes into files under the path File; nothing is saved to disk
// here.
void EntityTypesStorage::Write(FileTexts& files) const {
    JsonMembers members;
    members.Add("Definitions", WrittenDefinitions());
    members.Add("Collections", WrittenCollections());
    // Who has no entry has the order 0.
    std::vector<OrderMetaData> orders = Orders;
    // Works on the copy, so Orders in memory keeps its zeros. With entries of order 0 and 3, just
    // the second is written; if none is left, the whole member is omitted.
    std::erase_if(orders, [](const OrderMetaData& entry) { return entry.Order == 0; });
    if (!orders.empty()) members.Add("Orders", orders);
    // These are the texts from Read. A change made in memory to DefaultValues, Localization or
    // PostSaveProcessData does not reach the file through here.
    members.insert(members.end(), _settings.begin(), _settings.end());
    files[File] = AuthoredJson::LaidOut(members, 4);
}

JsonMembers EntityTypesStorage::WrittenDefinitions() const {
    JsonMembers all;
    for (ContentType type : AllContentTypes) {
        JsonMembers members;
        // A definition without a default takes the short form, its id alone, which ReadDefinitions
        // accepts as well. A kind without definitions still gets its empty object.
        for (const auto& [id, name, value] : Definitions[type])
            value == JsonText() ? members.Add(name, id) : members.Add(name, DefinitionEntry{id, value});
        all.Add(EnumText(type), members);
    }
    return all;
}

JsonMembers EntityTypesStorage::WrittenCollections() const {
    JsonMembers all;
    for (const EntityCollectionsData& collection : Collections) {
        std::vector<JsonText> slots;
        for (ContentType type : AllContentTypes) {
            for (const ContentSlot& slot : collection.Slots[type]) {
                JsonMembers entry;
                // KeyText throws when the slot's id has no definition, so a definition that is
                // still used by a slot can't be removed without stopping Write.
                entry.Add("Name", KeyText({type, slot.Type}) + (slot.IsAdditional ? "?" : ""));
                if (slot.Default != JsonText()) entry.Add("Default", slot.Default);
                // Left out when it equals the initial value in SlotEntry, which reading fills in
                // again. The two must stay the same.
                if (slot.ViewId != GridlyMetaType::Entities) entry.Add("ViewId", EnumText(slot.ViewId));
                // Name is added first and unconditionally, so a size of 1 means that there is
                // nothing else to tell, and its JSON string stands for the slot. With a Default or
                // a ViewId the whole object is written.
                slots.push_back(entry.size() == 1 ? entry[0].second : JsonText{Engine::Json::Write(entry)});
            }
        }
        all.Add(EnumText(collection.Type), slots);
    }
    return all;
}

// The member Type of a definition holds its id. The pointer leads into the vector of that kind, so
// adding or removing definitions there can invalidate it.
const ContentDefinition* EntityTypesStorage::FindDefinition(ContentType type, int id) const {
    auto found = std::ranges::find(Definitions[type], id, &ContentDefinition::Type);
    return found == Definitions[type].end() ? nullptr : &*found;
}

const ContentDefinition* EntityTypesStorage::FindDefinition(ContentType type, std::string_view name) const {
    auto found = std::ranges::find(Definitions[type], name, &ContentDefinition::Name);
    return found == Definitions[type].end() ? nullptr : &*found;
}

EntityCollectionsData* EntityTypesStorage::FindCollection(EntityType type) {
    auto found = std::ranges::find(Collections, type, &EntityCollectionsData::Type);
    return found == Collections.end() ? nullptr : &*found;
}

// Returns a copy: changes to it do not reach Collections. To edit a collection in place, use
// FindCollection.
EntityCollectionsData EntityTypesStorage::GetCollection(EntityType type) const {
    auto found = std::ranges::find(Collections, type, &EntityCollectionsData::Type);
    if (found != Collections.end()) return *found;
    Engine::Log::Error("No entity collection type = {0}", EnumText(type));
    return {};
}

// Tries the text in all kinds and demands exactly one match. A bare "Icon" that two kinds define
// is refused, not settled by the order of the kinds.
EntityTypesStorage::Key EntityTypesStorage::Resolve(std::string_view text) const {
    std::vector<Key> keys;
    for (ContentType type : AllContentTypes) {
        // Each kind strips its own prefix alone. For "Sprite/Icon", the kind Sprite looks up
        // "Icon", while the others look up the full text and normally find nothing.
        std::string kind = EnumText(type) + "/";
        if (const auto* definition =
                FindDefinition(type, text.substr(text.starts_with(kind) ? kind.size() : 0)))
            keys.push_back({type, definition->Type});
    }
    if (keys.empty()) {
        std::vector<std::string_view> known;
        for (ContentType type : AllContentTypes)
            for (const ContentDefinition& definition : Definitions[type])
                known.push_back(definition.Name);
        throw std::runtime_error(
            fmt::format("there is no definition {0} in {1}{2}", text, File, Design::Suggestion(text, known)));
    }
    if (keys.size() > 1)
        throw std::runtime_error(
            fmt::format("several kinds have a definition {0}: say which, as in {1}", text, KeyText(keys[0])));
    return keys[0];
}

// The shortest text that Resolve takes back to the same key: the name alone where one kind has it,
// with the kind in front where several do.
std::string EntityTypesStorage::KeyText(Key key) const {
    const ContentDefinition* definition = FindDefinition(key.Type, key.Id);
    if (!definition) throw std::runtime_error(fmt::format("there is no definition with the id {0}", key.Id));
    // The definition's own kind is counted too, so 1 means that the name is unique.
    auto count = std::ranges::count_if(
        AllContentTypes, [&](ContentType type) { return FindDefinition(type, definition->Name); });
    return count > 1 ? EnumText(key.Type) + "/" + definition->Name : definition->Name;
}

} // namespace Quarvel
