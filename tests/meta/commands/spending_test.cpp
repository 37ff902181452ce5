// Heroes, perks, the shop, cosmetics and boxes.
#include "meta/logic/meta_logic.h"
#include "tests/meta/meta_test.h"

using namespace Quarvel;
using namespace Quarvel::Meta;
using namespace Tests;
using namespace testing;

namespace {

// Builds reward generators in code and opens them as boxes on a fresh account, so that a test can
// state a box in one expression and compare the containers that come out.
struct Spending : MetaTest {
    using Generator = Design::RewardGenerator;
    // The key under which Open puts its box into the design. An entry that already had this id
    // would be overwritten.
    static constexpr int BoxId = 900;

    // The distribution has a single range, so equal bounds give a fixed amount: Pays(currency, 7,
    // 7) yields 7 each time.
    static Generator Pays(std::string_view currency, int least, int most) {
        return {.Type = RewardGeneratorType::CurrencyRewardGenerator,
                .Currency = {Id(currency)},
                .AmountDistribution = Design::IntegerDistribution{{{least, most, 1}}}};
    }
    // A whitelist with one name leaves the generator no choice, which makes the hero certain.
    static Generator Gives(std::string_view hero) {
        return {.Type = RewardGeneratorType::HeroRewardGenerator,
                .ChoosingStrategy = RewardChoosingStrategy::Whitelist,
                .Heroes = {Id(hero)}};
    }
    // UseAllGenerators makes the composite run its parts instead of picking among them. The parts
    // are copied in, so the box does not depend on the vector.
    static Generator AllOf(std::vector<Generator> parts) {
        Generator box{.Type = RewardGeneratorType::CompositeRewardGenerator, .UseAllGenerators = true};
        for (const Generator& part : parts)
            box.RewardGenerators.push_back(
                {CompositeRewardGeneratorElementType::InlineCompositeRewardGeneratorElement, part});
        return box;
    }
    /// On a new account, where a duplicate hero is worth 7 essence.
    std::vector<RewardContainer> Open(const Generator& box, int count = 1) {
        Begin([&](Design::StaticData& design) {
            auto& generators = design.RewardGeneratorsStatic;
            // The box is added with operator[], while the compensation is replaced through at(),
            // which throws if the design has no generator under that id.
            generators.RewardGeneratorCollection[BoxId] = box;
            generators.RewardGeneratorCollection.at(generators.Settings->CompensationForDuplicateHeroes) =
                Pays("Currency.Essence", 7, 7);
        });
        auto result = Account->Cheat().RunRewardGenerator(BoxId, count, true);
        // Both texts are empty on success. Joining them checks the command and the agreement of
        // the two sides at once, and a failure prints the reason.
        EXPECT_EQ(Failure() + Account->Disagreement(), "");
        // A failed run gives an empty list rather than an exception here; a caller's at(0) then
        // throws.
        return result.value_or(RewardCommandResult()).Containers;
    }
    static RewardResult Some(int amount, std::string_view currency) {
        return CurrencyRewardResult{Id(currency), amount};
    }
};

} // namespace

