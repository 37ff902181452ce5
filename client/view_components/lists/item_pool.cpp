#include "client/view_components/lists/item_pool.h"

#include "engine/scenes/scene.h"
#include "engine/scenes/tree_copy.h"

namespace Quarvel {

using namespace Engine;

namespace {

struct SharedItemPools {
    explicit SharedItemPools(DependencyManager& services)
        : Place(&Scenes::Active().Top.AddChild("ItemsContainer")) {
        Scenes::KeepAcrossLoads(*Place);
        services.AddSceneObject(*Place, 0);
    }

    Ref<SceneObject> Place;
    std::map<const SceneObject*, ItemPool> ByTemplate;
};

} // namespace

ItemPool& ItemPool::Shared(const SceneObject& original, DependencyManager& services) {
    auto* pools = services.TryResolve<SharedItemPools>();
    if (pools == nullptr) pools = &services.Make<SharedItemPools>(services);
    return pools->ByTemplate.try_emplace(&original, original, services, pools->Place.Get()).first->second;
}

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
    std::erase_if(_idle, [](const Ref<ItemView>& view) { return !view; });
    if (_idle.empty()) return Make(container);
    ItemView& view = *_idle.back();
    _idle.pop_back();
    view.Object().MoveTo(container, Keep::Local);
    return view;
}

void ItemPool::GiveBack(ItemView& view) {
    view.Object().SetActive(false);
    if (_idlePlace) view.Object().MoveTo(*_idlePlace, Keep::Local);
    _idle.push_back(&view);
}

} // namespace Quarvel
