/*
 * Renders rewards as text, sums what a match paid into one counter or currency, and names heroes
 * and perks for analytics. Reward types and names come from data that the caller passes in, and
 * nothing is kept between calls.
 */
#include "design_data/runtime/results.h"

#include "design_data/records/static_data.h"

namespace Quarvel {

std::string ToString(const RewardResult& reward) {
    if (auto* counter = std::get_if<CounterRewardResult>(&reward))
        return fmt::format("CurrencyReward({0}, {1})", counter->CounterId, counter->Amount);
    if (auto* currency = std::get_if<CurrencyRewardResult>(&reward))
        return fmt::format("CurrencyReward({0}, {1})", currency->CurrencyId, currency->Amount);
    if (auto* hero = std::get_if<HeroRewardResult>(&reward))
        return fmt::format("HeroReward({0})", hero->HeroId);
    if (auto* perk = std::get_if<PerkRewardResult>(&reward))
        return fmt::format("PerkReward({0})", perk->PerkId);
    // Cosmetics end here, without their id, and so would an alternative added to the variant
    // without a branch above.
    return "CosmeticsRewardResult";
}

std::string RewardContainer::ToString() const {
    // The member's own name hides the free function, hence the qualified calls.
    return fmt::format("Original({0}) => Replacement({1})", Quarvel::ToString(OriginalReward),
                       ReplacementReward ? Quarvel::ToString(*ReplacementReward) : "");
}

static int TargetId(const Design::MatchRewardTarget& target) {
    if (target.Type == MatchRewardTargetType::CounterMatchRewardTarget) return target.CounterId;
    if (target.Type == MatchRewardTargetType::CurrencyMatchRewardTarget) return target.CurrencyId;
    throw std::out_of_range(
        fmt::format("Unknown type of match reward target {0}", Engine::EnumText(target.Type)));
}

int MatchResult::GetRewardsSum(int entityId, const Design::StaticData& staticData, bool withDoublers) const {
    int sum = 0;
    // Each target is resolved before its id is compared, so one bad reward makes the whole sum
    // throw, even if it went elsewhere. A Value of 50 with UsedDoublers of 20 adds 70 with
    // doublers and 50 without.
    for (const Reward& reward : Rewards)
        if (TargetId(*staticData.MatchResultStatic.RewardTypes.at(reward.TypeId).Target) == entityId)
            sum += reward.Value + (withDoublers ? reward.UsedDoublers : 0);
    return sum;
}

void HeroDataCollection::InitNames(const std::map<int, std::string>& techNames) {
    auto name = [&](Data& data) {
        // An id that has no entry leaves Name as it was.
        if (auto entry = techNames.find(data.Id); entry != techNames.end()) data.Name = entry->second;
    };
    for (HeroData& hero : Heroes) {
        name(hero);
        std::ranges::for_each(hero.Perks, name);
    }
}

} // namespace Quarvel
