/*
 * Walks a record and the records inside it, so that those present match the record's kind.
 * NormaliseRecord clears the ones that the kind doesn't use, makes those it lacks, and then goes
 * into what is held. GetSettings does this before it hands settings out, while DropForeignFields
 * goes through all the data and clears foreign fields.
 */
#include "design_data/authoring/normalise.h"

#include "design_data/records/kinds.h"
#include "design_data/records/static_data.h"

namespace Quarvel::Design {

using Engine::Field;
using Engine::Shape;
using Engine::Type;

static void NormaliseRecord(const Type& type, void* record, int ownerId) {
    const KindTable* kinds = KindsOf(type);
    const KindTable::Row* row = kinds ? kinds->RowOf(record) : nullptr;
    if (kinds && !row) return;
    // The id goes down to nested records until one has its own; it is 0 where none above has one.
    if (const Field* id = type.Record().Find("id")) ownerId = *static_cast<int*>(id->In(record));

    for (const Field& field : type.Record().Fields) {
        const Type& holder = *field.Type;
        void* value = field.In(record);
        if (holder.Shape == Shape::Record) NormaliseRecord(holder, value, ownerId);
        // From here on only holders of records count, so plain values stay even if the kind
        // doesn't use them.
        if (!holder.Element || holder.Element->Shape != Shape::Record) continue;
        if (kinds && !kinds->Uses(row, field)) {
            if (!IsOperand(field)) holder.Clear(value);
            continue;
        }
        if (holder.Shape == Shape::Optional && !IsOperand(field) && !Held(holder, value))
            EnsureHeld(holder, value);
        holder.Each(value, [&](const void*, const void* held) {
            void* element = const_cast<void*>(held);
            // A generator in an optional field takes its owner's id; one in a list keeps its own.
            if (holder.Shape == Shape::Optional && holder.Element == &Engine::TypeOf<RewardGenerator>)
                static_cast<RewardGenerator*>(element)->Id = ownerId;
            NormaliseRecord(*holder.Element, element, ownerId);
        });
    }
}

void Normalise(const Type& type, void* record) {
    NormaliseRecord(type, record, 0);
}

void DropForeignFields(StaticData& data) {
    EachRecord(Engine::TypeOf<StaticData>, &data, [](const Type& type, void* record) {
        if (const KindTable* kinds = KindsOf(type); kinds && kinds->RowOf(record))
            ClearForeignFields(type, record);
    });
}

AnyRecord GetSettings(StaticData& data, SettingsType type) {
    AnyRecord settings = FindSettings(data, type);
    if (settings.Value) Normalise(*settings.Type, settings.Value);
    return settings;
}

} // namespace Quarvel::Design
