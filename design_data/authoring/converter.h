// From the authored design to the document that the game loads.
#pragma once

#include "design_data/authoring/source.h"
#include "design_data/records/collections.h"

namespace Quarvel::Design {

/// Brings a record, and all inside it, in line with its kind: it loses the records and lists of records of
/// other kinds, and gains those that it lacks. Values and links stay, and no operand of a rule is made.
void Normalise(const Engine::Type& type, void* record);
template<class T>
void Normalise(T& record) {
    Normalise(Engine::TypeOf<T>, &record);
}

/// The settings, normalised, for whoever edits them.
AnyRecord GetSettings(StaticData& data, SettingsType type);

/// Normalised, checked, and with the graphs as shared rules. Throws a SourceError that lists every mistake.
/// RootStatic::Init takes the result, and so plays the design straight from its source.
StaticData Convert(const Source& source);

} // namespace Quarvel::Design
