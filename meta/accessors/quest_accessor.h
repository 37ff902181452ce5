// The player's quests: daily ones, those of each week, and one career quest for each hero. Which are given
// and when they expire is up to the design's rules.
#pragma once

#include "meta/rules/container.h"

namespace Quarvel::Meta {

/// A quest's additional id is its week or its hero; 0 means the current one, and the week -1 any.
class QuestAccessor final : public IStateEntityAccessor {
public:
    explicit QuestAccessor(Container& rules);

    /// Replaces the containers of all weeks.
    void FirstSession();
    int CurrentWeek() const;
    /// Whom the career's impacts are about: they put him into the temporary counter.
    int CurrentContextHero() const;
    const Design::Quest& GetQuest(int id) const;
    /// Nothing happens if its task isn't available.
    void GenerateQuest(int id, bool isPremium);
    /// Throws unless it is active and has reached its target.
    void Complete(int id, int additionalId);
    int GetMaxProgress(int id, int additionalId) const;

    std::vector<StateKey> GetStateValues() override;
    QuestData* TryGetStateData(int id, int additionalId) override;
    EntityData* TryCreateStateData(int, int) override { return nullptr; }
    void Remove(int id, int additionalId) override;

private:
    const Design::Task& TaskOf(int questId) const;
    int CurrentAdditionalId(int questId) const;
    bool HasQuestOfSameTask(int questId);
    void Expire(StateMap<QuestData>& quests);
    void SendQuestsExpiredEvent(const StateMap<QuestData>& quests, int week);

    double CalculateQuest(const FormulaNode& node, const ControllersContext& context);
    bool CheckQuest(const ConditionNode& node, const ControllersContext& context);
    bool CheckQuestState(const ConditionNode& node, const ControllersContext& context);
    bool CheckSpeakers(const ConditionNode& node, const ControllersContext& context);
    void ExecuteQuest(const ImpactNode& node, const ControllersContext& context);
    void ClearQuests(const ImpactNode& node, const ControllersContext&);

    Container& _rules;
    const Design::QuestStatic& _static;
    QuestsState& _state;
};

} // namespace Quarvel::Meta
