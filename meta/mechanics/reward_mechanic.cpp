/*
 * Turns a reward description or a generator into rewards and gives them to the player. Both routes
 * replace duplicates with compensation before anything is given, and end in the same applying
 * step. A generator's route also reports to analytics, runs the opening impact, and merges, marks
 * and sorts the rewards for the result. Containers carry the original reward next to what is paid
 * instead, so that order and marks follow what was drawn while the player receives the
 * compensation.
 */
#include "meta/mechanics/reward_mechanic.h"

#include <fmt/format.h>

#include "design_data/runtime/cosmetics_static_extension.h"
#include "meta/mechanics/reward_generation.h"
#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

RewardCommandResult RewardMechanic::GenerateAndApplyRewards(const Design::RewardDescription& description,
                                                            const Source& source) {
    std::vector<RewardResult> rewards;
    switch (description.Type) {
    case RewardDescriptionType::RewardGeneratorLink:
        // Takes the full route of a box. The other descriptions are fixed and are neither merged,
        // marked nor sorted.
        return GenerateAndApplyRewards(description.RewardGenerator, source);
    case RewardDescriptionType::CurrencyRewardDescription:
        rewards = {CurrencyRewardResult{description.Currency, description.Amount}};
        break;
    case RewardDescriptionType::CosmeticsRewardDescription:
        rewards = {CosmeticsRewardResult{description.CosmeticsItem}};
        break;
    case RewardDescriptionType::LinkRewardDescription:
        for (const Design::RewardItem& item : _static.RewardCollection.at(description.RewardId).Values) {
            if (item.Type == RewardItemType::RewardCurrencyItem)
                rewards.push_back(CurrencyRewardResult{item.CurrencyId, item.Amount});
            if (item.Type == RewardItemType::RewardCounterItem)
                rewards.push_back(CounterRewardResult{item.CounterId, item.Amount});
        }
        break;
    default:
        // An unlisted type leaves the list empty, so nothing is given.
        break;
    }
    return ApplyRewards(ConvertDuplicateRewards(rewards), source);
}

RewardCommandResult RewardMechanic::GenerateAndApplyRewards(int rewardGeneratorId, const Source& source) {
    _meta.Analytic.Send(AnalyticEvent(AnalyticEventType::OpenBox)
                            .AddParam(AnalyticDynamicParamEntity::Name, rewardGeneratorId)
                            .AddSources(source.Type));
    // Contents and duplicates are settled before the impact runs, so what the impact changes
    // cannot alter them.
    Containers containers = ConvertDuplicateRewards(GenerateRewards(_meta, _cosmetics, rewardGeneratorId));
    _meta.Impact.Execute(_static.Settings->ImpactOpenCrate);
    // Merging must come before marking: it builds new containers, which would lose their marks,
    // and the thresholds are meant for the merged amounts.
    containers = MergeRewards(containers);
    MarkSpecialRewards(containers, rewardGeneratorId);
    return ApplyRewards(SortRewards(std::move(containers)), source);
}

// Nothing has been given yet, so a second copy of something new is a duplicate, too.
RewardMechanic::Containers RewardMechanic::ConvertDuplicateRewards(const std::vector<RewardResult>& rewards) {
    Containers containers;
    for (const RewardResult& reward : rewards) {
        // Equal currency or counter rewards match here as well, but CompensationFor has nothing
        // for them, so they stay as they are.
        bool isDuplicate =
            IsOwned(reward) || std::ranges::count(containers, reward, &RewardContainer::OriginalReward);
        containers.push_back({reward, isDuplicate ? CompensationFor(reward) : std::nullopt});
    }
    return containers;
}

bool RewardMechanic::IsOwned(const RewardResult& reward) const {
    if (auto* hero = std::get_if<HeroRewardResult>(&reward)) return _meta.Heroes.IsHeroUnlocked(hero->HeroId);
    if (auto* perk = std::get_if<PerkRewardResult>(&reward)) return _meta.Heroes.HasPerk(perk->PerkId);
    auto* item = std::get_if<CosmeticsRewardResult>(&reward);
    return item && _cosmetics.IsItemUnlocked(item->CosmeticsItemId);
}

std::optional<RewardResult> RewardMechanic::CompensationFor(const RewardResult& reward) {
    auto single = [&](int generatorId) {
        std::vector<RewardResult> rewards = GenerateRewards(_meta, _cosmetics, generatorId);
        // A container has room for a single compensation. What the generator gives is taken as it
        // is and not checked for being a duplicate in turn.
        if (rewards.size() != 1)
            throw std::runtime_error(
                fmt::format("The compensation {0} must give exactly one reward", generatorId));
        return rewards[0];
    };
    if (std::holds_alternative<HeroRewardResult>(reward))
        return single(_static.Settings->CompensationForDuplicateHeroes);
    if (std::holds_alternative<PerkRewardResult>(reward))
        return single(_static.Settings->CompensationForDuplicatePerks);
    auto* item = std::get_if<CosmeticsRewardResult>(&reward);
    if (!item) return std::nullopt;
    const Design::CosmeticsStatic& cosmetics = _meta.Static.CosmeticsStatic;
    return CurrencyRewardResult{
        cosmetics.CosmeticsSettings->CosmeticsCurrency,
        CosmeticsStaticExtension::GetRaritySettings(cosmetics, item->CosmeticsItemId).DuplicateCompensation};
}

