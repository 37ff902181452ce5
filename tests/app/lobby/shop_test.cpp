/*
 * Drives the running lobby as a player would, with clicks, drags and pauses, and checks the shop's
 * pages, purchases and confirmations, along with the pass dialog that sells for the same crystals.
 * Most tests first set the amounts, since the prices they rely on show only in what is left
 * afterwards, then open the shop from the lobby and go to a page. They compare the stored amounts
 * with the labels on screen, because the labels are allowed to lag behind a purchase. One plain
 * test needs no lobby and checks how the cards are laid out.
 */
#include "client/gui/gui_service.h"
#include "client/view_components/input/selection.h"
#include "presentation/lobby/common/widget_view_model.h"
#include "presentation/lobby/shop/buy_battle_pass_plus_dialog.h"
#include "presentation/lobby/shop/shop_product_category_view.h"
#include "presentation/lobby/shop/shop_screen.h"
#include "presentation/models/heroes_model.h"
#include "presentation/models/player_model.h"
#include "tests/app/lobby/in_lobby.h"

using namespace Engine;
using namespace Quarvel;
using testing::HasSubstr;
using testing::Not;

namespace {

class ShopTest : public InLobby {
protected:
    // The order matters: a value is the page's index on screen and in the model, and one less than
    // the number in its tab's name, so Coins is 2, Page[2] and Tab3.
    enum Page { Daily, Boxes, Coins, Chips };

    // Works only from the lobby, where the purse is. Which page comes up depends on the counter
    // that was clicked, so a test that needs another one calls GoTo afterwards.
    void OpenShop(std::string_view counter) {
        Click(fmt::format("Purse/{0}/Plus", counter));
        WaitFor("ShopScreen/Tab1");
        Wait(0.5);
    }
    void GoTo(Page page) {
        Click(fmt::format("ShopScreen/Tab{0}", page + 1));
        Wait(0.5);
    }
    /// The tab, the model and what is in the middle of the screen agree.
    void ExpectPage(Page page) {
        // The cast is to a reference, so it throws if the current screen has some other model, and
        // the test fails here instead of reading a wrong one.
        auto& model =
            dynamic_cast<ShopScreenModel&>(*Get<GuiService>().Logic().CurrentScreen().Peek()->WindowModel());
        EXPECT_EQ(model.SelectedCategoryIndex().Peek(), page);
        EXPECT_EQ(Find<TabContainerComponent>("ShopScreen/Tabs").CurrentIndex(), page);
        // A page counts as being in the middle when x = 640 falls within its width. It needn't be
        // centred, which lets the check hold after a drag that ends between two positions.
        Ui::Box box = BoxOf(fmt::format("Pages/Page[{0}]", int(page)));
        EXPECT_LT(std::abs(box.Center().x - 640), box.Size().x / 2);
    }
    static std::string Card(Page page, int index) {
        return fmt::format("Pages/Page[{0}]/Product[{1}]", int(page), index);
    }
    /// As soon as the windows have come to rest.
    void Choose(std::string_view path) {
        WaitFor(path);
        Click(path);
    }
    bool HasPass() const {
        return Get<SharedModelsHelper>().CounterValue(Tests::Id("Counter.PremiumPass")) > 0;
    }
};

} // namespace

TEST(ShopCardPlace, FewCardsAreTallAndManyStandInTwoRows) {
    using Place = ShopCardPlace;
    // Each row is index, count and expected place. Of seven cards the first takes column 0 of 4
    // alone, and the other six share columns 1 to 3 in two rows: index 4 comes to column 1, row 1.
    // Six cards have no such first card and fill three columns twice. Up to four cards, the row
    // value is left at its default.
    const std::tuple<int, int, Place> rows[] = {{0, 1, {0, 1}},    {3, 4, {3, 4}},    {0, 7, {0, 4}},
                                                {1, 7, {1, 4, 0}}, {4, 7, {1, 4, 1}}, {6, 7, {3, 4, 1}},
                                                {0, 6, {0, 3, 0}}, {3, 6, {0, 3, 1}}};
    for (const auto& [index, count, place] : rows)
        EXPECT_EQ(Place::Of(index, count), place) << index << " of " << count;
}

