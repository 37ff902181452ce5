// Makes the views and the models of windows, and keeps those that can be used again.
#pragma once

#include "client/gui/window_view.h"
#include "foundation/settings/services_settings.h"

namespace Quarvel {

class ViewsStorage {
public:
    /// Views are made below the root.
    ViewsStorage(DependencyManager& services, const ServicesSettings& settings, Engine::SceneObject& root)
        : _services(services), _settings(settings), _root(root) {}

    /// The one model of the kind, unless the settings say that each window has its own.
    std::shared_ptr<BaseWindowModel> GetViewModel(const WindowKind& kind);

    /// The one that has waited longest in the pool, or a new one, which is injected. It is inactive.
    BaseView& LoadView(const WindowKind& kind);
    void UnloadView(const WindowKind& kind, BaseView& view);
    /// Sees to it that one lies ready.
    void CacheView(const WindowKind& kind) { UnloadView(kind, LoadView(kind)); }
    /// Destroys the views that lie in the pool.
    void Clear();
    /// Disposes the models that it keeps.
    void Dispose();

private:
    DependencyManager& _services;
    const ServicesSettings& _settings;
    Engine::SceneObject& _root;
    std::map<const WindowKind*, std::deque<Engine::Ref<BaseView>>> _pools;
    std::map<const WindowKind*, std::shared_ptr<BaseWindowModel>> _singleModels;
};

} // namespace Quarvel
