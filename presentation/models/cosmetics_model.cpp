/*
 * Turns the static cosmetics into models and finds them by id, kind and context. CosmeticsModel
 * first makes a model for each item, then groups them by kind and context into categories, which
 * only point to the items it keeps. Reactive conditions tell whether an item is unlocked or
 * equipped; they drive the alerts, the analytics and the values of the categories. Lookups that
 * find nothing return null, and the Get functions log it as well.
 */
#include "presentation/models/cosmetics_model.h"

#include "design_data/runtime/cosmetics_static_extension.h"
#include "engine/core/log.h"

namespace Quarvel {

using CosmeticsStaticExtension::GetSettings, CosmeticsStaticExtension::KnownItem;

// Alert paths contain this text and alerts are saved under them, so changing it would change the
// paths of saved alerts.
std::string CosmeticsKindName(CosmeticsType kind) {
    return "I" + Engine::EnumText(kind);
}

// Members are initialised in the order of their declaration, so Id must be declared before Price,
// and Id and Type before IsEquipped and IsUnlocked, which read them here.
CosmeticsItemModel::CosmeticsItemModel(const SharedModelsHelper& helper, const Design::CosmeticsItem& item)
    : Static(item), Id(item.Id), Type(CosmeticsStaticExtension::GetCosmeticsType(item)),
      Price(CosmeticsStaticExtension::GetRaritySettings(helper.Static.CosmeticsStatic, Id).Price),
      Rarity(helper.Static.CosmeticsStatic.Rarities.at(item.Rarity)),
      IsDefault(item.Rarity == helper.Static.CosmeticsStatic.CosmeticsSettings->DefaultRarity),
      IsEquipped(helper.Reactive.GetReactiveCondition(
          GetSettings(helper.Static.CosmeticsStatic, Type).IsEquippedCondition,
          ControllersContext::Of(EntityType::CosmeticsItem, Id))),
      IsUnlocked(helper.Reactive.GetReactiveCondition(
          GetSettings(helper.Static.CosmeticsStatic, Type).IsUnlockedCondition,
          ControllersContext::Of(EntityType::CosmeticsItem, Id))) {
    // The callbacks keep this and parts of the helper by reference, so a model must stay at its
    // address and the helper must outlive the subscriptions. Default items raise no alert.
    _disposables += IsUnlocked->Subscribe([this, &alerts = helper.Alert](bool isUnlocked) {
        if (isUnlocked && !IsDefault) alerts.CreateSaved(AlertPath()).Set(AlertPriority::New);
    });
    _disposables += IsEquipped->SubscribeToChanges([this, &helper](bool isEquipped) {
        // Taking an item off isn't reported, only putting one on.
        if (isEquipped) ReportEquipping(helper.Controllers.GetCosmeticsContext(Id).EntityId());
    });
}

const Design::CosmeticsItem& CosmeticsItemModel::GetItem(CosmeticsType kind) const {
    if (kind == Type) return Static;
    // Asking for the wrong kind is a caller's mistake and throws, unlike an unknown id, which
    // gives null.
    throw std::invalid_argument("Cosmetics item is not " + CosmeticsKindName(kind) + ". It is " +
                                Engine::EnumText(Type));
}

std::vector<std::string> CosmeticsItemModel::AlertPath() const {
    using Engine::EnumText;
    std::vector<std::string> path{EnumText(RoomType::Profile)};
    // Item 42 of hero 3 gets the parts Heroes, 3, Cosmetics, the kind's name and 42. A profile
    // item has Profile in place of the first two.
    if (!Static.IsProfileCosmetics()) path = {EnumText(RoomType::Heroes), std::to_string(Static.Hero.Id)};
    path.insert(path.end(), {EnumText(AlertType::Cosmetics), CosmeticsKindName(Type), std::to_string(Id)});
    return path;
}

void CosmeticsItemModel::ReportEquipping(int contextId) const {
    AnalyticEvent event(AnalyticEventType::CosmeticsEquipped);
    event.AddParam(AnalyticDynamicParamObject::Type, CosmeticsKindName(Type))
        .AddParam(AnalyticDynamicParamEntity::Name, Id)
        .AddParam(AnalyticDynamicParamEntity::Rarity, Rarity.Id);
    // Context 0 means that no entity wears the item, and it is sent as the text Profile instead of
    // an entity.
    if (contextId != 0)
        event.AddParam(AnalyticDynamicParamEntity::Context, contextId);
    else
        event.AddParam(AnalyticDynamicParamObject::Context, "Profile");
    AnalyticHandler::Send(event);
}

// The first item speaks for the whole list, so all must share one kind and context. An empty list
// throws in at(0).
CosmeticsCategoryModel::CosmeticsCategoryModel(const SharedModelsHelper& helper,
                                               std::vector<const CosmeticsItemModel*> items)
    : Items(std::move(items)), Type(Items.at(0)->Type),
      ContextId(helper.Controllers.GetCosmeticsContext(Items[0]->Id).EntityId()),
      ItemsCount(static_cast<int>(std::ranges::count(Items, false, &CosmeticsItemModel::IsDefault))),
      UnlockedItemsCount([this] {
          // Default items are left out here as in ItemsCount, so the two can be compared: of five
          // items with one default and two others unlocked, the counts are 4 and 2.
          return static_cast<int>(std::ranges::count_if(Items, [](const CosmeticsItemModel* item) {
              return !item->IsDefault && item->IsUnlocked->Get();
          }));
      }),
      EquippedItem([this, &helper,
                    id = helper.Reactive.GetReactiveFormula(
                        GetSettings(helper.Static.CosmeticsStatic, Type).GetEquippedFormula,
                        helper.Controllers.GetCosmeticsContext(Items[0]->Id))] {
          // The formula is fetched once, when the category is made; each evaluation reads its
          // current value and turns it into an item id. The result is null, and logged, if that id
          // isn't in this category.
          return Get(KnownItem(helper.Static.CosmeticsStatic, WholeValue(id->Get()), Type, ContextId));
      }) {}

// Silent on a miss, for callers that only want to ask.
const CosmeticsItemModel* CosmeticsCategoryModel::TryGet(int id) const {
    auto found = std::ranges::find(Items, id, &CosmeticsItemModel::Id);
    return found == Items.end() ? nullptr : *found;
}

const CosmeticsItemModel* CosmeticsCategoryModel::Get(int id) const {
    if (!TryGet(id)) Engine::Log::Error("No cosmetics item with id={0}, contextId={1}.", id, ContextId);
    return TryGet(id);
}

CosmeticsModel::CosmeticsModel(const SharedModelsHelper& helper)
    : DefaultRarity(helper.Static.CosmeticsStatic.Rarities.at(
          helper.Static.CosmeticsStatic.CosmeticsSettings->DefaultRarity)) {
    Engine::OrderedMap<CosmeticsType, Engine::OrderedMap<int, std::vector<const CosmeticsItemModel*>>> groups;
    for (const auto& [id, item] : helper.Static.CosmeticsStatic.Cosmetics) {
        // The groups and later the categories keep this address, so _items must not move its
        // models as it grows.
        const CosmeticsItemModel& model = _items.Add(id, helper, item);
        groups[model.Type][helper.Controllers.GetCosmeticsContext(id).EntityId()].push_back(&model);
    }
    // Categories are made only after the groups are complete, because each takes its list and
    // counts it on construction.
    for (const auto& [kind, contexts] : groups)
        for (const auto& [contextId, items] : contexts)
            _categories[kind].Add(contextId, helper, items);
}

const CosmeticsItemModel* CosmeticsModel::Get(int id) const {
    if (!_items.Find(id)) Engine::Log::Error("No cosmetics item with id={0}.", id);
    return _items.Find(id);
}

const CosmeticsItemModel* CosmeticsModel::Get(CosmeticsType kind, int id, int contextId) const {
    const CosmeticsCategoryModel* category = FindCategory(kind, contextId);
    // An item that exists under another kind or context counts as missing, and is logged like an
    // unknown id.
    if (category && category->TryGet(id)) return category->TryGet(id);
    Engine::Log::Error("No cosmetics item with id={0} with type={1}, contextId={2}.", id,
                       CosmeticsKindName(kind), contextId);
    return nullptr;
}

const CosmeticsCategoryModel* CosmeticsModel::FindCategory(CosmeticsType kind, int contextId) const {
    // Asking contains first matters, since at throws for a kind without items.
    return _categories.contains(kind) ? _categories.at(kind).Find(contextId) : nullptr;
}

const CosmeticsCategoryModel* CosmeticsModel::GetCategory(CosmeticsType kind, int contextId) const {
    if (const CosmeticsCategoryModel* category = FindCategory(kind, contextId)) return category;
    // The two messages tell a kind that lacks this context from a kind that has no items at all.
    if (_categories.contains(kind))
        Engine::Log::Error("No category of type={0} with contextId={1}.", CosmeticsKindName(kind), contextId);
    else
        Engine::Log::Error("No category with type={0} and contextId={1}.", CosmeticsKindName(kind),
                           contextId);
    return nullptr;
}

// Gathers the items of one context kind by kind, in the order of _categories. Kinds without that
// context are skipped silently, so the result may be empty.
std::vector<const CosmeticsItemModel*> CosmeticsModel::GetItems(int contextId) const {
    std::vector<const CosmeticsItemModel*> items;
    for (const auto& entry : _categories)
        if (const CosmeticsCategoryModel* category = entry.second.Find(contextId))
            std::ranges::copy(category->Items, std::back_inserter(items));
    return items;
}

} // namespace Quarvel
