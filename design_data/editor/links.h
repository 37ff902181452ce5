// Edits the links of an entity's record, which are found by the keys that lead to them: "task_id",
// "speaker.hero_id", "levels.3.reward.currency" (rows count from 1). Only ids are stored; names and choices
// are worked out when they are asked for.
#pragma once

#include "design_data/editor/editor_data_processor.h"

namespace Quarvel {

/// The value at the path, with the absent records on the way made. Throws for an unknown key.
Design::AnyRecord FieldAt(Design::AnyRecord record, std::string_view path);

/// One entity, a list of them, or the entities of a map of formulas. Operations throw for a name that is no
/// choice.
class EntityLink {
public:
    /// Nothing when the value is neither.
    static std::optional<EntityLink> Of(EditorDataProcessor& registry, Design::AnyRecord value);

    /// Those of a single link begin with "Empty".
    std::vector<std::string> Choices() const;
    /// "Error" stands for an id of a list that names nothing.
    std::vector<std::string> Chosen() const;

    /// A list gets it at its end. So does a map, with an empty formula, unless it has that row already.
    void Choose(const std::string& name);
    void RemoveAt(std::size_t row);
    /// Links a new entity of that name, or a copy of the one that is linked. When none can be made, nothing
    /// changes.
    void Create(const std::string& name);
    void Clone(std::size_t row);
    /// For the links that say their kind themselves. What they held is dropped.
    void ChangeKind(EntityType type);

private:
    explicit EntityLink(EditorDataProcessor& registry) : _registry(&registry) {}
    Design::LinkKind Kind() const { return _ownKind ? *_ownKind : _kind; }
    std::vector<int> Ids() const;
    int IdAt(std::size_t row) const;
    void Put(int id);
    void Replace(std::size_t row, int id);

    EditorDataProcessor* _registry;
    Design::LinkKind _kind;
    EntityType* _ownKind = nullptr;
    int* _single = nullptr;
    std::vector<int>* _list = nullptr;
    Design::Map<int, Design::FormulaRoot>* _map = nullptr;
};

/// The call of a shared rule, with a value for each parameter that the rule declares.
struct ControllerLink {
    struct Param {
        Design::GraphParam Declared;
        int Value = 0;
    };

    /// Of a rule's node or root; without an Index when that is no call. Nothing for any other value.
    static std::optional<ControllerLink> Read(const Design::Source& source, Design::AnyRecord rule);
    /// Makes the node this call, or none.
    void Write(Design::AnyRecord rule) const;

    /// Follows the graph's parameters, and keeps the values of those that are still there. A link to a graph
    /// that is gone is dropped, which is reported.
    void Refresh(const Design::Source& source);
    /// "Empty", or the name of a graph. Throws for any other.
    void ChangeValue(const Design::Source& source, const std::string& name);

    ControllerType Type{};
    int Index = 0;
    std::vector<Param> Params;
    /// Its value then takes the place of a formula that was the last argument.
    bool IsLastParamSet = false;
};

} // namespace Quarvel
