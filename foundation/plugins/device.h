// What plug-ins tell of the machine that they run on.
#pragma once

#include <string>

#include "engine/preferences/preferences.h"

namespace Quarvel::Device {

std::string OperatingSystem();
std::string Model();
/// 128 random bits, drawn at the first call and kept under the key. Throws when they can't be kept.
std::string KeptId(Engine::Preferences& preferences, const std::string& key);

} // namespace Quarvel::Device
