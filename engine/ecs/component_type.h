// What the world knows of a component type: its size and how to make, copy and destroy one.
// Any copyable struct is a component; nothing has to be registered.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <new>
#include <string>
#include <type_traits>
#include <typeinfo>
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
    void Apply(Entity& entity) const;
    /// Finds the handles in raw memory by the mark of their versions.
    void ApplyToBytes(void* memory, std::size_t size) const;

private:
    std::vector<std::pair<Entity, Entity>> _pairs;
};

/// How to handle the values of a type that is more than plain bytes.
struct ComponentOperations {
    void (*Copy)(void* to, const void* from);
    void (*Move)(void* to, void* from);
    void (*Destroy)(void* at);
    void (*Remap)(void* at, const EntityRemap& remap);
    void (*Append)(void* buffer,
                   void* elements); ///< buffers only: moves the elements of one to the end of another
};

struct ComponentType {
    std::uint32_t Id;
    std::string Name;
    std::size_t Size;
    std::size_t Align;
    bool IsTag;                            ///< no data: only its presence counts
    bool IsEnableable;                     ///< has a bit of its own that switches it off without removing it
    const ComponentOperations* Operations; ///< null for plain bytes

    void Copy(void* to, const void* from) const;
    void Move(void* to, void* from) const;
    void Destroy(void* at) const {
        if (Operations) Operations->Destroy(at);
    }
    void Remap(void* at, const EntityRemap& remap) const;
};

/// A component type is enableable when it says so: static constexpr bool Enableable = true;
template<class T>
concept EnableableComponent = requires {
    requires T::Enableable;
};

namespace Detail {

/// What the compiler knows of a type, as plain data: every file that touches a component compiles it anew.
struct ComponentTraits {
    const std::type_info* Info;
    std::size_t Size;
    std::size_t Align;
    bool IsTag;
    bool IsEnableable;
    const ComponentOperations* Operations;
    const ComponentType* Type = nullptr; ///< made when it is first asked for
};
const ComponentType& MakeComponentType(ComponentTraits& traits);

template<class T>
inline constexpr bool BringsRemap = requires(T value, const EntityRemap& remap) {
    value.RemapEntities(remap);
};
template<class T>
inline constexpr bool IsPlainBytes = std::is_trivially_copyable_v<T> && !BringsRemap<T>;

template<class T>
struct ElementOf {
    using Type = void;
};
template<class T>
struct ElementOf<Buffer<T>> {
    using Type = T;
};

/// A component that keeps entities behind a pointer brings its own RemapEntities(const EntityRemap&).
template<class T>
void RemapComponent(void* at, const EntityRemap& remap) {
    T& value = *static_cast<T*>(at);
    using Element = typename ElementOf<T>::Type;
    if constexpr (BringsRemap<T>) {
        value.RemapEntities(remap);
    } else if constexpr (std::is_void_v<Element>) {
        remap.ApplyToBytes(at, sizeof(T));
    } else if constexpr (IsPlainBytes<Element>) {
        remap.ApplyToBytes(value.data(), value.size() * sizeof(Element));
    } else {
        for (Element& element : value)
            RemapComponent<Element>(&element, remap);
    }
}

template<class T>
void AppendElements(void* buffer, void* elements) {
    for (auto& element : *static_cast<T*>(elements))
        static_cast<T*>(buffer)->push_back(std::move(element));
}

template<class T>
constexpr auto AppendOf() -> void (*)(void*, void*) {
    if constexpr (std::is_void_v<typename ElementOf<T>::Type>)
        return nullptr;
    else
        return &AppendElements<T>;
}

template<class T>
inline constexpr ComponentOperations OperationsOf = {
    [](void* to, const void* from) { new (to) T(*static_cast<const T*>(from)); },
    [](void* to, void* from) { new (to) T(std::move(*static_cast<T*>(from))); },
    [](void* at) { static_cast<T*>(at)->~T(); },
    &RemapComponent<T>,
    AppendOf<T>(),
};

template<class T>
constexpr const ComponentOperations* FindOperations() {
    if constexpr (IsPlainBytes<T>)
        return nullptr;
    else
        return &OperationsOf<T>;
}

template<class T>
inline constinit ComponentTraits TraitsOf{
    &typeid(T), sizeof(T), alignof(T), std::is_empty_v<T>, EnableableComponent<T>, FindOperations<T>()};

} // namespace Detail

template<class T>
const ComponentType& ComponentTypeOf() {
    static_assert(std::is_copy_constructible_v<T>, "templates are instantiated by copying their components");
    Detail::ComponentTraits& traits = Detail::TraitsOf<std::remove_const_t<T>>;
    return traits.Type ? *traits.Type : Detail::MakeComponentType(traits);
}

} // namespace Engine
