/*
 * Turns parsed phrases into the nodes of conditions, formulas and impacts. Condition, Formula and
 * Impact call one another down the phrase tree: they test the words and signs of their language,
 * then the names of shared rules, and leave other names and calls to the tables of kinds through
 * ByKind. Names become ids on the way through one Vocabulary, and parameters are found by their
 * place in the list given to the reader. Operands are taken by index, so the code depends on the
 * order and number of parts each operator has, with a part left out still present as an empty
 * phrase.
 */
#include "design_data/authoring/text/rule_reader.h"

#include "design_data/records/collections.h"

namespace Quarvel::Design {

using Form = Phrase::Form;

namespace {

const std::map<std::string_view, EqualOperatorType> Comparisons = {
    {">", EqualOperatorType::More},       {"<", EqualOperatorType::Less},
    {"==", EqualOperatorType::Equal},     {">=", EqualOperatorType::MoreEqual},
    {"<=", EqualOperatorType::LessEqual}, {"!=", EqualOperatorType::NoEqual}};

const std::map<std::string_view, MathOperatorType> Operations = {
    {"+", MathOperatorType::Sum},   {"-", MathOperatorType::Diff},  {"*", MathOperatorType::Mult},
    {"/", MathOperatorType::Div},   {"%", MathOperatorType::Mod},   {"sum", MathOperatorType::Sum},
    {"min", MathOperatorType::Min}, {"max", MathOperatorType::Max}, {"pow", MathOperatorType::Pow},
    {"log", MathOperatorType::Log}};

FormulaNode NumberNode(double value) {
    return {.TemplateId = FormulaTemplate::FormulaValue, .Value = value};
}

FormulaNode MathNode(MathOperatorType type, FormulaNode first, FormulaNode second) {
    return {.TemplateId = FormulaTemplate::FormulaMath,
            .OperatorType = type,
            .Value1 = std::move(first),
            .Value2 = std::move(second)};
}

ConditionNode NegationNode(ConditionNode operand) {
    return {.TemplateId = ConditionTemplate::ConditionNegation, .Value = std::move(operand)};
}

/// A container holds five; more become containers of containers.
ImpactNode SequenceNode(std::span<ImpactNode> steps) {
    if (steps.size() == 1) return std::move(steps[0]);
    ImpactNode container{.TemplateId = ImpactTemplate::ImpactContainer};
    // Rounded up, so that five shares cover all steps: 12 steps are split into 3, 3, 3, 3 and 0,
    // and 6 into 2, 2, 2, 0 and 0. From two steps on a share is smaller than the whole, which ends
    // the recursion. No steps give a container with empty slots.
    std::size_t share = (steps.size() + 4) / 5;
    for (auto* slot : {&container.Impact1, &container.Impact2, &container.Impact3, &container.Impact4,
                       &container.Impact5}) {
        std::size_t count = std::min(share, steps.size());
        if (count > 0) *slot = SequenceNode(steps.first(count));
        steps = steps.subspan(count);
    }
    return container;
}

bool GoesThroughCandidates(const Phrase& phrase) {
    return phrase.Shape == Form::Operator && phrase.Parts[0].Shape == Form::Candidates;
}

bool IsNameOrCall(const Phrase& phrase) {
    return phrase.Shape == Form::Name || phrase.Shape == Form::Call;
}

} // namespace

template<class Node>
void RuleReader::ChooseContext(const Phrase& phrase, Node& node) {
    const Phrase& choice = phrase.Parts[0];
    if (choice.Shape == Form::Candidates) {
        // The words other than random go through all candidates; any and all are told apart by
        // LogicType, which Condition sets.
        node.ContextType = phrase.Is("random") ? ChangeContextType::Random : ChangeContextType::All;
        node.EntityType = _words.KindNamed(choice.At);
        node.EntityValueType = choice.Parts[0] ? EntityValueType::State : EntityValueType::Static;
        if (choice.Parts[1]) node.WhereCondition = Condition(choice.Parts[1]);
        return;
    }
    // Also for a known entity: a formula in a concrete context would only yield the id.
    node.ContextType = ChangeContextType::Calculate;
    // Kind(x) computes the id with a formula, while Kind.Name has a fixed id that is stored as a
    // number node. Other forms fail in EntityOf.
    if (choice.Shape == Form::Call && choice.Parts.size() == 1) {
        node.EntityType = _words.KindNamed(choice.At);
        node.GetContext = Formula(choice.Parts[0]);
    } else {
        IndexEntity entity = EntityOf(choice);
        node.EntityType = entity.Kind;
        node.GetContext = NumberNode(entity.Id);
    }
}

ConditionNode RuleReader::Condition(const Phrase& phrase) {
    using enum ConditionTemplate;
    const std::vector<Phrase>& parts = phrase.Parts;
    if (phrase.Is("not")) return NegationNode(Condition(parts[0]));
    if (phrase.Is("in")) return Membership(parts[0], parts[1]);
    if (phrase.Is("and") || phrase.Is("or"))
        return {.TemplateId = phrase.Is("and") ? ConditionConjunction : ConditionDisjunction,
                .Value1 = Condition(parts[0]),
                .Value2 = Condition(parts[1])};
    if (phrase.Shape == Form::Operator && Comparisons.contains(phrase.At))
        return {.TemplateId = ConditionEqual,
                .FormulaValue1 = Formula(parts[0]),
                .FormulaValue2 = Formula(parts[1]),
                .EqualType = Comparisons.at(phrase.At)};
    if (phrase.Is("with") || phrase.Is("any") || phrase.Is("all") || phrase.Is("random")) {
        ConditionNode node{.TemplateId = ConditionChangeContext, .Condition = Condition(parts[1])};
        if (phrase.Is("any")) node.LogicType = LogicOperatorType::Disjunction;
        ChooseContext(phrase, node);
        return node;
    }
    if (!IsNameOrCall(phrase)) Expected("a condition", phrase);
    if (phrase.At == "true") return {.TemplateId = ConditionTrue};
    if (phrase.At == "false") return NegationNode({.TemplateId = ConditionTrue});
    // A shared condition hides a kind of the same name; calls in Formula and Impact keep the same
    // order.
    if (!_words.Knows(ControllerType::Condition, phrase.At)) return ByKind<ConditionNode>(phrase);
    return {.TemplateId = ConditionInternal,
            .ConditionId = {_words.Id(ControllerType::Condition, phrase.At)},
            .IntParam = Constants(phrase)};
}

ConditionNode RuleReader::Membership(const Phrase& value, const Phrase& holder) {
    // A constant list wins over a counter of the same name. Holders such as this.Name and
    // temp.Name go straight to the counter.
    if (holder.Shape == Form::Name && _words.Knows(EntityType::ConstantListCollection, holder.At))
        return {.TemplateId = ConditionTemplate::ConditionConstantListContains,
                .GetEntityId = Formula(value),
                .ConstantList = {_words.Id(EntityType::ConstantListCollection, holder.At)}};
    auto [id, store] = CounterOf(holder);
    return {.TemplateId = ConditionTemplate::ConditionCounterPool,
            .CounterId = {id},
            .CounterType = store,
            .FormulaValue = Formula(value)};
}

FormulaNode RuleReader::Formula(const Phrase& phrase) {
    using enum FormulaTemplate;
    const std::vector<Phrase>& parts = phrase.Parts;
    // Constants come first, so -5 and Kind.Name each become a single number node. The members left
    // after this belong to this or temp, and Named reads them as counters.
    if (std::optional<double> number = ConstantOf(phrase)) return NumberNode(*number);
    if (phrase.Shape == Form::Member) return Named(phrase);
    if (phrase.Is("if"))
        return {.TemplateId = FormulaIf,
                .If = Condition(parts[0]),
                .Then = Formula(parts[1]),
                .Else = Formula(parts[2])};
    // This has to stand before the math below: a sum over candidates also has two parts and would
    // be taken there for a sum of two values. The words any and all give conditions, so they fall
    // through to the error.
    if (phrase.Is("with") || (GoesThroughCandidates(phrase) && !phrase.Is("any") && !phrase.Is("all"))) {
        FormulaNode node{.TemplateId = FormulaChangeContext, .Formula = Formula(parts[1])};
        if (Operations.contains(phrase.At)) node.OperatorType = Operations.at(phrase.At);
        ChooseContext(phrase, node);
        return node;
    }
    // A minus before anything but a plain number becomes a subtraction from zero: -this.Cost is 0
    // - this.Cost.
    if (phrase.Is("-") && parts.size() == 1)
        return MathNode(MathOperatorType::Diff, NumberNode(0), Formula(parts[0]));
    if (Operations.contains(phrase.At) && parts.size() == 2) {
        // C++ leaves open which argument of a call is evaluated first. Without this separate step
        // the right operand could be read, and could fail, before the left one.
        FormulaNode first = Formula(parts[0]);
        return MathNode(Operations.at(phrase.At), std::move(first), Formula(parts[1]));
    }
    if (phrase.Shape == Form::Index && _words.Knows(EntityType::ConstantListCollection, parts[0].At))
        return {.TemplateId = FormulaConstantListIndexOf,
                .IndexValue = Formula(parts[1]),
                .ConstantList = {_words.Id(EntityType::ConstantListCollection, parts[0].At)}};
    if (phrase.Shape == Form::Index)
        return {.TemplateId = FormulaConstantMap,
                .Key = Formula(parts[1]),
                .ConstantMap = {_words.Id(EntityType::ConstantMapCollection, parts[0].At)}};
    if (phrase.Shape == Form::Name) return Named(phrase);
    if (phrase.Shape != Form::Call) Expected("a formula", phrase);
    return _words.Knows(ControllerType::Formula, phrase.At) ? SharedFormula(phrase)
                                                            : ByKind<FormulaNode>(phrase);
}

FormulaNode RuleReader::Named(const Phrase& phrase) {
    using enum FormulaTemplate;
    std::string_view name = phrase.At;
    if (phrase.Shape == Form::Name) {
        if (name == "this") return {.TemplateId = FormulaGetEntityId};
        // A parameter hides a constant, counter or shared formula of the same name, without the
        // error below. Positions start at 1, so 0 can mean that there is none.
        if (int index = ParameterOf(phrase)) return {.TemplateId = FormulaGetParameter, .IndexParam = index};
        bool isShared = _words.Knows(ControllerType::Formula, name);
        bool isConstant = _words.Knows(EntityType::Constant, name);
        bool isEntity = _words.Knows(EntityType::ConstantCollection, name);
        // The four answers are added as 0 or 1. A name that is both a constant and a counter gives
        // 2 and fails, because nothing in the text says which is meant.
        if (isShared + isConstant + isEntity + _words.Knows(EntityType::Counter, name) > 1)
            _words.Fail(name, fmt::format("{0} is the name of several things", name));
        if (isShared) return SharedFormula(phrase);
        if (isConstant)
            return {.TemplateId = FormulaConstant, .ConstantValue = {_words.Id(EntityType::Constant, name)}};
        if (isEntity)
            return {.TemplateId = FormulaConstant,
                    .ConstantEntity = {_words.Id(EntityType::ConstantCollection, name)},
                    .IsEntity = true};
    }
    auto [id, store] = CounterOf(phrase);
    return {.TemplateId = FormulaCounter, .CounterId = {id}, .Type = store};
}

FormulaNode RuleReader::SharedFormula(const Phrase& call) {
    FormulaNode node{.TemplateId = FormulaTemplate::FormulaInternal,
                     .FormulaId = {_words.Id(ControllerType::Formula, call.At)}};
    node.InternalParams.emplace();
    for (const Phrase& argument : call.Parts) {
        // ParameterOf counts from 1, the stored index from 0. With p as the first parameter,
        // Shared(3, p, x + 1) stores 3, then index 0 marked as a parameter, and keeps x + 1 as the
        // formula. A formula may stand in the last place alone; earlier arguments, and a constant
        // in the last place, go through Whole, so 2.5 is refused.
        if (int index = ParameterOf(argument))
            node.InternalParams->push_back({index - 1, InternalParam::Type::Parameter});
        else if (&argument != &call.Parts.back() || ConstantOf(argument))
            node.InternalParams->push_back({Whole(argument)});
        else
            node.FormulaParam = Formula(argument);
    }
    return node;
}

ImpactNode RuleReader::Impact(const Phrase& phrase) {
    using enum ImpactTemplate;
    const std::vector<Phrase>& parts = phrase.Parts;
    if (phrase.Shape == Form::Block) {
        std::vector<ImpactNode> steps;
        // A statement is pushed once its whole tree is built, so one that fails leaves no
        // half-made step. An empty block gives an empty container.
        for (const Phrase& statement : parts)
            _words.Attempt([&] { steps.push_back(Impact(statement)); });
        return SequenceNode(steps);
    }
    if (phrase.Is("if")) {
        ConditionNode test = Condition(parts[0]);
        ImpactNode then = Impact(parts[1]);
        // Without an else the test goes on the impact itself and no ImpactIf is made. An impact
        // that already has a test needs the wrapper, or the outer test would overwrite the inner
        // one: if a { if b { X } } gives X under b, inside an ImpactIf on a.
        if (parts[2] || then.NeededExecute)
            return {.TemplateId = ImpactIf,
                    .If = std::move(test),
                    .Then = std::move(then),
                    .Else = Body(parts[2])};
        then.NeededExecute = std::move(test);
        return then;
    }
    if (phrase.Is("while"))
        return {.TemplateId = ImpactWhile, .While = Condition(parts[0]), .Do = Impact(parts[1])};
    if (phrase.Is("repeat"))
        return {.TemplateId = ImpactFor, .Count = Formula(parts[0]), .Iteration = Impact(parts[1])};
    if (phrase.Is("with") || phrase.Is("each") || phrase.Is("random")) {
        ImpactNode node{.TemplateId = ImpactChangeContext, .Impact = Impact(parts[1])};
        const Phrase& choice = parts[0];
        // A constant list is stored by its id and skips ChooseContext, which expects a kind of
        // entity. That form has no place for saved or where, so they are refused.
        if (phrase.Is("each") && _words.Knows(EntityType::ConstantListCollection, choice.At)) {
            if (choice.Parts[0] || choice.Parts[1]) _words.Fail(choice.At, "a list is gone through whole");
            node.ContextType = ChangeContextType::Constant;
            node.Constant = _words.Id(EntityType::ConstantListCollection, choice.At);
        } else {
            ChooseContext(phrase, node);
        }
        return node;
    }
    if (phrase.Shape == Form::Operator) return CounterImpact(phrase);
    if (!IsNameOrCall(phrase)) Expected("something to do", phrase);
    if (!_words.Knows(ControllerType::Impact, phrase.At)) return ByKind<ImpactNode>(phrase);
    return {.TemplateId = ImpactInternal,
            .ImpactId = {_words.Id(ControllerType::Impact, phrase.At)},
            .IntParam = Constants(phrase)};
}

ImpactNode RuleReader::CounterImpact(const Phrase& phrase) {
    const std::vector<Phrase>& parts = phrase.Parts;
    ImpactNode node;
    if (phrase.Is("=") || phrase.Is("+=") || phrase.Is("-=")) {
        node.TemplateId = ImpactTemplate::ImpactCounter;
        node.MathType = phrase.Is("=") ? ImpactCounterMath::Set : ImpactCounterMath::Add;
        node.Value = Formula(parts[1]);
        // Set and Add are the two ways to change a counter here, so Gold -= 3 becomes adding 0 -
        // 3.
        if (phrase.Is("-="))
            node.Value = MathNode(MathOperatorType::Diff, NumberNode(0), std::move(*node.Value));
        std::tie(node.CounterId, node.Type) = CounterOf(parts[0]);
    } else if (phrase.Is("add") || phrase.Is("remove") || phrase.Is("clear")) {
        node.TemplateId = ImpactTemplate::ImpactCounterPool;
        node.CounterPoolType = phrase.Is("add")      ? ImpactCounterPoolType::Add
                               : phrase.Is("remove") ? ImpactCounterPoolType::Remove
                                                     : ImpactCounterPoolType::Clear;
        // With clear the counter is the sole operand, while add and remove have the value before
        // it, so the counter is the last part in each case.
        if (parts.size() == 2) node.Value = Formula(parts[0]);
        std::tie(node.CounterId, node.Type) = CounterOf(parts.back());
    } else {
        Expected("something to do", phrase);
    }
    return node;
}

Box<ImpactNode> RuleReader::Body(const Phrase& block) {
    // An else that was left out becomes an empty box; Impact would refuse the empty phrase.
    if (!block) return {};
    return Impact(block);
}

std::pair<int, CounterType> RuleReader::CounterOf(const Phrase& phrase) {
    std::string_view owner = phrase.Shape == Form::Member ? phrase.Parts[0].At : "";
    // The owner picks the store: Gold is global, this.Gold belongs to the entity and temp.Gold to
    // the data of the root controller. The name is looked up among the same counters in all three
    // cases.
    if (phrase.Shape != Form::Name && owner != "this" && owner != "temp") Expected("a counter", phrase);
    return {_words.Id(EntityType::Counter, phrase.At), owner == "this"   ? CounterType::Entity
                                                       : owner == "temp" ? CounterType::RootControllerData
                                                                         : CounterType::Global};
}

std::vector<int> RuleReader::Constants(const Phrase& call) {
    std::vector<int> values;
    // The arguments keep their order and must be whole constants. A bare name is refused by Whole
    // even if it is a parameter, unlike in SharedFormula.
    for (const Phrase& argument : call.Parts)
        values.push_back(Whole(argument));
    return values;
}

int RuleReader::ParameterOf(const Phrase& phrase) const {
    // Parameters are matched by description, and the first wins if two are equal. The second in
    // the list gives 2; a name that is not found, or a phrase that is not a bare name, gives 0.
    auto parameter = std::ranges::find(_params, phrase.At, &GraphParam::Description);
    return phrase.Shape != Form::Name || parameter == _params.end() ? 0 : parameter - _params.begin() + 1;
}

} // namespace Quarvel::Design
