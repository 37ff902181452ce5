// The container of one run of the client. It owns the services, finds them by their type, hands itself to
// whatever is injected, and ends them all in order when the client quits or reloads.
#pragma once

#include <map>

#include "engine/core/event.h"
#include "engine/scenes/scene_object.h"
#include "engine/tasks/task.h"

namespace Quarvel {

/// Something that lets go of all that it holds. It isn't destroyed by that, and may be used again.
class IDisposable {
public:
    virtual ~IDisposable() = default;
    virtual void Dispose() = 0;
};

/// Starts the client anew. The call returns at once; nothing is disposed before the end of the frame.
class IReloader {
public:
    virtual ~IReloader() = default;
    virtual void Reload() = 0;
};

class Injectable;

class DependencyManager final : public Engine::Referable {
public:
    DependencyManager() = default;
    /// Disposes, then frees what it owns, the latest first.
    ~DependencyManager() override;

    /// Makes an object that lives as long as the container, and binds it under its class.
    template<class T, class... Args>
    T& Make(Args&&... args) {
        return AddInjectObject(Keep(std::make_shared<T>(std::forward<Args>(args)...)));
    }
    template<class T>
    T& Keep(std::shared_ptr<T> object) {
        _owned.push_back(object);
        return *object;
    }
    /// Binds an object under T, which may be one of its interfaces.
    template<class T>
    T& AddInjectObject(T& object) {
        _bindings[&Engine::TypeName<std::remove_const_t<T>>()] = const_cast<std::remove_const_t<T>*>(&object);
        return object;
    }
    /// Throws when nothing is bound under T.
    template<class T>
    T& Resolve() const {
        return *static_cast<T*>(Find(Engine::TypeName<std::remove_const_t<T>>(), true));
    }
    template<class T>
    T* TryResolve() const {
        return static_cast<T*>(Find(Engine::TypeName<std::remove_const_t<T>>(), false));
    }

    /// Anything with a Dispose().
    template<class T>
    T& AddDisposebleObject(T& object, int priority) {
        OnDispose(priority, [&object] { object.Dispose(); });
        return object;
    }
    void OnDispose(int priority, std::function<void()> call) {
        _disposableObjects[priority].push_back(std::move(call));
    }
    void AddSceneObject(Engine::SceneObject& object, int priority) {
        _sceneObjects[priority].push_back(&object);
    }

    /// Drops the tasks, disposes from the highest priority down, then destroys the scene objects likewise.
    /// What fails is logged. The services can still be found afterwards: scene objects die at the end of the
    /// frame.
    void Dispose();

    void SetInject(Injectable& object);
    /// Every component here and below, also on inactive objects. What fails is logged.
    void SetInjectSceneObject(Engine::SceneObject& root);

    /// For work that must outlive the view that began it.
    Engine::TaskScope Tasks;

private:
    void* Find(const std::string& type, bool isNeeded) const;

    /// A type's name is kept once, so its address tells it.
    std::unordered_map<const std::string*, void*> _bindings;
    std::vector<std::shared_ptr<const void>> _owned;
    std::map<int, std::vector<std::function<void()>>, std::greater<>> _disposableObjects;
    std::map<int, std::vector<Engine::Ref<Engine::SceneObject>>, std::greater<>> _sceneObjects;
};

/// A scene component or a window's model, which can't be given its services by a constructor. Once it is
/// injected it asks for them where it needs them: Use<AudioService>().Play(...).
class Injectable {
public:
    virtual ~Injectable() = default;
    bool IsInjected() const { return static_cast<bool>(_services); }

protected:
    /// At each injection.
    virtual void OnInject() {}

    /// Throws before the injection.
    DependencyManager& Services() const { return *_services; }
    template<class T>
    T& Use() const {
        return _services->Resolve<T>();
    }
    /// Null when there is no such service, or before the injection.
    template<class T>
    T* TryUse() const {
        return _services ? _services->TryResolve<T>() : nullptr;
    }

private:
    friend class DependencyManager;
    Engine::Ref<DependencyManager> _services;
};

} // namespace Quarvel
