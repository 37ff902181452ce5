/*
 * Builds the shop's categories and products from the design and keeps each product's price and
 * reward. A static product is its own offer, set once; for the others Resolve asks the logic for
 * the current subproduct when the stock changes, and Offer turns it into a price and a reward.
 * Entity ids are mapped to categories, so that Sells can tell whether an entity's page is open.
 * Product and category ids that the design doesn't know are logged and left out.
 */
#include "presentation/models/shop_model.h"

#include "engine/core/log.h"
#include "engine/reactive/depend_on.h"

namespace Quarvel {

namespace {

std::function<std::optional<int>()> RefreshTimeOf(const SharedModelsHelper& helper,
                                                  const Design::ProductCategory& category) {
    // Without a formula the function gives none each time, and no reactive formula is created.
    if (!category.RefreshTime || !category.RefreshTime->Value) return [] { return std::nullopt; };
    auto time = helper.Reactive.GetReactiveFormula(
        category.RefreshTime, ControllersContext::Of(EntityType::ProductCategory, category.Id));
    return [time] { return WholeValue(time->Get()); };
}

} // namespace

ProductModel::ProductModel(const SharedModelsHelper& helper, const ProductCategoryModel& category,
                           const Design::Product& product)
    : Static(product), Id(product.Id), Category(category),
      IsAvailable(helper.Reactive.GetReactiveCondition(
          category.Static.IsProductAvailable, ControllersContext::Of(EntityType::Product, Id, category.Id))) {
    if (product.Type == ProductType::StaticProduct)
        Offer(helper.Static, Id, 0);
    else
        _disposables += OnAnyChange(
            [this, &helper] {
                // While the category has no stock there is no product entry to depend on, but
                // reading the category's entry is enough to run this again when the stock appears.
                if (const auto& stock = helper.State.ShopState->Categories.GetProperty(Category.Id).Get())
                    Engine::DependOn(stock->Products.GetProperty(Id));
            },
            [this, &helper] { Resolve(helper); });

    // The view that shows the gift clears its badge.
    _disposables += IsAvailable->Subscribe([this, &helper](bool isAvailable) {
        // A gift is a product whose price has the type NoPrice. The price is only peeked at, so a
        // change of price alone doesn't run this; a change of availability does.
        if (isAvailable && _price.Peek() && _price.Peek()->Type == PriceType::NoPrice)
            helper.Alert.Create(RoomType::Shop, Category.Id, Id).Set(AlertPriority::None);
    });
}

// From the logic's records, which a restocking has already filled again while its steps are being shown.
void ProductModel::Resolve(const SharedModelsHelper& helper) {
    // A category without stock is logged, but a missing product record is passed over silently,
    // and price and reward keep their last values.
    const Meta::ProductCategoryState* stock = helper.State.ShopState->Categories.Find(Category.Id);
    if (!stock)
        Engine::Log::Error(
            "Category with non-static root product has no state, productId={0}, categoryId={1}", Id,
            Category.Id);
    else if (const Meta::ProductState* record = stock->Products.Find(Id))
        Offer(helper.Static, helper.Controllers.GetSubProductId(record->Id, Category.Id),
              record->AdditionalContext);
}

void ProductModel::Offer(const Design::StaticData& design, int subProductId, int heroId) {
    const Design::Product* offer = design.ShopStatic.Products.Find(subProductId);
    if (!offer) return Engine::Log::Error("Subproduct with id={0} doesn't exists.", subProductId);
    // Both checks come before the first Set, so a subproduct that is unknown or has no price
    // leaves price and reward as they were.
    if (!offer->IsProductWithPrice())
        return Engine::Log::Error(
            "Incorrect final subproduct creation logic. No-price product can't be final subproduct. "
            "(productId={0}, categoryId={1}, subProductId={2}",
            Id, Category.Id, subProductId);
    _price.Set(*offer->Price);
    if (offer->Type == ProductType::StaticProduct) return _reward.Set(*offer->Reward);
    const Design::Hero* hero = design.HeroesStatic.HeroCollection.Find(heroId);
    if (!hero)
        return Engine::Log::Error("Hero with id = {0} doesn't exist. (productId = {1}, categoryId = {2}",
                                  heroId, subProductId, Category.Id);
    // The hero only picks the currency; the amount is the offer's. An offer of 20 for a hero whose
    // cards are currency 7 becomes 20 of currency 7.
    _reward.Set(Design::StoreCurrencyRewardDescription(hero->HeroCardsCurrency, offer->Amount));
}

ProductCategoryModel::ProductCategoryModel(const SharedModelsHelper& helper,
                                           const Design::ProductCategory& category)
    : Static(category), Id(category.Id),
      IsAvailable(helper.Reactive.GetReactiveCondition(
          category.IsCategoryAvailable, ControllersContext::Of(EntityType::ProductCategory, Id))),
      RefreshTime(RefreshTimeOf(helper, category)) {
    for (int id : category.Products) {
        if (const Design::Product* product = helper.Static.ShopStatic.Products.Find(id))
            _products.Add(id, helper, *this, *product);
        else
            Engine::Log::Error("Product with id = {0} doesn't exist.", id);
    }
}

ShopModel::ShopModel(const SharedModelsHelper& helper) {
    const Design::ShopStatic& design = helper.Static.ShopStatic;
    for (int id : design.Settings->Categories) {
        if (const Design::ProductCategory* category = design.Categories.Find(id))
            _categories.Add(id, helper, *category);
        else
            Engine::Log::Error("Category with id = {0} doesn't exist.", id);
    }
    // This runs after the categories are built, since the map points at them. An entry whose
    // category wasn't built is dropped, and Sells then answers true for it, as for any entity the
    // map doesn't name.
    for (const Design::ProductsMap& entry : design.Settings->Map)
        if (const ProductCategoryModel* category = _categories.Find(entry.Value))
            _map[entry.Key->EntityId] = category;
}

std::vector<const ProductCategoryModel*> ShopModel::GetAvailableCategories() const {
    std::vector<const ProductCategoryModel*> categories = Categories();
    std::erase_if(categories,
                  [](const ProductCategoryModel* category) { return !category->IsAvailable->Get(); });
    return categories;
}

bool ShopModel::Sells(int entityId) const {
    auto page = _map.find(entityId); // what the map doesn't name is on the first page
    return page == _map.end() || page->second->IsAvailable->Get();
}

} // namespace Quarvel
