// The kinds of rule nodes and the choices inside them. All numbers are part of the document's format.
#pragma once

#include "engine/core/fields.h"

namespace Quarvel {

// The value decides which fields of a ConditionNode mean something; the KINDS list there pairs
// them up. The numbers are scattered, so use a switch or a map, not an array.
enum class ConditionTemplate {
    None = 0,
    ConditionCareerNode = 19664006,
    ConditionChangeContext = 26140732,
    ConditionConjunction = 11407120,
    ConditionConstantListContains = 18441432,
    ConditionControl = 14785214,
    ConditionCounter = 19450290,
    ConditionCounterPool = 11990136,
    ConditionDialogShown = 10897228,
    ConditionDisjunction = 9537774,
    // Not only for equality: the node carries an EqualOperatorType, which also has More, Less and
    // NoEqual.
    ConditionEqual = 22654966,
    ConditionHero = 26152212,
    // The one condition that carries an impact, so a walk over a condition tree can lead into an
    // impact tree.
    ConditionImpact = 24495686,
    ConditionInternal = 9737664,
    ConditionLastResult = 8925598,
    ConditionMatchChangeHeroHp = 27908930,
    ConditionMatchError = 9712110,
    ConditionNegation = 9575474,
    ConditionParameter = 20460810,
    ConditionPerk = 11280292,
    ConditionQuest = 10122606,
    ConditionQuestState = 28007628,
    ConditionRoad = 16809420,
    ConditionScene = 22107418,
    ConditionTrue = 8400498,
    ConditionWindow = 18662484,
    DeltaPurposeCondition = 14770640
};
// Repeats every enumerator by name and without its number. A new kind has to be added both above
// and here.
ENUM_NAMES(ConditionTemplate, None, ConditionCareerNode, ConditionChangeContext, ConditionConjunction,
           ConditionConstantListContains, ConditionControl, ConditionCounter, ConditionCounterPool,
           ConditionDialogShown, ConditionDisjunction, ConditionEqual, ConditionHero, ConditionImpact,
           ConditionInternal, ConditionLastResult, ConditionMatchChangeHeroHp, ConditionMatchError,
           ConditionNegation, ConditionParameter, ConditionPerk, ConditionQuest, ConditionQuestState,
           ConditionRoad, ConditionScene, ConditionTrue, ConditionWindow, DeltaPurposeCondition);

// Does for FormulaNode what ConditionTemplate does for ConditionNode. The numbers belong to this
// enum alone, so one means nothing without knowing which of the three languages the node is in.
enum class FormulaTemplate {
    None = 0,
    DeltaPurposeFormula = 16227728,
    FormulaBattleLogResult = 23867788,
    FormulaCalculateNextElement = 17020558,
    FormulaCareerNode = 5901552,
    FormulaChangeContext = 25552404,
    FormulaClientState = 16260074,
    FormulaConstant = 5598668,
    FormulaConstantListIndexOf = 12956178,
    FormulaConstantMap = 22345094,
    FormulaCosmetics = 21488794,
    FormulaCounter = 15860036,
    FormulaCurrency = 12427848,
    FormulaGetAdditionalContextId = 14184868,
    FormulaGetEntityId = 26105258,
    FormulaGetParameter = 7547698,
    FormulaHero = 22455076,
    FormulaIf = 22022256,
    FormulaInternal = 9950450,
    FormulaLastResult = 17602652,
    FormulaMath = 23318704,
    FormulaQuest = 17569362,
    FormulaRand = 15405430,
    FormulaRoad = 18695892,
    FormulaRound = 6597036,
    FormulaTime = 14798498,
    FormulaValue = 21581472
};
ENUM_NAMES(FormulaTemplate, None, DeltaPurposeFormula, FormulaBattleLogResult, FormulaCalculateNextElement,
           FormulaCareerNode, FormulaChangeContext, FormulaClientState, FormulaConstant,
           FormulaConstantListIndexOf, FormulaConstantMap, FormulaCosmetics, FormulaCounter, FormulaCurrency,
           FormulaGetAdditionalContextId, FormulaGetEntityId, FormulaGetParameter, FormulaHero, FormulaIf,
           FormulaInternal, FormulaLastResult, FormulaMath, FormulaQuest, FormulaRand, FormulaRoad,
           FormulaRound, FormulaTime, FormulaValue);

// ImpactContainer, ImpactFor, ImpactIf and ImpactWhile hold other impacts and give a rule its
// structure. Some others, such as ImpactChangeContext and ImpactQuest, also have an impact nested
// in them.
enum class ImpactTemplate {
    None = 0,
    DeltaPurposeImpact = 14313838,
    ImpactChangeContext = 18453730,
    ImpactClearQuests = 27293384,
    ImpactContainer = 11414282,
    ImpactCounter = 23507316,
    ImpactCounterPool = 10111932,
    ImpactCurrency = 21677972,
    ImpactFor = 29272578,
    ImpactIf = 5668434,
    ImpactIncreaseMatchLog = 7772276,
    ImpactInternal = 16305084,
    ImpactMatchResult = 15768418,
    ImpactPerk = 23866624,
    ImpactQuest = 23207032,
    ImpactRefreshRoad = 17880244,
    ImpactRoad = 11168200,
    ImpactShop = 12423960,
    ImpactWhile = 25737560
};
ENUM_NAMES(ImpactTemplate, None, DeltaPurposeImpact, ImpactChangeContext, ImpactClearQuests, ImpactContainer,
           ImpactCounter, ImpactCounterPool, ImpactCurrency, ImpactFor, ImpactIf, ImpactIncreaseMatchLog,
           ImpactInternal, ImpactMatchResult, ImpactPerk, ImpactQuest, ImpactRefreshRoad, ImpactRoad,
           ImpactShop, ImpactWhile);

// ---- which entity, which counter

enum class ChangeContextType { Concrete, All, Context, Calculate, Random, Constant };
ENUM_NAMES(ChangeContextType, Concrete, All, Context, Calculate, Random, Constant);
/// Whether candidates are the entities of the design or the entries of the player's state.
enum class EntityValueType { Static, State };
ENUM_NAMES(EntityValueType, Static, State);
// Goes together with a CalculateId formula in each kind of node that uses it. Static is 0, so a
// node that sets neither has Static.
enum class EntityIdType { Static, Calculate };
ENUM_NAMES(EntityIdType, Static, Calculate);
// In the nodes this stands beside a link to a hero, quest or road. Link is 0 and therefore the
// default.
enum class SelectEntityType { Link, Context };
ENUM_NAMES(SelectEntityType, Link, Context);
/// Where a counter is kept: with the player, with the context's entity, or in one of two scratch stores.
enum class CounterType { Global, Entity, RootControllerData, EntityContext };
ENUM_NAMES(CounterType, Global, Entity, RootControllerData, EntityContext);

// ---- operators

enum class LogicOperatorType { Conjunction, Disjunction };
ENUM_NAMES(LogicOperatorType, Conjunction, Disjunction);
// None is 0, so an operator that was never set is None and not Equal, which is 3. The numbers come
// from the order, so new operators belong at the end.
enum class EqualOperatorType { None, More, Less, Equal, MoreEqual, LessEqual, NoEqual };
ENUM_NAMES(EqualOperatorType, None, More, Less, Equal, MoreEqual, LessEqual, NoEqual);
// For Pow, Div, Diff, Log and Mod the order of the operands matters, so Value1 and Value2 of a
// node can't be swapped as they can for Mult, Sum, Min and Max.
enum class MathOperatorType { None, Mult, Sum, Pow, Min, Max, Div, Diff, Log, Mod };
ENUM_NAMES(MathOperatorType, None, Mult, Sum, Pow, Min, Max, Div, Diff, Log, Mod);
enum class RoundType { Min, Max, Math };
ENUM_NAMES(RoundType, Min, Max, Math);
// Set is 0, so an impact that leaves its MathType out has Set and not Add. Currency impacts use
// this enum too.
enum class ImpactCounterMath { Set, Add, Increase };
ENUM_NAMES(ImpactCounterMath, Set, Add, Increase);
// Add is 0 here but 1 in ImpactCounterMath, so the numbers of the two must not be mixed.
enum class ImpactCounterPoolType { Add, Remove, Clear };
ENUM_NAMES(ImpactCounterPoolType, Add, Remove, Clear);

// ---- quests

enum class QuestType { None, Daily, Weekly, Career };
ENUM_NAMES(QuestType, None, Daily, Weekly, Career);
// Used both as a field of a quest and as the key of the rewards in QuestReward, so a renumbering
// would touch both.
enum class QuestDifficulty { None, Easy, Normal, Hard };
ENUM_NAMES(QuestDifficulty, None, Easy, Normal, Hard);
enum class TaskType { None, ConcreteHero, AllHero, Common, Mode };
ENUM_NAMES(TaskType, None, ConcreteHero, AllHero, Common, Mode);
// Has no None: a task that doesn't set its check type has MatchLog, which is 0.
enum class TaskCheckType { MatchLog, MatchLastResult, Other };
ENUM_NAMES(TaskCheckType, MatchLog, MatchLastResult, Other);
// Don't cast this to QuestStateType. Complete is 1 here, while 1 there is Active, and Active is 0
// here, which there is None.
enum class QuestState { Active, Complete, Available, Expired };
ENUM_NAMES(QuestState, Active, Complete, Available, Expired);
/// What a condition asks for. Its numbers differ from those of QuestState.
enum class QuestStateType { None, Active, Complete };
ENUM_NAMES(QuestStateType, None, Active, Complete);
// Three values where ImpactNode::IsPremium has two, because a condition needs None, its default,
// beside the two answers.
enum class QuestPremiumType { None, Enable, Disable };
ENUM_NAMES(QuestPremiumType, None, Enable, Disable);
enum class FormulaQuestType { Difficulty, MaxProgress, TaskId };
ENUM_NAMES(FormulaQuestType, Difficulty, MaxProgress, TaskId);
// One kind of impact covers all four actions, and its node holds the fields for all of them side
// by side.
enum class ImpactQuestType { ExecuteMatch, Generate, SetPremium, SetState };
ENUM_NAMES(ImpactQuestType, ExecuteMatch, Generate, SetPremium, SetState);

// ---- matches

enum class MatchResultType { Victory, Defeat };
ENUM_NAMES(MatchResultType, Victory, Defeat);
// The choices of a condition, so each is a question with yes or no. LastResultValueType below has
// the choices of a formula, which gives a number.
enum class LastResultType { MatchResult, HasHero, IsMVP, IsSquad };
ENUM_NAMES(LastResultType, MatchResult, HasHero, IsMVP, IsSquad);
enum class LastResultValueType { Eliminations, Assists, Deaths, ChangedHeroes, GameModeId };
ENUM_NAMES(LastResultValueType, Eliminations, Assists, Deaths, ChangedHeroes, GameModeId);
enum class TargetType { None, My, Ally, Enemy };
ENUM_NAMES(TargetType, None, My, Ally, Enemy);

// ---- other topics

enum class CosmeticsType { HeroSkin, HeroVictoryPose, ProfileAvatar, ProfileCardBackground, HeroWeaponSkin };
ENUM_NAMES(CosmeticsType, HeroSkin, HeroVictoryPose, ProfileAvatar, ProfileCardBackground, HeroWeaponSkin);
// Starts at 1, so a field that was only zeroed holds no named value. GetContext has to be set in
// full.
enum class FormulaCosmeticsType { GetContext = 1 };
ENUM_NAMES(FormulaCosmeticsType, GetContext);
enum class FormulaHeroType {
    CalculateCareerQuestsCollectionId,
    CalculateLevel,
    Currency,
    GetDefaultHeroCosmetics
};
ENUM_NAMES(FormulaHeroType, CalculateCareerQuestsCollectionId, CalculateLevel, Currency,
           GetDefaultHeroCosmetics);
// The single value is 0, so a ConditionRoad that leaves the field out still has IsAvailable.
enum class ConditionRoadType { IsAvailable };
ENUM_NAMES(ConditionRoadType, IsAvailable);
enum class FormulaRoadType { Level, Rewards, Points, RoadCounterId, LevelRequiredPoints };
ENUM_NAMES(FormulaRoadType, Level, Rewards, Points, RoadCounterId, LevelRequiredPoints);
enum class DeltaPurposeConditionType { IsPremiumReward };
ENUM_NAMES(DeltaPurposeConditionType, IsPremiumReward);
enum class DeltaPurposeFormulaType { GetRoad, GetRoadLevel, GetThreshold };
ENUM_NAMES(DeltaPurposeFormulaType, GetRoad, GetRoadLevel, GetThreshold);
enum class DeltaPurposeImpactType { RefreshSeason };
ENUM_NAMES(DeltaPurposeImpactType, RefreshSeason);
enum class ShopImpactType { RefreshCategory };
ENUM_NAMES(ShopImpactType, RefreshCategory);
enum class TimeType { Current, StartDay, StartWeek, StartGame, OneDay, OneWeek };
ENUM_NAMES(TimeType, Current, StartDay, StartWeek, StartGame, OneDay, OneWeek);
// Three groups with gaps between them: 0 to 2, 10 and 11, 20 and 21. Comparing with the first and
// last value is no check, as 5 lies between them and names nothing.
enum class ClientState {
    Idle = 0,
    Disable = 1,
    Enable = 2,
    Locked = 10,
    Unlocked = 11,
    Available = 20,
    NoAvailable = 21
};
ENUM_NAMES(ClientState, Idle, Disable, Enable, Locked, Unlocked, Available, NoAvailable);
enum class TutorialContextType { None = 0, EntityTutorialContext = 6781330, IndexTutorialContext = 16613390 };
ENUM_NAMES(TutorialContextType, None, EntityTutorialContext, IndexTutorialContext);

// ---- what the client watches, to evaluate a rule again

enum class RefreshType {
    None,
    Window,
    MatchError,
    MatchChangeHp,
    Dialog,
    Scene,
    LastClaimedReward,
    // The entries above count from 0 to 6. One added just before this line gets 7 and leaves
    // Counter alone, while one added after it would get 333.
    Counter = 332
};
ENUM_NAMES(RefreshType, None, Window, MatchError, MatchChangeHp, Dialog, Scene, LastClaimedReward, Counter);
// The order differs from ChangeContextType: Context is 0 here and 2 there, Concrete is 1 here and
// 0 there. Convert by name, never by number.
enum class RefreshContextType { Context, Concrete, Calculate };
ENUM_NAMES(RefreshContextType, Context, Concrete, Calculate);
// Starts at 1, so a zeroed value is neither Default nor Premium.
enum class LastClaimedRewardType { Default = 1, Premium = 2 };
ENUM_NAMES(LastClaimedRewardType, Default, Premium);

} // namespace Quarvel
