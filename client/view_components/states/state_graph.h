// States as trees of nodes, which say what runs together and what runs in turn. A graph is an asset, so that
// several elements can run the same one.
#pragma once

#include "client/view_components/states/state_component.h"
#include "engine/scenes/assets.h"

namespace Quarvel {

struct StateNode {
    enum class Kind {
        ChangeState, ///< its lines
        Parallel,    ///< its nodes together; only a forced run waits for them
        Secuence,    ///< in turn in a forced run; otherwise together, and not waited for
        Root,        ///< as a state, its nodes together; below another node, in turn
    };
    friend ENUM_NAMES(Kind, ChangeState, Parallel, Secuence, Root);

    Kind Type = Kind::ChangeState;
    Engine::JsonText Lines{"[]"};
    std::vector<StateNode> Nodes;
    std::string Id, GroupId; ///< of a state
    FIELDS(StateNode, Type, Lines, Nodes, Id, GroupId);
};

class StateGraph : public Engine::Asset {
public:
    std::vector<StateNode> OutTransitions; ///< its states
    std::string Id, GroupId;
    FIELDS(StateGraph, OutTransitions, Id, GroupId);

    /// For a controller, which must not outlive the element. The paths in the lines start there.
    std::vector<VisualState> States(StateComponent& element) const;
};

} // namespace Quarvel
