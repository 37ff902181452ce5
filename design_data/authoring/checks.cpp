/*
 * Checks the whole of the static data and returns its mistakes as texts that begin with their
 * place. The first pass walks the records by their type descriptions, while _path, _owner and
 * _context tell where it stands; links that can lead from one owner on into another are gathered
 * in _uses. The second pass follows those uses and reports the ways that lead back to themselves.
 * It has to come second, as it needs _uses and _places complete.
 */
#include "design_data/authoring/checks.h"

#include <cstring>
#include <set>

#include "design_data/authoring/text/source_reader.h"
#include "design_data/records/collections.h"
#include "design_data/records/kinds.h"

namespace Quarvel::Design {

using Engine::Field;
using Engine::Shape;
using Engine::Type;
using Engine::TypeOf;

namespace {

/// Changes, places in an order, and what rules calculate with. Every other number is at least 0.
constexpr std::string_view SignedKeys[] = {
    "win_rating_change", "lose_rating_change", "change_step", "value", "order",
    "sorting_order",     "reward_priority",    "Index"};

// Only floating-point numbers and integers of int's size are looked at; whatever else comes in
// counts as not below 0.
bool IsBelowZero(const Type& type, const void* value) {
    if (type.Shape == Shape::Float)
        return type.Size == sizeof(float) ? *static_cast<const float*>(value) < 0
                                          : *static_cast<const double*>(value) < 0;
    return type.Shape == Shape::Integer && type.Size == sizeof(int) && *static_cast<const int*>(value) < 0;
}

class Checker {
public:
    Checker(const StaticData& data, const Source& source) : _data(data), _source(source) {}

    std::vector<std::string> Run() {
        for (const Field& section : StaticData::DescribeRecord().Fields) {
            _file = FileOfSection(section);
            CheckRecord(*section.Type, section.In(&_data));
        }
        // A rule doesn't know who will call it, so it starts in the context Anything; an entity
        // starts in its own.
        for (const auto& [owner, uses] : _uses)
            FindCircles({owner, IsRule(owner.first) ? Anything : owner});
        // The list is moved out, so a Checker is good for one Run.
        return std::move(_mistakes);
    }

private:
    /// An entity or a shared rule.
    using Owner = std::pair<LinkKind, int>;
    static constexpr Owner Anything{EntityType::None, 0};

    struct Use {
        Owner Used;                   // without an id, the task or the road that is the context
        std::optional<Owner> Context; // none is the user's own
        auto operator<=>(const Use&) const = default;
    };
    /// What is used, and in which context.
    using Step = std::pair<Owner, Owner>;

    /// What JSON can hold, less what a call's arguments and refresh values add below a rule.
    static constexpr int MaxDepth = 90;

    // Checks one record field by field. Fields that are still at their reset value, or that the
    // record's kind doesn't use, are passed over, so leftovers there aren't reported. A code
    // without a row is a mistake unless it is 0.
    void CheckRecord(const Type& type, const void* record) {
        const KindTable* kinds = KindsOf(type);
        const KindTable::Row* row = kinds ? kinds->RowOf(record) : nullptr;
        if (kinds && !row && kinds->CodeOf(record) != 0)
            Report(fmt::format("{0} is no kind of {1}", kinds->CodeOf(record), type.Record().Name));
        if (IsRuleNode(type)) CheckRule(type, record);
        const std::optional<Owner> outer = _context, inner = ContextWithin(type, record);
        for (const Field& field : type.Record().Fields) {
            // A window's id may be the number of a parameter instead.
            if (IsReset(*field.Type, field.In(record)) || (kinds && !kinds->Uses(row, field)) ||
                field.Type == &TypeOf<Link<DropdownType::WindowId>>)
                continue;
            _path.emplace_back(field.Key);
            // "get_context" works out the new context, so it is itself still calculated in the
            // outer one; the other fields already run in the inner one.
            _context = field.Key == "get_context" ? outer : inner;
            std::optional<LinkKind> names = KindOfIds(type, record, field);
            // Ids are checked as links instead, and the numbers of rule nodes may be negative.
            if (!names && !IsRuleNode(type) && std::ranges::count(SignedKeys, field.Key) == 0 &&
                IsBelowZero(*field.Type, field.In(record)))
                Report("it is below 0");
            Check(*field.Type, field.In(record), names);
            _path.pop_back();
        }
        // Put back for the siblings of this record, which the change of context doesn't concern.
        _context = outer;
    }

