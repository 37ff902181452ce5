/*
 * Changes one type of content in the shared registry. Definitions give an id its name and default,
 * slots list the ids that belong to a kind of entity, and items hold the values; the id alone ties
 * the three together. Edits change the registry's data in place and then ask it to save, but
 * GiveToAll, AddEntity and Revalidate leave the final save to their caller.
 */
#include "design_data/editor/content_provider.h"

#include "design_data/editor/editor_data_processor.h"
#include "design_data/storage/entity_files.h"
#include "engine/core/log.h"

namespace Quarvel {

using Engine::EnumText;
using Engine::JsonText;

ContentDefinition& ContentProvider::Definition(std::string_view name) const {
    auto& definitions = _registry.EntityTypes.Definitions[_type];
    auto found = std::ranges::find(definitions, name, &ContentDefinition::Name);
    if (found != definitions.end()) return *found;
    throw std::invalid_argument(fmt::format("there is no {0} definition {1}", EnumText(_type), name));
}

EntityCollectionsData& ContentProvider::Collection(EntityType dataType) const {
    if (auto* collection = _registry.EntityTypes.FindCollection(dataType)) return *collection;
    throw std::invalid_argument(
        fmt::format("{0} has no list of a {1}'s content", EntityTypesStorage::File, EnumText(dataType)));
}

// The result points into the list of slots, so it is stale once a slot of this type is added or
// removed.
ContentSlot& ContentProvider::Slot(EntityType dataType, int contentId) const {
    auto& slots = Collection(dataType).Slots[_type];
    auto found = std::ranges::find(slots, contentId, &ContentSlot::Type);
    if (found != slots.end()) return *found;
    throw std::invalid_argument(fmt::format("{0} has no slot {1}", EnumText(dataType),
                                            _registry.EntityTypes.KeyText({_type, contentId})));
}

void ContentProvider::AddDefault(const std::string& name) const {
    EntityTypesStorage& types = _registry.EntityTypes;
    // These refusals are logged and not thrown, so a caller learns of them only through the log.
    if (types.FindDefinition(_type, name)) return Engine::Log::Error("уже существует");
    if (name.empty()) return Engine::Log::Error("Пустое название сущности");
    types.Definitions[_type].push_back({_registry.GenerateId(), name, types.DefaultValues[_type]});
    _registry.Save();
}

void ContentProvider::AddToCollection(EntityType dataType, std::string_view contentName, bool isAdditional,
                                      const JsonText& value) const {
    // Definition and Collection throw for what is unknown before anything has been changed.
    int id = Definition(contentName).Type;
    EntityCollectionsData& collection = Collection(dataType);
    if (collection.Find(_type, id)) return Engine::Log::Error("Попытка добавить такой же тип");
    // The slot starts as additional even if it is to be required; GiveToAll then finds it by its
    // id and clears the flag.
    collection.Slots[_type].push_back({id, value, true});
    if (!isAdditional) GiveToAll(dataType, id);
    _registry.Save();
}

void ContentProvider::GiveToAll(EntityType dataType, int contentId) const {
    ContentSlot& slot = Slot(dataType, contentId);
    slot.IsAdditional = false;
    for (const auto& [name, entityId] : _registry.Names.Of(dataType)) {
        const EntityContentData* content = _registry.GetContentEntity(entityId);
        if (!content || content->Find(_type, contentId)) continue;
        // The default matters only once an entity lacks the item: if all have it, an empty default
        // is no mistake. The first that lacks it throws, so no item has been given by then.
        if (slot.Default == JsonText())
            throw std::invalid_argument(fmt::format(
                "every {0} must have this item then, so {1} needs a value", EnumText(dataType), name));
        SetEntityContent(entityId, contentId, slot.Default);
    }
}

void ContentProvider::RemoveFromCollection(EntityType dataType, int contentId) const {
    // Without a collection an error is logged, but the items below are removed all the same.
    if (auto* collection = _registry.EntityTypes.FindCollection(dataType))
        std::erase_if(collection->Slots[_type],
                      [&](const ContentSlot& slot) { return slot.Type == contentId; });
    else
        Engine::Log::Error("No entity collection type = {0}", EnumText(dataType));
    auto remove = [&](EntityContentData& content) {
        std::erase_if(content.Items[_type],
                      [&](const ContentItem& item) { return item.ContentId == contentId; });
    };
    for (EntityContentData& content : _registry.Content.Entities)
        if (_registry.Names.KindOf(content.EntityId) == dataType) remove(content);
    // Families are matched by the start of their name: for the kind Hero, "Hero/Cats" fits, and
    // the slash keeps "Heroic/Cats" out.
    for (EntityContentData& family : _registry.Content.Families)
        if (family.Name.starts_with(EnumText(dataType) + "/")) remove(family);
    _registry.Save();
}

void ContentProvider::SetEntityContent(int entityId, int contentType, const JsonText& value) const {
    EntityContentData* content = _registry.GetContentEntity(entityId);
    if (!content) return;
    ContentItem* item = content->Find(_type, contentType);
    // A missing item is made by CreateEntity. One that exists is overwritten, and for a locale
    // that means the whole set of translations, not only those that differ.
    if (!item)
        content->Items[_type].push_back(CreateEntity(*content, contentType, value));
    else if (_type == ContentType::Locale)
        item->Values = Engine::Json::Read<LocaleValues>(value.Text);
    else
        item->Value = value;
    _registry.Save();
}

void ContentProvider::RemoveEntityContent(int entityId, int contentType) const {
    EntityContentData* content = _registry.GetContentEntity(entityId);
    // Slot throws when the kind has no such slot, before anything is erased.
    if (content && Slot(_registry.KindOf(entityId), contentType).IsAdditional)
        std::erase_if(content->Items[_type],
                      [&](const ContentItem& item) { return item.ContentId == contentType; });
    if (content) _registry.Content.Inherit(*content, EntityText(entityId, _registry.Names));
    _registry.Save();
}

std::vector<ContentSlot> ContentProvider::Additionals(int entityId) const {
    const EntityContentData* content = _registry.GetContentEntity(entityId);
    std::vector<ContentSlot> slots =
        _registry.EntityTypes.GetCollection(_registry.KindOf(entityId)).Slots[_type];
    // For an entity without content every slot is erased, so the answer is empty.
    std::erase_if(slots, [&](const auto& slot) {
        return !slot.IsAdditional || !content || content->Find(_type, slot.Type);
    });
    return slots;
}

void ContentProvider::AddEntity(const EntityCollectionsData* collection, EntityContentData& content) const {
    if (!collection) return content.Items[_type].clear();
    Revalidate(*collection, content);
}

// Adds what required slots lack, then drops the items without a slot. With slot 1 required, slot 2
// additional and items 2 and 5, the entity gets 1, keeps 2 and loses 5. Existing items keep their
// values.
void ContentProvider::Revalidate(const EntityCollectionsData& collection, EntityContentData& content) const {
    for (const ContentSlot& slot : collection.Slots[_type]) {
        if (!slot.IsAdditional && !content.Find(_type, slot.Type))
            content.Items[_type].push_back(CreateEntity(content, slot.Type, slot.Default));
    }
    std::erase_if(content.Items[_type],
                  [&](const ContentItem& item) { return !collection.Find(_type, item.ContentId); });
}

ContentItem ContentProvider::CreateEntity(const EntityContentData& owner, int contentType,
                                          const JsonText& value) const {
    if (_type != ContentType::Locale) return {contentType, value};
    ContentItem item{contentType};
    // A locale without a value gets one template text for all its languages, made of the owner's
    // name and the definition's; a definition that isn't found counts as an empty name.
    if (value != JsonText()) {
        item.Values = Engine::Json::Read<LocaleValues>(value.Text);
        return item;
    }
    const ContentDefinition* definition = _registry.EntityTypes.FindDefinition(_type, contentType);
    item.Values.Texts.fill(TemplateText(owner.Name, definition ? definition->Name : ""));
    return item;
}

} // namespace Quarvel
