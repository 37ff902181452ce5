// Changes to entities that are written down now and made later, in the same order.
//
// A command for an entity that is gone by then is skipped; the rest is played.
#pragma once

#include <memory>
#include <memory_resource>
#include <vector>

#include "engine/ecs/entity_manager.h"

namespace Engine {

class CommandBuffer {
public:
    explicit CommandBuffer(EntityManager& entities) : _entities(entities) {}
    CommandBuffer(const CommandBuffer&) = delete;
    ~CommandBuffer();

    /// The real handle, good to be stored at once; the entity gets its components when the buffer is played.
    Entity Create() { return _entities.Create(); }
    void Destroy(Entity entity);
    /// Adds the component, or sets it where it is there.
    template<class T>
    void Add(Entity entity, T value = {}) {
        Record(Action::Add, entity, ComponentTypeOf<T>(), &value);
    }
    template<class T>
    void Remove(Entity entity) {
        Record(Action::Remove, entity, ComponentTypeOf<T>(), nullptr);
    }
    /// Adds an element to the entity's buffer, which is made where it is missing.
    template<class T>
    void Append(Entity entity, T element) {
        Buffer<T> elements;
        elements.push_back(std::move(element));
        Record(Action::Append, entity, ComponentTypeOf<Buffer<T>>(), &elements);
    }
    template<class T>
    void SetEnabled(Entity entity, bool enabled) {
        static_assert(EnableableComponent<T>);
        Record(enabled ? Action::Enable : Action::Disable, entity, ComponentTypeOf<T>(), nullptr);
    }
    /// Switches the entity and its linked group off or on.
    void SetDisabled(Entity entity, bool disabled);

    void Play();
    bool IsEmpty() const { return _commands.empty(); }

private:
    enum class Action { Add, Remove, Append, Enable, Disable, Destroy, SwitchOff, SwitchOn };
    struct Command {
        Action What;
        Engine::Entity Entity;
        const ComponentType* Type;
        void* Value;
    };

    void Record(Action what, Entity entity, const ComponentType& type, void* value);
    void Do(const Command& command);
    void Forget();

    EntityManager& _entities;
    std::vector<Command> _commands;
    std::pmr::monotonic_buffer_resource _values;
};

} // namespace Engine
