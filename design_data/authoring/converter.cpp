/*
 * Turns an authored source into the document for the game. Convert copies the source's data, adds
 * its graphs as shared rules, normalises and trims the whole, refuses mistakes and then derives
 * the refresh values. ConvertWhole starts from that result, so gaps are looked for only once there
 * are no mistakes.
 */
#include "design_data/authoring/converter.h"

#include "design_data/authoring/checks.h"
#include "design_data/authoring/gaps.h"
#include "design_data/authoring/refresh_values.h"
#include "design_data/records/kinds.h"

namespace Quarvel::Design {

/// A rule is written with the keys of its kind only, and with those of its lists also when they are empty.
static void TrimRule(const Engine::Type& type, void* node) {
    if (!IsRuleNode(type)) return;
    ClearForeignFields(type, node);
    const KindTable::Row* row = KindsOf(type)->RowOf(node);
    if (!row) return;
    for (const Engine::Field* field : row->Fields) {
        const Engine::Type& holder = *field->Type;
        if (holder.Element && holder.Element->Shape == Engine::Shape::List && !Held(holder, field->In(node)))
            EnsureHeld(holder, field->In(node));
    }
}

StaticData Convert(const Source& source) {
    StaticData data = source.Data;
    // Emptied first, so an id that is found taken below belongs to an earlier graph.
    data.ControllerElementsStatic = {};
    for (const Graph& graph : source.Graphs) {
        const Collection& rules = *CollectionOf(graph.Type);
        if (rules.Find(data, graph.Id))
            throw SourceError(
                fmt::format("{0}: {1}: its id {2} is taken", graph.Place, graph.Name, graph.Id));
        // The flattened rule comes as an rvalue, so Node is the plain node type; the cast needs
        // the collection of graph.Type to hold just that type.
        std::visit([&]<class Node>(
                       Node&& root) { *static_cast<Node*>(rules.Add(data, graph.Id)) = std::move(root); },
                   graph.Flatten());
    }
    Normalise(data);
    EachRecord(Engine::TypeOf<StaticData>, &data,
               [](const Engine::Type& type, void* record) { TrimRule(type, record); });

    Refuse(FindMistakes(data, source));
    DeriveRefreshValues(data);
    return data;
}

StaticData ConvertWhole(const Source& source) {
    StaticData data = Convert(source);
    Refuse(FindGaps(data, source));
    return data;
}

} // namespace Quarvel::Design
