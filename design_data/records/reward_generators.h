// Loot: generators that draw it, fixed rewards, and what duplicates turn into.
#pragma once

#include "design_data/records/prices.h"
#include "design_data/records/rules.h"

namespace Quarvel {

// The numbers are neither dense nor in order, so they can't index a table. None is 0, which is
// what a generator has until its Type is set.
enum class RewardGeneratorType {
    None = 0,
    CompositeRewardGenerator = 13140144,
    CosmeticsRewardGenerator = 7337792,
    CurrencyRewardGenerator = 14023546,
    HeroCurrencyRewardGenerator = 20882960,
    HeroRewardGenerator = 22184392,
    MultiplierRewardGenerator = 25553582,
    PerkRewardGenerator = 22251726
};
ENUM_NAMES(RewardGeneratorType, None, CompositeRewardGenerator, CosmeticsRewardGenerator,
           CurrencyRewardGenerator, HeroCurrencyRewardGenerator, HeroRewardGenerator,
           MultiplierRewardGenerator, PerkRewardGenerator);

// An inline element holds its generator inside itself. A link element names one that stands in the
// collection under its own id.
enum class CompositeRewardGeneratorElementType {
    None = 0,
    InlineCompositeRewardGeneratorElement = 18050306,
    LinkCompositeRewardGeneratorElement = 24890430
};
ENUM_NAMES(CompositeRewardGeneratorElementType, None, InlineCompositeRewardGeneratorElement,
           LinkCompositeRewardGeneratorElement);

enum class RewardItemType { None = 0, RewardCounterItem = 18015696, RewardCurrencyItem = 16823778 };
ENUM_NAMES(RewardItemType, None, RewardCounterItem, RewardCurrencyItem);

// The numbers are implied by the order: Any is 0 and so the default, Whitelist is 1, Blacklist is
// 2. A value put in between would shift the later ones.
enum class RewardChoosingStrategy { Any, Whitelist, Blacklist };
ENUM_NAMES(RewardChoosingStrategy, Any, Whitelist, Blacklist);

namespace Design {

// With MinValue 3 and MaxValue 5 the range covers three values: 3, 4 and 5. The weight is stated
// once for the range, whatever its width.
struct IntegerDistributionRange {
    int MinValue = 0;
    int MaxValue = 0; // included
    int Weight = 0;
    FIELDS(IntegerDistributionRange, MinValue, MaxValue, Weight);
};

struct IntegerDistribution {
    std::vector<IntegerDistributionRange> Ranges;
    FIELDS(IntegerDistribution, Ranges);
};

// The bounds are fractional here, but the weight stays a whole number as in the integer range.
struct DecimalDistributionRange {
    double MinValue = 0;
    double MaxValue = 0;
    int Weight = 0;
    FIELDS(DecimalDistributionRange, MinValue, MaxValue, Weight);
};

struct DecimalDistribution {
    std::vector<DecimalDistributionRange> Ranges;
    FIELDS(DecimalDistribution, Ranges);
};

struct RarityDistributionElement {
    Link<EntityType::Rarity> Rarity;
    int Weight = 0;
    FIELDS(RarityDistributionElement, Rarity, Weight);
};

// A distribution in two levels. The type has its own weight, and below it each rarity has another,
// so the same rarity can weigh differently under two cosmetics types.
struct CosmeticsTypeDistributionElement {
    // CosmeticsType has no None, so an element that doesn't set this has HeroSkin, whose number is
    // 0.
    CosmeticsType Type{};
    std::vector<RarityDistributionElement> RarityDistribution;
    int Weight = 0;
    FIELDS(CosmeticsTypeDistributionElement, Type, RarityDistribution, Weight);
};

// Declared ahead because the two types contain each other: an element can hold a generator, and a
// generator holds elements. Box breaks the circle, since a struct can't hold itself by value.
struct RewardGenerator;

struct CompositeRewardGeneratorElement {
    CompositeRewardGeneratorElementType Type{};
    Box<Design::RewardGenerator> RewardGenerator; // has the id of its owner, as all its siblings have
    Box<ConditionRoot> CustomEnable;
    // Inline siblings can't be told apart by this: under an owner with id 7 each has id 7, while a
    // linked generator brings the id of its own entity.
    bool MaxOneUsePerGeneration = false; // goes by the generator's id
    int Weight = 0;
    Link<EntityType::RewardGenerator> RewardGeneratorLink;
    FIELDS(CompositeRewardGeneratorElement, Type, RewardGenerator, CustomEnable, MaxOneUsePerGeneration,
           Weight, RewardGeneratorLink);
    // CustomEnable, MaxOneUsePerGeneration and Weight are in neither entry, because they belong to
    // both kinds.
    KINDS(Type, InlineCompositeRewardGeneratorElement(RewardGenerator),
          LinkCompositeRewardGeneratorElement(RewardGeneratorLink));
};

// One flat struct serves every kind, and KINDS below tells which fields go with which. Id is in
// none of its entries, since it doesn't depend on the kind.
struct RewardGenerator {
    RewardGeneratorType Type{};
    bool UseAllGenerators = false;
    int CountOfGeneratorsToUse = 0;
    std::vector<CompositeRewardGeneratorElement> RewardGenerators;
    int Id = 0;
    std::vector<CosmeticsTypeDistributionElement> CosmeticsTypeDistribution;
    Link<EntityType::Currency> Currency;
    Box<IntegerDistribution> AmountDistribution;
    int HeroesCount = 0;
    // A fixed number, for the hero currency kind. The plain currency kind takes its amount from
    // AmountDistribution instead.
    int CurrencyAmount = 0;
    // Shared by three kinds: the two hero kinds use it with Heroes, the perk kind with Perks.
    RewardChoosingStrategy ChoosingStrategy{};
    Links<EntityType::Hero> Heroes;
    int Multiplier = 0;
    // The multiplier kind wraps a single element and not a generator, so what it multiplies can be
    // inline or linked. In the document its name is "reward_generator", which must stay even if
    // the member is renamed.
    Box<CompositeRewardGeneratorElement> Element;
    Links<EntityType::Perk> Perks;
    FIELDS(RewardGenerator, Type, UseAllGenerators, CountOfGeneratorsToUse, RewardGenerators, Id,
           CosmeticsTypeDistribution, Currency, AmountDistribution, HeroesCount, CurrencyAmount,
           ChoosingStrategy, Heroes, Multiplier, FIELD_AS(Element, "reward_generator"), Perks);
    // clang-format off
    KINDS(Type,
          CompositeRewardGenerator(UseAllGenerators, CountOfGeneratorsToUse, RewardGenerators),
          CosmeticsRewardGenerator(CosmeticsTypeDistribution),
          CurrencyRewardGenerator(Currency, AmountDistribution),
          HeroCurrencyRewardGenerator(HeroesCount, CurrencyAmount, ChoosingStrategy, Heroes),
          HeroRewardGenerator(ChoosingStrategy, Heroes),
          MultiplierRewardGenerator(Multiplier, Element),
          PerkRewardGenerator(ChoosingStrategy, Perks));
    // clang-format on
};

struct RewardItem {
    RewardItemType Type{};
    Link<EntityType::Counter> CounterId;
    // Belongs to both kinds of item, so KINDS below doesn't list it.
    int Amount = 0;
    Link<EntityType::Currency> CurrencyId;
    FIELDS(RewardItem, Type, CounterId, Amount, CurrencyId);
    KINDS(Type, RewardCounterItem(CounterId), RewardCurrencyItem(CurrencyId));
};

struct Reward {
    std::vector<RewardItem> Values;
    int Id = 0;
    FIELDS(Reward, Values, Id);
};

/// Gives a description an id, by which career nodes name it.
struct RewardDescriptionHandler {
    Box<RewardDescription> Value;
    int Id = 0;
    FIELDS(RewardDescriptionHandler, Value, Id);
};

struct RewardGeneratorSettings {
    Box<DecimalDistribution> HeroCardsSplitCoefficientDistribution;
    // A duplicate is made good by a generator and not by a fixed amount, so the compensation can
    // itself be drawn. Perks have their own link below.
    Link<EntityType::RewardGenerator> CompensationForDuplicateHeroes;
    Link<EntityType::RewardGenerator> CompensationForDuplicatePerks;
    // The order in which the first ones are found.
    Link<EntityType::ConstantListCollection> StartingHeroesRoster;
    Link<EntityType::ConstantListCollection> StartingPerksOrder;
    Link<EntityType::ConstantListCollection> StartingCosmeticsOrder;
    Box<ImpactRoot> ImpactOpenCrate;
    double CurrencySpecialThreshold = 0;  // a share of the range that the generator can give
    double HeroCardsSpecialThreshold = 0; // a number of cards
    FIELDS(RewardGeneratorSettings, HeroCardsSplitCoefficientDistribution, CompensationForDuplicateHeroes,
           CompensationForDuplicatePerks, StartingHeroesRoster, StartingPerksOrder, StartingCosmeticsOrder,
           ImpactOpenCrate, CurrencySpecialThreshold, HeroCardsSpecialThreshold);
};

struct RewardGeneratorsStatic {
    Entities<EntityType::RewardGenerator, RewardGenerator> RewardGeneratorCollection;
    Entities<EntityType::Reward, Reward> RewardCollection;
    // CareerNode::RewardId points into this collection. RewardDescription::RewardId has the same
    // name but points into RewardCollection, so the two ids can't be exchanged.
    Entities<EntityType::RewardDescriptionHandler, RewardDescriptionHandler> RewardDescriptionCollection;
    Box<RewardGeneratorSettings> Settings;
    FIELDS(RewardGeneratorsStatic, RewardGeneratorCollection, RewardCollection, RewardDescriptionCollection,
           Settings);
};

} // namespace Design
} // namespace Quarvel
