// What the program runs on. Some services behave differently on phones.
#pragma once

#include "engine/core/fields.h"

namespace Engine {

enum class Platform { Linux, Windows, Android, IOS };
ENUM_NAMES(Platform, Linux, Windows, Android, IOS);

constexpr Platform RunningPlatform = Platform::Linux;

} // namespace Engine