TEST_F(Spending, EssenceMakesUpForCardsAndAnUpgradeOpensSlots) {
    MetaAccount& account = Begin([](Design::StaticData& design) {
        auto& levels = design.HeroesStatic.HeroUpgradeSettings->HeroLevels;
        // The first entry is the starting level and costs nothing. The second asks for 50 cards
        // and 40 coins, and as the list ends there, 2 is the highest level.
        levels = {{}, {50, Costs(40, "Currency.Coins")}};
        design.HeroesStatic.AbilitySlotCollection.at(Id("AbilitySlot.Weapon")).UnlockPerkHeroLevel = 2;
    });
    int lynx = Id("Hero.Lynx"), weapon = Id("AbilitySlot.Weapon"), choke = Id("Perk.Choke");
    SetAmount("Currency.LynxCards", 30);
    SetAmount("Currency.Essence", 100);
    SetAmount("Currency.Coins", 39);
    // Only the missing cards are made up for: 50 - 30 = 20 cards cost 20 essence, which leaves 80.
    account.Do().ConvertEctoniumToHeroCards(lynx);
    EXPECT_EQ(Amount("Currency.Essence"), 80);
    // One coin is missing, and the refused upgrade must not take the cards either.
    EXPECT_FALSE(account.Do().BuyHeroUpgrade(lynx));
    EXPECT_EQ(Amount("Currency.LynxCards"), 50);
    account.Cheat().UnlockPerk(choke);
    // The perk itself is unlocked, but its slot opens at hero level 2 and Lynx is still at 1.
    EXPECT_FALSE(account.Do().SelectPerk(choke));
    EXPECT_THAT(Failure(), HasSubstr("is locked for hero"));

    SetAmount("Currency.Coins", 40);
    EXPECT_TRUE(account.Do().BuyHeroUpgrade(lynx));
    EXPECT_EQ(Amount("Currency.LynxCards") + Amount("Currency.Coins"), 0);
    EXPECT_FALSE(account.Do().BuyHeroUpgrade(lynx));
    EXPECT_EQ(Failure(), "Can't upgrade to level 3 out of 2 possible levels");
    EXPECT_FALSE(account.Do().ConvertEctoniumToHeroCards(Id("Hero.Wisp")));

    SetAmount("Currency.PerkChips", 999);
    EXPECT_TRUE(account.Do().SelectPerk(choke));
    EXPECT_TRUE(account.Do().BuyPerkSlotUpgrade(lynx, weapon));
    EXPECT_FALSE(account.Do().BuyPerkSlotUpgrade(lynx, Id("AbilitySlot.Ultimate")));
    const auto& slots = account->State().HeroesState->HeroCollection.At(lynx).PerkSlots;
    // The refused upgrade of the other slot must not leave an entry behind, and upgrading the
    // weapon slot keeps the perk that was selected in it.
    EXPECT_EQ(slots.Count(), 1);
    EXPECT_EQ(slots.At(weapon).Level.Get(), 2);
    EXPECT_EQ(slots.At(weapon).SelectedPerkId.Get(), choke);
}

TEST_F(Spending, OffersStandUnderTheirWholeChainAndSellDifferentHeroes) {
    int category = Id("ProductCategory.DailyPicks");
    MetaAccount& account = Begin([&](Design::StaticData& design) {
        auto& products = design.ShopStatic.Products;
        for (int id : {1, 2, 3, 4})
            products[id] = {.Type = ProductType::HeroCardsRandomProduct,
                            .Amount = 5,
                            .Id = id,
                            .Price = Costs(1, "Currency.Coins")};
        // A chain with one way through: 5 can only pick 6, and 6 stands for 1. The category lists
        // 5 but neither 6 nor 1.
        products[5] = {.Type = ProductType::RandomProduct, .Id = 5, .Rewards = {{{6}, 1}}};
        products[6] = {.Type = ProductType::LogicProduct, .Id = 6, .Products = {1}};
        design.ShopStatic.Categories.at(category).Products = {5, 2, 3, 4};
        // With the start impact and the timed refreshes gone, nothing else in the design has a say
        // in what the category offers.
        design.StartSessionStatic.StartSessionSettings->StartSessionImpact.reset();
        design.TimeStatic.TimeSettings->RefreshData.clear();
    });
    const auto& offers = account->State().ShopState->Categories.At(category).Products;
    // The chain is stored from its far end, 1, 6 and then 5, before the plain products 2, 3 and 4.
    EXPECT_THAT(offers.SlotKeys(), ElementsAre(1, 6, 5, 2, 3, 4));
    EXPECT_EQ(Compact(offers.At(1)), Compact(offers.At(5)));
    // The two offers read the same but are separate entries, so changing one does not change the
    // other.
    EXPECT_NE(offers.Find(1), offers.Find(5));
    EXPECT_EQ((std::set{offers.At(5).AdditionalContext, offers.At(2).AdditionalContext,
                        offers.At(3).AdditionalContext}
                   .size()),
              3u);

    EXPECT_EQ(account->Mechanics().GetSubProductId(5, category), 1);
    // Which hero's cards are on offer is left to chance, so the currency is asked for before
    // buying and then expected in the reward, 5 cards of it.
    int cards = account->Mechanics().GetHeroCurrency(5, category);
    EXPECT_EQ(account.Do().BuyProduct(category, 5).value().Containers.at(0).Reward(),
              RewardResult(CurrencyRewardResult{cards, 5}));
    EXPECT_FALSE(account.Do().BuyProduct(category, 5)) << "sold out";
    EXPECT_FALSE(account.Do().BuyProduct(Id("ProductCategory.Boxes"), 5)) << "another category's rule";
    EXPECT_THAT(Failure(), EndsWith("is not available and can't be bought."));
}