TEST_F(ShopTest, TabsDraggingAndCountersLeadToItsPages) {
    SetAmount("Currency.Coins", 2480);
    SetAmount("Currency.Crystals", 135);
    OpenShop("Coins");
    ExpectPage(Coins);
    // Stricter than ExpectPage: a page reached by opening the shop has to be centred to within one
    // unit.
    EXPECT_NEAR(BoxOf("Pages/Page[2]").Center().x, 640, 1);
    Pictures("shop_coins");
    EXPECT_FALSE(TryFind("ShopScreen/Tab5")) << "there is no store that sells crystals";

    GoTo(Chips);
    ExpectPage(Chips);
    Picture("shop_chips");
    Click("Needs/Need[0]/Plus");
    Wait(1);
    ExpectPage(Boxes);
    GoTo(Daily);
    EXPECT_THAT(Text("Pages/Page[0]/Restock"), HasSubstr("New in"));
    EXPECT_FALSE(TryFind("Pages/Page[1]/Restock"));
    Pictures("shop");

    // The second click follows at once, while the first is still taking effect, and must not
    // count: the shop ends on Coins, not on Boxes.
    Click("ShopScreen/Tab3");
    Click("ShopScreen/Tab2");
    Wait(1);
    ExpectPage(Coins);
    Drag("ShopScreen/Pages", {600, 0});
    Wait(1);
    ExpectPage(Boxes);
    float dragged = BoxOf("Pages/Page[1]").Center().x;
    EXPECT_GT(std::abs(dragged - 640), 100) << "it stays where it was let go";
    Scroll("ShopScreen/Pages", 30);
    Wait(1.5);
    ExpectPage(Daily);

    Hit(KeyCode::Escape);
    WaitUntilGone("ShopScreen");
    WaitForLobby();
}

TEST_F(ShopTest, ItAdmitsThatAHeroAtHisLastLevelNeedsNoCards) {
    OpenShop("Coins");
    GoTo(Daily);
    // Only asks and goes back, so card 1 stays unsold. It is needed twice more, for the second
    // question and for the last purchase, and a daily pick can be bought just once.
    auto question = [&] {
        Choose(Card(Daily, 1) + "/Price");
        WaitFor("AcceptPurchaseProductDialog/Price");
        std::string text = Text("AcceptPurchaseProductDialog");
        Back();
        return text;
    };
    // Sets the coins anew each time, so that an earlier purchase can't leave too few for this one.
    auto buy = [&](int card) {
        SetAmount("Currency.Coins", 500);
        Choose(Card(Daily, card) + "/Price");
        Choose("AcceptPurchaseProductDialog/Price");
        WaitFor("RewardDialog/Take");
        Wait(1.5); // the cards are counted
        std::string text = Text("RewardDialog");
        Back();
        return text;
    };
    EXPECT_THAT(question(), AllOf(HasSubstr("They upgrade"), Not(HasSubstr("no more cards"))));
    EXPECT_THAT(buy(2), HasSubstr("+15 15 / "));
    // Heroes at level 0 are passed over; the others go to their last level, after which the same
    // card must be described differently.
    for (const HeroModel* hero : Get<HeroesModel>().AllHeroes())
        if (hero->Level.Peek() > 0) Cheat().UpgradeHeroToLevel(hero->Id, hero->MaxLevel());
    EXPECT_THAT(question(), AllOf(HasSubstr("no more cards"), Not(HasSubstr("They upgrade"))));

    // There is nothing that they could be counted towards.
    EXPECT_THAT(buy(1), AllOf(HasSubstr("+10"), Not(HasSubstr("/ 0"))));
}

TEST_F(ShopTest, WhoLacksCrystalsIsLedToWhereTheyAreEarned) {
    SetAmount("Currency.Crystals", 0);
    OpenShop("Coins");
    // With no crystals at all the confirmation still opens; it is its price that leads to the
    // dialog about the shortage.
    Choose(Card(Coins, 0) + "/Price");
    Choose("AcceptPurchaseProductDialog/Price");
    Choose("NotEnoughCurrencyDialog/ToPrizes");
    WaitForText("isn't sold, it is won");
    WaitFor("SeasonPassScreen/Road");
    Wait(0.5);
    Click("Needs/Need[2]/Plus");
    WaitFor("RatingScreen/Road");
}

