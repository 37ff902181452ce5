// The types that content can name: scene components and assets.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/core/ref.h"
#include "engine/scenes/actions.h"

namespace Engine {

struct ContentType {
    std::string Name; ///< of the class, without its namespace
    std::unique_ptr<Referable> (*Make)();
    const Type* Fields;
    void* (*FieldsIn)(Referable& object);
    const ActionTable* Actions = nullptr;
    std::size_t Number = Count++; ///< of its kind

    static inline std::size_t Count = 0;
};

namespace Detail {

struct NoFields {
    FIELDS(NoFields);
};

template<class T>
ContentType MakeContentType() {
    const std::string& name = TypeName<T>();
    ContentType type{name.substr(name.rfind('.') + 1),
                     []() -> std::unique_ptr<Referable> { return std::make_unique<T>(); }, &TypeOf<NoFields>,
                     [](Referable& object) -> void* { return &object; }};
    if constexpr (requires { typename T::RecordType; }) {
        type.Fields = &TypeOf<typename T::RecordType>;
        type.FieldsIn = [](Referable& object) -> void* {
            return static_cast<typename T::RecordType*>(&static_cast<T&>(object));
        };
    }
    if constexpr (requires { T::DescribeActions(); }) type.Actions = &T::DescribeActions();
    return type;
}

} // namespace Detail

template<class T>
const ContentType& ContentTypeOf() {
    static const ContentType type = Detail::MakeContentType<T>();
    return type;
}

namespace ContentTypes {

bool Add(const ContentType& type);
const ContentType* Find(std::string_view name);

} // namespace ContentTypes

/// Stands once in the .cpp of a scene component or an asset that content may name.
#define REGISTER_CONTENT(Class)                                                                              \
    [[maybe_unused]] static const bool Class##IsRegistered =                                                 \
        ::Engine::ContentTypes::Add(::Engine::ContentTypeOf<Class>())

} // namespace Engine
