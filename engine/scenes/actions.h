// The operations of a component that content may call by name, said once beside its FIELDS:
//
//     void Close();
//     void ShowPage(int page);
//     ACTIONS(Book, Close, ShowPage);
//
// Each takes one plain argument at most, and what it returns is dropped. ACTIONS_OF(Atlas, Book, Zoom) keeps
// those of a base. A field of the type Call (call.h) holds such a call.
#pragma once

#include "engine/core/ref.h"
#include "engine/json/json.h"

namespace Engine {

struct Action {
    std::string_view Name;
    /// Reads the argument, which is JSON, and throws when it doesn't fit. Without a target that is all.
    void (*Run)(Referable* target, std::string_view argument);
    bool HasArgument;
};

struct ActionTable {
    std::span<const Action> Actions;
    const ActionTable* Base = nullptr;

    /// Null when there is none of that name.
    const Action* Find(std::string_view name) const;
};

namespace Detail {

template<class T, auto Operation, class Result, class Owner, class... Argument>
constexpr Action MakeAction(std::string_view name, Result (Owner::*)(Argument...)) {
    static_assert(sizeof...(Argument) <= 1, "An action takes one argument at most.");
    auto run = [](Referable* target, [[maybe_unused]] std::string_view argument) {
        [target](auto... value) {
            if (target) (static_cast<T*>(target)->*Operation)(value...);
        }(Json::Read<std::conditional_t<std::is_same_v<Argument, std::string_view>, std::string,
                                        std::decay_t<Argument>>>(argument)...);
    };
    return {name, run, sizeof...(Argument) == 1};
}

} // namespace Detail

} // namespace Engine

#define ACTIONS(Type, ...) ENGINE_ACTIONS(Type, nullptr, __VA_ARGS__)
#define ACTIONS_OF(Type, Base, ...) ENGINE_ACTIONS(Type, &Base::DescribeActions(), __VA_ARGS__)

#define ENGINE_ACTION(Type, Operation)                                                                       \
    ::Engine::Detail::MakeAction<Type, &Type::Operation>(#Operation, &Type::Operation)
#define ENGINE_ACTIONS(Type, BaseTable, ...)                                                                 \
public:                                                                                                      \
    template<class Described = Type>                                                                         \
    static const ::Engine::ActionTable& DescribeActions() {                                                  \
        static constexpr ::Engine::Action actions[] = {ENGINE_EACH(ENGINE_ACTION, Described, __VA_ARGS__)};  \
        static const ::Engine::ActionTable table{actions, BaseTable};                                        \
        return table;                                                                                        \
    }                                                                                                        \
    static_assert(true)
