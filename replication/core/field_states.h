// Implements an output component's interface: every field gets a state object of its own, and the setter or
// getter of the interface leads to it. Server and client differ only in the states.
#pragma once

#include "foundation/contracts/output_fields.h"

namespace Quarvel {

/// `Base` derives from the interface; `State<Field>` is made from a Base&.
template<class Base, template<class> class State, class... Fields>
struct FieldStates : Base {
    template<class Visit>
    void Each(Visit) {}
};

template<class Base, template<class> class State, class First, class... Rest>
requires(!First::IsMap) struct FieldStates<Base, State, First, Rest...> : FieldStates<Base, State, Rest...> {
    void Set(Field<First::Key>, typename First::Argument value) final { Own.Set(value); }

    /// Calls `visit` with each field's state, in wire order.
    template<class Visit>
    void Each(Visit visit) {
        visit(Own);
        FieldStates<Base, State, Rest...>::Each(visit);
    }
    State<First> Own{*this};
};

template<class Base, template<class> class State, class First, class... Rest>
requires(First::IsMap) struct FieldStates<Base, State, First, Rest...> : FieldStates<Base, State, Rest...> {
    ISyncMapData<typename First::Value>& Get(Field<First::Key>) final { return Own; }

    template<class Visit>
    void Each(Visit visit) {
        visit(Own);
        FieldStates<Base, State, Rest...>::Each(visit);
    }
    State<First> Own{*this};
};

template<class Base, template<class> class State, class Declaration>
struct StatesOf;
template<class Base, template<class> class State, int Id, class... Fields>
struct StatesOf<Base, State, OutputComponent<Id, Fields...>> {
    using Type = FieldStates<Base, State, Fields...>;
};

} // namespace Quarvel
