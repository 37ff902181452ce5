// The small records and helpers that the game between matches shares.
#include <fstream>
#include <ranges>
#include <set>

#include <gmock/gmock.h>

#include "design_data/runtime/controllers_context.h"
#include "design_data/runtime/cosmetics_static_extension.h"
#include "design_data/runtime/results.h"
#include "design_data/runtime/root_static.h"
#include "engine/json/json.h"
#include "engine/scenes/assets.h"
#include "foundation/contracts/start_data.h"
#include "foundation/extensions/random_entities_extension.h"
#include "foundation/extensions/string_extensions.h"

using namespace Quarvel;
using namespace Quarvel::Design;
using namespace Quarvel::CosmeticsStaticExtension;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::ThrowsMessage;

namespace {

// Each Create call starts from a given context and hands back one with a single part replaced, so
// whatever was set before must survive the later calls.
TEST(ControllersContext, EachDerivationChangesOnePart) {
    EXPECT_EQ(ControllersContext().ToString(), "");
    auto context =
        ControllersContext::Create(std::vector{1, 2}, ControllersContext::Of(EntityType::Quest, 5, 3));
    EXPECT_EQ(context.AdditionalStateId, 3);
    EXPECT_EQ(context.ToString(), "EntityId = 5, type = Quest, Params = [1, 2]");
    // The entity and its additional state are replaced together, so the 3 that came with the quest
    // falls back to 0 while the params stay. An entity id of 0 is left out of the text, yet
    // CheckEntity still finds the type Hero.
    context = ControllersContext::Create(IndexEntity{EntityType::Hero, 0}, context);
    EXPECT_EQ(context.AdditionalStateId, 0);
    EXPECT_EQ(context.ToString(), "Params = [1, 2]");
    EXPECT_TRUE(context.CheckEntity(EntityType::Hero));
    // A default context has no entity, and asking it for None does not count as a match either.
    EXPECT_FALSE(ControllersContext().CheckEntity(EntityType::None));
    EXPECT_THAT(ControllersContext::Create(MatchResultLog{.Value = 9}, {}).ToString(),
                testing::StartsWith("CurrentLog = ["));
}

TEST(MathOperatorUtility, FoldsFromTheLeft) {
    using enum MathOperatorType;
    // The rows with three operands fix the direction of the fold: Diff is (10 - 3) - 2 = 5 and Pow
    // is (2^3)^2 = 64, where folding from the right would give 9 and 512. A sum of nothing is 0,
    // and None keeps the first operand.
    std::tuple<MathOperatorType, std::vector<double>, double> cases[] = {
        {Sum, {}, 0},         {Div, {8}, 8},      {Diff, {10, 3, 2}, 5},
        {Mod, {-7, 3}, -1},   {None, {4, 9}, 4},  {Log, {8, 2}, 3},
        {Pow, {2, 3, 2}, 64}, {Mult, {2, 3}, 6},  {Min, {1, NAN, 0}, NAN},
        {Max, {NAN, 1}, NAN}, {Max, {1, 3, 2}, 3}};
    // NAN is unequal to itself, so a plain comparison would fail the Min and Max rows, which
    // expect it to win wherever it stands in the list.
    for (const auto& [type, values, result] : cases)
        EXPECT_THAT(MathOperatorUtility::Calculate(type, values), testing::NanSensitiveDoubleEq(result));
    // A conjunction of no conditions is false here, against the usual convention that a condition
    // over nothing holds.
    EXPECT_FALSE(MathOperatorUtility::Check(LogicOperatorType::Conjunction, {}));
    EXPECT_FALSE(MathOperatorUtility::Check(LogicOperatorType::Conjunction, {true, false}));
    EXPECT_TRUE(MathOperatorUtility::Check(LogicOperatorType::Conjunction, {true}));
    EXPECT_TRUE(MathOperatorUtility::Check(LogicOperatorType::Disjunction, {false, true}));
}

TEST(Results, RewardsTellWhatTheyAre) {
    RewardContainer container{HeroRewardResult{7}};
    EXPECT_EQ(container.Reward(), RewardResult(HeroRewardResult{7}));
    // Once a replacement is set, Reward() answers with it instead of the original, while the text
    // goes on showing both.
    container.ReplacementReward = CounterRewardResult{2, 30};
    EXPECT_EQ(container.ToString(), "Original(HeroReward(7)) => Replacement(CurrencyReward(2, 30))");
    EXPECT_EQ(container.Reward(), *container.ReplacementReward);

    EXPECT_EQ(StoreCurrencyRewardDescription(4, 9).GetRewardId(), 4);
    EXPECT_EQ((RewardDescription{RewardDescriptionType::CosmeticsRewardDescription, {6}}).GetRewardId(), 6);
    EXPECT_THROW(RewardDescription().GetRewardId(), std::out_of_range);

    HeroDataCollection heroes{{{{.Id = 1, .Level = 3}, {{.Id = 2, .Level = 1}}}}};
    // Names are looked up by id in the given map. Id 1 becomes "Lynx"; the perk's id 2 is not in
    // the map, so with defaults left out the perk is written with its level alone.
    heroes.InitNames({{1, "Lynx"}});
    EXPECT_EQ(Engine::Json::Write(heroes, Engine::Json::Defaults::LeaveOut),
              R"([{"Name":"Lynx","Level":3,"Perks":[{"Level":1}]}])");
}

TEST(Results, AMatchsRewardsAreSummedByTarget) {
    // The target's type number decides which id counts: reward type 1 leads to counter 50 and
    // reward type 2 to currency 60. Reward type 3 has a target that names neither.
    StaticData data =
        Load(R"({"match_result_static":{"reward_types":{"1":{"target":{"type":6928668,"counter_id":50}},
                               "2":{"target":{"type":13262752,"currency_id":60}},"3":{"target":{}}}}})");
    // Each row holds a reward type, an amount and an extra that is added when the last argument is
    // true. For target 50 that makes 10 + 5 = 15 without the extras and 15 + 4 = 19 with them.
    MatchResult result{{{1, 10, 4}, {2, 7, 0}, {1, 5, 0}}};
    EXPECT_EQ(result.GetRewardsSum(50, data, false), 15);
    EXPECT_EQ(result.GetRewardsSum(50, data, true), 19);
    EXPECT_EQ(result.GetRewardsSum(60, data, true), 7);
    // Type 3 has an empty target and type 4 has no entry. Both throw, so a gap in the design is
    // not mistaken for a reward of zero.
    for (int type : {3, 4})
        EXPECT_THROW((MatchResult{{{type}}}.GetRewardsSum(50, data, false)), std::out_of_range);
}

