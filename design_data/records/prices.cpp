/*
 * Reads from a reward description the one id that its kind uses, and builds descriptions of the
 * currency kind. For one built here with currency 5, GetRewardId gives 5.
 */
#include "design_data/records/prices.h"

namespace Quarvel::Design {

int RewardDescription::GetRewardId() const {
    switch (Type) {
    case RewardDescriptionType::RewardGeneratorLink:
        return RewardGenerator;
    case RewardDescriptionType::CurrencyRewardDescription:
        return Currency;
    case RewardDescriptionType::LinkRewardDescription:
        return RewardId;
    case RewardDescriptionType::CosmeticsRewardDescription:
        return CosmeticsItem;
    default:
        throw std::out_of_range(fmt::format("reward: a description of type {0}", Engine::EnumText(Type)));
    }
}

RewardDescription StoreCurrencyRewardDescription(int currency, int amount) {
    // Designated initialisers must follow the order of declaration. The fields left out keep their
    // defaults, so IsSpecial is false.
    return {
        .Type = RewardDescriptionType::CurrencyRewardDescription, .Currency = {currency}, .Amount = amount};
}

} // namespace Quarvel::Design
