/*
 * Attaches models to a scene's containers and detaches them, calling the derived class's hooks
 * around each change.
 */
#include "client/gui/scene_container.h"

#include "client/elements/base_element.h"

namespace Quarvel {

void BaseRootContainer::Dispose() {
    DisposeTree(Object(), this);
}

void SceneContainerBase::Show() {
    Object().SetActive(true);
    OnShowing();
}

void SceneContainerBase::Bind(void* model) {
    if (_model) Unbind(_model);
    _model = model;
    OnBinding();
}

void SceneContainerBase::Unbind(const void* model) {
    // A model that has been replaced already is ignored, so a window that closes late can't detach
    // its successor's model.
    if (model == _model && OnUnbinding()) _model = nullptr;
}

void SceneContainerBase::Dispose() {
    OnUnbinding();
    _model = nullptr;
    Tasks.Clear();
    Disposables.Dispose();
    OnDisposing();
}

} // namespace Quarvel
