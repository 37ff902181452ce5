// Implements an output component's interface: every field gets a state object of its own, and the setter or
// getter of the interface leads to it. Server and client differ only in the states.
#pragma once

#include "foundation/contracts/output_fields.h"

namespace Quarvel {

/// The states of one field, and of those behind it.
template<class Rest, class F, template<class> class State>
struct StateChain : Rest {
    /// Calls `visit(state, field)` for each field, in wire order. `field` is an empty value of the declared
    /// type.
    template<class Visit>
    void Each(Visit visit) {
        visit(Own, F());
        Rest::Each(visit);
    }
    State<F> Own{*this};
};

/// `Base` derives from the interface; `State<Field>` is made from a Base&.
template<class Base, template<class> class State, int Index = 0>
struct FieldStates
    : StateChain<FieldStates<Base, State, Index + 1>, typename Base::template FieldAt<Index>, State> {
    using F = typename Base::template FieldAt<Index>;
    void Set(Field<F::Key>, typename F::Argument value) final { this->Own.Set(value); }
};

template<class Base, template<class> class State, int Index>
requires(Index < Base::FieldCount &&
         Base::template FieldAt<Index>::IsMap) struct FieldStates<Base, State, Index>
    : StateChain<FieldStates<Base, State, Index + 1>, typename Base::template FieldAt<Index>, State> {
    using F = typename Base::template FieldAt<Index>;
    ISyncMapData<typename F::Value>& Get(Field<F::Key>) final { return this->Own; }
};

template<class Base, template<class> class State>
struct FieldStates<Base, State, Base::FieldCount> : Base {
    template<class Visit>
    void Each(Visit) {}
};

/// The state of the field with this name.
template<FieldName Name, class Base, template<class> class State, int Index>
auto& StateOf(FieldStates<Base, State, Index>& component) {
    if constexpr (FieldStates<Base, State, Index>::F::Key == Name)
        return component.Own;
    else
        return StateOf<Name>(static_cast<FieldStates<Base, State, Index + 1>&>(component));
}

} // namespace Quarvel
