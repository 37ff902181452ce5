/*
 * Serves entities and settings of many kinds through type descriptions instead of code for one
 * type. Row turns a member of a section into a Collection: two fields that lead from StaticData to
 * the holder, and three functions that work on it through untyped pointers. Collections lists them
 * once, and the lookups by kind or by link type search that list, so an entity kind left out of it
 * is unknown to them. FindSettings walks the sections instead, as settings are single records
 * without ids.
 */
#include "design_data/records/collections.h"

#include "design_data/records/kinds.h"
#include "design_data/records/static_data.h"

namespace Quarvel::Design {

using Engine::Field;
using Engine::Type;
using Engine::TypeOf;

namespace {

// Types are compared by address, so TypeOf must give one object per type. The record must have a
// field of the type, as the result is dereferenced unasked; of several the first is taken.
const Field* FieldOfType(const Type& record, const Type& type) {
    return &*std::ranges::find(record.Record().Fields, &type, &Field::Type);
}

// The member pointer is there to deduce Section, Kind and T; its value isn't used. As the kind is
// part of the holder's type, FieldOfType can tell members of different kinds apart.
template<class Section, auto Kind, class T>
Collection Row(Entities<Kind, T> Section::*) {
    using Holder = Entities<Kind, T>;
    return {Kind,
            FieldOfType(TypeOf<StaticData>, TypeOf<Section>),
            FieldOfType(TypeOf<Section>, TypeOf<Holder>),
            [](const void* entities, int id) -> const void* {
                return static_cast<const Holder*>(entities)->Find(id);
            },
            [](void* entities, int id, std::size_t position) -> void* {
                Holder& holder = *static_cast<Holder*>(entities);
                if (position < holder.size()) {
                    // New keys go to the end of the holder, so a record gets into the middle by
                    // filling it anew. With the ids 5, 8, 9, adding 7 at position 1 puts back 5,
                    // then a blank 7 as the size is 1, then 8 and 9. Pointers to the old records
                    // don't survive this.
                    Holder before = std::exchange(holder, {});
                    for (auto& [key, entity] : before) {
                        if (holder.size() == position) holder[id];
                        holder[key] = std::move(entity);
                    }
                }
                return &(holder[id] = {});
            },
            [](void* entities, int id) { return static_cast<Holder*>(entities)->erase(id); }};
}

} // namespace

std::span<const Collection> Collections() {
    static const Collection collections[] = {
        Row(&ClientElementStatic::ClientStateElements),
        Row(&ControllerElementsStatic::ConditionCollection),
        Row(&ControllerElementsStatic::FormulaCollection),
        Row(&ControllerElementsStatic::ImpactCollection),
        Row(&CosmeticsStatic::Cosmetics),
        Row(&CosmeticsStatic::Rarities),
        Row(&CountersStatic::ConstantCollection),
        Row(&CountersStatic::ConstantEntityCollection),
        Row(&CountersStatic::ConstantEntityListCollection),
        Row(&CountersStatic::ConstantEntityMap),
        Row(&CountersStatic::CounterCollection),
        Row(&CountersStatic::LimitCollection),
        Row(&CurrenciesStatic::CurrencyCollection),
        Row(&DeltaPurposesStatic::PurposesCollection),
        Row(&DialogStatic::Dialogs),
        Row(&DialogStatic::Emojis),
        Row(&DialogStatic::Npc),
        Row(&DialogStatic::Pivots),
        Row(&DialogStatic::Slides),
        Row(&DialogStatic::VideoSlideCollection),
        Row(&HeroesStatic::AbilityCollection),
        Row(&HeroesStatic::AbilitySlotCollection),
        Row(&HeroesStatic::ConsumableCollection),
        Row(&HeroesStatic::ExplosionCollection),
        Row(&HeroesStatic::HeroCollection),
        Row(&HeroesStatic::RagdollCollection),
        Row(&LeaguesStatic::LeagueCollection),
        Row(&MatchResultStatic::RewardTypes),
        Row(&MatchStatic::GameModeCollection),
        Row(&MatchStatic::LevelCollection),
        Row(&MatchStatic::LevelConfigCollection),
        Row(&MatchStatic::MatchModifierCollection),
        Row(&MatchStatic::MatchTauntCollection),
        Row(&NotificationStatic::LocalNotificationsCollection),
        Row(&PerksStatic::PerkCollection),
        Row(&QuestStatic::CareerCollection),
        Row(&QuestStatic::QuestCollection),
        Row(&RewardGeneratorsStatic::RewardCollection),
        Row(&RewardGeneratorsStatic::RewardDescriptionCollection),
        Row(&RewardGeneratorsStatic::RewardGeneratorCollection),
        Row(&RoadsStatic::RoadCollection),
        Row(&ShipStatic::CustomizeItemCollection),
        Row(&ShipStatic::RoomCollection),
        Row(&ShopStatic::Categories),
        Row(&ShopStatic::Products),
        Row(&SocialNetworkStatic::SocialNetworkCollection),
        Row(&TasksStatic::TaskCollection),
        Row(&TimeStatic::TimeRefreshData),
        Row(&TutorialStatic::Slides),
        Row(&TutorialStatic::Tutorials),
    };
    return collections;
}

const Collection* CollectionOf(LinkKind kind) {
    auto collection = std::ranges::find(Collections(), kind, &Collection::Kind);
    return collection == Collections().end() ? nullptr : &*collection;
}

std::vector<int> Collection::Ids(const StaticData& data) const {
    std::vector<int> ids;
    Member->Type->Each(In(data),
                       [&](const void* id, const void*) { ids.push_back(*static_cast<const int*>(id)); });
    return ids;
}

void* Collection::Add(StaticData& data, int id, std::optional<std::size_t> position) const {
    // Without a position SIZE_MAX is passed, which is not below the size, so a new record goes to
    // the end.
    void* record = InsertInto(const_cast<void*>(In(data)), id, position.value_or(SIZE_MAX));
    if (const Field* field = Element().Record().Find("id")) *static_cast<int*>(field->In(record)) = id;
    return record;
}

std::optional<LinkKind> KindOfLink(const Type& type) {
    if (type.Shape != Engine::Shape::Integer || &type == &TypeOf<int>) return {};
    if (&type == &TypeOf<Link<DropdownType::ControlId>>) return DropdownType::ControlId;
    if (&type == &TypeOf<Link<DropdownType::WindowId>>) return DropdownType::WindowId;
    if (&type == &TypeOf<Link<DropdownType::StateElementId>>) return DropdownType::StateElementId;
    for (const Collection& collection : Collections())
        if (collection.Member->Type->Key == &type) return collection.Kind;
    return {};
}

std::optional<LinkKind> KindOfIds(const Type& recordType, const void* record, const Field& field) {
    if (&recordType == &TypeOf<LinkEntity> || &recordType == &TypeOf<LinkEntityCollection> ||
        &recordType == &TypeOf<LinkEntityMap>) {
        // The first field holds the kind itself and names nothing. For the others it decides: if
        // it says Hero, the ids beside it are heroes.
        const Field& kind = recordType.Record().Fields[0];
        if (&field == &kind) return {};
        return *static_cast<const EntityType*>(kind.In(record));
    }
    // Goes through boxes and lists to what they hold, but stops at a map, whose keys are judged: a
    // list of hero links gives the hero kind, a map keyed by CosmeticsType gives nothing.
    const Type* type = field.Type;
    while (type->Element && !type->Key)
        type = type->Element;
    return KindOfLink(type->Key ? *type->Key : *type);
}

AnyRecord FindSettings(StaticData& data, SettingsType type) {
    std::string name = Engine::EnumText(type);
    // Matched by the record's name, not the field's: CounterSettings is found in CountersStatic
    // although its field is called Settings. If the box is empty, the type is still returned, with
    // a null value.
    for (const Field& section : StaticData::DescribeRecord().Fields)
        for (const Field& field : section.Type->Record().Fields)
            if (field.Type->Shape == Engine::Shape::Optional && field.Type->Element->Record().Name == name)
                return {field.Type->Element, Held(*field.Type, field.In(section.In(&data)))};
    return {};
}

} // namespace Quarvel::Design
