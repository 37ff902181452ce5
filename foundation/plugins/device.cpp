/*
 * Reads the system's name and the machine's model from Linux, and keeps a random id in the
 * preferences.
 */
#include "foundation/plugins/device.h"

#include <fstream>
#include <random>
#include <stdexcept>

#include <fmt/format.h>
#include <sys/utsname.h>

namespace Quarvel {

std::string Device::OperatingSystem() {
    // Zeroed first, so that the texts are empty if the call fails.
    utsname system{};
    uname(&system);
    return fmt::format("{0} {1} {2}", system.sysname, system.release, system.machine);
}

std::string Device::Model() {
    std::ifstream file("/sys/devices/virtual/dmi/id/product_name");
    std::string model;
    // A missing file fails the read too and gives "PC".
    return std::getline(file, model) && !model.empty() ? model : "PC";
}

std::string Device::KeptId(Engine::Preferences& preferences, const std::string& key) {
    // An empty kept value counts as none. Each of the four draws fills eight hex digits, with
    // leading zeros, so the id has 32.
    if (preferences.Get(key).value_or("").empty()) {
        std::random_device random;
        preferences.Set(key,
                        fmt::format("{0:08x}{1:08x}{2:08x}{3:08x}", random(), random(), random(), random()));
    }
    // Flushed at every call, so an id that couldn't be written earlier isn't handed out until it
    // is.
    if (!preferences.Flush()) throw std::runtime_error("the preferences can't be written");
    return *preferences.Get(key);
}

} // namespace Quarvel
