// What becomes of products whose rewards the design describes in a way that can't be shown.
#include "presentation/lobby/shop/purchases.h"
#include "tests/presentation/models/models_test.h"

using namespace Quarvel;
using namespace Tests;

namespace {

// Adds nothing to the base and only gives the tests their own suite name.
struct Purchases : ModelsTest {};

TEST_F(Purchases, ARewardThatCantBeShownIsNotPaidFor) {
    const int products[] = {Id("Product.CoinPouch"), Id("Product.CoinSack")};
    // The design is changed as the account is entered, so the shop is built with one reward of the
    // link kind and one of no kind.
    MetaAccount& account = Enter([&](Design::StaticData& design) {
        design.ShopStatic.Products.at(products[0]).Reward->Type =
            RewardDescriptionType::LinkRewardDescription;
        design.ShopStatic.Products.at(products[1]).Reward->Type = RewardDescriptionType::None;
    });
    SetAmount("Currency.Crystals", 100);
    DependencyManager services;
    services.AddInjectObject(Alerts);
    services.AddInjectObject(*account.Client);
    for (int id : products) {
        const auto& coins = Lobby->Shop.GetCategory(Id("ProductCategory.Coins"));
        Engine::Task<bool> purchase = MakePurchase(services, coins.GetProduct(id));
        // The purchase has to be refused at once, without a frame passing or an answer from the
        // server. The balance is compared after each product, so neither may cost crystals.
        ASSERT_TRUE(purchase.Done());
        EXPECT_THROW(purchase.Result().ThrowIfFailed(), std::logic_error);
        EXPECT_EQ(Amount("Currency.Crystals"), 100);
    }
}

} // namespace
