// A component gives a scene object its behaviour. A new one costs a file pair: the class, with FIELDS for
// what is authored, and REGISTER_CONTENT in its .cpp.
#pragma once

#include "engine/scenes/content_type.h"

namespace Engine {

class Baker;
class SceneObject;

/// Components come to life in a scene only: those of a template are data. An exception that leaves a callback
/// is logged.
class SceneComponent : public Referable {
public:
    SceneObject& Object() const { return *_object; }
    const ContentType& TypeInfo() const { return *_type; }
    /// The component as a T, which may be an interface, or null. That is found out once for each type.
    template<class T>
    T* As();

    /// The component's own switch.
    bool IsEnabled() const { return _isEnabled; }
    void SetEnabled(bool enabled);
    /// Switched on, on an active object of a scene.
    bool IsRunning() const { return _isRunning; }

    /// Writes what the object is in the entity world, when the sub-scene that it belongs to is loaded. Called
    /// for every component, switched off or on an inactive object too.
    virtual void Bake(Baker& /*baker*/) {}

protected:
    /// Once, when the object is active in a scene for the first time, also while the component is switched
    /// off.
    virtual void OnCreate() {}
    virtual void OnEnable() {}
    /// Once, before the first of the updates below.
    virtual void OnStart() {}
    // Where nobody overrides them, these strike the component off the loop's list: what has nothing to do
    // costs nothing.
    virtual void OnFixedUpdate() { _idleRounds |= 1; }
    virtual void OnUpdate() { _idleRounds |= 2; }
    virtual void OnLateUpdate() { _idleRounds |= 4; }
    virtual void OnDisable() {}
    /// Its own object has got another parent, or another place among its siblings.
    virtual void OnMoved() {}
    /// Only after OnCreate.
    virtual void OnDestroy() {}

private:
    friend class SceneObject;
    friend class SceneLoop;

    /// Tells the component what has become of it since the last time.
    void Refresh();
    void Stop();

    SceneObject* _object = nullptr;
    const ContentType* _type = nullptr;
    bool _isEnabled = true;
    bool _isCreated = false;
    bool _isDestroyed = false;
    bool _isRunning = false;
    bool _isStarted = false;
    /// Of the loop, a bit each: those whose list it is on, and those in which it has nothing to do.
    std::uint8_t _rounds = 0, _idleRounds = 0;
};

template<class T>
T* SceneComponent::As() {
    if constexpr (std::is_same_v<T, SceneComponent>) return this;
    enum : char { Unknown, No, Yes };
    static auto& answers = *new std::vector<char>; // by the number of the type; never destroyed, as scenes
    const std::size_t type = _type->Number;
    if (type >= answers.size()) answers.resize(ContentType::Count);
    if (answers[type] == Unknown) answers[type] = dynamic_cast<T*>(this) ? Yes : No;
    if (answers[type] == No) return nullptr;
    if constexpr (std::is_base_of_v<SceneComponent, T>)
        return static_cast<T*>(this);
    else
        return dynamic_cast<T*>(this);
}

} // namespace Engine
