// Heroes, their abilities and perks, and what raising them costs.
#pragma once

#include "design_data/records/prices.h"
#include "design_data/records/rules.h"

namespace Quarvel {

enum class PerkType { Offensive, Defensive, Timings, Movement };
ENUM_NAMES(PerkType, Offensive, Defensive, Timings, Movement);

namespace Design {

struct HeroLevel {
    int CardsCost = 0;
    Box<Price> UpgradePrice;
    FIELDS(HeroLevel, CardsCost, UpgradePrice);
};

struct AddingHero {
    Link<EntityType::Hero> HeroId;
    int Level = 0;
    FIELDS(AddingHero, HeroId, Level);
};

struct HeroSettings {
    Link<EntityType::Currency> EctoniumCurrencyId; // turns one for one into any hero's cards
    std::vector<HeroLevel> HeroLevels; // index L prices the step from L to L + 1, so the first is never paid
    std::vector<AddingHero> StartHeroes;
    Box<ImpactRoot> UpgradeHeroImpact;
    Box<ImpactRoot> CreateHeroImpact;
    Link<EntityType::AbilitySlot> UltimateSlot;
    Link<EntityType::AbilitySlot> WeaponSlot;
    FIELDS(HeroSettings, EctoniumCurrencyId, HeroLevels, StartHeroes, UpgradeHeroImpact, CreateHeroImpact,
           UltimateSlot, WeaponSlot);
};

struct AbilitySlot {
    int DropPerkHeroLevel = 0;   // from this level on its perks can be found
    int UnlockPerkHeroLevel = 0; // and from this one, worn
    int Order = 0;
    int Id = 0;
    FIELDS(AbilitySlot, DropPerkHeroLevel, UnlockPerkHeroLevel, Order, Id);
};

struct Hero {
    Link<EntityType::Ragdoll> Ragdoll;
    Links<EntityType::Ability> Abilities;
    Link<EntityType::Currency> HeroCardsCurrency;
    int MinPlayerLevelForBots = 0;
    int Order = 0;
    Link<EntityType::ConstantListCollection> CareerQuests; // its career nodes, in order
    Link<EntityType::Explosion> Explosion;
    int Id = 0;
    FIELDS(Hero, Ragdoll, Abilities, HeroCardsCurrency, MinPlayerLevelForBots, Order, CareerQuests, Explosion,
           Id);
};

struct Ragdoll {
    int Id = 0;
    FIELDS(Ragdoll, Id);
};

struct Ability {
    Link<EntityType::Consumable> Consumable;
    Link<EntityType::Explosion> Explosion;
    Link<EntityType::AbilitySlot> SlotId;
    Links<EntityType::Perk> PerkIds;
    int Id = 0;
    FIELDS(Ability, Consumable, Explosion, SlotId, PerkIds, Id);
};

struct Consumable {
    Link<EntityType::Explosion> Explosion;
    int Id = 0;
    FIELDS(Consumable, Explosion, Id);
};

struct Explosion {
    int Id = 0;
    FIELDS(Explosion, Id);
};

struct HeroesStatic {
    Box<HeroSettings> HeroUpgradeSettings;
    Entities<EntityType::AbilitySlot, AbilitySlot> AbilitySlotCollection;
    Entities<EntityType::Hero, Hero> HeroCollection;
    Entities<EntityType::Ragdoll, Ragdoll> RagdollCollection;
    Entities<EntityType::Ability, Ability> AbilityCollection;
    Entities<EntityType::Consumable, Consumable> ConsumableCollection;
    Entities<EntityType::Explosion, Explosion> ExplosionCollection;
    FIELDS(HeroesStatic, HeroUpgradeSettings, AbilitySlotCollection, HeroCollection, RagdollCollection,
           AbilityCollection, ConsumableCollection, ExplosionCollection);
};

struct PerkSettings {
    std::vector<Price> SlotUpgradePrices; // indexed like the hero levels
    Box<ImpactRoot> UnlockPerkImpact;     // in the context of the perk's hero
    FIELDS(PerkSettings, SlotUpgradePrices, UnlockPerkImpact);
};

struct Perk {
    Link<EntityType::Hero> HeroId;
    Link<EntityType::AbilitySlot> SlotId;
    PerkType Type{};
    int Id = 0;
    FIELDS(Perk, HeroId, SlotId, Type, Id);
};

struct PerksStatic {
    Box<Design::PerkSettings> PerkSettings;
    Entities<EntityType::Perk, Perk> PerkCollection;
    FIELDS(PerksStatic, PerkSettings, PerkCollection);
};

} // namespace Design
} // namespace Quarvel
