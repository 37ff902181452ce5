/*
 * Fills a value in memory from JSON text, led by the Type that describes it. Document parses the
 * whole text first and refuses it if it is malformed or nested too deeply; Reader then walks the
 * result, and its Read calls itself through the helpers for records, lists, maps, optionals and
 * wrapped values. Values are stored as the walk goes on, so an Error halfway leaves the earlier
 * ones changed. The optional Context resolves references, permits lists of flags and hears of
 * unknown keys, and a chain of Places gives error messages their path.
 */
#include <charconv>

#include <fmt/format.h>
#include <rapidjson/document.h>
#include <rapidjson/error/en.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include "engine/core/base64.h"
#include "engine/json/json.h"
#include "engine/json/scalars.h"

namespace Engine::Json {

namespace {

using Value = rapidjson::Value;

/// A short text can describe many large elements; this bounds their bytes.
constexpr std::size_t MaxElementBytes = 512 << 20;

/// Refuses deep nesting while it parses: all code behind it may then be recursive.
class Document : public rapidjson::Document {
public:
    // The text needs no terminating zero, and a byte order mark at its start is skipped. Full
    // precision makes numbers read back exactly, and bad UTF-8 is an error.
    explicit Document(std::string_view text) {
        constexpr unsigned flags = rapidjson::kParseIterativeFlag | rapidjson::kParseFullPrecisionFlag |
                                   rapidjson::kParseValidateEncodingFlag;
        rapidjson::MemoryStream memory(text.data(), text.size());
        rapidjson::EncodedInputStream<rapidjson::UTF8<>, rapidjson::MemoryStream> stream(memory);
        rapidjson::Reader reader;
        // The events must go to *this: the parameter is the base class, whose StartObject and
        // StartArray aren't virtual and don't count the depth.
        auto parse = [&](rapidjson::Document&) { return !reader.Parse<flags>(stream, *this).IsError(); };
        Populate(parse);
        // Populate knows nothing of the reader's errors, so the reader itself has to be asked.
        if (reader.HasParseError()) Fail(text, reader.GetParseErrorCode(), reader.GetErrorOffset());
    }

    // Returning false stops the parser with kParseErrorTermination, which Fail reports as too deep
    // nesting. The depth falls again at each end, so siblings don't add up.
    bool StartObject() { return ++_depth <= MaxDepth && rapidjson::Document::StartObject(); }
    bool StartArray() { return ++_depth <= MaxDepth && rapidjson::Document::StartArray(); }
    bool EndObject(rapidjson::SizeType count) { return --_depth, rapidjson::Document::EndObject(count); }
    bool EndArray(rapidjson::SizeType count) { return --_depth, rapidjson::Document::EndArray(count); }

private:
    [[noreturn]] static void Fail(std::string_view text, rapidjson::ParseErrorCode code, std::size_t offset) {
        std::string_view before = text.substr(0, offset);
        std::size_t line = std::count(before.begin(), before.end(), '\n') + 1;
        std::size_t column = before.size() - (before.rfind('\n') + 1) + 1; // npos + 1 is 0
        const char* reason = code == rapidjson::kParseErrorTermination ? "It is nested too deeply."
                                                                       : rapidjson::GetParseError_En(code);
        throw Error(fmt::format("JSON, line {0}, column {1}: {2}", line, column, reason));
    }

    // How many objects and arrays are open at this point of the parse.
    int _depth = 0;
};

/// Where in the text a value stands, for messages: a chain through the callers' frames.
struct Place {
    // Null for the whole text. Otherwise it points into a caller's frame, so a Place must not be
    // kept beyond the call it was made for.
    const Place* Parent;
    // Without data, the place is an element of a list and Index counts. An empty key in the text
    // still has a data pointer, so the two don't mix.
    std::string_view Key;
    std::size_t Index = 0;

    std::string Path() const {
        if (!Parent) return "";
        std::string path = Parent->Path();
        // A chain of "items", element 2 and "name" grows from the root outwards into
        // "items[2].name".
        if (Key.data() == nullptr) return fmt::format("{}[{}]", path, Index);
        return path.empty() ? std::string(Key) : fmt::format("{}.{}", path, Key);
    }
};

// For strings only. The view points into the document and lives no longer than that.
std::string_view TextOf(const Value& json) {
    return {json.GetString(), json.GetStringLength()};
}

// Meant for one text: _elementBytes adds up over the whole walk and is never set back.
class Reader {
public:
    explicit Reader(Context* context) : _context(context) {}

