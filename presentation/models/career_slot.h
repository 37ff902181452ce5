// A hero's career quest, or the reason why he has none.
#pragma once

#include "presentation/models/quest_model.h"

namespace Quarvel {

struct CareerSlot {
    enum class HeroState { WaitForDialog, HeroLocked, AllCompleted, CompanionLocked };
    friend ENUM_NAMES(HeroState, WaitForDialog, HeroLocked, AllCompleted, CompanionLocked);

    int HeroId = 0;
    QuestPtr Quest; ///< with one, the rest says nothing
    HeroState State = HeroState::HeroLocked;
    std::optional<int> LockedCompanionId;
};

} // namespace Quarvel
