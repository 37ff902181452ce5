/*
 * Keeps models and idle views by window kind. Views go out through LoadView and come back through
 * UnloadView; the scene below the root owns them, and the pools only refer to them.
 */
#include "client/gui/views_storage.h"

#include <fmt/format.h>

#include "engine/scenes/assets.h"
#include "engine/scenes/scene.h"
#include "engine/scenes/tree_copy.h"

namespace Quarvel {

using namespace Engine;

std::shared_ptr<BaseWindowModel> ViewsStorage::GetViewModel(const WindowKind& kind) {
    // The last settings entry with the kind's name decides; without one the model is shared.
    bool isSingle = true;
    for (const ServicesSettings::ViewModelSettings& settings : _settings.ViewModels)
        if (settings.StringType == kind.Name) isSingle = settings.IsSingle;
    if (!isSingle) return kind.MakeModel();
    std::shared_ptr<BaseWindowModel>& model = _singleModels[&kind];
    if (!model) model = kind.MakeModel();
    return model;
}

BaseView& ViewsStorage::LoadView(const WindowKind& kind) {
    // A pooled view may have been destroyed meanwhile. Such entries are dropped until a live one
    // turns up.
    for (auto& pool = _pools[&kind]; !pool.empty();) {
        Ref<BaseView> view = pool.front();
        pool.pop_front();
        if (view) return *view;
    }
    auto* original = Assets::Load<SceneObject>(kind.Path);
    if (original == nullptr) throw std::runtime_error("No view in path = " + kind.Path);
    if (!original->Find<BaseView>())
        throw std::runtime_error(fmt::format("Missing View Component in Prefab id = {0}", kind.Name));

    std::unique_ptr<SceneObject> copy = TreeCopy::Make(*original);
    copy->SetActive(false);
    SceneObject& object = _root.Adopt(std::move(copy));
    _services.SetInjectSceneObject(object);
    return *object.Find<BaseView>();
}

void ViewsStorage::UnloadView(const WindowKind& kind, BaseView& view) {
    _pools[&kind].push_back(&view);
}

void ViewsStorage::Clear() {
    // The pools are emptied before the views are destroyed, so one given back meanwhile can't
    // upset this loop.
    for (const auto& [kind, pool] : std::exchange(_pools, {})) {
        for (const Ref<BaseView>& view : pool)
            if (view) Destroy(view->Object());
    }
}

void ViewsStorage::Dispose() {
    for (const auto& [kind, model] : _singleModels)
        model->Dispose();
}

} // namespace Quarvel
