/*
 * Keeps a context, an open tab and a selected item in the model, and lets the screen follow them.
 * A change of context refills the lists; a change of tab or context selects the equipped item, and
 * a new selection updates the description and the preview. A tap on a list item only sets the
 * selection, and the subscriptions do the rest. IsInitialized tells the derived screens whether a
 * preview is a fresh setup or a change, so the order in which it is written matters.
 */
#include "presentation/lobby/customization/customization_screen.h"

#include "client/view_components/context_element.h"
#include "client/view_components/input/tap_component.h"
#include "meta/logic/client_meta_facade.h"

namespace Quarvel {

using namespace Engine;

// ---- the model

void BaseCustomizationScreenModel::SetData(int contextId) {
    _currentContext.Set(contextId);
    // The context must be set by now, since the equipped item is looked up in it. With init true
    // no badges are cleared: the former tab together with the new context would name the wrong
    // ones.
    OnCosmeticTypeChanged(0, true);
    Init();
}

void BaseCustomizationScreenModel::OnCosmeticTypeChanged(int index, bool init) {
    CosmeticsType kind = GetCosmeticTypes().at(index).Type;
    // This has to come before the new kind is set, because ClearOpenTabAlerts reads the kind that
    // is still open. Choosing the same tab again clears nothing.
    if (!init && _selectedItemType.Peek() != kind) ClearOpenTabAlerts();
    _selectedItemType.Set(kind);
    SelectEquipped();
}

void BaseCustomizationScreenModel::SetContext(int contextId) {
    _currentContext.Set(contextId);
    SelectEquipped();
}

// Needs an open tab, or value() throws. Without a category or an equipped item the former
// selection stays.
void BaseCustomizationScreenModel::SelectEquipped() {
    const CosmeticsCategoryModel* category = Category(_selectedItemType.Peek().value());
    if (const CosmeticsItemModel* item = category ? category->EquippedItem.Peek() : nullptr)
        SelectItem(item->Id);
}

void BaseCustomizationScreenModel::EquipItem() const {
    Use<Meta::ClientMetaFacade>().Commands().EquipCosmeticsItem(_selectedItem.Peek());
}

void BaseCustomizationScreenModel::BuyItem() const {
    // Read once, so that the purchase and the badge that is cleared after it mean the same item,
    // even if the selection changes in between.
    int itemId = _selectedItem.Peek();
    Use<Meta::ClientMetaFacade>().Commands().BuyCosmeticsItem(itemId);
    Use<AlertService>()
        .CreateView(AlertRoot(), CosmeticsKindName(_selectedItemType.Peek().value()), itemId)
        .Clear(true);
}

void BaseCustomizationScreenModel::Hide() {
    BaseWindowModel::Hide();
    ClearOpenTabAlerts();
}

void BaseCustomizationScreenModel::ClearOpenTabAlerts() const {
    if (std::optional<CosmeticsType> kind = _selectedItemType.Peek())
        Use<AlertService>().CreateView(AlertRoot(), CosmeticsKindName(*kind)).Clear(true);
}

const CosmeticsCategoryModel* BaseCustomizationScreenModel::Category(CosmeticsType kind) const {
    return Use<CosmeticsModel>().GetCategory(kind, _currentContext.Get());
}

const CosmeticsItemModel* BaseCustomizationScreenModel::SelectedItemModel() const {
    return Use<CosmeticsModel>().Get(_selectedItemType.Peek().value(), _selectedItem.Peek(),
                                     _currentContext.Peek());
}

// Reads with Get where the selection code uses Peek, so that Collected is worked out again when
// the tab, the context or the unlocked count changes. Before a tab is open it gives 0 of 0.
std::pair<int, int> BaseCustomizationScreenModel::CountItems() const {
    std::optional<CosmeticsType> kind = _selectedItemType.Get();
    const CosmeticsCategoryModel* category = kind ? Category(*kind) : nullptr;
    return category ? std::pair(category->UnlockedItemsCount.Get(), category->ItemsCount) : std::pair(0, 0);
}

// ---- an item of a list

namespace {

// Both subscriptions write to one component: being equipped and being unlocked are separate pairs
// of states, and an item shows one of each. Subscribe also reports the present value, so no first
// call is needed.
void FollowItemState(DisposableList& owner, const CosmeticsItemModel& item, Ref<StateComponent> state) {
    owner +=
        item.IsEquipped->Subscribe([state](bool is) { state->SetValue(is ? "Equipped" : "Unequipped"); });
    owner += item.IsUnlocked->Subscribe([state](bool is) { state->SetValue(is ? "Unlocked" : "Locked"); });
}

} // namespace

class CosmeticsItemView final : public BaseContextElement {
public:
    void SetData(const CosmeticsItemModel& item, int contextId) {
        // A list may bind this view to another item; without this the former item's subscriptions
        // would go on writing to it.
        Disposables.Dispose();
        SetId(item.Id);
        if (_heroContext) _heroContext->SetId(contextId);
        _cosmeticsContent->SetValue(item.Id);
        _rarityContent->SetValue(item.Rarity.Id);
        FollowItemState(Disposables, item, _state);
        // An item that was already equipped starts here as "Unequipped", and only a later change
        // plays the effect.
        _equipVFXState->SetValue("Unequipped");
        Disposables += item.IsEquipped->SubscribeToChanges(
            [this](bool is) { _equipVFXState->SetValue(is ? "Equipped" : "Unequipped"); });
    }

private:
    Ref<ContentComponent> _cosmeticsContent, _rarityContent;
    Ref<StateComponent> _state;
    Ref<StateComponent> _equipVFXState;   ///< only "Equipped" once it is put on
    Ref<BaseContextElement> _heroContext; ///< for its badge
    FIELDS_OF(CosmeticsItemView, BaseContextElement, _cosmeticsContent, _rarityContent, _state,
              _equipVFXState, _heroContext);
};
REGISTER_CONTENT(CosmeticsItemView);

// ---- the screen

void BaseCustomizationScreen::OnIniting() {
    Disposables += Model().CurrentContext().Subscribe([this](int) { SetTabsData(); });
    _selector->SetForceIndex(0);
    // SubscribeToChanges below doesn't report the item that is already selected, so it is
    // described by hand.
    if (const CosmeticsItemModel* item = Model().SelectedItemModel()) Describe(*item);
    Disposables += Model().SelectedItem().SubscribeToChanges([this](int) {
        const CosmeticsItemModel* item = Model().SelectedItemModel();
        if (item == nullptr) return;
        Describe(*item);
        SetPreviewData(*item, Model().CurrentContext().Peek());
        // After a change of context the first item is previewed with the flag false, as a setup;
        // from here on the next one counts as a change.
        IsInitialized = true;
    });
    Disposables += Model().Collected.Subscribe(
        [this](std::pair<int, int> count) { _collectedCount->SetValues(count.first, count.second); });
    IsInitialized = true;
}

void BaseCustomizationScreen::SetTabsData() {
    IsInitialized = false; // until the new context's first item is shown
    const std::vector<CosmeticsTypeData> kinds = Model().GetCosmeticTypes();
    for (std::size_t i = 0; i < std::min(_tabs.size(), kinds.size()); i++)
        if (const CosmeticsCategoryModel* category = Model().Category(kinds[i].Type))
            FillTab(*_tabs[i], *category);
}

void BaseCustomizationScreen::FillTab(ContainerComponent& list, const CosmeticsCategoryModel& category) {
    std::vector<const CosmeticsItemModel*> items = category.Items;
    // The key puts unlocked items first, then the higher SortingOrder, then the lower
    // Static.Order. An unlocked item of order 1 gives (false, -1) and comes before a locked one of
    // order 3 with (true, -3); among unlocked ones, -3 comes before -1. Peek takes the lock state
    // as it is now, so a later unlock doesn't move the item until the list is filled again.
    std::ranges::stable_sort(items, {}, [](const CosmeticsItemModel* item) {
        return std::tuple(!item->IsUnlocked->Peek(), -item->Rarity.SortingOrder, item->Static.Order);
    });
    auto bind = [this, &category](const CosmeticsItemModel* item, ItemView& view) {
        view.GetItemComponent<CosmeticsItemView>().SetData(*item, category.ContextId);
        auto& selection = view.GetItemComponent<SelectionComponent>();
        selection.SetData(item->Id, Model().SelectedItem());
        selection.SetData(item == category.EquippedItem.Peek(), true);
        view.GetItemComponent<InputTapComponent>().SetTapListener(
            [this, item] { Model().SelectItem(item->Id); });
    };
    list.SetData(items, bind, int(items.size()) - 1);
}

void BaseCustomizationScreen::Describe(const CosmeticsItemModel& item) {
    _buyButton->SetData(
        *item.Price, [this] { Model().BuyItem(); }, false);
    _cosmeticsDescriptionContent->SetValue(item.Id);
    _rarityContent->SetValue(item.Rarity.Id);
    TrySet(_equipItemState, "Clear");
    // These subscriptions last as long as the selection, not the screen, so they have a list of
    // their own. The former item must let go before the new one writes to the same state.
    _selection.Dispose();
    FollowItemState(_selection, item, _itemPreviewState);
}

void BaseCustomizationScreen::OnTabChanged(int tabIndex) {
    IsInitialized = false;
    Model().OnCosmeticTypeChanged(tabIndex, false);
    // Selecting the equipped item in the call above may have run the selection's subscription,
    // which sets the flag to true. The loop below is still a setup, so it is taken back.
    IsInitialized = false;
    const std::vector<CosmeticsTypeData> kinds = Model().GetCosmeticTypes();
    // Puts the equipped items back, so what was only tried on goes. In a hero's wardrobe, opening
    // tab 0 sets the skin and the weapon skin and skips the victory pose; opening tab 2 sets all
    // three.
    for (int i = 0; i < std::ssize(kinds); i++) {
        if (kinds[i].RefreshType == CategoryChangedRefreshType::SetWhenSelected && i != tabIndex) continue;
        const CosmeticsCategoryModel* category = Model().Category(kinds[i].Type);
        if (const CosmeticsItemModel* item = category ? category->EquippedItem.Peek() : nullptr)
            SetPreviewData(*item, category->ContextId);
    }
    IsInitialized = true;
}

void BaseCustomizationScreen::EquipItem() {
    TrySet(_equipItemState, "Equip");
    Model().EquipItem();
}

} // namespace Quarvel