    // The value must point to an object of the very type that is described, since the casts below
    // go by the shape alone. Null empties texts, bytes, lists, maps and optionals, leaves records
    // and floats as they are, and is an error for booleans, integers and enums.
    void Read(const Value& json, const Type& type, void* value, const Place& place) {
        switch (type.Shape) {
        case Shape::Bool:
            if (!json.IsBool()) Fail(place, "true or false", json);
            *static_cast<bool*>(value) = json.GetBool();
            break;
        case Shape::Integer:
            ReadInteger(json, type, value, place);
            break;
        case Shape::Float:
            ReadFloat(json, type, value, place);
            break;
        case Shape::Text:
            if (!json.IsString() && !json.IsNull()) Fail(place, "a text", json);
            *static_cast<std::string*>(value) = json.IsNull() ? "" : TextOf(json);
            break;
        case Shape::Bytes: {
            // A value that is neither null nor a string ends up as nullopt, like malformed Base64,
            // and fails with the same message.
            auto bytes = json.IsNull()     ? std::vector<std::uint8_t>()
                         : json.IsString() ? FromBase64(TextOf(json))
                                           : std::nullopt;
            if (!bytes) Fail(place, "bytes as Base64", json);
            *static_cast<std::vector<std::uint8_t>*>(value) = std::move(*bytes);
            break;
        }
        case Shape::Enum:
            // A number is taken even if no name belongs to it, but a string has to be a name.
            // Without a context, a list goes to ReadInteger and fails there.
            if (_context && json.IsArray())
                ReadFlags(json, type, value, place);
            else if (!json.IsString())
                ReadInteger(json, type, value, place);
            else if (!ReadName(TextOf(json), type, value))
                Fail(place, "the name of a value of its enum", json);
            break;
        case Shape::Record:
            ReadRecord(json, type.Record(), value, place);
            break;
        case Shape::List:
            ReadList(json, type, value, place);
            break;
        case Shape::Map:
            ReadMap(json, type, value, place);
            break;
        case Shape::Optional:
            // Cleared first, so that null leaves it empty and another value doesn't meet the old
            // one.
            type.Clear(value);
            if (!json.IsNull()) Add(json, type, value, NoKey, place);
            break;
        case Shape::Wrapped:
            ReadWrapped(json, type, value, place);
            break;
        case Shape::AnyJson: {
            // Written anew from the parsed value, so the white space between the tokens of the
            // source is gone.
            rapidjson::StringBuffer buffer;
            rapidjson::Writer writer(buffer);
            json.Accept(writer);
            static_cast<JsonText*>(value)->Text.assign(buffer.GetString(), buffer.GetSize());
            break;
        }
        case Shape::Reference:
            // Only a context can resolve a reference, so without one even null is refused.
            if (!_context || (!json.IsString() && !json.IsNull())) Fail(place, "a reference", json);
            _context->Follow(json.IsNull() ? "" : TextOf(json), *type.Reference, value);
            break;
        }
    }

private:
    static constexpr auto NoKey = [](void*) {};

    void ReadWrapped(const Value& json, const Type& type, void* value, const Place& place) {
        try {
            Add(json, type, value, NoKey, place);
        } catch (const Error&) {
            // Error is a std::exception as well and has to be caught first. It passes unchanged,
            // while what the wrapped type itself throws is given the place.
            throw;
        } catch (const std::exception& reason) {
            throw Error(fmt::format("JSON, {0}: {1}", place.Path(), reason.what()));
        }
    }

