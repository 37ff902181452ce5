// The name of a type as text, with dots between its namespaces: "Quarvel.Gameplay.Core.Logic.HpSystem".
#pragma once

#include <string>
#include <typeinfo>

namespace Engine {

std::string TypeName(const std::type_info& type);

template<class T>
const std::string& TypeName() {
    static const std::string name = TypeName(typeid(T));
    return name;
}

} // namespace Engine
