#include "engine/graphics/driver_leaks.h"

#include <string_view>

#ifdef __SANITIZE_ADDRESS__
#include <dlfcn.h>
#include <link.h>
#include <sanitizer/lsan_interface.h>
#endif

namespace Engine {

#ifdef __SANITIZE_ADDRESS__

DriverStart::DriverStart() {
    __lsan_disable();
}

DriverStart::~DriverStart() {
    // What the driver keeps in its own variables would look lost once it is unloaded, so it stays.
    auto keepDriver = [](dl_phdr_info* library, std::size_t, void*) {
        const std::string_view name = library->dlpi_name;
        if (name.ends_with("_dri.so") || name.find("libgallium") != name.npos)
            dlopen(library->dlpi_name, RTLD_NOW | RTLD_NOLOAD | RTLD_NODELETE);
        return 0;
    };
    dl_iterate_phdr(keepDriver, nullptr);
    __lsan_enable();
}

#else

DriverStart::DriverStart() = default;
DriverStart::~DriverStart() = default;

#endif

} // namespace Engine
