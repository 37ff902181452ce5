/*
 * Finds values inside a record by a textual path and edits two sorts of links that can stand
 * there. FieldAt walks the path; EntityLink::Of or ControllerLink::Read then recognises what it
 * found. An EntityLink keeps pointers into the record and changes it in place, so it must not be
 * used after that record has moved. A ControllerLink is a copy, which reaches the record again
 * through Write.
 */
#include "design_data/editor/links.h"

#include "design_data/records/kinds.h"
#include "engine/core/log.h"
#include "engine/core/parse_number.h"

namespace Quarvel {

namespace {

using namespace Design;

/// By the record's name: asking for its TypeOf would compile all tables of the design here.
template<class T>
T* RecordAs(AnyRecord value, std::string_view name) {
    // The cast rests on this name alone, so T and the name that a caller passes must belong
    // together.
    bool isIt = value.Type->Shape == Engine::Shape::Record && value.Type->Record().Name == name;
    return isIt ? static_cast<T*>(value.Value) : nullptr;
}

// An absent optional is filled here, so even a look-up can change the record.
AnyRecord Present(AnyRecord value) {
    if (value.Type->Shape != Engine::Shape::Optional) return value;
    return {value.Type->Element, EnsureHeld(*value.Type, value.Value)};
}

/// A record's field by its key, or the row of a list or a map by its number.
AnyRecord Inside(AnyRecord holder, std::string_view key) {
    if (holder.Type->Shape == Engine::Shape::Record) {
        RecordForm form = FormOf(*holder.Type, holder.Value);
        if (std::ranges::count(form.Keys, key) == 0)
            throw std::invalid_argument(fmt::format("{0} has no \"{1}\", but {2}{3}", form.Name, key,
                                                    fmt::join(form.Keys, ", "), Suggestion(key, form.Keys)));
        const Engine::Field* field = holder.Type->Record().Find(key);
        return {field->Type, field->In(holder.Value)};
    } else if (auto row = Engine::ParseNumber<int>(key); row && holder.Type->Each) {
        // Rows count from 1: for "3" the third call sets found, while for "0" or a number past the
        // end it stays null.
        const void* found = nullptr;
        int number = 0;
        holder.Type->Each(holder.Value, [&](const void*, const void* element) {
            if (++number == *row) found = element;
        });
        if (!found) throw std::invalid_argument(fmt::format("there is no row {0}", key));
        return {holder.Type->Element, const_cast<void*>(found)};
    }
    throw std::invalid_argument(fmt::format("there is no field {0}", key));
}

// A root is a wrapper: the rule itself is its "value", which FieldAt makes when it is absent.
AnyRecord NodeOf(AnyRecord rule) {
    bool isRoot = rule.Type->Shape == Engine::Shape::Record && rule.Type->Record().Name.ends_with("Root");
    return isRoot ? FieldAt(rule, "value") : rule;
}

int IdOfChoice(const NameTable& names, LinkKind kind, const std::string& name) {
    if (int id = names.IdOf(kind, name)) return id;
    throw std::invalid_argument(names.Missing(kind, name));
}

} // namespace

// Takes one key and calls itself with the rest: "speaker.hero_id" has 15 characters and its first
// key 7, so the next call gets the text from position 8. Equal lengths mean that no dot is left.
AnyRecord FieldAt(AnyRecord record, std::string_view path) {
    if (!record.Value) throw std::invalid_argument("there is no record");
    std::string_view key = path.substr(0, path.find('.'));
    AnyRecord value = Present(Inside(record, key));
    return key.size() == path.size() ? value : FieldAt(value, path.substr(key.size() + 1));
}

// Records that carry their own kind are tried first; then a bare id, or a list of them, gets its
// kind from the id's type. Exactly one of _single, _list and _map is set in a returned link, and
// the other methods branch on that.
std::optional<EntityLink> EntityLink::Of(EditorDataProcessor& registry, AnyRecord value) {
    EntityLink link(registry);
    bool isList = value.Type->Shape == Engine::Shape::List;
    if (auto* one = RecordAs<LinkEntity>(value, "LinkEntity")) {
        link._ownKind = &one->EntityType;
        link._single = &one->EntityId;
    } else if (auto* many = RecordAs<LinkEntityCollection>(value, "LinkEntityCollection")) {
        link._ownKind = &many->EntityType;
        link._list = &many->Entities;
    } else if (auto* map = RecordAs<LinkEntityMap>(value, "LinkEntityMap")) {
        link._ownKind = &map->EntityType;
        link._map = &map->Entities;
    } else if (auto kind = KindOfLink(isList ? *value.Type->Element : *value.Type)) {
        link._kind = *kind;
        link._list = isList ? static_cast<std::vector<int>*>(value.Value) : nullptr;
        link._single = isList ? nullptr : static_cast<int*>(value.Value);
    } else {
        return std::nullopt;
    }
    return link;
}

std::vector<std::string> EntityLink::Choices() const {
    std::vector<std::string> names(_single ? 1 : 0, "Empty");
    LinkKind kind = Kind();
    if (const auto* type = std::get_if<EntityType>(&kind)) {
        for (int id : _registry->GetOrderedEntities(*type))
            names.push_back(_registry->NameOf(id));
    } else {
        for (const auto& entry : _registry->Names.Of(kind))
            names.push_back(entry.first);
    }
    return names;
}

std::vector<std::string> EntityLink::Chosen() const {
    std::vector<std::string> names;
    for (int id : Ids()) {
        std::string name = _registry->Names.NameOf(Kind(), id);
        // For an id 42 without a name, a list shows "Error" and a single link an empty text; a
        // single link that holds 0 shows "Empty".
        names.push_back(!name.empty() ? name : !_single ? "Error" : id < 1 ? "Empty" : "");
    }
    return names;
}

std::vector<int> EntityLink::Ids() const {
    if (!_map) return _list ? *_list : std::vector{*_single};
    std::vector<int> ids;
    for (const auto& [id, formula] : *_map)
        ids.push_back(id);
    return ids;
}

int EntityLink::IdAt(std::size_t row) const {
    std::vector<int> ids = Ids();
    return row < ids.size() ? ids[row] : throw std::out_of_range("the link has no such row");
}

void EntityLink::Put(int id) {
    if (_map)
        (*_map)[id];
    else
        (_list ? _list->emplace_back() : *_single) = id;
    _registry->Save();
}

// Doesn't check the row of a list, which Clone has done through IdAt. A map is emptied and filled
// again under the changed key, so the formula of the old id moves to the new one.
void EntityLink::Replace(std::size_t row, int id) {
    if (!_map) return void((_list ? (*_list)[row] : *_single) = id);
    int old = IdAt(row);
    for (auto& [key, formula] : std::exchange(*_map, {}))
        (*_map)[key == old ? id : key] = std::move(formula);
}

// The name is resolved before Put runs, so an unknown one throws with the link unchanged. In a
// list or a map "Empty" is looked up like other names.
void EntityLink::Choose(const std::string& name) {
    Put(_single && name == "Empty" ? 0 : IdOfChoice(_registry->Names, Kind(), name));
}

void EntityLink::RemoveAt(std::size_t row) {
    // Comes first even for a single link, since it throws for a missing row before anything
    // changes.
    int id = IdAt(row);
    if (_single) return Put(0);
    if (_map) _map->erase(id);
    if (_list) _list->erase(_list->begin() + row);
    _registry->Save();
}

void EntityLink::Create(const std::string& name) {
    if (!std::holds_alternative<EntityType>(Kind()))
        throw std::invalid_argument(fmt::format("a {0} is no entity", KindText(Kind())));
    // A new entity moves those of its kind, and this link may stand in one of them: so it is linked first.
    EntityType type = std::get<EntityType>(Kind());
    // Asked before the link is written, because AddEntity runs last and a refusal there would
    // leave an id that names nothing.
    if (!_registry->CanAdd(type, name)) return Engine::Log::Error("No entity {0} can be made", name);
    int id = _registry->GenerateId();
    Put(id);
    _registry->AddEntity(type, name, id);
}

void EntityLink::Clone(std::size_t row) {
    int source = IdAt(row);
    // An empty single link passes IdAt with the id 0, so it is refused here.
    if (source == 0) throw std::invalid_argument("nothing is linked there");
    if (!_registry->CanCopy(source)) return Engine::Log::Error("The entity {0} can't be copied", source);
    int copy = _registry->GenerateId();
    // As in Create, the link gets the new id first and the entity is made under it afterwards.
    Replace(row, copy);
    _registry->CopyEntity(source, copy);
}

void EntityLink::ChangeKind(EntityType type) {
    if (!_ownKind) throw std::invalid_argument("this link has a fixed kind");
    *_ownKind = type;
    // The ids belong to the former kind, so they go. Put(0) asks for the save itself; the two
    // clears leave that to the next line.
    _map ? _map->clear() : _list ? _list->clear() : Put(0);
    _registry->Save();
}

// A node that is no internal call gives Index 0, which Refresh doesn't report.
std::optional<ControllerLink> ControllerLink::Read(const Source& source, AnyRecord rule) {
    rule = NodeOf(rule);
    ControllerLink link;
    std::vector<int> values;
    if (auto* impact = RecordAs<ImpactNode>(rule, "ImpactNode")) {
        link = {ControllerType::Impact,
                impact->TemplateId == ImpactTemplate::ImpactInternal ? impact->ImpactId.Id : 0};
        values = impact->IntParam.value_or(values);
    } else if (auto* condition = RecordAs<ConditionNode>(rule, "ConditionNode")) {
        bool isCall = condition->TemplateId == ConditionTemplate::ConditionInternal;
        link = {ControllerType::Condition, isCall ? condition->ConditionId.Id : 0};
        values = condition->IntParam.value_or(values);
    } else if (auto* formula = RecordAs<FormulaNode>(rule, "FormulaNode")) {
        bool isCall = formula->TemplateId == FormulaTemplate::FormulaInternal;
        link = {ControllerType::Formula, isCall ? formula->FormulaId.Id : 0};
        if (formula->InternalParams)
            std::ranges::transform(*formula->InternalParams, std::back_inserter(values),
                                   &InternalParam::Index);
    } else {
        return std::nullopt;
    }
    link.Refresh(source);
    // Stored values are matched by position: with 5 and 7 stored and three parameters declared,
    // the result is 5, 7 and 0. Surplus stored values are left out.
    for (std::size_t i = 0; i < std::min(values.size(), link.Params.size()); i++)
        link.Params[i].Value = values[i];
    return link;
}

void ControllerLink::Write(AnyRecord rule) const {
    rule = NodeOf(rule);
    // Reset wipes the node, so an impact's condition and a formula's argument are moved out first.
    // For an Index below 1 the node stays wiped and both are dropped.
    Box<ConditionNode> guard;
    Box<FormulaNode> lastArgument;
    if (auto* impact = RecordAs<ImpactNode>(rule, "ImpactNode")) guard = std::move(impact->NeededExecute);
    if (auto* formula = RecordAs<FormulaNode>(rule, "FormulaNode"))
        lastArgument = std::move(formula->FormulaParam);
    Reset(*rule.Type, rule.Value);
    if (Index < 1) return;
    std::vector<int> values;
    std::ranges::transform(Params, std::back_inserter(values), &Param::Value);
    if (auto* impact = RecordAs<ImpactNode>(rule, "ImpactNode")) {
        impact->TemplateId = ImpactTemplate::ImpactInternal;
        impact->ImpactId = Index;
        impact->IntParam = values;
        impact->NeededExecute = std::move(guard);
    } else if (auto* condition = RecordAs<ConditionNode>(rule, "ConditionNode")) {
        condition->TemplateId = ConditionTemplate::ConditionInternal;
        condition->ConditionId = Index;
        condition->IntParam = values;
    } else if (auto* formula = RecordAs<FormulaNode>(rule, "FormulaNode")) {
        formula->TemplateId = FormulaTemplate::FormulaInternal;
        formula->FormulaId = Index;
        // The kept formula stands in for the last number: of the values 4 and 9 only 4 is written.
        // With IsLastParamSet both are written and the old formula is dropped.
        if (lastArgument && !values.empty() && !IsLastParamSet) {
            formula->FormulaParam = std::move(lastArgument);
            values.pop_back();
        }
        formula->InternalParams.emplace();
        for (int value : values)
            formula->InternalParams->emplace_back().Index = value;
    }
}

void ControllerLink::Refresh(const Source& source) {
    const Graph* graph = source.FindGraph(Type, Index);
    if (!graph && Index > 0)
        Engine::Log::Error("The link to the {0} {1} is dropped: it is gone", KindText(Type), Index);
    // Taken out before the graph is tested, so a dropped link ends up without parameters too.
    std::vector<Param> old = std::exchange(Params, {});
    if (!graph) {
        Index = 0;
        return;
    }
    for (const GraphParam& declared : graph->Params) {
        // Matched by id, so reordering the parameters keeps their values. With 5 under the id 1
        // and 7 under 2, a graph that now declares 2 and 3 gives 7 and 0.
        auto kept = std::ranges::find(old, declared.Id, [](const Param& param) { return param.Declared.Id; });
        Params.push_back({declared, kept != old.end() ? kept->Value : 0});
    }
}

void ControllerLink::ChangeValue(const Source& source, const std::string& name) {
    int index = name == "Empty" ? 0 : IdOfChoice(source.Names, Type, name);
    // Parameter ids count within one graph, so values of the former graph must be gone before
    // Refresh matches by id. Choosing the same graph again keeps them.
    if (std::exchange(Index, index) != index) Params.clear();
    Refresh(source);
}

} // namespace Quarvel
