/*
 * Answers the rules' questions about quests and carries out their orders. The constructor
 * registers the handlers; conditions and formulas then read the design and the records, while
 * impacts generate, alter or expire records. These lie in three stores: a map of daily quests, a
 * map for each week, and one career slot for each hero. The additional id picks the week or hero
 * and travels in the context, so that nested rules can reach the same record. Complete compares a
 * quest's progress with its target before it runs the design's impact, and clearing expires what
 * is left.
 */
#include "meta/accessors/quest_accessor.h"

#include <fmt/format.h>

#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

namespace {

constexpr int AnyWeek = -1;

ControllersContext OfQuest(int id, int additionalId = 0) {
    return ControllersContext::Of(EntityType::Quest, id, additionalId);
}

} // namespace

QuestAccessor::QuestAccessor(Container& rules)
    : _rules(rules), _static(rules.Static.QuestStatic), _state(*rules.State.QuestsState) {
    // The bound providers hold a bare pointer to this accessor, so it must not move or go away
    // while the rules can still call them.
    auto own = [this](auto member) { return std::bind_front(member, this); };
    rules.Entities.Register(EntityType::Quest, *this);
    rules.Condition.RegisterProvider(ConditionTemplate::ConditionQuest, own(&QuestAccessor::CheckQuest));
    rules.Condition.RegisterProvider(ConditionTemplate::ConditionQuestState,
                                     own(&QuestAccessor::CheckQuestState));
    rules.Condition.RegisterProvider(ConditionTemplate::ConditionCareerNode,
                                     own(&QuestAccessor::CheckSpeakers));
    rules.Formula.RegisterProvider(FormulaTemplate::FormulaQuest, own(&QuestAccessor::CalculateQuest));
    rules.Formula.RegisterProvider(FormulaTemplate::FormulaCareerNode, [this](const FormulaNode& node,
                                                                              const auto& context) {
        // A career node that the design lacks throws here, whereas CheckSpeakers answers false for
        // it.
        return _static.CareerCollection.at(_rules.Formula.CalculateInt(node.CalculateCareerNodeId, context))
            .QuestId.Id;
    });
    rules.Impact.RegisterProvider(ImpactTemplate::ImpactQuest, own(&QuestAccessor::ExecuteQuest));
    rules.Impact.RegisterProvider(ImpactTemplate::ImpactClearQuests, own(&QuestAccessor::ClearQuests));
}

void QuestAccessor::FirstSession() {
    // Weeks are numbered from 1, as 0 is taken to mean the current one. With CountWeeks at 4 the
    // keys are 1 to 4.
    for (int week = 1; week <= _rules.Static.TasksStatic.Settings->CountWeeks; week++, _rules.Budget.Pass())
        _state.Weeks.Set(week, std::make_shared<QuestContainer>());
}

int QuestAccessor::CurrentWeek() const {
    return _rules.Formula.CalculateInt(_rules.Static.TasksStatic.Settings->CurrentWeekCounter);
}

int QuestAccessor::CurrentContextHero() const {
    // The answer depends on what the temporary counter holds at this moment. Once another value is
    // written there, career lookups with the additional id 0 turn to another hero.
    return static_cast<int>(
        _rules.Entities.GetValue({}, _rules.Entities.GetCounterId(CounterLabelType::TemporaryCounter)));
}

const Design::Quest& QuestAccessor::GetQuest(int id) const {
    return _static.QuestCollection.at(_rules.Entities.Get(id, EntityType::Quest).Id);
}

const Design::Task& QuestAccessor::TaskOf(int questId) const {
    return _rules.Static.TasksStatic.TaskCollection.at(GetQuest(questId).TaskId);
}

int QuestAccessor::CurrentAdditionalId(int questId) const {
    QuestType type = GetQuest(questId).Type;
    // Daily quests have no second key, so for them 0 is the final value and not a request for a
    // default.
    return type == QuestType::Career ? CurrentContextHero() : type == QuestType::Weekly ? CurrentWeek() : 0;
}

int QuestAccessor::GetMaxProgress(int id, int additionalId) const {
    // One formula in the settings gives the target of every quest. It can reach the quest's own
    // MaxProgress through CalculateQuest, but it need not return that number unchanged.
    return Truncate(_rules.Formula.Calculate(_static.Settings->MaxProgress, OfQuest(id, additionalId)));
}

std::vector<StateKey> QuestAccessor::GetStateValues() {
    std::vector<StateKey> keys;
    for (int id : _state.DailyCollection.OrderedKeys())
        keys.push_back({id});
    for (int week : _state.Weeks.OrderedKeys())
        for (int id : _state.Weeks.At(week).QuestCollection.OrderedKeys())
            keys.push_back({id, week});
    // Career quests are keyed by hero, so the quest id has to come from the record and the hero
    // becomes the additional id.
    for (int heroId : _state.CurrentCareerQuests.OrderedKeys())
        keys.push_back({_state.CurrentCareerQuests.At(heroId).Id, heroId});
    return keys;
}

