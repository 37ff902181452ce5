// Records as JSON text and back, for every type that engine/core/fields.h describes.
//
// The text is hashed and compared with a peer's, so it is a contract: no white space, fields in declaration
// order, the shortest digits that read back exactly. A text field that is empty counts as its default.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/core/fields.h"

namespace Engine::Json {

/// Tells where a text is malformed, or which value doesn't fit its field.
class Error : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// LeaveOut skips fields that hold 0, false, an empty text or nothing. Records, lists and maps are written
/// even when empty, and so is an optional that holds 0.
enum class Defaults { Write, LeaveOut };

std::string Write(const Type& type, const void* value, Defaults defaults = Defaults::Write);

/// The same text on many lines, for people to read.
std::string Indented(std::string_view text);

/// What reading authored content needs beyond the text itself.
class Context {
public:
    virtual ~Context() = default;
    /// Makes the reference lead to what the text names.
    virtual void Follow(std::string_view text, const ReferenceType& type, void* reference) = 0;
    /// Hears of each key that has no field, with its place in the text.
    virtual void OnUnknownKey(const std::string& place) = 0;
};

/// Fills in what the text says. Fields that it doesn't name keep their values, keys without a field are
/// skipped.
void Read(std::string_view text, const Type& type, void* value, Context* context = nullptr);

template<class T>
std::string Write(const T& value, Defaults defaults = Defaults::Write) {
    return Write(TypeOf<T>, &value, defaults);
}
template<class T>
T Read(std::string_view text) {
    T value{};
    Read(text, TypeOf<T>, &value);
    return value;
}

} // namespace Engine::Json
