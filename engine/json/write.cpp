/*
 * Walks a value by its Type and writes compact JSON: the Writer calls itself for elements and
 * fields and counts the depth on the way down. Numbers are formatted here and enter the rapidjson
 * stream as raw text, so that finite floats read back exactly, while strings pass through
 * WriteText, which mends broken UTF-8. The functions before the class make the texts and decide
 * what counts as default. Indented stands apart and lays out JSON text that already exists.
 */
#include <charconv>

#include <rapidjson/memorystream.h>
#include <rapidjson/prettywriter.h>
#include <rapidjson/reader.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include "engine/core/base64.h"
#include "engine/json/json.h"
#include "engine/json/scalars.h"

namespace Engine::Json {

namespace {

template<class Number>
std::string NumberText(Number number) {
    // Room for the longest results, 24 characters for a double; no zero is appended, so `ptr`
    // marks the end.
    char text[32];
    return {text, std::to_chars(text, text + sizeof(text), number).ptr};
}

/// A float is read by way of a double. For a few floats the shortest text is rounded to a neighbour there:
/// they are written with the digits of the double.
template<>
std::string NumberText(float number) {
    char text[32];
    char* end = std::to_chars(text, text + sizeof(text), number).ptr;
    double read = 0;
    std::from_chars(text, end, read);
    // Every finite float is exactly a double, so the longer digits give back that double, and
    // narrowing it gives this float.
    return static_cast<float>(read) == number ? std::string(text, end)
                                              : NumberText(static_cast<double>(number));
}

std::string IntegerText(const Type& type, const void* value) {
    return WithInteger(type, [&](auto zero) { return NumberText(Load<decltype(zero)>(value)); });
}

std::string NameText(const Type& type, const void* value) {
    // The cast gives each branch of WithInteger the same return type, which its `auto` needs.
    auto number =
        WithInteger(type, [&](auto zero) { return static_cast<std::int64_t>(Load<decltype(zero)>(value)); });
    return type.Enum ? EnumText(type.Enum(), number) : IntegerText(type, value);
}

// An enum key that has a description is written by name whether or not WrittenAsText is set, and
// without the SnakeCase that values go through.
std::string KeyText(const Type& type, const void* key) {
    switch (type.Shape) {
    case Shape::Text:
        return *static_cast<const std::string*>(key);
    case Shape::Integer:
        return IntegerText(type, key);
    case Shape::Enum:
        return NameText(type, key);
    default:
        throw Error("JSON: the keys of a map must be texts, integers or enums");
    }
}

// Decides which fields Defaults::LeaveOut drops. Records, lists, maps and references never count
// as default, so an empty list is still written.
bool IsDefault(const Type& type, const void* value) {
    switch (type.Shape) {
    case Shape::Bool:
        return !Load<bool>(value);
    case Shape::Integer:
    case Shape::Enum:
        return WithInteger(type, [&](auto zero) { return Load<decltype(zero)>(value) == zero; });
    case Shape::Float:
        // -0 equals 0 and counts as default; NaN equals nothing and doesn't.
        return type.Size == 4 ? Load<float>(value) == 0 : Load<double>(value) == 0;
    case Shape::Text:
        return static_cast<const std::string*>(value)->empty();
    case Shape::Bytes:
        return static_cast<const std::vector<std::uint8_t>*>(value)->empty();
    case Shape::AnyJson:
        return static_cast<const JsonText*>(value)->Text == JsonText().Text;
    // Only an empty optional is default: one that holds 0 is kept, so that the two can be told
    // apart.
    case Shape::Optional: {
        bool isEmpty = true;
        type.Each(value, [&](const void*, const void*) { isEmpty = false; });
        return isEmpty;
    }
    case Shape::Wrapped: {
        bool isDefault = false;
        type.Each(value, [&](const void*, const void* form) { isDefault = IsDefault(*type.Element, form); });
        return isDefault;
    }
    case Shape::Record:
    case Shape::List:
    case Shape::Map:
    case Shape::Reference:
        break;
    }
    return false;
}

/// Texts from the network may hold anything, but one bad name must not make a whole record unreadable.
std::string WholeCharacters(std::string_view text) {
    std::string result;
    rapidjson::MemoryStream in(text.data(), text.size());
    // The size ends the loop, not a zero byte, so zeros within the text are kept. A character cut
    // short at the end fails to decode.
    while (in.Tell() < text.size()) {
        std::size_t begin = in.Tell();
        unsigned codePoint;
        // Valid characters are copied byte for byte. A failed decoding has used up at least one
        // byte, so the loop moves on, and all it took becomes a single mark.
        if (rapidjson::UTF8<>::Decode(in, &codePoint))
            result += text.substr(begin, in.Tell() - begin);
        else
            result += "\uFFFD";
    }
    return result;
}

class Writer {
public:
    explicit Writer(Defaults defaults) : _defaults(defaults) {}

