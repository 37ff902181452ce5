// What the world knows of a component type: its size and how to make, copy and destroy one.
// Any copyable struct is a component; nothing has to be registered.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <iterator>
#include <new>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/core/type_name.h"
#include "engine/ecs/entity.h"

namespace Engine {

/// A list of elements that belongs to an entity, itself a component:
/// Get<Buffer<Wound>>(entity).push_back(...).
template<class T>
struct Buffer : std::vector<T> {
    using std::vector<T>::vector;
};

/// Turns references to the parts of a template into references to the parts of its copy.
class EntityRemap {
public:
    void Add(Entity from, Entity to) { _pairs.emplace_back(from, to); }
    void Apply(Entity& entity) const {
        for (auto& [from, to] : _pairs) {
            if (entity == from) {
                entity = to;
                return;
            }
        }
    }
    /// Finds the handles in raw memory by the mark of their versions.
    void ApplyToBytes(void* memory, std::size_t size) const {
        for (std::size_t at = 0; at + sizeof(Entity) <= size; at += alignof(Entity)) {
            Entity entity;
            std::memcpy(&entity, static_cast<std::byte*>(memory) + at, sizeof(Entity));
            if ((entity.Version & 0xFF000000) != Entity::VersionMark) continue;
            Apply(entity);
            std::memcpy(static_cast<std::byte*>(memory) + at, &entity, sizeof(Entity));
        }
    }

private:
    std::vector<std::pair<Entity, Entity>> _pairs;
};

struct ComponentType {
    std::uint32_t Id;
    std::string Name;
    std::size_t Size;
    std::size_t Align;
    bool IsTag;        ///< no data: only its presence counts
    bool IsEnableable; ///< has a bit of its own that switches it off without removing it
    void (*Copy)(void* to, const void* from);
    void (*Move)(void* to, void* from);
    void (*Destroy)(void* at);
    void (*Remap)(void* at, const EntityRemap& remap);
    void (*Append)(void* buffer,
                   void* elements); ///< buffers only: moves the elements of one to the end of another
};

/// A component type is enableable when it says so: static constexpr bool Enableable = true;
template<class T>
concept EnableableComponent = requires {
    requires T::Enableable;
};

namespace Detail {

std::uint32_t NextComponentTypeId();

template<class T>
struct IsBuffer : std::false_type {};
template<class T>
struct IsBuffer<Buffer<T>> : std::true_type {};

/// A component that keeps entities behind a pointer brings its own RemapEntities(const EntityRemap&).
template<class T>
void RemapComponent(void* at, const EntityRemap& remap) {
    T& value = *static_cast<T*>(at);
    if constexpr (requires { value.RemapEntities(remap); }) {
        value.RemapEntities(remap);
    } else if constexpr (IsBuffer<T>::value) {
        for (auto& element : value)
            RemapComponent<std::remove_reference_t<decltype(element)>>(&element, remap);
    } else {
        remap.ApplyToBytes(at, sizeof(T));
    }
}

template<class T>
ComponentType MakeComponentType() {
    static_assert(std::is_copy_constructible_v<T>, "templates are instantiated by copying their components");
    ComponentType type{NextComponentTypeId(),
                       TypeName<T>(),
                       sizeof(T),
                       alignof(T),
                       std::is_empty_v<T>,
                       EnableableComponent<T>,
                       nullptr,
                       nullptr,
                       nullptr,
                       &RemapComponent<T>,
                       nullptr};
    type.Copy = [](void* to, const void* from) { new (to) T(*static_cast<const T*>(from)); };
    type.Move = [](void* to, void* from) { new (to) T(std::move(*static_cast<T*>(from))); };
    type.Destroy = [](void* at) { static_cast<T*>(at)->~T(); };
    if constexpr (IsBuffer<T>::value) {
        type.Append = [](void* buffer, void* elements) {
            T& to = *static_cast<T*>(buffer);
            T& from = *static_cast<T*>(elements);
            to.insert(to.end(), std::move_iterator(from.begin()), std::move_iterator(from.end()));
        };
    }
    return type;
}

} // namespace Detail

template<class T>
const ComponentType& ComponentTypeOf() {
    static const ComponentType type = Detail::MakeComponentType<std::remove_const_t<T>>();
    return type;
}

} // namespace Engine
