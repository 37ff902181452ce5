// Where systems stand: a table of groups and their members, and the registry that makes the systems it names.
//
//     {"LogicGroup", {"DurationSystem", Place("HpSystem").After("WeaponAbilitySystem"), "AbilityGroup"}},
//
// Members run in the order of the table; what Before, After, First and Last ask comes first. A name that no
// class has, but that has a row of its own, is a plain group.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ecs/system.h"

namespace Engine {

struct Place {
    enum class End { None, First, Last };

    std::string_view Name;
    std::vector<std::string_view> Earlier; ///< members that run before this one
    std::vector<std::string_view> Later;   ///< members that run after it
    End At = End::None;

    Place(const char* name) : Name(name) {}
    template<class... Names>
    Place After(Names... names) && {
        (Earlier.push_back(names), ...);
        return std::move(*this);
    }
    template<class... Names>
    Place Before(Names... names) && {
        (Later.push_back(names), ...);
        return std::move(*this);
    }
    Place First() && {
        At = End::First;
        return std::move(*this);
    }
    Place Last() && {
        At = End::Last;
        return std::move(*this);
    }
};

struct GroupOrder {
    std::string_view Group;
    std::vector<Place> Members;
};

struct SystemOrder {
    std::string_view Namespace; ///< of the plain groups
    std::vector<GroupOrder> Groups;
};

/// The members as they run. Throws when the constraints form a circle.
std::vector<Place> Sort(std::vector<Place> members);

namespace SystemRegistry {

struct Entry {
    std::string Namespace;
    std::string Name;
    std::unique_ptr<System> (*Make)();
};

/// Every registered class, sorted by name.
const std::vector<Entry>& All();
const Entry* Find(std::string_view name);
bool Add(const std::string& fullName, std::unique_ptr<System> (*make)());

} // namespace SystemRegistry

/// Stands once in the .cpp of a system. The table of the order says where it runs.
#define REGISTER_SYSTEM(Class)                                                                               \
    [[maybe_unused]] static const bool Class##IsRegistered = ::Engine::SystemRegistry::Add(                  \
        ::Engine::TypeName<Class>(),                                                                         \
        []() -> std::unique_ptr<::Engine::System> { return std::make_unique<Class>(); })

} // namespace Engine
