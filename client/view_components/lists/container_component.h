// Lists: a view of one template for each item of a collection.
//
//     _quests->SetData(ids, [](int id, ItemView& view) {
//         view.GetItemComponent<QuestWidget>().Bind(id);
//     });
#pragma once

#include "client/elements/base_element.h"
#include "client/view_components/lists/item_view.h"

namespace Quarvel {

class ContainerComponent : public BaseElement {
public:
    /// The items are copied, and the callback is kept: some lists bind as they scroll. It takes an item and
    /// an ItemView. A list that scrolls shows the start, or stays where it is if it was filled already.
    template<class Items, class Callback>
    ContainerComponent& SetData(const Items& items, Callback callback, std::optional<int> startIndex = {}) {
        IgnoreSecondPress();
        std::vector<std::decay_t<decltype(*std::begin(items))>> copy(std::begin(items), std::end(items));
        auto count = static_cast<int>(copy.size());
        Bind(
            count,
            [copy = std::move(copy), callback = std::move(callback)](int index, ItemView& view) mutable {
                callback(copy[index], view);
            },
            startIndex);
        return *this;
    }

    /// Scrolls there; with motion, or at once.
    virtual Engine::Signal<> ShowItem(int index);
    virtual void ShowItemForce(int /*index*/) {}
    /// The item in the middle of a list that scrolls.
    virtual int GetSelectedItemIndex() const { return 0; }
    /// What the views stand in.
    virtual Engine::Ui::Rect& Container() const { return Engine::Ui::Rect::Of(Object()); }
    virtual int Count() const = 0;

protected:
    using Binder = std::function<void(int index, ItemView& view)>;
    virtual void Bind(int count, Binder binder, std::optional<int> startIndex) = 0;

private:
    /// The row under the pointer may have become another one's.
    void IgnoreSecondPress() const;
};

/// Makes its views anew for each collection, and destroys the old ones.
class SceneContainerComponent final : public ContainerComponent {
public:
    int Count() const override { return static_cast<int>(_current.size()); }

private:
    void Bind(int count, Binder binder, std::optional<int> startIndex) override;

    Engine::Ref<Engine::SceneObject> _template;
    std::vector<Engine::Ref<Engine::SceneObject>> _current;
    FIELDS(SceneContainerComponent, _template);
};

} // namespace Quarvel
