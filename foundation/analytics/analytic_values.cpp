/*
 * Turns values into text or JSON by the type they carry, with an empty value as "" or null. ToText
 * falls back on ToJson for whatever has no plainer form.
 */
#include "foundation/analytics/analytic_values.h"

#include "engine/json/json.h"
#include "engine/json/scalars.h"

namespace Quarvel {

std::string ToText(const AnalyticObject& value) {
    if (!value.Value) return "";
    // Bools and strings must be caught before ToJson, which would give true and a text in quotes.
    if (const auto* truth = value.As<bool>()) return *truth ? "True" : "False";
    if (const auto* text = value.As<std::string>()) return *text;
    if (value.Type->Shape != Engine::Shape::Enum || !value.Type->Enum) return ToJson(value);
    // The bytes are copied into an integer of the enum's own type, then widened for the lookup.
    return Engine::Json::WithInteger(*value.Type, [&](auto number) {
        std::memcpy(&number, value.Value.get(), sizeof number);
        return Engine::EnumText(value.Type->Enum(), static_cast<std::int64_t>(number));
    });
}

std::string ToJson(const AnalyticObject& value) {
    if (!value.Value) return "null";
    return Engine::Json::Write(*value.Type, value.Value.get(), Engine::Json::Defaults::LeaveOut);
}

std::string ToJson(const AnalyticValues& values) {
    Engine::OrderedMap<std::string, Engine::JsonText> members;
    for (const auto& [name, value] : values)
        members[name].Text = ToJson(value);
    return Engine::Json::Write(members);
}

AnalyticObject WithEnumAsName(const AnalyticObject& value) {
    // An empty value has no Type, so Value is tested first.
    return value.Value && value.Type->Shape == Engine::Shape::Enum ? AnalyticObject(ToText(value)) : value;
}

} // namespace Quarvel
