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
        std::vector<IDisposable*> all = Object().FindAllInTree<IDisposable>(Inactive::Include);
        _disposables.emplace(all.begin(), all.end());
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