// Stands in for the random generator and hands out prepared numbers in order. Values.at throws
// when more are drawn than were prepared, and Count tells how many were used.
struct Draws {
    double NextDouble() { return Values.at(Count++); }
    std::vector<double> Values;
    std::size_t Count = 0;
};

TEST(RandomEntities, OnlyPositiveWeightsDraw) {
    using RandomEntitiesExtension::PickRandomWeighted;
    std::vector<RandomProductData> items = {{{1}, 0}, {{2}, 1}, {{3}, -3}, {{4}, 2}};
    // With draw^(1/weight) as an item's key, the first pair ties, since 0.5 and 0.25^(1/2) are
    // both 0.5. In the second pair 0.26^(1/2) is about 0.51 and beats 0.5, so product 4 wins. Two
    // draws of zero tie again.
    Draws draws{{0.5, 0.25, 0.5, 0.26, 0, 0}};
    EXPECT_EQ(PickRandomWeighted(items, draws).Product, 2) << "of equal keys the earlier";
    EXPECT_EQ(PickRandomWeighted(items, draws).Product, 4);
    EXPECT_EQ(PickRandomWeighted(items, draws).Product, 2);
    // Three picks used two numbers each, so the items with weights 0 and -3 drew nothing. A draw
    // for them would shift every later result of the same seed.
    EXPECT_EQ(draws.Count, 6u);
    // The one item left has weight 0, so there is nothing to choose from.
    items.resize(1);
    EXPECT_THAT([&] { PickRandomWeighted(items); },
                ThrowsMessage<std::logic_error>(HasSubstr("No items with positive weight")));
    EXPECT_THROW(RandomEntitiesExtension::PickRandom(std::vector<int>()), std::out_of_range);
}

TEST(Cosmetics, ABotsSeedIsMadeOfUtf16Units) {
    // The last byte begins a two-byte UTF-8 sequence that has no end, and it turns into the
    // replacement character instead of failing. The emoji takes two units, a surrogate pair.
    EXPECT_EQ(StringExtensions::ToUtf16("aя€😀\xD1"), u"aя€😀\uFFFD");
    // The seed is built unit by unit: 97 for the first letter, times 2903, plus 0x44F for the
    // second, which makes 282694. Hashing UTF-8 bytes instead would give bots other looks for any
    // name outside ASCII.
    EXPECT_EQ(CreateRandomGeneratorForBot("aя").NextDouble(),
              Engine::Random::Generator(97 * 2903 + 0x44F).NextDouble());
}

