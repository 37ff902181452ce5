// What the quest room knows: where each hero's career stands, and how a finished quest is paid out.
#pragma once

#include "client/gui/window_model.h"
#include "presentation/lobby/navigation/lobby_scene_model.h"
#include "presentation/models/career_slot.h"

namespace Quarvel {

class HeroModel;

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
