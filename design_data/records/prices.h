// What something costs and what it gives: the two records that most sections hold.
#pragma once

#include "design_data/records/link.h"

namespace Quarvel {

enum class PriceType { None = 0, NoPrice = 27344126, RealPrice = 23602216, VirtualPrice = 19330240 };
ENUM_NAMES(PriceType, None, NoPrice, RealPrice, VirtualPrice);

enum class RewardDescriptionType {
    None = 0,
    CosmeticsRewardDescription = 25364754,
    CurrencyRewardDescription = 23490248,
    LinkRewardDescription = 19554988,
    RewardGeneratorLink = 10971008
};
ENUM_NAMES(RewardDescriptionType, None, CosmeticsRewardDescription, CurrencyRewardDescription,
           LinkRewardDescription, RewardGeneratorLink);

namespace Design {

struct Price {
    PriceType Type{};
    std::string StoreId;
    float PriceUsd = 0;
    Link<EntityType::Currency> CurrencyId;
    int Amount = 0;
    FIELDS(Price, Type, StoreId, PriceUsd, CurrencyId, Amount);
    KINDS(Type, NoPrice(), RealPrice(StoreId, PriceUsd), VirtualPrice(CurrencyId, Amount));
};

/// Without a kind it gives nothing.
struct RewardDescription {
    RewardDescriptionType Type{};
    Link<EntityType::CosmeticsItem> CosmeticsItem;
    bool IsSpecial = false;
    Link<EntityType::Currency> Currency;
    int Amount = 0;
    Link<EntityType::Reward> RewardId;
    Link<EntityType::RewardGenerator> RewardGenerator;

    /// The generator, currency, fixed reward or item that it names. Throws without a kind.
    int GetRewardId() const;

    FIELDS(RewardDescription, Type, CosmeticsItem, IsSpecial, Currency, Amount, RewardId, RewardGenerator);
    KINDS(Type, CosmeticsRewardDescription(CosmeticsItem), CurrencyRewardDescription(Currency, Amount),
          LinkRewardDescription(RewardId), RewardGeneratorLink(RewardGenerator));
};

/// For rewards that are made while the game runs, such as the cards of a hero who was drawn.
RewardDescription StoreCurrencyRewardDescription(int currency, int amount);

} // namespace Design
} // namespace Quarvel