QuestData* QuestAccessor::TryGetStateData(int id, int additionalId) {
    QuestType type = GetQuest(id).Type;
    // The default is filled in before the lookup, so a weekly quest of a past week is found only
    // by its week number or by -1.
    if (additionalId == 0) additionalId = CurrentAdditionalId(id);
    QuestData* found = nullptr;
    switch (type) {
    case QuestType::Daily:
        return _state.DailyCollection.Find(id);
    case QuestType::Weekly:
        // With -1 all stored weeks are searched without stopping at a match, so the last one
        // visited wins: if weeks 2 and 5 both hold the quest and 5 comes later in the order, the
        // record of week 5 is returned.
        for (int week : additionalId == AnyWeek ? _state.Weeks.OrderedKeys() : std::vector{additionalId})
            if (QuestContainer* quests = _state.Weeks.Find(week);
                quests && quests->QuestCollection.ContainsKey(id))
                found = quests->QuestCollection.Find(id);
        return found;
    case QuestType::Career:
        found = _state.CurrentCareerQuests.Find(additionalId);
        // The hero's slot may hold a different quest, so the id is compared too, and a mismatch
        // counts as no record.
        return found && found->Id == id ? found : nullptr;
    default:
        throw std::logic_error("Not supported quest type " + Engine::EnumText(type));
    }
}

void QuestAccessor::Remove(int id, int additionalId) {
    const QuestData* career = _state.CurrentCareerQuests.Find(additionalId);
    if (QuestContainer* week = _state.Weeks.Find(additionalId))
        week->QuestCollection.Remove(id);
    else if (career && career->Id == id)
        _state.CurrentCareerQuests.Remove(additionalId);
    else
        _state.DailyCollection.Remove(id);
}

void QuestAccessor::GenerateQuest(int id, bool isPremium) {
    const Design::Task& task = TaskOf(id);
    if (!_rules.Condition.Check(task.Available, OfQuest(id))) return;
    QuestType type = GetQuest(id).Type;
    // Resolved once, before the impact runs, so that the record and PostCreateImpact use the same
    // week or hero even if the impact changes the counters behind them.
    int additionalId = CurrentAdditionalId(id);
    auto quest = CreateEntry<QuestData>(id);
    quest->IsPremium.Set(isPremium);
    // Complete accepts only Active quests, so a career quest must first be moved on from
    // Available, which the SetState impact can do.
    quest->State.Set(type == QuestType::Career ? QuestState::Available : QuestState::Active);
    // The slot is keyed by hero alone, so a new career quest takes the place of that hero's former
    // one.
    if (type == QuestType::Career) _state.CurrentCareerQuests.Set(additionalId, quest);
    if (type == QuestType::Weekly) _state.Weeks.Ensure(additionalId).QuestCollection.Set(id, quest);
    if (type == QuestType::Daily) _state.DailyCollection.Set(id, quest);
    // Runs after the record is stored, so that the impact can already find the new quest through
    // its context.
    _rules.Impact.Execute(task.PostCreateImpact, OfQuest(id, additionalId));
}

void QuestAccessor::Complete(int id, int additionalId) {
    QuestData* quest = TryGetStateData(id, additionalId);
    if (!quest) throw std::runtime_error(fmt::format("No task id = {0} in active tasks", id));
    // This also stops a second call for a finished quest: the first call leaves it Complete, so
    // the impact doesn't run again.
    if (quest->State.Get() != QuestState::Active)
        throw std::runtime_error(fmt::format("Task id = {0} no active", id));
    ControllersContext context = OfQuest(id, additionalId);
    // The condition is asked for free quests as well. What it demands is up to the design,
    // whatever the message says.
    if (!_rules.Condition.Check(_static.Settings->AvailableComplete, context))
        throw std::runtime_error("Premium is not unlocked for quest");
    double progress = _rules.Formula.Calculate(_rules.Static.TasksStatic.Settings->CurrentProgress, context);
    int target = GetMaxProgress(id, additionalId);
    // The negated form also refuses a progress that is NaN, which a test for progress below target
    // would let through. With a target of 10, 9.99 throws and 10 passes.
    if (!(progress >= target))
        throw std::runtime_error(
            fmt::format("error update task. value = {0} maxValue = {1}", progress, target));
    _rules.Impact.Execute(_static.Settings->CompleteQuestImpact, context);
    quest->State.Set(QuestState::Complete); // even if the impact has put the next quest in its place
}

