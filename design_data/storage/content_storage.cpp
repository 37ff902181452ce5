/*
 * Answers lookups over entities, parameters and perk groups, and fills entities with what their
 * families share. Inherit matches an entity's key against each family by StarOf and copies what is
 * lacking, with the matched part put in place of $Each. The listing methods build on Owners and
 * All, whose pointers lead into this storage and hold only while its lists are left unchanged.
 */
#include "design_data/storage/content_storage.h"

namespace Quarvel {

std::string_view StarOf(std::string_view family, std::string_view key) {
    std::size_t star = family.find('*');
    std::string_view tail = family.substr(star + 1);
    bool fits = key.size() >= family.size() && key.starts_with(family.substr(0, star)) && key.ends_with(tail);
    return fits ? key.substr(star, key.size() - tail.size() - star) : std::string_view();
}

namespace {

void FillIn(std::string& text, std::string_view star) {
    constexpr std::string_view name = "$Each";
    // The search goes on behind the inserted text, so a star that itself contained $Each couldn't
    // keep the loop going forever.
    for (std::size_t at = 0; (at = text.find(name, at)) != text.npos; at += star.size())
        text.replace(at, name.size(), star);
}

} // namespace

const EntityContentData* ScriptableContentStorage::GetEntity(int objectId) const {
    auto found = std::ranges::find(Entities, objectId, &EntityContentData::EntityId);
    return found == Entities.end() ? nullptr : &*found;
}

EntityContentData* ScriptableContentStorage::GetEntity(int objectId) {
    return const_cast<EntityContentData*>(std::as_const(*this).GetEntity(objectId));
}

void ScriptableContentStorage::Inherit(EntityContentData& entity, std::string_view key) const {
    for (const EntityContentData& family : Families) {
        std::string_view star = StarOf(family.Name, key);
        if (star.empty()) continue;
        if (entity.File.empty()) entity.File = family.File;
        // The list is taken whole or not at all; parameters of several families are never merged.
        if (entity.Params.empty()) entity.Params = family.Params;
        for (ContentType type : AllContentTypes) {
            // Taken by value, because the star is filled in below and the family must keep its
            // $Each for the next entity. The copy also keeps the family's file.
            for (ContentItem item : family.Items[type]) {
                // Items copied from an earlier family are found here too, which is why the order
                // of Families decides.
                if (entity.Find(type, item.ContentId)) continue;
                FillIn(item.Value.Text, star);
                for (std::string& text : item.Values.Texts)
                    FillIn(text, star);
                entity.Items[type].push_back(std::move(item));
            }
        }
    }
}

std::vector<const EntityContentData*> ScriptableContentStorage::Owners() const {
    std::vector<const EntityContentData*> owners;
    auto add = [&](const auto& list) {
        for (const EntityContentData& owner : list)
            owners.push_back(&owner);
    };
    add(Entities);
    add(Params.Values);
    add(Params.PerkValues);
    return owners;
}

std::vector<std::pair<ContentId, const ContentItem*>> ScriptableContentStorage::All(ContentType type) const {
    std::vector<std::pair<ContentId, const ContentItem*>> items;
    for (const EntityContentData* owner : Owners()) {
        for (const ContentItem& item : owner->Items[type])
            items.emplace_back(ContentId{owner->EntityId, item.ContentId}, &item);
    }
    return items;
}

std::map<ContentId, std::string> ScriptableContentStorage::GetEntityLocales(LocaleType type) const {
    std::map<ContentId, std::string> texts;
    for (const auto& [id, item] : All(ContentType::Locale))
        texts[id] = item->Values.Shown(type);
    return texts;
}

std::map<int, std::string> ScriptableContentStorage::AllTechNames() const {
    std::map<int, std::string> names;
    for (const EntityContentData& entity : Entities)
        names.emplace(entity.EntityId, entity.Name);
    return names;
}

std::vector<MatchParamContainer> ScriptableContentStorage::AllParams() const {
    std::vector<MatchParamContainer> containers;
    for (const EntityContentData& entity : Entities) {
        // An entity without parameters still gets a container, an empty one. Ids that match no
        // parameter are left out.
        MatchParamContainer& container = containers.emplace_back(entity.EntityId);
        for (int id : entity.Params) {
            auto param = std::ranges::find(Params.Values, id, &EntityContentData::EntityId);
            if (param != Params.Values.end()) container.Values.push_back({id, param->Type});
        }
    }
    return containers;
}

std::map<int, int> ScriptableContentStorage::AllPerkParams() const {
    std::map<int, int> groups;
    for (const auto& group : Params.PerkValues) {
        for (int perk : group.Perks)
            groups.emplace(perk, group.EntityId);
    }
    return groups;
}

} // namespace Quarvel
