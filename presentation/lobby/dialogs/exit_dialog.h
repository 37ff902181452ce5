// Asks whether the player wants to leave the game.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class ExitDialogModel final : public BaseWindowModel {
public:
    /// As if the window were closed.
    void Exit() const;
};

} // namespace Quarvel
