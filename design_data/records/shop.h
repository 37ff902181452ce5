// The shop: products, and the categories that offer them.
#pragma once

#include "design_data/records/prices.h"
#include "design_data/records/rules.h"
#include "engine/core/flags.h"

namespace Quarvel {

enum class ProductType {
    None = 0,
    HeroCardsRandomProduct = 15850492,
    LogicProduct = 6032130,
    RandomProduct = 14113804,
    StaticProduct = 21069048
};
ENUM_NAMES(ProductType, None, HeroCardsRandomProduct, LogicProduct, RandomProduct, StaticProduct);

enum class ProductCategoryFlags { NeedsConfirmation = 1, NeedsResult = 2 };
ENUM_NAMES(ProductCategoryFlags, NeedsConfirmation, NeedsResult);
ENUM_FLAGS(ProductCategoryFlags)

namespace Design {

struct ProductCategory {
    Links<EntityType::Product> Products;
    ProductCategoryFlags Flags{};
    Box<FormulaRoot> RefreshTime;
    Box<ConditionRoot> IsCategoryAvailable;
    Box<ImpactRoot> OnProductBought; // these two in the context of the product and this category's id
    Box<ConditionRoot> IsProductAvailable;
    int Id = 0;
    FIELDS(ProductCategory, Products, Flags, RefreshTime, IsCategoryAvailable, OnProductBought,
           IsProductAvailable, Id);
};

struct RandomProductData {
    Link<EntityType::Product> Product;
    int Weight = 0;
    FIELDS(RandomProductData, Product, Weight);
};

/// Random and logic products stand for another one, which is chosen when their category is stocked.
struct Product {
    ProductType Type{};
    int Amount = 0;
    int Id = 0;
    Box<Design::Price> Price;
    Box<FormulaRoot> GetProductIndex;
    Links<EntityType::Product> Products;
    std::vector<RandomProductData> Rewards;
    Box<RewardDescription> Reward;

    bool IsProductWithPrice() const {
        return Type == ProductType::StaticProduct || Type == ProductType::HeroCardsRandomProduct;
    }

    FIELDS(Product, Type, Amount, Id, Price, GetProductIndex, Products, Rewards, Reward);
    KINDS(Type, HeroCardsRandomProduct(Amount, Price), LogicProduct(GetProductIndex, Products),
          RandomProduct(Rewards), StaticProduct(Reward, Price));
};

/// The category that is shown first when the shop is opened for an entity.
struct ProductsMap {
    Box<LinkEntity> Key;
    Link<EntityType::ProductCategory> Value;
    FIELDS(ProductsMap, Key, Value);
};

struct ShopSettings {
    std::vector<ProductsMap> Map;
    Links<EntityType::ProductCategory> Categories; // in the order of stocking and showing
    FIELDS(ShopSettings, Map, Categories);
};

struct ShopStatic {
    Entities<EntityType::ProductCategory, ProductCategory> Categories;
    Entities<EntityType::Product, Product> Products;
    Box<ShopSettings> Settings;
    FIELDS(ShopStatic, Categories, Products, Settings);
};

} // namespace Design
} // namespace Quarvel
