/*
 * Defines a named asset base that can't be copied and a pointer wrapper that compares by address.
 * The wrapper never deletes its target, so something else must own it, and dereferencing needs a
 * non-null target.
 */
#pragma once
#include "engine/core/fields.h"
#include <string>
namespace Engine {
struct Asset {
    Asset() = default;
    Asset(const Asset&) = delete;
    std::string Name;
    virtual ~Asset() = default;
};
template<class T>
class Ref {
public:
    Ref() = default;
    Ref(T* target) : _target(target) {}
    T* Get() const { return _target; }
    explicit operator bool() const { return _target; }
    T* operator->() const { return _target; }
    T& operator*() const { return *_target; }
    bool operator==(const Ref& other) const { return Get() == other.Get(); }
    FIELDS(Ref);

private:
    T* _target = nullptr;
};
} // namespace Engine
