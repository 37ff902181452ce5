// Stands where a view would: remembers the last value of every field of one replicated component.
#pragma once

#include "foundation/contracts/presentation_handler.h"
#include "replication/core/field_states.h"

namespace Quarvel {

template<class F>
struct LastValue {
    explicit LastValue(ISyncOutputComponent&) {}
    void Set(const typename F::Value& value) { Value = value; }
    typename F::Value Value{};
};

template<class Component>
struct RecorderBase : Component {};

template<class Component>
class Recorder final : private FieldStates<RecorderBase<Component>, LastValue> {
public:
    void Bind(IPresentationOutput& output, int networkId) { output.Bind<Component>(networkId, this); }

    /// The field's last value.
    template<FieldName Name>
    const auto& Last() {
        return StateOf<Name>(*this).Value;
    }
};

} // namespace Quarvel
