/*
 * Unlocks and equips cosmetics by running the conditions and impacts that the design's settings
 * give for an item, with the item as their context. Nothing is remembered here: whether an item is
 * unlocked is asked of its condition each time, so an unlock shows only through what its impact
 * has changed.
 */
#include "meta/mechanics/cosmetics_mechanic.h"

#include "design_data/runtime/cosmetics_static_extension.h"

namespace Quarvel::Meta {

using CosmeticsStaticExtension::GetSettings;

namespace {

ControllersContext OfItem(int itemId) {
    return ControllersContext::Of(EntityType::CosmeticsItem, itemId);
}

} // namespace

void CosmeticsMechanic::StartSession() {
    for (const auto& [id, item] : _static.Cosmetics) {
        // Items already unlocked are passed over, so a later session doesn't equip the defaults
        // over the player's choice.
        if (!item.IsProfileCosmetics() || item.Rarity != _static.CosmeticsSettings->DefaultRarity ||
            IsItemUnlocked(id))
            continue;
        // Must come before EquipItem, which does nothing while the item's condition still says
        // locked.
        UnlockItem(id, AnalyticSource::Default);
        EquipItem(id);
    }
}

bool CosmeticsMechanic::IsItemUnlocked(int itemId) const {
    return _rules.Condition.Check(GetSettings(_static, itemId).IsUnlockedCondition, OfItem(itemId));
}

void CosmeticsMechanic::UnlockItem(int itemId, const Source& source) {
    if (IsItemUnlocked(itemId)) return;
    _rules.Impact.Execute(GetSettings(_static, itemId).UnlockImpact, OfItem(itemId));

    const Design::CosmeticsItem& item = _static.Cosmetics.at(itemId);
    AnalyticEvent event(AnalyticEventType::CosmeticsUnlocked);
    event.AddParam(AnalyticDynamicParamObject::Type, "I" + Engine::EnumText(item.Type))
        .AddParam(AnalyticDynamicParamEntity::Name, itemId)
        .AddParam(AnalyticDynamicParamEntity::Rarity, item.Rarity)
        .AddSources(source.Type, source.SubSources);
    // An item whose context names no hero is reported under Profile.
    if (IndexEntity hero = _rules.GetCosmeticsContext(itemId).Entity)
        event.AddParam(AnalyticDynamicParamEntity::Context, hero.Id);
    else
        event.AddParam(AnalyticDynamicParamObject::Context, "Profile");
    _rules.Analytic.Send(event);
}

void CosmeticsMechanic::EquipItem(int itemId) {
    if (IsItemUnlocked(itemId))
        _rules.Impact.Execute(GetSettings(_static, itemId).EquipImpact, OfItem(itemId));
}

} // namespace Quarvel::Meta
