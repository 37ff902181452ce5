// What the shop offers. A product that is drawn or chosen is resolved once, and stays the same offer until
// its category is refreshed.
#pragma once

#include "meta/rules/container.h"

namespace Quarvel::Meta {

/// An additional id names the category of a product; without one the entry is a category's.
class ShopAccessor final : public IStateEntityAccessor {
public:
    explicit ShopAccessor(Container& rules);

    /// Resolves whatever isn't yet.
    void StartSession();
    /// Null for a static product, which needs no entry.
    ProductState* TryEnsureState(int productId, int categoryId);
    /// The product with a price that this one stands for.
    int GetSubProductId(int productId, int categoryId);
    /// The cards that an offer sells, or -1.
    int GetHeroCurrency(int productId, int categoryId) const;

    std::vector<StateKey> GetStateValues() override;
    EntityData* TryGetStateData(int id, int categoryId) override;
    EntityData* TryCreateStateData(int id, int categoryId) override { return TryEnsureState(id, categoryId); }
    void Remove(int id, int categoryId) override;

private:
    ProductCategoryState& EnsureCategory(int categoryId);
    ProductState* FindProduct(int productId, int categoryId) const;
    ProductState& Resolve(int rootId, int productId, int categoryId, LogicRandom& random);
    int ChooseSubProduct(int rootId, int productId, LogicRandom& random);
    /// An owned hero, if possible one whom no other offer of the category has.
    int GenerateHeroId(int categoryId);
    void Stock(int categoryId);
    void Execute(const ImpactNode& node, const ControllersContext& context);

    Container& _rules;
    const Design::ShopStatic& _static;
    StateMap<ProductCategoryState>& _categories;
};

} // namespace Quarvel::Meta
