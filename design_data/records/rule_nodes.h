// The three rule languages as trees of flat nodes: a condition answers yes or no, a formula gives a number,
// an impact changes the player's state. An absent condition holds, an absent formula is 0.
#pragma once

#include "design_data/records/link.h"
#include "design_data/records/rule_enums.h"
#include "foundation/contracts/match_result_log.h"

namespace Quarvel::Design {

// Names an entity whose kind is itself data. A Link has the kind fixed in its type, which doesn't
// do where a rule may point at a hero in one node and a road in another.
struct LinkEntity {
    // The member hides the enum of the same name inside the struct, so the type needs its
    // namespace. The nodes below do the same for their fields that are named after an enum.
    Quarvel::EntityType EntityType{};
    int EntityId = 0;

    IndexEntity Entity() const { return {EntityType, EntityId}; }
    FIELDS(LinkEntity, EntityType, EntityId);
};

// One kind for the whole list, so the ids can't mix, say, heroes and perks.
struct LinkEntityCollection {
    Quarvel::EntityType EntityType{};
    std::vector<int> Entities;
    FIELDS(LinkEntityCollection, EntityType, Entities);
};

/// Picks one of the controls that share a control id. Without a kind it matches all.
struct TutorialContext {
    TutorialContextType Type{};
    Box<LinkEntity> Entity;
    int Value = 0;
    FIELDS(TutorialContext, Type, Entity, Value);
    KINDS(Type, EntityTutorialContext(Entity), IndexTutorialContext(Value));
};

// The three node types contain each other: a condition can hold formulas and an impact, and both
// of those can hold conditions. These declarations let ConditionNode name the other two before
// they are defined, and Box makes the nesting possible.
struct FormulaNode;
struct ImpactNode;

// One struct for all kinds of condition. TemplateId says which kind a node is, and KINDS at the
// end says which fields that kind uses; the others keep their defaults and mean nothing. Several
// kinds share a field, so before changing one, look for it in every entry of KINDS.
struct ConditionNode {
    ConditionTemplate TemplateId{};
    Box<ConditionNode> CheckHeroCondition;
    Box<ConditionNode> Condition;
    ChangeContextType ContextType{};
    Box<FormulaNode> GetContext;
    Box<LinkEntity> Link;
    // Written with Design:: because the field Link above hides the template of that name within
    // this struct. FormulaNode has the same clash.
    Design::Link<Quarvel::EntityType::ConstantCollection> Constant;
    Quarvel::EntityType EntityType{};
    Quarvel::EntityValueType EntityValueType{};
    Box<ConditionNode> WhereCondition;
    LogicOperatorType LogicType{};
    // Conjunction and disjunction both use this pair, and each joins just two conditions. For
    // three, nest them: Value1 holds A, and Value2 holds another conjunction of B and C.
    Box<ConditionNode> Value1;
    Box<ConditionNode> Value2;
    Box<FormulaNode> GetEntityId;
    Design::Link<Quarvel::EntityType::ConstantListCollection> ConstantList;
    Design::Link<DropdownType::ControlId> ControlId;
    Box<TutorialContext> Context;
    Quarvel::EntityIdType EntityIdType{};
    Box<FormulaNode> CalculateId;
    Design::Link<Quarvel::EntityType::Counter> CounterId;
    Quarvel::CounterType CounterType{};
    // The value for a counter pool. It is separate from the numbered pair below, which are the two
    // sides of a comparison.
    Box<FormulaNode> FormulaValue;
    Box<FormulaNode> FormulaValue1;
    Box<FormulaNode> FormulaValue2;
    // Compares the two formulas above. For "at least 5", one side is a FormulaValue node with
    // Value 5 and the operator is MoreEqual or LessEqual, depending on which side that is.
    EqualOperatorType EqualType{};
    Quarvel::SelectEntityType SelectEntityType{};
    Design::Link<Quarvel::EntityType::Hero> HeroId;
    // Because of this field, a condition can't be assumed to be made of conditions and formulas
    // alone.
    Box<ImpactNode> Impact;
    Quarvel::LastResultType LastResultType{};
    bool Win = false;
    int Count = 0;
    // The condition that a negation turns round. In FormulaNode the field called Value is a
    // number, and in ImpactNode it is a formula.
    Box<ConditionNode> Value;
    int IndexParam = 0; // counts from 1
    int ValueParam = 0;
    Box<FormulaNode> GetHero;
    Box<FormulaNode> GetPerk;
    Design::Link<Quarvel::EntityType::Quest> TaskId; // a quest, whatever the name says
    Quarvel::QuestDifficulty QuestDifficulty{};
    Quarvel::QuestType QuestType{};
    Quarvel::TaskType TaskType{};
    // Used by ConditionQuestState. ConditionQuest also links a quest, but through TaskId.
    Design::Link<Quarvel::EntityType::Quest> QuestId;
    int WeekId = 0;
    bool HasState = false;
    QuestStateType State{};
    QuestPremiumType Premium{};
    bool HasActiveTask = false;
    Quarvel::ConditionRoadType ConditionRoadType{};
    std::string SceneId;                           // empty: any scene
    Design::Link<DropdownType::WindowId> WindowId; // in a context with parameters: which of them, from 1
    bool OnShowStart = false;
    Quarvel::DeltaPurposeConditionType DeltaPurposeConditionType{};
    // Links a controller and not an entity, so its ids are separate from those of the entities.
    Design::Link<ControllerType::Condition> ConditionId;
    // Being optional, it keeps a list that was left out apart from one that is present and empty.
    std::optional<std::vector<int>> IntParam;

