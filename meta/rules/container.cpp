/*
 * Fills the rule controllers by letting each family of providers register itself with the
 * container, whose members all exist by then, and builds the context of a cosmetics item.
 */
#include "meta/rules/container.h"

#include "design_data/runtime/cosmetics_static_extension.h"

namespace Quarvel::Meta {

Container::Container(const Design::StaticData& staticData, StateData& state, LogicData& data, Logger& log)
    : Static(staticData), State(state), Data(data), Log(log) {
    RegisterConditions(*this);
    RegisterFormulas(*this);
    RegisterImpacts(*this);
    RegisterContextChanges(*this);
    RegisterCounters(*this);
    RegisterMatchResult(*this);
}

ControllersContext Container::GetCosmeticsContext(int cosmeticsId) const {
    const Design::CosmeticsItem& item =
        CosmeticsStaticExtension::GetItem(Static.CosmeticsStatic, cosmeticsId);
    // An item of no hero gets an empty entity.
    return {.Entity = item.IsHeroCosmetics() ? Entities.Get(item.Hero, EntityType::Hero) : IndexEntity{}};
}

} // namespace Quarvel::Meta