TEST_F(Spending, RealMoneyBuysOnlyThroughTheStore) {
    MetaAccount& account = Begin([](Design::StaticData& design) {
        // Removing the availability rule leaves the price as the reason for the refusal.
        design.ShopStatic.Categories.at(Id("ProductCategory.Crystals")).IsProductAvailable.reset();
        design.ShopStatic.Products.at(Id("Product.CrystalCluster")).Price->PriceUsd = 4.99f;
        design.ShopStatic.Products.at(Id("Product.ToyBox")).Price = Design::Price();
    });
    EXPECT_FALSE(account.Do().BuyProduct(Id("ProductCategory.Crystals"), Id("Product.CrystalCluster")));
    EXPECT_FALSE(account.Do().BuyProduct(Id("ProductCategory.Boxes"), Id("Product.ToyBox")));
    EXPECT_THAT(Failure(), HasSubstr("unknown kind of price"));

    // A logic of its own, next to the account's, because the store's purchase is called on the
    // module directly and not through a command. BeginCommand comes before the first use of Game.
    MetaLogic logic(account->Static(), account.Log);
    logic.BeginCommand(0);
    EXPECT_FALSE(
        ShopModule::BuyRealProduct(logic.Game, Id("ProductCategory.Crystals"), Id("Product.CrystalCluster"))
            .IsEmpty());
    // 4.99f is stored slightly below 4.99, so a hundred times it is about 498.99998, and dropping
    // the fraction leaves 498 and not 499.
    EXPECT_EQ(logic.Game.Counters.GetValue(CounterLabelType::TotalUsdSpend), 498);
    EXPECT_THROW(ShopModule::BuyRealProduct(logic.Game, Id("ProductCategory.Boxes"), Id("Product.ToyBox")),
                 std::invalid_argument);
}

TEST_F(Spending, WhatIsOwnedIsNeitherSoldNorClaimedAgain) {
    MetaAccount& account = Begin();
    int skin = Id("CosmeticsItem.LynxSkinFestive");
    auto worn = [&] {
        return account->Mechanics().GetValue({EntityType::Hero, Id("Hero.Lynx")}, Id("Counter.Skin"));
    };
    // Equipping what is not owned yet must have no effect, which the next check shows before the
    // skin is bought.
    account.Do().EquipCosmeticsItem(skin);
    EXPECT_NE(worn(), skin);
    SetAmount("Currency.Glitter", 9999);
    account.Do().BuyCosmeticsItem(skin);
    account.Do().EquipCosmeticsItem(skin);
    EXPECT_EQ(worn(), skin);
    EXPECT_TRUE(account.Do().ClaimJoinReward(Id("SocialNetwork.Community")));

    // Comparing whole documents shows that a repeated purchase takes no Glitter and that a
    // repeated claim pays nothing.
    std::string before = account.Document();
    account.Do().BuyCosmeticsItem(skin);
    EXPECT_FALSE(account.Do().ClaimJoinReward(Id("SocialNetwork.Community")));
    EXPECT_EQ(account.Document(), before);
}

TEST_F(Spending, ABoxIsMergedMarkedAndSorted) {
    auto rewards = Open(AllOf({Gives("Hero.Lynx"), Pays("Currency.Coins", 30, 30),
                               Pays("Currency.LynxCards", 1, 1), Pays("Currency.Coins", 20, 20)}));
    // The two coin rewards become one of 30 + 20 = 50. The hero was generated first but comes
    // last. A new account already owns Lynx, so the container also holds the 7 essence paid for
    // the duplicate.
    EXPECT_THAT(rewards, ElementsAre(RewardContainer{Some(50, "Currency.Coins")},
                                     RewardContainer{Some(1, "Currency.LynxCards")},
                                     RewardContainer{HeroRewardResult{Id("Hero.Lynx")},
                                                     Some(7, "Currency.Essence"), true}));

    Generator lucky = Pays("Currency.Coins", 100, 100);
    // The fixed payouts above are not marked as special. With a second range the amounts can
    // differ, and 100 is then the highest of them. The range's last number is 0, so it is not
    // drawn and the result stays certain.
    lucky.AmountDistribution->Ranges.push_back({0, 10, 0});
    EXPECT_TRUE(Open(lucky).at(0).IsSpecial) << "the most that it can give";
}

