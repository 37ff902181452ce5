// One quest that the player has been given: its progress, whether it can be claimed, and its two badges. It
// is shared, since a card may still show it after a reset has taken it away; then it stands still.
#pragma once

#include "presentation/models/shared_models_helper.h"

namespace Quarvel {

enum class TaskClientState { Locked, ReadyToClaim, Progress, Complete };
ENUM_NAMES(TaskClientState, Locked, ReadyToClaim, Progress, Complete);

/// Stands until the player has seen the quest.
inline AlertObject NewQuestAlert(AlertService& alerts, QuestType type, int additionalId, int questId) {
    return alerts.CreateSaved(RoomType::Quest, type, additionalId, "new", questId);
}

class QuestModel {
public:
    QuestModel(const SharedModelsHelper& helper, std::shared_ptr<const Meta::QuestData> data,
               int additionalId);
    /// Its record has left the state.
    void Retire();

    const Engine::Observable<TaskClientState>& State() const { return _state; }
    const Engine::Observable<double>& CurrentProgress() const { return _progress; }
    const Engine::Observable<bool>& AvailablePremium() const { return _availablePremium; }
    bool IsSquad() const;
    /// It is premium, and the player isn't.
    bool IsWithheld() const { return Data->IsPremium.Get() && !_availablePremium.Peek(); }
    const Design::RewardDescription& Reward() const;

    const std::shared_ptr<const Meta::QuestData> Data;
    const int AdditionalId; // the week of a weekly quest, the hero of a career quest
    const Design::Quest& QuestStatic;
    const Design::Task& TaskStatic;
    const double MaxProgress;
    const Engine::Computed<bool> HasAlert;

private:
    ControllersContext Context() const {
        return ControllersContext::Of(EntityType::Quest, Data->Id, AdditionalId);
    }
    void UpdateState();

    const SharedModelsHelper& _helper;
    AlertObject _newAlert, _claimAlert;
    Engine::Property<TaskClientState> _state;
    Engine::Property<double> _progress;
    Engine::Property<bool> _availablePremium;
    Engine::Subscription _following;
};

using QuestPtr = std::shared_ptr<const QuestModel>;

} // namespace Quarvel