double QuestAccessor::CalculateQuest(const FormulaNode& node, const ControllersContext& context) {
    const Design::Quest& quest = GetQuest(context.EntityId());
    switch (node.FormulaQuestType) {
    case FormulaQuestType::Difficulty:
        return static_cast<int>(quest.Difficulty);
    case FormulaQuestType::MaxProgress:
        return quest.MaxProgress;
    case FormulaQuestType::TaskId:
        return quest.TaskId;
    }
    // Reached by a formula type that the switch doesn't handle. It counts as 0 here, while
    // ExecuteQuest throws for an unknown type.
    return 0;
}

bool QuestAccessor::CheckQuest(const ConditionNode& node, const ControllersContext& context) {
    bool isLink = node.SelectEntityType != SelectEntityType::Context;
    // The node's TaskId serves as a quest id here: TaskOf looks it up among the quests and goes on
    // to the task from there.
    int id = isLink ? node.TaskId : context.EntityId();
    // Availability is asked with the additional id 0, even if the context carries a week or a
    // hero.
    if (!_rules.Condition.Check(TaskOf(id).Available, OfQuest(id))) return false;
    // None in the node accepts any value. A node with QuestType Weekly and None for the other two
    // fits each available weekly quest. A linked quest skips these filters, since the node already
    // names it.
    auto fits = [](auto wanted, auto actual) { return wanted == decltype(wanted)::None || wanted == actual; };
    return isLink || (fits(node.QuestDifficulty, GetQuest(id).Difficulty) &&
                      fits(node.QuestType, GetQuest(id).Type) && fits(node.TaskType, TaskOf(id).Type));
}

bool QuestAccessor::HasQuestOfSameTask(int questId) {
    const Design::Quest& quest = GetQuest(questId);
    return std::ranges::any_of(GetStateValues(), [&](StateKey key) {
        // A stored quest may be missing from the design. Find turns that into no match, where at
        // would throw.
        const Design::Quest* other = _static.QuestCollection.Find(key.Id);
        // Quests 7 and 12 with the same type and task match each other. The state of the stored
        // quest doesn't matter, nor does its week or hero, so a completed one counts too.
        return other && other->Type == quest.Type && other->TaskId == quest.TaskId;
    });
}

bool QuestAccessor::CheckQuestState(const ConditionNode& node, const ControllersContext& context) {
    bool isLink = node.SelectEntityType != SelectEntityType::Context;
    int id = isLink ? node.QuestId : context.EntityId();
    // Without HasState the node asks that there be no record. HasActiveTask makes that stricter: a
    // stored quest of the same type and task is then enough to fail, even under another id.
    if (!node.HasState && node.HasActiveTask && HasQuestOfSameTask(id)) return false;
    // For a linked weekly quest a WeekId of 0 means the current week and -1 searches all of them.
    const QuestData* quest = TryGetStateData(id, isLink ? node.WeekId : context.AdditionalStateId);
    // Settles every case but a wanted record that exists. If none is wanted, the answer is true
    // without a record and false with one; if one is wanted but missing, it is false.
    if (!node.HasState || !quest) return !node.HasState && !quest;

    QuestState state = quest->State.Get();
    auto premium = quest->IsPremium.Get() ? QuestPremiumType::Enable : QuestPremiumType::Disable;
    // None lets any state through, Available and Expired included, while Active and Complete must
    // match exactly. The premium test has to hold as well.
    return (node.State == QuestStateType::None ||
            (node.State == QuestStateType::Active && state == QuestState::Active) ||
            (node.State == QuestStateType::Complete && state == QuestState::Complete)) &&
           (node.Premium == QuestPremiumType::None || node.Premium == premium);
}

// Whether the node's condition holds for every hero who speaks in the dialog of the context's career node.
bool QuestAccessor::CheckSpeakers(const ConditionNode& node, const ControllersContext& context) {
    const Design::DialogStatic& dialogs = _rules.Static.DialogStatic;
    const Design::CareerNode* career = _static.CareerCollection.Find(context.EntityId());
    const Design::Dialog* dialog = career ? dialogs.Dialogs.Find(career->DialogId) : nullptr;
    if (!dialog) return false;
    std::vector<int> heroes;
    for (int slideId : dialog->Slides) {
        const auto& speaker = dialogs.Slides.at(slideId).Speaker;
        // Each hero is kept once, so that the condition isn't repeated for him. Slides spoken by
        // heroes 5, 8 and 5 give 5 and 8.
        if (speaker && speaker->Type == SpeakerType::HeroSpeaker &&
            !std::ranges::count(heroes, speaker->HeroId.Id))
            heroes.push_back(speaker->HeroId);
    }
    // A dialog without hero speakers gives true, since all_of holds for an empty list, unlike a
    // missing dialog, which gave false above. A hero whose entity doesn't resolve fails the whole
    // check.
    return std::ranges::all_of(heroes, [&](int heroId) {
        IndexEntity hero = _rules.Entities.Get(heroId, EntityType::Hero);
        return hero && _rules.Condition.Check(node.CheckHeroCondition, {.Entity = hero});
    });
}

