// Skins, poses, avatars and backgrounds: the items, their rarities, and the rules of owning and wearing them.
#pragma once

#include "design_data/records/prices.h"
#include "design_data/records/rules.h"

namespace Quarvel::Design {

struct Rarity {
    int SortingOrder = 0;
    int Id = 0;
    FIELDS(Rarity, SortingOrder, Id);
};

struct CosmeticsItem {
    CosmeticsItemType Type{};
    Link<EntityType::Rarity> Rarity;
    int Order = 0;
    int Id = 0;
    Link<EntityType::Hero> Hero;
    int AnimationIndex = 0;

    bool IsHeroCosmetics() const {
        return Type == CosmeticsItemType::HeroSkin || Type == CosmeticsItemType::HeroVictoryPose ||
               Type == CosmeticsItemType::HeroWeaponSkin;
    }
    bool IsProfileCosmetics() const {
        return Type == CosmeticsItemType::ProfileAvatar || Type == CosmeticsItemType::ProfileCardBackground;
    }

    FIELDS(CosmeticsItem, Type, Rarity, Order, Id, Hero, AnimationIndex);
    KINDS(Type, HeroSkin(Hero), HeroVictoryPose(Hero, AnimationIndex), HeroWeaponSkin(Hero), ProfileAvatar(),
          ProfileCardBackground());
};

struct CosmeticsBotProbability {
    int MaxPlayerRating = 0; // holds from this rating on
    double Probability = 0;  // that a bot's rarity is drawn instead of being the default
    FIELDS(CosmeticsBotProbability, MaxPlayerRating, Probability);
};

struct CosmeticsRaritySettings {
    Link<EntityType::Rarity> Rarity;
    Box<Design::Price> Price;
    int DuplicateCompensation = 0;
    int BotWeight = 0;
    FIELDS(CosmeticsRaritySettings, Rarity, Price, DuplicateCompensation, BotWeight);
};

/// The rules run in the context of an item.
struct CosmeticsTypeSettings {
    Box<ImpactRoot> EquipImpact;
    Box<ImpactRoot> UnlockImpact;
    Box<ConditionRoot> IsUnlockedCondition;
    Box<ConditionRoot> IsEquippedCondition;
    Box<FormulaRoot> GetEquippedFormula;
    std::vector<CosmeticsBotProbability> BotProbabilities;
    std::vector<CosmeticsRaritySettings> Rarities;
    FIELDS(CosmeticsTypeSettings, EquipImpact, UnlockImpact, IsUnlockedCondition, IsEquippedCondition,
           GetEquippedFormula, BotProbabilities, Rarities);
};

struct CosmeticsSettings {
    Link<EntityType::Rarity> DefaultRarity;
    Link<EntityType::Currency> CosmeticsCurrency; // paid for duplicates
    Map<CosmeticsType, CosmeticsTypeSettings> SettingsMap;
    FIELDS(CosmeticsSettings, DefaultRarity, CosmeticsCurrency, SettingsMap);
};

struct CosmeticsStatic {
    Box<Design::CosmeticsSettings> CosmeticsSettings;
    Entities<EntityType::Rarity, Rarity> Rarities;
    Entities<EntityType::CosmeticsItem, CosmeticsItem> Cosmetics;

    /// Made by loading: the items that no road or career gives, by type, rarity and hero (0: of whomever).
    std::map<std::tuple<CosmeticsType, int, int>, std::vector<int>> CommonItemIds;
    FIELDS(CosmeticsStatic, CosmeticsSettings, Rarities, Cosmetics);
};

} // namespace Quarvel::Design
