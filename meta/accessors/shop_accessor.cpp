/*
 * Fills shop categories with offers, the records that fix what a product stands for once it has
 * been drawn. A session start or a refresh goes through a category's products and ensures an offer
 * for each; offers that exist are kept, so a refresh clears them first. Random and logic products
 * are followed through their sub-products to a hero-card or static product, and the hero and
 * product found there are copied to each step of the chain. A static product that is listed
 * directly gets no record.
 */
#include "meta/accessors/shop_accessor.h"

#include <fmt/format.h>

namespace Quarvel::Meta {

namespace {

std::shared_ptr<ProductState> CreateProduct(int id, int additionalContext, int subProductId) {
    auto product = CreateEntry<ProductState>(id);
    // The hero whose cards are offered, or 0 if the chain ends in a static product.
    product->AdditionalContext = additionalContext;
    product->SubProductId = subProductId;
    return product;
}

} // namespace

ShopAccessor::ShopAccessor(Container& rules)
    : _rules(rules), _static(rules.Static.ShopStatic), _categories(rules.State.ShopState->Categories) {
    rules.Entities.Register(EntityType::Product, *this);
    // One accessor serves both entity types, and the additional id tells them apart: 0 means that
    // the id is a category, anything else is the category that holds the product.
    rules.Entities.Register(EntityType::ProductCategory, *this);
    rules.Impact.RegisterProvider(ImpactTemplate::ImpactShop, std::bind_front(&ShopAccessor::Execute, this));
}

void ShopAccessor::StartSession() {
    // An id from the settings that has no category in the design is skipped, as Stock would throw
    // for it.
    for (int categoryId : _static.Settings->Categories)
        if (_static.Categories.contains(categoryId)) Stock(categoryId);
}

void ShopAccessor::Stock(int categoryId) {
    for (int productId : _static.Categories.at(categoryId).Products)
        TryEnsureState(productId, categoryId);
}

ProductCategoryState& ShopAccessor::EnsureCategory(int categoryId) {
    return EnsureEntry(_categories, categoryId);
}

ProductState* ShopAccessor::FindProduct(int productId, int categoryId) const {
    ProductCategoryState* category = _categories.Find(categoryId);
    return category ? category->Products.Find(productId) : nullptr;
}

ProductState* ShopAccessor::TryEnsureState(int productId, int categoryId) {
    const Design::Product* product = _static.Products.Find(productId);
    if (!product) throw std::runtime_error(fmt::format("Product with id={0} doesn't exists.", productId));
    switch (product->Type) {
    case ProductType::StaticProduct:
        return nullptr;
    case ProductType::HeroCardsRandomProduct:
        // The hero is drawn only while there is no offer, so later calls keep him. A product
        // listed directly has no chain behind it and gets 0 as its sub-product.
        if (auto& products = EnsureCategory(categoryId).Products; !products.ContainsKey(productId))
            products.Set(productId, CreateProduct(productId, GenerateHeroId(categoryId), 0));
        return FindProduct(productId, categoryId);
    case ProductType::RandomProduct:
    case ProductType::LogicProduct: {
        // An offer once resolved is returned as it is, so neither another query nor a new session
        // draws again.
        if (ProductState* resolved = FindProduct(productId, categoryId)) return resolved;
        // One generator for the category is passed down the chain by reference, so nested random
        // products continue the same sequence. Heroes are drawn from the shared Random instead.
        LogicRandom random = _rules.Random.GetLogicRandom(categoryId);
        EnsureCategory(categoryId);
        return &Resolve(productId, productId, categoryId, random);
    }
    default:
        ThrowOutOfRange("productStatic");
    }
}

// The offer is stored under every product of the chain, the last one first. Each gets a record of its own, as
// it would by a reload.
ProductState& ShopAccessor::Resolve(int rootId, int productId, int categoryId, LogicRandom& random) {
    Budget::Nested nested(_rules.Budget);
    std::shared_ptr<ProductState> offer;
    switch (_static.Products.at(productId).Type) {
    case ProductType::HeroCardsRandomProduct:
        offer = CreateProduct(rootId, GenerateHeroId(categoryId), productId);
        break;
    case ProductType::StaticProduct:
        offer = CreateProduct(rootId, 0, productId);
        break;
    default:
        // Only a hero-card or static product ends the recursion, so each chain in the design must
        // lead to one. If random 10 picks logic 20 and that picks static 30, records are stored
        // under 30, 20 and 10 in that order, each with root 10 and sub-product 30.
        const ProductState& inner =
            Resolve(rootId, ChooseSubProduct(rootId, productId, random), categoryId, random);
        offer = CreateProduct(rootId, inner.AdditionalContext, inner.SubProductId);
    }
    EnsureCategory(categoryId).Products.Set(productId, offer);
    return *offer;
}

int ShopAccessor::ChooseSubProduct(int rootId, int productId, LogicRandom& random) {
    const Design::Product& product = _static.Products.at(productId);
    bool isRandom = product.Type == ProductType::RandomProduct;
    int subId = 0;
    if (isRandom) {
        subId = random.PickRandomWeighted(product.Rewards).Product;
    } else if (product.Type == ProductType::LogicProduct) {
        int index = _rules.Formula.CalculateInt(product.GetProductIndex,
                                                ControllersContext::Of(EntityType::Product, productId));
        // The index comes from a design formula and the subscript below doesn't check it. With
        // three products only 0 to 2 pass.
        if (index < 0 || index >= std::ssize(product.Products)) throw std::out_of_range("Index out of range");
        subId = product.Products[index];
    } else {
        ThrowOutOfRange("currentLevelProduct");
    }
    // Checked here, before Resolve looks the product up, so that the error can name the root and
    // the step that led to the missing id.
    if (!_static.Products.contains(subId))
        throw std::runtime_error(
            fmt::format("SubProduct with id={0} from {1} with id={2}, rootProductId={3} doesn't exist", subId,
                        isRandom ? "randomProduct" : "logicProduct", productId, rootId));
    return subId;
}

int ShopAccessor::GenerateHeroId(int categoryId) {
    auto is = [&](int productId, ProductType type) {
        return _static.Products.contains(productId) && _static.Products.at(productId).Type == type;
    };
    std::vector<int> owned;
    for (StateKey hero : _rules.Entities.GetStateValues(EntityType::Hero))
        owned.push_back(hero.Id);

    std::vector<int> candidates = owned;
    const auto& products = EnsureCategory(categoryId).Products;
    for (int key : products.OrderedKeys()) {
        const ProductState& offer = products.At(key);
        // A random product is judged by what its chain ended in, other products by their own type.
        // A logic product is thus not counted itself, but the hero-card product at the end of its
        // chain has its own record and counts there. With heroes 1, 2 and 3 owned and cards of 1
        // and 3 on offer, only 2 remains.
        if (is(is(key, ProductType::RandomProduct) ? offer.SubProductId : key,
               ProductType::HeroCardsRandomProduct))
            std::erase(candidates, offer.AdditionalContext);
    }
    // Once every owned hero is on offer, repeats are allowed and the draw is among all of them. If
    // the player owns no hero, the list passed on is empty.
    return _rules.Random.PickRandom(candidates.empty() ? owned : candidates);
}

int ShopAccessor::GetSubProductId(int productId, int categoryId) {
    const Design::Product* product = _static.Products.Find(productId);
    if (!product) throw std::runtime_error(fmt::format("Product with id={0} doesn't exist.", productId));
    // A product with a price stands for itself. For others the offer names the end of the chain,
    // and it is made now if it doesn't exist, so this query can change the state.
    return product->IsProductWithPrice() ? productId : TryEnsureState(productId, categoryId)->SubProductId;
}

int ShopAccessor::GetHeroCurrency(int productId, int categoryId) const {
    const ProductState* offer = FindProduct(productId, categoryId);
    const Design::Hero* hero =
        offer ? _rules.Static.HeroesStatic.HeroCollection.Find(offer->AdditionalContext) : nullptr;
    // The result is -1 both without an offer and when the offer's context is no hero of the
    // design.
    return hero ? hero->HeroCardsCurrency : -1;
}

std::vector<StateKey> ShopAccessor::GetStateValues() {
    std::vector<StateKey> keys;
    for (int categoryId : _categories.OrderedKeys())
        for (int productId : _categories.At(categoryId).Products.OrderedKeys())
            keys.push_back({productId, categoryId});
    return keys;
}

EntityData* ShopAccessor::TryGetStateData(int id, int categoryId) {
    if (categoryId == 0) return _categories.Find(id);
    const Design::Product& product = _static.Products.at(_rules.Entities.Get(id, EntityType::Product).Id);
    // Null for a static product even if a chain that ended in it has stored a record under its id.
    return product.Type == ProductType::StaticProduct ? nullptr : FindProduct(id, categoryId);
}

void ShopAccessor::Remove(int id, int categoryId) {
    if (ProductCategoryState* category = _categories.Find(categoryId)) category->Products.Remove(id);
}

void ShopAccessor::Execute(const ImpactNode& node, const ControllersContext& context) {
    if (node.ShopImpactType != ShopImpactType::RefreshCategory) ThrowOutOfRange("ShopImpactType");
    int categoryId = context.EntityId();
    ProductCategoryState* category = _categories.Find(categoryId);
    // A category without a state is left alone: a refresh renews a stock but doesn't create the
    // first one.
    if (!category) return;
    // Has to come before Stock, which would keep the old offers. It also frees their heroes, so
    // that GenerateHeroId can choose them again.
    category->Products.Clear();
    if (!_static.Categories.contains(categoryId))
        throw std::out_of_range(fmt::format("ProductCategory with id={0} doesn't esists.", categoryId));
    Stock(categoryId);
}

} // namespace Quarvel::Meta