    void ReadRecord(const Value& json, const Record& record, void* value, const Place& place) {
        // Null leaves the fields as they were.
        if (json.IsNull()) return;
        if (!json.IsObject()) Fail(place, "an object", json);
        // Where the next field is expected: right after the last one found, which fits keys that
        // come in declaration order.
        std::size_t next = 0;
        for (const auto& member : json.GetObject()) {
            const Field* field = record.Find(TextOf(member.name), next);
            if (!field) {
                if (_context) ReadOther(member, record, value, {&place, TextOf(member.name)});
                continue;
            }
            next = field - record.Fields.data() + 1;
            // A computed field is known, so it isn't reported, but its value in the text is
            // ignored without a check.
            if (!field->Compute) Read(member.value, *field->Type, field->In(value), {&place, field->Key});
        }
    }

    /// In authored content, a map under the key "*" takes the members that have no field.
    void ReadOther(const Value::Member& member, const Record& record, void* value, const Place& place) {
        const Field* others = record.Find("*");
        if (others == nullptr) return _context->OnUnknownKey(place.Path());
        auto fillKey = [&](void* key) { ReadKey(member.name, *others->Type->Key, key, place); };
        // Goes through Add and not ReadMap, which would clear the map and lose the keys that were
        // taken before this one.
        Add(member.value, *others->Type, others->In(value), fillKey, place);
    }

    void ReadList(const Value& json, const Type& type, void* value, const Place& place) {
        if (!json.IsArray() && !json.IsNull()) Fail(place, "an array", json);
        std::uint32_t count = json.IsNull() ? 0 : json.Size();
        // A FixedCount of 0 allows any length. Null counts as no elements, so it doesn't fit a
        // list of fixed length.
        if (type.FixedCount > 0 && count != type.FixedCount)
            Fail(place, fmt::format("an array of {0} elements", type.FixedCount), json);
        type.Clear(value);
        for (std::uint32_t i = 0; i < count; i++) {
            auto fillIndex = [&](void* index) { *static_cast<std::uint32_t*>(index) = i; };
            // False means that the list takes no more, and i elements went in before: if the fifth
            // is refused, i is 4 and the message says "at most 4".
            if (!Add(json[i], type, value, fillIndex, {&place, {}, i}))
                Fail(place, fmt::format("an array of at most {0} elements", i), json);
        }
    }

    void ReadMap(const Value& json, const Type& type, void* value, const Place& place) {
        if (!json.IsObject() && !json.IsNull()) Fail(place, "an object", json);
        type.Clear(value);
        if (json.IsNull()) return;
        for (const auto& member : json.GetObject()) {
            Place memberPlace{&place, TextOf(member.name)};
            Add(
                member.value, type, value,
                [&](void* key) { ReadKey(member.name, *type.Key, key, memberPlace); }, memberPlace);
        }
    }

    // Adds one element to a list, map, optional or wrapped value: the holder's type makes room for
    // it, fillKey writes its key or index, and Read fills it in, which closes the recursion.
    bool Add(const Value& json, const Type& type, void* holder, Type::Filler fillKey, const Place& place) {
        _elementBytes += type.Element->Size;
        // Checked before the element is made. With elements of 1 MiB, 512 pass and the next one
        // throws, no matter how many holders they are spread over.
        if (_elementBytes > MaxElementBytes) throw Error("JSON: the text describes too many elements");
        return type.Add(holder, fillKey, [&](void* element) { Read(json, *type.Element, element, place); });
    }

    static void ReadKey(const Value& json, const Type& type, void* key, const Place& place) {
        std::string_view text = TextOf(json);
        // Keys are strings in JSON, so other types are read out of the text: first as the name of
        // an enum value, then as digits, "7" for 7.
        if (type.Shape == Shape::Text)
            *static_cast<std::string*>(key) = text;
        else if (!ReadName(text, type, key) && !ReadDigits(text, type, key))
            Fail(place, "a key that fits the map", json);
    }

    static bool ReadName(std::string_view text, const Type& type, void* value) {
        // A type without an enum has no names; the false then sends ReadKey on to the digits.
        const EnumName* name = type.Enum ? type.Enum().Find(text) : nullptr;
        if (name)
            WithInteger(type, [&](auto zero) { Store(static_cast<decltype(zero)>(name->Value), value); });
        return name;
    }