void QuestAccessor::ExecuteQuest(const ImpactNode& node, const ControllersContext& context) {
    bool isLink = node.SelectEntityType != SelectEntityType::Context;
    int id = isLink ? node.QuestId : context.EntityId();
    // A linked quest is always looked up in the current week or under the current hero.
    int additionalId = isLink ? 0 : context.AdditionalStateId;
    switch (node.ImpactQuestType) {
    case ImpactQuestType::ExecuteMatch:
        // A task whose CheckType differs from the node's is passed over silently, so the same
        // impact can be run for quests of different kinds and only the fitting ones react.
        if (const Design::Task& task = TaskOf(id); task.CheckType == node.CheckType)
            _rules.Impact.Execute(task.FinishMatchImpact,
                                  ControllersContext::Create({EntityType::Quest, id}, additionalId, context));
        return;
    case ImpactQuestType::Generate:
        GenerateQuest(id, node.IsPremium);
        // The week or hero is worked out anew, because PostCreateImpact may have changed the
        // counters since. This impact also runs when the task was unavailable and no record was
        // made.
        return _rules.Impact.Execute(node.PostGenerateImpact, OfQuest(id, CurrentAdditionalId(id)));
    case ImpactQuestType::SetPremium:
        if (QuestData* quest = TryGetStateData(id, additionalId)) quest->IsPremium.Set(node.IsPremium);
        return;
    case ImpactQuestType::SetState:
        if (QuestData* quest = TryGetStateData(id, 0)) quest->State.Set(node.QuestState);
        return;
    }
    ThrowOutOfRange("ImpactQuestType");
}

void QuestAccessor::ClearQuests(const ImpactNode& node, const ControllersContext&) {
    if (node.QuestType == QuestType::Career) Expire(_state.CurrentCareerQuests);
    if (node.QuestType == QuestType::Daily) {
        // The events go out before Expire, because they are sent for Active records only and
        // Expire changes the state and empties the map. Career quests expire without an event.
        SendQuestsExpiredEvent(_state.DailyCollection, 0);
        Expire(_state.DailyCollection);
    }
    if (node.QuestType == QuestType::Weekly)
        for (int week : _state.Weeks.OrderedKeys()) {
            SendQuestsExpiredEvent(_state.Weeks.At(week).QuestCollection, week);
            Expire(_state.Weeks.At(week).QuestCollection);
        }
}

// Whoever still holds one of the records sees that it has expired.
void QuestAccessor::Expire(StateMap<QuestData>& quests) {
    // The marking has to come before Clear, after which the map no longer leads to the records.
    for (int key : quests.OrderedKeys())
        quests.At(key).State.Set(QuestState::Expired);
    quests.Clear();
}

void QuestAccessor::SendQuestsExpiredEvent(const StateMap<QuestData>& quests, int week) {
    for (int id : quests.OrderedKeys()) {
        const QuestData& record = quests.At(id);
        // A quest that was completed before the clearing is dropped without an event.
        if (record.State.Get() != QuestState::Active) continue;
        const Design::Quest& quest = GetQuest(id);
        int heroId =
            static_cast<int>(record.CounterOrZero(_rules.Entities.GetCounterId(CounterLabelType::Hero)));
        int progress = static_cast<int>(record.CounterOrZero(_static.Settings->ProgressCounterId));
        // The name is the task's id and not the quest's, so quests that share a task are reported
        // alike. The target is calculated for the week being cleared, which may not be the current
        // one.
        _rules.Analytic.Send(AnalyticEvent(AnalyticEventType::QuestExpired)
                                 .AddParam(AnalyticDynamicParamEntity::Name, quest.TaskId)
                                 .AddParam(AnalyticDynamicParamObject::Type, quest.Type)
                                 .AddParam(AnalyticDynamicParamObject::Difficulty, quest.Difficulty)
                                 .AddParam(AnalyticDynamicParamEntity::HeroId, heroId)
                                 .AddParam(AnalyticDynamicParamInt::Progress, progress)
                                 .AddParam(AnalyticDynamicParamInt::Target, GetMaxProgress(id, week))
                                 .AddParam(AnalyticDynamicParamBool::IsPremium, record.IsPremium.Get()));
    }
}

} // namespace Quarvel::Meta
