/*
 * Turns changes of state members into journal entries, and walks records by their field
 * descriptions to place, load, twin and print them. InitState gives each member a Place one key
 * deeper than its record's; the member later calls Record on it, which rebuilds the path from
 * those keys. Load and SetEmulate walk two records by the same fields, so both must be of the type
 * passed in.
 */
#include "meta/engine/state_record.h"

#include <fmt/format.h>

#include "meta/engine/change_storage.h"

namespace Quarvel::Meta {

using Engine::Shape;

// Steps are immutable and point at their parent, so siblings share their common path and this
// place stays as it was. The journal and the save flag carry over.
Place Place::operator/(std::string key) const {
    Place inner = *this;
    inner._path = std::make_shared<const Step>(Step{_path, std::move(key)});
    return inner;
}

bool Place::IsEmulated() const {
    return _journal && _journal->Data.IsEmulate;
}

void Place::Record(std::string_view structure, ChangeOperation operation,
                   std::vector<Engine::JsonText> values, Action show, Action back) const {
    // Detached, a change is final: it is shown at once and back is dropped. RecordEmpty passes no
    // show, hence the test.
    if (!_journal) return show ? show() : void();
    // On a scratch copy only the way back is kept; show, path and values go no further.
    if (IsEmulated()) return _journal->AddBackAction(std::move(back));

    ChangeData change{
        std::string(structure), ChangeData::CreateNameOperation(operation), {}, std::move(values)};
    // Steps lead from the leaf to the root: for root / "a" / "b" the loop collects b, a, and the
    // reversal makes it a, b.
    for (const Step* step = _path.get(); step; step = step->Parent.get())
        change.Path.push_back(step->Key);
    std::ranges::reverse(change.Path);
    // On a server show is dropped, so the shown values don't follow the change there.
    _journal->AddChange(_save, std::move(change), _journal->Data.IsServer ? nullptr : std::move(show),
                        std::move(back));
}

void Place::RecordEmpty(std::string_view emptyJson, Action back) const {
    Record("value", ChangeOperation::Set, {{std::string(emptyJson)}}, nullptr, std::move(back));
}

namespace StateRecords {

namespace {

/// The members that commands change are described as wrapped or optional; STATE_FIELDS takes no others.
StateMember* MemberAt(const Engine::Field& field, void* record) {
    bool isMember = field.Type->Shape == Shape::Wrapped || field.Type->Shape == Shape::Optional;
    return isMember ? static_cast<StateMember*>(field.In(record)) : nullptr;
}

std::string Joined(const Engine::Type& type, const void* holder,
                   Engine::FunctionRef<std::string(const void* key, const void* element)> text) {
    std::vector<std::string> texts;
    type.Each(holder, [&](const void* key, const void* element) { texts.push_back(text(key, element)); });
    return fmt::format("{}", fmt::join(texts, ","));
}

std::string Unquoted(const Engine::Type& type, const void* value) {
    return type.Shape == Shape::Text ? *static_cast<const std::string*>(value) : ToString(type, value);
}

// Decides what ToString leaves out of a record. A nested record counts as filled even if all its
// fields are defaults, so it is still printed, as {}.
bool IsDefault(const Engine::Type& type, const void* value) {
    bool isDefault = true;
    switch (type.Shape) {
    case Shape::Record:
        return false;
    case Shape::Wrapped:
        type.Each(value, [&](const void*, const void* form) { isDefault = IsDefault(*type.Element, form); });
        return isDefault;
    case Shape::Optional:
        // An absent optional visits nothing and stays a default. A present one is a default only
        // if its element type has Each and the element is itself a default: an empty map is left
        // out, but a type without Each is printed whatever it holds.
        type.Each(value, [&](const void*, const void* element) {
            isDefault = type.Element->Each && IsDefault(*type.Element, element);
        });
        return isDefault;
    default:
        std::string json = Engine::Json::Write(type, value);
        return json == "0" || json == "false" || json == "\"\"" || json == "[]" || json == "{}";
    }
}

} // namespace

void ForEachMember(const Engine::Record& type, void* record, Engine::FunctionRef<void(StateMember&)> visit) {
    for (const Engine::Field& field : type.Fields)
        if (StateMember* member = MemberAt(field, record)) visit(*member);
}

void InitState(const Engine::Record& type, void* record, const Place& place) {
    for (const Engine::Field& field : type.Fields) {
        if (StateMember* member = MemberAt(field, record))
            member->InitState(place / std::string(field.Key));
        else if (field.Type->Shape == Shape::Record)
            InitState(field.Type->Record(), field.In(record), place / std::string(field.Key));
    }
}

// Members take over the content themselves and show it, nested plain records are walked in turn,
// and the remaining fields are copied directly.
void Load(const Engine::Record& type, void* record, void* read) {
    for (const Engine::Field& field : type.Fields) {
        if (StateMember* member = MemberAt(field, record))
            member->Load(*MemberAt(field, read));
        else if (field.Type->Shape == Shape::Record)
            Load(field.Type->Record(), field.In(record), field.In(read));
        else
            Engine::CopyValue(*field.Type, field.In(read), field.In(record), [](const auto&, void*) {});
    }
}

void SetEmulate(const Engine::Record& type, void* record, void* twin) {
    for (const Engine::Field& field : type.Fields) {
        if (StateMember* member = MemberAt(field, record))
            member->SetEmulate(*MemberAt(field, twin));
        else if (field.Type->Shape == Shape::Record)
            SetEmulate(field.Type->Record(), field.In(record), field.In(twin));
    }
}

std::string ToString(const Engine::Type& type, const void* value) {
    switch (type.Shape) {
    case Shape::Bool:
        return *static_cast<const bool*>(value) ? "True" : "False";
    case Shape::Text:
        return '"' + *static_cast<const std::string*>(value) + '"';
    case Shape::Enum:
        // The value is read as an int, so an enum of another size, or one without names, goes to
        // the JSON at the end.
        if (type.Enum && type.Size == sizeof(int))
            return EnumText(type.Enum(), *static_cast<const int*>(value));
        break;
    case Shape::Wrapped:
    case Shape::Optional:
        return Joined(type, value,
                      [&](const void*, const void* held) { return ToString(*type.Element, held); });
    case Shape::List:
        // Items get no brackets and texts no quotes: "a" and "b" give a,b.
        return Joined(type, value,
                      [&](const void*, const void* item) { return Unquoted(*type.Element, item); });
    case Shape::Map:
        return '{' +
               Joined(type, value,
                      [&](const void* key, const void* element) {
                          return fmt::format("\"{0}\":{1}", Unquoted(*type.Key, key),
                                             ToString(*type.Element, element));
                      }) +
               '}';
    case Shape::Record: {
        std::vector<std::string> members;
        for (const Engine::Field& field : type.Record().Fields)
            if (!field.Compute && !IsDefault(*field.Type, field.In(value)))
                members.push_back(
                    fmt::format("\"{0}\" : {1}", field.Key, ToString(*field.Type, field.In(value))));
        // Doubled braces are literal in fmt: members "a" : 1 and "b" : 2 give {"a" : 1,"b" : 2}.
        return fmt::format("{{{}}}", fmt::join(members, ","));
    }
    default:
        break;
    }
    return Engine::Json::Write(type, value);
}

} // namespace StateRecords

} // namespace Quarvel::Meta