    // Lists the fields of all kinds together, whereas KINDS splits them up by kind. A new field
    // belongs here and in the entry of each kind that uses it.
    FIELDS(ConditionNode, TemplateId, CheckHeroCondition, Condition, ContextType, GetContext, Link, Constant,
           EntityType, EntityValueType, WhereCondition, LogicType, Value1, Value2, GetEntityId, ConstantList,
           ControlId, Context, EntityIdType, CalculateId, CounterId, CounterType, FormulaValue, FormulaValue1,
           FormulaValue2, EqualType, SelectEntityType, HeroId, Impact, LastResultType, Win, Count, Value,
           IndexParam, ValueParam, GetHero, GetPerk, TaskId, QuestDifficulty, QuestType, TaskType, QuestId,
           WeekId, HasState, State, Premium, HasActiveTask, ConditionRoadType, SceneId, WindowId, OnShowStart,
           DeltaPurposeConditionType, ConditionId, IntParam);
    // clang-format off
    KINDS(TemplateId,
          ConditionCareerNode(CheckHeroCondition),
          ConditionChangeContext(Condition, ContextType, GetContext, Link, Constant, EntityType,
                                 EntityValueType, WhereCondition, LogicType),
          ConditionConjunction(Value1, Value2),
          ConditionConstantListContains(ConstantList, GetEntityId),
          ConditionControl(ControlId, Context),
          ConditionCounter(CounterId, CounterType, EntityIdType, CalculateId),
          ConditionCounterPool(CounterId, FormulaValue, CounterType, EntityIdType, CalculateId),
          ConditionDialogShown(),
          ConditionDisjunction(Value1, Value2),
          ConditionEqual(FormulaValue1, EqualType, FormulaValue2),
          ConditionHero(SelectEntityType, HeroId),
          ConditionImpact(Impact),
          ConditionInternal(ConditionId, IntParam),
          ConditionLastResult(LastResultType, Win),
          ConditionMatchChangeHeroHp(),
          ConditionMatchError(Count),
          ConditionNegation(Value),
          ConditionParameter(IndexParam, ValueParam),
          ConditionPerk(GetHero, GetPerk),
          ConditionQuest(SelectEntityType, TaskId, QuestDifficulty, QuestType, TaskType),
          ConditionQuestState(SelectEntityType, QuestId, WeekId, HasState, State, Premium, HasActiveTask),
          ConditionRoad(ConditionRoadType),
          ConditionScene(SceneId),
          ConditionTrue(),
          ConditionWindow(WindowId, OnShowStart),
          DeltaPurposeCondition(DeltaPurposeConditionType));
    // clang-format on
};

/// One argument for a shared formula.
struct InternalParam {
    // The enum sits inside the struct, so its names are declared as a friend, which places them in
    // the namespace and not among the members.
    enum class Type { Value, Parameter };
    friend ENUM_NAMES(Type, Value, Parameter);

