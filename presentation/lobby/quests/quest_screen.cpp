// The quest room's screen: the heroes' careers, today's quests, and those of each week of the season.
#include "client/gui/window_view.h"
#include "client/view_components/input/selection.h"
#include "client/view_components/input/tap_component.h"
#include "client/view_components/lists/container_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/small_texts.h"
#include "engine/time/frame_loop.h"
#include "presentation/lobby/common/quest_item_view.h"
#include "presentation/lobby/quests/quest_screen_model.h"
#include "presentation/lobby/roads/road_view.h"
#include "presentation/lobby/roads/road_windows.h"
#include "presentation/models/quests_model.h"

#include <numeric>

namespace Quarvel {

using namespace Engine;

/// The tab of a week.
class SelectorWeeklyQuestItemView final : public BaseElement {
public:
    // The counter is written only for an available week; a locked one shows its number alone.
    void SetData(int week, bool available, int overallCount, int completedCount) {
        for (const auto& locale : _weekLocales)
            locale->SetValue(week);
        _state->SetValue(available ? "Available" : "Unavailable");
        if (available) _counterLocale->SetValues(completedCount, overallCount);
    }

private:
    std::vector<Ref<LocaleComponent>> _weekLocales;
    Ref<LocaleComponent> _counterLocale;
    Ref<StateComponent> _state;
    FIELDS(SelectorWeeklyQuestItemView, _weekLocales, _counterLocale, _state);
};
REGISTER_CONTENT(SelectorWeeklyQuestItemView);

// Three tabs of quests, bound from QuestsModel and bound again after each change it reports. Tab
// handlers clear "new" alerts, but only once the screen is being shown, which _readyToClearAlerts
// tells. Weeks count from 1 and tab indices from 0, so each step between them adds or takes one.
class QuestScreen final : public BaseWindow<QuestScreenModel> {
public:
    void OnChangeQuestTypeTab(int tabIndex) {
        // A tab beyond TabOrder throws here instead of showing the wrong list.
        QuestType type = TabOrder.at(tabIndex);
        BindList(type);
        if (!_readyToClearAlerts) return;
        // Weekly alerts are kept per week, so they are left to OnChangeWeekTab, which knows the
        // week. Here only the week worth showing is picked.
        if (type == QuestType::Weekly) ShowWeek(Quests().GetCollectionInfoToShow(type).AdditionalId);
        if (type == QuestType::Daily) ClearNewAlerts(type, 0);
    }
    void OnChangeWeekTab(int weekIndex) {
        if (_readyToClearAlerts) ClearNewAlerts(QuestType::Weekly, weekIndex + 1);
    }
    void ShowInfoDialog() { Model().ShowInfoDialog(); }
    ACTIONS_OF(QuestScreen, BaseView, OnChangeQuestTypeTab, OnChangeWeekTab, ShowInfoDialog);

private:
    // Must follow the order of the tabs in the navigation panel, since the index is turned into a
    // type and back through it.
    static constexpr std::array TabOrder{QuestType::Career, QuestType::Daily, QuestType::Weekly};
    // Keys that let one card hold both tap listeners side by side.
    enum Listener { Claim, Reload };

    QuestsModel& Quests() const { return Use<QuestsModel>(); }

    void OnIniting() override {
        // Tab changes during set-up aren't the player's doing and must not use up his alerts.
        _readyToClearAlerts = false;
        // ScrollItemIndex is empty unless whoever opened the screen asked for an item of the road.
        _careerRoadView->Init(MakeRoadViewModel(Services(), RoadViewType::Career), Model().ScrollItemIndex);
        Disposables +=
            Quests().EndDailyTime.Subscribe([this](int end) { _timeDaily->SetTimestamp(end, false); });
        Disposables += Quests().EndWeekTime.Subscribe([this](int end) {
            _timeWeek->SetTimestamp(end, false);
            // Which tabs are open depends on the current week, so they are drawn again when the
            // week's end moves.
            UpdateWeekTabs();
        });
        Disposables += Quests().OnChanged.Subscribe([this] { Tasks.Start(BindAfterCommand()); });
        BindAll();
    }

    Task<> Show() override {
        QuestsCollectionProgressInfo best = Quests().GetCollectionInfoToShow();
        // Set before the tabs are moved, so that a change of tab from here on counts as seen.
        _readyToClearAlerts = true;
        // The position in TabOrder is the tab's index: Career gives 0, Daily 1, Weekly 2.
        _navigationPanel->SetForceIndex(std::ranges::find(TabOrder, best.QuestType) - TabOrder.begin());
        if (best.QuestType == QuestType::Weekly) ShowWeek(best.AdditionalId);
        return BaseView::Show();
    }

    // Kept apart from Disposables because BindWeeks replaces these subscriptions while the screen
    // lives on.
    void OnDisposing() override { _weekStates.Dispose(); }

    // ---- the lists

    /// The models tell of a change while its command is still being shown.
    Task<> BindAfterCommand() {
        // One frame later the lists are bound from the state that the change has left behind.
        co_await MainLoop().NextFrame();
        BindAll();
        if (!_readyToClearAlerts) co_return;
        // What a new day puts before his eyes is no news.
        QuestType type = TabOrder.at(_navigationPanel->CurrentIndex());
        if (type == QuestType::Daily) ClearNewAlerts(type, 0);
        // The first tab has index 0 and stands for week 1.
        if (type == QuestType::Weekly) ClearNewAlerts(type, _weeklyTabContainerComponent->CurrentIndex() + 1);
    }

