// For the few files that have something to say about every declared field: a constant table with a row for
// each, found by the type id of its component. `Row::Of<Field>()` makes a row.
#pragma once

#include <array>
#include <span>

#include "foundation/contracts/output_components.h"

namespace Quarvel {

inline constexpr int FirstOutputType = 2; // the others follow without a gap

namespace Detail {

template<class Row, class... Fields>
inline constexpr std::array<Row, sizeof...(Fields)> Rows{Row::template Of<Fields>()...};

template<class Row, int Id, class... Fields>
constexpr std::span<const Row> RowsOf(const OutputComponent<Id, Fields...>*) {
    return Rows<Row, Fields...>;
}

template<class Row, class... Components>
constexpr auto TableOf(Engine::TypeList<Components...>) {
    return std::array{RowsOf<Row>(static_cast<const Components*>(nullptr))...};
}

} // namespace Detail

template<class Row>
std::span<const Row> FieldRows(int typeId) {
    static constexpr auto Table = Detail::TableOf<Row>(OutputComponents());
    return Table.at(typeId - FirstOutputType);
}

} // namespace Quarvel
