/*
 * Follows the rule under each ConditionRoot and FormulaRoot, and adds to the root's RefreshValues
 * what the rule reads. DeriveRefreshValues makes a Watcher for each root, whose Visit methods go
 * down through operands and called shared rules. A Subject goes along and says whose counters are
 * read at that point; VisitContext changes it. What is found ends up in Add, which drops
 * duplicates. The shared rules have to be in the data already, since calls are followed into them.
 */
#include "design_data/authoring/refresh_values.h"

#include <set>

#include "design_data/records/collections.h"
#include "design_data/records/kinds.h"
#include "engine/json/json.h"

namespace Quarvel::Design {

using Engine::Type;
using Engine::TypeOf;

namespace {

/// Finds the refresh values of one root.
class Watcher {
public:
    // Values are compared by their JSON text. Those that were authored are known from the start,
    // so deriving the same one again adds nothing.
    Watcher(const StaticData& data, Map<int, RefreshedValue>& values) : _data(data), _values(values) {
        for (const auto& [key, value] : values)
            _known.insert(Engine::Json::Write(value, Engine::Json::Defaults::LeaveOut));
    }

    /// Whose counters a node reads as those of "this entity".
    struct Subject {
        bool IsRoots = true; // the entity of the root's own context
        EntityType Kind{};
        // Compared by address, so equal nodes in two places make two subjects. That costs a second
        // walk, but Add drops what it finds again.
        const FormulaNode* Id = nullptr; // in the root's context; null when it may be any of the kind
        // Set by Call for a rule that gets arguments. Nodes in it may read these, and the root's
        // context doesn't have them.
        bool HasOtherParams = false;
        auto operator<=>(const Subject&) const = default;
    };

    void Visit(const ConditionNode& node, Subject subject) {
        using enum ConditionTemplate;
        switch (node.TemplateId) {
        case ConditionCounter:
        case ConditionCounterPool:
            WatchCounter(node.CounterId, node.CounterType, subject);
            break;
        case ConditionInternal:
            return Call(_data.ControllerElementsStatic.ConditionCollection.at(node.ConditionId), subject,
                        !node.IntParam->empty());
        case ConditionChangeContext:
            return VisitContext(node, node.Condition, subject);
        case ConditionCareerNode:
            // Which hero is meant isn't known here, so an entity counter in this condition is
            // watched for each hero.
            return Visit(node.CheckHeroCondition, {false, EntityType::Hero});
        case ConditionRoad:
            for (const auto& [id, road] : _data.RoadsStatic.RoadCollection)
                Call(road.Available->Value, subject);
            break;
        case ConditionQuest:
            // With Quest as the kind and no Id, WatchCounter passes over the counters of the
            // quests themselves, but still adds global ones.
            for (const auto& [id, task] : _data.TasksStatic.TaskCollection)
                Call(task.Available->Value, {false, EntityType::Quest});
            break;
        case ConditionWindow:
            return Add({.Type = RefreshType::Window, .OnShowingStart = node.OnShowStart});
        case ConditionControl: // controls come and go with their windows
            return Add({.Type = RefreshType::Window});
        case ConditionScene:
            return Add({.Type = RefreshType::Scene});
        case ConditionDialogShown:
            return Add({.Type = RefreshType::Dialog});
        case ConditionMatchChangeHeroHp:
            return Add({.Type = RefreshType::MatchChangeHp});
        default:
            break;
        }
        VisitOperands(node, subject);
    }

    void Visit(const FormulaNode& node, Subject subject) {
        using enum FormulaTemplate;
        // Has to return here: VisitOperands would go into the inner formula again with the subject
        // from before the change, and watch counters of the wrong entity.
        if (node.TemplateId == FormulaChangeContext) return VisitContext(node, node.Formula, subject);
        if (node.TemplateId == FormulaCounter) WatchCounter(node.CounterId, node.Type, subject);
        if (node.TemplateId == FormulaRoad) WatchRoads(node);
        if (node.TemplateId == FormulaInternal)
            Call(_data.ControllerElementsStatic.FormulaCollection.at(node.FormulaId), subject,
                 node.FormulaParam || !node.InternalParams->empty());
        // The key isn't worked out here, so the formula of each entry is followed.
        if (node.TemplateId == FormulaConstantMap && node.ConstantMap)
            for (const auto& [key, root] :
                 _data.CountersStatic.ConstantEntityMap.at(node.ConstantMap).Value->Entities)
                Call(root.Value, subject);
        VisitOperands(node, subject);
    }

    template<class Node>
    void Visit(const Box<Node>& node, Subject subject) {
        if (node) Visit(*node, subject);
    }

private:
    /// Each rule is followed once for each subject, however often it is called.
    template<class Node>
    void Call(const Node& rule, Subject subject, bool hasParams = false) {
        // Set before the insert, as it is part of the key: a rule called both with and without
        // arguments is followed twice, because only the call without them can give VisitContext an
        // Id.
        subject.HasOtherParams |= hasParams;
        if (_followed.insert({&rule, subject}).second) Visit(rule, subject);
    }

