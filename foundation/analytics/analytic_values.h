// The flat form in which events and log lines leave the program: values under names.
#pragma once

#include "engine/core/ordered_map.h"
#include "foundation/analytics/analytic_event.h"

namespace Quarvel {

using AnalyticValues = Engine::OrderedMap<std::string, AnalyticObject>;

/// A text as it is, an enum by its name, "True" and "False", none as the empty text; all else as JSON.
std::string ToText(const AnalyticObject& value);
/// Records leave their defaults out; a 0 or false that is the value itself is written.
std::string ToJson(const AnalyticObject& value);
std::string ToJson(const AnalyticValues& values);
/// An enum becomes the text of its name; all else stays.
AnalyticObject WithEnumAsName(const AnalyticObject& value);

} // namespace Quarvel
