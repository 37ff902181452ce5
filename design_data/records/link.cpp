/*
 * Builds the exceptions for failed reads: Box reports the type of the absent record, Entities the
 * kind and id that it could not find.
 */
#include "design_data/records/link.h"

#include "engine/core/type_name.h"

namespace Quarvel::Design {

std::string KindText(LinkKind kind) {
    // The enum held by the variant picks the name table, so equal numbers from different enums
    // still get their own names.
    return std::visit([](auto value) { return Engine::EnumText(value); }, kind);
}

void ThrowAbsent(const std::type_info& record) {
    throw std::logic_error(
        fmt::format("The design data lacks a record of type {0}", Engine::TypeName(record)));
}

void ThrowUnknownId(LinkKind kind, int id) {
    throw std::out_of_range(fmt::format("The design data has no {0} with id {1}", KindText(kind), id));
}

} // namespace Quarvel::Design
