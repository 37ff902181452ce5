/*
 * Demangles a type's name and puts dots for "::".
 */
#include "engine/core/type_name.h"

#include <cstdlib>
#include <memory>

#include <cxxabi.h>

namespace Engine {

std::string TypeName(const std::type_info& type) {
    int status = 0;
    // The demangler allocates with malloc, hence free; if it fails, the raw name is used.
    std::unique_ptr<char, decltype(&std::free)> text(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), &std::free);
    std::string name = text ? text.get() : type.name();
    for (std::size_t at = name.find("::"); at != std::string::npos; at = name.find("::", at)) {
        name.replace(at, 2, ".");
    }
    return name;
}

} // namespace Engine