TEST(Cosmetics, CommonItemsAreThoseThatNoRoadOrCareerGivesAndFollowARefresh) {
    // Items 1 and 3 belong to hero 5 and item 2 to hero 6, item 4 has no hero, and item 5 lacks a
    // type so that the lookup of its type can fail below.
    std::string items =
        R"("cosmetics_static":{"cosmetics_settings":{},"cosmetics":{"1":{"type":15985550,"rarity":9,"hero":5},
        "2":{"type":15985550,"rarity":9,"hero":6},"3":{"type":15985550,"rarity":9,"hero":5},"4":{"type":15985550,"rarity":9},"5":{"id":5}}})";
    // The road gives item 3 as a premium reward. Career 1 gives item 4 by way of reward
    // description 1, while career 2 points to reward 77, which has no description and must not
    // break the search.
    RootStatic root(
        "{" + items +
        R"(,"roads_static":{"road_collection":{"1":{"levels":[{"premium_reward":{"type":25364754,"cosmetics_item":3}}]}}},
        "quest_static":{"career_collection":{"1":{"reward_id":1},"2":{"reward_id":77}}},
        "reward_generators_static":{"reward_description_collection":{"1":{"value":{"type":25364754,"cosmetics_item":4}}}}})");
    const CosmeticsStatic& data = root.Data().CosmeticsStatic;
    EXPECT_THAT(GetCommonCosmeticsItemIds(data, CosmeticsType::HeroSkin, 9), ElementsAre(1, 2));
    EXPECT_THAT(GetCommonCosmeticsItemIds(data, CosmeticsType::HeroSkin, 9, 5), ElementsAre(1));
    EXPECT_THAT(GetCommonCosmeticsItemIds(data, CosmeticsType::HeroSkin, 9, 7), IsEmpty());
    // Init loads new data into the same object, so the reference taken above stays good. Without
    // roads item 3 becomes common, which would not show if an answer worked out from the earlier
    // data were kept.
    root.Init("{" + items + "}");
    EXPECT_THAT(GetCommonCosmeticsItemIds(data, CosmeticsType::HeroSkin, 9, 5), ElementsAre(1, 3));

    EXPECT_TRUE(IsOfType(data, 1, CosmeticsType::HeroSkin));
    EXPECT_THAT([&] { GetItem(data, 8); },
                ThrowsMessage<std::out_of_range>("Cosmetics with id=8 doesn't exist"));
    EXPECT_THAT([&] { GetCosmeticsType(data, 5); },
                ThrowsMessage<std::out_of_range>("Cosmetics type for item with id 5 can't be determined"));
    EXPECT_THAT([&] { GetSettings(data, 1); },
                ThrowsMessage<std::out_of_range>("Cosmetics settings for HeroSkin doesn't exist."));
}

TEST(Cosmetics, BotsAreDressedByTheirNames) {
    StaticData design = Load(ReadPackagedDocument());
    const CosmeticsStatic& data = design.CosmeticsStatic;
    std::ifstream file(Engine::Assets::Root() / "Matches/Arena.json");
    // The copy is initialised after match in the same declaration, so both start from equal data
    // before either is dressed.
    auto match = Engine::Json::Read<StartData>(std::string(std::istreambuf_iterator<char>(file), {})),
         again = match;
    std::string human = Engine::Json::Write(match.Players[0]);
    // With true the human in front keeps what he wears and the bots are dressed; with false he is
    // dressed as well, in items made for each of his heroes.
    FillCosmetics(match, data, true);
    FillCosmetics(again, data, true);
    EXPECT_EQ(Engine::Json::Write(match), Engine::Json::Write(again));
    EXPECT_EQ(Engine::Json::Write(match.Players[0]), human);
    FillCosmetics(match, data, false);
    for (const StartHeroData& hero : match.Players[0].Heroes)
        for (int item : {hero.SkinId, hero.VictoryPoseId, hero.WeaponSkinId})
            EXPECT_EQ(GetItem(data, item).Hero, hero.Id);

    std::set<int> worn, prizes;
    match.Players[0].Rating = 3000;
    // A bot's name seeds its draws, so 300 names give 300 independent looks, enough for every
    // avatar and background that can be drawn to turn up.
    for (int i = 0; i < 300; i++) {
        match.Players[1].Name = fmt::format("Bot{0}", i);
        FillCosmetics(match, data, true);
        worn.insert({match.Players[1].AvatarId, match.Players[1].BackgroundId});
    }
    for (const auto& [id, road] : design.RoadsStatic.RoadCollection)
        for (const RoadLevel& level : road.Levels)
            prizes.insert({level.Reward->CosmeticsItem, level.PremiumReward->CosmeticsItem});
    for (const auto& [id, item] : data.Cosmetics) {
        if (!item.IsProfileCosmetics()) continue;
        // Comparing the two flags for inequality is an exclusive or: a profile item is either worn
        // by some bot or won on a road. An item that is both fails, and so does one that is
        // neither.
        EXPECT_NE(worn.contains(id), prizes.contains(id)) << id;
    }

    for (int avatar = 21101; avatar <= 21106; avatar++) {
        match.Players[0].AvatarId = avatar;
        for (StartPlayerData& bot : match.Players | std::views::drop(1))
            bot.AvatarId = avatar; // at worst all have drawn his
        TellBotsApart(match, data);
        // Avatars have to differ within a team, so the key is a pair and two opponents may share
        // one. The human's own avatar is stricter: the check below forbids it to the bots of both
        // teams.
        std::set<std::pair<Team, int>> seen;
        for (const StartPlayerData& player : match.Players) {
            EXPECT_TRUE(seen.insert({player.Team, player.AvatarId}).second) << avatar;
            EXPECT_EQ(player.AvatarId == avatar, !player.IsBot);
            EXPECT_TRUE(!player.IsBot || !prizes.contains(player.AvatarId));
        }
    }

    match.Players[0].Rating = -1;
    EXPECT_THROW(FillCosmetics(match, data, true), std::logic_error) << "no step of probability";
    match.Players[0].IsBot = true;
    EXPECT_THROW(FillCosmetics(match, data, true), std::logic_error);
}

} // namespace
