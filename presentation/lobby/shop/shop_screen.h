// The shop: one page for each category that is open, side by side in a row that scrolls, under a bar of tabs.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class ProductCategoryModel;

/// Its ContainerIndex is not a page, but the currency that the player has come for, or 0.
class ShopScreenModel final : public BaseWindowModel {
public:
    /// Looks which categories are open, and selects the one that sells that currency, or else the first.
    void SetData();

    const std::vector<const ProductCategoryModel*>& AvailableCategories() const {
        return _availableCategories;
    }
    const Engine::Observable<int>& SelectedCategoryIndex() const { return _selectedCategoryIndex; }
    void SetSelectedCategoryIndex(int index) { _selectedCategoryIndex.Set(index); }
    /// Null in a shop without any.
    const ProductCategoryModel* SelectedCategory() const;

    /// From under a box's show it comes back at the page where the box was bought.
    void Show() override;

private:
    void OnInject() override { _hasBeenShown = false; }
    void Select(const ProductCategoryModel* category);

    std::vector<const ProductCategoryModel*> _availableCategories;
    Engine::Property<int> _selectedCategoryIndex;
    bool _hasBeenShown = false;
};

} // namespace Quarvel
