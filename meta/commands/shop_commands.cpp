// Buying, dressing and furnishing.
#include <fmt/format.h>

#include "design_data/runtime/cosmetics_static_extension.h"
#include "meta/commands/command_table.h"
#include "meta/mechanics/mechanics.h"
#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

namespace {

// Carries the rewards by value, but the price as a reference into the design data.
struct Granted {
    RewardCommandResult Rewards;
    const Design::Price& Price;
};

// Shared by both ways of buying. It hands out the goods without asking for payment; the caller
// must check the kind of the returned price and settle it, and throw if it is the wrong one.
Granted Grant(Mechanics& meta, int categoryId, int productId) {
    const Design::ShopStatic& shop = meta.Static.ShopStatic;
    // The shop decides which product is really sold under this id. Price, type, reward and amount
    // come from that one, while the category's impact gets the id that was asked for.
    int subId = meta.Shop.GetSubProductId(productId, categoryId);
    const Design::Product* sold = shop.Products.Find(subId);
    if (!sold) throw std::invalid_argument(fmt::format("SubProduct with id={0} doesn't exists", subId));
    if (!sold->IsProductWithPrice())
        throw std::runtime_error(fmt::format("Incorrect real product logic. No-price product can't be real."
                                             "ProductId={0}, CategoryId={1}, SubproductId={2}",
                                             productId, categoryId, subId));
    // A static product brings its own reward. For the other types one is built here: the product's
    // amount of the currency that the shop names for it.
    Design::RewardDescription reward =
        sold->Type == ProductType::StaticProduct
            ? *sold->Reward
            : Design::StoreCurrencyRewardDescription(meta.Shop.GetHeroCurrency(productId, categoryId),
                                                     sold->Amount);
    // Runs before the rewards are given, so its changes come first in the journal. A category that
    // isn't found is skipped here.
    if (const Design::ProductCategory* category = shop.Categories.Find(categoryId))
        meta.Impact.Execute(category->OnProductBought,
                            ControllersContext::Of(EntityType::Product, productId, categoryId));
    return {meta.Rewards.GenerateAndApplyRewards(reward, AnalyticSource::Purchase), *sold->Price};
}

} // namespace

// The goods come before the payment, in the journal too. If the player can't pay, all is taken back.
RewardCommandResult ShopModule::BuyProduct(Mechanics& meta, int categoryId, int productId) {
    const Design::ProductCategory& category = meta.Static.ShopStatic.Categories.at(categoryId);
    // Throws for an unknown product; the value itself isn't needed.
    meta.Static.ShopStatic.Products.at(productId);
    // The product must be listed in this category and also meet the category's condition, and both
    // are settled before anything is granted.
    if (!std::ranges::count(category.Products, productId) ||
        !meta.Condition.Check(category.IsProductAvailable,
                              ControllersContext::Of(EntityType::Product, productId, categoryId)))
        throw std::invalid_argument(fmt::format(
            "ProductId={0} in CategoryId={1} is not available and can't be bought.", productId, categoryId));
    Granted granted = Grant(meta, categoryId, productId);
    // The kind of price is known only now, because it belongs to the product that Grant found,
    // which may differ from the one asked for.
    if (granted.Price.Type == PriceType::RealPrice)
        throw std::invalid_argument(
            fmt::format("Incorrect product logic. product can't be real price. ProductId={0}", productId));
    if (granted.Price.Type != PriceType::NoPrice && granted.Price.Type != PriceType::VirtualPrice)
        throw std::invalid_argument(fmt::format("ProductId={0} has an unknown kind of price", productId));
    meta.Currencies.WithdrawCurrency(granted.Price, AnalyticSource::Purchase);
    // A member of a local isn't moved by a plain return, so without std::move the rewards would be
    // copied.
    return std::move(granted.Rewards);
}

// The counterpart of BuyProduct for real prices: no currency is withdrawn, and the sum is added to
// the counter of dollars spent, in cents.
RewardCommandResult ShopModule::BuyRealProduct(Mechanics& meta, int categoryId, int productId) {
    Granted granted = Grant(meta, categoryId, productId);
    if (granted.Price.Type != PriceType::RealPrice)
        throw std::invalid_argument(
            fmt::format("Incorrect product logic. product must be real price. ProductId={0}", productId));
    // In single precision, as the backend counts: 4.99 is 498.
    int cents = Truncate(granted.Price.PriceUsd * 100.0f);
    meta.Counters.Add(meta.Counters.GetCounterId(CounterLabelType::TotalUsdSpend), cents,
                      AnalyticSource::Purchase);
    return std::move(granted.Rewards);
}

// The index is a place in the list of the settings and not an id, so reordering that list changes
// what the command buys. Here the payment comes first, then the impact, then the bonus.
RewardCommandResult PlayerModule::BuyPremiumProduct(Mechanics& meta, int productIndex) {
    const Design::PremiumProduct& product =
        meta.Static.PlayerStatic.Settings->PremiumProducts.at(productIndex);
    meta.Currencies.WithdrawCurrency(*product.Price, AnalyticSource::Player);
    meta.Impact.Execute(product.BuyProductImpact);
    // A generator of 0 means that the product has no bonus, and the caller gets an empty result.
    if (product.BonusRewardGenerator == 0) return RewardCommandResult::Empty();
    return meta.Rewards.GenerateAndApplyRewards(product.BonusRewardGenerator, AnalyticSource::Player);
}

void CosmeticsModule::BuyCosmeticsItem(Mechanics& meta, int itemId) {
    // An item that is already unlocked ends the command without an error, so sending it twice
    // doesn't charge twice.
    if (meta.Cosmetics.IsItemUnlocked(itemId)) return;
    // The price belongs to the item's rarity, so items of one rarity cost the same.
    meta.Currencies.WithdrawCurrency(
        *CosmeticsStaticExtension::GetRaritySettings(meta.Static.CosmeticsStatic, itemId).Price,
        AnalyticSource::Purchase);
    meta.Cosmetics.UnlockItem(itemId, AnalyticSource::Purchase);
}

void CosmeticsModule::EquipCosmeticsItem(Mechanics& meta, int itemId) {
    meta.Cosmetics.EquipItem(itemId);
}

// The old place is given up by the item's id alone and roomId is the new room, so the same command
// moves an item within its room or to another.
void ShipModule::MoveElement(Mechanics& meta, int roomId, int itemId, VectorData newPosition) {
    meta.Ship.RemoveItemInRoom(itemId);
    meta.Ship.SetItemInPosition(itemId, roomId, newPosition);
}

void ShipModule::RemoveElement(Mechanics& meta, int itemId) {
    meta.Ship.RemoveItemInRoom(itemId);
}

// The impact runs each time, also for a room that is open.
void ShipModule::OpenRoom(Mechanics& meta, int roomId) {
    IndexEntity room = meta.Entities.Get(roomId, EntityType::ShipRoom);
    // Asks for the room's state before the impact runs on the same entity.
    meta.Entities.TryCreateStateData(room, 0);
    meta.Impact.Execute(meta.Static.ShipStatic.Settings->UnlockRoom, {.Entity = room});
}

} // namespace Quarvel::Meta
