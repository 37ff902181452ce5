/*
 * Records changes to entities and makes them later, in order. Record moves a component's value
 * into the buffer's own memory, Play runs the commands through Do, and Forget destroys the values
 * and empties the buffer for reuse.
 */
#include "engine/ecs/command_buffer.h"

#include "engine/core/log.h"

namespace Engine {

CommandBuffer::~CommandBuffer() {
    Forget();
}

void CommandBuffer::Destroy(Entity entity) {
    _commands.push_back({Action::Destroy, entity, nullptr, nullptr});
}

void CommandBuffer::SetDisabled(Entity entity, bool disabled) {
    _commands.push_back({disabled ? Action::SwitchOff : Action::SwitchOn, entity, nullptr, nullptr});
}

void CommandBuffer::Record(Action what, Entity entity, const ComponentType& type, void* value) {
    void* kept = nullptr;
    if (value != nullptr) {
        kept = _values.allocate(type.Size, type.Align);
        type.Move(kept, value);
    }
    _commands.push_back({what, entity, &type, kept});
}

void CommandBuffer::Play() {
    for (std::size_t i = 0; i < _commands.size(); i++) {
        // A command that throws a standard exception is logged, and the ones after it still run.
        Log::Guard([&] { Do(_commands[i]); });
    }
    Forget();
}

void CommandBuffer::Do(const Command& command) {
    Entity entity = command.Entity;
    // Checked at each command's turn, so the effects of earlier commands in the same buffer count.
    if (!_entities.Exists(entity)) return;
    switch (command.What) {
    case Action::Add:
        _entities.AddRaw(entity, *command.Type, command.Value);
        break;
    case Action::Remove:
        _entities.RemoveRaw(entity, *command.Type);
        break;
    case Action::Append:
        // The value is itself a buffer with one element: it is appended to the entity's buffer, or
        // becomes the first content where there is none.
        if (void* buffer = _entities.FindRaw(entity, *command.Type))
            command.Type->Operations->Append(buffer, command.Value);
        else
            _entities.AddRaw(entity, *command.Type, command.Value);
        break;
    case Action::Enable:
        _entities.SetEnabledRaw(entity, *command.Type, true);
        break;
    case Action::Disable:
        _entities.SetEnabledRaw(entity, *command.Type, false);
        break;
    case Action::Destroy:
        _entities.Destroy(entity);
        break;
    case Action::SwitchOff:
        _entities.SetDisabled(entity, true);
        break;
    case Action::SwitchOn:
        _entities.SetDisabled(entity, false);
        break;
    }
}

void CommandBuffer::Forget() {
    for (const Command& command : _commands) {
        // Releasing the memory runs no destructors, so this must come first. Values of played
        // commands are still owned here too.
        if (command.Value != nullptr) command.Type->Destroy(command.Value);
    }
    _commands.clear();
    _values.release();
}

} // namespace Engine
