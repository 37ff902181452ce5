/*
 * Turns a type id into a new, empty component through a table with one maker function for each
 * listed type. The id minus FirstOutputType is the index.
 */
#include "foundation/contracts/output_components.h"

#include <fmt/format.h>

#include "foundation/contracts/component_table.h"

namespace Quarvel {

namespace {

template<class Component>
ISyncOutputComponent* Make() {
    return new Component;
}

template<class... Components>
constexpr auto MakersOf(Engine::TypeList<Components...>) {
    return std::array{&Make<Components>...};
}
// The table follows the order of OutputComponents, so the list must stay sorted by type id without
// gaps; otherwise an id would make the wrong component.
constexpr auto Makers = MakersOf(OutputComponents());

} // namespace

ISyncOutputComponent::ISyncOutputComponent(int typeId, OutputOwner owner) : Type(typeId), Owner(owner) {}
ISyncOutputComponent::~ISyncOutputComponent() = default;

bool IsOutputType(int typeId) {
    return typeId >= FirstOutputType && typeId < FirstOutputType + static_cast<int>(Makers.size());
}

std::unique_ptr<ISyncOutputComponent> MakeOutputComponent(int typeId) {
    if (!IsOutputType(typeId)) throw std::out_of_range(fmt::format("No creator for type = {0}", typeId));
    return std::unique_ptr<ISyncOutputComponent>(Makers[typeId - FirstOutputType]());
}

} // namespace Quarvel
