/*
 * Looks up cosmetics and their settings, and dresses players for a match. InitCosmeticsCaches must
 * run first: it sorts the common items, those that no road or career gives as a reward, into lists
 * by type, rarity and hero, and the bot choices and KnownItem read these lists. FillCosmetics then
 * draws a rarity and an item for each slot from a generator seeded with the player's name, so
 * equal input gives equal outfits. TellBotsApart works on the result and swaps avatars and
 * backgrounds that repeat.
 */
#include "design_data/runtime/cosmetics_static_extension.h"

#include <set>

#include "design_data/records/static_data.h"
#include "foundation/contracts/start_data.h"
#include "foundation/extensions/random_entities_extension.h"
#include "foundation/extensions/string_extensions.h"

namespace Quarvel::CosmeticsStaticExtension {

using Engine::Random::Generator;
using namespace Design;

namespace {

// Empty for an item kind that has no cosmetics type. The callers treat that differently:
// GetCosmeticsType throws, IsOfType answers false and InitCosmeticsCaches passes the item over.
std::optional<CosmeticsType> TypeOfItem(const CosmeticsItem& item) {
    switch (item.Type) {
    case CosmeticsItemType::HeroSkin:
        return CosmeticsType::HeroSkin;
    case CosmeticsItemType::HeroVictoryPose:
        return CosmeticsType::HeroVictoryPose;
    case CosmeticsItemType::HeroWeaponSkin:
        return CosmeticsType::HeroWeaponSkin;
    case CosmeticsItemType::ProfileAvatar:
        return CosmeticsType::ProfileAvatar;
    case CosmeticsItemType::ProfileCardBackground:
        return CosmeticsType::ProfileCardBackground;
    }
    return {};
}

// Collects the items given as rewards on road levels, premium ones included, and in careers. Being
// a set, it takes an item that is rewarded twice just once.
std::set<int> SpecialItemIds(const StaticData& data) {
    std::set<int> ids;
    auto add = [&](const Box<RewardDescription>& reward) {
        if (reward && reward->Type == RewardDescriptionType::CosmeticsRewardDescription)
            ids.insert(reward->CosmeticsItem);
    };
    for (const auto& [id, road] : data.RoadsStatic.RoadCollection) {
        for (const RoadLevel& level : road.Levels) {
            add(level.Reward);
            add(level.PremiumReward);
        }
    }
    // A career node holds only the id of its reward, which is resolved in another section. An id
    // that isn't found there is skipped without an error.
    for (const auto& [id, node] : data.QuestStatic.CareerCollection)
        if (auto* handler = data.RewardGeneratorsStatic.RewardDescriptionCollection.Find(node.RewardId))
            add(handler->Value);
    return ids;
}

} // namespace

// The reference points into `data` and is valid only as long as the item stays there. An unknown
// id throws, so callers that may hold an outdated id go through KnownItem first.
const CosmeticsItem& GetItem(const CosmeticsStatic& data, int cosmeticsId) {
    if (const CosmeticsItem* item = data.Cosmetics.Find(cosmeticsId)) return *item;
    throw std::out_of_range(fmt::format("Cosmetics with id={0} doesn't exist", cosmeticsId));
}

CosmeticsType GetCosmeticsType(const CosmeticsItem& item) {
    if (auto type = TypeOfItem(item)) return *type;
    throw std::out_of_range(fmt::format("Cosmetics type for item with id {0} can't be determined", item.Id));
}

CosmeticsType GetCosmeticsType(const CosmeticsStatic& data, int cosmeticsId) {
    return GetCosmeticsType(GetItem(data, cosmeticsId));
}

// Compares an optional with a type, so an item without a type is simply not of it. An unknown id
// still throws in GetItem.
bool IsOfType(const CosmeticsStatic& data, int cosmeticsId, CosmeticsType type) {
    return TypeOfItem(GetItem(data, cosmeticsId)) == type;
}

const CosmeticsTypeSettings& GetSettings(const CosmeticsStatic& data, int cosmeticsId) {
    CosmeticsType type = GetCosmeticsType(data, cosmeticsId);
    if (auto* settings = data.CosmeticsSettings->SettingsMap.Find(type)) return *settings;
    throw std::out_of_range(fmt::format("Cosmetics settings for {0} doesn't exist.", Engine::EnumText(type)));
}

const CosmeticsTypeSettings& GetSettings(const CosmeticsStatic& data, CosmeticsType type) {
    if (auto* settings = data.CosmeticsSettings->SettingsMap.Find(type)) return *settings;
    throw std::out_of_range(
        fmt::format("Cosmetics type for type={0} doesn't exist.", Engine::EnumText(type)));
}

// The same rarity can have different settings for each cosmetics type, so the search goes through
// the list of the item's own type.
const CosmeticsRaritySettings& GetRaritySettings(const CosmeticsStatic& data, int cosmeticsId) {
    int rarity = GetItem(data, cosmeticsId).Rarity;
    for (const CosmeticsRaritySettings& settings : GetSettings(data, cosmeticsId).Rarities)
        if (settings.Rarity == rarity) return settings;
    throw std::logic_error(fmt::format("No settings match the rarity of cosmetics {0}", cosmeticsId));
}

// Replaces an id that is no longer in the design with the first common item of the default rarity.
// If there is none, the unknown id itself comes back, so the result isn't certain to exist.
int KnownItem(const CosmeticsStatic& data, int cosmeticsId, CosmeticsType type, int heroId) {
    if (data.Cosmetics.contains(cosmeticsId)) return cosmeticsId;
    const auto& usual = GetCommonCosmeticsItemIds(data, type, data.CosmeticsSettings->DefaultRarity, heroId);
    return usual.empty() ? cosmeticsId : usual.front();
}

const std::vector<int>& GetCommonCosmeticsItemIds(const CosmeticsStatic& data, CosmeticsType type, int rarity,
                                                  int heroId) {
    // A missing key has no vector to refer to, and this one outlives the call, so a reference to
    // it can be returned.
    static const std::vector<int> none;
    auto ids = data.CommonItemIds.find({type, rarity, heroId});
    return ids == data.CommonItemIds.end() ? none : ids->second;
}

void InitCosmeticsCaches(StaticData& data) {
    std::set<int> special = SpecialItemIds(data);
    auto& common = data.CosmeticsStatic.CommonItemIds;
    // Makes a second call rebuild the lists instead of appending each id again. References handed
    // out by GetCommonCosmeticsItemIds don't survive this.
    common.clear();
    for (const auto& [id, item] : data.CosmeticsStatic.Cosmetics) {
        std::optional<CosmeticsType> type = TypeOfItem(item);
        if (!type || special.contains(id)) continue;
        // Hero 0 stands for the list of all heroes. An item of rarity 2 for hero 7 is entered
        // under {type, 2, 0} and again under {type, 2, 7}.
        common[{*type, item.Rarity, 0}].push_back(id);
        // Without the test for 0, a hero item with no hero set would enter the list above twice.
        if (item.IsHeroCosmetics() && item.Hero != 0) common[{*type, item.Rarity, item.Hero}].push_back(id);
    }
}

void FillCosmetics(StartData& startData, const CosmeticsStatic& data, bool onlyBots) {
    std::optional<int> maxRating;
    // Starts from the first human's rating and not from 0, so a maximum below zero is kept as
    // well.
    for (const StartPlayerData& player : startData.Players)
        if (!player.IsBot) maxRating = std::max(maxRating.value_or(player.Rating), player.Rating);
    if (!maxRating) throw std::logic_error("Bots can't be dressed for a match without a human");

    for (StartPlayerData& player : startData.Players) {
        if (onlyBots && !player.IsBot) continue;
        // The generator is shared by all of this player's choices, so their order is part of the
        // result: moving or adding a draw changes everything drawn after it.
        Generator random = CreateRandomGeneratorForBot(player.Name);
        auto choose = [&](CosmeticsType type, int heroId) {
            return ChooseBotCosmeticsItem(data, type, heroId, *maxRating, random);
        };
        player.AvatarId = choose(CosmeticsType::ProfileAvatar, 0);
        player.BackgroundId = choose(CosmeticsType::ProfileCardBackground, 0);
        for (StartHeroData& hero : player.Heroes) {
            hero.SkinId = choose(CosmeticsType::HeroSkin, hero.Id);
            hero.VictoryPoseId = choose(CosmeticsType::HeroVictoryPose, hero.Id);
            hero.WeaponSkinId = choose(CosmeticsType::HeroWeaponSkin, hero.Id);
        }
    }
}

// Goes after FillCosmetics, which would overwrite its changes. Only bots are altered; humans count
// as wearers to be avoided.
void TellBotsApart(StartData& startData, const CosmeticsStatic& data) {
    auto& players = startData.Players;
    const std::pair<CosmeticsType, int StartPlayerData::*> kinds[] = {
        {CosmeticsType::ProfileAvatar, &StartPlayerData::AvatarId},
        {CosmeticsType::ProfileCardBackground, &StartPlayerData::BackgroundId}};
    for (auto [type, worn] : kinds) {
        std::vector<int> wardrobe;
        // Offers only rarities that a bot could have drawn: those with a weight, and the default
        // one, which is given without weighing.
        for (const CosmeticsRaritySettings& rarity : GetSettings(data, type).Rarities)
            if (rarity.BotWeight > 0 || rarity.Rarity == data.CosmeticsSettings->DefaultRarity)
                std::ranges::copy(GetCommonCosmeticsItemIds(data, type, rarity.Rarity, 0),
                                  std::back_inserter(wardrobe));
        // Bots are settled in order, and each sees the final choices of those before him.
        for (std::size_t i = 0; i < players.size(); i++) {
            if (!players[i].IsBot) continue;
            // A human's is the last that he takes, and before it a teammate's.
            auto repeats = [&](int item) {
                int sum = 0;
                for (std::size_t other = 0; other < players.size(); other++) {
                    if (other == i || players[other].*worn != item) continue;
                    if (!players[other].IsBot) sum += 100;
                    else if (other < i) sum += players[other].Team == players[i].Team ? 10 : 1;
                }
                return sum;
            };
            std::vector<int> choice{players[i].*worn}; // which he keeps if no other is better
            choice.insert(choice.end(), wardrobe.begin(), wardrobe.end());
            // min_element returns the first of equal minima, and the worn item stands first, so a
            // bot changes only for a strictly lower score.
            players[i].*worn = *std::ranges::min_element(choice, {}, repeats);
        }
    }
}

Generator CreateRandomGeneratorForBot(std::string_view name) {
    std::uint32_t seed = 0;
    // The unsigned seed wraps around on long names, which is well defined. "AB" gives 65 * 2903 +
    // 66 = 188761, and an empty name gives 0.
    for (char16_t unit : StringExtensions::ToUtf16(name))
        seed = seed * 2903 + unit;
    return Generator(static_cast<std::int32_t>(seed));
}

int ChooseBotCosmeticsRarity(const CosmeticsStatic& data, CosmeticsType type, int heroId, int maxPlayerRating,
                             Generator& random) {
    const CosmeticsTypeSettings& settings = GetSettings(data, type);
    const CosmeticsBotProbability* step = nullptr;
    // The last entry that fits wins, so the list has to be in ascending order. MaxPlayerRating
    // acts as a lower bound: with entries at 0, 500 and 1000, a rating of 700 takes the one at
    // 500.
    for (const CosmeticsBotProbability& entry : settings.BotProbabilities)
        if (entry.MaxPlayerRating <= maxPlayerRating) step = &entry;
    if (!step)
        throw std::logic_error(fmt::format("No bot probability matches the rating {0}", maxPlayerRating));
    // Returns before the weighted pick, so this path uses one draw less from the shared generator.
    if (random.NextDouble() >= step->Probability) return data.CosmeticsSettings->DefaultRarity;

    auto weight = [&](const CosmeticsRaritySettings& rarity) {
        // A rarity without a common item for this hero weighs nothing, as the caller would then
        // have an empty list to pick from.
        return GetCommonCosmeticsItemIds(data, type, rarity.Rarity, heroId).empty() ? 0 : rarity.BotWeight;
    };
    return RandomEntitiesExtension::PickRandomWeighted(settings.Rarities, weight, random).Rarity;
}

int ChooseBotCosmeticsItem(const CosmeticsStatic& data, CosmeticsType type, int heroId, int maxPlayerRating,
                           Generator& random) {
    // The rarity has to be drawn first, because it selects the list for the second draw. Both
    // advance the caller's generator.
    int rarity = ChooseBotCosmeticsRarity(data, type, heroId, maxPlayerRating, random);
    return RandomEntitiesExtension::PickRandom(GetCommonCosmeticsItemIds(data, type, rarity, heroId), random);
}

} // namespace Quarvel::CosmeticsStaticExtension