    int Index = 0; // the value itself, or which of the caller's parameters, from 0
    // Decides how Index is read. With Index 2, Value passes the number 2, while Parameter passes
    // on the caller's third parameter.
    Type ParamType{};
    Box<FormulaNode> Formula; // carried, never evaluated
    // The names in the document are spelt out with their capitals, so renaming a member here must
    // not change the text in quotes.
    FIELDS(InternalParam, FIELD_AS(Index, "Index"), FIELD_AS(ParamType, "ParamType"),
           FIELD_AS(Formula, "Formula"));
};

// Built like ConditionNode: TemplateId picks the kind and KINDS the fields that count. Operands
// are formulas themselves, so a calculation is a tree whose leaves are kinds such as FormulaValue
// or FormulaCounter.
struct FormulaNode {
    FormulaTemplate TemplateId{};
    Quarvel::DeltaPurposeFormulaType DeltaPurposeFormulaType{};
    MatchLogType LogType{};
    Box<FormulaNode> AbilityId;
    TargetType AvailableTarget{};
    bool IsUltimate = false;
    // A formula here, so the hero can be worked out, while HeroId in ConditionNode is a fixed
    // link. The same goes for AbilityId.
    Box<FormulaNode> HeroId;
    Box<FormulaNode> CalculateCurrentElement;
    Box<FormulaNode> CalculateCollectionId;
    Box<FormulaNode> CalculateCareerNodeId;
    Box<FormulaNode> Formula;
    ChangeContextType ContextType{};
    Box<FormulaNode> GetContext;
    Box<LinkEntity> Link;
    Design::Link<Quarvel::EntityType::ConstantCollection> Constant;
    Quarvel::EntityType EntityType{};
    Box<ConditionNode> WhereCondition;
    Quarvel::EntityValueType EntityValueType{};
    // Used by two kinds: FormulaMath, which has two values, and FormulaChangeContext, much as
    // ConditionChangeContext has a LogicType.
    MathOperatorType OperatorType{};
    ClientState State{};
    Design::Link<Quarvel::EntityType::Constant> ConstantValue;
    // Links a ConstantCollection, while ConstantValue above links a Constant, so an id from one
    // field has no meaning in the other.
    Design::Link<Quarvel::EntityType::ConstantCollection> ConstantEntity;
    bool IsEntity = false;
    Box<FormulaNode> IndexValue;
    Design::Link<Quarvel::EntityType::ConstantListCollection> ConstantList;
    Box<FormulaNode> Key;
    Design::Link<Quarvel::EntityType::ConstantMapCollection> ConstantMap;
    Quarvel::FormulaCosmeticsType FormulaCosmeticsType{};
    Quarvel::EntityIdType EntityIdType{};
    Box<FormulaNode> CalculateId;
    Design::Link<Quarvel::EntityType::Counter> CounterId;
    // Where the counter is kept. ConditionNode calls the same choice CounterType.
    CounterType Type{};
    Design::Link<Quarvel::EntityType::Currency> CurrencyId;
    // Mind the two ways of counting: the first parameter is 1 here but 0 in InternalParam::Index.
    int IndexParam = 0; // counts from 1
    Quarvel::SelectEntityType SelectEntityType{};
    // The fixed hero for FormulaHero, under a longer name because HeroId above is already a
    // formula.
    Design::Link<Quarvel::EntityType::Hero> LinkedHeroId;
    Quarvel::FormulaHeroType FormulaHeroType{};
    Quarvel::CosmeticsType CosmeticsType{};
    // An absent condition holds and an absent formula is 0. So without If the result is that of
    // Then, and without Else a failed condition gives 0.
    Box<ConditionNode> If;
    Box<FormulaNode> Then;
    Box<FormulaNode> Else;
    LastResultValueType LastResultValue{};
    // The operands of FormulaMath, which takes exactly two. For (2 + 3) * 4, a Mult node has a Sum
    // node of 2 and 3 as Value1 and the constant 4 as Value2: 5 * 4 = 20.
    Box<FormulaNode> Value1;
    Box<FormulaNode> Value2;
    Quarvel::FormulaQuestType FormulaQuestType{};
    Design::Link<Quarvel::EntityType::Road> Road;
    bool IsPremium = false;
    Quarvel::FormulaRoadType FormulaRoadType{};
    Box<FormulaNode> GetLevelIndex;
    Box<FormulaNode> RoundFactor;
    Quarvel::RoundType RoundType{};
    Quarvel::TimeType TimeType{};
    // A double, so constants in rules can have a fraction, unlike the whole numbers in
    // InternalParam::Index.
    double Value = 0;
    Design::Link<ControllerType::Formula> FormulaId;
    // What a shared formula is called with. Each entry is a fixed number or one of the caller's
    // own parameters, so a formula can hand on what it was given.
    std::optional<std::vector<InternalParam>> InternalParams;
    // With two entries in InternalParams this becomes the third argument. Unlike those entries, it
    // is worked out by a formula.
    Box<FormulaNode> FormulaParam; // one more, last argument