    // Gives the context for what stands below this record. Only the three kinds of rule nodes can
    // change it; below others it stays as it is.
    std::optional<Owner> ContextWithin(const Type& type, const void* rule) const {
        if (&type == &TypeOf<ConditionNode>)
            return ContextWithin(*static_cast<const ConditionNode*>(rule),
                                 ConditionTemplate::ConditionChangeContext);
        if (&type == &TypeOf<FormulaNode>)
            return ContextWithin(*static_cast<const FormulaNode*>(rule),
                                 FormulaTemplate::FormulaChangeContext);
        if (&type == &TypeOf<ImpactNode>)
            return ContextWithin(*static_cast<const ImpactNode*>(rule), ImpactTemplate::ImpactChangeContext);
        return _context;
    }

    template<class Node>
    std::optional<Owner> ContextWithin(const Node& node, auto change) const {
        if (node.TemplateId != change || node.ContextType == ChangeContextType::Context) return _context;
        IndexEntity entity;
        // A calculated context can be known here only if its formula is a plain value; for other
        // formulas the entity stays as it was constructed.
        if (node.ContextType == ChangeContextType::Calculate && node.GetContext &&
            node.GetContext->TemplateId == FormulaTemplate::FormulaValue)
            entity = {node.EntityType, static_cast<int>(node.GetContext->Value)};
        if constexpr (requires { node.Link; })
            if (node.ContextType == ChangeContextType::Concrete && node.Link) entity = node.Link->Entity();
        // A quest stands for its task, because availability is followed by task: a context of
        // quest 7 with task 3 becomes task 3.
        const Quest* quest =
            entity.Kind == EntityType::Quest ? _data.QuestStatic.QuestCollection.Find(entity.Id) : nullptr;
        return quest ? Owner(EntityType::Task, quest->TaskId) : Owner(entity.Kind, entity.Id);
    }

    void Check(const Type& type, const void* value, std::optional<LinkKind> names) {
        // Returns before counting, so that _depth goes up and down in pairs. It also keeps the
        // recursion itself within bounds.
        if (_depth >= MaxDepth) return Report("this is nested too deeply");
        _depth++;
        if (type.Shape == Shape::Record)
            CheckRecord(type, value);
        else if (type.Each)
            CheckElements(type, value, names);
        else if (names)
            CheckLink(*names, *static_cast<const int*>(value));
        _depth--;
    }

    // Walks a list, a map or an optional. Elements of a list are numbered from 1 and an optional
    // adds no step to the path. For a map the key takes the place of the number, written as a name
    // where it is an id or an enum value.
    void CheckElements(const Type& type, const void* holder, std::optional<LinkKind> names) {
        int row = 0; // as in the designers' tool
        type.Each(holder, [&](const void* key, const void* element) {
            if (type.Shape == Shape::Optional) return Check(*type.Element, element, names);
            int number = ++row;
            if (key) std::memcpy(&number, key, sizeof(number));
            _path.push_back(key && names            ? NameOf({*names, number})
                            : key && type.Key->Enum ? Engine::EnumText(type.Key->Enum(), number)
                                                    : std::to_string(number));
            // A map whose key type is itself a link holds the owners, so its element is checked as
            // a record of its own.
            if (key && KindOfLink(*type.Key)) {
                CheckOwner({*names, number}, *type.Element, element);
            } else {
                // In other maps the ids are the keys, so the values aren't checked as links; in a
                // list the elements are the ids.
                if (key && names) CheckLink(*names, number);
                Check(*type.Element, element, key ? std::nullopt : names);
            }
            _path.pop_back();
        });
    }

