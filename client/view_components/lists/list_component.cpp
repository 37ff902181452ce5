#include "client/view_components/lists/list_component.h"

#include "client/view_components/states/state_component.h"
#include "engine/core/log.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT_AS(InternalContainerComponent, "List");

void InternalContainerComponent::OnIniting() {
    if (_containerType != ContainerType::Static && !_isPool)
        Pool().MakeInAdvance(_cacheCount, Container().Object());
}

ItemPool& InternalContainerComponent::Pool() {
    return _pool ? *_pool : _pool.emplace(*_view, Services(), _isPool);
}

Ui::Rect& InternalContainerComponent::Container() const {
    if (_container) return *_container;
    bool scrolls = _containerType >= ContainerType::Scroll || Object().Find<Ui::ScrollView>();
    return scrolls ? ScrollView().GetContent() : Ui::Rect::Of(Object());
}

// ---- binding

void InternalContainerComponent::Bind(int count, Binder binder, std::optional<int> startIndex) {
    const bool staysInPlace = _binder && !startIndex;
    TrySet(_state, count > 0 ? "NoEmpty" : "Empty");
    ReleaseAll();
    _count = count;
    auto binding = _binder = std::make_shared<Binder>(std::move(binder));

    if (_containerType == ContainerType::Static) return BindStatic();
    if (_containerType == ContainerType::OptimizeScroll) {
        Container().SetSize(Axis(), Measures().TotalSize());
        _scrolling = ScrollView().ValueChanged.Subscribe([this](glm::vec2) { FollowScroll(); });
    } else {
        for (int index = 0; index < count && _binder == binding; index++)
            Show(index, Pool().Take(Container().Object()));
    }
    if (!staysInPlace)
        ShowItemForce(startIndex.value_or(0));
    else if (_containerType == ContainerType::OptimizeScroll)
        FollowScroll();
}

void InternalContainerComponent::BindStatic() {
    if (_items.empty()) {
        for (const auto& child : Container().Object().Children())
            _items.push_back(child.get());
    }
    _count = std::min(_count, static_cast<int>(_items.size()));
    for (int index = 0; index < std::ssize(_items); index++) {
        if (!_items[index]) continue;
        ItemView& view = ItemView::Of(*_items[index]);
        if (index < _count)
            Show(index, view);
        else
            _callbackEmpty ? _callbackEmpty(view) : view.Object().SetActive(false);
    }
}

void InternalContainerComponent::Show(int index, ItemView& view) {
    _shown[index] = &view;
    bool isBoundUnseen = _containerType == ContainerType::OptimizeScroll;
    if (!isBoundUnseen) view.Object().SetActive(true);
    BaseWidgetUtility::InitWidgets(view.Object());
    // One item that fails leaves the others to be seen.
    Log::Guard([&, binder = _binder] { (*binder)(index, view); });
    if (isBoundUnseen) view.Object().SetActive(true);
}

void InternalContainerComponent::FollowScroll() {
    if (!_binder) return;
    ListMeasures measures = Measures();
    int axis = Axis(), first = measures.FirstShown(ScrollView().NormalizedPosition()[axis]);
    int end = std::min(first + measures.ViewCount(), _count);
    for (auto shown = _shown.begin(); shown != _shown.end();) {
        bool isGone = shown->first < first || shown->first >= end;
        if (isGone && shown->second) Release(*shown->second);
        shown = isGone ? _shown.erase(shown) : std::next(shown);
    }

    bool isChanged = false;
    auto binding = _binder;
    for (int index = first; index < end && _binder == binding; index++) {
        if (_shown.contains(index)) continue;
        ItemView& view = Pool().Take(Container().Object());
        view.Rect().Place(fmt::format("{0} {1}", axis == Ui::X ? "left" : "bottom", measures.PlaceOf(index)));
        Show(index, view);
        isChanged = true;
    }
    if (!isChanged) return;
    for (const auto& [index, view] : _shown)
        view->Object().SetAsLastSibling();
}

void InternalContainerComponent::Release(ItemView& view) {
    view.Release();
    if (_containerType != ContainerType::Static) Pool().GiveBack(view);
}

void InternalContainerComponent::ReleaseAll() {
    _scrolling.reset();
    _binder.reset();
    _count = 0;
    // Backwards, so that the same view gets the same place again.
    auto shown = std::exchange(_shown, {});
    for (auto view = shown.rbegin(); view != shown.rend(); view++) {
        if (view->second && IsInjected()) Release(*view->second);
    }
}

void InternalContainerComponent::Dispose() {
    ContainerComponent::Dispose();
    _animation.Kill();
    ReleaseAll();
}

void InternalContainerComponent::OnDestroy() {
    _shown.clear(); // they go with it
    ContainerComponent::OnDestroy();
}

// ---- scrolling

Ui::ScrollView& InternalContainerComponent::ScrollView() const {
    return _scrollView ? *_scrollView : *Ref(Object().FindInParents<Ui::ScrollView>());
}

int InternalContainerComponent::Axis() const {
    return ScrollView().Horizontal ? Ui::X : Ui::Y;
}

ListMeasures InternalContainerComponent::Measures() const {
    int axis = Axis();
    ListMeasures measures{.Count = _count,
                          .ItemSize = Ref(_view->Find<Ui::Rect>())->SizeDelta()[axis],
                          .Viewport = ScrollView().GetRect().Size()[axis]};
    if (_containerType == ContainerType::OptimizeScroll) {
        measures.Gap = _offset;
        measures.PaddingStart = _paddingStart;
        measures.Padding = _paddingStart + _paddingEnd;
    } else if (const auto* layout = Container().Object().Find<Ui::Stack>()) {
        measures.Gap = layout->Gap;
        measures.PaddingStart = layout->Padding.Left;
        measures.Padding = layout->Padding.Along(axis);
    }
    return measures;
}

void InternalContainerComponent::ShowItemForce(int index) {
    if (_containerType < ContainerType::Scroll) return;
    _animation.Kill();
    bool isOptimized = _containerType == ContainerType::OptimizeScroll;
    Ui::Rect::UpdateLayouts();
    ScrollView().SetNormalizedPosition(Axis(), isOptimized ? Measures().PositionNear(index)
                                                           : Measures().PositionOf(index));
    if (isOptimized) FollowScroll();
}

Signal<> InternalContainerComponent::ShowItem(int index) {
    if (_containerType != ContainerType::Scroll) return ContainerComponent::ShowItem(index);
    _animation = Tween::Number(ScrollView().NormalizedPosition()[Axis()], Measures().PositionOf(index),
                               {.Seconds = _animationDuration}, [this](float position) {
                                   ScrollView().SetNormalizedPosition(Axis(), position);
                               });
    return _animation.Ended();
}

int InternalContainerComponent::GetSelectedItemIndex() const {
    if (_containerType != ContainerType::Scroll) return 0;
    return Measures().ItemAt(ScrollView().NormalizedPosition()[Axis()]);
}

} // namespace Quarvel
