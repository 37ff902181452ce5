/*
 * Builds the field tables of records and works on values through them. A Record is put together
 * once from its base's fields and its own, with each key settled and checked there; Find then
 * looks keys up, and CopyValue walks the same tables recursively, down to values it can assign.
 * The enum functions turn values into names and back, with SnakeCase as the spelling they share
 * with the record keys.
 */
#include "engine/core/fields.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <stdexcept>

#include <fmt/format.h>

#include "engine/core/ref.h"

namespace Engine {

static std::string KeyOf(std::string_view name, KeyStyle style) {
    if (style == KeyStyle::SnakeCase) return SnakeCase(name);
    std::string key(name);
    if (style == KeyStyle::PrivateField) {
        // Lowered before the underscore goes in front, while the letter is still at index 0.
        key[0] = static_cast<char>(std::tolower(static_cast<unsigned char>(key[0])));
        key.insert(0, 1, '_');
    }
    return key;
}

Record::Record(std::string_view name, KeyStyle keys, std::span<const Field> fields, BaseRecord base)
    : Name(name) {
    if (base.Fields) {
        // A base field's offset counts from the base, so it is shifted to count from the whole
        // record: a base 8 bytes in turns offset 4 into 12.
        for (Field field : base.Fields->Fields) {
            field.Offset += base.Offset;
            Fields.push_back(field);
        }
    }
    for (Field field : fields) {
        if (field.Key.empty()) field.Key = _keys.emplace_back(KeyOf(field.Name, keys));
        if (std::ranges::count(Fields, field.Key, &Field::Key)) // only the first would be read
            throw std::logic_error(fmt::format("{0} has two fields {1}", name, field.Key));
        Fields.push_back(field);
    }
}

const Field* Record::Find(std::string_view key, std::size_t expected) const {
    // A reader that meets the keys in declaration order finds each at once, without a search.
    if (expected < Fields.size() && Fields[expected].Key == key) return &Fields[expected];
    for (const Field& field : Fields)
        if (field.Key == key) return &field;
    // Old keys come last, so a key that one field has now wins over the same key that another
    // field once had.
    for (const Field& field : Fields)
        if (!field.OldKey.empty() && field.OldKey == key) return &field;
    return nullptr;
}

void CopyValue(const Type& type, const void* from, void* to,
               FunctionRef<void(const ReferenceType&, void*)> turn) {
    // The null pointers passed in only carry the type to assign as.
    auto assign = [&]<class T>(T*) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
    switch (type.Shape) {
    case Shape::Bool:
    case Shape::Integer:
    case Shape::Float:
    case Shape::Enum:
        std::memcpy(to, from, type.Size);
        break;
    case Shape::Text:
        assign(static_cast<std::string*>(nullptr));
        break;
    case Shape::Bytes:
        assign(static_cast<std::vector<std::uint8_t>*>(nullptr));
        break;
    case Shape::AnyJson:
        assign(static_cast<JsonText*>(nullptr));
        break;
    case Shape::Reference:
        if (type.Reference->Copy)
            type.Reference->Copy(from, to);
        else
            std::memcpy(to, from, type.Size);
        // Called after the copy, so that `turn` sees the reference filled in and can replace it.
        turn(*type.Reference, to);
        break;
    case Shape::Record:
        for (const Field& field : type.Record().Fields)
            if (!field.Compute) CopyValue(*field.Type, field.In(from), field.In(to), turn);
        break;
    case Shape::List:
    case Shape::Map:
    case Shape::Optional:
    case Shape::Wrapped: {
        std::uint32_t index = 0;
        // The target is emptied before the source is read, so the two must not be the same object.
        type.Clear(to);
        type.Each(from, [&](const void* key, const void* element) {
            auto copyKey = [&](void* copy) {
                // Without a key type the filler gives the position. Only lists of fixed length ask
                // for it; the others ignore the filler, and the index stays 0.
                if (type.Key)
                    CopyValue(*type.Key, key, copy, turn);
                else
                    *static_cast<std::uint32_t*>(copy) = index++;
            };
            type.Add(to, copyKey, [&](void* copy) { CopyValue(*type.Element, element, copy, turn); });
        });
        break;
    }
    }
}

std::string SnakeCase(std::string_view name) {
    auto isUpper = [](char c) { return c >= 'A' && c <= 'Z'; };
    while (name.starts_with('_'))
        name.remove_prefix(1);
    std::string text;
    for (std::size_t i = 0; i < name.size(); i++) {
        if (!isUpper(name[i])) {
            text += name[i];
            continue;
        }
        bool afterWord = i > 0 && name[i - 1] != '_' && !isUpper(name[i - 1]);
        bool endsCapitals = i > 0 && isUpper(name[i - 1]) && i + 1 < name.size() && name[i + 1] != '_' &&
                            !isUpper(name[i + 1]);
        if (afterWord || endsCapitals) text += '_';
        text += static_cast<char>(name[i] - 'A' + 'a');
    }
    return text;
}

std::string_view EnumTable::Find(std::int64_t value) const {
    // When two names share a value, the one listed first is given.
    for (const EnumName& name : Names)
        if (name.Value == value) return name.Name;
    return {};
}

const EnumName* EnumTable::Find(std::string_view text) const {
    for (const EnumName& name : Names)
        if (name.Name == text || SnakeCase(name.Name) == text) return &name;
    return nullptr;
}

std::string EnumText(const EnumTable& table, std::int64_t value) {
    std::string_view name = table.Find(value);
    return name.empty() ? std::to_string(value) : std::string(name);
}

} // namespace Engine
