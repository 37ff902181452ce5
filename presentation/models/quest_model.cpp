/*
 * Keeps the client's view of one quest in step with its record and drives its two badges. The
 * constructor follows progress, premium access and the shown state; a change stores the first two
 * and runs UpdateState, which derives the client state and the badges. Retire ends the following
 * and settles what is left.
 */
#include "presentation/models/quest_model.h"

namespace Quarvel {

QuestModel::QuestModel(const SharedModelsHelper& helper, std::shared_ptr<const Meta::QuestData> data,
                       int additionalId)
    : Data(std::move(data)), AdditionalId(additionalId),
      QuestStatic(helper.Static.QuestStatic.QuestCollection.at(Data->Id)),
      TaskStatic(helper.Static.TasksStatic.TaskCollection.at(QuestStatic.TaskId)),
      MaxProgress(helper.Controllers.Calculate(helper.Static.QuestStatic.Settings->MaxProgress, Context())),
      HasAlert([this] { return _newAlert.Data().Get().IsActive() || _claimAlert.Data().Get().IsActive(); }),
      _helper(helper), _newAlert(NewQuestAlert(helper.Alert, QuestStatic.Type, additionalId, Data->Id)),
      _claimAlert(
          helper.Alert.Create(RoomType::Quest, QuestStatic.Type, additionalId, Data->Id, "progress")) {
    auto isAvailable = helper.Reactive.GetReactiveCondition(
        helper.Static.QuestStatic.Settings->AvailableComplete, Context());
    auto progress =
        helper.Reactive.GetReactiveFormula(helper.Static.TasksStatic.Settings->CurrentProgress, Context());
    // The shown state isn't used by the handler; it is read here so that a change of it runs
    // UpdateState.
    _following = Following(
        [=, this] { return std::tuple(progress->Get(), isAvailable->Get(), Data->State.Shown().Get()); },
        [this](const auto& now) {
            // Both must be set before UpdateState, which reads them through Peek.
            _progress.Set(std::get<double>(now));
            _availablePremium.Set(std::get<bool>(now));
            UpdateState();
        });
}

void QuestModel::Retire() {
    // Ended first, so that no later change can move a retired quest.
    _following = {};
    // The command may have ended it before it took it away, which hasn't been shown yet.
    if (Data->State.Get() != QuestState::Active) UpdateState();
    // An Active quest has skipped UpdateState and may have been ready to claim.
    _claimAlert.Clear();
}

void QuestModel::UpdateState() {
    // The client state stays as it was. When premium access comes, the following runs this again.
    if (IsWithheld()) return _claimAlert.Clear();
    // The logic's value: the shown one of a new record may still be on its way there.
    switch (Data->State.Get()) {
    case QuestState::Active:
        // With a MaxProgress of 10, 9.5 is still Progress and 10 is ReadyToClaim.
        if (_progress.Peek() < MaxProgress) {
            _state.Set(TaskClientState::Progress);
            if (QuestStatic.Type != QuestType::Career) _newAlert.Set(AlertPriority::New);
            return _claimAlert.Clear();
        }
        _state.Set(TaskClientState::ReadyToClaim);
        _newAlert.Clear();
        return _claimAlert.Set(AlertPriority::None);
    case QuestState::Complete:
        _state.Set(TaskClientState::Complete);
        _newAlert.Remove();
        return _claimAlert.Clear();
    case QuestState::Available:
        return;
    case QuestState::Expired:
        _newAlert.Clear();
        _newAlert.Remove();
        return _claimAlert.Clear();
    }
    // Each case above returns, so this is reached only by a state that has no case.
    throw std::out_of_range("A quest is in the unknown state " + Engine::EnumText(Data->State.Get()));
}

bool QuestModel::IsSquad() const {
    return Data->CounterCollection.ContainsKey(
        _helper.Controllers.GetCounterId(CounterLabelType::QuestSquad));
}

const Design::RewardDescription& QuestModel::Reward() const {
    const Design::StaticData& design = _helper.Static;
    if (QuestStatic.Type != QuestType::Career)
        return design.QuestStatic.Settings->Rewards.at(QuestStatic.Type)
            .DifficultyRewards.at(QuestStatic.Difficulty);
    const Meta::HeroState& hero = _helper.State.HeroesState->HeroCollection.At(AdditionalId);
    // The reward follows the hero's node at the time of the call, not this quest's id. A hero
    // without the counter is at node 0.
    auto nodeId =
        static_cast<int>(hero.CounterOrZero(_helper.Controllers.GetCounterId(CounterLabelType::CareerNode)));
    return *design.RewardGeneratorsStatic.RewardDescriptionCollection
                .at(design.QuestStatic.CareerCollection.at(nodeId).RewardId)
                .Value;
}

} // namespace Quarvel
