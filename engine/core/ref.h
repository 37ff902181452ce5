// References to things that may be gone by the time they are followed: scene objects, their components,
// assets. A field of this type can be authored: content names what it leads to.
#pragma once

#include <cstdint>
#include <stdexcept>

#include "engine/core/fields.h"
#include "engine/core/type_name.h"

namespace Engine {

class Referable;

namespace Detail {

/// Where a Ref finds its target. Later ones may get the same slot, with another version.
struct RefSlot {
    Referable* Target = nullptr;
    std::uint32_t Version = 0;
};

} // namespace Detail

/// Whatever a Ref can lead to. Main thread only.
class Referable {
public:
    Referable();
    Referable(const Referable&) = delete;
    Referable& operator=(const Referable&) = delete;
    virtual ~Referable();

    /// Who refers to a scene object may mean one of its components. Null behind the last.
    virtual Referable* Part(std::size_t /*index*/) { return nullptr; }

    struct Handle {
        std::uint32_t Index = 0;
        std::uint32_t Version = 0; ///< never 0 for something that existed
        bool operator==(const Handle&) const = default;
    };
    Handle Self() const { return _self; }
    /// Null once it is destroyed.
    static Referable* Find(Handle handle) {
        if (handle.Version == 0) return nullptr;
        const Detail::RefSlot& slot = _slots[handle.Index];
        return slot.Version == handle.Version ? slot.Target : nullptr;
    }

private:
    static const Detail::RefSlot* _slots; ///< by index
    Handle _self;
};

/// The target or its first part that is a T, which may be an interface.
template<class T>
T* As(Referable* target) {
    if (target == nullptr) return nullptr;
    if (auto* found = dynamic_cast<T*>(target)) return found;
    for (std::size_t i = 0; Referable* part = target->Part(i); i++) {
        if (auto* found = dynamic_cast<T*>(part)) return found;
    }
    return nullptr;
}

template<class T>
class Ref {
public:
    Ref() = default;
    Ref(T* target) : _target(target) {
        if constexpr (std::is_base_of_v<Referable, T>) {
            if (target) _handle = target->Self();
        } else {
            if (target) _handle = dynamic_cast<const Referable&>(*target).Self();
        }
    }

    /// Null when it leads nowhere, or its target is gone.
    T* Get() const { return Referable::Find(_handle) ? _target : nullptr; }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (T* target = Get()) return *target;
        throw std::logic_error("a reference to " + TypeName<T>() + " leads nowhere");
    }
    bool operator==(const Ref& other) const { return Get() == other.Get(); }

private:
    Referable::Handle _handle;
    T* _target = nullptr;
};

/// How code that doesn't know the type of a reference follows and turns it.
struct ReferenceType {
    Referable* (*Target)(const void* reference);
    /// False when the target is nothing that the reference may lead to.
    bool (*Lead)(void* reference, Referable* target);
    const std::string& (*TargetName)();
    // For references that say more than their target:
    void (*Copy)(const void* from, void* to) = nullptr;
    /// From its authored text; the holder is null in an asset. Gives what is wrong with the text, if
    /// anything.
    std::string (*Read)(void* reference, std::string_view text, Referable* holder) = nullptr;
};

namespace Detail {

template<class T>
Referable* TargetOf(const void* reference) {
    return dynamic_cast<Referable*>(static_cast<const Ref<T>*>(reference)->Get());
}
template<class T>
bool LeadTo(void* reference, Referable* target) {
    T* found = As<T>(target);
    *static_cast<Ref<T>*>(reference) = found;
    return found != nullptr;
}
template<class T>
inline constexpr ReferenceType ReferenceTypeOf{&TargetOf<T>, &LeadTo<T>, &TypeName<T>};

} // namespace Detail

template<class T>
struct Describe<Ref<T>> {
    static constexpr Type Make() {
        return {.Shape = Shape::Reference, .Size = sizeof(Ref<T>), .Reference = &Detail::ReferenceTypeOf<T>};
    }
};

} // namespace Engine
