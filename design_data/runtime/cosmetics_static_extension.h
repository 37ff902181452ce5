// Questions about cosmetics items, and how bots are dressed. A hero id of 0 asks for items of whomever, which
// is how those of the profile are asked for.
#pragma once

#include "design_data/records/cosmetics.h"

namespace Engine::Random {
class Generator;
}

namespace Quarvel {

struct StartData;
namespace Design {
struct StaticData;
}

namespace CosmeticsStaticExtension {

using Design::CosmeticsStatic;

// All of these throw when what they look for isn't there.
const Design::CosmeticsItem& GetItem(const CosmeticsStatic& data, int cosmeticsId);
CosmeticsType GetCosmeticsType(const Design::CosmeticsItem& item);
CosmeticsType GetCosmeticsType(const CosmeticsStatic& data, int cosmeticsId);
bool IsOfType(const CosmeticsStatic& data, int cosmeticsId, CosmeticsType type);
const Design::CosmeticsTypeSettings& GetSettings(const CosmeticsStatic& data, int cosmeticsId);
const Design::CosmeticsTypeSettings& GetSettings(const CosmeticsStatic& data, CosmeticsType type);
const Design::CosmeticsRaritySettings& GetRaritySettings(const CosmeticsStatic& data, int cosmeticsId);
/// The default item in place of one that only a later version knows.
int KnownItem(const CosmeticsStatic& data, int cosmeticsId, CosmeticsType type, int heroId = 0);

/// The items that no road and no career gives, in the order of the document.
const std::vector<int>& GetCommonCosmeticsItemIds(const CosmeticsStatic& data, CosmeticsType type, int rarity,
                                                  int heroId = 0);
/// Loading does this.
void InitCosmeticsCaches(Design::StaticData& data);

/// What a player gets depends only on his name and heroes, and on the highest rating of the humans.
void FillCosmetics(StartData& startData, const CosmeticsStatic& data, bool onlyBots);
/// Bots that are dressed change avatars and card backgrounds that somebody before them has, a human or a
/// teammate most of all, as far as there are others that bots may wear.
void TellBotsApart(StartData& startData, const CosmeticsStatic& data);
Engine::Random::Generator CreateRandomGeneratorForBot(std::string_view name);
int ChooseBotCosmeticsRarity(const CosmeticsStatic& data, CosmeticsType type, int heroId, int maxPlayerRating,
                             Engine::Random::Generator& random);
int ChooseBotCosmeticsItem(const CosmeticsStatic& data, CosmeticsType type, int heroId, int maxPlayerRating,
                           Engine::Random::Generator& random);

} // namespace CosmeticsStaticExtension
} // namespace Quarvel