    void Write(const Type& type, const void* value, int depth) {
        // The outermost value has depth 0, so 100 still passes and 101 throws. Optionals and
        // wrappers count as a level too. A value that holds itself ends here instead of exhausting
        // the stack.
        if (depth > MaxDepth) throw Error("JSON: the record is nested too deeply, or it holds itself");
        auto writeElement = [&](const void*, const void* element) {
            Write(*type.Element, element, depth + 1);
        };
        switch (type.Shape) {
        case Shape::Bool:
            _writer.Bool(Load<bool>(value));
            break;
        case Shape::Integer:
            WriteRaw(IntegerText(type, value));
            break;
        case Shape::Float:
            type.Size == 4 ? WriteFloat(Load<float>(value)) : WriteFloat(Load<double>(value));
            break;
        case Shape::Text:
            WriteText(*static_cast<const std::string*>(value));
            break;
        case Shape::Bytes:
            WriteText(ToBase64(*static_cast<const std::vector<std::uint8_t>*>(value)));
            break;
        case Shape::AnyJson:
            // Copied as it stands, so it has to be one complete JSON value already.
            WriteRaw(static_cast<const JsonText*>(value)->Text);
            break;
        case Shape::Enum:
            if (type.Enum && type.Enum().WrittenAsText)
                WriteText(SnakeCase(NameText(type, value)));
            else
                WriteRaw(IntegerText(type, value));
            break;
        case Shape::Record:
            WriteRecord(type.Record(), value, depth);
            break;
        case Shape::List:
            _writer.StartArray();
            type.Each(value, writeElement);
            _writer.EndArray();
            break;
        case Shape::Map:
            _writer.StartObject();
            type.Each(value, [&](const void* key, const void* element) {
                WriteText(KeyText(*type.Key, key));
                writeElement(key, element);
            });
            _writer.EndObject();
            break;
        case Shape::Optional:
            // A key may already be out before this, so an empty optional still has to yield a
            // value.
            if (IsDefault(type, value))
                _writer.Null();
            else
                type.Each(value, writeElement);
            break;
        case Shape::Wrapped:
            type.Each(value, writeElement);
            break;
        case Shape::Reference:
            throw Error("JSON: references are authored, never written");
        }
    }

    std::string Text() const { return {_buffer.GetString(), _buffer.GetSize()}; }

private:
    void WriteRecord(const Record& record, const void* value, int depth) {
        _writer.StartObject();
        for (const Field& field : record.Fields) {
            // The test comes before the key: once a key is out, a value must follow.
            auto writeField = [&](const void* member) {
                if (_defaults == Defaults::LeaveOut && IsDefault(*field.Type, member)) return;
                _writer.Key(field.Key.data(), field.Key.size());
                Write(*field.Type, member, depth + 1);
            };
            if (field.Compute)
                field.Compute(value, writeField);
            else
                writeField(field.In(value));
        }
        _writer.EndObject();
    }

    /// JSON has no word for NaN and the infinities: they are written as null, which reads as "not said". A
    /// plain -0 would read back as the integer 0, without its sign.
    template<class Float>
    void WriteFloat(Float value) {
        bool isMinusZero = value == 0 && std::signbit(value);
        WriteRaw(!std::isfinite(value) ? "null" : isMinusZero ? "-0.0" : NumberText(value));
    }

    void WriteText(std::string_view text) {
        // Bytes from 0x80 up are negative as signed char, whether or not plain char is signed.
        // Pure ASCII skips the decoding and the copy.
        bool isAscii =
            std::all_of(text.begin(), text.end(), [](char c) { return static_cast<signed char>(c) >= 0; });
        // Has to outlive the call to String, since `text` may point into it.
        std::string whole = isAscii ? "" : WholeCharacters(text);
        if (!isAscii) text = whole;
        _writer.String(text.data(), text.size());
    }

    void WriteRaw(std::string_view text) {
        // rapidjson uses the type only to check that no key is due here, so the number type serves
        // for null and other values too.
        _writer.RawValue(text.data(), text.size(), rapidjson::kNumberType);
    }

    Defaults _defaults;
    rapidjson::StringBuffer _buffer;
    rapidjson::Writer<rapidjson::StringBuffer> _writer{_buffer};
};

} // namespace

std::string Write(const Type& type, const void* value, Defaults defaults) {
    Writer writer(defaults);
    writer.Write(type, value, 0);
    return writer.Text();
}

std::string Indented(std::string_view text) {
    rapidjson::MemoryStream stream(text.data(), text.size());
    rapidjson::StringBuffer buffer;
    rapidjson::PrettyWriter<rapidjson::StringBuffer> writer(buffer);
    writer.SetIndent(' ', 2);
    // Numbers are parsed and printed anew, and rapidjson's default parsing may miss the nearest
    // double; this flag makes it exact.
    rapidjson::Reader().Parse<rapidjson::kParseFullPrecisionFlag>(stream, writer);
    return {buffer.GetString(), buffer.GetSize()};
}

} // namespace Engine::Json