    // Checks an entity or a rule under its key. While this runs, _owner lets CheckLink and
    // CheckAvailability note the uses under the right name.
    void CheckOwner(Owner owner, const Type& type, const void* record) {
        _owner = owner;
        if (const Field* id = type.Record().Find("id")) {
            if (*static_cast<const int*>(id->In(record)) != owner.second)
                Report("its \"id\" can't change: accounts hold it");
            // One set serves all kinds, so two entities of different kinds can't share an id
            // either.
            if (!_entityIds.insert(owner.second).second)
                Report(fmt::format("its id {0} is taken", owner.second));
        }
        Check(type, record, {});
        // Kept while _path still points at the owner, since FindCircles reports long after the
        // walk has left it.
        _places[owner] = Place();
        _owner.reset();
    }

    void CheckLink(LinkKind kind, int id) {
        const Collection* collection = CollectionOf(kind);
        // Kinds with a collection are looked up in the data, the others by their name. A link to
        // nothing returns here and so never gets into _uses.
        if (collection ? !collection->Find(_data, id) : _source.Names.NameOf(kind, id).empty())
            return Report(fmt::format("there is no {0} with id {1}", KindText(kind), id));
        if (_owner && Runs(_owner->first, kind)) _uses[*_owner].insert({{kind, id}, _context});
    }

    // Constant maps count as rules too: they are followed in the context of whoever uses them.
    static bool IsRule(LinkKind kind) {
        return std::holds_alternative<ControllerType>(kind) ||
               kind == LinkKind(EntityType::ConstantMapCollection);
    }

    /// Whether what is of the first kind, when it is used, uses what it names of the second in the same way.
    bool Runs(LinkKind owner, LinkKind named) const {
        // A rule, or an availability condition, leads on only into rules. Otherwise only a reward
        // generator that names a generator, or a product that names a product, can close a circle.
        if (IsRule(owner) || SaysWhetherAvailable()) return IsRule(named);
        return owner == named &&
               (owner == LinkKind(EntityType::RewardGenerator) || owner == LinkKind(EntityType::Product));
    }

    /// Whether this is the condition by which a task or a road is available.
    bool SaysWhetherAvailable() const {
        // The path begins with the collection and the owner's key, so index 2 is the owner's own
        // field.
        return _owner && _path.size() > 2 && _path[2] == "available" &&
               (_owner->first == LinkKind(EntityType::Task) || _owner->first == LinkKind(EntityType::Road));
    }

    /// These two conditions ask in turn whether a task or a road is available.
    void CheckAvailability(const ConditionNode& condition) {
        bool asksQuest = condition.TemplateId == ConditionTemplate::ConditionQuest;
        if (!asksQuest && condition.TemplateId != ConditionTemplate::ConditionRoad) return;
        // Elsewhere the question can't come back to the one who asks, so no use is noted.
        if (!_owner || !(IsRule(_owner->first) || SaysWhetherAvailable())) return;
        const Quest* quest = asksQuest && condition.SelectEntityType != SelectEntityType::Context
                                 ? _data.QuestStatic.QuestCollection.Find(condition.TaskId)
                                 : nullptr;
        // Without a quest the id is 0, which Follow takes for the task or road of the context.
        Owner asked(asksQuest ? EntityType::Task : EntityType::Road, quest ? quest->TaskId.Id : 0);
        _uses[*_owner].insert({asked, _context});
    }

    void CheckRule(const Type& type, const void* node) {
        if (&type == &TypeOf<ConditionNode>) {
            auto& condition = *static_cast<const ConditionNode*>(node);
            CheckAvailability(condition);
            if (condition.TemplateId == ConditionTemplate::ConditionEqual &&
                condition.EqualType == EqualOperatorType::None)
                Report("a comparison needs its \"equal_type\"");
            if (condition.TemplateId == ConditionTemplate::ConditionInternal)
                CheckCall(ControllerType::Condition, condition.ConditionId, condition.IntParam->size());
        } else if (&type == &TypeOf<FormulaNode>) {
            auto& formula = *static_cast<const FormulaNode*>(node);
            // The separate parameter counts as one more argument: two internal ones and a
            // FormulaParam make three.
            if (formula.TemplateId == FormulaTemplate::FormulaInternal)
                CheckCall(ControllerType::Formula, formula.FormulaId,
                          formula.InternalParams->size() + (formula.FormulaParam ? 1 : 0));
        } else {
            auto& impact = *static_cast<const ImpactNode*>(node);
            if (impact.TemplateId == ImpactTemplate::ImpactInternal)
                CheckCall(ControllerType::Impact, impact.ImpactId, impact.IntParam->size());
            if (impact.TemplateId == ImpactTemplate::ImpactWhile &&
                (!impact.While || impact.While->TemplateId == ConditionTemplate::None))
                Report("a loop without \"while\" never ends");
        }
    }

