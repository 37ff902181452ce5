// What the game counts on in content/Design, and the converter can't know.
#include <gmock/gmock.h>

#include "design_data/authoring/converter.h"
#include "design_data/records/kinds.h"
#include "design_data/runtime/cosmetics_static_extension.h"
#include "design_data/runtime/root_static.h"

using namespace Quarvel;
using namespace Quarvel::Design;

namespace {

const StaticData& Game() {
    static const StaticData data = Load(ReadPackagedDocument());
    return data;
}

TEST(PackagedDesign, TheDocumentIsWhatItsSourceConvertsTo) {
    StaticData converted = Convert(ReadSource());
    EXPECT_TRUE(Serialize(converted) == ReadPackagedDocument())
        << "content/static_data.json is stale: run tools_design_data convert";
    EXPECT_TRUE(Serialize(Load(converted)) == Serialize(Load(Serialize(converted))));
}

TEST(PackagedDesign, EveryLabelHasACounterAndEveryModifierAnEntity) {
    for (const Engine::EnumName& label : DescribeEnum(CounterLabelType{}).Names)
        EXPECT_EQ(std::ranges::count(Game().CountersStatic.Settings->CounterTypeCollection,
                                     static_cast<CounterLabelType>(label.Value), &CounterLabel::Type),
                  1)
            << label.Name;
    std::set<MatchModifierType> types = {MatchModifierType::All};
    for (const auto& [id, modifier] : Game().MatchStatic.MatchModifierCollection)
        types.insert(modifier.Type);
    EXPECT_EQ(types.size(), DescribeEnum(MatchModifierType{}).Names.size());
}

TEST(PackagedDesign, NoLossLeadsBelowTheLowestLeagueAndLeaguesShowWhatIsPaid) {
    auto paid = [](const std::vector<int>& rewards, int league) {
        int sum = 0;
        for (int id : rewards) {
            const MatchRewardType& type = Game().MatchResultStatic.RewardTypes.at(id);
            if (type.Target->CounterId != Game().MatchmakingStatic.RatingSettings->RatingCounterId) continue;
            EXPECT_EQ(type.LimitId + type.DoublersCurrencyId, 0);
            auto entry = std::ranges::find_if(type.Logic->Values,
                                              [&](auto& value) { return value.LeagueId == league; });
            sum += type.Logic->Values.at(entry - type.Logic->Values.begin()).Value;
        }
        return sum;
    };
    const MatchRewardsSettings& rewards = *Game().MatchResultStatic.DefaultRewardSettings;
    EXPECT_EQ(Game().LeaguesStatic.LeagueCollection.begin()->second.RequiredRating, 0);
    for (const auto& [id, league] : Game().LeaguesStatic.LeagueCollection) {
        EXPECT_EQ(paid(rewards.WinRewards, id), league.WinRatingChange);
        EXPECT_EQ(paid(rewards.LoseRewards, id), league.LoseRatingChange);
        EXPECT_GE(league.RequiredRating + league.LoseRatingChange, 0);
    }
}

TEST(PackagedDesign, RoadsRiseAndGiveOnlyWhatTheyCanShow) {
    for (const auto& [id, road] : Game().RoadsStatic.RoadCollection) {
        int points = -1;
        for (const RoadLevel& level : road.Levels) {
            EXPECT_GT(level.RequiredPoints, std::exchange(points, level.RequiredPoints)) << id;
            EXPECT_NE(level.Reward->Type, RewardDescriptionType::None) << id;
            for (int item : {level.Reward->CosmeticsItem, level.PremiumReward->CosmeticsItem})
                EXPECT_TRUE(item == 0 || Game().CosmeticsStatic.Cosmetics.at(item).IsProfileCosmetics())
                    << item;
        }
        EXPECT_EQ(std::ranges::count(Game().RoadsStatic.Settings->Map, road.ViewType, &RoadToRoomMap::Road),
                  1);
    }
    for (const auto& [id, purpose] : Game().DeltaPurposesStatic.PurposesCollection)
        EXPECT_NO_THROW(Game().RoadsStatic.RoadCollection.at(purpose.Road).Levels.at(purpose.RoadLevel - 1));
}

TEST(PackagedDesign, EveryQuestHasARewardAndEveryHeroOneDefaultOfEachCosmetics) {
    for (const auto& [id, quest] : Game().QuestStatic.QuestCollection) {
        EXPECT_GT(quest.MaxProgress, 0);
        EXPECT_TRUE(
            quest.Type == QuestType::Career ||
            Game().QuestStatic.Settings->Rewards.at(quest.Type).DifficultyRewards.contains(quest.Difficulty))
            << id;
    }
    const CosmeticsStatic& cosmetics = Game().CosmeticsStatic;
    using namespace CosmeticsStaticExtension;
    for (const auto& [id, item] : cosmetics.Cosmetics) {
        EXPECT_NE(GetRaritySettings(cosmetics, id).Price->Type, PriceType::RealPrice);
        EXPECT_EQ(GetCommonCosmeticsItemIds(cosmetics, GetCosmeticsType(item),
                                            cosmetics.CosmeticsSettings->DefaultRarity, item.Hero)
                      .size(),
                  1u)
            << id;
    }
    EXPECT_EQ(cosmetics.Cosmetics.size(), Game().HeroesStatic.HeroCollection.size() * 6 + 12);
}

TEST(PackagedDesign, NoImpactAsksWhatOnlyTheClientKnows) {
    StaticData data = Game();
    auto& shared = data.ControllerElementsStatic;
    std::function<void(const Engine::Type&, void*)> check = [&](const Engine::Type& type, void* record) {
        if (&type == &Engine::TypeOf<FormulaNode>) {
            auto& formula = *static_cast<FormulaNode*>(record);
            EXPECT_NE(formula.TemplateId, FormulaTemplate::FormulaRand);
            if (formula.FormulaId) EachRecord(type, &shared.FormulaCollection.at(formula.FormulaId), check);
        } else if (&type == &Engine::TypeOf<ConditionNode>) {
            using enum ConditionTemplate;
            auto& condition = *static_cast<ConditionNode*>(record);
            EXPECT_THAT(condition.TemplateId,
                        testing::Not(testing::AnyOf(ConditionWindow, ConditionControl, ConditionScene,
                                                    ConditionDialogShown, ConditionMatchError,
                                                    ConditionMatchChangeHeroHp)));
            if (condition.ConditionId)
                EachRecord(type, &shared.ConditionCollection.at(condition.ConditionId), check);
        }
    };
    EachRecord(Engine::TypeOf<StaticData>, &data, [&](const Engine::Type& type, void* record) {
        if (&type == &Engine::TypeOf<ImpactNode>) EachRecord(type, record, check);
    });
    EachRecord(Engine::TypeOf<ConditionRoot>, data.TutorialStatic.Settings->CheckTutorial.get(), check);
}

} // namespace
