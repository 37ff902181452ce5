// Explains a screen in three pictures.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class ScreenInfoDialogModel final : public BaseWindowModel {
public:
    enum class ScreenType { Quests, SeasonPass, TrophyRoad, ExpRoad };
    friend ENUM_NAMES(ScreenType, Quests, SeasonPass, TrophyRoad, ExpRoad);

    // To be called before the dialog's view initialises: the type is read once there, and a later
    // change wouldn't reach the pictures.
    void SetScreenType(ScreenType type) { _type = type; }
    ScreenType Type() const { return _type; }

private:
    ScreenType _type = ScreenType::Quests;
};

} // namespace Quarvel
