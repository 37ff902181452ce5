// Finds the class for a type id among those that a template makes of the declared components.
#pragma once

#include <memory>
#include <stdexcept>

#include <fmt/format.h>

#include "engine/core/type_list.h"

namespace Quarvel {

template<class Base, template<class> class Made, class... Interfaces>
std::unique_ptr<Base> MakeComponent(int typeId, Engine::TypeList<Interfaces...>) {
    std::unique_ptr<Base> component;
    ((Interfaces::TypeId == typeId && (component = std::make_unique<Made<Interfaces>>())) || ...);
    if (!component) throw std::out_of_range(fmt::format("No creator for type = {0}", typeId));
    return component;
}

} // namespace Quarvel
