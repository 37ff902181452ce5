// What the hero's wardrobe and that of the player's card share: a tab for each kind of item, and for the item
// that is selected a preview, a price and a key to put it on.
#pragma once

#include "client/gui/window_view.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/input/selection.h"
#include "client/view_components/lists/container_component.h"
#include "client/view_components/texts/locale_component.h"
#include "presentation/lobby/common/price_component.h"
#include "presentation/models/cosmetics_model.h"

namespace Quarvel {

/// Whether a kind is previewed whichever tab is open, or only on its own.
enum class CategoryChangedRefreshType { SetAlways, SetWhenSelected };

struct CosmeticsTypeData {
    CosmeticsType Type{};
    CategoryChangedRefreshType RefreshType = CategoryChangedRefreshType::SetAlways;
};

class BaseCustomizationScreenModel : public BaseWindowModel {
public:
    /// Before it is shown. The context is a hero's id, or 0 for the profile.
    void SetData(int contextId);
    void OnCosmeticTypeChanged(int index, bool init);
    void SelectItem(int id) { _selectedItem.Set(id); }
    void SetContext(int contextId);
    void EquipItem() const;
    void BuyItem() const;
    /// The news of the open tab have been seen then.
    void Hide() override;

    /// The tabs.
    virtual std::vector<CosmeticsTypeData> GetCosmeticTypes() const = 0;
    const Engine::Observable<int>& SelectedItem() const { return _selectedItem; }
    const Engine::Observable<int>& CurrentContext() const { return _currentContext; }
    /// In the current context. Null, and logged, when there is none.
    const CosmeticsCategoryModel* Category(CosmeticsType kind) const;
    const CosmeticsItemModel* SelectedItemModel() const;
    /// Of the open tab's items, how many the player has and how many there are.
    const Engine::Computed<std::pair<int, int>> Collected{[this] { return CountItems(); }};

protected:
    virtual void Init() {}
    /// The steps of the badges' path that come before the kind.
    virtual std::vector<std::string> AlertRoot() const = 0;
    void ClearOpenTabAlerts() const;

private:
    void SelectEquipped();
    std::pair<int, int> CountItems() const;

    Engine::Property<int> _selectedItem, _currentContext;
    Engine::Property<std::optional<CosmeticsType>> _selectedItemType;
};

class BaseCustomizationScreen : public BaseWindow<BaseCustomizationScreenModel> {
public:
    void EquipItem();
    void OnTabChanged(int tabIndex);

protected:
    void OnIniting() override;
    void OnDisposing() override { _selection.Dispose(); }
    virtual void SetPreviewData(const CosmeticsItemModel& item, int contextId) = 0;

    /// False while the preview is being set up; after that, each item is a change.
    bool IsInitialized = false;

private:
    void SetTabsData();
    void FillTab(ContainerComponent& list, const CosmeticsCategoryModel& category);
    void Describe(const CosmeticsItemModel& item);

    std::vector<Engine::Ref<ContainerComponent>> _tabs;
    Engine::Ref<PriceComponent> _buyButton;
    Engine::Ref<StateComponent> _itemPreviewState; ///< "Locked" or "Unlocked", "Equipped" or "Unequipped"
    Engine::Ref<ContentComponent> _cosmeticsDescriptionContent, _rarityContent;
    Engine::Ref<LocaleComponent> _collectedCount;
    Engine::Ref<TabContainerComponent> _selector;
    Engine::Ref<StateComponent> _equipItemState; ///< "Equip", and "Clear" for another item
    FIELDS_OF(BaseCustomizationScreen, BaseView, _tabs, _buyButton, _itemPreviewState,
              _cosmeticsDescriptionContent, _rarityContent, _collectedCount, _selector, _equipItemState);
    ACTIONS_OF(BaseCustomizationScreen, BaseView, EquipItem, OnTabChanged);

    Engine::DisposableList _selection;
};

} // namespace Quarvel