TEST_F(Spending, ASecondCopyInOneBoxIsADuplicate) {
    RewardResult wisp = HeroRewardResult{Id("Hero.Wisp")};
    EXPECT_THAT(Open(AllOf({Gives("Hero.Wisp"), Gives("Hero.Wisp")})),
                ElementsAre(RewardContainer{wisp, {}, true},
                            RewardContainer{wisp, Some(7, "Currency.Essence"), true}));
    // Of three copies the first is new and two are duplicates, 2 * 7 = 14. A single duplicate
    // keeps its hero in the container, as above, while several are merged into plain essence. The
    // last case has two duplicates and no new hero, so essence is all that is left.
    EXPECT_THAT(Open(Gives("Hero.Wisp"), 3),
                ElementsAre(RewardContainer{Some(14, "Currency.Essence")}, RewardContainer{wisp, {}, true}));
    EXPECT_THAT(Open(AllOf({Gives("Hero.Lynx"), Gives("Hero.Lynx")})),
                ElementsAre(RewardContainer{Some(14, "Currency.Essence")}));
}

TEST_F(Spending, GeneratorsFollowTheirListsAndShareOut) {
    // Reads the head of the list from the packaged design, so the expected rewards follow the
    // content when its order changes.
    auto first = [](std::string_view list) {
        return PackagedStatic().CountersStatic.ConstantEntityListCollection.at(Id(list)).Value->Entities.at(
            0);
    };
    EXPECT_EQ(Open({.Type = RewardGeneratorType::HeroRewardGenerator}).at(0).Reward(),
              RewardResult(HeroRewardResult{first("ConstantListCollection.HeroOrder")}));
    EXPECT_EQ(Open({.Type = RewardGeneratorType::PerkRewardGenerator}).at(0).Reward(),
              RewardResult(PerkRewardResult{first("ConstantListCollection.PerkOrder")}));
    EXPECT_EQ(Open({.Type = RewardGeneratorType::CosmeticsRewardGenerator}).at(0).Reward(),
              RewardResult(CosmeticsRewardResult{first("ConstantListCollection.CosmeticsOrder")}));

    Generator cards{.Type = RewardGeneratorType::HeroCurrencyRewardGenerator,
                    .HeroesCount = 3,
                    .CurrencyAmount = 100,
                    .ChoosingStrategy = RewardChoosingStrategy::Blacklist,
                    .Heroes = {Id("Hero.Kestrel")}};
    // Three heroes are asked for, but the blacklist leaves two. The 100 cards are still handed out
    // in full between them, with nothing lost in the division.
    EXPECT_EQ(Open(cards).size(), 2u);
    EXPECT_EQ(Amount("Currency.LynxCards") + Amount("Currency.BulwarkCards"), 100);

    Generator once = AllOf({Pays("Currency.Doublers", 1, 1), Pays("Currency.Doublers", 1, 1)});
    for (auto& element : once.RewardGenerators)
        element.MaxOneUsePerGeneration = true, element.Weight = 1;
    // When all parts are used, the limit is looked at as they run: after the first has paid, the
    // second is passed over, and 1 is left instead of 2.
    EXPECT_EQ(Open(once).at(0).Reward(), Some(1, "Currency.Doublers"));
    once.UseAllGenerators = false;
    once.CountOfGeneratorsToUse = 2;
    EXPECT_EQ(Open(once).at(0).Reward(), Some(2, "Currency.Doublers"))
        << "both were eligible before either ran";
    // The multiplier raises the amount of its element, 3 * 1 = 3, and the limit of one use does
    // not stand in its way.
    EXPECT_EQ(Open({.Type = RewardGeneratorType::MultiplierRewardGenerator,
                    .Multiplier = 3,
                    .Element = once.RewardGenerators[0]})
                  .at(0)
                  .Reward(),
              Some(3, "Currency.Doublers"));
}
