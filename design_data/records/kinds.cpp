/*
 * Turns the KINDS texts of design records into tables and uses them to tell which fields a record
 * of a given kind may have. KindRows objects register the raw texts during static initialization,
 * and the first call of KindsOf parses them all at once, so every text must be registered by then.
 * The rest walks, tests and clears values purely through their Engine::Type descriptions, without
 * knowing the C++ types.
 */
#include "design_data/records/kinds.h"

#include <cstring>
#include <set>

#include "design_data/records/static_data.h"

namespace Quarvel::Design {

using Engine::Field;
using Engine::Shape;
using Engine::Type;
using Engine::TypeOf;

namespace {

// Looks up the C++ name of the field, not its document key. The reference points into
// record.Fields, and the tables later compare such addresses.
const Field& FieldNamed(const Engine::Record& record, std::string_view name) {
    auto field = std::ranges::find(record.Fields, name, &Field::Name);
    if (field == record.Fields.end())
        throw std::logic_error(fmt::format("KINDS of {0} names no field with {1}", record.Name, name));
    return *field;
}

/// The text is "Type, Kind(Field, Field), Kind()".
KindTable ParseKinds(const Engine::Record& record, std::string_view text) {
    KindTable table;
    std::set<const Field*> inRows;
    while (!text.empty()) {
        // At a delimiter the word is empty and one character is dropped, so ", " takes two rounds.
        // "Type, A(B)" gives Type as discriminator, then A as a row because "(" follows it, then B
        // as a field of that row.
        std::string_view word = text.substr(0, text.find_first_of("(), "));
        text.remove_prefix(std::max<std::size_t>(word.size(), 1));
        if (word.empty()) continue;
        if (!table.Discriminator) {
            table.Discriminator = &FieldNamed(record, word);
        } else if (text.starts_with('(')) {
            const Engine::EnumName* kind = table.Discriminator->Type->Enum().Find(word);
            if (!kind) throw std::logic_error(fmt::format("{0} is no kind of {1}", word, record.Name));
            // The row keeps a view of the word, not a copy. This holds because the text is a
            // string literal made by the KINDS macro.
            table.Rows.push_back({static_cast<int>(kind->Value), word, {}});
        } else {
            inRows.insert(table.Rows.back().Fields.emplace_back(&FieldNamed(record, word)));
        }
    }
    // Needs all rows parsed first. The discriminator normally stands in no row and so lands here,
    // which keeps it in use for every kind.
    for (const Field& field : record.Fields)
        if (!inRows.contains(&field)) table.Common.push_back(&field);
    return table;
}

using RecordFunction = const Engine::Record& (*)();

auto& AllKindRows() {
    // A local static, so it exists as soon as the first KindRows constructor needs it, whatever
    // order the translation units are initialized in.
    static std::unordered_map<RecordFunction, std::string_view> rows;
    return rows;
}

} // namespace

KindRows::KindRows(RecordFunction record, std::string_view text) {
    AllKindRows().emplace(record, text);
}

int KindTable::CodeOf(const void* record) const {
    int code;
    // Each discriminator has its own enum type, so its bytes are copied instead of cast. The enum
    // must be as large as an int.
    std::memcpy(&code, Discriminator->In(record), sizeof(code));
    return code;
}

const KindTable::Row* KindTable::RowOf(const void* record) const {
    auto row = std::ranges::find(Rows, CodeOf(record), &Row::Code);
    return row == Rows.end() ? nullptr : &*row;
}

// Compares addresses, so the field must come from the record's own Fields; a copy of it would
// never match.
bool KindTable::Uses(const Row* row, const Field& field) const {
    return std::ranges::count(Common, &field) || (row && std::ranges::count(row->Fields, &field));
}

const KindTable* KindsOf(const Type& type) {
    // Built once and kept until the program ends, so returned pointers stay valid. An error in any
    // one KINDS text surfaces at the first call, whichever type was asked for.
    static const auto tables = [] {
        std::unordered_map<RecordFunction, KindTable> parsed;
        for (const auto& [record, text] : AllKindRows())
            parsed.emplace(record, ParseKinds(record(), text));
        return parsed;
    }();
    auto table = tables.find(type.Record);
    return table == tables.end() ? nullptr : &table->second;
}

// A Speaker of type HeroSpeaker gets the name HeroSpeaker and the keys of Type and HeroId. With
// code 0 the name says that the discriminator is lacking, and only the common keys remain.
RecordForm FormOf(const Type& type, const void* record) {
    const KindTable* kinds = record ? KindsOf(type) : nullptr;
    const KindTable::Row* row = kinds ? kinds->RowOf(record) : nullptr;
    // An unknown code falls back to the plain record name with all keys, as if the record had no
    // kinds.
    if (kinds && !row && kinds->CodeOf(record) != 0) kinds = nullptr; // of no known kind
    RecordForm form{std::string(row ? row->Name : type.Record().Name), {}};
    if (kinds && !row) form.Name += fmt::format(" without \"{0}\"", kinds->Discriminator->Key);
    for (const Field& field : type.Record().Fields)
        if (!kinds || kinds->Uses(row, field)) form.Keys.push_back(field.Key);
    return form;
}

// Compares addresses, so it takes the TypeOf objects themselves, not copies of them.
bool IsRuleNode(const Type& type) {
    return &type == &TypeOf<ConditionNode> || &type == &TypeOf<FormulaNode> || &type == &TypeOf<ImpactNode>;
}

bool IsOperand(const Field& field) {
    return field.Type->Shape == Shape::Optional && IsRuleNode(*field.Type->Element);
}

void Reset(const Type& type, void* value) {
    if (type.Shape == Shape::Record) {
        for (const Field& field : type.Record().Fields)
            Reset(*field.Type, field.In(value));
    } else if (type.Shape == Shape::Text) {
        // Must come before the memset below, which would destroy the inner state of a string.
        static_cast<std::string*>(value)->clear();
    } else if (type.Clear) {
        type.Clear(value);
    } else {
        std::memset(value, 0, type.Size);
    }
}

bool IsReset(const Type& type, const void* value) {
    if (type.Shape == Shape::Record)
        return std::ranges::all_of(type.Record().Fields,
                                   [&](const Field& field) { return IsReset(*field.Type, field.In(value)); });
    if (type.Shape == Shape::Text) return static_cast<const std::string*>(value)->empty();
    // An optional that holds a record full of zeros still counts as set; only absent or empty is
    // reset.
    if (type.Each) return !Held(type, value);
    constexpr std::uint64_t zero = 0;
    // Compares with eight zero bytes, so a plain value may be at most that large.
    return std::memcmp(value, &zero, type.Size) == 0;
}

void* Held(const Type& optional, const void* holder) {
    const void* held = nullptr;
    // With several elements the last one wins, which is enough for IsReset to tell empty from
    // filled.
    optional.Each(holder, [&](const void*, const void* element) { held = element; });
    return const_cast<void*>(held);
}

void* EnsureHeld(const Type& optional, void* holder) {
    if (void* held = Held(optional, holder)) return held;
    // The empty fillers leave the new element as Add creates it. Its address is then fetched with
    // a second Held.
    optional.Add(
        holder, [](void*) {}, [](void*) {});
    return Held(optional, holder);
}

void EachRecord(const Type& type, void* value, RecordVisitor visit) {
    if (type.Shape == Shape::Record) {
        // The visitor runs before the fields are read, so whatever it clears or adds inside the
        // record is walked in its new state.
        visit(type, value);
        for (const Field& field : type.Record().Fields)
            if (field.Type->Each || field.Type->Record) EachRecord(*field.Type, field.In(value), visit);
    } else if (type.Each) {
        type.Each(value, [&](const void*, const void* element) {
            EachRecord(*type.Element, const_cast<void*>(element), visit);
        });
    }
}

// Code 0 and an unknown code both give no row, and then all but the common fields are reset. The
// discriminator itself survives because it is common.
void ClearForeignFields(const Type& type, void* record) {
    const KindTable* kinds = KindsOf(type);
    if (!kinds) return;
    const KindTable::Row* row = kinds->RowOf(record);
    for (const Field& field : type.Record().Fields)
        if (!IsReset(*field.Type, field.In(record)) && !kinds->Uses(row, field))
            Reset(*field.Type, field.In(record));
}

} // namespace Quarvel::Design