    FIELDS(FormulaNode, TemplateId, DeltaPurposeFormulaType, LogType, AbilityId, AvailableTarget, IsUltimate,
           HeroId, CalculateCurrentElement, CalculateCollectionId, CalculateCareerNodeId, Formula,
           ContextType, GetContext, Link, Constant, EntityType, WhereCondition, EntityValueType, OperatorType,
           State, ConstantValue, ConstantEntity, IsEntity, IndexValue, ConstantList, Key, ConstantMap,
           FormulaCosmeticsType, EntityIdType, CalculateId, CounterId, Type, CurrencyId, IndexParam,
           SelectEntityType, LinkedHeroId, FormulaHeroType, CosmeticsType, If, Then, Else, LastResultValue,
           Value1, Value2, FormulaQuestType, Road, IsPremium, FormulaRoadType, GetLevelIndex, RoundFactor,
           RoundType, TimeType, Value, FormulaId, InternalParams, FormulaParam);
    // clang-format off
    KINDS(TemplateId,
          DeltaPurposeFormula(DeltaPurposeFormulaType),
          FormulaBattleLogResult(LogType, AvailableTarget, HeroId, AbilityId, IsUltimate),
          FormulaCalculateNextElement(CalculateCollectionId, CalculateCurrentElement),
          FormulaCareerNode(CalculateCareerNodeId),
          FormulaChangeContext(Formula, ContextType, GetContext, Link, Constant, EntityType, WhereCondition,
                               EntityValueType, OperatorType),
          FormulaClientState(State),
          FormulaConstant(ConstantValue, ConstantEntity, IsEntity),
          FormulaConstantListIndexOf(ConstantList, IndexValue),
          FormulaConstantMap(ConstantMap, Key),
          FormulaCosmetics(FormulaCosmeticsType),
          FormulaCounter(CounterId, Type, EntityIdType, CalculateId),
          FormulaCurrency(CurrencyId, EntityIdType, CalculateId),
          FormulaGetAdditionalContextId(),
          FormulaGetEntityId(),
          FormulaGetParameter(IndexParam),
          FormulaHero(FormulaHeroType, SelectEntityType, LinkedHeroId, CosmeticsType),
          FormulaIf(If, Then, Else),
          FormulaInternal(FormulaId, InternalParams, FormulaParam),
          FormulaLastResult(LastResultValue),
          FormulaMath(OperatorType, Value1, Value2),
          FormulaQuest(FormulaQuestType),
          FormulaRand(),
          FormulaRoad(FormulaRoadType, SelectEntityType, Road, IsPremium, GetLevelIndex),
          FormulaRound(Formula, RoundFactor, RoundType),
          FormulaTime(TimeType),
          FormulaValue(Value));
    // clang-format on
};

// Follows the same plan as the other two nodes, but an impact is run for what it changes and not
// for an answer. Some kinds act themselves, and others only decide whether, how often or in which
// context the impacts nested in them run.
struct ImpactNode {
    ImpactTemplate TemplateId{};
    Quarvel::DeltaPurposeImpactType DeltaPurposeImpactType{};
    Box<ConditionNode> NeededExecute; // of every kind: it runs only if this holds
    Box<ImpactNode> Impact;
    ChangeContextType ContextType{};
    Box<FormulaNode> GetContext;
    // An impact can name several entities of one kind, where a condition or formula has a single
    // LinkEntity.
    Box<LinkEntityCollection> Links;
    // Links a constant list here, but a ConstantCollection in the other two nodes, although the
    // field has the same name. No Design:: is needed, as this struct has no member called Link.
    Link<Quarvel::EntityType::ConstantListCollection> Constant;
    Quarvel::EntityType EntityType{};
    Box<ConditionNode> WhereCondition;
    // Only the context change of an impact has this; the condition and the formula have
    // WhereCondition alone.
    Box<ImpactNode> WherePreImpact;
    Quarvel::EntityValueType EntityValueType{};
    Quarvel::QuestType QuestType{};
    // A container has five places. For more, put another container in one of them: four impacts
    // and a full container make nine.
    Box<ImpactNode> Impact1;
    Box<ImpactNode> Impact2;
    Box<ImpactNode> Impact3;
    Box<ImpactNode> Impact4;
    Box<ImpactNode> Impact5;
    Quarvel::EntityIdType EntityIdType{};
    Box<FormulaNode> CalculateId;
    Link<Quarvel::EntityType::Counter> CounterId;
    CounterType Type{};
    // A formula, so the amount can depend on the player's state. ImpactCurrency has just this and
    // MathType and names no currency, which therefore has to come from outside the node.
    Box<FormulaNode> Value;
    ImpactCounterMath MathType{};
    ImpactCounterPoolType CounterPoolType{};
    // A formula gives the number of rounds for ImpactFor. An absent formula is 0, so a loop
    // without one has a count of 0.
    Box<FormulaNode> Count;
    Box<ImpactNode> Iteration;
    Box<ConditionNode> If;
    Box<ImpactNode> Then;
    Box<ImpactNode> Else;
    Box<ImpactNode> MatchLogImpact;
    // Design:: is needed because the member Links above hides the template. Being optional, it
    // tells rewards that were not given from an empty list.
    std::optional<Design::Links<Quarvel::EntityType::MatchRewardType>> Rewards;
    Quarvel::MatchResultType MatchResultType{};
    Box<FormulaNode> GetHero;
    Box<FormulaNode> GetPerk;
    Quarvel::SelectEntityType SelectEntityType{};
    Link<Quarvel::EntityType::Quest> QuestId;
    // Picks the action of ImpactQuest. The kind lists the fields for all its actions, so a field
    // that is filled in doesn't show by itself that the chosen action uses it.
    Quarvel::ImpactQuestType ImpactQuestType{};
    TaskCheckType CheckType{};
    bool IsPremium = false;
    Quarvel::QuestState QuestState{};
    Box<ImpactNode> PostGenerateImpact;
    Link<Quarvel::EntityType::Road> RoadId;
    // A plain number fixed in the design and not a formula, unlike most amounts in this node.
    int RequiredPoints = 0;
    Quarvel::ShopImpactType ShopImpactType{};
    // An absent condition holds, so leaving this out doesn't mean that Do is skipped.
    Box<ConditionNode> While;
    Box<ImpactNode> Do;
    Link<ControllerType::Impact> ImpactId;
    // Plain numbers only. The arguments of FormulaInternal can also refer to the caller's
    // parameters; these can't.
    std::optional<std::vector<int>> IntParam;

