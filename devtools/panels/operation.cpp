/*
 * Turns typed text into the JSON arguments of an operation, and keeps the list of operations that
 * a panel shows. Text that doesn't fit its type ends in an exception, whose message the caller can
 * display.
 */
#include "devtools/panels/operation.h"

#include "engine/core/parse_number.h"
#include "foundation/extensions/string_extensions.h"

namespace Quarvel {

using namespace Engine;
using StringExtensions::ToLower;

namespace {

template<class Number>
Number ParseWhole(const std::string& text) {
    if (auto number = ParseNumber<Number>(text)) return *number;
    throw std::invalid_argument(fmt::format("\"{0}\" is no number", text));
}

std::string ParseInteger(const std::string& text, const Type& type) {
    // The bits a 64-bit number has beyond the type. Shifting them out and back changes a number
    // that doesn't fit: for a signed type of one byte 127 survives, while 200 comes back as -56
    // and is refused. With 8 bytes nothing is shifted.
    const int spareBits = 64 - 8 * static_cast<int>(type.Size);
    auto fitting = [&](auto number) {
        if (number << spareBits >> spareBits != number) throw std::out_of_range(text + " is too large");
        return std::to_string(number);
    };
    return type.Signed ? fitting(ParseWhole<std::int64_t>(text)) : fitting(ParseWhole<std::uint64_t>(text));
}

} // namespace

bool IsConvertibleFromText(const Type& type) {
    return type.Shape == Shape::Bool || type.Shape == Shape::Integer || type.Shape == Shape::Float ||
           type.Shape == Shape::Text;
}

OperationArgument ConvertArgument(const std::string& text, const Type& type) {
    // Callers ask IsConvertibleFromText first; a shape that isn't handled here would end in the
    // last exception.
    if (type.Shape == Shape::Integer) return ParseInteger(text, type);
    if (type.Shape == Shape::Float) return Json::Write(ParseWhole<double>(text));
    if (type.Shape == Shape::Text) return Json::Write(text);
    std::string word = ToLower(text);
    if (type.Shape == Shape::Bool && (word == "true" || word == "false")) return word;
    throw std::invalid_argument(fmt::format("\"{0}\" is neither true nor false", text));
}

void OperationList::Add(std::string name, std::function<void()> function) {
    _operations.push_back({std::move(name), {}, [function](const auto&) { function(); }});
}

void OperationList::Add(Operation operation, const std::vector<const Type*>& types) {
    // The types come from the function's signature, the parameters from the caller's list. Call
    // reads one argument for each type, so with too few parameters it would read past the end.
    if (types.size() != operation.Parameters.size())
        throw std::logic_error(operation.Name + " must name each of its parameters");
    for (std::size_t i = 0; i < types.size(); i++)
        operation.Parameters[i].Type = types[i];
    _operations.push_back(std::move(operation));
}

std::vector<Operation> OperationList::Sorted() const {
    std::vector<Operation> sorted;
    // Names are compared exactly here but sorted without case: "Add" and "add" both stay, in the
    // order they were added.
    for (const Operation& operation : _operations)
        if (!std::ranges::count(sorted, operation.Name, &Operation::Name)) sorted.push_back(operation);
    std::ranges::stable_sort(sorted, {}, [](const Operation& operation) { return ToLower(operation.Name); });
    return sorted;
}

} // namespace Quarvel
