// What the shop offers now. A product that is drawn or chosen stands for another one each period, so its
// reward and price change. What the design or the state gets wrong is logged, and left out.
#pragma once

#include "presentation/models/shared_models_helper.h"

namespace Quarvel {

class ProductCategoryModel;

class ProductModel {
public:
    ProductModel(const SharedModelsHelper& helper, const ProductCategoryModel& category,
                 const Design::Product& product);

    /// These two are none until they are known.
    const Engine::Observable<std::optional<Design::RewardDescription>>& Reward() const { return _reward; }
    const Engine::Observable<OptionalPrice>& Price() const { return _price; }

    const Design::Product& Static;
    const int Id;
    const ProductCategoryModel& Category;
    const Meta::Watched<bool> IsAvailable;

private:
    void Resolve(const SharedModelsHelper& helper);
    void Offer(const Design::StaticData& design, int subProductId, int heroId);

    Engine::Property<std::optional<Design::RewardDescription>> _reward;
    Engine::Property<OptionalPrice> _price;
    Engine::DisposableList _disposables;
};

class ProductCategoryModel {
public:
    ProductCategoryModel(const SharedModelsHelper& helper, const Design::ProductCategory& category);

    const std::vector<const ProductModel*>& Products() const { return _products.All(); }
    /// Throws for one that it doesn't offer.
    const ProductModel& GetProduct(int productId) const { return _products.At(productId); }

    const Design::ProductCategory& Static;
    const int Id;
    const Meta::Watched<bool> IsAvailable;
    /// None for one that is never refreshed.
    const Engine::Computed<std::optional<int>> RefreshTime;

private:
    ModelTable<ProductModel> _products;
};

class ShopModel {
public:
    explicit ShopModel(const SharedModelsHelper& helper);

    const std::vector<const ProductCategoryModel*>& Categories() const { return _categories.All(); }
    std::vector<const ProductCategoryModel*> GetAvailableCategories() const;
    /// Throws for one that the shop doesn't have.
    const ProductCategoryModel& GetCategory(int id) const { return _categories.At(id); }
    /// Where an entity, such as a currency, can be had.
    const std::map<int, const ProductCategoryModel*>& Map() const { return _map; }
    bool Sells(int entityId) const;

private:
    ModelTable<ProductCategoryModel> _categories;
    std::map<int, const ProductCategoryModel*> _map;
};

} // namespace Quarvel
