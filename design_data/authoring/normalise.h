// Brings authored records in line with their kinds.
#pragma once

#include "design_data/records/collections.h"

namespace Quarvel::Design {

/// The record, and each inside it, loses the records and lists of records of other kinds, and gains those
/// that it lacks. Values and links stay, no operand of a rule is made, and a record of no known kind is left
/// alone.
void Normalise(const Engine::Type& type, void* record);
template<class T>
void Normalise(T& record) {
    Normalise(Engine::TypeOf<T>, &record);
}

/// A record that has another kind now loses the values and links that only its old one could have, too.
void DropForeignFields(StaticData& data);

/// The settings, normalised, for whoever edits them.
AnyRecord GetSettings(StaticData& data, SettingsType type);

} // namespace Quarvel::Design