    void BindAll() {
        for (QuestType type : TabOrder)
            BindList(type);
    }

    void BindList(QuestType type) {
        if (type == QuestType::Daily) return BindQuests(*_dailyQuests, Quests().GetDailyTasks(), type, 0);
        if (type == QuestType::Weekly) return BindWeeks();
        _careerQuests->SetData(Model().GetCareerSlots(), [this](const CareerSlot& slot, ItemView& view) {
            view.GetItemComponent<QuestItemView>().SetSlotValue(slot);
            // A slot without a quest has no id to claim, so it gets no listeners.
            if (slot.Quest) Listen(view, slot.Quest->Data->Id, QuestType::Career, slot.Quest->AdditionalId);
        });
    }

    void BindQuests(ContainerComponent& list, const std::vector<int>& ids, QuestType type, int additionalId) {
        list.SetData(ids, [=, this](int id, ItemView& view) {
            view.GetItemComponent<QuestItemView>().SetValue(Quests().Get(id, type, additionalId));
            Listen(view, id, type, additionalId);
        });
    }

    void Listen(ItemView& card, int id, QuestType type, int additionalId) {
        auto& taps = card.GetItemComponent<InputTapComponent>();
        // The ids are captured by value, because the taps come after this call has returned.
        // ClaimReward looks the quest up again, so a tap on a card whose quest has gone does no
        // harm.
        taps.SetTapListener([=, this] { Model().ClaimReward(id, type, additionalId); }, Claim);
        taps.SetTapListener([=, this] { Model().Reload(id); }, Reload);
    }

    // ---- the weeks

    /// The template's, whether the season has dealt their quests or not.
    std::vector<SelectorWeeklyQuestItemView*> WeekTabs() const {
        return _weeklyTabContainerComponent->Object().FindAllInTree<SelectorWeeklyQuestItemView>(
            Inactive::Include);
    }

    void BindWeeks() {
        // One number for each tab of the template: three tabs give 1, 2, 3.
        std::vector<int> weeks(WeekTabs().size());
        std::iota(weeks.begin(), weeks.end(), 1);
        _seasonWeekQuests->SetData(weeks, [this](int week, ItemView& view) {
            BindQuests(view.GetItemComponent<ContainerComponent>(), Quests().GetWeeklyTasks(week),
                       QuestType::Weekly, week);
        });
        // Old subscriptions go first, or each new binding would add another set and keep following
        // quests that were replaced.
        _weekStates.Dispose();
        for (int week : weeks) {
            for (int id : Quests().GetWeeklyTasks(week))
                _weekStates += Quests()
                                   .Get(id, QuestType::Weekly, week)
                                   ->State()
                                   .SubscribeToChanges([this](TaskClientState) { UpdateWeekTabs(); });
        }
        UpdateWeekTabs();
    }

    void UpdateWeekTabs() {
        // The number moves on only in the SetData call at the end, after the quests, the count and
        // the availability of this week have been read.
        for (int week = 1; SelectorWeeklyQuestItemView * tab : WeekTabs()) {
            std::vector<int> ids = Quests().GetWeeklyTasks(week);
            auto completed = std::ranges::count(ids, TaskClientState::Complete, [&](int id) {
                return Quests().Get(id, QuestType::Weekly, week)->State().Peek();
            });
            // In week 3, tabs 1 to 3 can be tapped and the later ones can't.
            bool available = week <= Quests().CurrentWeek();
            tab->Object().Find<InputTapComponent>()->SetInteractable(available);
            tab->SetData(week++, available, ids.size(), completed);
        }
    }

    void ShowWeek(int week) {
        // A week outside the template's range goes to the nearest tab: with ten tabs, week 12
        // becomes 10 and so index 9, while week 0 becomes index 0. The template needs at least one
        // tab, as clamp requires bounds in order.
        _weeklyTabContainerComponent->SetForceIndex(std::clamp<int>(week, 1, WeekTabs().size()) - 1);
    }

    // The second number tells the weeks apart; daily quests have no such division and pass 0.
    void ClearNewAlerts(QuestType type, int additionalId) {
        Use<AlertService>().CreateView(RoomType::Quest, type, additionalId, "new").Clear(true);
    }

    Ref<TimeComponent> _timeDaily, _timeWeek;
    Ref<ContainerComponent> _dailyQuests, _seasonWeekQuests, _careerQuests;
    Ref<TabContainerComponent> _weeklyTabContainerComponent, _navigationPanel;
    Ref<RoadView> _careerRoadView;

    bool _readyToClearAlerts = false;
    DisposableList _weekStates;
    FIELDS_OF(QuestScreen, BaseView, _timeDaily, _timeWeek, _dailyQuests, _seasonWeekQuests, _careerQuests,
              _weeklyTabContainerComponent, _navigationPanel, _careerRoadView);
};
REGISTER_CONTENT(QuestScreen);
REGISTER_WINDOW(QuestScreenModel, "Gui/Screens/QuestScreen");

} // namespace Quarvel
