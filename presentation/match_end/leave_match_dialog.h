// Asks whether the player wants to leave the running match.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class LeaveMatchDialogModel final : public BaseWindowModel {
public:
    std::function<void()> Quit;
};

} // namespace Quarvel