TEST_F(ShopTest, OnlyAConfirmedAndAffordableProductIsBought) {
    // Card 1 of the daily page costs 80 coins and the first coin pack costs 20 crystals for 300
    // coins. The amounts run 79, then 79 + 300 = 379, then 379 - 80 = 299.
    SetAmount("Currency.Coins", 79);
    SetAmount("Currency.Crystals", 20);
    OpenShop("Coins");
    GoTo(Daily);

    // One coin short: the confirmation still opens, and its price leads to the coins.
    Choose(Card(Daily, 1) + "/Price");
    WaitFor("AcceptPurchaseProductDialog/Price");
    Wait(0.3);
    Picture("shop_confirm_cards");
    Choose("AcceptPurchaseProductDialog/Price");
    WaitFor("NotEnoughCurrencyDialog/ToStore");
    Wait(0.3);
    EXPECT_THAT(Text("NotEnoughCurrencyDialog/Need"), HasSubstr("Coins"));
    Picture("shop_not_enough");
    Click("ToStore");
    WaitUntilGone("AcceptPurchaseProductDialog");
    Wait(1);
    ExpectPage(Coins);

    const std::function<void()> waysOut[] = {[&] { Click("Decline"); }, [&] { Hit(KeyCode::Escape); },
                                             [&] {
                                                 Wait(1); // sooner it isn't meant for what is new
                                                 ClickAt({20, 360});
                                             },
                                             [&] {
                                                 Click("Needs/Need[1]/Plus"); // he still sees what he has
                                             }};
    // Every way out has to leave the crystals at 20, or the purchase below couldn't be paid.
    for (const auto& leave : waysOut) {
        Choose(Card(Coins, 0) + "/Display"); // the whole card is its key
        WaitFor("AcceptPurchaseProductDialog/Decline");
        leave();
        WaitUntilGone("AcceptPurchaseProductDialog");
        Wait(0.6);
        EXPECT_EQ(Amount("Currency.Crystals"), 20);
    }

    // Exactly enough. The counter waits for the reward's dialog, and then counts.
    Choose(Card(Coins, 0) + "/Price");
    WaitFor("AcceptPurchaseProductDialog/Price");
    Wait(0.3);
    Picture("shop_confirm_pack");
    Choose("AcceptPurchaseProductDialog/Price");
    Wait(2);
    // The model has already been paid and credited while the label still shows the old 79. Closing
    // the reward's dialog starts the counting, and the first new value must lie on the way, not be
    // 379 at once.
    EXPECT_EQ(Amount("Currency.Crystals"), 0);
    EXPECT_EQ(Amount("Currency.Coins"), 379);
    EXPECT_EQ(Text("Needs/Need[1]/Label"), "79");
    Hit(KeyCode::Escape);
    WaitUntil([&] { return Text("Needs/Need[1]/Label") != "79"; });
    EXPECT_NE(Text("Needs/Need[1]/Label"), "379");
    Wait(1);
    EXPECT_EQ(Text("Needs/Need[1]/Label"), "379");

    // A daily pick is sold once, until the next day. That also ends a confirmation that has waited too long.
    GoTo(Daily);
    Choose(Card(Daily, 1) + "/Price");
    Choose("AcceptPurchaseProductDialog/Price");
    Wait(2);
    Back(2);
    EXPECT_EQ(Amount("Currency.Coins"), 299);
    EXPECT_THAT(Text(Card(Daily, 1)), HasSubstr("Got it"));
    // A sold card no longer answers as a key, so no confirmation may open.
    Choose(Card(Daily, 1) + "/Display");
    Wait(0.5);
    EXPECT_FALSE(TryFind("AcceptPurchaseProductDialog"));
    Picture("shop_sold");
    Choose(Card(Daily, 2) + "/Price");
    WaitFor("AcceptPurchaseProductDialog/Price");
    Wait(0.3);
    // The day ends under an open question about card 2, which must close by itself; card 1, sold
    // before, has its price again.
    PassTime(Day);
    WaitUntilGone("AcceptPurchaseProductDialog");
    WaitFor(Card(Daily, 1) + "/Price");
    EXPECT_THAT(Text(Card(Daily, 1)), Not(HasSubstr("Got it")));
}