    // Goes by the type of the fields, not their names, so a further Box of a condition or formula
    // in a node is followed without a change here.
    template<class Node>
    void VisitOperands(const Node& node, Subject subject) {
        for (const Engine::Field& field : Node::DescribeRecord().Fields) {
            if (field.Type == &TypeOf<Box<ConditionNode>>)
                Visit(*static_cast<const Box<ConditionNode>*>(field.In(&node)), subject);
            if (field.Type == &TypeOf<Box<FormulaNode>>)
                Visit(*static_cast<const Box<FormulaNode>*>(field.In(&node)), subject);
        }
    }

    template<class Node>
    void VisitContext(const Node& node, const Box<Node>& inner, Subject subject) {
        // GetContext is evaluated before the context changes, so it gets the old subject; the
        // where condition and the inner rule get the new one.
        Visit(node.GetContext, subject);
        // Starts as an unknown entity of the node's type, which the lines below make more exact.
        // Concrete and Constant set just the kind, so their counters are watched like those of any
        // entity of that kind.
        Subject changed{false, node.EntityType};
        if (node.ContextType == ChangeContextType::Context) changed = subject;
        if (node.ContextType == ChangeContextType::Concrete) changed.Kind = node.Link->EntityType;
        if (node.ContextType == ChangeContextType::Constant && node.Constant)
            changed.Kind = _data.CountersStatic.ConstantEntityCollection.at(node.Constant).Value->EntityType;
        // The client evaluates this formula in the root's context. After an earlier change of
        // context, or in a rule with arguments, it could mean another entity, so there the Id
        // stays null.
        if (node.ContextType == ChangeContextType::Calculate && subject.IsRoots && !subject.HasOtherParams)
            changed.Id = node.GetContext.get();
        Visit(node.WhereCondition, changed);
        Visit(inner, changed);
    }

    // Takes the narrowest description that the subject allows. For an entity counter 5, the root's
    // own entity gives one plain value, an Id gives one value with the formula to find the entity,
    // and "any hero" with heroes 1, 2 and 3 gives three values, one for each.
    void WatchCounter(int counterId, CounterType store, Subject subject) {
        if (counterId == 0 || (store != CounterType::Global && store != CounterType::Entity)) return;
        RefreshedValue value{.Type = RefreshType::Counter, .CounterId = {counterId}, .CounterType = store};
        if (store == CounterType::Global || subject.IsRoots) return Add(value);
        if (subject.Id) {
            value.ContextType = RefreshContextType::Calculate;
            value.GetEntity = *subject.Id;
            value.EntityType = subject.Kind;
            return Add(value);
        }
        // Quests and offers come and go, and can be watched only while they are there.
        if (subject.Kind != EntityType::Hero && subject.Kind != EntityType::Currency &&
            subject.Kind != EntityType::ShipRoom)
            return;
        value.ContextType = RefreshContextType::Concrete;
        for (int id : CollectionOf(subject.Kind)->Ids(_data)) {
            value.Entity = LinkEntity{subject.Kind, id};
            Add(value);
        }
    }

    // Without a link to one road, each road counts. Level and RoadCounterId are read from the
    // road's global counter; LevelRequiredPoints adds nothing to watch; the other types depend on
    // the last claimed reward.
    void WatchRoads(const FormulaNode& node) {
        for (const auto& [id, road] : _data.RoadsStatic.RoadCollection) {
            if (node.SelectEntityType == SelectEntityType::Link && node.Road != id) continue;
            if (node.FormulaRoadType == FormulaRoadType::Level ||
                node.FormulaRoadType == FormulaRoadType::RoadCounterId)
                WatchCounter(road.CounterId, CounterType::Global, {});
            else if (node.FormulaRoadType != FormulaRoadType::LevelRequiredPoints)
                Add({.Type = RefreshType::LastClaimedReward,
                     .Entity = LinkEntity{EntityType::Road, id},
                     .LastClaimedRewardType =
                         node.IsPremium ? LastClaimedRewardType::Premium : LastClaimedRewardType::Default});
        }
    }

    void Add(const RefreshedValue& value) {
        if (!_known.insert(Engine::Json::Write(value, Engine::Json::Defaults::LeaveOut)).second) return;
        // Takes the lowest free key, so that authored entries keep theirs: with 1 and 3 taken, the
        // next two get 2 and 4.
        int key = 1;
        while (_values.contains(key))
            key++;
        _values[key] = value;
    }

    const StaticData& _data;
    Map<int, RefreshedValue>& _values;
    std::set<std::string> _known;
    std::set<std::pair<const void*, Subject>> _followed;
};

} // namespace

void DeriveRefreshValues(StaticData& data) {
    EachRecord(TypeOf<StaticData>, &data, [&](const Type& type, void* record) {
        // What is known and followed counts for one root only, because two roots that call the
        // same rule both need its values.
        auto derive = [&](auto* root) { Watcher(data, root->RefreshValues).Visit(root->Value, {}); };
        if (&type == &TypeOf<ConditionRoot>) derive(static_cast<ConditionRoot*>(record));
        if (&type == &TypeOf<FormulaRoot>) derive(static_cast<FormulaRoot*>(record));
    });
}

} // namespace Quarvel::Design
