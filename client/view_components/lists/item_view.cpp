#include "client/view_components/lists/item_view.h"

#include "engine/core/log.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(ItemView);

ItemView& ItemView::Of(SceneObject& object) {
    auto* view = object.Find<ItemView>();
    return view ? *view : object.Add<ItemView>();
}

void ItemView::Release() {
    DisposableData.Dispose();
    _pending = {};
    if (!_disposables) {
        _disposables.emplace();
        for (SceneObject* object : Object().Tree(Inactive::Include)) {
            // The items of a list within this one are that list's, and may be another's tomorrow.
            if (object->FindInParents<ItemView>() != this) continue;
            for (IDisposable* part : object->FindAll<IDisposable>())
                _disposables->push_back(part);
        }
    }
    for (const Ref<IDisposable>& part : *_disposables) {
        if (part) Log::Guard([&] { part->Dispose(); });
    }
}

void ItemView::SetDataInternal(std::string id, std::function<void()> bind) {
    _id = std::move(id);
    _pending = std::move(bind);
    if (Object().IsActive()) OnEnable();
}

void ItemView::OnEnable() {
    if (auto bind = std::exchange(_pending, {})) bind();
}

} // namespace Quarvel
