// The root of one item of a list. Templates needn't name it: a list adds it where it is missing.
#pragma once

#include "client/elements/dependency_manager.h"
#include "engine/ui/rect.h"

namespace Quarvel {

class ItemView final : public Engine::SceneComponent {
public:
    static ItemView& Of(Engine::SceneObject& object);

    Engine::Ui::Rect& Rect() const { return Engine::Ui::Rect::Of(Object()); }
    /// Of the item's root, or of the object at that path below it. Throws when there is none.
    template<class T>
    T& GetItemComponent(std::string_view path = ".") const {
        Engine::SceneObject* object = Object().FindByPath(path);
        return *Engine::Ref<T>(object ? object->Find<T>() : nullptr);
    }

    /// For what the binding subscribes to. It ends when the view is released or shows another item.
    Engine::DisposableList DisposableData;
    /// Ends those subscriptions, and disposes all elements of the item.
    void Release();

    /// Runs the binding now, or when the view next becomes active.
    void SetDataInternal(std::string id, std::function<void()> bind);
    const std::string& ItemId() const { return _id; }

private:
    void OnEnable() override;

    std::string _id;
    std::function<void()> _pending;
    std::optional<std::vector<Engine::Ref<IDisposable>>> _disposables; ///< found at the first release
};

} // namespace Quarvel