TEST_F(ShopTest, ARowOfClicksAnswersNoQuestionNorDoesAClickThatOneHasMissed) {
    SetAmount("Currency.Coins", 1000);
    OpenShop("Coins");
    GoTo(Daily);
    const std::string question = "AcceptPurchaseProductDialog", price = question + "/Price";
    Choose(Card(Daily, 6) + "/Price");
    WaitFor(price);
    // The same point serves two targets: the card while no question is open, and the question's
    // price once it is. The first click of a row opens the question and the later ones fall on its
    // price.
    const glm::vec2 key = BoxOf(price).Center(); // lies over the card
    for (double pause : {0.12, 0.18, 0.3, 0.45}) {
        Back(1.3);
        // The wait stands in the loop's step, so it also follows the last click. The rows last
        // from 1.2 to 4.5 seconds, and none of them may buy.
        for (int click = 0; click < 10; click++, Wait(pause))
            ClickAt(key);
        EXPECT_EQ(Amount("Currency.Coins"), 1000) << pause;
        // Has to stop the test, since the next round begins by going back from this very question.
        ASSERT_TRUE(TryFind(question)) << pause;
    }

    Wait(1);
    SkippedSeconds += Day;
    WaitUntilGone(question);
    // Clicks 0.9 seconds apart still count as one row. With the last pause and the 0.6 below, 1.5
    // seconds of rest have passed before the click that may open a question again.
    for (int click = 0; click < 4; click++, Wait(0.9))
        ClickAt(key);
    EXPECT_FALSE(TryFind(question)) << "he means the offer that has ended";
    Wait(0.6);
    ClickAt(key);
    WaitFor(price);
    Wait(0.3);
    ClickAt(key);
    Wait(0.3);
    EXPECT_EQ(Amount("Currency.Coins"), 900) << "one calm click does";
}

TEST_F(ShopTest, BoxesOpenOverTheShopAndLeadBackToTheirPage) {
    SetAmount("Currency.Crystals", 100);
    Click("Card/Gift/Key");
    WaitFor("ShopScreen/Tab1");
    Wait(0.5);
    EXPECT_TRUE(Sees(Card(Daily, 0) + "/Badge/Disc"));
    // The gift opens straight away, with no confirmation in between, and its badge goes once it is
    // taken.
    Choose(Card(Daily, 0) + "/Price");
    TapThrough("RewardSequenceScreen");
    WaitFor("ShopScreen/Tab1");
    EXPECT_THAT(Text(Card(Daily, 0)), HasSubstr("Got it"));
    EXPECT_FALSE(TryFind(Card(Daily, 0) + "/Badge/Disc"));

    GoTo(Boxes);
    Wait(2);
    Picture("shop_boxes");
    // Read after the gift has been opened, so that only the bought box can account for the rise.
    int coins = Amount("Currency.Coins");
    Choose(Card(Boxes, 1) + "/Price");
    WaitFor("AcceptPurchaseProductDialog/Price");
    Wait(0.3);
    Picture("shop_confirm_box");
    Choose("AcceptPurchaseProductDialog/Price");
    TapThrough("RewardSequenceScreen");
    ASSERT_GT(Amount("Currency.Coins"), coins);
    EXPECT_NE(Text("Needs/Need[1]/Label"), std::to_string(Amount("Currency.Coins")));
    Wait(2);
    EXPECT_EQ(Text("Needs/Need[1]/Label"), std::to_string(Amount("Currency.Coins")));
    ExpectPage(Boxes);

    Hit(KeyCode::Escape);
    WaitForLobby();
    EXPECT_FALSE(TryFind("Card/Gift/Key"));
}

TEST_F(ShopTest, WhoClicksHisWayThroughABoxBuysNoOther) {
    SetAmount("Currency.Crystals", 1000);
    OpenShop("Coins");
    GoTo(Boxes);
    Wait(2);
    Choose(Card(Boxes, 1) + "/Price");
    WaitFor("AcceptPurchaseProductDialog/Price");
    Wait(1);
    const glm::vec2 key = BoxOf("AcceptPurchaseProductDialog/Price").Center();
    ClickAt(key);
    Wait(0.45);
    // Taken after the first click has paid, as the amount that the next forty clicks, some 18
    // seconds of them, must leave alone.
    const int crystals = Amount("Currency.Crystals");
    EXPECT_LT(crystals, 1000);
    for (int click = 0; click < 40; click++) {
        ClickAt(key);
        Wait(0.45);
    }
    EXPECT_EQ(Amount("Currency.Crystals"), crystals);
    Wait(1);
    ClickAt(key); // after a rest he means the card that lies there
    WaitFor("AcceptPurchaseProductDialog/Price");
}

