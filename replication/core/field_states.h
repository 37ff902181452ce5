// Implements an output component's interface: every field gets a state object of its own, and the setter or
// getter of the interface leads to it. Server and client differ only in the states.
#pragma once

#include "foundation/contracts/output_fields.h"

namespace Quarvel {

/// `Base` derives from the interface; `State<Field>` is made from a Base&.
template<class Base, template<class> class State, int Index = 0>
struct FieldStates : FieldStates<Base, State, Index + 1> {
    using Declared = typename Base::template FieldAt<Index>;

    void Set(Field<Declared::Key>, typename Declared::Argument value) final { Own.Set(value); }

    /// Calls `visit(state, field)` for each field, in wire order. The second is an empty value of the
    /// declared type.
    template<class Visit>
    void Each(Visit visit) {
        visit(Own, Declared());
        FieldStates<Base, State, Index + 1>::Each(visit);
    }
    State<Declared> Own{*this};
};

template<class Base, template<class> class State, int Index>
requires(Index < Base::FieldCount) &&
    (Base::template FieldAt<Index>::IsMap) struct FieldStates<Base, State, Index>
    : FieldStates<Base, State, Index + 1> {
    using Declared = typename Base::template FieldAt<Index>;

    ISyncMapData<typename Declared::Value>& Get(Field<Declared::Key>) final { return Own; }

    template<class Visit>
    void Each(Visit visit) {
        visit(Own, Declared());
        FieldStates<Base, State, Index + 1>::Each(visit);
    }
    State<Declared> Own{*this};
};

template<class Base, template<class> class State, int Index>
requires(Index == Base::FieldCount) struct FieldStates<Base, State, Index> : Base {
    template<class Visit>
    void Each(Visit) {}
};

} // namespace Quarvel
