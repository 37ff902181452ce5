// Reaches entities and settings by their kind, for code that serves all of them alike.
#pragma once

#include "design_data/records/link.h"

namespace Quarvel::Design {

struct StaticData;

/// Where the entities of one kind, or the shared rules of one language, stand in the tree.
struct Collection {
    /// In the order of the document.
    std::vector<int> Ids(const StaticData& data) const;
    /// A record of type Element(), or null.
    const void* Find(const StaticData& data, int id) const { return FindIn(In(data), id); }
    void* Find(StaticData& data, int id) const { return const_cast<void*>(FindIn(In(data), id)); }
    /// Makes a fresh record with this id, at the end or at the position.
    void* Add(StaticData& data, int id, std::optional<std::size_t> position = {}) const;
    bool Remove(StaticData& data, int id) const { return RemoveFrom(const_cast<void*>(In(data)), id); }

    const Engine::Type& Element() const { return *Member->Type->Element; }
    const void* In(const StaticData& data) const { return Member->In(Section->In(&data)); }

    LinkKind Kind;
    const Engine::Field* Section; // of StaticData
    const Engine::Field* Member;  // of that section
    const void* (*FindIn)(const void* entities, int id);
    void* (*InsertInto)(void* entities, int id, std::size_t position);
    bool (*RemoveFrom)(void* entities, int id);
};

/// The 47 kinds of entities and the three languages.
std::span<const Collection> Collections();
/// Null for a kind that has none.
const Collection* CollectionOf(LinkKind kind);

/// What a Link of this type names; nothing for any other type.
std::optional<LinkKind> KindOfLink(const Engine::Type& type);

/// The same for a field's ids or keys. In LinkEntity and its two relatives the record's own value tells the
/// kind.
std::optional<LinkKind> KindOfIds(const Engine::Type& recordType, const void* record,
                                  const Engine::Field& field);

enum class SettingsType {
    QuestSettings = 6446356,
    PveSettings = 6929752,
    TaskSettings = 8806184,
    CurrenciesSettings = 10996560,
    StartSessionSettings = 11750058,
    ShopSettings = 13331654,
    MatchSettings = 13847550,
    HeroSettings = 14484476,
    MatchRewardsSettings = 14567106,
    RoadSettings = 15453058,
    LoseStreakSettings = 15667892,
    CounterSettings = 16710626,
    AnalyticSettings = 17893660,
    DeltaPurposesSettings = 17985752,
    RewardGeneratorSettings = 18111574,
    PerkSettings = 19515746,
    CheatSettings = 19560336,
    CosmeticsSettings = 19628128,
    TutorialSettings = 21814666,
    PlayerSettings = 21899052,
    TimeSettings = 22671458,
    RatingSettings = 24781326,
    TeamBalancerSettings = 24935928,
    ShipSettings = 25087222
};
ENUM_NAMES(SettingsType, QuestSettings, PveSettings, TaskSettings, CurrenciesSettings, StartSessionSettings,
           ShopSettings, MatchSettings, HeroSettings, MatchRewardsSettings, RoadSettings, LoseStreakSettings,
           CounterSettings, AnalyticSettings, DeltaPurposesSettings, RewardGeneratorSettings, PerkSettings,
           CheatSettings, CosmeticsSettings, TutorialSettings, PlayerSettings, TimeSettings, RatingSettings,
           TeamBalancerSettings, ShipSettings);

/// A record of whatever type.
struct AnyRecord {
    const Engine::Type* Type = nullptr;
    void* Value = nullptr;
};

/// The record that is named like the code. Its value is null when it is absent or the code is unknown.
AnyRecord FindSettings(StaticData& data, SettingsType type);

} // namespace Quarvel::Design
