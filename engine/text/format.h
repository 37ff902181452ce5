// Fills the placeholders of a text that is known only at run time, such as a translated one:
//
//     Format("{0} of {1:00}", {3, 7})   "3 of 07"
//
// After the colon stands F1, N0 or D2, or a picture such as 0.0# or +#;-#;0 (positive; negative; zero). {0,5}
// pads to a width, on the right when it is negative. Doubled braces are braces. The same in every language.
#pragma once

#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>
#include <variant>

namespace Engine::Text {

class FormatError : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

using Argument = std::variant<std::string, std::int64_t, double, float, bool>;

/// Throws FormatError for a missing argument and for a brace that stands alone.
std::string Format(std::string_view format, std::span<const Argument> arguments);
inline std::string Format(std::string_view format, std::initializer_list<Argument> arguments) {
    return Format(format, std::span(arguments.begin(), arguments.size()));
}

/// One value. Without a specifier: the shortest digits that read back, "True" and "False".
std::string ToText(const Argument& value, std::string_view specifier = {});

} // namespace Engine::Text
