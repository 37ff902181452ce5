// One page of the shop: a category's name, the time until it is restocked, and a card for each product.
#pragma once

#include "client/view_components/context_element.h"

namespace Quarvel {

class ContainerComponent;
class ProductCategoryModel;
class TimeComponent;

/// Where a card stands on a page. All pages are equally wide: up to four cards are tall and stand side by
/// side; more stand in two rows, and then an odd one out comes first and is tall.
struct ShopCardPlace {
    int Column = 0, Columns = 1;
    std::optional<int> Row; ///< none for a tall one
    bool operator==(const ShopCardPlace&) const = default;

    static ShopCardPlace Of(int index, int count);
};

class ShopProductCategoryView final : public BaseContextElement {
public:
    void SetData(const ProductCategoryModel& category);

private:
    Engine::Ref<ContainerComponent> _container;
    Engine::Ref<StateComponent> _state; ///< "Refreshable" or "Constant"
    Engine::Ref<TimeComponent> _refreshTime;
    Engine::Ref<ContentComponent> _content;
    FIELDS_OF(ShopProductCategoryView, BaseContextElement, _container, _state, _refreshTime, _content);
};

} // namespace Quarvel
