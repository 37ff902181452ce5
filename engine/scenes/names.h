// Values that content names once and refers to as "$Ink" or "$Sun.Top": those of content/Theme.json, and the
// parameters of a template. README.md shows their use.
#pragma once

#include "engine/core/ordered_map.h"
#include "engine/json/json.h"

namespace Engine {

using NamedValues = OrderedMap<std::string, JsonText>;

/// The JSON text with values in place of their names. Those given hide the theme's. Throws for an unknown
/// name.
std::string ReplaceNames(std::string_view json, const NamedValues& given = {});

namespace Theme {

/// As JSON; nothing when the theme has no such name.
std::optional<std::string> Find(std::string_view name);

/// For code that needs a colour or a measure: Theme::Get<Color>("Sun.Top"). Throws when there is none.
template<class T>
T Get(std::string_view name) {
    return Json::Read<T>(ReplaceNames("\"$" + std::string(name) + '"'));
}

} // namespace Theme

} // namespace Engine
