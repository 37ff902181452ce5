// What is in a box. Generators form a tree that is walked with one sequence of draws; they prefer what the
// player lacks, and change nothing but the seed.
#pragma once

#include "meta/accessors/accessors.h"
#include "meta/mechanics/cosmetics_mechanic.h"

namespace Quarvel::Meta {

std::vector<RewardResult> GenerateRewards(Accessors& meta, const CosmeticsMechanic& cosmetics,
                                          int rewardGeneratorId);

enum class Boundary { Least, Most };

/// How much of each regular currency the generator can give, whatever its conditions and weights.
std::map<int, int> FindCurrenciesBoundaries(Container& rules, const Design::RewardGenerator& generator,
                                            Boundary boundary);

} // namespace Quarvel::Meta