    // NeededExecute is listed here but in no entry of KINDS below, because it applies whatever the
    // kind is.
    FIELDS(ImpactNode, TemplateId, DeltaPurposeImpactType, NeededExecute, Impact, ContextType, GetContext,
           Links, Constant, EntityType, WhereCondition, WherePreImpact, EntityValueType, QuestType, Impact1,
           Impact2, Impact3, Impact4, Impact5, EntityIdType, CalculateId, CounterId, Type, Value, MathType,
           CounterPoolType, Count, Iteration, If, Then, Else, MatchLogImpact, Rewards, MatchResultType,
           GetHero, GetPerk, SelectEntityType, QuestId, ImpactQuestType, CheckType, IsPremium, QuestState,
           PostGenerateImpact, RoadId, RequiredPoints, ShopImpactType, While, Do, ImpactId, IntParam);
    // clang-format off
    KINDS(TemplateId,
          DeltaPurposeImpact(DeltaPurposeImpactType),
          ImpactChangeContext(Impact, ContextType, GetContext, Links, Constant, EntityType, WhereCondition,
                              WherePreImpact, EntityValueType),
          ImpactClearQuests(QuestType),
          ImpactContainer(Impact1, Impact2, Impact3, Impact4, Impact5),
          ImpactCounter(CounterId, MathType, Value, Type, EntityIdType, CalculateId),
          ImpactCounterPool(CounterId, CounterPoolType, Value, Type, EntityIdType, CalculateId),
          ImpactCurrency(MathType, Value),
          ImpactFor(Count, Iteration),
          ImpactIf(If, Then, Else),
          ImpactIncreaseMatchLog(MatchLogImpact),
          ImpactInternal(ImpactId, IntParam),
          ImpactMatchResult(MatchResultType, Rewards),
          ImpactPerk(GetHero, GetPerk),
          ImpactQuest(ImpactQuestType, SelectEntityType, QuestId, CheckType, IsPremium, QuestState,
                      PostGenerateImpact),
          ImpactRefreshRoad(RoadId),
          ImpactRoad(RoadId, RequiredPoints, IsPremium),
          ImpactShop(ShopImpactType),
          ImpactWhile(While, Do));
    // clang-format on
};

} // namespace Quarvel::Design
