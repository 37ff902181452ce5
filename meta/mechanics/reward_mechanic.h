// Grants rewards: a fixed one as it stands, a box merged, marked and sorted for its show. What the player has
// already turns into a compensation.
#pragma once

#include "meta/accessors/accessors.h"
#include "meta/mechanics/cosmetics_mechanic.h"

namespace Quarvel::Meta {

class RewardMechanic {
public:
    using Containers = std::vector<RewardContainer>;

    RewardMechanic(Accessors& meta, CosmeticsMechanic& cosmetics)
        : _meta(meta), _cosmetics(cosmetics), _static(meta.Static.RewardGeneratorsStatic) {}

    /// A description without a kind gives an empty result.
    RewardCommandResult GenerateAndApplyRewards(const Design::RewardDescription& description,
                                                const Source& source);
    /// Opens a box.
    RewardCommandResult GenerateAndApplyRewards(int rewardGeneratorId, const Source& source);

    /// Equal rewards that pay the same currency become one amount of it.
    Containers MergeRewards(const Containers& containers) const;
    /// Currencies, cards, then what is rare.
    Containers SortRewards(Containers containers) const;

private:
    Containers ConvertDuplicateRewards(const std::vector<RewardResult>& rewards);
    bool IsOwned(const RewardResult& reward) const;
    std::optional<RewardResult> CompensationFor(const RewardResult& reward);
    void MarkSpecialRewards(Containers& containers, int rewardGeneratorId) const;
    std::string GetRewardKey(const RewardResult& reward) const;
    RewardCommandResult ApplyRewards(Containers containers, const Source& source);

    Accessors& _meta;
    CosmeticsMechanic& _cosmetics;
    const Design::RewardGeneratorsStatic& _static;
};

} // namespace Quarvel::Meta
