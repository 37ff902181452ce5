/*
 * Keeps models in step with the quest records of the state and answers questions about them.
 * StartSession stands apart: it runs the command that starts a session and takes back the badges
 * of daily and weekly quests that expired. In QuestsModel, a change of the shown collections runs
 * Refresh, which compares the models with the logic's records, retires those whose record is gone,
 * makes new ones and, if anything changed, raises OnChanged once. The queries leave the
 * collections as they are.
 */
#include "presentation/models/quests_model.h"

#include "engine/reactive/depend_on.h"
#include "foundation/logging/module_logs.h"

namespace Quarvel {

namespace {

std::function<int()> TimeOf(const SharedModelsHelper& helper,
                            const Design::Box<Design::FormulaRoot>& formula) {
    return [time = helper.Reactive.GetReactiveFormula(formula)] { return WholeValue(time->Get()); };
}

// Sorts by state first and by kind within it: 0 for a common task, 1 for another type, 2 for
// premium, 3 for squad. A premium quest ready to claim gives {0, 2} and comes before a common one
// in progress, {1, 0}. A premium squad quest ranks as squad.
std::pair<int, int> DisplayRank(const QuestModel& quest) {
    static constexpr TaskClientState Order[] = {TaskClientState::ReadyToClaim, TaskClientState::Progress,
                                                TaskClientState::Locked, TaskClientState::Complete};
    int kind = quest.IsSquad()               ? 3
               : quest.Data->IsPremium.Get() ? 2
                                             : quest.TaskStatic.Type != TaskType::Common;
    return {static_cast<int>(std::ranges::find(Order, quest.State().Peek()) - Order), kind};
}

} // namespace

void StartSession(Meta::ClientMetaFacade& facade, AlertService& alerts) {
    // Gathered before the command, which may take quests out of the state; the shared records can
    // still be read afterwards.
    std::vector<std::pair<AlertObject, std::shared_ptr<const Meta::QuestData>>> known;
    auto add = [&](QuestType type, int additionalId, const Meta::StateMap<Meta::QuestData>& quests) {
        for (int id : quests.OrderedKeys())
            known.emplace_back(NewQuestAlert(alerts, type, additionalId, id), quests.Share(id));
    };
    const Meta::QuestsState& state = *facade.State().QuestsState;
    add(QuestType::Daily, 0, state.DailyCollection);
    for (int week : state.Weeks.OrderedKeys())
        add(QuestType::Weekly, week, state.Weeks.At(week).QuestCollection);

    if (!facade.Commands().StartSession())
        ClientHandlerUtility::Error("The session can't start: no new day, week or season begins",
                                    ErrorReason::SomethingWentWrong, ClientLogType::Initialize);
    for (const auto& [alert, quest] : known) {
        if (quest->State.Get() != QuestState::Expired) continue;
        alert.Clear();
        alert.Remove();
    }
}

QuestsModel::QuestsModel(const SharedModelsHelper& helper)
    : EndDailyTime(TimeOf(helper, helper.Static.TasksStatic.Settings->RefreshDailyTime)),
      EndWeekTime(TimeOf(helper, helper.Static.TasksStatic.Settings->RefreshWeekTime)), _helper(&helper) {
    _following = OnAnyChange(
        [&state = helper.State.QuestsState] {
            Engine::DependOn(state->DailyCollection.Shown(), state->CurrentCareerQuests.Shown());
            for (const auto& week : state->Weeks.Shown())
                Engine::DependOn(week.second->QuestCollection.Shown());
        },
        [this] { Refresh(); });
}

QuestsModel::QuestsModel()
    : EndDailyTime([] { return 0; }),
      EndWeekTime([] { return 0; }), _weeks{{0, {}}, {1, {}}, {2, {}}, {3, {}}} {}

// A command's changes are shown one by one. The models go straight to its outcome, since that is what their
// rules read.
void QuestsModel::Refresh() {
    const Meta::QuestsState& state = *_helper->State.QuestsState;
    bool hasChanged = Refresh(_daily, state.DailyCollection, 0);
    for (int week : state.Weeks.OrderedKeys())
        _weeks[week];
    // A week that has left the state is compared with this empty container: its quests are
    // retired, and the week itself stays in _weeks.
    const Meta::QuestContainer gone;
    // The |= runs each comparison even when something has changed already; || would skip the rest.
    for (auto& [week, quests] : _weeks)
        hasChanged |= Refresh(
            quests, (state.Weeks.ContainsKey(week) ? state.Weeks.At(week) : gone).QuestCollection, week);
    hasChanged |= Refresh(_careers, state.CurrentCareerQuests, std::nullopt);
    if (hasChanged) OnChanged();
}

bool QuestsModel::Refresh(Collection& quests, const Meta::StateMap<Meta::QuestData>& records,
                          std::optional<int> additionalId) const {
    bool hasChanged = false;
    // The old ones go first: a quest that is drawn again has the same badges.
    for (const auto& [key, quest] : Collection(quests)) {
        // Records are compared by address, so a new record under the same key makes a new model.
        // The loop runs over a copy, which allows the erasing and keeps the quest alive until
        // Retire is done.
        if (records.Find(key) == quest->Data.get()) continue;
        quests.erase(key);
        quest->Retire();
        hasChanged = true;
    }
    for (int key : records.SlotKeys()) {
        if (quests.contains(key)) continue;
        // A career quest under key 7 gets 7, its hero; a daily one gets the 0 that was passed in.
        auto quest = std::make_shared<QuestModel>(*_helper, records.Share(key), additionalId.value_or(key));
        quests[key] = std::move(quest);
        hasChanged = true;
    }
    return hasChanged;
}

std::vector<int> QuestsModel::OrderedIds(const Collection& quests) {
    auto keys = quests | std::views::keys;
    std::vector<int> ids(keys.begin(), keys.end());
    std::ranges::stable_sort(ids, {}, [&](int id) { return DisplayRank(*quests.at(id)); });
    return ids;
}

std::vector<int> QuestsModel::GetWeeks() const {
    auto weeks = _weeks | std::views::keys;
    return {weeks.begin(), weeks.end()};
}

QuestPtr QuestsModel::Get(int id, QuestType questType, int additionalId) const {
    auto find = [id](const Collection& quests, int key) -> QuestPtr {
        // For a career the key is the hero, whose present quest may be another than the one asked
        // for, hence the check of the id.
        return quests.contains(key) && quests.at(key)->Data->Id == id ? quests.at(key) : nullptr;
    };
    switch (questType) {
    case QuestType::Daily:
        return find(_daily, id);
    case QuestType::Weekly:
        return _weeks.contains(additionalId) ? find(_weeks.at(additionalId), id) : nullptr;
    case QuestType::Career:
        return find(_careers, additionalId);
    default:
        throw std::out_of_range("questType");
    }
}

QuestPtr QuestsModel::GetCurrentOrNextCareerQuest(int heroId) const {
    bool isOpen = _careers.contains(heroId) && _careers.at(heroId)->Data->State.Get() != QuestState::Complete;
    return isOpen ? _careers.at(heroId) : nullptr;
}

bool QuestsModel::AreAllCareerQuestsCompleted(int heroId) const {
    if (!_helper) return false;
    const Design::StaticData& design = _helper->Static;
    const Design::Hero* hero = design.HeroesStatic.HeroCollection.Find(heroId);
    if (!hero) return true; // a later version's
    const std::vector<int>& nodes =
        design.CountersStatic.ConstantEntityListCollection.at(hero->CareerQuests).Value->Entities;
    // Only the last node is looked up. With nodes 4, 5 and 6, a hero who is still on another quest
    // than that of 6 gets null here and so false. An empty list gives false too.
    QuestPtr last = nodes.empty() ? nullptr
                                  : Get(design.QuestStatic.CareerCollection.at(nodes.back()).QuestId,
                                        QuestType::Career, heroId);
    return last && last->Data->State.Get() == QuestState::Complete;
}

QuestsCollectionProgressInfo QuestsModel::GetCollectionInfoToShow(std::optional<QuestType> questType) const {
    std::vector<QuestsCollectionProgressInfo> tabs;
    auto add = [&](QuestType type, int additionalId, const Collection& quests) {
        if (questType.value_or(type) != type) return;
        // A career or daily tab starts as completed and one open quest undoes that, so an empty
        // one is skipped. A weekly tab starts as not completed, and &= can't change it.
        QuestsCollectionProgressInfo tab{type, additionalId, false, type != QuestType::Weekly};
        for (const auto& [key, quest] : quests) {
            TaskClientState state = quest->State().Peek();
            tab.HasAlerts |= quest->HasAlert.Peek();
            tab.ShouldSkipBecauseCompleted &=
                state == TaskClientState::Locked || state == TaskClientState::Complete;
        }
        tabs.push_back(tab);
    };
    add(QuestType::Career, 0, _careers);
    add(QuestType::Daily, 0, _daily);
    // The latest week goes first, so that it wins a tie; weeks to come are left out.
    for (const auto& [week, quests] : _weeks | std::views::reverse)
        if (week <= CurrentWeek()) add(QuestType::Weekly, week, quests);
    if (tabs.empty()) throw std::logic_error("There are no quests of this type to show");
    // False sorts before true: a tab that isn't to be skipped wins, and then one with alerts. A
    // completed tab with an alert gives (true, false) and loses to (false, true). Among equals the
    // first added wins: career, daily, then the weeks.
    return std::ranges::min(
        tabs, {}, [](const auto& tab) { return std::pair(tab.ShouldSkipBecauseCompleted, !tab.HasAlerts); });
}

std::vector<QuestPtr> QuestsModel::AllActiveQuests() const {
    std::vector<QuestPtr> active;
    auto add = [&](const Collection& quests) {
        // An Active quest may also be ready to claim; QuestModel tells the two apart by progress.
        for (const auto& [key, quest] : quests)
            if (quest->Data->State.Get() == QuestState::Active && !quest->IsWithheld())
                active.push_back(quest);
    };
    for (const auto& [week, quests] : _weeks)
        if (week <= CurrentWeek()) add(quests);
    add(_careers);
    add(_daily);
    return active;
}

std::vector<QuestPtr> QuestsModel::GetActiveMatchQuestsByHero(int heroId) const {
    std::vector<QuestPtr> quests = AllActiveQuests();
    std::erase_if(quests, [&](const QuestPtr& quest) {
        const auto* hero =
            quest->Data->CounterCollection.Find(_helper->Controllers.GetCounterId(CounterLabelType::Hero));
        return !hero || hero->Value.Get() != heroId || quest->TaskStatic.CheckType == TaskCheckType::Other ||
               quest->State().Peek() != TaskClientState::Progress;
    });
    std::ranges::stable_sort(quests, {}, [](const QuestPtr& quest) {
        // The share is negated to put the highest first: 3 of 4 gives -0.75 and comes before 50 of
        // 100 with -0.5.
        return std::pair(quest->QuestStatic.Type, -quest->CurrentProgress().Peek() / quest->MaxProgress);
    });
    return quests;
}

} // namespace Quarvel
