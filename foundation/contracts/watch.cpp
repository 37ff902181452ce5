/*
 * Makes the fields that a watch keeps, one for each field row of its component type, and ties all
 * watches of a view to one network id or releases them again.
 */
#include "foundation/contracts/watch.h"

#include "foundation/contracts/component_table.h"
#include "foundation/contracts/presentation_handler.h"

namespace Quarvel {

namespace {

template<class Watched>
ISyncField* Make() {
    return new Watched;
}

struct Row {
    ISyncField* (*MakeField)();

    template<class F>
    static constexpr Row Of() {
        // Must choose the same type as Watch::Watched, because On and Last cast the field to that
        // type without a check.
        if constexpr (F::IsMap)
            return {&Make<WatchedMap<typename F::Value>>};
        else
            return {&Make<WatchedValue<typename F::Value>>};
    }
};

} // namespace

void AddWatchedFields(ISyncOutputComponent& watch) {
    for (const Row& row : FieldRows<Row>(watch.Type))
        watch.Fields.emplace_back(row.MakeField());
}

void Watches::Bind(IPresentationOutput& output, int networkId) {
    for (ISyncOutputComponent* watch : _watches)
        output.Bind(networkId, watch);
}

void Watches::Unbind(IPresentationOutput& output, int networkId) {
    for (ISyncOutputComponent* watch : _watches)
        output.Unbind(networkId, watch);
}

} // namespace Quarvel
