/*
 * Keeps the row of pages, the bar of tabs and the model's selected index in step. A scroll begun
 * by code runs in ScrollTo, with _destination set until it has settled. A scroll by hand arrives
 * through OnScrollValueChanged, which selects the page it finds and raises _isDragging meanwhile.
 * These two fields keep one path from setting off the other. The model's index points into its own
 * copy of the list of open categories, which Select renews.
 */
#include "presentation/lobby/shop/shop_screen.h"

#include "client/gui/window_view.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/input/selection.h"
#include "client/view_components/lists/container_component.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/scroll_view.h"
#include "presentation/lobby/shop/shop_product_category_view.h"
#include "presentation/models/shop_model.h"

namespace Quarvel {

using namespace Engine;

class ShopScreen final : public BaseWindow<ShopScreenModel> {
public:
    void SetScrollPosition(int itemIndex) {
        // A request that comes during another automatic scroll is dropped, unlike a change of the
        // selected index, which replaces the scroll.
        if (!_destination) _scrolling = ScrollTo(itemIndex);
    }

private:
    void OnIniting() override {
        _tabItems->SetData(Model().AvailableCategories(),
                           [](const ProductCategoryModel* category, ItemView& tab) {
                               tab.GetItemComponent<ContentComponent>().SetValue(category->Id);
                               tab.GetItemComponent<BaseContextElement>().SetId(category->Id);
                           });
        _items->SetData(Model().AvailableCategories(), [this](const ProductCategoryModel* category,
                                                              ItemView& page) { BindPage(*category, page); });
    }

    /// Only now does the row know how wide it is.
    Task<> OnShowing() override {
        int selected = Model().SelectedCategoryIndex().Peek();
        _items->ShowItemForce(selected);
        _tabs->SetForceIndex(selected, true); // a scroll to where it is would swallow the first tap on a tab
        Disposables += Model().SelectedCategoryIndex().SubscribeToChanges([this](int index) {
            // A change made by OnScrollValueChanged needs no scroll, as the row is already there,
            // and one made by ScrollTo equals its destination. What is left is a selection from
            // elsewhere.
            if (_isDragging || _destination == index) return;
            // First, or it would take the new scroll for its arrival and select its page again.
            _scrolling.Drop();
            _scrolling = ScrollTo(index);
        });
        Disposables += _scrollView->ValueChanged.Subscribe([this](glm::vec2) { OnScrollValueChanged(); });
        co_return;
    }

    void OnDisposing() override {
        _scrolling.Drop();
        // A dropped ScrollTo does not reach its own reset, and a destination left behind would
        // make OnScrollValueChanged ignore the player's scrolling.
        _destination.reset();
    }

    void BindPage(const ProductCategoryModel& category, ItemView& page) {
        page.GetItemComponent<ShopProductCategoryView>().SetData(category);
        auto& marker = page.GetItemComponent<SelectionComponent>();
        marker.SetData(Model().SelectedCategory() == &category, true);
        page.DisposableData +=
            Model().SelectedCategoryIndex().SubscribeToChanges([this, &marker, &category](int) {
                // A selection made by scrolling by hand leaves the markers as they are.
                if (!_isDragging) marker.SetData(Model().SelectedCategory() == &category, false);
            });
    }

    Task<> ScrollTo(int index) {
        // Set before anything moves, so that scroll events on the way are not taken for a drag. It
        // still stands when the model's index is set below, so the subscription in OnShowing
        // starts no second scroll.
        _destination = index;
        _scrollView->StopMovement();
        _tabs->SetIndex(index, true);
        co_await _items->ShowItem(index);
        Model().SetSelectedCategoryIndex(index);
        _tabs->SetIndex(index, true); // one that was tapped on the way has lit up
        // The scroll view tells of the last step late in this frame, and that is no drag.
        co_await MainLoop().EndOfFrame();
        _destination.reset();
    }

    void OnScrollValueChanged() {
        int index = _items->GetSelectedItemIndex();
        if (_destination || index < 0) return;
        // Has to be up around the change of the model's index, whose subscribers read it while
        // they are called.
        _isDragging = true;
        _tabs->SetIndex(index, true);
        Model().SetSelectedCategoryIndex(index);
        _isDragging = false;
    }

    Ref<ContainerComponent> _items, _tabItems;
    Ref<TabContainerComponent> _tabs;
    Ref<Ui::ScrollView> _scrollView;

    std::optional<int> _destination; ///< while it scrolls by itself
    bool _isDragging = false;
    Task<> _scrolling;
    FIELDS_OF(ShopScreen, BaseView, _items, _tabItems, _tabs, _scrollView);
    ACTIONS_OF(ShopScreen, BaseView, SetScrollPosition);
};
REGISTER_CONTENT(ShopScreen);
REGISTER_WINDOW(ShopScreenModel, "Gui/Screens/ShopScreen");

void ShopScreenModel::SetData() {
    const auto& sellers = Use<ShopModel>().Map();
    // A currency without a seller gives null, which Select does not find among the open categories
    // and so turns into index 0.
    Select(sellers.contains(ContainerIndex) ? sellers.at(ContainerIndex) : nullptr);
}

void ShopScreenModel::Show() {
    // On a later showing the category is read from the old list before Select replaces that list,
    // so the page is kept by category and not by number. If the selected one moves from index 2 to
    // 1, the index becomes 1; if it has closed, 0.
    std::exchange(_hasBeenShown, true) ? Select(SelectedCategory()) : SetData();
}

void ShopScreenModel::Select(const ProductCategoryModel* category) {
    _availableCategories = Use<ShopModel>().GetAvailableCategories();
    auto found = std::ranges::find(_availableCategories, category);
    SetSelectedCategoryIndex(found == _availableCategories.end() ? 0
                                                                 : int(found - _availableCategories.begin()));
}

const ProductCategoryModel* ShopScreenModel::SelectedCategory() const {
    int index = _selectedCategoryIndex.Peek();
    return index < std::ssize(_availableCategories) ? _availableCategories[index] : nullptr;
}

} // namespace Quarvel