    void CheckCall(ControllerType language, int id, std::size_t arguments) {
        if (id == 0) Report("it calls no rule");
        const Graph* graph = _source.FindGraph(language, id);
        // The counts are compared only if the rule's graph is found.
        if (graph && graph->Params.size() != arguments)
            Report(fmt::format("{0} takes {1} arguments, not {2}", graph->Name, graph->Params.size(),
                               arguments));
    }

    // Searches depth first from one owner in one context. _way holds the steps from the start to
    // here, so meeting one of them again closes a circle: if A uses B and B uses A, the text ends
    // in "A > B > A".
    void FindCircles(Step step) {
        // This must come before the look into _followed, which already holds the steps of the way
        // and would hide the circle.
        if (auto start = std::ranges::find(_way, step); start != _way.end()) {
            std::set<Owner> owners;
            std::string circle;
            for (; start != _way.end(); ++start) {
                owners.insert(start->first);
                circle += NameOf(start->first) + " > ";
            }
            // Compared as a set of owners, without order or context, so a circle entered at B
            // instead of A isn't told twice.
            if (_circles.insert(owners).second)
                _mistakes.push_back(fmt::format("{0}: it leads back to itself: {1}{2}", _places[step.first],
                                                circle, NameOf(step.first)));
            return;
        }
        auto uses = _uses.find(step.first);
        // A step is followed once, which also ends the search. The context is part of the step, as
        // the same rule can lead elsewhere in another one.
        if (uses == _uses.end() || !_followed.insert(step).second) return;
        _way.push_back(step);
        // A use that names no context of its own runs in that of its user.
        for (const Use& use : uses->second)
            Follow(use.Used, use.Context.value_or(step.second));
        _way.pop_back();
    }

    // Picks the context for the next step. A rule keeps the one it is given, while an entity
    // becomes its own. Id 0 means the context's entity if that has the right kind; if not, it
    // could be any of that kind, so all with uses are tried.
    void Follow(Owner used, Owner context) {
        if (IsRule(used.first)) return FindCircles({used, context});
        if (used.second != 0) return FindCircles({used, used});
        if (context.first == used.first) return FindCircles({context, context});
        // FindCircles only reads _uses, so this loop may run while others further up are still
        // going through it.
        for (const auto& [any, uses] : _uses)
            if (any.first == used.first) FindCircles({any, any});
    }

    std::string NameOf(Owner owner) const {
        std::string name = _source.Names.NameOf(owner.first, owner.second);
        return name.empty() ? std::to_string(owner.second) : name;
    }

    std::string Place() const {
        const auto* language = _owner ? std::get_if<ControllerType>(&_owner->first) : nullptr;
        if (!language) return fmt::format("{0}: {1}", _file, fmt::join(_path, "."));
        // A rule has its own place in the sources, which replaces the file and the first step of
        // the path. An owner is set only below that step, so there is one to drop.
        return fmt::format("{0}: {1}", _source.FindGraph(*language, _owner->second)->Place,
                           fmt::join(std::span(_path).subspan(1), "."));
    }

    void Report(std::string_view message) { _mistakes.push_back(fmt::format("{0}: {1}", Place(), message)); }

    const StaticData& _data;
    const Source& _source;
    std::vector<std::string> _mistakes;

    std::string _file;
    std::vector<std::string> _path;
    int _depth = 0;
    // Set only while CheckOwner runs; outside it, places are given by file and no uses are noted.
    std::optional<Owner> _owner;
    std::set<int> _entityIds;

    std::optional<Owner> _context; // of what is being checked; none is the owner's own
    std::map<Owner, std::set<Use>> _uses;
    std::map<Owner, std::string> _places;
    std::vector<Step> _way;
    std::set<Step> _followed;
    std::set<std::set<Owner>> _circles; // that have been told
};

} // namespace

std::vector<std::string> FindMistakes(const StaticData& document, const Source& source) {
    return Checker(document, source).Run();
}

} // namespace Quarvel::Design
