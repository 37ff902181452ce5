// What a scene of the client carries, so that windows can show things in it: one root container, and a
// container for each type of model that it can show (the ship, the hero's stand).
#pragma once

#include <typeindex>

#include "client/elements/dependency_manager.h"

namespace Quarvel {

class BaseRootContainer : public Engine::SceneComponent, public Injectable, public IDisposable {
public:
    /// After the injection, and before the scene's containers can be bound.
    void Init() { OnIniting(); }
    /// Its own, or the first one that is active below it; else null.
    template<class T>
    T* GetSceneComponent() const {
        return Object().FindInTree<T>();
    }
    /// Disposes all that is below it.
    void Dispose() override;

protected:
    virtual void OnIniting() {}
};

/// A BaseSceneContainer, whatever it shows.
class SceneContainerBase : public Engine::SceneComponent, public Injectable, public IDisposable {
public:
    void Show();
    void Hide() { Object().SetActive(false); }
    void Dispose() override;

protected:
    virtual void OnIniting() {}
    virtual void OnBinding() {}
    /// False keeps the model.
    virtual bool OnUnbinding() { return true; }
    virtual void OnShowing() {}
    virtual void OnDisposing() {}

    Engine::DisposableList Disposables;
    Engine::TaskScope Tasks;
    void* _model = nullptr;

private:
    friend class SceneService;

    virtual std::type_index GetModelType() const = 0;
    void Bind(void* model);
    void Unbind(const void* model);
};

template<class T>
class BaseSceneContainer : public SceneContainerBase {
public:
    /// Null while none is bound.
    T* Model() const { return static_cast<T*>(_model); }

private:
    std::type_index GetModelType() const override { return typeid(T); }
};

} // namespace Quarvel
