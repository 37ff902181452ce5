/*
 * Fills a page of the shop and the cards on it. The page binds its category's products to a
 * container, and ShopCardPlace::Of turns a product's position in the list into a place, to which
 * the card stretches itself by percentages. A card subscribes to its product's price, reward and
 * availability, and hands a press to TransitionService as a Purchase task that may outlast the
 * card. Category and products are held by reference, so they must outlive these bindings.
 */
#include "presentation/lobby/shop/shop_product_category_view.h"

#include "client/gui/transition_service.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/lists/container_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/small_texts.h"
#include "presentation/lobby/common/price_component.h"
#include "presentation/lobby/common/reward_description_view.h"
#include "presentation/lobby/shop/purchases.h"
#include "presentation/models/shop_model.h"

namespace Quarvel {

using namespace Engine;

/// One card. It follows its product, which may stand for something else each day.
class ShopProductView final : public BaseContextElement {
public:
    void SetData(const ProductModel& product, const ShopCardPlace& place) {
        SetId(product.Id);
        _categoryContext->SetId(product.Category.Id);
        TrySet(_categoryContent, product.Category.Id);
        MoveTo(place);

        Disposables += product.Price().Subscribe([this, &product](const OptionalPrice& price) {
            auto purchase = [this, &product] {
                Use<TransitionService>().ExecuteAsync(Purchase(this, product));
            };
            _priceView->SetData(price, purchase, NeedsConfirmation(product));
        });
        Disposables += product.Reward().Subscribe([this, &product](const auto& reward) {
            _rewardView->Init(reward.value_or(Design::RewardDescription()));
            _productContent->SetValue(product.Id);
        });
        Disposables += product.IsAvailable->Subscribe(
            [this](bool isAvailable) { _rewardState->SetValue(isAvailable ? "ReadyToClaim" : "Claimed"); });
    }

private:
    // Gives the distances from the page's edges, in percent. Column 1 of 4 has a width of 25, so
    // left is 25 and right is 50. Row 1 starts at top 50, row 0 ends at bottom 50, and a card
    // without a row keeps the full height.
    void MoveTo(const ShopCardPlace& place) {
        float width = 100.f / place.Columns;
        Ui::Rect::Of(Object()).Place(fmt::format(
            "left {0}% right {1}% top {2}% bottom {3}%", width * place.Column,
            width * (place.Columns - 1 - place.Column), place.Row == 1 ? 50 : 0, place.Row == 0 ? 50 : 0));
        // Asks whether there is a row at all, not which one: row 0 is "Small" too.
        _rewardState->SetValue(place.Row ? "Small" : "Tall");
    }

    /// By its end the card may be gone, or show another product.
    static Task<> Purchase(Ref<ShopProductView> self, const ProductModel& product) {
        // The method is static and takes a Ref, since a bare this could dangle once the purchase
        // has suspended. The services are fetched before that, while the card is still there.
        bool isBought = co_await TryPurchaseAsync(self->Services(), product);
        if (isBought && self && self->IsRunning() && self->ContextId().Peek() == product.Id)
            Invoke(self->_onProductBought);
    }

    Ref<RewardDescriptionView> _rewardView;
    Ref<StateComponent> _rewardState;
    Ref<PriceComponent> _priceView;
    Ref<ContentComponent> _productContent, _categoryContent;
    Ref<BaseContextElement> _categoryContext;
    std::vector<Call> _onProductBought;
    FIELDS_OF(ShopProductView, BaseContextElement, _rewardView, _rewardState, _priceView, _productContent,
              _categoryContent, _categoryContext, _onProductBought);
};
REGISTER_CONTENT(ShopProductView);
REGISTER_CONTENT(ShopProductCategoryView);

// With 7 cards, one is tall and 3 stand in each row, which makes 4 columns. Index 0 gets column 0
// and no row, index 1 gets column 1 in row 0, and index 4 gets column 1 + (4 - 1) % 3 = 1 in row
// 1.
ShopCardPlace ShopCardPlace::Of(int index, int count) {
    if (count <= 4) return {index, count};
    int tall = count % 2, perRow = count / 2;
    if (index < tall) return {0, tall + perRow};
    return {tall + (index - tall) % perRow, tall + perRow, (index - tall) / perRow};
}

void ShopProductCategoryView::SetData(const ProductCategoryModel& category) {
    SetId(category.Id);
    Disposables += category.RefreshTime.Subscribe([this](std::optional<int> timestamp) {
        _state->SetValue(timestamp ? "Refreshable" : "Constant");
        if (timestamp) _refreshTime->SetTimestamp(*timestamp, false);
    });
    _content->SetValue(category.Id);
    _container->SetData(category.Products(), [&all = category.Products()](const ProductModel* product,
                                                                          ItemView& card) {
        // The place depends on both the position and the count, so it is worked out from the
        // category's own list when a card is bound.
        auto index = static_cast<int>(std::ranges::find(all, product) - all.begin());
        card.GetItemComponent<ShopProductView>().SetData(*product, ShopCardPlace::Of(index, int(all.size())));
    });
}

} // namespace Quarvel
