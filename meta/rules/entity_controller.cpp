/*
 * Resolves a kind and an id against the collections of the design, and passes work on the player's
 * entries to the accessor registered for the kind. Two sets of kinds meet here: the switches of
 * both Get overloads list what the design can resolve, while the registered accessors decide which
 * kinds have entries. Migrate walks the second set and asks the first, so a kind that is
 * registered needs a case in Get too. The accessors are kept as plain pointers: they must be
 * registered before the lookups and outlive them.
 */
#include "meta/rules/entity_controller.h"

#include <fmt/format.h>

namespace Quarvel::Meta {

namespace {

// The extra text is joined straight to the name of the kind, so a caller brings its own leading
// space, as in " id = 7".
[[noreturn]] void ThrowMissingCase(EntityType kind, std::string_view more = "") {
    throw std::runtime_error(fmt::format("Missing case type entity = I{0}{1}", Engine::EnumText(kind), more));
}

} // namespace

std::vector<EntityType> EntityController::StateEntityTypes() const {
    std::vector<EntityType> kinds;
    for (const auto& entry : _accessors)
        kinds.push_back(entry.first);
    // Sorting by name makes the order independent of the order of registration, and Migrate
    // removes entries in this order.
    std::ranges::sort(kinds, {}, [](EntityType kind) { return Engine::EnumText(kind); });
    return kinds;
}

IndexEntity EntityController::Get(int id, EntityType kind) const {
    auto orNone = [&](const auto& collection) {
        return collection.contains(id) ? IndexEntity{kind, id} : IndexEntity{};
    };
    // The element is looked up just for the failure on an unknown id; the comma operator drops it
    // and yields the entity.
    auto required = [&](const auto& collection) { return collection.at(id), IndexEntity{kind, id}; };
    switch (kind) {
    case EntityType::Currency:
        return orNone(_static.CurrenciesStatic.CurrencyCollection);
    case EntityType::Hero:
        return orNone(_static.HeroesStatic.HeroCollection);
    case EntityType::Road:
        return orNone(_static.RoadsStatic.RoadCollection);
    case EntityType::LevelConfig:
        return required(_static.MatchStatic.LevelConfigCollection);
    case EntityType::ShipRoom:
        return required(_static.ShipStatic.RoomCollection);
    case EntityType::Tutorial:
        return required(_static.TutorialStatic.Tutorials);
    case EntityType::Quest:
        if (_static.QuestStatic.QuestCollection.contains(id)) return {kind, id};
        throw std::runtime_error(fmt::format("No quest id = {0} in quests", id));
    case EntityType::Product:
    case EntityType::ProductCategory:
        // The returned kind may differ from the one asked for. If 5 is the id of both a category
        // and a product, the category hides the product, even when a Product was requested.
        if (_static.ShopStatic.Categories.contains(id)) return {EntityType::ProductCategory, id};
        if (_static.ShopStatic.Products.contains(id)) return {EntityType::Product, id};
        throw std::runtime_error(fmt::format("Product or category with id = {0} doesn't exist.", id));
    default:
        ThrowMissingCase(kind, fmt::format(" id = {0}", id));
    }
}

std::vector<IndexEntity> EntityController::Get(EntityType kind) const {
    std::vector<IndexEntity> entities;
    // It appends to the shared list and returns a copy of it, so a case may call it twice, ignore
    // the first result and still return everything.
    auto add = [&](EntityType ofKind, const auto& collection) {
        for (int id : OrderedIds(collection))
            entities.push_back({ofKind, id});
        return entities;
    };
    switch (kind) {
    case EntityType::Currency:
        return add(kind, _static.CurrenciesStatic.CurrencyCollection);
    case EntityType::Hero:
        return add(kind, _static.HeroesStatic.HeroCollection);
    case EntityType::Road:
        return add(kind, _static.RoadsStatic.RoadCollection);
    case EntityType::LevelConfig:
        return add(kind, _static.MatchStatic.LevelConfigCollection);
    case EntityType::ShipRoom:
        return add(kind, _static.ShipStatic.RoomCollection);
    case EntityType::Tutorial:
        return add(kind, _static.TutorialStatic.Tutorials);
    case EntityType::Quest:
        return add(kind, _static.QuestStatic.QuestCollection);
    case EntityType::Product:
    case EntityType::ProductCategory:
        // Ids ascend within each of the two kinds, not over the whole list: categories 3 and 8
        // with products 1 and 5 give 3, 8, 1, 5.
        add(EntityType::ProductCategory, _static.ShopStatic.Categories);
        return add(EntityType::Product, _static.ShopStatic.Products);
    default:
        ThrowMissingCase(kind);
    }
}

IStateEntityAccessor* EntityController::Find(EntityType kind) const {
    // If a kind was registered twice, the first accessor wins.
    for (const auto& [registered, accessor] : _accessors)
        if (registered == kind) return accessor;
    return nullptr;
}

IStateEntityAccessor& EntityController::AccessorOf(EntityType kind) const {
    IStateEntityAccessor* accessor = Find(kind);
    // A missing accessor is an error here, while GetStateValues takes it as a kind without
    // entries.
    if (!accessor) ThrowMissingCase(kind);
    return *accessor;
}

std::vector<StateKey> EntityController::GetStateValues(EntityType kind) const {
    return Find(kind) ? Find(kind)->GetStateValues() : std::vector<StateKey>();
}

EntityData* EntityController::TryGetStateData(IndexEntity entity, int additionalStateId) const {
    return AccessorOf(entity.Kind).TryGetStateData(entity.Id, additionalStateId);
}

EntityData* EntityController::TryCreateStateData(IndexEntity entity, int additionalStateId) const {
    return AccessorOf(entity.Kind).TryCreateStateData(entity.Id, additionalStateId);
}

void EntityController::Migrate() const {
    for (EntityType kind : StateEntityTypes()) {
        std::vector<IndexEntity> known = Get(kind);
        // Only ids are compared. For the shop's two kinds Get returns the same joint list, so an
        // entry stays as long as its id is known as a category or as a product.
        for (StateKey key : GetStateValues(kind))
            if (std::ranges::find(known, key.Id, &IndexEntity::Id) == known.end())
                AccessorOf(kind).Remove(key.Id, key.AdditionalStateId);
    }
}

int EntityController::GetCounterId(CounterLabelType type) const {
    for (const Design::CounterLabel& label : _static.CountersStatic.Settings->CounterTypeCollection)
        if (label.Type == type) return label.CounterId;
    return 0;
}

std::int64_t EntityController::GetValue(IndexEntity entity, int counterId) const {
    if (entity) {
        // Counters of an entity are read from its entry with the additional id 0, and a missing
        // entry counts as 0.
        const EntityData* entry = TryGetStateData(entity, 0);
        return entry ? entry->CounterOrZero(counterId) : 0;
    }
    // The design is asked first, so an unknown counter id fails even if the player has a value for
    // it.
    const Design::Counter& design = _static.CountersStatic.CounterCollection.at(counterId);
    const CounterState* counter = _state.CountersState->CounterCollection.Find(counterId);
    return counter ? counter->Value.Get() : design.DefaultValue;
}

const Design::LinkEntity& EntityController::GetConstantEntity(int id) const {
    return *_static.CountersStatic.ConstantEntityCollection.at(id).Value;
}

const Design::LinkEntityCollection& EntityController::GetConstantEntityCollection(int id) const {
    return *_static.CountersStatic.ConstantEntityListCollection.at(id).Value;
}

const Design::LinkEntityMap& EntityController::GetConstantEntityMap(int id) const {
    return *_static.CountersStatic.ConstantEntityMap.at(id).Value;
}

} // namespace Quarvel::Meta
