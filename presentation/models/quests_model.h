// All quests that the player has: today's, those of each week, and one of each hero's career. A model lives
// as long as its record, so a quest that is drawn again is a new one.
#pragma once

#include "presentation/models/quest_model.h"

namespace Quarvel {

/// A tab of the quest screen.
struct QuestsCollectionProgressInfo {
    Quarvel::QuestType QuestType{};
    int AdditionalId = 0;
    bool HasAlerts = false;
    bool ShouldSkipBecauseCompleted = false;
};

/// A session's start may end quests before they have models, which would take back their badges.
void StartSession(Meta::ClientMetaFacade& facade, AlertService& alerts);

class QuestsModel {
public:
    explicit QuestsModel(const SharedModelsHelper& helper);
    /// Without quests, for a level that is started by itself.
    QuestsModel();

    int CurrentWeek() const { return _helper ? _helper->Controllers.CurrentWeek() : 1; }
    std::vector<int> GetWeeks() const;
    /// These two in the order of showing: what can be claimed first, what is done last.
    std::vector<int> GetDailyTasks() const { return OrderedIds(_daily); }
    std::vector<int> GetWeeklyTasks(int weekId) const {
        return _weeks.contains(weekId) ? OrderedIds(_weeks.at(weekId)) : std::vector<int>();
    }
    /// Null when he has no such quest. Throws for the type None.
    QuestPtr Get(int id, QuestType questType, int additionalId) const;

    /// Null when he has none, or has completed it.
    QuestPtr GetCurrentOrNextCareerQuest(int heroId) const;
    bool AreAllCareerQuestsCompleted(int heroId) const;
    /// The tab that has most to offer, of all or of one type.
    QuestsCollectionProgressInfo
    GetCollectionInfoToShow(std::optional<QuestType> questType = std::nullopt) const;
    /// Those that count what he does now.
    std::vector<QuestPtr> AllActiveQuests() const;
    /// Those that ask for this hero in a match, by type and then the most advanced first.
    std::vector<QuestPtr> GetActiveMatchQuestsByHero(int heroId) const;

    const Engine::Computed<int> EndDailyTime, EndWeekTime;
    /// Quests have come or gone.
    Engine::Event<> OnChanged;

private:
    /// By the key of the state's map.
    using Collection = Engine::OrderedMap<int, std::shared_ptr<QuestModel>>;

    static std::vector<int> OrderedIds(const Collection& quests);
    void Refresh();
    /// Without an additional id, each quest takes its key for one. True if something has changed.
    bool Refresh(Collection& quests, const Meta::StateMap<Meta::QuestData>& records,
                 std::optional<int> additionalId) const;

    const SharedModelsHelper* _helper = nullptr;
    Collection _daily, _careers;
    std::map<int, Collection> _weeks;
    Engine::Subscription _following;
};

} // namespace Quarvel
