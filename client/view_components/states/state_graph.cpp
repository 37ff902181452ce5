/*
 * Builds visual states from an asset's tree of nodes. States makes one state of each root and
 * hands the nodes below it to Node, which reads its own lines and builds its children recursively.
 * When a state runs, a Node either starts its children together or has a coroutine start them one
 * after another; the Hold passed down decides who is waited for.
 */
#include "client/view_components/states/state_graph.h"

#include "client/view_components/states/state_lines.h"
#include "engine/core/log.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(StateGraph);

namespace {

/// Leaving the state doesn't interrupt it.
class Node final : public Transition {
public:
    Node(const StateNode& node, StateLines& lines, IChecked::Reporter report) : _type(node.Type) {
        VisualState own{node.Id};
        // The temporary state collects what the lines yield and lends mistakes the node's id. Its
        // transitions come first in _children, so in turn they run before the nodes.
        lines.Read(node.Lines, own, report);
        _children = std::move(own.Transitions);
        for (const StateNode& child : node.Nodes)
            _children.push_back(std::make_unique<Node>(child, lines, report));
    }

    void Execute(bool force, Hold hold) override {
        using Kind = StateNode::Kind;
        if (_type == Kind::Root || (_type == Kind::Secuence && force))
            return _runs.Start(InTurn(force, hold));
        ExecuteAll(_children, force, force || _type == Kind::ChangeState ? hold : Hold());
    }

private:
    Task<> InTurn(bool force, Hold hold) {
        Hold kept = std::move(hold); // parameters outlive the body
        for (const auto& child : _children) {
            Signal<> finished;
            // The next child starts when the last copy of this hold is gone.
            Log::Guard([&] { child->Execute(force, OnRelease([finished] { finished.Complete(); })); });
            co_await finished;
        }
    }

    StateNode::Kind _type;
    Transitions _children;
    TaskScope _runs;
};

} // namespace

std::vector<VisualState> StateGraph::States(StateComponent& element) const {
    StateLines lines(element);
    auto report = [&](const std::string& mistake) { Log::Error("{0}: {1}", Path, mistake); };
    std::vector<VisualState> states;
    for (const StateNode& root : OutTransitions) {
        states.push_back({root.Id, root.GroupId});
        for (const StateNode& node : root.Nodes)
            states.back().Transitions.push_back(std::make_unique<Node>(node, lines, report));
    }
    return states;
}

} // namespace Quarvel
