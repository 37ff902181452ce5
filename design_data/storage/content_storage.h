// The content of entities, match parameters and groups of perks: all files of content/Entities.
#pragma once

#include <deque>

#include "design_data/storage/content_records.h"

namespace Quarvel {

/// What the star of a family, such as "Hero/*", stands for in an entity's key; empty when it is none of hers.
std::string_view StarOf(std::string_view family, std::string_view key);

class ScriptableContentStorage {
public:
    /// Null when there is none.
    const EntityContentData* GetEntity(int objectId) const;
    EntityContentData* GetEntity(int objectId);

    /// The entities, then the parameters, then the groups of perks.
    std::vector<const EntityContentData*> Owners() const;
    /// The items of one kind in that order: the sprites, the templates and so on.
    std::vector<std::pair<ContentId, const ContentItem*>> All(ContentType type) const;
    std::map<ContentId, std::string> GetEntityLocales(LocaleType type) const;
    std::map<int, std::string> AllTechNames() const;
    std::vector<MatchParamContainer> AllParams() const;
    /// From each perk to the first group that holds it.
    std::map<int, int> AllPerkParams() const;

    /// Gives the entity that is called `key` ("Hero/Lynx") what its families say and it doesn't. The first
    /// one wins.
    void Inherit(EntityContentData& entity, std::string_view key) const;

    /// Every entity of the design has an entry, also one that no file names.
    std::deque<EntityContentData> Entities;
    /// What many entities share. The name is "Hero/*", and $Each in a value is what the star stands for.
    std::deque<EntityContentData> Families;
    ParamsContentData Params;
};

} // namespace Quarvel
