/*
 * Fills a confirmation from a snapshot of a product: SetData copies its ids, price and reward, and
 * the view reads them once when it is initialised. Later changes of the product don't reach the
 * open dialog. The view also picks a scale state, with one of its own for cards that the player
 * can no longer use. Accepting or declining runs the action stored in the model.
 */
#include "presentation/lobby/shop/accept_purchase_product_dialog.h"

#include "client/gui/window_view.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_drivers.h"
#include "meta/logic/client_meta_facade.h"
#include "presentation/lobby/common/price_component.h"
#include "presentation/lobby/common/reward_description_view.h"
#include "presentation/models/heroes_model.h"
#include "presentation/models/shop_model.h"

namespace Quarvel {

using namespace Engine;

class AcceptPurchaseProductDialog final : public BaseDialog<AcceptPurchaseProductDialogModel> {
public:
    void Decline() { Model().Decline(); }

private:
    void OnIniting() override {
        _price->SetData(Model().Price, [this] {
            // Closing comes first, so the purchase action starts after the dialog has been told to
            // go.
            Close();
            Model().Purchase();
        });
        _categoryContent->SetValue(Model().CategoryId);
        _productContent->SetValue(Model().ProductId);
        _rewardView->Init(Model().Reward);
        // A product without a mapped state falls back to "Default"; the map isn't asked when the
        // reward is of no use.
        _scaleState->SetValue(HasUse() ? _entityMap->TryGetState(Model().ProductId).value_or("Default")
                                       : "SpareCards");
    }

    /// The shop also offers cards of a hero who has reached his last level.
    bool HasUse() const {
        const Design::RewardDescription& reward = Model().Reward;
        if (reward.Type != RewardDescriptionType::CurrencyRewardDescription) return true;
        const auto& currencies = Use<Meta::ClientMetaFacade>().Static().CurrenciesStatic.CurrencyCollection;
        const Design::Currency* currency = currencies.Find(reward.Currency);
        const HeroModel* hero = currency ? Use<HeroesModel>().Get(currency->HeroId) : nullptr;
        // Only a known hero in the Maxed state makes the reward useless; an unknown currency, or
        // one without a hero, counts as useful.
        return !hero || hero->UnlockState.Peek() != HeroUnlockState::Maxed;
    }

    Ref<PriceComponent> _price;
    Ref<ContentComponent> _categoryContent, _productContent;
    Ref<RewardDescriptionView> _rewardView;
    Ref<EntityToStateMappingSettings> _entityMap;
    Ref<StateComponent> _scaleState;
    FIELDS_OF(AcceptPurchaseProductDialog, BaseView, _price, _categoryContent, _productContent, _rewardView,
              _entityMap, _scaleState);
    ACTIONS_OF(AcceptPurchaseProductDialog, BaseView, Decline);
};
REGISTER_CONTENT(AcceptPurchaseProductDialog);
REGISTER_WINDOW(AcceptPurchaseProductDialogModel, "Gui/Dialogs/AcceptPurchaseProductDialog");

void AcceptPurchaseProductDialogModel::SetData(const ProductModel& product,
                                               std::function<void()> purchaseAction,
                                               std::function<void()> declineAction) {
    CategoryId = product.Category.Id;
    ProductId = product.Id;
    Price = product.Price().Peek();
    // A product without a reward gets a default-constructed description, so that Reward can be
    // read unconditionally.
    Reward = product.Reward().Peek().value_or(Design::RewardDescription());
    _purchaseAction = std::move(purchaseAction);
    _declineAction = std::move(declineAction);
}

} // namespace Quarvel