TEST_F(ShopTest, ThePassIsCelebratedOnlyWhenItWasBought) {
    SetAmount("Currency.Crystals", 200);
    ShowBuyPremiumPassDialog(Get<GuiService>());
    WaitFor("Offers/Default/Price");
    Wait(0.3);
    Pictures("shop_pass");
    Choose("Offers/Default/Price");
    WaitFor("AcceptPurchaseDialog/Decline");
    Wait(0.3);
    Picture("shop_pass_confirm");
    Choose("AcceptPurchaseDialog/Decline");
    EXPECT_FALSE(HasPass());

    Choose("Offers/Default/Price");
    Choose("AcceptPurchaseDialog/Price");
    WaitUntilGone("BuyBattlePassPlusDialog");
    Wait(1);
    EXPECT_TRUE(Sees("RewardDialog"));
    EXPECT_TRUE(HasPass());
    // The pass costs 170 of the 200 crystals. The 30 left matter below: enough for a dialog that
    // asks for 1, too few for the command.
    EXPECT_EQ(Amount("Currency.Crystals"), 30);
    Hit(KeyCode::Escape);
    WaitUntilGone("RewardDialog");

    // The dialog asks for less than the command does, which therefore fails.
    Get<GuiService>().Get<BuyBattlePassPlusDialogModel>().Show([](auto& offer) {
        // The price is put in after Init, so that nothing Init does can replace it.
        offer.Init();
        offer.DefaultPremiumPassPrice.Amount = 1;
    });
    // Announced before the clicks that cause the error.
    ExpectError("Not enough currency");
    Choose("Offers/Default/Price");
    Choose("AcceptPurchaseDialog/Price");
    Wait(1);
    EXPECT_FALSE(TryFind("RewardDialog"));
}

TEST_F(ShopTest, TheImprovedPassIsPaidOnceAndBringsItsBox) {
    SetAmount("Currency.Crystals", 900);
    int tokens = Amount("Counter.SeasonTokens");
    ShowBuyPremiumPassDialog(Get<GuiService>());
    WaitFor("Offers/Improved/Price");
    Wait(0.3);
    std::string promise = Text("Offers/Improved");
    Choose("Offers/Improved/Price");
    WaitUntilGone("BuyBattlePassPlusDialog");
    TapThrough("RewardSequenceScreen");
    EXPECT_TRUE(HasPass());
    tokens = Amount("Counter.SeasonTokens") - tokens;
    // The tokens really received are compared with what the offer promised. The space before the
    // number keeps 50 from matching the end of 150.
    EXPECT_THAT(promise, HasSubstr(fmt::format(" {0} season tokens", tokens)));
    // The box may give crystals back, so the rest is a range: at least 900 - 280 = 620, yet less
    // than 900.
    EXPECT_GE(Amount("Currency.Crystals"), 900 - 280);
    EXPECT_LT(Amount("Currency.Crystals"), 900);
    // The counters must be free to move again once the rewards are over.
    EXPECT_TRUE(Get<WidgetViewModel>().CanUpdateCurrencies().Peek());
}

TEST_F(ShopTest, AReloadEndsAPurchaseWhereItStands) {
    SetAmount("Currency.Crystals", 100);
    OpenShop("Coins");
    Choose(Card(Coins, 0) + "/Price");
    Choose("AcceptPurchaseProductDialog/Price");
    WaitFor("RewardDialog/Take");
    Reload();
    WaitForLobby();
    Wait(1);
    // The 20 crystals were taken before the reload and are neither returned nor taken twice. The
    // second reload comes while the question is still open, so it costs nothing and 80 remains.
    EXPECT_EQ(Text("Purse/Crystals/Label"), "80");

    OpenShop("Coins");
    Choose(Card(Coins, 0) + "/Price");
    WaitFor("AcceptPurchaseProductDialog/Price");
    Reload();
    WaitForLobby();
    EXPECT_EQ(Amount("Currency.Crystals"), 80);
}

TEST_F(ShopTest, WithNothingToSellItSaysSo) {
    // The category is bound by reference; with a copy the design would keep its goods and the shop
    // would open as usual.
    RestartWith([](Design::StaticData& design) {
        for (auto& [id, category] : design.ShopStatic.Categories)
            category.IsCategoryAvailable = {};
    });
    EnterRoom(RoomType::Shop);
    Wait(0.5);
    EXPECT_TRUE(SeesText("The shelves are bare"));
    EXPECT_FALSE(Sees("ShopScreen/Tabs"));
    Picture("shop_closed");
}
