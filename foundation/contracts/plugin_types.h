// The outside services that the client reaches through plug-ins.
#pragma once

#include "engine/core/fields.h"

namespace Quarvel {

/// What a plug-in does.
enum class ProviderType { Social = 1, Analytic, Advertising, Notification, Sender };
ENUM_NAMES(ProviderType, Social, Analytic, Advertising, Notification, Sender);

/// Whose service it reaches. Engine: this program's own.
enum class PluginType { None, Engine, Amazon, Vantrel, Amplitude, AppsFlyer, Facebook, GooglePlay, Apple };
ENUM_NAMES(PluginType, None, Engine, Amazon, Vantrel, Amplitude, AppsFlyer, Facebook, GooglePlay, Apple);

} // namespace Quarvel
