// A record says its fields once, on its last line, and everything that reads, writes or shows records (JSON,
// settings, scene components) walks the table that this makes, with ordinary code:
//
//     struct Perk {
//         int Id = 0;
//         std::vector<float> Values;
//         FIELDS(Perk, Id, Values);
//     };
//
// FIELDS_OF(Hero, Unit, Skin) puts the fields of the base record Unit first. In place of a plain name may
// stand:
//     FIELD_WAS(Mode, "GameMode")       a member that is also read under an older key
//     FIELD_AS(Info.Type, "info_type")  a member (of a member) under a key of its own
//     FIELD_COMPUTED(Total)             a const function without arguments: written, ignored on reading
//
// Enums get names with ENUM_NAMES, see below. A type that is none of these says how it is written with
// WrittenAs.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include <glm/gtc/quaternion.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

#include "engine/core/function_ref.h"

namespace Engine {

enum class Shape {
    Bool,
    Integer,
    Float,
    Text,
    Bytes,    // std::vector<std::uint8_t>
    Enum,     // an integer that may have names
    Record,   // named fields
    List,     // elements in order
    Map,      // elements under keys, which are texts, integers or enums
    Optional, // one element or none: std::optional, std::unique_ptr, std::shared_ptr
    Wrapped,  // written as its element
    AnyJson,  // a JsonText
    Reference // a Ref of engine/core/ref.h: authored as text that names what it leads to
};

struct Record;
struct EnumTable;
struct ReferenceType;

/// How values of one type are reached by code that doesn't know the type. One constant for each type:
/// TypeOf<T>.
struct Type {
    Engine::Shape Shape;
    bool Signed = false;          // integers and enums
    std::uint32_t Size = 0;       // in bytes
    std::uint32_t FixedCount = 0; // of lists that always have the same number of elements
    const Engine::Record& (*Record)() = nullptr;
    const EnumTable& (*Enum)() = nullptr;
    const ReferenceType* Reference = nullptr;

    // Whatever holds elements (from List on):
    using Visitor = FunctionRef<void(const void* key, const void* element)>;
    using Filler = FunctionRef<void(void* value)>;
    const Type* Key = nullptr;
    const Type* Element = nullptr;
    /// Visits the elements in the order in which they are written. The key is null except in maps.
    void (*Each)(const void* holder, Visitor visit) = nullptr;
    void (*Clear)(void* holder) = nullptr;
    /// Adds one element, which the caller fills in; false when there is no room for it.
    bool (*Add)(void* holder, Filler fillKey, Filler fillElement) = nullptr;
};

struct Field {
    std::string_view Name;
    std::size_t Offset;
    const Engine::Type* Type;
    std::string_view Key = {};    // as written; in a declaration: empty when it follows from the name
    std::string_view OldKey = {}; // is read too
    using Visitor = FunctionRef<void(const void* value)>;
    void (*Compute)(const void* record, Visitor visit) = nullptr; // of computed fields, which have no offset

    const void* In(const void* record) const { return static_cast<const char*>(record) + Offset; }
    void* In(void* record) const { return static_cast<char*>(record) + Offset; }
};

/// MaxHp is written as "MaxHp", "max_hp" or "_maxHp".
enum class KeyStyle { MemberName, SnakeCase, PrivateField };

/// A record family with keys of another style says so once, in its namespace, before its records:
///     constexpr Engine::KeyStyle KeysOf(const void*) { return Engine::KeyStyle::SnakeCase; }
/// With a common base of the records in place of void, it holds for those derived from it.
constexpr KeyStyle KeysOf(...) {
    return KeyStyle::MemberName;
}

/// The fields of a record type in declaration order, those of its base first.
struct Record {
    std::string_view Name;
    std::vector<Field> Fields;

    struct BaseRecord {
        const Record* Fields = nullptr;
        std::size_t Offset = 0;
    };
    Record(std::string_view name, KeyStyle keys, std::span<const Field> fields, BaseRecord base);
    /// The field that has this key now or had it once, or null. `expected` is the index to look at first.
    const Field* Find(std::string_view key, std::size_t expected = 0) const;

private:
    std::deque<std::string> _keys; // a deque, since Fields points into its texts
};

/// "MatchFinish" becomes "match_finish", "MVPId" "mvp_id", "_Value1" "value1".
std::string SnakeCase(std::string_view name);

/// Copies all that the fields of a type hold. Each reference in the copy is handed to `turn`, which may lead
/// it elsewhere.
void CopyValue(const Type& type, const void* from, void* to,
               FunctionRef<void(const ReferenceType& type, void* reference)> turn);

/// A piece of JSON of any kind, kept as its text.
struct JsonText {
    std::string Text = "null";
    bool operator==(const JsonText&) const = default;
};

/// The extension point for types of other modules: an asset reference is written as its path, a scene object
/// as its place in the tree, anything at all as JsonText. Specialise it with
///     using Form = std::string;                             any type that has a TypeOf
///     static Form Save(const Asset& value);
///     static void Load(const Form& form, Asset& value);     throws for a form that means nothing
template<class T>
struct WrittenAs;

/// Describes T; partial specialisations in fields_types.h cover the standard containers.
template<class T>
struct Describe;

template<class T>
inline constexpr Type TypeOf = Describe<T>::Make();

struct EnumName {
    std::int64_t Value;
    std::string_view Name;
};

struct EnumTable {
    std::span<const EnumName> Names;
    bool WrittenAsText = false; // in snake case
    std::string_view Find(std::int64_t value) const;
    /// Finds a name as it is spelt or in snake case.
    const EnumName* Find(std::string_view name) const;
};

/// The name of an enum's value, or its number when it has none.
std::string EnumText(const EnumTable& table, std::int64_t value);
template<class E>
requires std::is_enum_v<E> std::string EnumText(E value) {
    return EnumText(DescribeEnum(value), static_cast<std::int64_t>(value));
}

} // namespace Engine

// ENUM_NAMES(Team, Unknown, Team1) stands after the enum, in a class as a friend, and names the values, which
// are written as integers. ENUM_WRITTEN_AS_NAMES has them written as names in snake case instead.
#define ENUM_NAMES(Type, ...) ENGINE_ENUM(Type, false, __VA_ARGS__)
#define ENUM_WRITTEN_AS_NAMES(Type, ...) ENGINE_ENUM(Type, true, __VA_ARGS__)

#define FIELDS(Type, ...) ENGINE_FIELDS(Type, ENGINE_NO_BASE, __VA_ARGS__)
#define FIELDS_OF(Type, Base, ...) ENGINE_FIELDS(Type, (::Engine::BaseOf<Described, Base>()), __VA_ARGS__)

#define FIELD_WAS(Member, OldKey) (ENGINE_MEMBER, Member, #Member, {}, OldKey)
#define FIELD_AS(Member, Key) (ENGINE_MEMBER, Member, #Member, Key)
#define FIELD_COMPUTED(Function) (ENGINE_COMPUTED, Function, #Function)

#include "engine/core/fields_macros.h" // IWYU pragma: export
#include "engine/core/fields_types.h"  // IWYU pragma: export
