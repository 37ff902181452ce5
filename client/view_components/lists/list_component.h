// The list whose views are used again; "List" in content. Its state, if it has one, is "Empty" or "NoEmpty".
#pragma once

#include "client/view_components/lists/container_component.h"
#include "client/view_components/lists/item_pool.h"
#include "client/view_components/lists/list_positions.h"
#include "engine/motion/tween.h"

namespace Engine::Ui {
class ScrollView;
}

namespace Quarvel {

class StateComponent;

/// The two that scroll count from the left, or from the bottom. An ordinary vertical list is a List within a
/// scroll view.
enum class ContainerType {
    Static,         ///< the views stand in the template; those left over are hidden
    List,           ///< a layout places them
    Scroll,         ///< the same in a scroll view, which it can bring to an item
    OptimizeScroll, ///< only the items in sight have views, which it places itself
};
ENUM_NAMES(ContainerType, Static, List, Scroll, OptimizeScroll);

class InternalContainerComponent final : public ContainerComponent {
public:
    Engine::Signal<> ShowItem(int index) override;
    void ShowItemForce(int index) override;
    int GetSelectedItemIndex() const override;
    Engine::Ui::Rect& Container() const override;
    int Count() const override { return _count; }
    /// Static views that are left over go here rather than being hidden.
    void BindEmptyCallback(std::function<void(ItemView&)> callback) { _callbackEmpty = std::move(callback); }

    /// Releases all views.
    void Dispose() override;

private:
    void OnIniting() override;
    void OnDestroy() override;
    void Bind(int count, Binder binder, std::optional<int> startIndex) override;
    void BindStatic();
    /// Gives the items in sight the views of those that have left it.
    void FollowScroll();
    void Show(int index, ItemView& view);
    void Release(ItemView& view);
    void ReleaseAll();

    ItemPool& Pool();
    Engine::Ui::ScrollView& ScrollView() const;
    int Axis() const;
    ListMeasures Measures() const;

    Engine::Ref<Engine::SceneObject> _view;
    ContainerType _containerType = ContainerType::List;
    Engine::Ref<Engine::Ui::Rect> _container;             ///< else its own, or the scroll view's content
    Engine::Ref<Engine::Ui::ScrollView> _scrollView;      ///< else the one on its object or above
    std::vector<Engine::Ref<Engine::SceneObject>> _items; ///< static; else the container's children
    bool _isPool = false;                                 ///< idle views are shared with other lists
    int _cacheCount = 0;                                  ///< so many are made in advance
    float _animationDuration = 0.2f;
    float _paddingStart = 0, _paddingEnd = 0, _offset = 0; ///< optimized; the offset is the gap
    Engine::Ref<StateComponent> _state;

    int _count = 0;
    std::shared_ptr<Binder> _binder; ///< a binding in progress sees by it that another has taken its place
    std::map<int, Engine::Ref<ItemView>> _shown; ///< by their item's index
    std::optional<ItemPool> _pool;
    std::function<void(ItemView&)> _callbackEmpty;
    Engine::Subscription _scrolling;
    Engine::Tween _animation;

    FIELDS(InternalContainerComponent, _view, _containerType, _container, _scrollView, _items, _isPool,
           _cacheCount, _animationDuration, _paddingStart, _paddingEnd, _offset, _state);
};

} // namespace Quarvel
