// Limits, heroes, perks, cosmetics, the ship and the shop.
#include "tests/presentation/models/models_test.h"

using namespace Quarvel;
using namespace Tests;
using namespace testing;

using Possessions = ModelsTest;

TEST(WholeValues, AreTruncatedAndNeverIsDueAtOnce) {
    using Limits = std::numeric_limits<int>;
    // Values beyond the range stop at its end, and NaN becomes 0. Infinity doesn't become the
    // largest number but the smallest, so a time that means never counts as long past.
    const std::pair<double, int> Cases[] = {
        {3.9, 3}, {-0.5, 0}, {1e12, Limits::max()}, {NAN, 0}, {INFINITY, Limits::min()}};
    for (auto [value, whole] : Cases)
        EXPECT_EQ(WholeValue(value), whole) << value;
}

TEST_F(Possessions, ALimitRefillsWithoutACommand) {
    int id = Id("Limit.TokenStock");
    // The limit holds 5 and gets one back every 60 s.
    MetaAccount& account = Enter([&](Design::StaticData& design) {
        design.CountersStatic.LimitCollection.at(id) = {5, 60, 1, id};
    });
    const LimitModel& limit = Lobby->Limits.Get(id);
    std::vector<int> told;
    auto subscription = limit.Current.Subscribe([&](int current) { told.push_back(current); });
    EXPECT_EQ(limit.NextRefillTimestamp.Get(), std::nullopt);

    account.Cheat().UseLimit(id, 3);
    Pass(130);
    // Three are used, leaving 2. After 130 s two refills are done and 10 s of the third have gone,
    // so 50 s remain.
    EXPECT_EQ(limit.NextRefillTimestamp.Get(), account.Now + 50);
    Pass(49);
    // The subscriber is told the current value at once, then each change. Both refills fall into
    // one frame, so the count goes from 2 straight to 4 and a 3 is never told.
    EXPECT_THAT(told, ElementsAre(5, 2, 4));
    Pass(1);
    EXPECT_EQ(told.back(), 5);

    account.Cheat().UseLimit(id, 3);
    // Kept as it was, the next refill would now lie more than a day ahead. It has to start over
    // with a full 60 s from the new time.
    Pass(-100'000); // his clock was wrong
    EXPECT_EQ(limit.NextRefillTimestamp.Get(), account.Now + 60);

    EXPECT_EQ(Lobby->Limits.Get(1).Max, 1);
    EXPECT_EQ(Lobby->Limits.Get(1).NextRefillTimestamp.Get(), std::nullopt);
}

TEST_F(Possessions, EctoniumFillsTheCardsAndTheHeroIsRaised) {
    MetaAccount& account = Enter();
    const HeroModel& lynx = *Lobby->Heroes.Get(Id("Hero.Lynx"));
    using enum EctoniumState;
    struct Case {
        int Cards, Ectonium, Coins;
        EctoniumUsageInfo Info;
        HeroUpgradeState State;
    };
    // The upgrade takes 10 cards and 50 coins. With 3 cards 7 are missing, with 12 there are 2 too
    // many, hence the 7 and -2 of the first two rows. Of 9 Ectonium only the 7 that are missing
    // would be used. While cards are short the state goes by the coins alone: 49 are not enough,
    // 50 are.
    const Case Cases[] = {{3, 0, 0, {NothingToUse, 0, 7}, HeroUpgradeState::NotReady},
                          {12, 0, 0, {NotNeeded, 0, -2}, HeroUpgradeState::EnoughCards},
                          {3, 5, 50, {NotEnoughForUpgrade, 5, 10}, HeroUpgradeState::EnoughCurrency},
                          {3, 9, 49, {NotEnoughForUpgrade, 7, 10}, HeroUpgradeState::NotReady},
                          {3, 9, 50, {EnoughForUpgrade, 7, 10}, HeroUpgradeState::EnoughCurrency}};
    for (const Case& with : Cases) {
        SetAmount("Currency.LynxCards", with.Cards);
        SetAmount("Currency.Essence", with.Ectonium);
        SetAmount("Currency.Coins", with.Coins);
        // The pointer difference is the index of the row, which names it in a failure.
        EXPECT_EQ(lynx.EctoniumInfo.Get(), with.Info) << &with - Cases;
        EXPECT_EQ(lynx.UpgradeState.Get(), with.State) << &with - Cases;
        // No row has both the cards and the coins, so none may show a badge, even where Ectonium
        // could fill the gap.
        EXPECT_FALSE(HasBadge("Heroes.Container", lynx.Id));
    }
    // Works with what the last row left: 3 cards, 9 Ectonium and 50 coins. Seven Ectonium become
    // the missing cards, and now the badge appears until the upgrade is bought.
    account.Do().ConvertEctoniumToHeroCards(lynx.Id);
    EXPECT_TRUE(HasBadge("Heroes.Container", lynx.Id, "entity"));
    account.Do().BuyHeroUpgrade(lynx.Id);
    EXPECT_EQ(lynx.Level.Get(), 2);
    EXPECT_FALSE(HasBadge("Heroes.Container", lynx.Id));

    account.Cheat().UpgradeHeroToLevel(lynx.Id, lynx.MaxLevel());
    EXPECT_EQ(lynx.UnlockState.Get(), HeroUnlockState::Maxed);
    // Holds only if both prices are empty, as there is no further level to pay for.
    EXPECT_FALSE(lynx.UpgradePrice.Get() || lynx.UpgradeCardsPrice.Get());
}

TEST_F(Possessions, AGainedHeroIsNewsAndJoinsTheOwnedOnes) {
    MetaAccount& account = Enter();
    const HeroModel& last = *Lobby->Heroes.OrderedHeroes().back();
    EXPECT_EQ(last.UnlockState.Get(), HeroUnlockState::Locked);
    EXPECT_FALSE(HasBadge(RoomType::Heroes, last.Id));
    EXPECT_THAT(last.ViewAbilities(), AllOf(SizeIs(4), Contains(last.WeaponId())));

    account.Cheat().UnlockHero(last.Id);
    EXPECT_TRUE(HasBadge(RoomType::Heroes, last.Id, "NewContainer.entity"));
    EXPECT_EQ(Lobby->Heroes.AllOrderedHeroIds().at(3), last.Id);
    // The unlocked hero has no career quest until a frame has run, because an updater sets his
    // career and not the unlocking itself.
    EXPECT_FALSE(Lobby->Quests.GetCurrentOrNextCareerQuest(last.Id));
    Pass(0);
    const auto& node = account.Static.Data().QuestStatic.CareerCollection.at(last.CurrentCareerId.Get());
    EXPECT_TRUE(Lobby->Quests.Get(node.QuestId, QuestType::Career, last.Id));
}

TEST_F(Possessions, ASlotOpensWithItsHeroAndCanThenBeRaised) {
    MetaAccount& account = Enter();
    int lynx = Id("Hero.Lynx");
    const SlotModel& slot = *Lobby->Perks.GetHeroSlots(lynx)->OrderedSlots().at(0);
    const PerkModel& perk = *slot.Perks().at(1);
    auto hasBadge = [&](const auto&... steps) {
        return HasBadge(RoomType::Heroes, lynx, slot.AbilityId, steps...);
    };
    // Without chips the slot can't be raised, so the badges below come from news and not from a
    // possible upgrade.
    SetAmount("Currency.PerkChips", 0);
    EXPECT_EQ(slot.UpgradeState.Get(), SlotUpgradeState::Empty);

    // The perk is unlocked while its slot is still closed, so there is news of the perk but none
    // of the slot.
    account.Cheat().UnlockPerk(perk.Static.Id);
    EXPECT_TRUE(hasBadge("NewContainer", perk.Static.Id, "perk_unlocked"));
    EXPECT_FALSE(hasBadge("NewContainer.slot"));
    // At this level the slot opens. It is news itself, and the perk already owned is now announced
    // a second time under another key, while the slot's first perk stays silent.
    account.Cheat().UpgradeHeroToLevel(lynx, slot.Static.UnlockPerkHeroLevel);
    EXPECT_TRUE(hasBadge("NewContainer.slot") && hasBadge("NewContainer", perk.Static.Id, "slot_unlocked"));
    EXPECT_FALSE(hasBadge("NewContainer", slot.Perks()[0]->Static.Id));

    account.Do().SelectPerk(perk.Static.Id);
    EXPECT_EQ(slot.SelectedPerk.Get(), &perk);
    // A selected perk takes the slot out of Empty, but there are no chips to raise it with; the
    // badge comes with the 100,000 chips set next.
    EXPECT_EQ(slot.UpgradeState.Get(), SlotUpgradeState::NotReady);
    SetAmount("Currency.PerkChips", 100'000);
    EXPECT_TRUE(hasBadge("Container.slot"));
    // At the highest level the badge has to go although there are still chips to spend.
    account.Cheat().UpgradePerkSlotToLevel(lynx, slot.Static.Id, slot.MaxLevel);
    EXPECT_EQ(slot.UpgradeState.Get(), SlotUpgradeState::Maxed);
    EXPECT_FALSE(hasBadge("Container.slot"));
}

TEST_F(Possessions, ASkinIsFoundCountedAndWorn) {
    MetaAccount& account = Enter();
    int lynx = Id("Hero.Lynx");
    const CosmeticsCategoryModel& skins = *Lobby->Cosmetics.GetCategory(CosmeticsType::HeroSkin, lynx);
    // Searches for the first item whose IsDefault is false. Items holds pointers, so the result is
    // dereferenced twice, and the design must have such a skin.
    const CosmeticsItemModel& skin = **std::ranges::find(skins.Items, false, &CosmeticsItemModel::IsDefault);
    EXPECT_TRUE(skins.EquippedItem.Get()->IsDefault);
    EXPECT_FALSE(HasBadge(RoomType::Heroes, lynx, "Cosmetics"));

    account.Cheat().UnlockCosmeticsItemCheat(skin.Id);
    // The default skin is worn from the start, yet the count is 1, so it isn't counted among the
    // unlocked ones.
    EXPECT_EQ(skins.UnlockedItemsCount.Get(), 1);
    EXPECT_TRUE(HasBadge(RoomType::Heroes, lynx, "Cosmetics.IHeroSkin", skin.Id));
    account.Do().EquipCosmeticsItem(skin.Id);
    EXPECT_EQ(skins.EquippedItem.Get(), &skin);
    // Stops the test unless exactly one such event was sent, since the search below dereferences
    // what it finds.
    ASSERT_EQ(std::ranges::count(Sent, AnalyticEventType::CosmeticsEquipped, &AnalyticEvent::Type), 1);
    EXPECT_THAT(std::ranges::find(Sent, AnalyticEventType::CosmeticsEquipped, &AnalyticEvent::Type)
                    ->Lists->ParamsEntity,
                ElementsAre(Pair(_, skin.Id), Pair(_, skin.Rarity.Id),
                            Pair(AnalyticDynamicParamEntity::Context, lynx)));

    // Context 0 belongs to no hero and may hold nothing but avatars and card backgrounds.
    EXPECT_THAT(Lobby->Cosmetics.GetItems(0),
                Each(Field(&CosmeticsItemModel::Type,
                           AnyOf(CosmeticsType::ProfileAvatar, CosmeticsType::ProfileCardBackground))));
    // Empties the log first, so that the check below sees just the line of the failed search.
    Lines.Take();
    EXPECT_FALSE(Lobby->Cosmetics.GetCategory(CosmeticsType::HeroSkin, 7));
    EXPECT_THAT(Lines.Take(), ElementsAre("No category of type=IHeroSkin with contextId=7."));
}

TEST_F(Possessions, RoomsOpenAndAnItemRemembersItsPlace) {
    MetaAccount& account = Enter();
    int room = Id("ShipRoom.Shop"), lantern = Id("ShipItem.Lantern");
    EXPECT_EQ(Lobby->Ship.GetRoom(room).RoomState.Get(), ShipRoomState::Locked);
    account.Do().OpenRoom(room);
    EXPECT_EQ(Lobby->Ship.UnlockedRoomsCount.Get(), 1);

    const ShipItemModel& item = Lobby->Ship.GetItem(lantern);
    account.Do().MoveElement(room, lantern, {2, 1});
    EXPECT_TRUE(item.Active.Get());
    // Removing an item makes it inactive but keeps its last position.
    account.Do().RemoveElement(lantern);
    EXPECT_FALSE(item.Active.Get());
    EXPECT_EQ(item.Position, (VectorData{2, 1}));
}

TEST_F(Possessions, ASocialNetworkHasABadgeUntilItsRewardIsClaimed) {
    MetaAccount& account = Enter();
    int id = account.Static.Data().SocialNetworkStatic.SocialNetworkCollection.begin()->first;
    EXPECT_EQ(Alerts.CreateView("SocialNetwork", id).Data().Get().Priority, AlertPriority::Free);
    account.Do().ClaimJoinReward(id);
    // Asks the whole branch and not just this id, so the claimed reward must have been the last
    // one with a badge.
    EXPECT_FALSE(HasBadge("SocialNetwork"));
}

TEST_F(Possessions, TheShopGivesWhatItShowsDayAfterDay) {
    MetaAccount& account = Enter();
    const ProductCategoryModel& picks = Lobby->Shop.GetCategory(Id("ProductCategory.DailyPicks"));
    for (int day = 0; day < 5; day++) {
        EXPECT_TRUE(HasBadge(RoomType::Shop, picks.Id, Id("Product.DailyGift")));
        // The badge is cleared each day, so the one expected on the next day has to be raised anew
        // by the refreshed gift.
        Alerts.CreateView(RoomType::Shop).Clear(true);
        std::set<int> currencies;
        for (const ProductModel* product : picks.Products()) {
            // Refilled before each purchase, so that no product fails for want of money.
            SetAmount("Currency.Coins", 10'000);
            SetAmount("Currency.Crystals", 10'000);
            // Copied before buying, because the product's reward is observable and may change with
            // the purchase.
            Design::RewardDescription shown = product->Reward().Get().value();
            ASSERT_TRUE(product->IsAvailable->Get());
            RewardCommandResult bought = account.Do().BuyProduct(picks.Id, product->Id).value();
            EXPECT_FALSE(product->IsAvailable->Get());
            // Other kinds of reward are only checked for being sold once; the comparison below
            // needs a currency and an amount.
            if (shown.Type != RewardDescriptionType::CurrencyRewardDescription) continue;
            EXPECT_TRUE(currencies.insert(shown.Currency).second) << "no hero's cards twice on a day";
            EXPECT_EQ(bought.Containers.at(0).Reward(),
                      RewardResult(CurrencyRewardResult{shown.Currency, shown.Amount}));
        }
        // Moves the clock exactly to the refresh time, which has to be enough for new products.
        Pass(picks.RefreshTime.Get().value() - account.Now);
    }
    EXPECT_EQ(Lobby->Shop.Map().at(Id("Currency.Coins"))->Id, Id("ProductCategory.Coins"));
}

TEST_F(Possessions, TheShopWaitsForTheNextMidnightAlsoWhenTheClockIsSetBack) {
    constexpr int Day = 86'400;
    MetaAccount& account = Enter();
    const auto& end = Lobby->Shop.GetCategory(Id("ProductCategory.DailyPicks")).RefreshTime;
    for (int days : {30, 1}) {
        // The jump ahead moves the refresh time along. Once the clock is back it must not stay 30
        // days away, or the shop would show the same products for a month.
        Pass(days * Day);
        Pass(-days * Day);
        EXPECT_LE(end.Get().value() - account.Now, Day) << days;
    }
    // A clock that is only set right by a little doesn't bring the same day twice.
    Pass(end.Get().value() - account.Now);
    // After the step back of 60 s the refresh may lie more than a day ahead. This small excess is
    // accepted, unlike the whole days above.
    const int next = end.Get().value();
    Pass(-60);
    EXPECT_EQ(end.Get(), next);
}

TEST(DialogModels, NameEachSpeakerOnceAndSurviveAnUnsetSlide) {
    LogLines lines;
    Design::DialogStatic design;
    // Slide 1 is spoken by hero 5 and slide 2 by character 2. The slides 1, 2, 1 of dialog 8
    // therefore give the speakers 5 and 2, in the order of their first words.
    design.Slides[1] = {Design::Speaker{.Type = SpeakerType::HeroSpeaker, .HeroId = {5}}, {}, 1};
    design.Slides[2] = {Design::Speaker{.Type = SpeakerType::NpcSpeaker, .NpcId = {2}}, {}, 2};
    design.Dialogs[8] = {.Slides = {1, 2, 1}, .Id = 8};
    // One unset slide, here -1, empties the slides and speakers of the whole dialog, while its id
    // and room are kept.
    design.Dialogs[9] = {.Room = {4}, .Slides = {1, -1}, .Id = 9};
    DialogsModel dialogs(design);
    EXPECT_THAT(dialogs.GetDialog(8).Speakers, ElementsAre(5, 2));
    EXPECT_THAT(dialogs.GetDialog(9), FieldsAre(9, 4, IsEmpty(), IsEmpty(), _));
    // An unknown id gives a dialog with id 0 and a line in the log instead of a failure.
    EXPECT_EQ(dialogs.GetDialog(1).Id, 0);
    EXPECT_THAT(lines.Take(), ElementsAre("Dialog with id=9 has uninitialized slides.",
                                          "Dialog with id = 1 doesn't exist"));
}
