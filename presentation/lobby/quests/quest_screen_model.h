// What the quest room knows: where each hero's career stands, and how a finished quest is paid out.
#pragma once

#include "client/gui/window_model.h"
#include "presentation/lobby/navigation/lobby_scene_model.h"
#include "presentation/models/quest_model.h"

namespace Quarvel {

class HeroModel;

/// A hero's career quest, or the reason why he has none.
struct CareerSlot {
    enum class HeroState { WaitForDialog, HeroLocked, AllCompleted, CompanionLocked };
    friend ENUM_NAMES(HeroState, WaitForDialog, HeroLocked, AllCompleted, CompanionLocked);

    int HeroId = 0;
    QuestPtr Quest; ///< with one, the rest says nothing
    HeroState State = HeroState::HeroLocked;
    std::optional<int> LockedCompanionId;
};

class QuestScreenModel final : public BaseWindowModel, public IScrollableWindowModel {
public:
    /// Quests first, and of those the ones that can be claimed.
    std::vector<CareerSlot> GetCareerSlots() const;
    CareerSlot GetCareerSlotOrQuest(const HeroModel& hero) const;

    /// Nothing happens for one that isn't ready, or that a reset has taken away.
    void ClaimReward(int id, QuestType type, int additionalId) const;
    void Reload(int id) const;
    void ShowInfoDialog() const;
};

} // namespace Quarvel
