#include "client/view_components/lists/item_pool.h"

#include "engine/scenes/tree_copy.h"
#include "foundation/pools/cache_system.h"

namespace Quarvel {

using namespace Engine;

ItemPool::ItemPool(SceneObject& original, DependencyManager& services, bool isShared)
    : _original(&original), _services(services),
      _shared(isShared ? CacheSystem::GetPool("ItemsContainer", true) : nullptr) {}

ItemView& ItemPool::Make(SceneObject& container) {
    std::unique_ptr<SceneObject> copy = TreeCopy::Make(*_original);
    copy->SetActive(false);
    SceneObject& object = container.Adopt(std::move(copy));
    _services.SetInjectSceneObject(object);
    return ItemView::Of(object);
}

void ItemPool::MakeInAdvance(int count, SceneObject& container) {
    while (std::ssize(_idle) < count)
        GiveBack(Make(container));
}

ItemView& ItemPool::Take(SceneObject& container) {
    if (_shared) {
        auto [object, isNew] = _shared->LoadObject(_original->Name);
        if (!object) return Make(container);
        object->SetActive(false);
        object->MoveTo(container, Keep::Local);
        if (isNew) _services.SetInjectSceneObject(*object);
        return ItemView::Of(*object);
    }
    std::erase_if(_idle, [](const Ref<ItemView>& view) { return !view; });
    if (_idle.empty()) return Make(container);
    ItemView& view = *_idle.back();
    _idle.pop_back();
    view.Object().MoveTo(container, Keep::Local);
    return view;
}

void ItemPool::GiveBack(ItemView& view) {
    view.Object().SetActive(false);
    if (_shared)
        _shared->UnloadObject(_original->Name, &view.Object());
    else
        _idle.push_back(&view);
}

} // namespace Quarvel