    /// Authored flags are a list of their names.
    void ReadFlags(const Value& json, const Type& type, void* value, const Place& place) {
        std::uint64_t flags = 0;
        for (std::uint32_t i = 0; i < json.Size(); i++) {
            // Each flag is read in the type's own size into the first bytes of a zeroed 64-bit
            // number, and the same bytes are copied out at the end. Flags of 1 and 4 give 5, an
            // empty list gives 0.
            std::uint64_t flag = 0;
            Read(json[i], type, &flag, {&place, {}, i});
            flags |= flag;
        }
        std::memcpy(value, &flags, type.Size);
    }

    static bool ReadDigits(std::string_view text, const Type& type, void* value) {
        constexpr std::string_view space = " \t\r\n";
        // In a text of nothing but white space the search gives npos, and min keeps the cut within
        // the text. What is left is empty and fails below.
        text.remove_prefix(std::min(text.find_first_not_of(space), text.size()));
        text = text.substr(0, text.find_last_not_of(space) + 1); // npos + 1 is 0
        // from_chars knows no plus sign, so one is dropped. "+-5" keeps its plus and is refused.
        if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
        return WithInteger(type, [&](auto number) {
            auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
            // All of the text has to be used up, so "5x" fails, as does a number too large for the
            // type.
            if (error != std::errc() || end != text.data() + text.size()) return false;
            Store(number, value);
            return true;
        });
    }

    static void ReadInteger(const Value& json, const Type& type, void* value, const Place& place) {
        bool fits = WithInteger(type, [&](auto zero) {
            using Integer = decltype(zero);
            auto storeIfFits = [&](auto number) {
                // Compares the values themselves, whatever the signs of the two types: -1 never
                // fits an unsigned field, and 300 doesn't fit 8 bits.
                if (!std::in_range<Integer>(number)) return false;
                Store(static_cast<Integer>(number), value);
                return true;
            };
            if (json.IsInt64()) return storeIfFits(json.GetInt64());
            // Reached by whole numbers from 2^63 on, which don't fit an int64.
            if (json.IsUint64()) return storeIfFits(json.GetUint64());
            // A whole number may be written as 5.0 or 5e3; up to 2^53 nothing was rounded.
            if (!json.IsDouble() || std::abs(json.GetDouble()) > 0x1p53) return false;
            auto number = static_cast<std::int64_t>(json.GetDouble());
            // Casting cuts off the fraction: 5.5 becomes 5, which differs from 5.5 and is refused,
            // while 5.0 passes.
            return static_cast<double>(number) == json.GetDouble() && storeIfFits(number);
        });
        if (!fits)
            Fail(place,
                 fmt::format("a whole number of {0} bits{1}", type.Size * 8, type.Signed ? "" : " from 0"),
                 json);
    }

    static void ReadFloat(const Value& json, const Type& type, void* value, const Place& place) {
        if (json.IsNull()) return; // what NaN is written as
        if (!json.IsNumber()) Fail(place, "a number", json);
        if (type.Size == sizeof(double)) return Store(json.GetDouble(), value);
        auto number = static_cast<float>(json.GetDouble());
        // The number may be fine as a double and still too large here: 1e39 becomes infinity as a
        // float.
        if (!std::isfinite(number)) Fail(place, "a number in the range of a float", json);
        Store(number, value);
    }

    // Copies bytes, since the target may be an enum and not a T. The type's size has to be that of
    // T.
    template<class T>
    static void Store(T number, void* value) {
        std::memcpy(value, &number, sizeof(T));
    }

    [[noreturn]] static void Fail(const Place& place, std::string_view expected, const Value& json) {
        // In the order of rapidjson's Type, which GetType returns: false and true are two kinds
        // there.
        static constexpr const char* Kinds[] = {"null",     "false",  "true",    "an object",
                                                "an array", "a text", "a number"};
        std::string path = place.Path();
        throw Error(fmt::format("JSON, {0}: expected {1}, found {2}", path.empty() ? "the whole text" : path,
                                expected, Kinds[json.GetType()]));
    }

    Context* _context;
    std::size_t _elementBytes = 0;
};

} // namespace

void Read(std::string_view text, const Type& type, void* value, Context* context) {
    // Has to outlive the walk, because keys and texts are views into it.
    Document document(text);
    Reader(context).Read(document, type, value, {nullptr, {}});
}

} // namespace Engine::Json
