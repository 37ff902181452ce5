// Edits one kind of content, and keeps its definitions, slots and items in line with each other.
#pragma once

#include "design_data/storage/content_records.h"

namespace Quarvel {

class EditorDataProcessor;

class ContentProvider {
public:
    ContentProvider(EditorDataProcessor& registry, ContentType type) : _registry(registry), _type(type) {}

    /// These two throw when there is none. Who changes the result asks the registry to save.
    ContentDefinition& Definition(std::string_view name) const;
    ContentSlot& Slot(EntityType dataType, int contentId) const;

    void AddDefault(const std::string& name) const;
    /// Throws for an unknown name or kind. Unless the slot is additional, GiveToAll follows.
    void AddToCollection(EntityType dataType, std::string_view contentName, bool isAdditional,
                         const Engine::JsonText& value) const;
    /// Every entity of the kind must have the item from now on. Who lacks it gets the slot's value; without
    /// one this throws.
    void GiveToAll(EntityType dataType, int contentId) const;
    void RemoveFromCollection(EntityType dataType, int contentId) const;

    void SetEntityContent(int entityId, int contentType, const Engine::JsonText& value) const;
    /// Only the item of an additional slot goes.
    void RemoveEntityContent(int entityId, int contentType) const;
    /// The additional slots for which the entity has no item.
    std::vector<ContentSlot> Additionals(int entityId) const;

    // These two save nothing.
    void AddEntity(const EntityCollectionsData* collection, EntityContentData& content) const;
    void Revalidate(const EntityCollectionsData& collection, EntityContentData& content) const;

private:
    EntityCollectionsData& Collection(EntityType dataType) const;
    ContentItem CreateEntity(const EntityContentData& owner, int contentType,
                             const Engine::JsonText& value) const;

    EditorDataProcessor& _registry;
    ContentType _type;
};

} // namespace Quarvel
