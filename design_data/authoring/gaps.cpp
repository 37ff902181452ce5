#include "design_data/authoring/gaps.h"

#include "design_data/authoring/text/source_reader.h"
#include "design_data/records/collections.h"
#include "design_data/runtime/cosmetics_static_extension.h"
#include "design_data/runtime/root_static.h"

namespace Quarvel::Design {

namespace {

/// The links that the game follows without asking.
constexpr std::pair<EntityType, std::string_view> NeededLinks[] = {
    {EntityType::Hero, "hero_cards_currency"},
    {EntityType::Hero, "career_quests"},
    {EntityType::Ability, "slot_id"},
    {EntityType::Perk, "hero_id"},
    {EntityType::Perk, "slot_id"},
    {EntityType::Quest, "task_id"},
    {EntityType::CareerNode, "quest_id"},
    {EntityType::CareerNode, "dialog_id"},
    {EntityType::CareerNode, "reward_id"},
    {EntityType::Road, "counter_id"},
    {EntityType::LevelConfig, "game_mode"},
};

class GapFinder {
public:
    GapFinder(const StaticData& data, const NameTable& names) : _data(data), _names(names) {}

    std::vector<std::string> Run() {
        for (auto [kind, key] : NeededLinks)
            CheckLinks(kind, key);
        CheckHeroes();
        for (const auto& [id, quest] : _data.QuestStatic.QuestCollection)
            if (!HasReward(quest))
                Report(EntityType::Quest, id,
                       fmt::format("settings.rewards has nothing for its type and difficulty, {0} and {1}",
                                   Engine::EnumText(quest.Type), Engine::EnumText(quest.Difficulty)));
        for (const auto& [id, preset] : _data.MatchStatic.LevelConfigCollection) {
            if (!preset.AllLevels && preset.AvailableLevels.empty())
                Report(EntityType::LevelConfig, id, "it needs a level");
            if (!preset.AllModifiers && preset.AvailableModifiers.empty())
                Report(EntityType::LevelConfig, id, "it needs a modifier, if only None");
        }
        return std::move(_gaps);
    }

private:
    void CheckLinks(EntityType kind, std::string_view key) {
        const Collection& collection = *CollectionOf(kind);
        const Engine::Field& link = *collection.Element().Record().Find(key);
        for (int id : collection.Ids(_data))
            if (*static_cast<const int*>(link.In(collection.Find(_data, id))) == 0)
                Report(kind, id, fmt::format("it needs \"{0}\"", key));
    }

    void CheckHeroes() {
        for (const auto& [id, hero] : _data.HeroesStatic.HeroCollection) {
            const auto* career = _data.CountersStatic.ConstantEntityListCollection.Find(hero.CareerQuests);
            if (career && career->Value->Entities.empty())
                Report(EntityType::Hero, id, "its career has no chapter");
            for (CosmeticsType type :
                 {CosmeticsType::HeroSkin, CosmeticsType::HeroWeaponSkin, CosmeticsType::HeroVictoryPose})
                CheckLooks(id, type);
        }
    }

    /// Everybody wears the default one, and bots draw others.
    void CheckLooks(int heroId, CosmeticsType type) {
        const CosmeticsStatic& cosmetics = _data.CosmeticsStatic;
        auto has = [&](int rarity) {
            return !CosmeticsStaticExtension::GetCommonCosmeticsItemIds(cosmetics, type, rarity, heroId)
                        .empty();
        };
        if (!has(cosmetics.CosmeticsSettings->DefaultRarity))
            Report(EntityType::Hero, heroId,
                   fmt::format("it needs a {0} of the default rarity", Engine::EnumText(type)));
        const CosmeticsTypeSettings* settings = cosmetics.CosmeticsSettings->SettingsMap.Find(type);
        if (settings && std::ranges::none_of(settings->Rarities, [&](const CosmeticsRaritySettings& rarity) {
                return rarity.BotWeight > 0 && has(rarity.Rarity);
            }))
            Report(EntityType::Hero, heroId,
                   fmt::format("it needs a {0} of a rarity that bots draw", Engine::EnumText(type)));
    }

    /// That of a career quest belongs to its chapter.
    bool HasReward(const Quest& quest) const {
        if (quest.Type == QuestType::Career) return true;
        const auto* ofType = _data.QuestStatic.Settings->Rewards.Find(quest.Type);
        return ofType && ofType->DifficultyRewards.contains(quest.Difficulty);
    }

    void Report(EntityType kind, int id, std::string_view message) {
        const Collection& collection = *CollectionOf(kind);
        _gaps.push_back(fmt::format("{0}: {1}.{2}: {3}", FileOfSection(*collection.Section),
                                    collection.Member->Key, _names.NameOf(kind, id), message));
    }

    const StaticData& _data;
    const NameTable& _names;
    std::vector<std::string> _gaps;
};

} // namespace

std::vector<std::string> FindGaps(const StaticData& document, const NameTable& names) {
    return GapFinder(Load(document), names).Run();
}

} // namespace Quarvel::Design
