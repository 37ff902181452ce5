// The roots through which every other record holds a rule, and the section of the rules that are shared.
#pragma once

#include "design_data/records/rule_nodes.h"

namespace Quarvel::Design {

/// A change after which the client evaluates a rule again.
struct RefreshedValue {
    RefreshType Type{};
    Link<Quarvel::EntityType::Counter> CounterId;
    Quarvel::CounterType CounterType{};
    bool OnShowingStart = false;
    RefreshContextType ContextType{}; // whose counter, when it is an entity's
    Box<LinkEntity> Entity;           // that entity, or the road whose claims are watched
    Box<FormulaNode> GetEntity;
    Quarvel::EntityType EntityType{};
    Quarvel::LastClaimedRewardType LastClaimedRewardType{};
    FIELDS(RefreshedValue, Type, CounterId, CounterType, OnShowingStart, ContextType, Entity, GetEntity,
           EntityType, LastClaimedRewardType);
};

struct ConditionRoot {
    Box<ConditionNode> Value;
    Map<int, RefreshedValue> RefreshValues; // the keys mean nothing
    FIELDS(ConditionRoot, Value, RefreshValues);
};

struct FormulaRoot {
    Box<FormulaNode> Value;
    Map<int, RefreshedValue> RefreshValues;
    FIELDS(FormulaRoot, Value, RefreshValues);
};

struct ImpactRoot {
    Box<ImpactNode> Value;
    FIELDS(ImpactRoot, Value);
};

/// A formula for each of some entities of one kind.
struct LinkEntityMap {
    Quarvel::EntityType EntityType{};
    Map<int, FormulaRoot> Entities;
    FIELDS(LinkEntityMap, EntityType, Entities);
};

/// The rules that nodes of the internal kinds call by id.
struct ControllerElementsStatic {
    Entities<ControllerType::Impact, ImpactNode> ImpactCollection;
    Entities<ControllerType::Formula, FormulaNode> FormulaCollection;
    Entities<ControllerType::Condition, ConditionNode> ConditionCollection;
    FIELDS(ControllerElementsStatic, ImpactCollection, FormulaCollection, ConditionCollection);
};

} // namespace Quarvel::Design
