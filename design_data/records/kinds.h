// The table that a record's KINDS makes, and what code needs that walks design records without knowing them.
#pragma once

#include "engine/core/fields.h"

namespace Quarvel::Design {

struct KindTable {
    struct Row {
        int Code;
        std::string_view Name;
        std::vector<const Engine::Field*> Fields; // as the row lists them, without those that all kinds have
    };

    /// The row of a record's kind; null for 0 and for a code that has none.
    const Row* RowOf(const void* record) const;
    int CodeOf(const void* record) const;
    /// Without a row, only the fields of all kinds are used.
    bool Uses(const Row* row, const Engine::Field& field) const;

    const Engine::Field* Discriminator = nullptr;
    std::vector<Row> Rows;
    std::vector<const Engine::Field*> Common; // the discriminator is among them
};

/// Null for a record that has no kinds.
const KindTable* KindsOf(const Engine::Type& type);

/// What to call a record and what can be said of it, by its kind if it has kinds.
struct RecordForm {
    std::string Name;
    std::vector<std::string_view> Keys;
};
/// Without a record it allows the fields of every kind.
RecordForm FormOf(const Engine::Type& type, const void* record);

/// Whether it is the node of a condition, a formula or an impact.
bool IsRuleNode(const Engine::Type& type);
/// Whether the field holds one.
bool IsOperand(const Engine::Field& field);

/// Sets a value to 0, to empty or to absent.
void Reset(const Engine::Type& type, void* value);
bool IsReset(const Engine::Type& type, const void* value);

/// What an optional holds, or null.
void* Held(const Engine::Type& optional, const void* holder);
/// The same, but an absent one is made.
void* EnsureHeld(const Engine::Type& optional, void* holder);

/// Called for each record, before those inside it; it may change the record.
using RecordVisitor = Engine::FunctionRef<void(const Engine::Type& type, void* record)>;
void EachRecord(const Engine::Type& type, void* value, RecordVisitor visit);

/// Resets the fields that the record's kind doesn't use.
void ClearForeignFields(const Engine::Type& type, void* record);

} // namespace Quarvel::Design
