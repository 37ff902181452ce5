/*
 * Turns a product into a buy command, with a confirmation dialog in between if its category wants
 * one. TryPurchaseAsync decides whether to ask and, on a yes, awaits the task that the dialog's
 * callback got from MakePurchase. MakePurchase then takes one of three routes, by the kind of
 * reward and the category's flags. Both keep references to the services and the product across
 * suspensions, so these must outlive the task.
 */
#include "presentation/lobby/shop/purchases.h"

#include "client/gui/gui_service.h"
#include "meta/logic/client_meta_facade.h"
#include "presentation/lobby/rewards/reward_scenarios.h"
#include "presentation/lobby/shop/accept_purchase_product_dialog.h"
#include "presentation/models/shop_model.h"

namespace Quarvel {

using namespace Engine;

namespace {

// Asked before anything is paid for.
void CheckCanBeShown(const Design::RewardDescription& reward) {
    if (reward.Type == RewardDescriptionType::LinkRewardDescription)
        throw std::logic_error("showing a linked reward is not implemented");
    if (reward.Type != RewardDescriptionType::CosmeticsRewardDescription &&
        reward.Type != RewardDescriptionType::CurrencyRewardDescription)
        throw std::out_of_range("reward");
}

} // namespace

bool NeedsConfirmation(const ProductModel& product) {
    return HasAny(product.Category.Static.Flags, ProductCategoryFlags::NeedsConfirmation);
}

Task<bool> TryPurchaseAsync(DependencyManager& services, const ProductModel& product) {
    const OptionalPrice& price = product.Price().Peek();
    // Only an explicit NoPrice skips the question: a product whose price is empty is still asked
    // about.
    if (!NeedsConfirmation(product) || (price && price->Type == PriceType::NoPrice))
        co_return co_await MakePurchase(services, product);

    auto& gui = services.Resolve<GuiService>();
    auto dialog = gui.Get<AcceptPurchaseProductDialogModel>();
    auto purchase = std::make_shared<Task<bool>>();
    // The callback holds the slot weakly, so once this coroutine is gone a late press buys
    // nothing. A second press finds the task already set and starts no second purchase.
    dialog.Model().SetData(product, [&services, &product, waiting = std::weak_ptr(purchase)] {
        if (auto task = waiting.lock(); task && !*task) *task = MakePurchase(services, product);
    });
    // After a restocking the card stands for something else than the dialog shows.
    Subscription offer = product.Reward().SubscribeToChanges([dialog](const auto&) { dialog.Hide(); });
    Task<> closed = gui.WaitWindowCloseFinish(dialog);
    co_await closed;
    // The dialog is closed by now, so a change of the reward during the purchase needs no answer.
    offer = {};
    if (!*purchase) co_return false;
    co_return co_await *purchase;
}

Task<bool> MakePurchase(DependencyManager& services, const ProductModel& product) {
    services.Resolve<AlertService>().CreateView(RoomType::Shop, product.Category.Id, product.Id).Clear(true);
    Design::RewardDescription reward = product.Reward().Peek().value_or(Design::RewardDescription());
    auto buy = [&services, &product] {
        return services.Resolve<Meta::ClientMetaFacade>().Commands().BuyProduct(product.Category.Id,
                                                                                product.Id);
    };

    if (reward.Type == RewardDescriptionType::RewardGeneratorLink) {
        // The scenario gets the command as a callback and so sets the moment of buying; a failed
        // command reaches it as nullopt.
        GetRewards open = [buy] {
            auto result = buy();
            return result ? std::optional(result->Containers) : std::nullopt;
        };
        co_return co_await ShowRewardSequenceScenario(services, reward.RewardGenerator, open);
    }
    if (HasAny(product.Category.Static.Flags, ProductCategoryFlags::NeedsResult)) {
        CheckCanBeShown(reward);
        co_return co_await ShowRewardDialogScenario(services, buy);
    }
    co_return buy().has_value();
}

} // namespace Quarvel