// Keys are compared as text, so ids are padded to ten digits: 9 then sorts before 12, which plain
// digits would reverse. The leading digit sets the group: regular currencies, hero cards, then
// heroes, perks and special currencies, and cosmetics last. Counters have no key and throw, so
// they must not reach sorting.
std::string RewardMechanic::GetRewardKey(const RewardResult& reward) const {
    if (auto* hero = std::get_if<HeroRewardResult>(&reward)) return fmt::format("2_{0:010}", hero->HeroId);
    if (auto* perk = std::get_if<PerkRewardResult>(&reward)) return fmt::format("2_{0:010}", perk->PerkId);
    if (auto* item = std::get_if<CosmeticsRewardResult>(&reward))
        return fmt::format("3_{0:010}", item->CosmeticsItemId);
    auto* paid = std::get_if<CurrencyRewardResult>(&reward);
    if (!paid) throw std::runtime_error("Unknown reward type CounterRewardResult");

    const Design::Currency& currency = _meta.Static.CurrenciesStatic.CurrencyCollection.at(paid->CurrencyId);
    if (currency.Type == CurrencyType::HeroCurrency) return fmt::format("1_{0:010}", currency.HeroId);
    if (currency.Type != CurrencyType::RegularCurrency)
        throw std::runtime_error("Unknown currency type " + Engine::EnumText(currency.Type));
    return fmt::format("{0}_{1:010}_{2:010}", currency.IsSpecial ? 2 : 0, currency.RewardPriority,
                       paid->CurrencyId);
}

RewardMechanic::Containers RewardMechanic::MergeRewards(const Containers& containers) const {
    Containers merged;
    std::map<std::pair<std::string, int>, std::size_t> places; // by key and by the currency that is paid
    for (const RewardContainer& container : containers) {
        if (auto* paid = std::get_if<CurrencyRewardResult>(&container.Reward())) {
            // The index is the place that the container gets from the push_back below. An index
            // stays valid while the vector grows; a reference would not.
            auto [place, isFirst] =
                places.try_emplace({GetRewardKey(container.OriginalReward), paid->CurrencyId}, merged.size());
            if (!isFirst) {
                int before = std::get<CurrencyRewardResult>(merged[place->second].Reward()).Amount;
                // Two compensations of 40 for the same item become one plain currency reward of 80
                // in the first one's place, and the item itself is no longer mentioned.
                // Compensations for different items have different keys and stay apart.
                merged[place->second] = {
                    CurrencyRewardResult{paid->CurrencyId, WrappingAdd(before, paid->Amount)}};
                continue;
            }
        }
        merged.push_back(container);
    }
    return merged;
}

RewardMechanic::Containers RewardMechanic::SortRewards(Containers containers) const {
    // Sorted by the original, so a compensated hero stands where the hero would. Equal keys keep
    // the order in which they were drawn.
    std::ranges::stable_sort(containers, {}, [&](const RewardContainer& container) {
        return GetRewardKey(container.OriginalReward);
    });
    return containers;
}

void RewardMechanic::MarkSpecialRewards(Containers& containers, int rewardGeneratorId) const {
    const Design::RewardGenerator& generator = _static.RewardGeneratorCollection.at(rewardGeneratorId);
    std::map<int, int> least = FindCurrenciesBoundaries(_meta, generator, Boundary::Least);
    std::map<int, int> most = FindCurrenciesBoundaries(_meta, generator, Boundary::Most);
    auto isSpecial = [&](const CurrencyRewardResult& paid) {
        const Design::Currency& currency =
            _meta.Static.CurrenciesStatic.CurrencyCollection.at(paid.CurrencyId);
        // Hero cards are measured by amount alone, since split cards have no boundaries to compare
        // with.
        if (currency.Type == CurrencyType::HeroCurrency)
            return _static.Settings->HeroCardsSpecialThreshold <= paid.Amount;
        double low = least[paid.CurrencyId], high = most[paid.CurrencyId]; // both 0 for a mere compensation
        // Measures how far the amount lies within the range: 250 between 100 and 300 is 0.75,
        // special for a threshold up to that. An amount that cannot vary is skipped, which also
        // avoids dividing by zero.
        return currency.IsSpecial || (low != high && _static.Settings->CurrencySpecialThreshold <=
                                                         (paid.Amount - low) / (high - low));
    };
    for (RewardContainer& container : containers) {
        auto* paid = std::get_if<CurrencyRewardResult>(&container.OriginalReward);
        container.IsSpecial =
            paid ? isSpecial(*paid) : !std::holds_alternative<CounterRewardResult>(container.OriginalReward);
    }
}

RewardCommandResult RewardMechanic::ApplyRewards(Containers containers, const Source& source) {
    // Has one overload for each kind of reward, so a new kind in the variant does not compile
    // until it is handled here.
    struct Give {
        RewardMechanic& To;
        const Source& From;
        void operator()(CounterRewardResult reward) {
            To._meta.Counters.Add(reward.CounterId, reward.Amount, From);
        }
        void operator()(CurrencyRewardResult reward) {
            To._meta.Currencies.AddCurrency(reward.CurrencyId, reward.Amount, From);
        }
        void operator()(HeroRewardResult reward) { To._meta.Heroes.AddHero(reward.HeroId, 1, From); }
        void operator()(PerkRewardResult reward) { To._meta.Heroes.AddPerk(reward.PerkId, From); }
        void operator()(CosmeticsRewardResult reward) {
            To._cosmetics.UnlockItem(reward.CosmeticsItemId, From);
        }
    };
    for (const RewardContainer& container : containers) {
        _meta.Log.Info([&] { return "Apply reward " + ToString(container.Reward()); });
        std::visit(Give{*this, source}, container.Reward());
    }
    return {std::move(containers)};
}

} // namespace Quarvel::Meta
